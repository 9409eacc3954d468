#pragma once

#include <cstdint>
#include <filesystem>
#include <random>
#include <string>
#include <string_view>

#include "Engine/Basics/JsonTree.h"
#include "Engine/Device/Files.h"

namespace Engine {

/// What the program knows of the machine it runs on. Servers, files and start-up rules depend on the platform, so that
/// is the same everywhere: a phone. The rest is filled in at the start.
struct DeviceFacts {
    std::string platform = "Android";
    std::string model = "Desktop";
    std::string system = "Android OS 13 / API-33";
    int memory = 4096;  ///< in megabytes
    std::string language = "en";
    std::string country;  ///< "DE"; empty when the system doesn't say
};

/// "Cortex-A78"; empty when nobody knows.
std::string ProcessorName();

/// Whether there is a way into the net at all.
class Network {
public:
    virtual ~Network() = default;
    virtual bool IsReachable() const;
};

/// Small values that outlast the program, apart from the player's profile.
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
    bool _isSaved = true;  // otherwise the next change also brings what is lacking
};

/// Chance and new identifiers. A test seeds it.
class Chance {
public:
    Chance() : generator(std::random_device{}()) {}
    std::mt19937_64 generator;

    uint32_t Bits() { return static_cast<uint32_t>(generator()); }
    std::string NewGuid();  ///< "0f8fad5b-d9cb-469f-a165-70867728950e"
};

}  // namespace Engine
