#include "Engine/Device/Files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <system_error>

#include "Engine/Basics/Log.h"

namespace Engine {

namespace {

std::filesystem::path FindDataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && *data == '/') return std::filesystem::path(data) / "street-kitchen";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : "/tmp") / ".local/share/street-kitchen";
}

/// An open file or folder. Its exceptions contain the path.
class Descriptor {
public:
    Descriptor(const std::filesystem::path& path, int flags)
        : _path(path), _number(open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    ~Descriptor() {
        if (_number >= 0) close(_number);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    bool IsOpen() const { return _number >= 0; }
    operator int() const { return _number; }

    /// Returns the result of a system call, or throws if the call failed.
    size_t Check(ssize_t result) const {
        if (result < 0) throw std::system_error(errno, std::generic_category(), _path.string());
        return static_cast<size_t>(result);
    }

private:
    const std::filesystem::path _path;
    int _number;
};

/// Keeps the current version of a file as its backup. If that fails, saving continues without it. Repeated failures are
/// logged only once.
void KeepAsBackup(const std::filesystem::path& file, const std::filesystem::path& backup) {
    static std::atomic<bool> isFailing = false;
    const std::filesystem::path temporary = backup.string() + ".tmp";
    std::error_code failure;
    if (!std::filesystem::exists(file, failure)) return;
    std::filesystem::remove(temporary, failure);
    std::filesystem::create_hard_link(file, temporary, failure);
    if (failure) std::filesystem::copy_file(file, temporary, failure);  // some file systems have no links
    if (!failure) std::filesystem::rename(temporary, backup, failure);
    if (!isFailing.exchange(static_cast<bool>(failure)) && failure)
        Log::Error("[Files] The backup {} can't be created: {}", backup.string(), failure.message());
}

}  // namespace

DataFolder::DataFolder() : DataFolder(FindDataFolder()) {}
DataFolder::DataFolder(std::filesystem::path path) : _path(std::move(path)) {
    std::error_code failure;  // reported by the first write
    std::filesystem::create_directories(_path, failure);
}

bool DataFolder::Claim() { return _claim || Lock(LOCK_EX | LOCK_NB); }
void DataFolder::WaitAndClaim() { Lock(LOCK_EX); }

void DataFolder::Restore() {
    std::error_code failure;
    std::filesystem::create_directories(_path);
    if (_claim && !std::filesystem::equivalent(_claimed, _path, failure) && !Lock(LOCK_EX | LOCK_NB))
        throw std::system_error(EWOULDBLOCK, std::generic_category(), _path.string());
}

/// Returns false if another process has locked the folder. The system releases the lock even if this process crashes.
/// If the file system does not support locks, the folder stays unprotected, and this returns true.
bool DataFolder::Lock(int operation) {
    const int folder = open(_path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    Handle claim([folder] { close(folder); });
    if (flock(folder, operation) != 0 && errno == EWOULDBLOCK) return false;
    _claim = std::move(claim);
    _claimed = fmt::format("/proc/self/fd/{}", folder);
    return true;
}

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    const Descriptor file(path, O_RDONLY);
    if (!file.IsOpen() && (errno == ENOENT || errno == ENOTDIR)) return {};
    file.Check(file);
    std::string content;
    for (char buffer[16384];;) {
        const ssize_t count = read(file, buffer, sizeof buffer);
        if (count == 0) return content;
        content.append(buffer, file.Check(count));
    }
}

void WriteFileSafely(const std::filesystem::path& path, std::string_view content, const std::filesystem::path& backup) {
    const std::filesystem::path temporary = path.string() + ".tmp";
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    try {
        const Descriptor file(temporary, O_WRONLY | O_CREAT | O_TRUNC);
        file.Check(file);
        while (!content.empty()) content.remove_prefix(file.Check(write(file, content.data(), content.size())));
        file.Check(fsync(file));
        if (!backup.empty()) KeepAsBackup(path, backup);
        std::filesystem::rename(temporary, path);
    } catch (...) {
        unlink(temporary.c_str());  // frees the space, since the disk may be full
        throw;
    }
    const Descriptor folder(path.parent_path(), O_RDONLY | O_DIRECTORY);
    if (folder.IsOpen()) fsync(folder);
}

}  // namespace Engine
