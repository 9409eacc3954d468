#pragma once

#include <optional>

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// The points of an object to which something can be attached.
enum class PivotType { Top = 0, Middle = 1, VfxTarget = 2, PopupTarget = 3, Hint = 6, Timer = 7, BottomRight = 10 };

/// A point of an object in the world that an element of the interface can follow.
class IPivot {
public:
    virtual ~IPivot() = default;
    virtual Core::PivotType Type() const = 0;

    /// Returns nothing while the point cannot be followed. Elements that follow it keep their position meanwhile.
    virtual std::optional<Vector2> TryGetWorldPosition() const = 0;
};

/// A point at the position of its own object.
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

/// Keeps an element of the interface above an object in the world, like a bubble above a guest or a timer above a
/// building. If the object has no pivot of this type, its own position is used.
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
