#pragma once

#include "Engine/Context.h"
#include "Engine/Objects/Description.h"

/// The framework: what any game of this kind needs, one folder a module.
namespace Core {
using namespace Engine;
}
