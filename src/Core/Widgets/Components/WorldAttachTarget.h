#pragma once

#include <optional>

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Which point of a thing is meant.
enum class PivotType { Top = 0, Middle = 1, VfxTarget = 2, PopupTarget = 3, Hint = 6, Timer = 7, BottomRight = 10 };

/// One of the points of a thing in the world, over which something of the interface can stay.
class IPivot {
public:
    virtual ~IPivot() = default;
    virtual Core::PivotType Type() const = 0;

    /// Nothing while it can't be followed: what stays over it rests then.
    virtual std::optional<Vector2> TryGetWorldPosition() const = 0;
};

/// The point where its object is.
///
///     { "name": "Head", "position": [0, 2], "components": { "Pivot": { "Type": "Top" } } }
class Pivot final : public Component, public IPivot {
    DESCRIBED(Pivot)
public:
    PivotType Type() const override { return _type; }
    std::optional<Vector2> TryGetWorldPosition() const override;

private:
    PivotType _type = PivotType::Middle;
};

/// Keeps something of the interface over a thing of the world: a bubble over a guest, a timer over a building. A thing
/// without a pivot of this type is meant as a whole.
class WorldAttachTarget final : public Component {
    DESCRIBED(WorldAttachTarget)
public:
    Link<SceneObject> Pivot;
    PivotType Type = PivotType::Middle;
    void OnEnabled() override { OnLateUpdate(); }
    void OnLateUpdate() override;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::PivotType> = Engine::Names<Core::PivotType>({
    {Core::PivotType::Top, "Top"},
    {Core::PivotType::Middle, "Middle"},
    {Core::PivotType::VfxTarget, "VfxTarget"},
    {Core::PivotType::PopupTarget, "PopupTarget"},
    {Core::PivotType::Hint, "Hint"},
    {Core::PivotType::Timer, "Timer"},
    {Core::PivotType::BottomRight, "BottomRight"},
});
