#pragma once

#include "Core/Core.h"

namespace Core {

/// For `Stored`: leaves out an empty list or a `false`, to keep values that few players ever have out of the file.
struct UnlessEmpty {
    template<class T> static JsonTree Write(const T& value, const JsonMode& mode) {
        return IsEmpty(value) ? JsonTree() : JsonForm<T>::Write(value, mode);
    }
    template<class T> static void Read(const JsonTree& json, T& value, const JsonMode& mode) {
        JsonForm<T>::Read(json, value, mode);
    }

private:
    static bool IsEmpty(bool value) { return !value; }
    template<class List> static bool IsEmpty(const List& list) { return list.empty(); }
};

}  // namespace Core
