#pragma once

#include <string>
#include <variant>
#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Basics/Description.h"

namespace Engine {

/// One property of one part, over time.
struct Track {
    std::string part;
    std::string property;
    std::variant<Curve, Keyframes<Vector2>, Keyframes<Colour>, Keyframes<bool>, Keyframes<std::string>> values;
};

/// Properties that move together, with named events on the way. The data of animators and of characters:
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
    std::vector<Event> events;  // in their order
    std::vector<Track> tracks;
};

template<> struct JsonForm<Clip> {
    static JsonTree Write(const Clip&, const JsonMode&) { throw JsonException("Clips are not written"); }
    static void Read(const JsonTree& json, Clip& clip, const JsonMode& mode);
};

/// How far a clip has been played.
class Playhead {
public:
    Playhead() = default;
    Playhead(const Clip& clip, bool isLooping) : _clip(&clip), _isLooping(isLooping) {}

    /// Goes on, and gives the names of the events on the way.
    std::vector<std::string> Advance(float seconds);

    float Time() const { return static_cast<float>(_time); }  ///< within the clip
    void SetTime(float seconds);                              ///< tells none of the events before
    float NormalizedTime() const;                             ///< 1 when it has been played once, 2 when twice
    bool IsLooping() const { return _isLooping; }
    bool IsOver() const { return !_clip || (!_isLooping && Time() >= _clip->length); }

private:
    const Clip* _clip = nullptr;
    bool _isLooping = false;
    double _told = -1;  // the events up to here
    double _time = 0;
    int _rounds = 0;
};

}  // namespace Engine
