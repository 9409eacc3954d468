#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Core {

/// Fills the gaps of a text as translators write them: "{0}", "{1,6}" for a place six wide, "{0:P0}" for a share in
/// percent. A brace that stands for itself is doubled. Throws for a gap that can't be read or filled.
///
/// Of formats it knows D4 (least digits), F1 and N0 (places after the point, N in groups), P0, and patterns like 00.0.
/// Numbers look the same in all languages.
std::string FormatComposite(std::string_view text,
                            const std::vector<std::variant<std::string, int64_t, double>>& arguments);

}  // namespace Core
