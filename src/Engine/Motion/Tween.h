#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Motion/Curve.h"
#include "Engine/Tasks/Task.h"

namespace Engine {

/// A value on its way. It runs by itself, also when nobody keeps this handle, and ends with its target.
///
///     co_await MoveTo(block, point, 0.3f).With(Ease::OutBack);
///     Sequence().Append(ScaleTo(star, {1, 1}, 0.2f)).Pause(0.1f).Join(FadeTo(glow, 0, 0.4f));
class Tween {
public:
    Tween& With(Ease ease);
    Tween& With(Curve curve);  ///< from 0 to 1 in time; its values may go beyond
    Tween& After(float seconds);
    Tween& Repeat(int times, bool isBackAndForth = false);  ///< -1 is for ever
    Tween& Unscaled();

    /// Ends it where it is, or after a jump to its end. Whoever awaits it goes on.
    void Kill(bool jumpsToEnd = false) const;
    bool IsRunning() const;

    Task<> Ended() const;
    Detail::Awaiter<void> operator co_await() const { return Ended().operator co_await(); }

protected:
    friend class Tweens;
    friend class Sequence;
    struct State;
    explicit Tween(std::shared_ptr<State> state) : _state(std::move(state)) {}
    friend Tween Animate(const Object& target, float seconds, std::function<std::function<void(float)>()> begin);
    std::shared_ptr<State> _state;
};

/// Tweens one after another or together. The next one begins from where the one before has brought things.
class Sequence : public Tween {
public:
    Sequence();
    Sequence& Append(const Tween& tween);              ///< when all before it have ended
    Sequence& Join(const Tween& tween);                ///< together with the last one
    Sequence& Insert(float seconds, const Tween& tween);
    Sequence& Pause(float seconds);
    Sequence& Call(std::function<void()> function);

private:
    float _lastBegin = 0;
};

/// The general form: `begin` runs when the tween starts and gives the function that gets the progress.
Tween Animate(const Object& target, float seconds, std::function<std::function<void(float)>()> begin);

/// Any value that can be blended: Animate(label, 1, 0.0f, 10.0f, [&](float value) { ... });
template<class Value, class Set>
Tween Animate(const Object& target, float seconds, Value from, Value to, Set set) {
    return Animate(target, seconds, [=] { return [=](float t) mutable { set(Value(Lerp(from, to, t))); }; });
}

Tween MoveTo(SceneObject& object, Vector2 localPosition, float seconds);
Tween MoveToX(SceneObject& object, float localX, float seconds);
Tween MoveToY(SceneObject& object, float localY, float seconds);
Tween MoveToWorld(SceneObject& object, Vector2 position, float seconds);

/// Through all the points on a smooth path; they are positions in the world.
Tween MoveAlong(SceneObject& object, std::vector<Vector2> points, float seconds);
Tween ScaleTo(SceneObject& object, Vector2 localScale, float seconds);
Tween RotateTo(SceneObject& object, float localDegrees, float seconds);
Tween ResizeTo(SceneObject& object, Vector2 size, float seconds);
Tween ColourTo(Visual& visual, Colour colour, float seconds);
Tween FadeTo(Visual& visual, float alpha, float seconds);
Tween FadeTo(CanvasGroup& group, float alpha, float seconds);

/// Ends every tween of this object or of its components.
void KillTweens(const Object& target, bool jumpsToEnd = false);
void KillAllTweens(bool jumpsToEnd = false);

}  // namespace Engine
