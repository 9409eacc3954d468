#include "Engine/Context.h"
