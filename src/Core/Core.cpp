#include "Core/Core.h"
