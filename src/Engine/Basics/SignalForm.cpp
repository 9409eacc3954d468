/*
 * Turns one entry of an event's list into a function that calls a method, which is looked up and
 * bound as the entry is read, not when the event is raised.
 */
#include "Engine/Basics/SignalForm.h"

#include <fmt/format.h>

#include "Engine/Basics/ClassInfo.h"

namespace Engine {

std::function<void()> Detail::ReadCall(const JsonTree& json, const JsonMode& mode) {
    if (!mode.links) throw JsonException("Only templates can call methods of scene objects");
    const bool hasValues = json.is_object() && json.size() == 1;
    const std::string text = hasValues ? json.begin().key() : json.is_string() ? json.get<std::string>() : "";
    // Splits at the last dot: "#Chest/Lid.Open" gives "#Chest/Lid" and "Open". JSON of the wrong
    // shape left the text empty, so it is rejected here too.
    const size_t dot = text.rfind('.');
    if (dot == std::string::npos) ThrowUnexpected("\"#Path.Method\" or { \"#Path.Method\": value }", json);

    const std::string path = text.substr(0, dot), method = text.substr(dot + 1);
    std::function<void()> call;
    const auto bindsMethod = [&](Object& target) {
        const auto bound =
            target.GetClass().BindMethod(method, target.Address(), hasValues ? json.begin().value() : JsonTree(), mode);
        if (!bound) return false;
        // The link guards `bound`, which was made from the target's plain address.
        call = [target = Link<Object>(&target), bound] {
            if (target) bound();
        };
        return true;
    };
    try {
        if (mode.links->Find(path, bindsMethod)) return call;
    } catch (const JsonException& error) { throw error.Within(text); }
    throw JsonException(fmt::format("There is no method {} at \"{}\"", method, path));
}

}  // namespace Engine
