#include "Engine/Motion/Clip.h"

#include <cmath>


namespace Engine {

Colour Track::ColourAt(float time) const {
    const auto& colours = std::get<std::vector<ColourKey>>(keys);
    const auto [key, way] = FindKey(colours, time);
    return way == 0 ? colours[key].value : Lerp(colours[key].value, colours[key + 1].value, way);
}

const std::string& Track::Text(float time) const {
    const auto& texts = std::get<std::vector<TextKey>>(keys);
    size_t key = 0;
    while (key + 1 < texts.size() && texts[key + 1].time <= time) ++key;
    return texts[key].value;
}

float Clip::Wrap(float time) const {
    if (!isLoop || length <= 0) return std::min(time, length);
    return time - std::floor(time / length) * length;
}

void Clip::ForEachEvent(float from, float to, const std::function<void(const std::string&)>& function) const {
    if (events.empty()) return;
    const int firstRound = isLoop && length > 0 ? static_cast<int>(std::max(from, 0.0f) / length) : 0;
    const int lastRound = isLoop && length > 0 ? static_cast<int>(to / length) : 0;
    for (int round = firstRound; round <= lastRound; ++round) {
        const float begin = length * static_cast<float>(round);
        for (const auto& [time, name] : events) {
            const float moment = begin + time;
            if (moment > from && moment <= to) function(name);
        }
    }
}

namespace {

Track ReadTrack(const std::string& property, const JsonTree& json, const JsonMode& mode) {
    Track track{property, Curve()};
    if (!json.is_array() || json.empty() || !json[0].is_array() || json[0].size() < 2) Detail::ThrowUnexpected("keys like [[0, 1], [0.5, 2]]", json);
    if (!json[0][1].is_string()) {
        JsonForm<Curve>::Read(json, std::get<Curve>(track.keys), mode);
        return track;
    }
    const bool isColour = json[0][1].get<std::string>().starts_with('#');
    std::vector<Track::ColourKey> colours;
    std::vector<Track::TextKey> texts;
    for (const JsonTree& key : json) {
        if (!key.is_array() || key.size() < 2 || !key[0].is_number() || !key[1].is_string()) Detail::ThrowUnexpected("a key like [0.5, \"name\"]", key);
        const float time = key[0].get<float>();
        if (!isColour) {
            texts.push_back({time, key[1]});
            continue;
        }
        Track::ColourKey colour{time, {}, Ease::Smooth};
        JsonForm<Colour>::Read(key[1], colour.value, mode);
        if (key.size() > 2) NamedForm<Ease>::Read(key[2], colour.ease, mode);
        colours.push_back(colour);
    }
    if (isColour) track.keys = std::move(colours);
    else track.keys = std::move(texts);
    return track;
}

}  // namespace

void JsonForm<Clip>::Read(const JsonTree& json, Clip& clip, const JsonMode& mode) {
    if (!json.is_object()) Detail::ThrowUnexpected("an animation", json);
    clip = {};
    for (const auto& [key, value] : json.items()) {
        try {
            if (key == "length") {
                JsonForm<float>::Read(value, clip.length, mode);
            } else if (key == "loop") {
                JsonForm<bool>::Read(value, clip.isLoop, mode);
            } else if (key == "events") {
                for (const JsonTree& event : value) {
                    if (!event.is_array() || event.size() != 2 || !event[0].is_number() || !event[1].is_string()) Detail::ThrowUnexpected("an event like [0.5, \"name\"]", event);
                    clip.events.emplace_back(event[0], event[1]);
                }
            } else if (key == "parts") {
                for (const auto& [path, properties] : value.items()) {
                    Clip::Part& part = clip.parts.emplace_back(Clip::Part{path, {}});
                    for (const auto& [property, keys] : properties.items()) {
                        try {
                            part.tracks.push_back(ReadTrack(property, keys, mode));
                        } catch (const JsonException& error) {
                            throw error.Within(property).Within(path);
                        }
                    }
                }
            } else {
                throw JsonException("An animation has no such member");
            }
        } catch (const JsonException& error) {
            throw error.Within(key);
        }
    }
}

}  // namespace Engine
