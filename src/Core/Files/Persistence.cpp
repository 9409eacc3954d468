/*
 * Reads, writes and moves files under the data folder, turning failures into `false` or an empty
 * result. `Save` puts the byte order mark in front and `Load` takes it off, so callers see only
 * the text. Failures that are caught here go through `LogOnce`.
 */
#include "Core/Files/Persistence.h"

#include <fmt/format.h>

#include <fstream>
#include <set>
#include <sstream>

#include "Engine/Device/Device.h"

namespace Core {

namespace {

constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

struct SeenFailures {
    std::set<int> codes;
};

}  // namespace

// The key is the code of a system error, or -1 for any other exception. A second failure with the
// same code stays silent, even if it concerns another file.
void Persistence::LogOnce(const std::exception& error) {
    const auto* system = dynamic_cast<const std::system_error*>(&error);
    if (Current<SeenFailures>().codes.insert(system ? system->code().value() : -1).second) {
        Log::Error(fmt::format("[Persistent] Exception ({}) - {}", system ? "system_error" : "exception", error.what()));
    }
}

std::filesystem::path Persistence::FullPath(const std::string& path) { return Current<DataFolder>().Path() / path; }
std::string Persistence::WithByteOrderMark(std::string_view text) { return std::string(ByteOrderMark) + std::string(text); }

bool Persistence::Exists(const std::string& path) {
    std::error_code failure;
    // The overload with an error code returns false instead of throwing. A folder is not a regular
    // file, so it gives false too.
    return std::filesystem::is_regular_file(FullPath(path), failure);
}

bool Persistence::Save(const std::string& path, std::string_view text) {
    try {
        const std::filesystem::path file = FullPath(path);
        std::filesystem::create_directories(file.parent_path());
        WriteFileSafely(file, WithByteOrderMark(text));
        return true;
    } catch (const std::exception& error) {
        LogOnce(error);
        return false;
    }
}

std::optional<std::string> Persistence::Load(const std::string& path) {
    if (!Exists(path)) return {};
    std::ifstream stream(FullPath(path), std::ios::binary);
    std::ostringstream content;
    content << stream.rdbuf();
    if (!stream || !content) {
        LogOnce(std::system_error(errno, std::generic_category(), path));
        return {};
    }
    std::string text = std::move(content).str();
    if (text.starts_with(ByteOrderMark)) text.erase(0, ByteOrderMark.size());
    return text;
}

std::optional<std::vector<std::string>> Persistence::LoadLines(const std::string& path) {
    const auto text = Load(path);
    if (!text) return {};
    std::vector<std::string> lines;
    for (size_t begin = 0; begin < text->size();) {
        const size_t end = std::min(text->find_first_of("\r\n", begin), text->size());
        lines.push_back(text->substr(begin, end - begin));
        // A "\r\n" counts as one break, so "a\r\n\r\nb" gives "a", "" and "b". At the end of the
        // text, `compare` still accepts `end` as a position, and `begin` then passes the size and
        // ends the loop. A final break adds no empty line.
        begin = end + (text->compare(end, 2, "\r\n") == 0 ? 2 : 1);
    }
    return lines;
}

bool Persistence::Copy(const std::string& source, const std::string& target, bool replaces) {
    if (!Exists(source) || (Exists(target) && !replaces)) return false;
    // Going through `Load` and `Save` creates the target's folder and leaves exactly one mark,
    // even if the source had none.
    const auto text = Load(source);
    return text && Save(target, *text);
}

bool Persistence::Move(const std::string& source, const std::string& target, bool replaces) {
    if (!Exists(source) || (Exists(target) && !replaces)) return false;
    std::error_code failure;
    // Unlike `Save`, `rename` creates no folders, so the target's folder must exist already.
    std::filesystem::rename(FullPath(source), FullPath(target), failure);
    if (failure) LogOnce(std::system_error(failure, target));
    return !failure;
}

bool Persistence::Delete(const std::string& path) {
    std::error_code failure;
    // This also removes a folder with all its content.
    std::filesystem::remove_all(FullPath(path), failure);
    if (failure) LogOnce(std::system_error(failure, path));
    return !failure;
}

void Persistence::DeleteDirectoryContent(const std::string& path, const std::function<bool(const std::filesystem::path&)>& chooses) {
    std::error_code failure;
    // If the folder can't be opened, the iterator is at its end and nothing happens. Without
    // `chooses`, every item goes, but the folder itself stays.
    for (const auto& item : std::filesystem::directory_iterator(FullPath(path), failure)) {
        if (chooses && !chooses(item.path())) continue;
        std::filesystem::remove_all(item.path(), failure);
        if (failure) LogOnce(std::system_error(failure, item.path()));
    }
}

}  // namespace Core
