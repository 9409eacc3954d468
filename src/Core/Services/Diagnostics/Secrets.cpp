/*
 * Masks parts of a text in three passes over the same string: logins and queries of web addresses,
 * then the values behind secret names, then the path of the home folder. The helpers change the
 * string in place and move their search position forward with each match. They use plain searches
 * and do not parse the text.
 */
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
    constexpr std::string_view Word = "abcdefghijklmnopqrstuvwxyz0123456789_";
    constexpr std::string_view AroundSign = " \t\\\"'", ValueEnds = " \t\r\n\\\"',;&}";
    std::string lower = ToLowerAscii(text);
    for (size_t offset = 0; (offset = lower.find(name, offset)) != std::string::npos;) {
        // The name may be part of a longer word, so this skips to the end of the word: for
        // "token_id=5" the search for the sign starts at "=".
        offset = std::min(lower.find_first_not_of(Word, offset), lower.size());
        const size_t sign = lower.find_first_not_of(AroundSign, offset);
        if (sign == std::string::npos || (lower[sign] != ':' && lower[sign] != '=')) continue;
        size_t value = std::min(lower.find_first_not_of(AroundSign, sign + 1), lower.size());
        // The scheme stays readable and the credential behind it is masked: "authorization: Bearer
        // abc" becomes "authorization: Bearer ...".
        for (const std::string_view scheme : {"bearer ", "basic "})
            if (std::string_view(lower).substr(value).starts_with(scheme)) value += scheme.size();
        const size_t length = std::min(lower.find_first_of(ValueEnds, value), lower.size()) - value;
        if (length > 0) {
            text.replace(value, length, Hidden);
            // Both strings get the same edit, so that positions found in the lowercase copy still
            // fit the text.
            lower.replace(value, length, Hidden);
        }
        offset = value;
    }
}

/// Removes logins from web addresses, and hides their queries.
void HideInAddresses(std::string& text) {
    constexpr std::string_view Scheme = "://", Ends = " \t\r\n\"'<>";
    const auto findEnd = [&](size_t begin, std::string_view marks) {
        return std::min(text.find_first_of(marks, begin), text.size());
    };
    for (size_t host = 0; (host = text.find(Scheme, host)) != std::string::npos;) {
        host += Scheme.size();
        const size_t loginEnd = text.rfind('@', findEnd(host, " \t\r\n\"'<>/?#"));
        if (loginEnd != std::string::npos && loginEnd >= host) text.erase(host, loginEnd + 1 - host);
        const size_t query = findEnd(host, " \t\r\n\"'<>?#");
        if (query < text.size() && (text[query] == '?' || text[query] == '#'))
            text.replace(query + 1, findEnd(query, Ends) - query - 1, Hidden);
    }
}

}  // namespace

std::string WithoutSecrets(std::string text) {
    HideInAddresses(text);
    for (const std::string_view name : SecretNames) HideValues(text, name);
    const char* home = std::getenv("HOME");
    const std::string_view folder = home ? home : "";
    // An empty folder would match at the same position forever, and "/" would replace every slash,
    // so both are skipped.
    for (size_t offset = 0; folder.size() > 1 && (offset = text.find(folder, offset)) != std::string::npos;)
        text.replace(offset, folder.size(), "~");
    return text;
}

}  // namespace Core
