#include "Engine/Motion/Clip.h"

#include <algorithm>

#include "Engine/Basics/GeometryForms.h"
#include "Engine/Motion/AnimationEvents.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

namespace {

/// Reads the values of a track. The first one determines their type.
void ReadValues(const JsonTree& json, Track& track, const JsonMode& mode) {
    const bool hasKeys = json.is_array() && !json.empty() && json[0].is_array();
    const JsonTree& first = hasKeys && json[0].size() > 1 ? json[0][1] : json;
    if (first.is_boolean())
        track.values = Keyframes<bool>();
    else if (first.is_array())
        track.values = Keyframes<Vector2>();
    else if (first.is_string() && first.get<std::string>().starts_with('#'))
        track.values = Keyframes<Colour>();
    else if (first.is_string())
        track.values = Keyframes<std::string>();
    std::visit([&]<class Values>(Values& values) { JsonForm<Values>::Read(json, values, mode); }, track.values);
}

void ReadParts(const JsonTree& json, std::vector<Track>& tracks, const JsonMode& mode) {
    for (const auto& [part, properties] : json.items()) {
        if (!properties.is_object()) Detail::ThrowUnexpected("a part's properties", properties);
        for (const auto& [property, values] : properties.items()) {
            Track track{part, property, {}};
            try {
                ReadValues(values, track, mode);
            } catch (const JsonException& error) { throw error.Within(property).Within(part); }
            if (property == "scale") {
                track.property = "scaleX";
                tracks.push_back(track);
                track.property = "scaleY";
            }
            tracks.push_back(std::move(track));
        }
    }
}

Clip::Event ReadEvent(const JsonTree& json) {
    const bool isEvent = json.is_array() && json.size() == 2 && json[0].is_number() && json[1].is_string();
    if (!isEvent) Detail::ThrowUnexpected("an event: [time, \"name\"]", json);
    return {json[0].get<float>(), json[1].get<std::string>()};
}

}  // namespace

void JsonForm<Clip>::Read(const JsonTree& json, Clip& clip, const JsonMode& mode) {
    if (!json.is_object()) Detail::ThrowUnexpected("a clip", json);
    for (const auto& [key, value] : json.items()) {
        try {
            if (key == "length")
                JsonForm<float>::Read(value, clip.length, mode);
            else if (key == "loop")
                JsonForm<bool>::Read(value, clip.isLooping, mode);
            else if (key == "events")
                std::ranges::transform(value, std::back_inserter(clip.events), ReadEvent);
            else if (key == "parts")
                ReadParts(value, clip.tracks, mode);
            else
                throw JsonException("A clip has no member of this name");
        } catch (const JsonException& error) { throw error.Within(key); }
    }
    std::ranges::sort(clip.events, {}, &Clip::Event::time);
    if (json.contains("length")) return;
    if (!clip.events.empty()) clip.length = clip.events.back().time;
    for (const Track& track : clip.tracks) {
        clip.length =
            std::max(clip.length, std::visit([](const auto& values) { return values.Length(); }, track.values));
    }
}

// ---- Playback ------------------------------------------------------------------------------------------------------

std::vector<std::string> Playhead::Advance(float seconds) {
    std::vector<std::string> passed;
    if (!_clip) return passed;
    const auto passEvents = [&](double until) {
        for (const Clip::Event& event : _clip->events) {
            if (event.time > _reportedUntil && event.time <= until) passed.push_back(event.name);
        }
        _reportedUntil = until;
    };
    _time += seconds;
    while (_isLooping && _clip->length > 0 && _time >= _clip->length) {
        passEvents(_clip->length);
        _reportedUntil = -1;
        _time -= _clip->length;
        ++_rounds;
    }
    if (!_isLooping) _time = std::min<double>(_time, _clip->length);
    passEvents(_time);
    return passed;
}

void Playhead::SetTime(float seconds) { _time = _reportedUntil = seconds; }

float Playhead::NormalizedTime() const {
    if (!_clip || _clip->length <= 0) return 1;
    return static_cast<float>(_rounds + _time / _clip->length);
}

void RaiseAnimationEvents(const SceneObject& object, std::span<const std::string> names) {
    if (names.empty()) return;
    const std::vector components(object.Components().begin(),
                                 object.Components().end());  // a copy, as listeners may destroy components
    for (const std::string& name : names) {
        for (const auto& component : components) {
            auto* listener =
                component->IsDestroyed() ? nullptr : dynamic_cast<IAnimationEventListener*>(component.get());
            if (listener) listener->OnAnimationEvent(name);
        }
    }
}

}  // namespace Engine
