#pragma once

#include "Core/Core.h"

/// This game, one folder a feature.
namespace Game {
using namespace Core;
}
