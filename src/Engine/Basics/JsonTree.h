#pragma once

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

/// JSON as values, with members in the order in which they were written.
using JsonTree = nlohmann::ordered_json;

/// Something in a JSON text can't be read:
///     Expected a number, found "x". Path 'Objects[2].Size', line 3, position 14.
class JsonException : public std::runtime_error {
public:
    explicit JsonException(std::string message, std::string path = {}, int line = 0, int position = 0);

    const std::string& Message() const { return _message; }
    const std::string& Path() const { return _path; }
    int Line() const { return _line; }          ///< from 1; 0 when nobody knows it
    int Position() const { return _position; }  ///< within the line, from 1

    /// The same failure, seen from one level further out.
    JsonException Within(std::string_view outer) const;

    /// The same failure with its line and position in the text that was read.
    JsonException In(std::string_view text) const;

private:
    std::string _message;
    std::string _path;
    int _line;
    int _position;
};

/// Reads a text, with or without the mark of its encoding at the beginning. From // to the end of a line it is for
/// people. Throws `JsonException`, also where lists and objects lie in each other so deep that nobody could go through
/// them.
JsonTree ParseJson(std::string_view text);

/// Compact, or a line for each member. Broken letters are replaced: one cut nickname must not stop the saving.
std::string FormatJson(const JsonTree& json, bool isIndented = false);

}  // namespace Engine
