#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Analytics/ZUV.h"
#include "Game/Game.h"

namespace Game {

/// Keeps what is reported, a line for each event: its name and its values.
class FakeAnalytics final : public ZUV {
public:
    void LogEvent(const std::string& event, const OrderedDictionary<std::string, JsonTree>& properties) override {
        std::string line = event;
        for (const auto& [name, value] : properties) {
            if (!value.is_null()) line += " " + (value.is_string() ? value.get<std::string>() : value.dump());
        }
        events.push_back(line);
    }
    /// Those whose names begin like this.
    std::vector<std::string> About(const std::string& subject) const {
        std::vector<std::string> lines;
        for (const std::string& line : events) {
            if (line.starts_with(subject)) lines.push_back(line);
        }
        return lines;
    }
    std::vector<std::string> events;
};

}  // namespace Game
