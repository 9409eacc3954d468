#pragma once

#include <string>

#include "Core/Basics/Json/Json.h"
#include "Engine/Native/Native.h"

namespace Core {

/// Copies a value to the clipboard as indented JSON, for reading or for pasting into a file. With a key, the JSON is an
/// object with the value under that key.
template<class T> void SerializeToClipboard(const T& value, const std::string& key = {}) {
    JsonTree json = JsonForm<T>::Write(value, {});
    if (!key.empty()) json = JsonTree::object({{key, std::move(json)}});
    Current<Native>().SetClipboard(Json::ToText(json, true));
}

}  // namespace Core
