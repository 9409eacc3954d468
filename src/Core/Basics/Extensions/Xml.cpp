/*
 * Reads an XML text in one pass, by recursive descent, into a tree of elements. ToXML makes a
 * reader for the text, which reads one root element and refuses anything but blanks and remarks
 * after it. All steps share one position: Skip moves it only on a match, TakeUntil moves it past
 * the end mark, and each error is thrown through Fail. The reader only views the caller's text,
 * while the tree owns its strings.
 */
#include "Core/Basics/Extensions/Xml.h"

#include <fmt/format.h>

#include <charconv>

#include "Engine/Basics/Strings.h"

namespace Core {

namespace {

class XmlReader {
public:
    // A byte order mark would otherwise stand where the first "<" is expected.
    explicit XmlReader(std::string_view text) : _text(text) { Skip("\xEF\xBB\xBF"); }

    XmlElement ReadDocument() {
        SkipBetween();
        if (!Skip("<")) Fail("Expected an element");
        XmlElement root = ReadElement(0);
        SkipBetween();
        if (!Rest().empty()) Fail("Unexpected text after the root element");
        return root;
    }

private:
    static constexpr std::string_view Blanks = " \t\r\n";

    std::string_view Rest() const { return _text.substr(_at); }
    // The position counts bytes, from 1.
    [[noreturn]] void Fail(std::string_view what) const {
        throw std::invalid_argument(fmt::format("{}, at character {} of the XML text", what, _at + 1));
    }
    bool Skip(std::string_view word) {
        const bool isThere = Rest().starts_with(word);
        if (isThere) _at += word.size();
        return isThere;
    }
    void SkipBlanks() { _at = std::min(_text.find_first_not_of(Blanks, _at), _text.size()); }
    // Returns what stands before the end mark and moves past the mark. When it is missing, the
    // position hasn't moved yet, so the error names where the part began.
    std::string_view TakeUntil(std::string_view end) {
        const size_t place = _text.find(end, _at);
        if (place == std::string_view::npos) Fail(fmt::format("\"{}\" is missing", end));
        const std::string_view taken = _text.substr(_at, place - _at);
        _at = place + end.size();
        return taken;
    }

    /// Skips a comment or a declaration. Returns false if there is none here.
    bool SkipRemark() {
        const char* end = Skip("<!--") ? "-->" : Skip("<?") ? "?>" : nullptr;
        if (end) TakeUntil(end);
        return end;
    }
    // Blanks and remarks may alternate, so blanks are skipped again after each remark.
    void SkipBetween() {
        do SkipBlanks();
        while (SkipRemark());
    }

    std::string ReadName() {
        // The end of the text ends a name too.
        const size_t end = std::min(_text.find_first_of(" \t\r\n/>=<\"'", _at), _text.size());
        if (end == _at) Fail("Expected a name");
        const size_t begin = std::exchange(_at, end);
        return std::string(_text.substr(begin, end - begin));
    }

    /// Replaces character references like "&lt;" and "&#228;" by their characters.
    std::string Decode(std::string_view text) const {
        static constexpr std::pair<std::string_view, char> Names[] = {
            {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}};
        std::string decoded;
        while (!text.empty()) {
            const size_t begin = std::min(text.find('&'), text.size());
            decoded += text.substr(0, begin);
            text.remove_prefix(begin);
            if (text.empty()) break;
            const size_t end = text.find(';');
            // The position has already moved past the text being decoded, so errors from here name
            // its end.
            if (end == std::string_view::npos) Fail("Missing \";\" after \"&\"");
            std::string_view name = text.substr(1, end - 1);
            text.remove_prefix(end + 1);
            const auto known = std::ranges::find(Names, name, &std::pair<std::string_view, char>::first);
            if (known != std::end(Names)) {
                decoded += known->second;
                continue;
            }
            // Cuts the prefix off: "#xE4" leaves "E4" in base 16, "#228" leaves "228" in base 10,
            // both the same character.
            const bool isHexadecimal = name.starts_with("#x");
            name.remove_prefix(std::min<size_t>(isHexadecimal ? 2 : name.starts_with('#') ? 1 : 0, name.size()));
            uint32_t character = 0;
            const auto read =
                std::from_chars(name.data(), name.data() + name.size(), character, isHexadecimal ? 16 : 10);
            // Zero, values above 0x10FFFF and surrogates are no characters. The mask drops the low
            // 11 bits, so that 0xD800 to 0xDFFF all become 0xD800.
            const bool isCharacter = character > 0 && character < 0x110000 && (character & 0x1FF800) != 0xD800;
            if (read.ec != std::errc() || read.ptr != name.data() + name.size() || !isCharacter)
                Fail("Unknown character reference");
            decoded += ToUtf8(std::u32string(1, character));
        }
        return decoded;
    }

    /// Reads an element whose "<" has been read already.
    XmlElement ReadElement(int depth) {
        // Each level is a call of its own, so the limit keeps a text from using up the stack. The
        // root has depth 0.
        constexpr int Deepest = 200;
        if (depth > Deepest) Fail("Elements are nested too deeply");
        XmlElement element{.Name = ReadName()};
        while (true) {
            SkipBlanks();
            if (Skip("/>")) return element;
            if (Skip(">")) break;
            std::string name = ReadName();
            SkipBlanks();
            if (!Skip("=")) Fail("Expected \"=\" after the attribute name");
            SkipBlanks();
            // Remembers which quote opened the value, as the other kind may stand inside it.
            const char* quote = Skip("\"") ? "\"" : Skip("'") ? "'" : nullptr;
            if (!quote) Fail("Expected an attribute value in quotes");
            if (element.Attributes.Contains(name)) Fail("Duplicate attribute");
            element.Attributes.Add(std::move(name), Decode(TakeUntil(quote)));
        }
        // The order of the tests matters: end tags, remarks and CDATA also begin with "<" and must
        // be ruled out before a child is read.
        while (!Skip("</")) {
            if (SkipRemark()) continue;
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

    std::string_view TakeText() {
        const std::string_view text = TakeUntil("<");
        // Gives the "<" back, since the loop in ReadElement decides by it what comes next.
        --_at;
        return text;
    }

    std::string_view _text;
    size_t _at = 0;
};

}  // namespace

// The pointer leads into Children and is good only until that list changes.
const XmlElement* XmlElement::Find(std::string_view name) const {
    const auto child = std::ranges::find(Children, name, &XmlElement::Name);
    return child == Children.end() ? nullptr : &*child;
}

// Only a text of no length gives nothing; one of mere blanks fails for want of an element.
std::optional<XmlElement> ToXML(std::string_view text) {
    return text.empty() ? std::nullopt : std::optional(XmlReader(text).ReadDocument());
}

}  // namespace Core
