/*
 * Splits a dotted version text into its numbers and joins them again with dots.
 */
#include "Core/Basics/Version.h"

#include <fmt/ranges.h>

#include "Core/Basics/TextExtensions.h"

namespace Core {

// `_parts()` replaces the default {0, 0}, to which the numbers would otherwise be appended.
Version::Version(std::string_view text) : _parts() {
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find('.', begin), text.size());
        const auto number = ToNumber<int>(text.substr(begin, end - begin));
        if (!number || *number < 0) break;
        _parts.push_back(*number);
        begin = end + 1;
        // "1.2" returns here; "1" and "1.2.3.4.5" leave the loop and throw.
        if (end == text.size() && _parts.size() >= 2 && _parts.size() <= 4) return;
    }
    throw std::invalid_argument(fmt::format("\"{}\" is not a version", text));
}

std::string Version::ToString() const { return fmt::format("{}", fmt::join(_parts, ".")); }

}  // namespace Core
