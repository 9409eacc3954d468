#pragma once

#include <optional>

#include "Engine/Assets/Template.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

/// Says how large an object wants to be in the layout of its parent. Without it, its picture, text or size decides.
class LayoutElement final : public Component {
    DESCRIBED(LayoutElement)
public:
    std::optional<float> Width;
    std::optional<float> Height;
    Vector2 Flexible;             ///< its share of the room that is left over
    bool IgnoresLayout = false;
};

/// Puts its children in order, again in every frame; inner groups first, so that everything settles at once.
class LayoutGroup : public Component, public INaturalSize {
    DESCRIBED(LayoutGroup)
public:
    std::array<float, 4> Padding{};     ///< left, bottom, right, top
    Vector2 Alignment{0.5f, 0.5f};      ///< of the children as a whole; (0, 1) is the upper left
    bool FitsWidth = false;             ///< the group becomes as large as its children need
    bool FitsHeight = false;

    /// For code that needs the places now and not after this frame's layout.
    void LayOutNow();

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    struct Child {
        Transform* place;
        Vector2 size;
        Vector2 flexible;
    };
    std::vector<Child> LaidOutChildren() const;
    Rect Inside() const;  ///< without the padding, in local coordinates
    Vector2 PaddingSize() const { return {Padding[0] + Padding[2], Padding[1] + Padding[3]}; }
    static void Put(const Child& child, Vector2 lowerLeft, Vector2 size);
    virtual void Arrange() = 0;
};

/// In a row from left to right, or in a column from top to bottom.
class StackLayout final : public LayoutGroup {
    DESCRIBED(StackLayout)
public:
    bool IsVertical = false;
    float Spacing = 0;
    bool StretchesAcross = false;  ///< children are as high as the row, or as wide as the column
    bool IsReversed = false;

    Vector2 NaturalSize() const override;

private:
    void Arrange() override;
};

/// Cells of one size, row by row.
class GridLayout final : public LayoutGroup {
    DESCRIBED(GridLayout)
public:
    Vector2 CellSize{100, 100};
    Vector2 Spacing;
    int Columns = 0;  ///< 0 takes as many as there is room for

    Vector2 NaturalSize() const override;

private:
    int ColumnsFor(size_t count) const;
    void Arrange() override;
};

}  // namespace Engine
