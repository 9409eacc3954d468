#pragma once

#include <fmt/format.h>

#include <string>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// For `Stored`: a text that names something. An unknown name is an error in settings. Saves and servers may use names
/// that this version does not know.
///
///     is.Stored<&TriggerData::Trigger, KnownName<&IsTrigger>>("Trigger");
template<bool (*Exists)(const std::string& name)> struct KnownName : JsonForm<std::string> {
    static void Read(const JsonTree& json, std::string& name, const JsonMode& mode) {
        JsonForm<std::string>::Read(json, name, mode);
        if (mode.rejectsUnknownMembers && !name.empty() && !Exists(name))
            throw JsonException(fmt::format("Unknown name \"{}\"", name));
    }
};

/// For `Stored`: the address of an asset, such as a picture or a template. Like `KnownName`, rejects unknown addresses
/// in settings.
inline bool IsAsset(const std::string& address) { return Current<Assets>().Has(address); }
using KnownAsset = KnownName<&IsAsset>;

}  // namespace Core
