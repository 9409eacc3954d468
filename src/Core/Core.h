#pragma once

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Description.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"
#include "Engine/Basics/Task.h"
#include "Engine/Loop/Loop.h"

/// The framework, which any game of this kind can use. Each folder is one module.
namespace Core {
using namespace Engine;
}
