#pragma once

#include <cstdint>
#include <filesystem>
#include <random>
#include <string>
#include <string_view>

#include "Engine/Basics/JsonTree.h"
#include "Engine/Device/Files.h"

namespace Engine {

/// Facts about the device. The platform is always that of a phone, because servers, files and start-up rules depend on
/// it. `Application::Run` sets the system, memory, language and country.
struct DeviceFacts {
    std::string platform = "Android";
    std::string model = "Desktop";
    std::string system = "Android OS 13 / API-33";
    int memory = 4096;  ///< in megabytes
    std::string language = "en";
    std::string country;  ///< like "DE"; empty if unknown
};

/// Returns the name of the operating system, like "Debian GNU/Linux 12 (bookworm)".
std::string SystemName();

/// Returns the name of the processor, like "Cortex-A78", or an empty text if it is unknown.
std::string ProcessorName();

/// Tells whether the device is connected to a network.
class Network {
public:
    virtual ~Network() = default;
    virtual bool IsReachable() const;
};

/// Small values that are stored between runs, separately from the player's profile.
class Preferences {
public:
    Preferences();

    bool Has(std::string_view key) const { return _values.contains(key); }
    std::string GetText(std::string_view key, std::string fallback = {}) const;
    int64_t GetNumber(std::string_view key, int64_t fallback = 0) const;
    void Set(std::string_view key, const std::string& value) { Change(key, value); }
    void Set(std::string_view key, int64_t value) { Change(key, value); }
    void Remove(std::string_view key);

private:
    void Change(std::string_view key, JsonTree value);
    void Save();
    std::filesystem::path _file;
    JsonTree _values = JsonTree::object();
    bool _isSaved = true;  // false after a failed save, which the next call of `Set` or `Remove` repeats
};

/// Random numbers and new GUIDs. Tests seed the generator.
class Chance {
public:
    Chance() : generator(std::random_device{}()) {}
    std::mt19937_64 generator;

    uint32_t Bits() { return static_cast<uint32_t>(generator()); }  ///< 32 random bits
    std::string NewGuid();                                          ///< "0f8fad5b-d9cb-469f-a165-70867728950e"
};

}  // namespace Engine
