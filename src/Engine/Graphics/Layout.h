#pragma once

#include <array>
#include <optional>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

class Canvas;
class LayoutGroup;
class SizeFitter;

enum class Axis { Horizontal, Vertical };

/// Lays out the interface once per frame, after all updates. Canvases take the size of the screen. Then all widths are
/// set, from the outermost groups inwards, and after them all heights, since a text gets higher when it is narrow.
class Layouts {
public:
    Layouts();

    /// Updates the layout now, for code that cannot wait for this frame's layout.
    void Run();

private:
    friend class Canvas;
    friend class LayoutGroup;
    friend class SizeFitter;
    void LayOut();

    std::vector<Canvas*> _canvases;
    std::vector<SizeFitter*> _fitters;
    std::vector<LayoutGroup*> _groups;
    Handle _everyFrame;
};

/// Gives its object the natural size of the text, picture or layout on it.
class SizeFitter final : public Component {
    DESCRIBED(SizeFitter)
public:
    bool Width = true;
    bool Height = true;
    std::optional<float> Aspect;  ///< width divided by height; the height then follows the width
    Vector2 MaxSize;              ///< limit of the natural size; 0 is no limit

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Layouts;
    friend class LayoutGroup;
    std::optional<float> SizeOn(Axis axis) const;
    void Fit(Axis axis);
};

/// Overrides the natural size of an object, and controls how a layout group resizes it. Children with neither this
/// component nor a `SizeFitter` keep their size, unless the settings of the group change it.
class LayoutElement final : public Component, public INaturalSize {
    DESCRIBED(LayoutElement)
public:
    std::optional<float> Width;
    std::optional<float> Height;
    int Priority = 1;                ///< of this size, if the object has several; texts and layouts have 0
    std::optional<Vector2> MinSize;  ///< minimum size if space is short; by default, it does not shrink
    Vector2 Flexible;                ///< share of the remaining space, relative to that of the others
    bool IgnoresLayout = false;

    Vector2 NaturalSize() const override { return {Width.value_or(-1), Height.value_or(-1)}; }
    int SizePriority() const override { return Priority; }
};

/// Arranges the child objects in its rectangle. With a `SizeFitter`, the rectangle takes the size that they need.
class LayoutGroup : public Component, public INaturalSize {
    DESCRIBED(LayoutGroup)
public:
    std::array<float, 4> Padding{};  ///< left, bottom, right, top
    Vector2 Alignment{0.5f, 0.5f};   ///< of the children as a whole; (0, 1) is the upper left

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    struct Child {
        SceneObject* object;
        float size;      ///< preferred size
        float min;       ///< minimum size if space is short
        float flexible;  ///< share of the remaining space
    };
    std::vector<Child> ChildrenOn(Axis axis) const;

    /// The area inside the padding on one axis, in local coordinates.
    struct Span {
        float from;
        float size;
    };
    Span InsideOn(Axis axis) const;
    Vector2 PaddingSize() const { return {Padding[0] + Padding[2], Padding[1] + Padding[3]}; }

    static void Put(SceneObject& child, Axis axis, float from, float size);

    /// Sets the positions and sizes of the children on one axis. Called for the horizontal axis first.
    virtual void Arrange(Axis axis) = 0;

private:
    friend class Layouts;
};

/// Arranges its children in a row from left to right, or in a column from top to bottom.
class StackLayout final : public LayoutGroup {
    DESCRIBED(StackLayout)
public:
    bool IsVertical = false;
    float Spacing = 0;
    bool StretchesAcross = false;  ///< children are as high as the row, or as wide as the column
    bool IsReversed = false;

    Vector2 NaturalSize() const override;

private:
    Axis Along() const { return IsVertical ? Axis::Vertical : Axis::Horizontal; }
    void ArrangeAlong();
    void ArrangeAcross(Axis axis);
    void Arrange(Axis axis) override;
};

/// Arranges its children in cells of equal size, row by row or column by column.
class GridLayout final : public LayoutGroup {
    DESCRIBED(GridLayout)
public:
    Vector2 CellSize{100, 100};
    Vector2 Spacing;
    int Columns = 0;  ///< if this and `Rows` are 0, as many as fit into the rectangle
    int Rows = 0;
    bool IsVertical = false;      ///< fills one column after another
    Vector2 Start{0, 1};          ///< corner of the first cell; (0, 1) is the upper left
    bool SpreadsLastRow = false;  ///< distributes an incomplete last row or column over the whole length

    Vector2 NaturalSize() const override;

private:
    Axis Along() const { return IsVertical ? Axis::Vertical : Axis::Horizontal; }
    int CellsPerLine(int count) const;
    void Arrange(Axis axis) override;
};

}  // namespace Engine
