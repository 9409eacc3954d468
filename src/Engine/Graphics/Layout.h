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

/// Everything that takes part in the layout of the interface. Once in every frame, after all updates, canvases take the
/// size of the screen, widths are settled from the outside in, and then heights, since texts get higher when they are
/// narrow.
class Layouts {
public:
    Layouts();

    /// For code that needs the places now and not after this frame's layout.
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

/// Makes its object as large as the text, picture or layout on it wants to be.
class SizeFitter final : public Component {
    DESCRIBED(SizeFitter)
public:
    bool Width = true;
    bool Height = true;
    std::optional<float> Aspect;  ///< width for one of height; the height follows the width
    Vector2 Most;                 ///< it gets no larger than this; 0 is no limit

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Layouts;
    friend class LayoutGroup;
    std::optional<float> SizeOn(Axis axis) const;
    void Fit(Axis axis);
};

/// Says what an object wants of the layout that it lies in. Without it, and without a `SizeFitter`, its size stands.
class LayoutElement final : public Component, public INaturalSize {
    DESCRIBED(LayoutElement)
public:
    std::optional<float> Width;
    std::optional<float> Height;
    int Priority = 1;              ///< against a text or a layout on the same object, which has 0
    std::optional<Vector2> Least;  ///< where room is short it gives way, down to this size
    Vector2 Flexible;              ///< its share of the room that is left over
    bool IgnoresLayout = false;

    Vector2 NaturalSize() const override { return {Width.value_or(-1), Height.value_or(-1)}; }
    int SizePriority() const override { return Priority; }
};

/// Puts the objects beneath it in order. It is as large as its rectangle; with a `SizeFitter`, as large as they need.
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
        float size;
        float least;     ///< where room is short
        float flexible;  ///< its share of the room that is left over
    };
    std::vector<Child> ChildrenOn(Axis axis) const;

    /// The room within the padding, in local coordinates.
    struct Span {
        float from;
        float size;
    };
    Span InsideOn(Axis axis) const;
    Vector2 PaddingSize() const { return {Padding[0] + Padding[2], Padding[1] + Padding[3]}; }

    static void Put(SceneObject& child, Axis axis, float from, float size);

    /// Gives the children their places and sizes on one axis: first the horizontal one.
    virtual void Arrange(Axis axis) = 0;

private:
    friend class Layouts;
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
    Axis Along() const { return IsVertical ? Axis::Vertical : Axis::Horizontal; }
    void ArrangeAlong();
    void ArrangeAcross(Axis axis);
    void Arrange(Axis axis) override;
};

/// Cells of one size, row by row or column by column.
class GridLayout final : public LayoutGroup {
    DESCRIBED(GridLayout)
public:
    Vector2 CellSize{100, 100};
    Vector2 Spacing;
    int Columns = 0;  ///< or so many rows; without both, as many as there is room for
    int Rows = 0;
    bool IsVertical = false;      ///< fills one column after another
    Vector2 Start{0, 1};          ///< the corner where the first one lies; (0, 1) is the upper left
    bool SpreadsLastRow = false;  ///< or the last column, when it isn't full, evenly over the whole length

    Vector2 NaturalSize() const override;

private:
    Axis Along() const { return IsVertical ? Axis::Vertical : Axis::Horizontal; }
    int CountInLine(int count) const;
    void Arrange(Axis axis) override;
};

}  // namespace Engine
