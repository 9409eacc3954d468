#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Core {

/// Replaces the placeholders of a text by the arguments: "{0}", "{1,6}" with a width of six characters, "{0:P0}" as a
/// percentage. A literal brace is written twice. Throws `std::invalid_argument` if a placeholder is malformed or has no
/// argument.
///
/// The supported formats are D4 (minimum number of digits), F1 and N0 (number of decimals; N also groups digits), P0,
/// and patterns like 00.0. Numbers look the same in all languages.
std::string FormatComposite(std::string_view text,
                            const std::vector<std::variant<std::string, int64_t, double>>& arguments);

}  // namespace Core
