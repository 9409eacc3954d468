#pragma once

#include <string>
#include <string_view>

namespace Core {

/// A short name for a content: the MD5 of a text in 32 hexadecimal digits. It protects nothing.
class Hash {
public:
    static std::string Compute(std::string_view text);
};

}  // namespace Core
