#pragma once

#include <fmt/format.h>

#include <string>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// The analytics service. Its events show designers how the game is played.
///
///     _zuv->LogEvent("level_start", {{"level_number", 12}, {"source", "meta_screen"}});
///
/// Properties that are null are left out. Parameters that are null are sent with an empty value.
class ZUV {
public:
    using Values = OrderedDictionary<std::string, JsonTree>;

    virtual ~ZUV() = default;

    /// Whether events and properties are recorded at all.
    virtual bool Active() const = 0;
    virtual bool Switch() = 0;  ///< toggles `Active` and returns the new value

    /// Sets what the server stores about the player.
    virtual void SetProperties(const Values& properties) = 0;
    void SetProperty(const std::string& property, JsonTree value) { SetProperties({{property, std::move(value)}}); }

    /// Sets a parameter that is sent with every event from now on, in addition to the event's own properties.
    virtual void SetParameter(const std::string& parameter, JsonTree value) = 0;
    void SetParameters(const Values& parameters) {
        for (const auto& [parameter, value] : parameters) SetParameter(parameter, value);
    }

    virtual void LogEvent(const std::string& event, const Values& properties) = 0;

    /// Converts a float to a JSON number without rounding noise: 0.1 instead of 0.10000000149011612.
    static JsonTree Float(float value) { return std::stod(fmt::format("{}", value)); }
};

}  // namespace Core
