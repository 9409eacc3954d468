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
    std::vector<std::string> events;
};

}  // namespace Game
