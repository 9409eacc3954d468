#include "Core/Services/Diagnostics/Secrets.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <string_view>

namespace Core {

namespace {

constexpr std::string_view Hidden = "...";
constexpr std::string_view SecretNames[] = {"password", "secret",        "token",  "signature",
                                            "receipt",  "authorization", "apikey", "api_key"};

/// Converts each byte separately, so that positions in the result are also valid in the original text.
std::string ToLowerAscii(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

/// Hides values after this name, as in `"receipt": "abc"` and `token=abc`.
void HideValues(std::string& text, std::string_view name) {
    constexpr std::string_view Marks = " \t\\\"'", Ends = " \t\r\n\\\"',;&}";
    std::string lower = ToLowerAscii(text);
    for (size_t at = 0; (at = lower.find(name, at)) != std::string::npos;) {
        at = std::min(lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_", at), lower.size());
        const size_t sign = lower.find_first_not_of(Marks, at);
        if (sign == std::string::npos || (lower[sign] != ':' && lower[sign] != '=')) continue;
        size_t value = std::min(lower.find_first_not_of(Marks, sign + 1), lower.size());
        for (const std::string_view scheme : {"bearer ", "basic "})
            if (std::string_view(lower).substr(value).starts_with(scheme)) value += scheme.size();
        const size_t length = std::min(lower.find_first_of(Ends, value), lower.size()) - value;
        if (length > 0) {
            text.replace(value, length, Hidden);
            lower.replace(value, length, Hidden);
        }
        at = value;
    }
}

void HideInAddresses(std::string& text) {
    constexpr std::string_view Scheme = "://", Ends = " \t\r\n\"'<>";
    const auto end = [&](size_t at, std::string_view marks) {
        return std::min(text.find_first_of(marks, at), text.size());
    };
    for (size_t at = 0; (at = text.find(Scheme, at)) != std::string::npos;) {
        at += Scheme.size();
        const size_t login = text.rfind('@', end(at, " \t\r\n\"'<>/?#"));
        if (login != std::string::npos && login >= at) text.erase(at, login + 1 - at);
        const size_t question = end(at, " \t\r\n\"'<>?#");
        if (question < text.size() && (text[question] == '?' || text[question] == '#'))
            text.replace(question + 1, end(question, Ends) - question - 1, Hidden);
    }
}

}  // namespace

std::string WithoutSecrets(std::string text) {
    HideInAddresses(text);
    for (const std::string_view name : SecretNames) HideValues(text, name);
    const char* home = std::getenv("HOME");
    const std::string_view folder = home ? home : "";
    for (size_t at = 0; folder.size() > 1 && (at = text.find(folder, at)) != std::string::npos;)
        text.replace(at, folder.size(), "~");
    return text;
}

}  // namespace Core
