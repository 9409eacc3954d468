#include "Game/Game.h"
