#pragma once

#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Names.h"

namespace Engine {

/// The way from one value to another. Files write its name: "outBack".
enum class Ease {
    Linear,
    Smooth,  ///< gentle at both ends
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
    InBounce,
    OutBounce,
    InOutBounce
};

/// How far the way has gone (0 to 1, with some beyond it on the way) when so much of its time is over.
float Evaluate(Ease ease, float time);

template<>
inline constexpr auto NamesOf<Ease> = Names<Ease>({
    {Ease::Linear, "linear"},
    {Ease::Smooth, "smooth"},
    {Ease::InQuad, "in"},
    {Ease::OutQuad, "out"},
    {Ease::InSine, "inSine"},
    {Ease::OutSine, "outSine"},
    {Ease::InOutSine, "inOutSine"},
    {Ease::InQuad, "inQuad"},
    {Ease::OutQuad, "outQuad"},
    {Ease::InOutQuad, "inOutQuad"},
    {Ease::InCubic, "inCubic"},
    {Ease::OutCubic, "outCubic"},
    {Ease::InOutCubic, "inOutCubic"},
    {Ease::InQuart, "inQuart"},
    {Ease::OutQuart, "outQuart"},
    {Ease::InOutQuart, "inOutQuart"},
    {Ease::InQuint, "inQuint"},
    {Ease::OutQuint, "outQuint"},
    {Ease::InOutQuint, "inOutQuint"},
    {Ease::InExpo, "inExpo"},
    {Ease::OutExpo, "outExpo"},
    {Ease::InOutExpo, "inOutExpo"},
    {Ease::InCirc, "inCirc"},
    {Ease::OutCirc, "outCirc"},
    {Ease::InOutCirc, "inOutCirc"},
    {Ease::InBack, "inBack"},
    {Ease::OutBack, "outBack"},
    {Ease::InOutBack, "inOutBack"},
    {Ease::InElastic, "inElastic"},
    {Ease::OutElastic, "outElastic"},
    {Ease::InOutElastic, "inOutElastic"},
    {Ease::InBounce, "inBounce"},
    {Ease::OutBounce, "outBounce"},
    {Ease::InOutBounce, "inOutBounce"},
});

/// Values between which there are others. All else jumps from key to key.
template<class T>
concept Gliding = requires(T value) {
    { Lerp(value, value, 0.5f) } -> std::same_as<T>;
};

/// A value at a moment, and the way to it from the key before. `Smooth` goes by the slopes of the two keys, which are
/// flat unless they say otherwise.
template<class T> struct CurveKey {
    float time = 0;
    T value{};
    Ease ease = Ease::Smooth;
    T arriving{};  ///< slopes, as change in a unit of time
    T leaving{};
    bool operator==(const CurveKey&) const = default;
};

/// Values over time. Before the first key and after the last one the value stands still; without keys it is zero.
///
///     [[0, 0], [0.3, 1.2, "out"], [1, 1]]     // time, value, and the way to it
///     [[0, 0, 2], [1, 1, 0, 5]]               // or its slope; or the slopes before and after it
///     0.5                                     // always the same
///     "outBack"                               // from 0 to 1
template<class T> class Keyframes {
public:
    Keyframes() = default;
    Keyframes(T value) : _keys{{.value = std::move(value)}} {}
    Keyframes(std::initializer_list<CurveKey<T>> keys) : Keyframes(std::vector<CurveKey<T>>(keys)) {}
    explicit Keyframes(std::vector<CurveKey<T>> keys) : _keys(std::move(keys)) {
        std::ranges::stable_sort(_keys, {}, &CurveKey<T>::time);
    }

    /// From (0, 0) to (1, 1).
    Keyframes(Ease ease)
        requires std::is_same_v<T, float>
        : _keys{{}, {.time = 1, .value = 1, .ease = ease}} {}

    T At(float time) const
        requires Gliding<T>;

    /// The last key that has come by then, or the first one. For values that jump; there must be a key.
    const CurveKey<T>& Before(float time) const {
        const auto next = std::ranges::upper_bound(_keys, time, {}, &CurveKey<T>::time);
        return next == _keys.begin() ? *next : *std::prev(next);
    }

    const std::vector<CurveKey<T>>& Keys() const { return _keys; }
    float Length() const { return _keys.empty() ? 0 : _keys.back().time; }
    bool operator==(const Keyframes&) const = default;

private:
    std::vector<CurveKey<T>> _keys;
};

using Curve = Keyframes<float>;

template<class T> struct JsonForm<Keyframes<T>> {
    static JsonTree Write(const Keyframes<T>& value, const JsonMode& mode);
    static void Read(const JsonTree& json, Keyframes<T>& value, const JsonMode& mode);
};

}  // namespace Engine
