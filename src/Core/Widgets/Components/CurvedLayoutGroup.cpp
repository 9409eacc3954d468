#include "Core/Core.h"
#include "Engine/Graphics/Layout.h"

namespace Core {

/// Puts its children on a bent line, one after another. The line begins and ends straight and bends between its steps,
/// first to one side and after the centre point to the other:
///
///     "CurvedLayoutGroup": { "ItemAxis": [1, 0], "ItemSize": 160, "CurveOffset": [0, -60] }    // an arch
class CurvedLayoutGroup final : public LayoutGroup {
    DESCRIBED(CurvedLayoutGroup)
public:
    Vector2 NaturalSize() const override { return {-1, -1}; }

private:
    void Arrange(Axis axis) override {
        if (axis == Axis::Horizontal) return;  // both at once
        const auto children = ChildrenOn(axis);
        const auto count = static_cast<float>(children.size());
        const float length = _itemAxis.Length();
        const Vector2 step = length > 0.00001f ? _itemAxis * (_itemSize / length) : Vector2{};
        Vector2 point = _itemAxis * (_itemSize * (1 - count) / 2) - step;
        float part = 0;  // of the line
        for (const Child& child : children) {
            point += step + _curveOffset * (part - _centerpoint);
            part += 1 / count;
            Transform& place = child.object->GetTransform();
            const Vector2 pivot{Alignment.x, 1 - Alignment.y};
            const Vector2 middle{0.5f, 0.5f};
            const bool isAnchored = place.AnchorMin() == middle && place.AnchorMax() == middle;
            if (place.LocalPosition() == point && place.Pivot() == pivot && isAnchored) continue;
            place.SetAnchors(middle, middle);
            place.SetPivot(pivot);
            place.SetLocalPosition(point);
        }
    }

    Vector2 _curveOffset;  // times the distance from the centre point, added at each step
    Vector2 _itemAxis;
    float _itemSize = 0;  // from one child to the next
    float _centerpoint = 0.5f;
};
DESCRIBE(CurvedLayoutGroup) {
    is.A<LayoutGroup>();
    is.Stored<&CurvedLayoutGroup::_curveOffset>("CurveOffset");
    is.Stored<&CurvedLayoutGroup::_itemAxis>("ItemAxis");
    is.Stored<&CurvedLayoutGroup::_itemSize>("ItemSize");
    is.Stored<&CurvedLayoutGroup::_centerpoint>("Centerpoint");
}

}  // namespace Core
