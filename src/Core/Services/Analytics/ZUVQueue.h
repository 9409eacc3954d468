#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// The lines that the server has not confirmed yet, in memory and in a few files. New lines are appended to
/// "Queue.0.txt". Once it is full, it is renamed to "Queue.1.txt", and so on. Even if the game is killed, the files
/// contain every saved line that was not confirmed; at worst, lines are sent twice.
///
/// Does not depend on the rest of the game, so it can be used on another thread.
class ZUVQueue {
public:
    static constexpr size_t BATCH_SIZE = 2000;  ///< lines per file
    static constexpr size_t BATCH_COUNT = 5;    ///< number of files
    static constexpr size_t SLICE_LIMIT_BYTES = 0x100000;
    static constexpr std::string_view SEPARATOR = "#os#";

    /// Whether the line is short enough to be sent.
    static bool Fits(std::string_view line) { return line.size() + SEPARATOR.size() <= SLICE_LIMIT_BYTES; }

    /// Loads the lines that previous runs have left in the folder.
    explicit ZUVQueue(std::filesystem::path folder);

    /// Adds copies of the lines, so that their memory is allocated and freed on the same thread. Returns false if the
    /// oldest lines were dropped because the queue was full.
    bool Add(const std::vector<std::string>& lines);

    /// Writes all changes to disk. Throws if that fails; the next call then writes what is missing.
    void Save();

    size_t Count() const;  ///< number of lines
    void Clear();          ///< also deletes the files

    /// Returns the oldest lines, as many as the server accepts at once. They stay in the queue until confirmed.
    std::string TakeBatch();
    void ConfirmBatch();

private:
    struct File {
        std::vector<std::string> Lines;
        size_t Written = 0;       // number of lines that are on disk
        size_t Number = Unsaved;  // in the name of the file
    };
    static constexpr size_t Unsaved = BATCH_COUNT;

    std::filesystem::path PathOf(size_t number) const;
    void Load();
    void Save(File& file, size_t number) const;

    const std::filesystem::path _folder;
    std::deque<File> _files;  // oldest first
    size_t _taken = 0;        // number of lines in the batch that is being sent
};

}  // namespace Core
