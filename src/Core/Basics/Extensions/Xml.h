#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"

namespace Core {

/// An element of an XML text: <price currency="EUR">5</price>
struct XmlElement {
    std::string Name;
    OrderedDictionary<std::string, std::string> Attributes;
    std::string Text;  ///< its own, without that of its children
    std::vector<XmlElement> Children;

    const XmlElement* Find(std::string_view name) const;  ///< the first child of this name, or null
};

/// The outermost element; nothing for an empty text. Throws `std::invalid_argument` where the text is broken. Document
/// types, which could say anything of a text, are not read.
std::optional<XmlElement> ToXML(std::string_view text);

}  // namespace Core
