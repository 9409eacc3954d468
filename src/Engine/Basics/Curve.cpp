/*
 * Evaluates easing functions and curves of keys, and converts the curves to and from JSON. A
 * lookup finds the keys on both sides of a time, turns the time into a fraction of the span
 * between them, and blends their values with the easing of the later key. Reading accepts several
 * short forms and turns each into a list of keys, whose constructor sorts them. The templates are
 * defined here, so other source files depend on the instantiations at the end.
 */
#include "Engine/Basics/Curve.h"

#include <array>
#include <cmath>
#include <numbers>

#include "Engine/Basics/GeometryForms.h"

namespace Engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Joins four parabolas of equal steepness. The factor 7.5625 is 2.75 squared, so neighbouring hops
// meet at a height of 1: at t = 1 / 2.75 the first gives 1 and the second gives 0.25 + 0.75.
float OutBounce(float t) {
    constexpr float Length = 2.75f;
    const auto hop = [t](float centre, float height) {
        return 7.5625f * (t - centre / Length) * (t - centre / Length) + height;
    };
    if (t < 1 / Length) return hop(0, 0);
    if (t < 2 / Length) return hop(1.5f, 0.75f);
    if (t < 2.5f / Length) return hop(2.25f, 0.9375f);
    return hop(2.625f, 0.984375f);
}

/// The "in" function of each family, in the order of `Ease`. The "out" and "inOut" functions are derived from it.
constexpr std::array<float (*)(float), 10> InFunctions = {
    [](float t) { return 1 - std::cos(t * Pi / 2); },
    [](float t) { return t * t; },
    [](float t) { return t * t * t; },
    [](float t) { return t * t * t * t; },
    [](float t) { return t * t * t * t * t; },
    [](float t) { return (std::exp2(10 * t) - 1) / 1023; },
    [](float t) { return 1 - std::sqrt(std::max(1 - t * t, 0.0f)); },
    [](float t) { return t * t * (2.70158f * t - 1.70158f); },
    [](float t) { return t == 0 ? 0 : -std::exp2(10 * t - 10) * std::sin((10 * t - 10.75f) * 2 * Pi / 3); },
    [](float t) { return 1 - OutBounce(1 - t); },
};

}  // namespace

