/*
 * Saves, copies and deletes boards through a loader, a saver and a server. Checks for existing
 * names read the loader's list, so `Save` refreshes that list before it decides anything. A save
 * writes a cleaned copy and touches the open board only once that copy is stored. The group
 * operations pass a list of ids to `ForEach`, which handles one board after another, refreshes the
 * list at the end and then reports the first failure.
 */
#include "Game/Editor/BoardStorage.h"

#include <fmt/format.h>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/TextExtensions.h"
#include "Engine/Basics/Strings.h"
#include "Game/Editor/BoardEdits.h"

namespace Game {

DESCRIBE(BoardStorage) {
    is.Injected<&BoardStorage::_loader, &BoardStorage::_saver, &BoardStorage::_server, &BoardStorage::_dispatcher>();
}

// The event goes out after the loader is done, so that listeners find the new list. If loading
// throws, no event is raised.
Task<> BoardStorage::Refresh() {
    co_await _loader->Refresh();
    _dispatcher->Dispatch(LevelMetadataEvent());
}

bool BoardStorage::Has(const std::string& groupId, const std::string& levelId) const {
    const std::vector<std::string> ids = _loader->GetLevelsIds(groupId);
    return Contains(ids, levelId);
}

// ---- One board -----------------------------------------------------------------------------------------------------

namespace {

/// Removes blocks and mechanics outside the grid, and cells that are listed twice.
void Clean(BoardConfig& board) {
    const auto isOutside = [&board](const auto& object) { return !IsOnGrid(board, object.Position); };
    std::erase_if(board.Blocks, isOutside);
    std::erase_if(board.Mechanics, isOutside);
    board.Layout = Unique(board.Layout);
}

void Rename(BoardConfig& board, const std::string& groupId, const std::string& levelId, const std::string& version) {
    board.GroupID = groupId;
    board.LevelID = levelId;
    // A version that is not a number leaves the old one in place: "7" sets 7, "x" changes nothing.
    if (const auto number = ToNumber<int>(version)) board.Version = *number;
}

}  // namespace

Task<bool> BoardStorage::Save(SharedBoard board, std::string groupId, std::string levelId, Question mayReplace,
                              std::string version, std::optional<BoardConfig> opened) {
    if (IsBlank(levelId)) throw std::invalid_argument("[LevelEditor] empty levelID");
    co_await Refresh();
    if (!_saver->ContainsGroup(groupId))
        throw std::runtime_error(fmt::format("levels can't be saved in the group \"{}\"", groupId));
    // A board saved under its own name replaces no other board, so it skips the first question and
    // gets the check for foreign changes instead.
    const bool isItself = board->GroupID == groupId && board->LevelID == levelId;
    if (!isItself && Has(groupId, levelId)) {
        const std::string question =
            fmt::format("Frame \"{}\" in \"{}\" already exist. \n Overwrite?", levelId, groupId);
        if (!co_await mayReplace(question)) co_return false;
    }
    // The comparison has to load the stored board, so it stands last and runs only if the other
    // conditions hold. Without `opened` there is nothing to compare with.
    if (isItself && opened && Has(groupId, levelId) && !co_await IsUnchanged(std::move(*opened), groupId, levelId)) {
        const std::string question =
            fmt::format("Somebody else has changed \"{}\" in \"{}\". \n Overwrite?", levelId, groupId);
        if (!co_await mayReplace(question)) co_return false;
    }
    BoardConfig saved = *board;  // the open board stays as it is, so that undo still works
    Clean(saved);
    Rename(saved, groupId, levelId, version);
    co_await _saver->SaveLevel(groupId, levelId, std::move(saved));
    // Must follow the save: if that throws, the open board keeps its old name, and `isItself` is
    // still right at the next attempt.
    Rename(*board, groupId, levelId, version);
    _dispatcher->Dispatch(LevelMetadataEvent());
    co_return true;
}

/// Whether the stored board is still the one that was opened. Returns true if it cannot be loaded, so that it may be
/// replaced.
Task<bool> BoardStorage::IsUnchanged(BoardConfig opened, std::string groupId, std::string levelId) {
    BoardConfig stored;
    // Cancelling is passed on. Handled like other failures, it would count as "unchanged" and let
    // the save go ahead.
    try {
        stored = *co_await _loader->LoadLevel(std::move(groupId), std::move(levelId));
    } catch (const Canceled&) { throw; } catch (...) {
        co_return true;
    }
    // Both boards take the same route, so that only real edits count. If `opened` has a block
    // outside the grid and the stored copy lacks it because `Save` dropped it, the two are still
    // equal.
    const auto asWritten = [](BoardConfig board) {  // writing rounds the positions of decors
        Clean(board);
        return BoardConfig::Parse(board.ToText());
    };
    co_return HaveEqualContent(asWritten(std::move(stored)), asWritten(std::move(opened)));
}

// ---- Groups of boards ----------------------------------------------------------------------------------------------

Task<> BoardStorage::CreateGroup(std::string groupId) {
    co_await _server->CreateGroup(std::move(groupId));
    co_await Refresh();
}

Task<> BoardStorage::Delete(std::string groupId, std::string levelId) {
    return Remove(std::move(groupId), {std::move(levelId)});
}

Task<> BoardStorage::RemoveFrames(std::string fromGroup) {
    // The ids are read first, because the next statement moves `fromGroup` away.
    std::vector<std::string> ids = _loader->GetLevelsIds(fromGroup);
    return Remove(std::move(fromGroup), std::move(ids));
}

Task<> BoardStorage::Remove(std::string groupId, std::vector<std::string> levelsIds) {
    return ForEach(std::move(levelsIds),
                   [this, groupId](std::string levelId) { return _saver->DeleteLevel(groupId, std::move(levelId)); });
}

Task<> BoardStorage::CopyFrames(std::string fromGroup, std::string toGroup) {
    std::vector<std::string> ids = _loader->GetLevelsIds(fromGroup);
    return ForEach(std::move(ids), [this, fromGroup, toGroup](std::string levelId) {
        return Copy(fromGroup, toGroup, std::move(levelId));
    });
}

/// Copies a board, unless the other group already has one of this name.
Task<bool> BoardStorage::Copy(std::string fromGroup, std::string toGroup, std::string levelId) {
    // `ForEach` ignores the result, so a skipped board is not a failure.
    if (Has(toGroup, levelId)) co_return false;
    BoardConfig copy = *co_await _loader->LoadLevel(fromGroup, levelId);
    copy.GroupID = toGroup;
    copy.LevelID = levelId;
    co_return co_await _saver->SaveLevel(toGroup, levelId, std::move(copy));
}

// Runs the action on one board at a time and keeps the first error. If "a" and "b" of "a", "b",
// "c" fail, "c" is still processed, the list is refreshed, and the error of "a" is thrown.
// Cancelling ends the loop at once, without a refresh.
Task<> BoardStorage::ForEach(std::vector<std::string> levelsIds, Action action) {
    std::exception_ptr failure;
    for (const std::string& levelId : levelsIds) {
        try {
            co_await action(levelId);
        } catch (const Canceled&) { throw; } catch (...) {
            failure = failure ? failure : std::current_exception();
        }
    }
    co_await Refresh();
    if (failure) std::rethrow_exception(failure);
}

}  // namespace Game
