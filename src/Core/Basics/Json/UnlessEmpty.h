#pragma once

#include "Core/Core.h"

namespace Core {

/// For `Stored`: a list that few players ever need stays out of the file while it is empty.
struct UnlessEmpty {
    template<class List> static JsonTree Write(const List& list, const JsonMode& mode) {
        return list.empty() ? JsonTree() : JsonForm<List>::Write(list, mode);
    }
    template<class List> static void Read(const JsonTree& json, List& list, const JsonMode& mode) {
        JsonForm<List>::Read(json, list, mode);
    }
};

}  // namespace Core