float Evaluate(Ease ease, float time) {
    if (ease == Ease::Linear) return time;
    if (ease == Ease::Smooth) return time * time * (3 - 2 * time);
    // From `InSine` on, the enum lists in, out and inOut for each family, so the quotient selects
    // the family and the remainder the variant. `OutCubic` has index 7: family 2, variant 1.
    // Changing the order of the enum or the table breaks this.
    const int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    const auto in = InFunctions[static_cast<size_t>(index / 3)];
    switch (index % 3) {
        case 0: return in(time);
        // "Out" is "in" reversed in both time and value. "InOut" joins the two at half size:
        // `InOutQuad` at 0.75 gives 1 - 0.25 / 2 = 0.875.
        case 1: return 1 - in(1 - time);
        default: return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

// ---- Keyframes -----------------------------------------------------------------------------------------------------

template<class T> constexpr bool HasSlopes = std::is_same_v<T, float> || std::is_same_v<T, Vector2>;

template<class T>
T Keyframes<T>::At(float time) const
    requires Interpolable<T>
{
    if (_keys.empty()) return T{};
    // Finds the first key that is strictly later. At the exact time of a key, that key is
    // therefore `from`, and of several keys with the same time the last one counts. This also
    // keeps `span` above 0.
    const auto next = std::ranges::upper_bound(_keys, time, {}, &CurveKey<T>::time);
    if (next == _keys.begin()) return next->value;
    const CurveKey<T>& from = *std::prev(next);
    if (next == _keys.end()) return from.value;
    const float span = next->time - from.time, t = (time - from.time) / span;
    const T value = Lerp(from.value, next->value, Evaluate(next->ease, t));
    if constexpr (HasSlopes<T>) {
        // Adds the slope terms of a cubic Hermite curve to the smooth blend. They vanish at t = 0
        // and t = 1, so the curve still meets its keys. The span converts slopes per unit of time:
        // between two values of 0 that are 2 apart, with a leaving slope of 2 and an arriving
        // slope of 0, the middle is 2 * 0.5 * (0.25 * 2) = 0.5.
        if (next->ease == Ease::Smooth)
            return value + (from.leaving * (1 - t) - next->arriving * t) * (t * (1 - t) * span);
    }
    return value;
}

template<class T> JsonTree JsonForm<Keyframes<T>>::Write(const Keyframes<T>& value, const JsonMode& mode) {
    if (value.Keys().empty()) return {};
    JsonTree json = JsonTree::array();
    for (const CurveKey<T>& key : value.Keys()) {
        JsonTree written = {JsonForm<float>::Write(key.time, mode), JsonForm<T>::Write(key.value, mode)};
        // `Smooth` is left out because it is the default when a key is read. Its slopes are
        // written only if one of them is not zero, and then both, arriving first.
        if (key.ease != Ease::Smooth) {
            written.push_back(JsonForm<Ease>::Write(key.ease, mode));
        } else if constexpr (HasSlopes<T>) {
            if (key.arriving != T{} || key.leaving != T{}) {
                written.push_back(JsonForm<T>::Write(key.arriving, mode));
                written.push_back(JsonForm<T>::Write(key.leaving, mode));
            }
        }
        json.push_back(std::move(written));
    }
    return json;
}

namespace {

template<class T> CurveKey<T> ReadKey(const JsonTree& json, const JsonMode& mode) {
    const bool isKey = json.is_array() && json.size() >= 2 && json.size() <= (HasSlopes<T> ? 4 : 3);
    if (!isKey) Detail::ThrowUnexpected("a key: [time, value, ease]", json);
    CurveKey<T> key;
    JsonForm<float>::Read(json[0], key.time, mode);
    JsonForm<T>::Read(json[1], key.value, mode);
    if (json.size() == 2) return key;
    if constexpr (HasSlopes<T>) {
        if (!json[2].is_string()) {
            JsonForm<T>::Read(json[2], key.arriving, mode);
            // With three elements this is the same element as `json[2]`, so [1, 1, 2] has a slope
            // of 2 on both sides. With four it is the separate leaving slope.
            JsonForm<T>::Read(json.back(), key.leaving, mode);
            return key;
        }
    }
    JsonForm<Ease>::Read(json[2], key.ease, mode);
    return key;
}

}  // namespace

template<class T> void JsonForm<Keyframes<T>>::Read(const JsonTree& json, Keyframes<T>& value, const JsonMode& mode) {
    // Only a curve of numbers reads a string as an easing. For `Keyframes<std::string>`, a string
    // is a constant value.
    if constexpr (std::is_same_v<T, float>) {
        if (json.is_string()) {
            Ease ease{};
            JsonForm<Ease>::Read(json, ease, mode);
            value = ease;
            return;
        }
    }
    // A list is a list of keys only if its first element is a list too. [0.3, 0.5] goes to the
    // form of T as a constant, while [[0.3, 0.5]] is a single key. The check for an empty list
    // must come before the access to `json[0]`.
    if (!json.is_array() || (!json.empty() && !json[0].is_array())) {
        T constant{};
        JsonForm<T>::Read(json, constant, mode);
        value = Keyframes<T>(std::move(constant));
        return;
    }
    std::vector<CurveKey<T>> keys;
    for (size_t index = 0; index < json.size(); ++index) {
        try {
            // Adds the index of the key to the error, so that the message can tell which one is
            // wrong.
            keys.push_back(ReadKey<T>(json[index], mode));
        } catch (const JsonException& error) { throw error.Within("[" + std::to_string(index) + "]"); }
    }
    if (keys.empty()) Detail::ThrowUnexpected("a value or a list of keys", json);
    // The constructor sorts by time, so a file may list its keys in any order. Keys with equal
    // times keep their order.
    value = Keyframes<T>(std::move(keys));
}

template class Keyframes<float>;
template class Keyframes<Vector2>;
template class Keyframes<Colour>;
template struct JsonForm<Keyframes<float>>;
template struct JsonForm<Keyframes<Vector2>>;
template struct JsonForm<Keyframes<Colour>>;
// For `bool` and `std::string` only the JSON form is instantiated. `Before`, which serves values
// that jump, is defined in the header.
template struct JsonForm<Keyframes<bool>>;
template struct JsonForm<Keyframes<std::string>>;

}  // namespace Engine
