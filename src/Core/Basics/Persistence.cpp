/*
 * Reads, writes and manages files below the data folder, and turns exceptions into results.
 * Saving, loading, moving and deleting run inside `Try`, which logs through `LogException` and
 * returns false. `Save` adds the byte order mark and `Load` removes it, so callers do not see it.
 * The kinds of errors already logged are kept in the shared `SeenFailures`. The asynchronous
 * functions leave reading and splitting to `Background`.
 */
#include "Core/Basics/Persistence.h"

#include <fmt/format.h>
#include <fnmatch.h>

#include <algorithm>
#include <cstring>
#include <set>

#include "Core/Basics/Background.h"
#include "Engine/Device/Files.h"
#include "Engine/Loop/Loop.h"

namespace Core {

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

struct SeenFailures {
    std::set<std::string> Kinds;
};

/// Runs a function and returns whether it succeeded. Logs its exception otherwise.
template<class Work> bool Try(Work work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        Persistence::LogException(error);
        return false;
    }
}

bool CanTransfer(const std::string& source, const std::string& target, bool replaces) {
    return Persistence::Exists(source) && (replaces || !Persistence::Exists(target));
}

std::string WithoutByteOrderMark(std::string text) {
    if (text.starts_with(ByteOrderMark)) text.erase(0, ByteOrderMark.size());
    return text;
}

std::vector<std::string> SplitLines(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        // A line may end in "\r\n", "\r" or "\n". "a\r\n\nb\n" gives "a", "" and "b": blank lines
        // count, but the last line break does not start another line.
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(text.substr(end).starts_with("\r\n") ? end + 2 : std::min(end + 1, text.size()));
    }
    return lines;
}

}  // namespace

void Persistence::LogException(const std::exception& error) {
    const auto* system = dynamic_cast<const std::system_error*>(&error);
    // Gives the symbol of a system error, such as "ENOENT", or null for an unknown code.
    // Everything without a symbol shares the kind "exception", so just the first of these is
    // logged.
    const char* name = system ? strerrorname_np(system->code().value()) : nullptr;
    const std::string kind = name ? name : "exception";
    if (Current<SeenFailures>().Kinds.insert(kind).second) {
        Log::Error("[Persistent] Exception ({}) - {}", kind, error.what());
    }
}

std::filesystem::path Persistence::FullPath(const std::string& path) { return Current<DataFolder>().Path() / path; }
std::string Persistence::WithByteOrderMark(std::string_view text) { return std::string(ByteOrderMark).append(text); }

bool Persistence::Exists(const std::string& path) {
    std::error_code failure;
    // With an error code the check does not throw. A file that cannot be examined counts as
    // missing, and so does a folder.
    return std::filesystem::is_regular_file(FullPath(path), failure);
}

bool Persistence::Save(const std::string& path, std::string_view text) {
    return SaveBytes(path, WithByteOrderMark(text));
}

bool Persistence::SaveBytes(const std::string& path, std::string_view bytes) {
    return Try([&] { WriteFileSafely(FullPath(path), bytes); });
}

std::optional<std::string> Persistence::LoadBytes(const std::string& path) {
    std::optional<std::string> bytes;
    Try([&] { bytes = ReadFile(FullPath(path)); });
    return bytes;
}

std::optional<std::string> Persistence::Load(const std::string& path) {
    auto bytes = LoadBytes(path);
    return bytes ? std::optional(WithoutByteOrderMark(std::move(*bytes))) : std::nullopt;
}

std::optional<std::vector<std::string>> Persistence::LoadLines(const std::string& path) {
    const auto text = Load(path);
    return text ? std::optional(SplitLines(*text)) : std::nullopt;
}

// Takes `path` by value, because a reference could dangle while the coroutine is suspended.
// `Canceled` is passed on, so that a canceled load is not mistaken for a missing file.
Task<std::optional<std::string>> Persistence::LoadAsync(std::string path) {
    try {
        auto bytes = co_await Current<Background>().Run([file = FullPath(path)] { return ReadFile(file); });
        if (bytes) co_return WithoutByteOrderMark(std::move(*bytes));
    } catch (const Canceled&) { throw; } catch (const std::exception& error) {
        LogException(error);
    }
    co_return std::nullopt;
}

Task<std::optional<std::vector<std::string>>> Persistence::LoadLinesAsync(std::string path) {
    const auto text = co_await LoadAsync(std::move(path));
    if (!text) co_return std::nullopt;
    co_return co_await Current<Background>().Run([text] { return std::optional(SplitLines(*text)); });
}

bool Persistence::Copy(const std::string& source, const std::string& target, bool replaces) {
    if (!CanTransfer(source, target, replaces)) return false;
    // Goes through `SaveBytes`, so that a failure does not leave half a target. The bytes stay as
    // they are, including a byte order mark.
    const auto bytes = LoadBytes(source);
    return bytes && SaveBytes(target, *bytes);
}

bool Persistence::Move(const std::string& source, const std::string& target, bool replaces) {
    return CanTransfer(source, target, replaces) &&
           Try([&] { std::filesystem::rename(FullPath(source), FullPath(target)); });
}

std::string Persistence::BrokenName(const std::string& path, int number) {
    return fmt::format("{}.bad{}", path, number == 1 ? "" : std::to_string(number));
}

void Persistence::RenameBroken(const std::string& path, const std::string& original) {
    // If "Profile.json.bad" exists, the search goes on with "Profile.json.bad2".
    int number = 1;
    while (Exists(BrokenName(original, number))) ++number;
    Move(path, BrokenName(original, number), false);
}

// A folder that is not empty needs `isFolder`, because `remove` fails on it.
bool Persistence::Delete(const std::string& path, bool isFolder) {
    return Try([&] {
        if (isFolder)
            std::filesystem::remove_all(FullPath(path));
        else
            std::filesystem::remove(FullPath(path));
    });
}

void Persistence::DeleteDirectoryContent(const std::string& path,
                                         const std::function<bool(const std::filesystem::path&)>& filter) {
    const std::filesystem::path folder = FullPath(path);
    if (!std::filesystem::is_directory(folder)) return;
    // Lists everything first, because it is unspecified whether an iterator notices deletions made
    // on the way.
    const std::vector<std::filesystem::path> items(std::filesystem::directory_iterator(folder), {});
    for (const auto& item : items) {
        // Each item has its own `Try`, so one that cannot be deleted does not keep the others.
        if (!filter || filter(item)) Try([&] { std::filesystem::remove_all(item); });
    }
}

std::vector<std::string> Persistence::EnumerateFiles(const std::string& path, const std::string& mask) {
    std::vector<std::string> names;
    for (const auto& item : std::filesystem::directory_iterator(FullPath(path))) {
        const std::string name = item.path().filename();
        // The mask is compared with the whole name, but the extension is cut from the result:
        // "Queue.3.txt" matches "Queue.*.txt" and is returned as "Queue.3".
        if (item.is_regular_file() && fnmatch(mask.c_str(), name.c_str(), 0) == 0) names.push_back(item.path().stem());
    }
    // Folders are listed in no particular order. Names are sorted as text, so "Queue.10" comes
    // before "Queue.2".
    std::ranges::sort(names);
    return names;
}

}  // namespace Core
