#pragma once

#include <string_view>
#include <vector>

#include "Engine/Objects/Names.h"

namespace Engine {

/// How a value goes from one place to the next. Smooth is the default everywhere.
enum class Ease { Smooth, Linear, In, Out, InCubic, OutCubic, InOutCubic, InBack, OutBack, InOutBack, OutElastic, OutBounce };
template<>
inline constexpr auto NamesOf<Ease> = Names<Ease>({{Ease::Smooth, "smooth"}, {Ease::Linear, "linear"}, {Ease::In, "in"}, {Ease::Out, "out"},
    {Ease::InCubic, "inCubic"}, {Ease::OutCubic, "outCubic"}, {Ease::InOutCubic, "inOutCubic"}, {Ease::InBack, "inBack"}, {Ease::OutBack, "outBack"},
    {Ease::InOutBack, "inOutBack"}, {Ease::OutElastic, "outElastic"}, {Ease::OutBounce, "outBounce"}});

/// From 0 at 0 to 1 at 1; some go beyond on the way.
float Apply(Ease ease, float t);

/// A value over time, as designers write it: [[time, value], [time, value, "outBack"], ...]. The ease tells how it goes
/// from the key before to this one. Before its first and after its last key a curve stands still.
class Curve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        Ease ease = Ease::Smooth;
        bool operator==(const Key&) const = default;
    };

    Curve() = default;
    Curve(std::initializer_list<Key> keys) : keys(keys) {}
    static Curve Constant(float value) { return {{0, value}}; }

    float At(float time) const;
    float Length() const { return keys.empty() ? 0 : keys.back().time; }
    bool IsEmpty() const { return keys.empty(); }
    bool operator==(const Curve&) const = default;

    std::vector<Key> keys;
};

/// The last key that is not after this time, and how far the way to the next one is: what all keyed values share.
template<class Keys>
std::pair<size_t, float> FindKey(const Keys& keys, float time) {
    if (time <= keys.front().time) return {0, 0.0f};
    size_t next = 1;
    while (next < keys.size() && keys[next].time <= time) ++next;
    if (next == keys.size()) return {next - 1, 0.0f};
    const float length = keys[next].time - keys[next - 1].time;
    return {next - 1, Apply(keys[next].ease, (time - keys[next - 1].time) / length)};
}

template<>
struct JsonForm<Curve> {
    static JsonTree Write(const Curve& curve, const JsonMode& mode);
    static void Read(const JsonTree& json, Curve& curve, const JsonMode& mode);
};

}  // namespace Engine
