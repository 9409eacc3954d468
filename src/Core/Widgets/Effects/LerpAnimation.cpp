/*
 * Turns a designer's curves into a tween that moves, turns, scales and fades an object. `LerpTo`
 * draws the random values once and captures them in a step function, which `Change` runs over a
 * time from 0 to 1. Each step passes the captured start pose and the target to `Sample`, which
 * only computes, and writes the resulting pose to the transform.
 */
#include "Core/Widgets/Effects/LerpAnimation.h"

#include <cmath>

#include "Core/Basics/Random/Random.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Sprite.h"

namespace Core {

DESCRIBE(LerpAnimation) {
    is.A<DataAsset>();
    is.Stored<&LerpAnimation::Time>("Time");
    is.Stored<&LerpAnimation::Speed>("Speed");
    is.Stored<&LerpAnimation::RandomDelay>("RandomDelay");
    is.Stored<&LerpAnimation::RandomAdditionalDuration>("RandomAdditionalDuration");
    is.Stored<&LerpAnimation::Easing>("Easing");
    is.Stored<&LerpAnimation::MotionMode>("MotionMode");
    is.Stored<&LerpAnimation::Along>("Along");
    is.Stored<&LerpAnimation::Across>("Across");
    is.Stored<&LerpAnimation::OtherAlong>("OtherAlong");
    is.Stored<&LerpAnimation::OtherAcross>("OtherAcross");
    is.Stored<&LerpAnimation::MirrorMainCurve>("MirrorMainCurve");
    is.Stored<&LerpAnimation::MirrorVertical>("MirrorVertical");
    is.Stored<&LerpAnimation::MirrorHorizontal>("MirrorHorizontal");
    is.Stored<&LerpAnimation::Turn>("Turn");
    is.Stored<&LerpAnimation::UseNearestRotation>("UseNearestRotation");
    is.Stored<&LerpAnimation::DisableRotation>("DisableRotation");
    is.Stored<&LerpAnimation::Scale>("Scale");
    is.Stored<&LerpAnimation::DisableScale>("DisableScale");
    is.Stored<&LerpAnimation::Opacity>("Opacity");
}

LerpAnimation::Pose LerpAnimation::Sample(const Pose& from, const Spot& to, float time, float variation) const {
    // Without a second curve both ends are `main`, so `variation` has no effect. `MirrorMainCurve`
    // takes precedence over `other`. For example, a mirrored curve at 0.2 with a variation of 0.75
    // gives -0.1.
    const auto blend = [=, this](const Curve& curve, const std::optional<Curve>& other) {
        const float main = curve.At(time);
        return Lerp(main, MirrorMainCurve ? -main : other ? other->At(time) : main, variation);
    };
    const float progress = std::clamp(time, 0.0f, 1.0f);  // easing may leave this range
    const Vector2 line = to.Position() - from.Position;
    // Two mirrorings cancel each other: with both flags set, a movement to the left and downwards
    // is not mirrored.
    const bool isMirrored = (MirrorVertical && line.x < 0) != (MirrorHorizontal && line.y < 0);
    const Vector2 aside = Vector2{-line.y, line.x} * (isMirrored ? -1.0f : 1.0f);
    const float along = (MotionMode == MotionMode::Relative ? progress : 0) + blend(Along, OtherAlong);
    // With `UseNearestRotation`, `std::remainder` brings this into the range from -180 to 180, so
    // that a turn of 270 degrees becomes -90.
    const float turn = to.Rotation() - from.Rotation;
    // `line` follows the target's current position, so a relative path still ends there if the
    // target moves, provided that its curves end at 0. For a line of (100, 0), `along` 0.5 and an
    // across value of 0.2 add (50, 20).
    return {from.Position + line * along + aside * blend(Across, OtherAcross),
            DisableRotation
                ? from.Rotation
                : from.Rotation + progress * (UseNearestRotation ? std::remainder(turn, 360.0f) : turn) + Turn.At(time),
            DisableScale ? from.Scale : from.Scale * Scale.At(time)};
}

float CellLength(const SceneObject* parent) {
    const bool isInterface = parent && parent->GetTransform().HasRect();
    return isInterface ? PixelsPerUnit * parent->GetTransform().Scale().x : 1;
}

Tween LerpTo(SceneObject& object, Spot target, std::shared_ptr<const LerpAnimation> animation, float delay) {
    if (!animation) {
        Log::Warning("[Lerp Animator] Animation is not set!");
        return Change<float>(object, 0, 1, 0, [](float) {});
    }
    const UnseededRandom random;
    float seconds = animation->Time;
    // The distance is measured now, not after the delay. In the interface at scale 1, 400 pixels
    // are 5 cells if a cell has 80, which takes 1 second at a speed of 5.
    if (animation->Speed) {
        const float distance = (target.Position() - object.GetTransform().Position()).Length();
        seconds = distance / CellLength(object.Parent()) / *animation->Speed;
    }
    // `variation` is drawn once per movement, because a new value in each step would make the
    // object jump between paths.
    const auto move = [&object, target, animation, variation = random.NextFloat(0, 1),
                       group = object.Get<CanvasGroup>(),
                       from = std::optional<LerpAnimation::Pose>()](float time) mutable {
        Transform& transform = object.GetTransform();
        // Empty until the first step, so the start pose is taken after the delay and then kept.
        if (!from) from = {transform.Position(), transform.Rotation(), transform.LocalScale()};
        const LerpAnimation::Pose pose = animation->Sample(*from, target, time, variation);
        transform.SetPosition(pose.Position);
        transform.SetRotation(pose.Rotation);
        transform.SetLocalScale(pose.Scale);
        if (group) group->Alpha = animation->Opacity.At(time);
    };
    return Change<float>(object, 0, 1, seconds + random.NextFloat(0, animation->RandomAdditionalDuration), move)
        .Ease(animation->Easing)
        .After(delay + random.NextFloat(0, animation->RandomDelay));
}

}  // namespace Core
