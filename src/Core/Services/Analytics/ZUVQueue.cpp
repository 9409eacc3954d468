/*
 * Keeps event lines in memory as a list of files, the oldest first, and mirrors them in numbered
 * files on disk, where 0 is the newest. Add appends to the last file and may drop the oldest.
 * TakeBatch only counts the lines it hands out in `_taken`, and ConfirmBatch then removes that
 * many from the front and saves. The list must contain at least one file, because Add writes to
 * its last.
 */
#include "Core/Services/Analytics/ZUVQueue.h"

#include <fmt/format.h>

#include <fstream>
#include <optional>

#include "Core/Basics/TextExtensions.h"
#include "Engine/Device/Files.h"

namespace Core {

ZUVQueue::ZUVQueue(std::filesystem::path folder) : _folder(std::move(folder)) {
    try {
        Load();
    } catch (const std::exception& error) {
        Log::Error("[ZUV] Service: load cache exception ({}) - {}", TypeNameOf(error), error.what());
        _files.clear();
    }
    if (_files.empty()) _files.emplace_back();
    Log::Info("[ZUV] Service: initialized with {} cached events", Count());
}

size_t ZUVQueue::Count() const {
    size_t count = 0;
    for (const File& file : _files) count += file.Lines.size();
    return count;
}

std::filesystem::path ZUVQueue::PathOf(size_t number) const { return _folder / fmt::format("Queue.{}.txt", number); }

/// If the game was killed while it saved, the last line may be incomplete, and a file between others may be missing.
void ZUVQueue::Load() {
    for (size_t number = BATCH_COUNT; number-- > 0;) {
        const std::optional<std::string> text = ReadFile(PathOf(number));
        if (!text && _files.empty()) continue;
        // A missing file between others becomes an empty one, which keeps list positions and
        // numbers in step. If 3 and 1 exist, the list holds 3, an empty 2, 1 and an empty 0.
        File& file = _files.emplace_back();
        std::string_view remaining = text ? *text : std::string_view();
        for (size_t end = remaining.find('\n'); end != std::string_view::npos; end = remaining.find('\n')) {
            if (Fits(remaining.substr(0, end))) file.Lines.emplace_back(remaining.substr(0, end));
            remaining.remove_prefix(end + 1);
        }
        // A file with an incomplete last line is not given its number, because appending to it
        // would join the next event to the fragment.
        if (text && remaining.empty()) file.Number = number;
        file.Written = file.Lines.size();
    }
}

bool ZUVQueue::Add(const std::vector<std::string>& lines) {
    bool isComplete = true;
    for (const std::string& line : lines) {
        _files.back().Lines.push_back(line);
        if (_files.back().Lines.size() < BATCH_SIZE) continue;
        Log::Warning("[ZUV] Service: queue rotation for {} batches!", _files.size());
        _files.emplace_back();
        if (_files.size() <= BATCH_COUNT) continue;
        // The dropped lines come first in a batch that is not confirmed yet. If 130 lines are
        // taken and 100 dropped, 30 remain; otherwise ConfirmBatch would delete lines that were
        // never taken.
        _taken -= std::min(_taken, _files.front().Lines.size());
        _files.pop_front();
        isComplete = false;
    }
    return isComplete;
}

void ZUVQueue::Clear() {
    _files.assign(1, {});
    _taken = 0;
    for (size_t number = 0; number < BATCH_COUNT; ++number) std::filesystem::remove(PathOf(number));
}

std::string ZUVQueue::TakeBatch() {
    std::string batch;
    _taken = 0;
    for (const File& file : _files) {
        for (const std::string& line : file.Lines) {
            if (batch.size() + line.size() + SEPARATOR.size() > SLICE_LIMIT_BYTES) return batch;
            if (_taken++ > 0) batch += SEPARATOR;
            batch += line;
        }
    }
    return batch;
}

void ZUVQueue::ConfirmBatch() {
    // With files of 50 and 20 lines and 60 confirmed, the first file goes and 10 lines leave the
    // second.
    for (size_t confirmed = std::exchange(_taken, 0); confirmed > 0;) {
        File& oldest = _files.front();
        if (confirmed >= oldest.Lines.size() && _files.size() > 1) {
            confirmed -= oldest.Lines.size();
            _files.pop_front();
            continue;
        }
        oldest.Lines.erase(oldest.Lines.begin(), oldest.Lines.begin() + static_cast<ptrdiff_t>(confirmed));
        // Saving can only append to an existing file, so one that lost lines at its front has to
        // be rewritten.
        oldest.Number = Unsaved;
        confirmed = 0;
    }
    Save();
}

/// Saves the oldest file first, so that each file is renamed to a number that is already free.
void ZUVQueue::Save() {
    // If Add started a third file, 1 becomes 2, 0 becomes 1, and the new file gets 0. Numbers past
    // the end of the list are deleted, which removes confirmed files.
    for (size_t number = BATCH_COUNT; number-- > 0;) {
        if (number < _files.size())
            Save(_files[_files.size() - 1 - number], number);
        else
            std::filesystem::remove(PathOf(number));
    }
}

void ZUVQueue::Save(File& file, size_t number) const {
    if (file.Number == Unsaved) {
        std::string text;
        for (const std::string& line : file.Lines) text += line + '\n';
        WriteFileSafely(PathOf(number), text);
    } else {
        const size_t before = std::exchange(file.Number, Unsaved);  // if this fails, the next call rewrites the file
        if (before != number) std::filesystem::rename(PathOf(before), PathOf(number));
        if (file.Written < file.Lines.size()) {
            std::string text;
            for (size_t line = file.Written; line < file.Lines.size(); ++line) text += file.Lines[line] + '\n';
            std::ofstream stream(PathOf(number), std::ios::app | std::ios::binary);
            // A failed write throws, so the lines below do not mark the file as saved.
            stream.exceptions(std::ios::failbit | std::ios::badbit);
            stream.write(text.data(), static_cast<std::streamsize>(text.size())).flush();
        }
    }
    file.Number = number;
    file.Written = file.Lines.size();
}

}  // namespace Core
