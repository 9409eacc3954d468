#pragma once

#include <fmt/format.h>

#include <string>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Engine/Basics/JsonTree.h"

namespace Core {

/// Tells designers how the game is played.
///
///     _zuv->LogEvent("level_start", {{"level_number", 12}, {"source", "meta_screen"}});
///
/// What is null is left out; only a parameter without a value still shows its name.
class ZUV {
public:
    using Values = OrderedDictionary<std::string, JsonTree>;

    virtual ~ZUV() = default;

    /// Whether events and properties are taken at all.
    virtual bool Active() const = 0;
    virtual bool Switch() = 0;  ///< returns what it is then

    /// What the server knows of the player.
    virtual void SetProperties(const Values& properties) = 0;
    void SetProperty(const std::string& property, JsonTree value) { SetProperties({{property, std::move(value)}}); }

    /// What every event says from now on, beside its own properties.
    virtual void SetParameter(const std::string& parameter, JsonTree value) = 0;
    void SetParameters(const Values& parameters) {
        for (const auto& [parameter, value] : parameters) SetParameter(parameter, value);
    }

    virtual void LogEvent(const std::string& event, const Values& properties) = 0;

    /// A float with the few digits that it means: 0.1, and not 0.10000000149011612.
    static JsonTree Float(float value) { return std::stod(fmt::format("{}", value)); }
};

}  // namespace Core
