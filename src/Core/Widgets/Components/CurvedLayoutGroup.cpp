#include "Core/Core.h"
#include "Engine/Graphics/Layout.h"

namespace Core {

/// Arranges its children along a curve. The steps from child to child bend away from "CurveOffset" before the centre
/// point, and towards it afterwards:
///
///     "CurvedLayoutGroup": { "ItemAxis": [1, 0], "ItemSize": 160, "CurveOffset": [0, -60] }    // an arch
class CurvedLayoutGroup final : public LayoutGroup {
    DESCRIBED(CurvedLayoutGroup)
public:
    Vector2 NaturalSize() const override { return {-1, -1}; }

private:
    void Arrange(Axis axis) override {
        if (axis == Axis::Horizontal) return;  // the vertical pass arranges both axes
        const auto children = ChildrenOn(axis);
        const auto count = static_cast<float>(children.size());
        const float length = _itemAxis.Length();
        const Vector2 step = length > 0.00001f ? _itemAxis * (_itemSize / length) : Vector2{};
        Vector2 point = _itemAxis * (_itemSize * (1 - count) / 2) - step;
        float arranged = 0;  // fraction of the children that are already arranged
        for (const Child& child : children) {
            point += step + _curveOffset * (arranged - _centerpoint);
            arranged += 1 / count;
            Transform& transform = child.object->GetTransform();
            const Vector2 pivot{Alignment.x, 1 - Alignment.y};
            const Vector2 middle{0.5f, 0.5f};
            const bool isAnchored = transform.AnchorMin() == middle && transform.AnchorMax() == middle;
            if (transform.LocalPosition() == point && transform.Pivot() == pivot && isAnchored) continue;
            transform.SetAnchors(middle, middle);
            transform.SetPivot(pivot);
            transform.SetLocalPosition(point);
        }
    }

    Vector2 _curveOffset;  // added to each step, times the distance from the centre point
    Vector2 _itemAxis;
    float _itemSize = 0;  // distance between two children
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
