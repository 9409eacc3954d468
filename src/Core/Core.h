#pragma once

#include "Engine/Context.h"
#include "Engine/Finally.h"
#include "Engine/Log.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Objects/Description.h"
#include "Engine/Tasks/Task.h"

/// The framework: what any game of this kind needs, one folder a module.
namespace Core {
using namespace Engine;
}
