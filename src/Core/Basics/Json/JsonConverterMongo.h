#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

/// Text for the shell of a document database, which tells whole numbers of two sizes apart:
///     {"Level":NumberInt(7),"Coins":NumberLong(1200)}
/// Enumerations are numbers in it, too. It is no JSON, so nobody here reads it.
class JsonConverterMongo {
public:
    template<class T> static std::string Serialize(const T& value) {
        return ToText(JsonForm<T>::Write(value, {.writeWhole = &WriteWhole}));
    }

private:
    static JsonTree WriteWhole(long long value, size_t bytes);
    static std::string ToText(const JsonTree& json);
};

}  // namespace Core
