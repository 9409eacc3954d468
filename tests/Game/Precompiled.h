#pragma once
// What most tests of the game include, compiled once. Files still include what they use.
#include "Game/GameFixture.h"
#include "Precompiled.h"
