#pragma once

#include <utility>

namespace Core {

/// Tells whether a value is another than the last time. At first, that is a default one.
template<class T> class ValueChangedTrigger {
public:
    bool Changed(const T& value) { return std::exchange(_value, value) != value; }

private:
    T _value{};
};

}  // namespace Core
