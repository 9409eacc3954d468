/*
 * Converts, compares and cleans up short texts. The functions keep no state between calls, apart
 * from one character set that is built once. The case helpers go byte by byte and change ASCII
 * letters only, so other UTF-8 text passes through them untouched. Whatever counts or changes
 * whole characters decodes to code points first. The replacements of markers and line breaks all
 * rest on Replace.
 */
#include "Core/Basics/Extensions/TextExtensions.h"

#include <cxxabi.h>
#include <fmt/format.h>
#include <unicode/uchar.h>
#include <unicode/uniset.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <typeinfo>

#include "Engine/Basics/Strings.h"

namespace Core {

namespace {

bool IsCapital(char letter) { return letter >= 'A' && letter <= 'Z'; }
bool IsSmall(char letter) { return letter >= 'a' && letter <= 'z'; }
char ToSmall(char letter) { return IsCapital(letter) ? static_cast<char>(letter - 'A' + 'a') : letter; }

}  // namespace

// The demangled name is allocated with malloc, hence the free. When demangling fails the pointer
// is null and the raw name is returned.
std::string TypeNameOf(const std::exception& error) {
    const char* name = typeid(error).name();
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr), &free);
    return readable ? readable.get() : name;
}

std::string Replace(std::string text, std::string_view from, std::string_view to) {
    // An empty text is found at every place, so the loop below would not end.
    if (from.empty()) return text;
    // The search goes on behind what was inserted, so a replacement that contains the searched
    // text is not replaced again: "a" to "aa" ends.
    for (size_t place = 0; (place = text.find(from, place)) != std::string::npos; place += to.size()) {
        text.replace(place, from.size(), to);
    }
    return text;
}

std::string ToSentenceCase(std::string_view text) {
    std::string sentence;
    char before = ' ';
    for (const char letter : text) {
        // Only a capital right after a small letter begins a word. A leading capital stays, and so
        // does a run of them: "LevelHTML" becomes "Level hTML".
        const bool beginsWord = IsCapital(letter) && IsSmall(before);
        if (beginsWord) sentence += ' ';
        sentence += beginsWord ? ToSmall(letter) : letter;
        before = letter;
    }
    return sentence;
}

std::string ToSnakeCase(std::string_view text) {
    std::string snake;
    for (size_t i = 0; i < text.size(); ++i) {
        snake += ToSmall(text[i]);
        // Looks one letter ahead and takes the capital along with its underscore, so none is put
        // before the first letter. A capital taken here is not looked at again: "ABC" becomes
        // "a_bc".
        if (i + 1 < text.size() && IsCapital(text[i + 1])) {
            snake += '_';
            snake += ToSmall(text[++i]);
        }
    }
    return snake;
}

std::string ToNumberGroups(int64_t number) {
    std::string text = std::to_string(number);
    // Leaves out the minus sign, so that "-100" doesn't become "- 100".
    const size_t first = number < 0 ? 1 : 0;
    // Goes from the end to the front, so the places still to come don't shift: 1000000 gets a
    // space at 4, then at 1.
    for (size_t place = text.size(); place > first + 3;) text.insert(place -= 3, " ");
    return text;
}

std::string ToHexString(Colour colour) {
    // Clamping keeps each part within two digits; 0.5 gives 127.5, rounded to 128, or "80".
    const auto byte = [](float part) { return std::lround(std::clamp(part, 0.0f, 1.0f) * 255); };
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a));
}

std::string ReplaceZWSP(std::string text) {
    return Replace(Replace(std::move(text), "&zwsp;", "\u200B"), "&wj;", "\u2060");
}

bool ColorTest(Colour one, Colour other, float tolerance) {
    const float difference = std::abs(one.r - other.r) + std::abs(one.g - other.g) + std::abs(one.b - other.b);
    // The mean difference of the three channels, in hundredths. The comparison is strict, so a
    // tolerance of 0 rejects even equal colours.
    return difference / 3 * 100 < tolerance;
}

std::string FirstCharToUpper(std::string_view text) {
    std::u32string characters = ToCharacters(text);
    if (characters.empty()) throw std::invalid_argument("String parameter is null or empty!");
    characters.front() = static_cast<char32_t>(u_toupper(static_cast<UChar32>(characters.front())));
    return ToUtf8(characters);
}

