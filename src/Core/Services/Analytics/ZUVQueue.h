#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// The lines that the server has not confirmed, in memory and in a few files. A new one goes to the end of
/// "Queue.0.txt"; when that is full it becomes "Queue.1.txt", and so on. Whenever the game ends, the files hold every
/// saved line that was not confirmed; at worst one is sent twice.
///
/// It knows nothing of the game, so it can work beside it.
class ZUVQueue {
public:
    static constexpr size_t BATCH_SIZE = 2000;  ///< lines of a file
    static constexpr size_t BATCH_COUNT = 5;    ///< files
    static constexpr size_t SLICE_LIMIT_BYTES = 0x100000;
    static constexpr std::string_view SEPARATOR = "#os#";

    /// A longer line would never leave.
    static bool Fits(std::string_view line) { return line.size() + SEPARATOR.size() <= SLICE_LIMIT_BYTES; }

    /// Goes on with the files of the last run.
    explicit ZUVQueue(std::filesystem::path folder);

    /// Copies them, so that one thread gets and gives back the memory. False when the oldest lines had to go, because
    /// there were too many.
    bool Add(const std::vector<std::string>& lines);

    /// Throws when the disk refuses. What is missing there is written the next time.
    void Save();

    size_t Count() const;  ///< of its lines
    void Clear();          ///< and no file is left

    /// As many of the oldest lines as the server takes at once. They stay in the queue until they are confirmed.
    std::string TakeBatch();
    void ConfirmBatch();

private:
    struct File {
        std::vector<std::string> lines;
        size_t written = 0;
        size_t number = Unsaved;
    };
    static constexpr size_t Unsaved = BATCH_COUNT;

    std::filesystem::path PathOf(size_t number) const;
    void Load();
    void Save(File& file, size_t number) const;

    const std::filesystem::path _folder;
    std::deque<File> _files;  // the oldest first
    size_t _taken = 0;        // lines of the batch that is under way
};

}  // namespace Core
