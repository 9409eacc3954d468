#pragma once

#include <string>
#include <string_view>

namespace Core {

/// The MD5 hash of a text, as 32 hexadecimal digits. It identifies content and is not meant for security.
class Hash {
public:
    static std::string Compute(std::string_view text);
};

}  // namespace Core
