#include "Core/Basics/Extensions/TextExtensions.h"

#include <cxxabi.h>
#include <fmt/format.h>

#include <cmath>
#include <cstdlib>
#include <memory>
#include <typeinfo>

namespace Core {

namespace {

bool IsCapital(char letter) { return letter >= 'A' && letter <= 'Z'; }
bool IsSmall(char letter) { return letter >= 'a' && letter <= 'z'; }
char ToSmall(char letter) { return IsCapital(letter) ? static_cast<char>(letter - 'A' + 'a') : letter; }

}  // namespace

std::string TypeNameOf(const std::exception& error) {
    const char* name = typeid(error).name();
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr), &free);
    return readable ? readable.get() : name;
}

std::string Replace(std::string text, std::string_view from, std::string_view to) {
    if (from.empty()) return text;
    for (size_t place = 0; (place = text.find(from, place)) != std::string::npos; place += to.size()) {
        text.replace(place, from.size(), to);
    }
    return text;
}

std::string ToSentenceCase(std::string_view text) {
    std::string sentence;
    for (const char letter : text) {
        const bool beginsWord = IsCapital(letter) && !sentence.empty() && IsSmall(sentence.back());
        if (beginsWord) sentence += ' ';
        sentence += beginsWord ? ToSmall(letter) : letter;
    }
    return sentence;
}

std::string ToSnakeCase(std::string_view text) {
    std::string snake;
    for (size_t i = 0; i < text.size(); ++i) {
        snake += ToSmall(text[i]);
        if (i + 1 < text.size() && IsCapital(text[i + 1])) {
            snake += '_';
            snake += ToSmall(text[++i]);
        }
    }
    return snake;
}

std::string ToNumberGroups(int64_t number) {
    std::string text = std::to_string(number);
    const size_t first = number < 0 ? 1 : 0;
    for (size_t place = text.size(); place > first + 3;) text.insert(place -= 3, " ");
    return text;
}

std::string ToHexString(Colour colour) {
    const auto byte = [](float part) { return std::lround(std::clamp(part, 0.0f, 1.0f) * 255); };
    return fmt::format("#{:02X}{:02X}{:02X}{:02X}", byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a));
}

std::string ReplaceZWSP(std::string text) {
    return Replace(Replace(std::move(text), "&zwsp;", "\u200B"), "&wj;", "\u2060");
}

std::string DecodeNewLines(std::string text) { return Replace(std::move(text), "\\n", "\n"); }

}  // namespace Core
