/*
 * Registers a visual that draws nothing but remains a raycast target.
 */
#include "Core/Widgets/Components/TouchZone.h"

namespace Core {

DESCRIBE(TouchZone) { is.A<Visual>(); }

}  // namespace Core
