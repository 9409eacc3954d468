#pragma once

#include <memory>
#include <optional>

#include "Core/Widgets/Effects/Spot.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Motion/Tween.h"

namespace Core {

enum class MotionMode {
    Relative,  ///< the curves are added to the straight way
    Absolute   ///< they are the whole way: `Along` has to lead from 0 to 1
};

/// A way from here to there, as a designer draws it. All curves go over its time, from 0 to 1.
class LerpAnimation final : public DataAsset {
    DESCRIBED(LerpAnimation)
public:
    // ---- How long it takes ----

    float Time = 1;                      ///< in seconds
    std::optional<float> Speed;          ///< or by the distance: so many cells of the board a second
    float RandomDelay = 0;               ///< up to so many seconds more, each time anew
    float RandomAdditionalDuration = 0;  ///< the same
    Curve Easing = Ease::Linear;

    // ---- Where it leads: how far from the straight way, in parts of its length ----

    Core::MotionMode MotionMode = Core::MotionMode::Relative;
    Curve Along;
    Curve Across;                      ///< to the left of where it goes
    std::optional<Curve> OtherAlong;   ///< each time it goes somewhere between the two
    std::optional<Curve> OtherAcross;  ///< the same
    bool MirrorMainCurve = false;      ///< the others are the first two, to the other side
    bool MirrorVertical = true;        ///< who goes leftwards bends to the other side, so that both rise first
    bool MirrorHorizontal = true;      ///< the same for who goes down

    // ---- What the thing looks like on its way ----

    Curve Turn;                       ///< degrees, while it takes on how its target is turned
    bool UseNearestRotation = false;  ///< the shorter way round
    bool DisableRotation = false;     ///< it stays as it is turned
    Curve Scale = 1.0f;               ///< of what it is at the beginning
    bool DisableScale = false;
    Curve Opacity = 1.0f;  ///< of its `CanvasGroup`

    struct Pose {
        Vector2 position;
        float rotation = 0;
        Vector2 scale{1, 1};
    };

    /// Where it is then, `between` 0 (the one curve) and 1 (the other one).
    Pose Sample(const Pose& from, const Spot& to, float time, float between = 0) const;
};

/// Sends a thing on such a way, from where it is at its beginning. It follows a target that moves.
///
///     co_await LerpTo(coin, counter, arc);
///     co_await Sequence().Join(LerpTo(left, door, arc)).Join(LerpTo(right, door, arc, 0.5f));
Tween LerpTo(SceneObject& thing, Spot target, std::shared_ptr<const LerpAnimation> way, float delay = 0);

/// How long the side of a cell of the board is in the world where this thing's children are: 80 pixels of a
/// 1080 x 1920 screen, in the interface as on the board.
float CellLength(const SceneObject* parent);

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::MotionMode> = Engine::Names<Core::MotionMode>(
    {{Core::MotionMode::Relative, "Relative"}, {Core::MotionMode::Absolute, "Absolute"}});
