#pragma once

#include <functional>
#include <memory>
#include <span>
#include <type_traits>

#include "Engine/Basics/Curve.h"
#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/Task.h"

namespace Engine {

class CanvasGroup;
class Transform;
class Tween;
class Visual;

namespace Detail {
Tween MakeTween(const Object& target, float seconds, std::function<void(float progress)> apply);
}

inline constexpr int Forever = -1;

/// A handle to a change over time. The tween starts when it is created, and continues even if all handles to it are
/// destroyed. It stops when its target is destroyed.
///
///     co_await MoveTo(transform, point, 0.3f).Ease(Ease::OutBack);
///     _glow = FadeTo(*_halo, 0.2f, 0.8f).Yoyo();
///
/// `co_await` waits until the tween has finished or was killed.
class Tween {
public:
    Tween() = default;

    // ---- Options; set them when the tween is created ----

    Tween Ease(Engine::Ease ease) const;  ///< `OutQuad` by default
    Tween Ease(Curve curve) const;        ///< progress over time, both from 0 to 1
    Tween After(float seconds) const;     ///< delays the start; the initial value is read after the delay
    Tween Repeat(int times = Forever) const;
    Tween Yoyo(int times = Forever) const;  ///< like `Repeat`, but every second time is played backwards

    /// Calls the function when the tween finishes, but not when it is killed.
    Tween Then(std::function<void()> function) const;

    /// Stops the tween where it is when the token is cancelled. Coroutines that await it are then cancelled, too.
    Tween Until(CancelToken token) const;

    /// Also stops the tween when this object is destroyed, or when `KillTweens` is called for it.
    Tween Of(Object& owner) const;

    // ---- While it runs ----

    bool IsPlaying() const;
    float Remaining() const;  ///< in seconds, including all repetitions

    void Kill() const;    ///< stops where it is
    void Finish() const;  ///< jumps to the end

    Task<> GetTask() const;
    Detail::Awaiter<void> operator co_await() const { return GetTask().operator co_await(); }

    bool operator==(const Tween&) const = default;

protected:
    friend class Sequence;
    friend class Tweens;
    friend Tween Detail::MakeTween(const Object& target, float seconds, std::function<void(float progress)> apply);
    struct State;
    explicit Tween(std::shared_ptr<State> state) : _state(std::move(state)) {}
    std::shared_ptr<State> _state;
};

/// Plays several tweens in order. Its ease applies to all of them that have none of their own.
///
///     co_await Sequence().Append(ScaleTo(box, 1.2f, 0.1f)).Join(FadeTo(glow, 1, 0.1f)).Pause(0.5f).Append(...);
class Sequence : public Tween {
public:
    Sequence();
    Sequence Append(const Tween& tween) const;  ///< starts after all others
    Sequence Join(const Tween& tween) const;    ///< starts together with the last one appended
    Sequence Insert(float seconds, const Tween& tween) const;
    Sequence Pause(float seconds) const;  ///< delays the next one appended
};

/// Kills all tweens of a component or transform. Sequences continue with their other tweens.
void KillTweens(const Object& target);
void KillTweens(const Transform& target);
void KillAllTweens();

// ---- Tweens for common properties ----

Tween MoveTo(Transform& target, Vector2 position, float seconds);  ///< in world coordinates
Tween MoveXTo(Transform& target, float x, float seconds);
Tween MoveYTo(Transform& target, float y, float seconds);
Tween MoveLocalTo(Transform& target, Vector2 position, float seconds);
Tween MoveLocalXTo(Transform& target, float x, float seconds);
Tween MoveLocalYTo(Transform& target, float y, float seconds);
Tween MoveAnchoredTo(Transform& target, Vector2 position, float seconds);

/// Moves from the current anchored position through all these points, on a smooth path. Progress is measured along the
/// path, so that the speed is constant with linear easing.
Tween MoveAnchoredAlong(Transform& target, std::span<const Vector2> points, float seconds);

Tween ScaleTo(Transform& target, Vector2 scale, float seconds);
Tween ScaleTo(Transform& target, float scale, float seconds);

Tween ColourTo(Visual& target, Colour colour, float seconds);
Tween FadeTo(Visual& target, float alpha, float seconds);
Tween FadeTo(CanvasGroup& target, float alpha, float seconds);

/// Changes any other value: calls the function with every intermediate value. Stops when the target is destroyed.
template<class T>
Tween Change(Object& target, T from, std::type_identity_t<T> to, float seconds,
             std::type_identity_t<std::function<void(T)>> apply);

// ---- Implementation ------------------------------------------------------------------------------------------------

namespace Detail {

template<class T> T Between(T from, T to, float progress) {
    if (progress == 1) return to;
    if constexpr (std::is_integral_v<T>)
        return from + static_cast<T>(static_cast<double>(to - from) * progress);
    else
        return Lerp(from, to, progress);
}

}  // namespace Detail

template<class T>
Tween Change(Object& target, T from, std::type_identity_t<T> to, float seconds,
             std::type_identity_t<std::function<void(T)>> apply) {
    return Detail::MakeTween(target, seconds, [=](float progress) { apply(Detail::Between<T>(from, to, progress)); });
}

}  // namespace Engine
