#pragma once
// Precompiled header with what most tests of the game include. Files still include what they use.
#include "Game/GameFixture.h"
#include "Precompiled.h"
