/*
 * Describes the system, processor and network, stores preferences in a JSON file and makes random
 * IDs. `Preferences` reads its file once, on construction, then answers from memory and writes the
 * whole file when something changes.
 */
#include "Engine/Device/Device.h"

#include <SDL2/SDL_platform.h>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <fstream>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"

namespace Engine {

std::string SystemName() {
    constexpr std::string_view Key = "PRETTY_NAME=";
    std::ifstream facts("/etc/os-release");
    for (std::string line; std::getline(facts, line);) {
        if (!line.starts_with(Key)) continue;
        // The key contains no quotes, so its length still fits: `PRETTY_NAME="Some System"` gives
        // `Some System`.
        std::erase(line, '"');
        return line.substr(Key.size());
    }
    // Reached if the file can't be opened or lacks the key.
    return SDL_GetPlatform();
}

std::string ProcessorName() {
    std::ifstream facts("/proc/cpuinfo");
    for (std::string line; std::getline(facts, line);) {
        const size_t colon = line.find(": ");
        const bool isName = line.starts_with("model name") || line.starts_with("Hardware");
        // The 2 skips the colon and the space after it.
        if (isName && colon != std::string::npos) return line.substr(colon + 2);
    }
    return "";
}

bool Network::IsReachable() const {
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return true;  // unknown, so callers should try
    const Finally free([&] { freeifaddrs(interfaces); });
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        // An interface without an address has a null `ifa_addr`.
        const bool isInternet =
            entry->ifa_addr && (entry->ifa_addr->sa_family == AF_INET || entry->ifa_addr->sa_family == AF_INET6);
        // Shows only that an interface other than loopback is running, not that any server
        // answers.
        if (isInternet && (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK)) return true;
    }
    return false;
}

Preferences::Preferences() : _file(Current<DataFolder>().Path() / "Preferences.json") {
    try {
        const auto text = ReadFile(_file);
        // A missing file is no error; the preferences just start empty.
        if (!text) return;
        JsonTree values = ParseJson(*text);
        if (!values.is_object()) throw JsonException("Expected an object");
        _values = std::move(values);
    } catch (const std::exception& error) {
        Log::Error("[Preferences] The file is damaged, so all preferences are reset: {}", error.what());
        std::error_code failure;
        // Keeps the damaged file under another name, as the next `Save` writes a new one. With
        // `failure`, a failed rename doesn't throw.
        std::filesystem::rename(_file, _file.string() + ".bad", failure);
    }
}

std::string Preferences::GetText(std::string_view key, std::string fallback) const {
    const auto value = _values.find(key);
    return value != _values.end() && value->is_string() ? value->get<std::string>() : fallback;
}

int64_t Preferences::GetNumber(std::string_view key, int64_t fallback) const {
    const auto value = _values.find(key);
    // A value of another type gives the fallback as well. Fractions are cut off, so 2.7 becomes 2.
    return value != _values.end() && value->is_number() ? value->get<int64_t>() : fallback;
}

void Preferences::Change(std::string_view key, JsonTree value) {
    JsonTree& stored = _values[std::string(key)];
    // An unchanged value is written again only if the last save failed.
    if (stored == value && _isSaved) return;
    stored = std::move(value);
    Save();
}

void Preferences::Remove(std::string_view key) {
    if (_values.erase(std::string(key)) > 0 || !_isSaved) Save();
}

void Preferences::Save() {
    // Stays false if writing fails, so that the next `Change` or `Remove` tries again.
    _isSaved = false;
    try {
        WriteFileSafely(_file, FormatJson(_values, true));
        _isSaved = true;
    } catch (const std::exception& error) { Log::Error("[Preferences] {}", error.what()); }
}

std::string Chance::NewGuid() {
    const uint64_t a = generator(), b = generator();
    // Follows the layout of a random UUID: the fixed 4 is the version, and `0x8000` with 14 random
    // bits gives a fourth group from 8000 to bfff. That leaves 32 + 16 + 12 + 14 + 48 = 122 random
    // bits.
    return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:012x}", a >> 32, a >> 16 & 0xFFFF, a & 0xFFF,
                       0x8000 | (b >> 48 & 0x3FFF), b & 0xFFFF'FFFF'FFFF);
}

}  // namespace Engine
