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

/// Replaces comments by spaces, so that the positions of everything else stay the same.
std::string WithoutComments(std::string_view text) {
    std::string plain(text);
    bool isText = false;
    for (size_t place = 0; place < text.size(); ++place) {
        if (text[place] == '"') isText = !isText;
        if (isText && text[place] == '\\') ++place;
        if (isText || !text.substr(place).starts_with("//")) continue;
        const size_t end = std::min(text.find('\n', place), text.size());
        plain.replace(place, end - place, end - place, ' ');
        place = end;
    }
    return plain;
}

/// Finds the positions of values by their paths, in a text that is known to be valid JSON.
class Finder {
public:
    explicit Finder(std::string text) : _text(std::move(text)) {}

    size_t Find(std::string_view path) {
        Skip(ByteOrderMark);
        Skip(Blanks);
        while (!path.empty() && _at < _text.size()) {
            const bool isList = _text[_at++] == '[';
            for (int index = 0;; ++index) {
                Skip(" \t\r\n,");
                if (_at >= _text.size() || _text[_at] == ']' || _text[_at] == '}') return std::string::npos;
                const std::string name = isList ? fmt::format("[{}]", index) : TakeKey();
                if (path.starts_with(name) &&
                    (path.size() == name.size() || path[name.size()] == '.' || path[name.size()] == '[')) {
                    path.remove_prefix(name.size());
                    if (path.starts_with('.')) path.remove_prefix(1);
                    break;
                }
                SkipValue();
            }
        }
        return _at;
    }

private:
    void Skip(std::string_view letters) { _at = std::min(_text.find_first_not_of(letters, _at), _text.size()); }

    std::string TakeKey() {
        const size_t begin = _at;
        SkipValue();
        std::string key = _text.substr(begin + 1, _at - begin - 2);
        Skip(" \t\r\n:");
        return key;
    }

    void SkipValue() {
        int depth = 0;
        do {
            const char letter = _text[_at++];
            if (letter == '"') {
                while (_at < _text.size() && _text[_at] != '"') _at += _text[_at] == '\\' ? 2 : 1;
                ++_at;
            } else if (letter == '{' || letter == '[') {
                ++depth;
            } else if (letter == '}' || letter == ']') {
                --depth;
            } else if (depth == 0) {
                _at = _text.find_first_of(",]} \t\r\n", _at);
            }
        } while (depth > 0 && _at < _text.size());
        _at = std::min(_at, _text.size());
    }

    const std::string _text;
    size_t _at = 0;
};

JsonException At(size_t place, std::string_view text, const std::string& message, const std::string& path) {
    const std::string_view before = text.substr(0, place);
    const size_t lineBegin = before.rfind('\n') + 1;  // 0 in the first line
    return JsonException(message, path, static_cast<int>(std::ranges::count(before, '\n')) + 1,
                         static_cast<int>(place - lineBegin) + 1);
}

/// Returns the position at which lists and objects are nested deeper than in any reasonable file, or `npos`.
size_t FindExcessiveNesting(std::string_view text) {
    constexpr int Deepest = 200;
    int depth = 0;
    bool isText = false;
    for (size_t place = 0; place < text.size(); ++place) {
        const char letter = text[place];
        if (letter == '"') isText = !isText;
        if (isText && letter == '\\') ++place;
        if (isText) continue;
        if (letter == '{' || letter == '[') ++depth;
        if (letter == '}' || letter == ']') --depth;
        if (depth > Deepest) return place;
    }
    return std::string_view::npos;
}

}  // namespace

JsonException::JsonException(std::string message, std::string path, int line, int position)
    : runtime_error(Describe(message, path, line, position)),
      _message(std::move(message)),
      _path(std::move(path)),
      _line(line),
      _position(position) {}

JsonException JsonException::Within(std::string_view outer) const {
    const bool joined = _path.empty() || _path.front() == '[';
    return JsonException(_message, std::string(outer) + (joined ? "" : ".") + _path, _line, _position);
}

JsonException JsonException::In(std::string_view text) const {
    if (_line > 0) return *this;
    const size_t place = Finder(WithoutComments(text)).Find(_path);
    return place == std::string::npos ? *this : At(place, text, _message, _path);
}

JsonTree ParseJson(std::string_view written) {
    const std::string plain = WithoutComments(written);
    const std::string_view text = plain;
    if (const size_t place = FindExcessiveNesting(text); place != std::string_view::npos)
        throw At(place, text, "The JSON is nested too deeply", "");
    try {
        return JsonTree::parse(text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text);
    } catch (const JsonTree::parse_error& error) {
        const std::string_view what = error.what();
        const size_t details = what.find(": ");
        throw At(std::min(std::max<size_t>(error.byte, 1) - 1, text.size()), text,
                 std::string(what.substr(details + 2)), "");
    } catch (const JsonTree::out_of_range& error) {
        const std::string_view what = error.what();  // ends with the number, in quotes
        const std::string_view number = what.substr(what.find('\'') + 1, what.rfind('\'') - what.find('\'') - 1);
        throw At(text.find(number), text, "The number is too large", "");
    }
}

std::string FormatJson(const JsonTree& json, bool isIndented) {
    return json.dump(isIndented ? 2 : -1, ' ', false, JsonTree::error_handler_t::replace);
}

}  // namespace Engine
