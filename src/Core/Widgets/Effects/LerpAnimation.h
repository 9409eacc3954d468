#pragma once

#include <memory>
#include <optional>

#include "Core/Widgets/Effects/Spot.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Motion/Tween.h"

namespace Core {

enum class MotionMode {
    Relative,  ///< the curves are added to the straight line
    Absolute   ///< the curves are the whole path: `Along` must lead from 0 to 1
};

/// The path and the timing of a movement, drawn by a designer. All curves run over its duration, from 0 to 1.
class LerpAnimation final : public DataAsset {
    DESCRIBED(LerpAnimation)
public:
    // ---- Duration ----

    float Time = 1;                      ///< in seconds
    std::optional<float> Speed;          ///< in board cells per second; if set, replaces `Time`
    float RandomDelay = 0;               ///< maximum of a random delay in seconds
    float RandomAdditionalDuration = 0;  ///< maximum of a random extra duration in seconds
    Curve Easing = Ease::Linear;

    // ---- Path: distances from the straight line, as fractions of its length ----

    Core::MotionMode MotionMode = Core::MotionMode::Relative;
    Curve Along;
    Curve Across;                      ///< to the left of the direction of movement
    std::optional<Curve> OtherAlong;   ///< if set, each movement takes a random path between the two curves
    std::optional<Curve> OtherAcross;  ///< see `OtherAlong`
    bool MirrorMainCurve = false;      ///< uses the negated `Along` and `Across` as the other curves
    bool MirrorVertical = true;        ///< negates `Across` for movements to the left, so that all bend upwards
    bool MirrorHorizontal = true;      ///< negates `Across` for movements downwards

    // ---- Rotation, scale and opacity ----

    Curve Turn;                       ///< in degrees, added to the gradual turn to the target's rotation
    bool UseNearestRotation = false;  ///< turns in the shorter direction
    bool DisableRotation = false;     ///< keeps the initial rotation
    Curve Scale = 1.0f;               ///< relative to the initial scale
    bool DisableScale = false;
    Curve Opacity = 1.0f;  ///< of its `CanvasGroup`

    struct Pose {
        Vector2 Position;
        float Rotation = 0;
        Vector2 Scale{1, 1};
    };

    /// Returns the pose at a time from 0 to 1. `variation` selects the path, from 0 (the main curves) to 1 (the other
    /// curves).
    Pose Sample(const Pose& from, const Spot& to, float time, float variation = 0) const;
};

/// Moves an object to a target, which may move itself. The movement begins after `delay` seconds, at the position that
/// the object has then.
///
///     co_await LerpTo(coin, counter, arc);
///     co_await Sequence().Join(LerpTo(left, door, arc)).Join(LerpTo(right, door, arc, 0.5f));
Tween LerpTo(SceneObject& object, Spot target, std::shared_ptr<const LerpAnimation> animation, float delay = 0);

/// Returns the side length of a board cell in the world that contains the children of `parent`. On a 1080 x 1920 screen
/// it is 80 pixels, both in the interface and on the board.
float CellLength(const SceneObject* parent);

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::MotionMode> = Engine::Names<Core::MotionMode>(
    {{Core::MotionMode::Relative, "Relative"}, {Core::MotionMode::Absolute, "Absolute"}});
