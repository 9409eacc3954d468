#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

#include "Core/Core.h"
#include "Engine/Basics/Geometry.h"

namespace Core {

std::string Replace(std::string text, std::string_view from, std::string_view to);  ///< wherever it stands
std::string ToSentenceCase(std::string_view text);  ///< "levelEditorTool" becomes "level editor tool"
std::string ToSnakeCase(std::string_view text);     ///< "BuyTrick" becomes "buy_trick"
std::string ToNumberGroups(int64_t number);         ///< "1 000 000"
std::string ToHexString(Colour colour);             ///< "#E8432CFF"

/// "std::runtime_error", for logs.
std::string TypeNameOf(const std::exception& error);

/// Writers of texts can't type these: "&zwsp;" lets a line break, "&wj;" does not.
std::string ReplaceZWSP(std::string text);

/// A backslash with an "n" becomes a line break.
std::string DecodeNewLines(std::string text);

}  // namespace Core
