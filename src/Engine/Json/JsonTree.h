#pragma once

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

/// JSON as values, with members in the order in which they were written.
using JsonTree = nlohmann::ordered_json;

/// Something in a JSON text can't be read. `Path()` names the place: "Objects[2].Image.Sprite".
class JsonException : public std::runtime_error {
public:
    explicit JsonException(std::string message, std::string path = {})
        : runtime_error(path.empty() ? message : message + " at " + path), _message(std::move(message)), _path(std::move(path)) {}

    const std::string& Message() const { return _message; }
    const std::string& Path() const { return _path; }

    /// The same failure, seen from one level further out.
    JsonException Within(std::string_view outer) const {
        const bool joined = _path.empty() || _path.front() == '[';
        return JsonException(_message, std::string(outer) + (joined ? "" : ".") + _path);
    }

private:
    std::string _message;
    std::string _path;
};

}  // namespace Engine
