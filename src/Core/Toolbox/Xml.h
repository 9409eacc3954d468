#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"

namespace Core {

/// An element of an XML document: <price currency="EUR">5</price>
struct XmlElement {
    std::string Name;
    OrderedDictionary<std::string, std::string> Attributes;
    std::string Text;  ///< without the text of its children
    std::vector<XmlElement> Children;

    const XmlElement* Find(std::string_view name) const;  ///< the first child of this name, or null
};

/// Parses an XML document and returns its root element, or nothing for an empty text. Throws `std::invalid_argument` if
/// the text is malformed. Document type declarations, which can define entities, are not supported.
std::optional<XmlElement> ToXML(std::string_view text);

}  // namespace Core
