#pragma once

#include <utility>

namespace Core {

/// Tells whether a value has changed since the last call. The first call compares it with a default value.
template<class T> class ValueChangedTrigger {
public:
    bool Changed(const T& value) { return std::exchange(_value, value) != value; }

private:
    T _value{};
};

}  // namespace Core
