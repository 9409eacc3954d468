#include "Engine/Device/Device.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <system_error>

#include "Engine/Context.h"
#include "Engine/Finally.h"
#include "Engine/Log.h"

namespace Engine {

namespace {

std::filesystem::path FindDataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') return std::filesystem::path(data) / "street-kitchen";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/tmp") / ".local/share/street-kitchen";
}

void Check(bool isFine, const std::filesystem::path& file) {
    if (!isFine) throw std::system_error(errno, std::generic_category(), file.string());
}

}  // namespace

DataFolder::DataFolder() : DataFolder(FindDataFolder()) {}
DataFolder::DataFolder(std::filesystem::path path) : _path(std::move(path)) { std::filesystem::create_directories(_path); }

void WriteFileSafely(const std::filesystem::path& file, std::string_view content) {
    const std::filesystem::path fresh = file.string() + ".tmp";
    {
        const int descriptor = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
        Check(descriptor >= 0, fresh);
        const Finally close([&] { ::close(descriptor); });
        while (!content.empty()) {
            const ssize_t written = write(descriptor, content.data(), content.size());
            Check(written > 0 || errno == EINTR, fresh);
            if (written > 0) content.remove_prefix(static_cast<size_t>(written));
        }
        Check(fsync(descriptor) == 0, fresh);
    }
    Check(rename(fresh.c_str(), file.c_str()) == 0, file);
    const int folder = open(file.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
}

Preferences::Preferences() : _file(Current<DataFolder>().Path() / "Preferences.json") {
    std::ifstream stream(_file);
    if (!stream) return;
    JsonTree values = JsonTree::parse(stream, nullptr, false);
    if (values.is_object()) _values = std::move(values);
    else Log::Error("[Preferences] The file is damaged and begins anew");
}

std::string Preferences::GetText(std::string_view key, std::string fallback) const {
    const auto value = _values.find(key);
    return value != _values.end() && value->is_string() ? value->get<std::string>() : fallback;
}

int64_t Preferences::GetNumber(std::string_view key, int64_t fallback) const {
    const auto value = _values.find(key);
    return value != _values.end() && value->is_number() ? value->get<int64_t>() : fallback;
}

void Preferences::Change(std::string_view key, JsonTree value) {
    JsonTree& known = _values[std::string(key)];
    if (known == value) return;
    known = std::move(value);
    Save();
}

void Preferences::Remove(std::string_view key) {
    if (_values.erase(std::string(key)) > 0) Save();
}

void Preferences::Save() const {
    try {
        WriteFileSafely(_file, _values.dump(2, ' ', false, JsonTree::error_handler_t::replace));
    } catch (const std::exception& error) {
        Log::Error(fmt::format("[Preferences] {}", error.what()));
    }
}

std::string Chance::NewGuid() {
    const uint64_t a = generator(), b = generator();
    return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:012x}", a >> 32, a >> 16 & 0xFFFF, a & 0xFFF, 0x8000 | (b >> 48 & 0x3FFF), b & 0xFFFF'FFFF'FFFF);
}

}  // namespace Engine
