#pragma once

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Description.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"
#include "Engine/Basics/Task.h"
#include "Engine/Loop/Loop.h"

/// The framework: what any game of this kind needs, one folder a module.
namespace Core {
using namespace Engine;
}
