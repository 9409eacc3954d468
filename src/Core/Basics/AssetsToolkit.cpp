/*
 * Turns asset catalogue entries into readable text: both public functions stop early unless the
 * debug flag is set, then share one helper for the line that describes an entry.
 */
#include "Core/Basics/AssetsToolkit.h"

#include <fmt/format.h>

#include "Core/Basics/Constants.h"
#include "Engine/Assets/Assets.h"

namespace Core {

namespace {

constexpr const char* Catalogue = "Assets";

std::string TraceResourceLocation(std::string_view spacer, const Assets::Entry* entry) {
    if (!entry) return fmt::format("{}null\n", spacer);
    return fmt::format("{}{}: {} - dependencies: {}\n", spacer, entry->file.string(), entry->address, "False");
}

}  // namespace

std::string TraceResourceLocatorsDetailed() {
    if (!Current<Constants>().Debug) return "";
    const auto entries = Current<Assets>().Under("");
    std::string text = fmt::format("Trace Locators Detailed\n{}: {} locations\n", Catalogue, entries.size());
    // The helper ends the line itself, so none is added here: GUID "ab" with file "a.png" and
    // address "items/a" gives "-key: ab--a.png: items/a - dependencies: False".
    for (const Assets::Entry* entry : entries)
        text += fmt::format("-key: {}{}", entry->guid, TraceResourceLocation("--", entry));
    return text;
}

void TraceResourceLocators(const std::string& source, const std::string& guid) {
    if (!Current<Constants>().Debug) return;
    const Assets::Entry* entry = Current<Assets>().Find(guid);
    // The count is that of the detailed list, not of matches. A key that finds nothing gives "ref:
    // False" and no entry line.
    Log::Info("Trace Locators: {}\n{}: {} locations, ref: {}\n{}", source, Catalogue,
              Current<Assets>().Under("").size(), entry ? "True" : "False",
              entry ? TraceResourceLocation("-", entry) : "");
}

}  // namespace Core
