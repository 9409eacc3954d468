#pragma once

#include <string>

#include "Core/Core.h"

namespace Core {

/// Writes values for the shell of a document database, which distinguishes between 32-bit and 64-bit integers:
///     {"Level":NumberInt(7),"Coins":NumberLong(1200)}
/// Enumerations are written as numbers, too. The text is not JSON, so there is no function that reads it.
class JsonConverterMongo {
public:
    template<class T> static std::string Serialize(const T& value) {
        return ToText(JsonForm<T>::Write(value, {.writeInteger = &WriteInteger}));
    }

private:
    static JsonTree WriteInteger(long long value, size_t bytes);
    static std::string ToText(const JsonTree& json);
};

}  // namespace Core
