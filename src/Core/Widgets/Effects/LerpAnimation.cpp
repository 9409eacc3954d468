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

LerpAnimation::Pose LerpAnimation::Sample(const Pose& from, const Spot& to, float time, float between) const {
    const auto blend = [=, this](const Curve& curve, const std::optional<Curve>& other) {
        const float main = curve.At(time);
        return Lerp(main, MirrorMainCurve ? -main : other ? other->At(time) : main, between);
    };
    const float done = std::clamp(time, 0.0f, 1.0f);  // easing may go beyond
    const Vector2 way = to.Position() - from.Position;
    const bool isMirrored = (MirrorVertical && way.x < 0) != (MirrorHorizontal && way.y < 0);
    const Vector2 aside = Vector2{-way.y, way.x} * (isMirrored ? -1.0f : 1.0f);
    const float along = (MotionMode == MotionMode::Relative ? done : 0) + blend(Along, OtherAlong);
    const float turn = to.Rotation() - from.Rotation;
    return {from.Position + way * along + aside * blend(Across, OtherAcross),
            DisableRotation
                ? from.Rotation
                : from.Rotation + done * (UseNearestRotation ? std::remainder(turn, 360.0f) : turn) + Turn.At(time),
            DisableScale ? from.Scale : from.Scale * Scale.At(time)};
}

float CellLength(const SceneObject* parent) {
    const bool isInterface = parent && parent->GetTransform().HasRect();
    return isInterface ? PixelsPerUnit * parent->GetTransform().Scale().x : 1;
}

Tween LerpTo(SceneObject& thing, Spot target, std::shared_ptr<const LerpAnimation> way, float delay) {
    if (!way) {
        Log::Warning("[Lerp Animator] Animation is not set!");
        return Change<float>(thing, 0, 1, 0, [](float) {});
    }
    const UnseededRandom random;
    float seconds = way->Time;
    if (way->Speed) {
        const float distance = (target.Position() - thing.GetTransform().Position()).Length();
        seconds = distance / CellLength(thing.Parent()) / *way->Speed;
    }
    const auto move = [&thing, target, way, between = random.NextFloat(0, 1), group = thing.Get<CanvasGroup>(),
                       from = std::optional<LerpAnimation::Pose>()](float time) mutable {
        Transform& place = thing.GetTransform();
        if (!from) from = {place.Position(), place.Rotation(), place.LocalScale()};
        const LerpAnimation::Pose pose = way->Sample(*from, target, time, between);
        place.SetPosition(pose.Position);
        place.SetRotation(pose.Rotation);
        place.SetLocalScale(pose.Scale);
        if (group) group->Alpha = way->Opacity.At(time);
    };
    return Change<float>(thing, 0, 1, seconds + random.NextFloat(0, way->RandomAdditionalDuration), move)
        .Ease(way->Easing)
        .After(delay + random.NextFloat(0, way->RandomDelay));
}

}  // namespace Core
