#pragma once

#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <utility>
#include <vector>

#include "Engine/Basics/Geometry.h"
#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Names.h"

namespace Engine {

/// Easing functions. Files use their names: "outBack".
enum class Ease {
    Linear,
    Smooth,  ///< starts and ends with a slope of 0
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

/// Returns the eased progress for a time from 0 to 1. It begins at 0 and ends at 1; some functions overshoot in
/// between.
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

/// Types whose values can be interpolated. Values of all other types jump from key to key.
template<class T>
concept Interpolable = requires(T value) {
    { Lerp(value, value, 0.5f) } -> std::same_as<T>;
};

/// A value at a point in time, and the easing that leads to it from the previous key. `Ease::Smooth` interpolates with
/// the slopes of the two keys, which are 0 by default.
template<class T> struct CurveKey {
    float time = 0;
    T value{};
    Ease ease = Ease::Smooth;
    T arriving{};  ///< slope before the key, as change per unit of time
    T leaving{};   ///< slope after the key
    bool operator==(const CurveKey&) const = default;
};

/// A value that changes over time. It is constant before the first key and after the last one, and zero without keys.
/// In JSON:
///
///     [[0, 0], [0.3, 1.2, "out"], [1, 1]]     // keys: time, value and easing from the previous key
///     [[0, 0, 2], [1, 1, 0, 5]]               // instead of the easing: the slope, or the slopes before and after
///     0.5                                     // a constant
///     "outBack"                               // from (0, 0) to (1, 1) with this easing
template<class T> class Keyframes {
public:
    Keyframes() = default;
    Keyframes(T value) : _keys{{.value = std::move(value)}} {}
    Keyframes(std::initializer_list<CurveKey<T>> keys) : Keyframes(std::vector<CurveKey<T>>(keys)) {}
    explicit Keyframes(std::vector<CurveKey<T>> keys) : _keys(std::move(keys)) {
        std::ranges::stable_sort(_keys, {}, &CurveKey<T>::time);
    }

    /// Creates a curve from (0, 0) to (1, 1).
    Keyframes(Ease ease)
        requires std::is_same_v<T, float>
        : _keys{{}, {.time = 1, .value = 1, .ease = ease}} {}

    T At(float time) const
        requires Interpolable<T>;

    /// Returns the last key at or before this time, or else the first key. For values that jump. There must be at least
    /// one key.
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