std::string_view TrimBlanks(std::string_view text) {
    constexpr std::string_view Blanks = " \t\r\n";
    // In a text of blanks alone nothing is found, so all of it is removed; below, npos + 1 wraps
    // to 0 and the result is empty.
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    return text.substr(0, text.find_last_not_of(Blanks) + 1);
}

int GetInt(std::string_view text) {
    if (text == "NaN") return 0;
    std::string_view digits = TrimBlanks(text);
    // The number parser takes no plus sign. "+-5" keeps its plus and so fails, instead of being
    // read as -5.
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    if (const auto number = ToNumber<int>(digits)) return *number;
    throw std::invalid_argument(fmt::format("Can't parse: {} to int!", text));
}

int NaturalCompare(std::string_view a, std::string_view b) {
    // A blank text comes first, and two blank ones are equal.
    if (IsBlank(a) || IsBlank(b)) return static_cast<int>(IsBlank(b)) - static_cast<int>(IsBlank(a));
    const std::u32string one = ToCharacters(a), other = ToCharacters(b);
    const auto isDigit = [](char32_t character) { return u_isdigit(static_cast<UChar32>(character)) != 0; };
    const auto takeNumber = [&](const std::u32string& text, size_t& place) {
        uint64_t number = 0;
        for (; place < text.size() && isDigit(text[place]); ++place) number = number * 10 + (text[place] - U'0');
        return number;
    };
    // The first place where the two differ. If that is the end of the shorter one, the lengths
    // decide at the bottom.
    size_t i = static_cast<size_t>(std::ranges::mismatch(one, other).in1 - one.begin());
    const bool isPart = i == std::min(one.size(), other.size());
    while (!isPart && i > 0 && isDigit(one[i - 1])) --i;  // back to the first digit of the number that differs
    for (size_t j = i; !isPart && i < one.size() && j < other.size();) {
        if (isDigit(one[i]) != isDigit(other[j])) return isDigit(one[i]) ? -1 : 1;
        if (isDigit(one[i])) {
            // Whole numbers are compared, not digits: "item 2" and "item 10" differ at "2" and
            // "1", but 2 is less than 10. The two places move apart when the numbers have
            // different lengths.
            const uint64_t first = takeNumber(one, i), second = takeNumber(other, j);
            if (first != second) return first < second ? -1 : 1;
        } else if (one[i] != other[j]) {
            return one[i] < other[j] ? -1 : 1;
        } else {
            ++i, ++j;
        }
    }
    // Reached when one is the beginning of the other or they differ in leading zeros only: "a1"
    // comes before "a01".
    return static_cast<int>(one.size()) - static_cast<int>(other.size());
}

std::string ToOpacity(std::string_view text, size_t place) {
    std::u32string characters = ToCharacters(text);
    // The place counts characters, not bytes; one beyond the end hides nothing.
    characters.insert(std::min(place, characters.size()), U"<color=#00000000>");
    return ToUtf8(characters) + "</color>";
}

std::string RemoveEmoji(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    // Built at the first call and then shared. The escaped space begins a range up to "9", which
    // holds the digits and much of the ASCII punctuation. Line breaks are not in the set, so they
    // are removed too.
    static const icu::UnicodeSet Kept(
        icu::UnicodeString(u"[\\ -9a-zA-Zа-яёА-ЯЁ._,!?àèìòùÀÈÌÒÙáéíóúýÁÉÍÓÚÝðÐâêîôûÂÊÎÔÛãñõÃÑÕäëïöüÿÄËÏÖÜŸåÅæÆœŒßçÇøØ¢"
                           u"一-龥ぁ-ゔァ-ヴーａ-ｚＡ-Ｚ０-９々〆〤。，、！？가-힣]"),
        error);
    std::u32string characters = ToCharacters(text);
    std::erase_if(characters, [](char32_t one) { return !Kept.contains(static_cast<UChar32>(one)); });
    return ToUtf8(characters);
}

std::string EncodeNewLines(std::string text) {
    // The pairs go before the single "\r", or "\r\n" would become two line breaks.
    for (const char* lineBreak : {"\r\n", "\n\r", "\r"}) text = Replace(std::move(text), lineBreak, "\n");
    return Replace(std::move(text), "\n", "\\n");
}

// Each break comes back as "\n", whatever kind it was before encoding.
std::string DecodeNewLines(std::string text) { return Replace(std::move(text), "\\n", "\n"); }

}  // namespace Core
