#include "Engine/Motion/AnimatorController.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

namespace Engine {

DESCRIBE(StateBehaviour) {}

DESCRIBE(AnimatorController) {
    is.A<DataAsset>();
    is.Stored<&AnimatorController::_parameters>("parameters");
    is.Stored<&AnimatorController::_states>("states");
    is.Stored<&AnimatorController::_when>("when");
}

namespace {

template<class Items> int IndexOf(const Items& items, std::string_view name) {
    const auto found = std::ranges::find_if(items, [&](const auto& item) { return item.name == name; });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

std::string_view Trim(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    return text;
}

const std::string& TextOf(const JsonTree& json) {
    if (!json.is_string()) Detail::ThrowUnexpected("a name", json);
    return json.get_ref<const std::string&>();
}

AnimatorParameter ReadParameter(const std::string& name, const JsonTree& value) {
    using enum AnimatorParameter::Kind;
    if (value == "trigger") return {name, Trigger, 0};
    if (value.is_boolean()) return {name, Bool, value.get<bool>() ? 1.0f : 0.0f};
    if (value.is_number_integer()) return {name, Integer, value.get<float>()};
    if (value.is_number()) return {name, Float, value.get<float>()};
    Detail::ThrowUnexpected("\"trigger\", true, false or a number", value);
}

std::shared_ptr<const StateBehaviour> ReadBehaviour(const std::string& name, const JsonTree& members) {
    const ClassInfo* info = Classes::Find(name.substr(0, name.find('#')));
    if (!info || !info->make || !info->Is<StateBehaviour>()) throw JsonException("There is no such behaviour");
    Arguments none;
    const auto behaviour = info->make(nullptr, none);
    Detail::ReadDescribed(*info, behaviour->Address(), members, {.rejectsUnknownMembers = true});
    return std::static_pointer_cast<const StateBehaviour>(behaviour);
}

/// Returns the values of a track. Loads its sprites, so that they are ready together with the controller.
AnimatorState::Values WithSprites(Track& track) {
    return std::visit(
        []<class T>(Keyframes<T>& values) -> AnimatorState::Values {
            if constexpr (std::is_same_v<T, std::string>) {
                std::vector<CurveKey<std::shared_ptr<const Sprite>>> keys;
                for (const CurveKey<std::string>& key : values.Keys()) {
                    auto sprite = key.value.empty() ? nullptr : Current<Assets>().Load<const Sprite>(key.value);
                    keys.push_back({.time = key.time, .value = std::move(sprite)});
                }
                return Keyframes(std::move(keys));
            } else {
                return std::move(values);
            }
        },
        track.values);
}

template<class Function> void ForEachMember(const JsonTree& json, const Function& function) {
    for (const auto& [key, value] : json.items()) {
        try {
            function(key, value);
        } catch (const JsonException& error) { throw error.Within(key); }
    }
}

}  // namespace

int AnimatorController::FindState(std::string_view name) const { return IndexOf(states, name); }
int AnimatorController::FindParameter(std::string_view name) const { return IndexOf(parameters, name); }

AnimatorTransition::Condition AnimatorController::ReadCondition(std::string_view text) const {
    struct Comparison {
        std::string_view sign;
        bool (*holds)(float value, float limit);
    };
    static constexpr Comparison comparisons[] = {
        {">=", [](float a, float b) { return a >= b; }}, {"<=", [](float a, float b) { return a <= b; }},
        {"!=", [](float a, float b) { return a != b; }}, {"==", [](float a, float b) { return a == b; }},
        {">", [](float a, float b) { return a > b; }},   {"<", [](float a, float b) { return a < b; }},
    };
    AnimatorTransition::Condition condition{.holds = [](float a, float b) { return a != b; }};
    std::string_view name = text;
    if (text.starts_with('!')) {
        name = Trim(text.substr(1));
        condition.holds = [](float a, float b) { return a == b; };
    }
    for (const auto& [sign, holds] : comparisons) {
        const size_t position = text.find(sign);
        if (position == std::string_view::npos || position == 0) continue;
        name = Trim(text.substr(0, position));
        condition.holds = holds;
        const std::string_view number = Trim(text.substr(position + sign.size()));
        const char* end = number.data() + number.size();
        const bool isNumber = !number.empty() && std::from_chars(number.data(), end, condition.limit).ptr == end;
        if (!isNumber) throw JsonException(fmt::format("\"{}\" is not a number", number));
        break;
    }
    condition.parameter = FindParameter(name);
    if (condition.parameter < 0 && name != "time")
        throw JsonException(fmt::format("There is no parameter \"{}\"", name));
    return condition;
}

void AnimatorController::ReadTransitions(const JsonTree& when, std::vector<AnimatorTransition>& transitions) const {
    ForEachMember(when, [&](const std::string& conditions, const JsonTree& state) {
        AnimatorTransition transition{FindState(TextOf(state)), {}};
        if (transition.target < 0) throw JsonException(fmt::format("There is no state {}", state.dump()));
        for (size_t begin = 0, end = 0; end != std::string::npos; begin = end + 1) {
            end = conditions.find('&', begin);
            transition.conditions.push_back(
                ReadCondition(Trim(std::string_view(conditions).substr(begin, end - begin))));
        }
        transitions.push_back(std::move(transition));
    });
}

void AnimatorController::ReadState(AnimatorState& state, const JsonTree& json) {
    JsonTree clip = JsonTree::object();
    ForEachMember(json, [&](const std::string& key, const JsonTree& value) {
        if (key == "when") {
            ReadTransitions(value, state.transitions);
        } else if (key == "next") {
            ReadTransitions({{"time >= 1", value}}, state.transitions);
        } else if (key == "behaviours") {
            ForEachMember(value, [&](const std::string& name, const JsonTree& members) {
                state.behaviours.push_back(ReadBehaviour(name, members));
            });
        } else if (key == "speed" && value.is_string()) {
            state.speedParameter = FindParameter(TextOf(value));
            if (state.speedParameter < 0) throw JsonException(fmt::format("There is no parameter {}", value.dump()));
        } else if (key == "speed") {
            JsonForm<float>::Read(value, state.speed, {});
        } else {
            clip[key] = value;
        }
    });
    JsonForm<Clip>::Read(clip, state.clip, {});
    for (Track& track : std::exchange(state.clip.tracks, {})) {
        const Property property{track.part, track.property, track.values.index()};
        const auto found = std::ranges::find(properties, property);
        state.channels.push_back({static_cast<size_t>(found - properties.begin()), WithSprites(track)});
        if (found == properties.end()) properties.push_back(property);
    }
}

void AnimatorController::OnLoaded() {
    ForEachMember(_parameters, [&](const std::string& name, const JsonTree& value) {
        parameters.push_back(ReadParameter(name, value));
    });
    for (const auto& [name, state] : _states.items()) states.emplace_back().name = name;
    if (states.empty()) throw JsonException("An animator needs at least one state");
    try {
        size_t index = 0;
        ForEachMember(_states, [&](const std::string&, const JsonTree& json) { ReadState(states[index++], json); });
    } catch (const JsonException& error) { throw error.Within("states"); }
    try {
        ReadTransitions(_when, transitions);
    } catch (const JsonException& error) { throw error.Within("when"); }
    _parameters = _states = _when = {};
}

}  // namespace Engine
