#pragma once

#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "Engine/Math/GeometryForms.h"
#include "Engine/Motion/Curve.h"

namespace Engine {

/// A keyed property: numbers and colours glide from key to key, texts (like the name of a picture) switch at once.
struct Track {
    struct ColourKey {
        float time;
        Colour value;
        Ease ease;
    };
    struct TextKey {
        float time;
        std::string value;
    };
    std::string property;
    std::variant<Curve, std::vector<ColourKey>, std::vector<TextKey>> keys;

    float Number(float time) const { return std::get<Curve>(keys).At(time); }
    Colour ColourAt(float time) const;
    const std::string& Text(float time) const;
};

/// One animation: what moves, for how long, and which events it raises. Animators and characters play the same clips.
///
///     { "length": 0.4, "loop": false, "events": [[0.4, "appear_end"]], "parts": { "Pivot": { "scale": [[0, 0], [0.4, 1, "outBack"]] } } }
struct Clip {
    struct Part {
        std::string path;
        std::vector<Track> tracks;
    };
    float length = 0;
    bool isLoop = false;
    std::vector<std::pair<float, std::string>> events;
    std::vector<Part> parts;

    /// Where a clip that has run for so long is now.
    float Wrap(float time) const;

    /// Calls the function for every event after `from` and up to `to`, round after round. From -1 takes those at 0 too.
    void ForEachEvent(float from, float to, const std::function<void(const std::string&)>& function) const;
};

template<>
struct JsonForm<Clip> {
    static JsonTree Write(const Clip&, const JsonMode&) { throw JsonException("Clips are not written"); }
    static void Read(const JsonTree& json, Clip& clip, const JsonMode& mode);
};

}  // namespace Engine
