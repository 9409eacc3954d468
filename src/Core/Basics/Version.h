#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Core/Basics/Json/Texts.h"

namespace Core {

/// A version of two to four numbers. A missing number is lower than any other: 1.2 comes before 1.2.0.
class Version {
public:
    Version() = default;
    explicit Version(std::string_view text);  ///< throws `std::invalid_argument` if the text is no version

    std::string ToString() const;
    auto operator<=>(const Version&) const = default;

private:
    std::vector<int> _parts{0, 0};
};

}  // namespace Core

template<> struct Engine::JsonForm<Core::Version> {
    static JsonTree Write(const Core::Version& value, const JsonMode&) { return value.ToString(); }
    static void Read(const JsonTree& json, Core::Version& value, const JsonMode&) {
        Core::ReadText(json, TypeOf<Core::Version>(), [&](std::string_view text) { value = Core::Version(text); });
    }
};
