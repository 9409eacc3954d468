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

/// A change that takes its time. It goes on by itself from the moment it was made, whether or not anybody keeps this
/// handle, and ends with the thing that it changes.
///
///     co_await MoveTo(transform, point, 0.3f).Ease(Ease::OutBack);
///     _glow = FadeTo(*_halo, 0.2f, 0.8f).Yoyo();
///
/// Awaiting one ends when the tween does, also when it is killed.
class Tween {
public:
    Tween() = default;

    // ---- What to say when it is made ----

    Tween Ease(Engine::Ease ease) const;  ///< `OutQuad` by default
    Tween Ease(Curve curve) const;        ///< over 0 to 1
    Tween After(float seconds) const;     ///< begins later, from the value that it finds then
    Tween Repeat(int times = Forever) const;
    Tween Yoyo(int times = Forever) const;  ///< every second time backwards
    Tween Unscaled() const;                 ///< in real seconds, whatever the time scale

    /// Runs at its end; not when it is killed.
    Tween Then(std::function<void()> function) const;

    /// Ends where it is when the token is cancelled; who awaits it ends cancelled.
    Tween Until(CancelToken token) const;

    /// Belongs to this object as well: ends with it, and is killed with its tweens.
    Tween Of(Object& owner) const;

    // ---- While it runs ----

    bool IsPlaying() const;
    float Remaining() const;  ///< seconds, with all repeats

    void Kill() const;    ///< everything stays where it is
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

/// Tweens in an order. Its ease is that of all its tweens that have none of their own.
///
///     co_await Sequence().Append(ScaleTo(box, 1.2f, 0.1f)).Join(FadeTo(glow, 1, 0.1f)).Pause(0.5f).Append(...);
class Sequence : public Tween {
public:
    Sequence();
    Sequence Append(const Tween& tween) const;  ///< after all the others
    Sequence Join(const Tween& tween) const;    ///< together with the last one appended
    Sequence Insert(float seconds, const Tween& tween) const;
    Sequence Pause(float seconds) const;  ///< before what is appended next
};

/// Those of a component, or of an object's place; a sequence goes on with the rest of its tweens.
void KillTweens(const Object& target);
void KillTweens(const Transform& target);
void KillAllTweens();

// ---- What there is ----

Tween MoveTo(Transform& target, Vector2 position, float seconds);  ///< in the world
Tween MoveXTo(Transform& target, float x, float seconds);
Tween MoveYTo(Transform& target, float y, float seconds);
Tween MoveLocalTo(Transform& target, Vector2 position, float seconds);
Tween MoveLocalXTo(Transform& target, float x, float seconds);
Tween MoveLocalYTo(Transform& target, float y, float seconds);
Tween MoveAnchoredTo(Transform& target, Vector2 position, float seconds);

/// From where it is through all these points of the world, along a smooth path and at an even speed.
Tween MoveAlong(Transform& target, std::span<const Vector2> points, float seconds);

/// The same on a ground that moves itself.
Tween MoveAnchoredAlong(Transform& target, std::span<const Vector2> points, float seconds);

Tween ScaleTo(Transform& target, Vector2 scale, float seconds);
Tween ScaleTo(Transform& target, float scale, float seconds);
Tween RotateTo(Transform& target, float degrees, float seconds);  ///< as the parent sees it

Tween ColourTo(Visual& target, Colour colour, float seconds);
Tween FadeTo(Visual& target, float alpha, float seconds);
Tween FadeTo(CanvasGroup& target, float alpha, float seconds);

/// Any other value: the function gets every step of the way. The tween ends with its target.
template<class T>
Tween Change(Object& target, T from, std::type_identity_t<T> to, float seconds,
             std::type_identity_t<std::function<void(T)>> apply);

// ---- How it is done ------------------------------------------------------------------------------------------------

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
