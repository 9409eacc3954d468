/*
 * Parses and formats JSON text and ties errors to a place in it. Parsing blanks out comments,
 * limits the nesting and then calls the library, whose syntax and number errors become
 * JsonException with a line. Errors found later, while values are read, start with just a path,
 * which Within extends; In then follows that path through the text to find the line and position.
 * Offsets found without comments also hold for the commented text, as both have the same length.
 */
#include "Engine/Basics/JsonTree.h"

#include <fmt/format.h>

#include <algorithm>

namespace Engine {

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
constexpr std::string_view Blanks = " \t\r\n";

std::string Describe(std::string_view message, const std::string& path, int line, int position) {
    if (path.empty() && line == 0) return std::string(message);
    message = message.substr(0, message.find_last_not_of(Blanks) + 1);
    std::string text(message);
    if (!text.ends_with('.')) text += '.';
    text += fmt::format(" Path '{}'", path);
    if (line > 0) text += fmt::format(", line {}, position {}", line, position);
    return text + '.';
}

/// Replaces comments by spaces, so that all offsets stay the same.
std::string WithoutComments(std::string_view text) {
    std::string result(text);
    bool isInString = false;
    for (size_t offset = 0; offset < text.size(); ++offset) {
        if (text[offset] == '"') isInString = !isInString;
        // Steps over the escaped character, so that \" does not end the string.
        if (isInString && text[offset] == '\\') ++offset;
        if (isInString || !text.substr(offset).starts_with("//")) continue;
        const size_t end = std::min(text.find('\n', offset), text.size());
        result.replace(offset, end - offset, end - offset, ' ');
        // This is the line break, which is kept so that lines can still be counted.
        offset = end;
    }
    return result;
}

/// Finds values by their paths, in a text that is known to be valid JSON.
class ValueFinder {
public:
    // Good for one search, since Find moves the offset forward and does not reset it.
    explicit ValueFinder(std::string text) : _text(std::move(text)) {}

    /// Returns the offset of the value in the text, or `npos` if there is none at this path.
    size_t Find(std::string_view path) {
        Skip(ByteOrderMark);
        Skip(Blanks);
        // For "Objects[2].Size" the passes match "Objects", "[2]" and "Size". After each, the
        // offset is at the value of that name, which the next pass enters.
        while (!path.empty() && _offset < _text.size()) {
            const bool isList = _text[_offset++] == '[';
            for (int index = 0;; ++index) {
                Skip(" \t\r\n,");
                if (_offset >= _text.size() || _text[_offset] == ']' || _text[_offset] == '}') return std::string::npos;
                const std::string name = isList ? fmt::format("[{}]", index) : TakeKey();
                if (RemoveFirstPart(path, name)) break;
                SkipValue();
            }
        }
        return _offset;
    }

private:
    /// Removes the first part of a path if it is this name. Returns whether it is.
    static bool RemoveFirstPart(std::string_view& path, std::string_view name) {
        if (!path.starts_with(name)) return false;
        const std::string_view remaining = path.substr(name.size());
        // The name must end where a part of the path ends, or "Size" would match "SizeMax".
        if (!remaining.empty() && remaining.front() != '.' && remaining.front() != '[') return false;
        path = remaining.substr(remaining.starts_with('.') ? 1 : 0);
        return true;
    }

    void Skip(std::string_view characters) {
        _offset = std::min(_text.find_first_not_of(characters, _offset), _text.size());
    }

    std::string TakeKey() {
        const size_t begin = _offset;
        SkipValue();
        // If "Size" has its opening quote at offset 10, SkipValue stops at 16, and the key is the
        // 4 characters from 11.
        std::string key = _text.substr(begin + 1, _offset - begin - 2);
        Skip(" \t\r\n:");
        return key;
    }

