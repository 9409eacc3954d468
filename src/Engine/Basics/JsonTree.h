#pragma once

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

/// A parsed JSON value. Members keep the order of the text.
using JsonTree = nlohmann::ordered_json;

/// An error in a JSON text, and where it is. The message looks like this:
///     Expected a number, found "x". Path 'Objects[2].Size', line 3, position 14.
class JsonException : public std::runtime_error {
public:
    explicit JsonException(std::string message, std::string path = {}, int line = 0, int position = 0);

    const std::string& Message() const { return _message; }
    const std::string& Path() const { return _path; }
    int Line() const { return _line; }          ///< from 1; 0 if unknown
    int Position() const { return _position; }  ///< within the line, from 1

    /// Returns the same error with the name or index of the enclosing member added to its path.
    JsonException Within(std::string_view outer) const;

    /// Returns the same error with its line and position, which are looked up in the text that was read.
    JsonException In(std::string_view text) const;

private:
    std::string _message;
    std::string _path;
    int _line;
    int _position;
};

/// Parses a text, with or without a byte order mark. Comments from // to the end of a line are ignored. Throws
/// `JsonException`, also if lists and objects are nested so deeply that recursive code could overflow the stack.
JsonTree ParseJson(std::string_view text);

/// Writes compact JSON, or indented with one member per line. Invalid UTF-8 is replaced instead of throwing: a single
/// truncated nickname must not prevent saving.
std::string FormatJson(const JsonTree& json, bool isIndented = false);

}  // namespace Engine
