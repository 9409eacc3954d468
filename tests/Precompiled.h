#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "Engine/Precompiled.h"
