#pragma once

#include <string>
#include <variant>
#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Basics/Description.h"

namespace Engine {

/// A property of a part, over time.
struct Track {
    std::string part;
    std::string property;
    std::variant<Curve, Keyframes<Vector2>, Keyframes<Colour>, Keyframes<bool>, Keyframes<std::string>> values;
};

/// Several animated properties, with named events. Used by animators and characters, and written like this:
///
///     {
///       "length": 1.2,                           // in seconds; by default up to the last key or event
///       "loop": true,
///       "events": [[0.8, "landed"]],
///       "parts": { "head": { "angle": [[0, 0], [0.4, 12, "out"], [1.2, 0]], "alpha": 0.5 } }
///     }
///
/// "scale" stands for "scaleX" and "scaleY".
struct Clip {
    struct Event {
        float time = 0;
        std::string name;
    };
    float length = 0;
    bool isLooping = false;
    std::vector<Event> events;  // sorted by time
    std::vector<Track> tracks;
};

template<> struct JsonForm<Clip> {
    static JsonTree Write(const Clip&, const JsonMode&) { throw JsonException("Clips can't be written to JSON"); }
    static void Read(const JsonTree& json, Clip& clip, const JsonMode& mode);
};

/// The position in a clip that is being played.
class Playhead {
public:
    Playhead() = default;
    Playhead(const Clip& clip, bool isLooping) : _clip(&clip), _isLooping(isLooping) {}

    /// Advances by this many seconds. Returns the names of all events that it passes.
    std::vector<std::string> Advance(float seconds);

    float Time() const { return static_cast<float>(_time); }  ///< in seconds, from the start of the clip
    void SetTime(float seconds);                              ///< skips all events up to there
    float NormalizedTime() const;                             ///< 1 when it has been played once, 2 when twice
    bool IsLooping() const { return _isLooping; }
    bool IsOver() const { return !_clip || (!_isLooping && Time() >= _clip->length); }

private:
    const Clip* _clip = nullptr;
    bool _isLooping = false;
    double _reportedUntil = -1;  // time up to which events have been returned
    double _time = 0;
    int _rounds = 0;
};

}  // namespace Engine
