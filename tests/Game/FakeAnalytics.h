#pragma once

#include <map>
#include <string>
#include <vector>

#include "Core/Basics/ZUV.h"
#include "Game/Game.h"

namespace Game {

/// Records what is reported. Each event becomes a line with its name and its values.
class FakeAnalytics final : public ZUV {
public:
    bool Active() const override { return true; }
    bool Switch() override { return true; }
    void SetProperties(const Values& values) override {
        for (const auto& [name, value] : values) properties[name] = ToText(value);
    }
    void SetParameter(const std::string& parameter, JsonTree value) override { parameters[parameter] = ToText(value); }
    void LogEvent(const std::string& event, const Values& values) override {
        std::string line = event;
        std::string named = event;
        for (const auto& [name, value] : values) {
            if (value.is_null()) continue;
            line += " " + ToText(value);
            named += " " + name + "=" + ToText(value);
        }
        events.push_back(line);
        namedEvents.push_back(named);
    }
    /// Returns the lines that begin with this text.
    std::vector<std::string> Of(std::string_view beginning) const {
        std::vector<std::string> found;
        for (const std::string& event : events) {
            if (event.starts_with(beginning)) found.push_back(event);
        }
        return found;
    }

    std::vector<std::string> events;
    std::vector<std::string> namedEvents;  ///< the same lines, with each value written as name=value
    std::map<std::string, std::string> parameters;
    std::map<std::string, std::string> properties;

private:
    static std::string ToText(const JsonTree& value) {
        return value.is_string() ? value.get<std::string>() : value.dump();
    }
};

}  // namespace Game
