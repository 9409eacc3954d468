/*
 * Evaluates keyed curves and converts them to and from JSON. At asks FindKey for the span around a
 * time and for the way through it, already eased by Apply, and then blends the two values of that
 * span. FindKey depends on keys sorted by time, so Read rejects a list in any other order.
 */
#include "Engine/Motion/Curve.h"

#include <cmath>
#include <numbers>

namespace Engine {

float Apply(Ease ease, float t) {
    constexpr float Beyond = 1.70158f, BeyondBoth = Beyond * 1.525f;
    const float rest = 1 - t;
    switch (ease) {
        case Ease::Smooth: return t * t * (3 - 2 * t);
        case Ease::Linear: return t;
        case Ease::In: return t * t;
        case Ease::Out: return t * (2 - t);
        case Ease::InCubic: return t * t * t;
        case Ease::OutCubic: return 1 - rest * rest * rest;
        case Ease::InOutCubic: return t < 0.5f ? 4 * t * t * t : 1 - 4 * rest * rest * rest;
        case Ease::InBack: return t * t * ((Beyond + 1) * t - Beyond);
        case Ease::OutBack: return 1 - rest * rest * ((Beyond + 1) * rest - Beyond);
        case Ease::InOutBack: {
            // Both halves measure from the nearer end, so they mirror each other and meet in the
            // middle: at t = 0.5 half is 1 and away is 0.5.
            const float half = 2 * std::min(t, rest), away = half * half * ((BeyondBoth + 1) * half - BeyondBoth) / 2;
            return t < 0.5f ? away : 1 - away;
        }
        // The ends are set explicitly because the formula is still about 0.0005 above 1 at t = 1.
        case Ease::OutElastic: return t <= 0 ? 0 : t >= 1 ? 1 : std::exp2(-10 * t) * std::sin((t * 10 - 0.75f) * 2 * std::numbers::pi_v<float> / 3) + 1;
        case Ease::OutBounce: {
            constexpr float Width = 2.75f, Height = 7.5625f;
            // Height is Width squared, so this parabola reaches 1 at 1 / Width, where the next one
            // takes over. The later ones dip only to 0.75, 0.9375 and 0.984375.
            if (t < 1 / Width) return Height * t * t;
            if (t < 2 / Width) return Height * (t - 1.5f / Width) * (t - 1.5f / Width) + 0.75f;
            if (t < 2.5f / Width) return Height * (t - 2.25f / Width) * (t - 2.25f / Width) + 0.9375f;
            return Height * (t - 2.625f / Width) * (t - 2.625f / Width) + 0.984375f;
        }
    }
    return t;
}

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    const auto [key, way] = FindKey(keys, time);
    // After the last key way is 0, and this check keeps keys[key + 1] from reading past the end.
    // With [[0, 1], [0.5, 2, "out"]], time 0.25 is half of the way, eased to 0.75, which gives
    // 1.75.
    return way == 0 ? keys[key].value : std::lerp(keys[key].value, keys[key + 1].value, way);
}

JsonTree JsonForm<Curve>::Write(const Curve& curve, const JsonMode& mode) {
    JsonTree json = JsonTree::array();
    for (const Curve::Key& key : curve.keys) {
        JsonTree entry = {Detail::WriteFloat(key.time), Detail::WriteFloat(key.value)};
        // Read starts each entry from a default key, whose ease is Smooth, so leaving it out loses
        // nothing.
        if (key.ease != Ease::Smooth) entry.push_back(NamedForm<Ease>::Write(key.ease, mode));
        json.push_back(std::move(entry));
    }
    return json;
}

void JsonForm<Curve>::Read(const JsonTree& json, Curve& curve, const JsonMode& mode) {
    if (!json.is_array()) Detail::ThrowUnexpected("keys like [[0, 1], [0.5, 2, \"out\"]]", json);
    curve.keys.clear();
    for (const JsonTree& entry : json) {
        if (!entry.is_array() || entry.size() < 2) Detail::ThrowUnexpected("a key like [0.5, 2, \"out\"]", entry);
        Curve::Key key;
        JsonForm<float>::Read(entry[0], key.time, mode);
        JsonForm<float>::Read(entry[1], key.value, mode);
        if (entry.size() > 2) NamedForm<Ease>::Read(entry[2], key.ease, mode);
        // Equal times are allowed: they make the value jump from one key to the next.
        if (!curve.keys.empty() && key.time < curve.keys.back().time) throw JsonException("The keys are not in the order of their times");
        curve.keys.push_back(key);
    }
}

}  // namespace Engine
