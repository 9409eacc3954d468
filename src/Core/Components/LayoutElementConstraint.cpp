/*
 * Caps the natural size that the owner reports for its content. Both queries ask the owner while
 * `_asksOthers` is set, so a call that comes back here gives no answer instead of recursing.
 */
#include "Core/Components/LayoutElementConstraint.h"

#include <algorithm>
#include <limits>

namespace Core {

DESCRIBE(LayoutElementConstraint) {
    is.A<Component>();
    is.A<INaturalSize>();
    is.Stored<&LayoutElementConstraint::MaxWidth>("MaxWidth");
    is.Stored<&LayoutElementConstraint::MaxHeight>("MaxHeight");
}

namespace {
constexpr float NoAnswer = -1;
}

int LayoutElementConstraint::SizePriority() const { return std::numeric_limits<int>::max(); }

Vector2 LayoutElementConstraint::NaturalSize() const {
    if (_asksOthers || MaxWidth <= 0) return {NoAnswer, NoAnswer};
    _asksOthers = true;
    const Finally done([this] { _asksOthers = false; });
    // With a `MaxWidth` of 300, a natural width of 450 becomes 300, and 200 stays 200.
    return {std::min(NaturalWidth(Owner()), MaxWidth), NoAnswer};
}

float LayoutElementConstraint::HeightFor(float) const {
    if (_asksOthers || MaxHeight <= 0) return NoAnswer;
    _asksOthers = true;
    const Finally done([this] { _asksOthers = false; });
    return std::min(NaturalHeight(Owner()), MaxHeight);
}

}  // namespace Core