    // Takes one pass for a string or plain value, and for a list or object as many as it takes to
    // close it. Strings are passed as a whole, so brackets inside them don't count.
    void SkipValue() {
        int depth = 0;
        do {
            const char character = _text[_offset++];
            if (character == '"') {
                while (_offset < _text.size() && _text[_offset] != '"') _offset += _text[_offset] == '\\' ? 2 : 1;
                ++_offset;
            } else if (character == '{' || character == '[') {
                ++depth;
            } else if (character == '}' || character == ']') {
                --depth;
            } else if (depth == 0) {
                _offset = _text.find_first_of(",]} \t\r\n", _offset);
            }
        } while (depth > 0 && _offset < _text.size());
        _offset = std::min(_offset, _text.size());
    }

    const std::string _text;
    size_t _offset = 0;
};

JsonException ErrorAt(size_t offset, std::string_view text, const std::string& message, const std::string& path) {
    const std::string_view before = text.substr(0, offset);
    const size_t lineBegin = before.rfind('\n') + 1;  // 0 in the first line
    return JsonException(message, path, static_cast<int>(std::ranges::count(before, '\n')) + 1,
                         static_cast<int>(offset - lineBegin) + 1);
}

/// Returns the offset at which lists and objects are nested deeper than in any reasonable file, or `npos`.
size_t FindExcessiveNesting(std::string_view text) {
    constexpr int MaxDepth = 200;
    int depth = 0;
    bool isInString = false;
    for (size_t offset = 0; offset < text.size(); ++offset) {
        const char character = text[offset];
        if (character == '"') isInString = !isInString;
        if (isInString && character == '\\') ++offset;
        if (isInString) continue;
        if (character == '{' || character == '[') ++depth;
        if (character == '}' || character == ']') --depth;
        // A depth of 200 is still accepted; the 201st open bracket is reported.
        if (depth > MaxDepth) return offset;
    }
    return std::string_view::npos;
}

}  // namespace

// The base class is initialised first, so Describe reads the message and path before they are
// moved from. The parts are kept because Within and In compose the text anew from them.
JsonException::JsonException(std::string message, std::string path, int line, int position)
    : runtime_error(Describe(message, path, line, position)),
      _message(std::move(message)),
      _path(std::move(path)),
      _line(line),
      _position(position) {}

JsonException JsonException::Within(std::string_view outer) const {
    // "Objects" and "[2]" are joined directly, "[2]" and "Size" with a dot. If the path is empty,
    // the outer name becomes the path.
    const bool needsDot = !_path.empty() && _path.front() != '[';
    return JsonException(_message, std::string(outer) + (needsDot ? "." : "") + _path, _line, _position);
}

// An error that already has a line stays as it is, and so does one whose path leads to no value.
// The text must be valid JSON, since ValueFinder relies on it.
JsonException JsonException::In(std::string_view text) const {
    if (_line > 0) return *this;
    const size_t offset = ValueFinder(WithoutComments(text)).Find(_path);
    return offset == std::string::npos ? *this : ErrorAt(offset, text, _message, _path);
}

JsonTree ParseJson(std::string_view commentedText) {
    const std::string withoutComments = WithoutComments(commentedText);
    const std::string_view text = withoutComments;
    if (const size_t offset = FindExcessiveNesting(text); offset != std::string_view::npos)
        throw ErrorAt(offset, text, "The JSON is nested too deeply", "");
    try {
        return JsonTree::parse(text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text);
    } catch (const JsonTree::parse_error& error) {
        const std::string_view what = error.what();
        const size_t details = what.find(": ");
        // The library counts bytes from 1, so 1 becomes offset 0. A count of 0 is raised to 1
        // first, as subtracting from it would wrap around.
        throw ErrorAt(std::min(std::max<size_t>(error.byte, 1) - 1, text.size()), text,
                      std::string(what.substr(details + 2)), "");
    } catch (const JsonTree::out_of_range& error) {
        const std::string_view what = error.what();  // ends with the number, in quotes
        const std::string_view number = what.substr(what.find('\'') + 1, what.rfind('\'') - what.find('\'') - 1);
        throw ErrorAt(text.find(number), text, "The number is too large", "");
    }
}

std::string FormatJson(const JsonTree& json, bool isIndented) {
    // An indent of -1 puts everything on one line, and false leaves characters beyond ASCII
    // unescaped.
    return json.dump(isIndented ? 2 : -1, ' ', false, JsonTree::error_handler_t::replace);
}

}  // namespace Engine
