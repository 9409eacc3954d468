#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

std::string EncodeBase64(std::string_view bytes);

/// Returns nothing if the text is not valid Base64.
std::optional<std::string> DecodeBase64(std::string_view text);

}  // namespace Engine
