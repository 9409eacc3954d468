/*
 * Parses XML by recursive descent, in one pass over the text. `ToXML` creates a reader, whose
 * `ReadDocument` reads the root element, and `ReadElement` calls itself for the children. All
 * methods share `_position`, the place of the next unread character, and move it forward past what
 * they accept. Whatever doesn't fit ends in `Fail`, so a caller gets either the complete tree or
 * an exception.
 */
#include "Core/Toolbox/Xml.h"

#include <fmt/format.h>

#include <charconv>

#include "Engine/Basics/Strings.h"

namespace Core {

namespace {

class XmlReader {
public:
    // Skips a UTF-8 byte order mark, which would otherwise stand before the first "<".
    explicit XmlReader(std::string_view text) : _text(text) { Skip("\xEF\xBB\xBF"); }

    XmlElement ReadDocument() {
        SkipBlanksAndComments();
        if (!Skip("<")) Fail("Expected an element");
        XmlElement root = ReadElement(0);
        SkipBlanksAndComments();
        if (!Remaining().empty()) Fail("Unexpected text after the root element");
        return root;
    }

private:
    static constexpr std::string_view Blanks = " \t\r\n";

    std::string_view Remaining() const { return _text.substr(_position); }
    // `_position` counts bytes from 0, the message from 1.
    [[noreturn]] void Fail(std::string_view what) const {
        throw std::invalid_argument(fmt::format("{}, at character {} of the XML text", what, _position + 1));
    }
    bool Skip(std::string_view word) {
        const bool isNext = Remaining().starts_with(word);
        if (isNext) _position += word.size();
        return isNext;
    }
    // At the end of the text the search returns `npos`. The minimum turns it into the size, so
    // that `substr` in `Remaining` stays valid.
    void SkipBlanks() { _position = std::min(_text.find_first_not_of(Blanks, _position), _text.size()); }
    // Moves behind the end mark, but returns only the text before it.
    std::string_view TakeUntil(std::string_view end) {
        const size_t found = _text.find(end, _position);
        if (found == std::string_view::npos) Fail(fmt::format("\"{}\" is missing", end));
        const std::string_view taken = _text.substr(_position, found - _position);
        _position = found + end.size();
        return taken;
    }

    /// Skips a comment or a declaration. Returns false if there is none here.
    bool SkipComment() {
        const char* end = Skip("<!--") ? "-->" : Skip("<?") ? "?>" : nullptr;
        if (end) TakeUntil(end);
        return end;
    }
    void SkipBlanksAndComments() {
        do SkipBlanks();
        while (SkipComment());
    }

    std::string ReadName() {
        const size_t end = std::min(_text.find_first_of(" \t\r\n/>=<\"'", _position), _text.size());
        if (end == _position) Fail("Expected a name");
        const size_t begin = std::exchange(_position, end);
        return std::string(_text.substr(begin, end - begin));
    }

    /// Replaces character references like "&lt;" and "&#228;" by their characters.
    std::string Decode(std::string_view text) const {
        std::string decoded;
        while (!text.empty()) {
            const size_t begin = std::min(text.find('&'), text.size());
            decoded += text.substr(0, begin);
            text.remove_prefix(begin);
            if (text.empty()) break;
            const size_t end = text.find(';');
            if (end == std::string_view::npos) Fail("Missing \";\" after \"&\"");
            decoded += ToUtf8(std::u32string(1, DecodeReference(text.substr(1, end - 1))));
            // Goes on behind the ";" and never looks at decoded text again, so "&amp;lt;" becomes
            // "&lt;" and not "<".
            text.remove_prefix(end + 1);
        }
        return decoded;
    }

    /// Returns the character for a name like "lt", "#228" or "#xE4".
    char32_t DecodeReference(std::string_view name) const {
        static constexpr std::pair<std::string_view, char32_t> Names[] = {
            {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}};
        for (const auto& [entity, character] : Names) {
            if (name == entity) return character;
        }
        if (!name.starts_with('#')) Fail("Unknown character reference");
        const bool isHexadecimal = name.starts_with("#x");
        const std::string_view digits = name.substr(isHexadecimal ? 2 : 1);
        uint32_t character = 0;
        const auto read =
            std::from_chars(digits.data(), digits.data() + digits.size(), character, isHexadecimal ? 16 : 10);
        // Excludes zero, numbers above 0x10FFFF and the surrogates 0xD800 to 0xDFFF. The mask
        // drops the lowest 11 bits, so that 0xDC00, for example, gives 0xD800 and is refused.
        const bool isCharacter = character > 0 && character < 0x110000 && (character & 0x1FF800) != 0xD800;
        // `from_chars` stops at the first character that is no digit, so the end is compared too:
        // "#12x" fails. Missing digits and overflow set `ec`.
        if (read.ec != std::errc() || read.ptr != digits.data() + digits.size() || !isCharacter)
            Fail("Unknown character reference");
        return character;
    }

    /// Reads an element whose "<" has been read already.
    XmlElement ReadElement(int depth) {
        constexpr int MaxDepth = 200;
        // Limits the recursion, so that deep nesting ends in an exception and not in a stack
        // overflow. The root has depth 0.
        if (depth > MaxDepth) Fail("Elements are nested too deeply");
        XmlElement element{.Name = ReadName()};
        while (true) {
            SkipBlanks();
            if (Skip("/>")) return element;
            if (Skip(">")) break;
            std::string name = ReadName();
            SkipBlanks();
            if (!Skip("=")) Fail("Expected \"=\" after the attribute name");
            SkipBlanks();
            // The value ends at the same kind of quote that began it and may contain the other
            // kind.
            const char* quote = Skip("\"") ? "\"" : Skip("'") ? "'" : nullptr;
            if (!quote) Fail("Expected an attribute value in quotes");
            if (element.Attributes.Contains(name)) Fail("Duplicate attribute");
            element.Attributes.Add(std::move(name), Decode(TakeUntil(quote)));
        }
        // The order matters: end tags, comments and CDATA also begin with "<", so a child is tried
        // after them. Text between children is joined: <a>x<b/>y</a> has the text "xy". CDATA is
        // added without decoding.
        while (!Skip("</")) {
            if (SkipComment()) continue;
            if (Skip("<![CDATA["))
                element.Text += TakeUntil("]]>");
            else if (Skip("<"))
                element.Children.push_back(ReadElement(depth + 1));
            else
                element.Text += Decode(TakeText());
        }
        if (ReadName() != element.Name) Fail("The end tag doesn't match the start tag");
        SkipBlanks();
        if (!Skip(">")) Fail("\">\" is missing");
        return element;
    }

    /// Returns the text before the next tag.
    std::string_view TakeText() {
        const std::string_view text = TakeUntil("<");
        // Steps back onto the "<", which the loop in `ReadElement` needs to recognize what
        // follows.
        --_position;
        return text;
    }

    // Only a view: the caller's text must outlive the reader. The elements hold copies.
    std::string_view _text;
    size_t _position = 0;
};

}  // namespace

const XmlElement* XmlElement::Find(std::string_view name) const {
    // The pointer leads into `Children` and becomes invalid when that vector reallocates or is
    // destroyed.
    const auto child = std::ranges::find(Children, name, &XmlElement::Name);
    return child == Children.end() ? nullptr : &*child;
}

std::optional<XmlElement> ToXML(std::string_view text) {
    // Only a text of length zero gives nothing. One of mere blanks throws, as it has no root
    // element.
    return text.empty() ? std::nullopt : std::optional(XmlReader(text).ReadDocument());
}

}  // namespace Core
