/*
 * Holds what the request handlers share for names, JSON, times and folders. CheckName and ReadJson
 * turn bad input into a Refusal with status 400, so callers can use the results without checks of
 * their own.
 */
#include "Engine/Device/Files.h"

#include <algorithm>
#include <cstring>
#include <ctime>

#include "Server.h"

namespace Server {

const std::string& CheckName(const std::string& name) {
    // 245 and the 10 bytes of ".level.tmp" make 255. Bytes are counted, so a letter outside ASCII
    // takes more than one in UTF-8.
    constexpr size_t MaxLength = 245;  // the system allows 255 bytes, including ".level.tmp"
    // With a signed char the bytes of UTF-8 letters would be negative and count as control
    // characters.
    const auto isControl = [](unsigned char letter) { return letter < ' ' || letter == 0x7F; };
    if (name.empty()) throw Refusal(400, "The name is empty");
    if (name.size() > MaxLength) throw Refusal(400, "This name is too long");
    if (name.front() == '.' || name.find_first_of("/\\") != std::string::npos || std::ranges::any_of(name, isControl)) {
        throw Refusal(
            400, "A name can't begin with a dot or contain slashes or control characters: " + Engine::FormatJson(name));
    }
    return name;
}

Engine::JsonTree ReadJson(std::string_view text) {
    try {
        return Engine::ParseJson(text);
    } catch (const Engine::JsonException& error) { throw Refusal(400, error.what()); }
}

void WriteJson(const std::filesystem::path& file, const Engine::JsonTree& json) {
    std::filesystem::create_directories(file.parent_path());
    Engine::WriteFileSafely(file, Engine::FormatJson(json, true) + '\n');
}

std::string FormatTime(std::time_t time) {
    char text[32];
    std::tm parts{};
    return std::string(text, std::strftime(text, sizeof text, "%FT%TZ", gmtime_r(&time, &parts)));
}

std::vector<std::string> ListNames(const std::filesystem::path& folder, std::string_view ending) {
    std::vector<std::string> names;
    if (!std::filesystem::is_directory(folder)) return names;
    for (const auto& item : std::filesystem::directory_iterator(folder)) {
        const std::string name = item.path().filename();
        // Without an ending only folders pass, and with one only what is no folder.
        if (name.starts_with('.') || !name.ends_with(ending) || item.is_directory() != ending.empty()) continue;
        names.push_back(name.substr(0, name.size() - ending.size()));
    }
    // The iterator gives no particular order; strverscmp compares runs of digits as numbers.
    std::ranges::sort(names, [](const auto& a, const auto& b) { return strverscmp(a.c_str(), b.c_str()) < 0; });
    return names;
}

}  // namespace Server
