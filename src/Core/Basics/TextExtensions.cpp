/*
 * Converts, compares and cleans texts for display, logs and parsing. The case conversions work on
 * bytes and change ASCII letters only, while functions that must see whole characters decode UTF-8
 * to code points first and encode the result again. `Replace` is the base of the line break and
 * special character codes.
 */
#include "Core/Basics/TextExtensions.h"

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

bool IsUpper(char letter) { return letter >= 'A' && letter <= 'Z'; }
bool IsLower(char letter) { return letter >= 'a' && letter <= 'z'; }
char LowerCaseOf(char letter) { return IsUpper(letter) ? static_cast<char>(letter - 'A' + 'a') : letter; }

}  // namespace

std::string TypeNameOf(const std::exception& error) {
    const char* name = typeid(error).name();
    // The demangler allocates with `malloc`, hence `free`. It returns null on failure, and then
    // the raw name is used.
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr), &free);
    return readable ? readable.get() : name;
}

std::string Replace(std::string text, std::string_view from, std::string_view to) {
    // An empty text is found at every position, so the loop would not end.
    if (from.empty()) return text;
    // The search resumes behind the inserted text, so replacing "a" by "aa" turns "aa" into "aaaa"
    // and ends.
    for (size_t found = 0; (found = text.find(from, found)) != std::string::npos; found += to.size()) {
        text.replace(found, from.size(), to);
    }
    return text;
}

std::string ToSentenceCase(std::string_view text) {
    std::string sentence;
    char previous = ' ';
    for (const char letter : text) {
        // Only a capital after a small letter begins a word, so "LevelEditor" becomes "Level
        // editor" and the first letter keeps its case.
        const bool beginsWord = IsUpper(letter) && IsLower(previous);
        if (beginsWord) sentence += ' ';
        sentence += beginsWord ? LowerCaseOf(letter) : letter;
        previous = letter;
    }
    return sentence;
}

std::string ToSnakeCase(std::string_view text) {
    std::string snake;
    for (size_t i = 0; i < text.size(); ++i) {
        snake += LowerCaseOf(text[i]);
        if (i + 1 < text.size() && IsUpper(text[i + 1])) {
            snake += '_';
            // The capital is consumed here together with its underscore, so the letter after it is
            // not checked against it: "ABTest" becomes "a_btest".
            snake += LowerCaseOf(text[++i]);
        }
    }
    return snake;
}

std::string ToNumberGroups(int64_t number) {
    std::string text = std::to_string(number);
    const size_t firstDigit = number < 0 ? 1 : 0;
    // Goes from the right, so earlier positions stay valid. For "-1234567", spaces go in at 5 and
    // then 2, giving "-1 234 567"; "-123" stays whole because the sign is not counted as a digit.
    for (size_t i = text.size(); i > firstDigit + 3; i -= 3) text.insert(i - 3, " ");
    return text;
}

std::string ToHexString(Colour colour) {
    // Clamping keeps each part within two hex digits; 0.5 gives 127.5, rounded to 128, or "80".
    const auto byte = [](float part) { return std::lround(std::clamp(part, 0.0f, 1.0f) * 255); };
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a));
}

std::string ReplaceZWSP(std::string text) {
    return Replace(Replace(std::move(text), "&zwsp;", "\u200B"), "&wj;", "\u2060");
}

bool ColorTest(Colour a, Colour b, float tolerance) {
    const float difference = std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b);
    // The comparison is strict, so a tolerance of 0 rejects even equal colours. A difference of
    // 0.3 in red alone counts as 10 percent.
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
    // For a text of blanks only, the search finds nothing and `min` removes everything; below,
    // `npos + 1` wraps to 0.
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    return text.substr(0, text.find_last_not_of(Blanks) + 1);
}

int GetInt(std::string_view text) {
    if (text == "NaN") return 0;
    std::string_view digits = TrimBlanks(text);
    // `std::from_chars` accepts no plus sign. "+-5" keeps its plus and is therefore rejected
    // instead of read as -5.
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    if (const auto number = ToNumber<int>(digits)) return *number;
    throw std::invalid_argument(fmt::format("Can't parse: {} to int!", text));
}

int NaturalCompare(std::string_view a, std::string_view b) {
    if (IsBlank(a) || IsBlank(b)) return static_cast<int>(IsBlank(b)) - static_cast<int>(IsBlank(a));
    const std::u32string first = ToCharacters(a), second = ToCharacters(b);
    const auto isDigit = [](char32_t character) { return u_isdigit(static_cast<UChar32>(character)) != 0; };
    const auto readNumber = [&](const std::u32string& text, size_t& index) {
        uint64_t number = 0;
        for (; index < text.size() && isDigit(text[index]); ++index) number = number * 10 + (text[index] - U'0');
        return number;
    };
    for (size_t i = 0, j = 0; i < first.size() && j < second.size();) {
        // Where a digit meets another character, the digit comes first.
        if (isDigit(first[i]) != isDigit(second[j])) return isDigit(first[i]) ? -1 : 1;
        if (isDigit(first[i])) {
            // Both indices move past their whole run of digits, so 2 is compared with 10, not "2"
            // with "1".
            const uint64_t firstNumber = readNumber(first, i), secondNumber = readNumber(second, j);
            if (firstNumber != secondNumber) return firstNumber < secondNumber ? -1 : 1;
        } else if (first[i] != second[j]) {
            return first[i] < second[j] ? -1 : 1;
        } else {
            ++i, ++j;
        }
    }
    // Reached when one text runs out; the shorter comes first. Numbers with leading zeros are
    // equal above, so "a1" precedes "a01" here, by length.
    return static_cast<int>(first.size()) - static_cast<int>(second.size());
}

std::string ToOpacity(std::string_view text, size_t index) {
    std::u32string characters = ToCharacters(text);
    // The index counts code points, not bytes, and is limited to the end. "abcd" with 2 becomes
    // "ab<color=#00000000>cd</color>".
    characters.insert(std::min(index, characters.size()), U"<color=#00000000>");
    return ToUtf8(characters) + "</color>";
}

std::string RemoveEmoji(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    // Static, because the pattern needs to be parsed only once.
    static const icu::UnicodeSet Kept(
        icu::UnicodeString(u"[\\ -9a-zA-Zа-яёА-ЯЁ._,!?àèìòùÀÈÌÒÙáéíóúýÁÉÍÓÚÝðÐâêîôûÂÊÎÔÛãñõÃÑÕäëïöüÿÄËÏÖÜŸåÅæÆœŒßçÇøØ¢"
                           u"一-龥ぁ-ゔァ-ヴーａ-ｚＡ-Ｚ０-９々〆〤。，、！？가-힣]"),
        error);
    std::u32string characters = ToCharacters(text);
    std::erase_if(characters, [](char32_t character) { return !Kept.contains(static_cast<UChar32>(character)); });
    return ToUtf8(characters);
}

std::string EncodeNewLines(std::string text) {
    // The pairs go first; otherwise "\r\n" would become two line breaks instead of one.
    for (const char* lineBreak : {"\r\n", "\n\r", "\r"}) text = Replace(std::move(text), lineBreak, "\n");
    return Replace(std::move(text), "\n", "\\n");
}

std::string DecodeNewLines(std::string text) { return Replace(std::move(text), "\\n", "\n"); }

}  // namespace Core
