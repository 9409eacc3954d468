#pragma once

#include <any>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

/// How an injected member is resolved, besides its type: whether it may be missing, and the ID of its binding.
struct InjectionOptions {
    bool isOptional = false;
    std::string_view id = {};
};
inline constexpr InjectionOptions Optional{.isOptional = true};
constexpr InjectionOptions WithId(std::string_view id) { return {.id = id}; }

/// Values that the caller passes to an object that a container creates. Each is used once: for the first constructor
/// parameter, injected member or parameter of an injection method that has exactly its type.
class Arguments {
public:
    Arguments() = default;
    template<class... Values>
        requires(sizeof...(Values) > 0 && !(std::is_same_v<std::remove_cvref_t<Values>, Arguments> || ...))
    explicit Arguments(Values... values) {
        (_values.push_back(std::any(std::move(values))), ...);
    }

    template<class T> std::optional<T> Take() {
        for (auto value = _values.begin(); value != _values.end(); ++value) {
            if (T* found = std::any_cast<T>(&*value)) {
                std::optional<T> taken(std::move(*found));
                _values.erase(value);
                return taken;
            }
        }
        return {};
    }

private:
    std::vector<std::any> _values;
};

}  // namespace Engine
