#pragma once

#include <string>

#include "Core/Basics/Json/Json.h"
#include "Engine/Native/Native.h"

namespace Core {

/// Puts a value on the clipboard, to be read by people and pasted into a file; under a key, where that file wants one.
template<class T> void SerializeToClipboard(const T& value, const std::string& key = {}) {
    JsonTree json = JsonForm<T>::Write(value, {});
    if (!key.empty()) json = JsonTree::object({{key, std::move(json)}});
    Current<Native>().SetClipboard(Json::ToText(json, true));
}

}  // namespace Core
