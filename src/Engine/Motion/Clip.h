#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "Engine/Motion/Curve.h"
#include "Engine/Objects/Description.h"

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
///       "length": 1.2,                           // in seconds; by default up to the last key
///       "loop": true,
///       "events": [[0.8, "landed"]],
///       "parts": { "head": { "angle": [[0, 0], [0.4, 12, "out"], [1.2, 0]], "alpha": 0.5 } }
///     }
struct Clip {
    DESCRIBED_STRUCT(Clip)
    struct Event {
        float time = 0;
        std::string name;
    };
    float length = 0;
    bool isLooping = false;
    std::vector<Event> events;  // in their order
    std::vector<Track> tracks;
};

/// How far a clip has been played.
class Playhead {
public:
    Playhead() = default;
    Playhead(const Clip& clip, bool isLooping) : _clip(&clip), _isLooping(isLooping) {}

    /// Goes on, and tells the events on the way.
    std::vector<std::string> Advance(float seconds);

    float Time() const { return _time; }        ///< within the clip
    void SetTime(float seconds);                ///< tells none of the events before
    float NormalizedTime() const;               ///< 1 when it has been played once, 2 when twice
    bool IsLooping() const { return _isLooping; }
    bool IsOver() const { return !_isLooping && (!_clip || _time >= _clip->length); }

private:
    const Clip* _clip = nullptr;
    bool _isLooping = false;
    bool _isAtStart = true;  // and has not told the events there
    float _time = 0;
    int _rounds = 0;
};

}  // namespace Engine
