/*
 * Saves, copies and deletes stored frames through the injected loader, saver and server. `Save`
 * asks before it replaces a frame, writes a cleaned copy, and renames the open frame last.
 * Deleting and copying go through `ForEach`, which handles one frame after the other and then
 * refreshes the list. Listeners learn of a new list from `LevelMetadataEvent`, dispatched by
 * `Refresh` and at the end of `Save`.
 */
#include "Game/Editor/FrameStorage.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Extensions/TextExtensions.h"
#include "Engine/Basics/Strings.h"
#include "Game/Editor/FrameEdits.h"

namespace Game {

DESCRIBE(FrameStorage) {
    is.Injected<&FrameStorage::_loader, &FrameStorage::_saver, &FrameStorage::_server, &FrameStorage::_dispatcher>();
}

Task<> FrameStorage::Refresh() {
    // If this throws, no event follows, and listeners keep what they show.
    co_await _loader->Refresh();
    _dispatcher->Dispatch(LevelMetadataEvent());
}

bool FrameStorage::Has(const std::string& groupId, const std::string& levelId) const {
    const std::vector<std::string> ids = _loader->GetLevelsIds(groupId);
    return std::ranges::find(ids, levelId) != ids.end();
}

// ---- One frame -----------------------------------------------------------------------------------------------------

namespace {

/// Removes blocks and mechanics outside the grid, and cells that are listed twice.
void Clean(BoardConfig& frame) {
    const auto isOutside = [&frame](const auto& one) { return !Contains(frame, one.Position); };
    std::erase_if(frame.Blocks, isOutside);
    std::erase_if(frame.Mechanics, isOutside);
    // The first of equal cells keeps its place, because the order of `Layout` counts when boards
    // are compared: A, B, A becomes A, B.
    std::vector<GridPoint> cells;
    for (const GridPoint cell : frame.Layout) {
        if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
    }
    frame.Layout = std::move(cells);
}

void Rename(BoardConfig& frame, const std::string& groupId, const std::string& levelId, const std::string& version) {
    frame.GroupID = groupId;
    frame.LevelID = levelId;
    // A text that is not a number leaves the version as it was.
    if (const auto number = ToNumber<int>(version)) frame.Version = *number;
}

}  // namespace

Task<bool> FrameStorage::Save(Frame frame, std::string groupId, std::string levelId, Question mayReplace,
                              std::string version, std::optional<BoardConfig> opened) {
    if (IsBlank(levelId)) throw std::invalid_argument("[LevelEditor] empty levelID");
    // The checks of the group and the name below need the current list.
    co_await Refresh();
    if (!_saver->ContainsGroup(groupId))
        throw std::runtime_error(fmt::format("levels can't be saved in the group \"{}\"", groupId));
    // Decides which question can come up. Saving "5" as "6" asks if "6" exists; saving "5" as "5"
    // asks only if `opened` is given and the stored frame no longer matches it.
    const bool isItself = frame->GroupID == groupId && frame->LevelID == levelId;
    if (!isItself && Has(groupId, levelId)) {
        const std::string question =
            fmt::format("Frame \"{}\" in \"{}\" already exist. \n Overwrite?", levelId, groupId);
        // After a no, nothing has been written and the open frame keeps its name.
        if (!co_await mayReplace(question)) co_return false;
    }
    if (isItself && opened && Has(groupId, levelId) && !co_await IsUnchanged(std::move(*opened), groupId, levelId)) {
        const std::string question =
            fmt::format("Somebody else has changed \"{}\" in \"{}\". \n Overwrite?", levelId, groupId);
        if (!co_await mayReplace(question)) co_return false;
    }
    BoardConfig saved = *frame;  // the open frame stays as it is, so that undo still works
    Clean(saved);
    Rename(saved, groupId, levelId, version);
    co_await _saver->SaveLevel(groupId, levelId, std::move(saved));
    // Comes after the write, so that the open frame keeps its old name if `SaveLevel` throws.
    Rename(*frame, groupId, levelId, version);
    _dispatcher->Dispatch(LevelMetadataEvent());
    co_return true;
}

/// Whether the stored frame is still the one that was opened. Returns true if it cannot be loaded, so that it may be
/// replaced.
Task<bool> FrameStorage::IsUnchanged(BoardConfig opened, std::string groupId, std::string levelId) {
    BoardConfig kept;
    // Cancelling is passed on, as it must not be mistaken for a frame that cannot be loaded, which
    // counts as unchanged.
    try {
        kept = *co_await _loader->LoadLevel(std::move(groupId), std::move(levelId));
    } catch (const Canceled&) { throw; } catch (...) {
        co_return true;
    }
    // Both boards go through the same cleaning, writing and parsing. Otherwise a rounded position
    // or a doubled cell in just one of them would look like somebody else's change.
    const auto asWritten = [](BoardConfig frame) {  // writing rounds the positions of decors
        Clean(frame);
        return BoardConfig::Parse(frame.ToText());
    };
    co_return HaveEqualContent(asWritten(std::move(kept)), asWritten(std::move(opened)));
}

// ---- Groups of frames ----------------------------------------------------------------------------------------------

Task<> FrameStorage::CreateGroup(std::string groupId) {
    co_await _server->CreateGroup(std::move(groupId));
    co_await Refresh();
}

Task<> FrameStorage::Delete(std::string groupId, std::string levelId) {
    // A list of one, so that a single deletion also ends with a refresh and passes on its failure.
    return Remove(std::move(groupId), {std::move(levelId)});
}

Task<> FrameStorage::RemoveFrames(std::string fromGroup) {
    // Read in a statement of its own, before `fromGroup` is moved from.
    std::vector<std::string> ids = _loader->GetLevelsIds(fromGroup);
    return Remove(std::move(fromGroup), std::move(ids));
}

Task<> FrameStorage::Remove(std::string groupId, std::vector<std::string> levelsIds) {
    // The lambda owns a copy of the group's name, since the task can still be running after this
    // function has returned.
    return ForEach(std::move(levelsIds),
                   [this, groupId](std::string levelId) { return _saver->DeleteLevel(groupId, std::move(levelId)); });
}

Task<> FrameStorage::CopyFrames(std::string fromGroup, std::string toGroup) {
    std::vector<std::string> ids = _loader->GetLevelsIds(fromGroup);
    return ForEach(std::move(ids), [this, fromGroup, toGroup](std::string levelId) {
        return Copy(fromGroup, toGroup, std::move(levelId));
    });
}

/// Copies a frame, unless the other group already has one of this name.
Task<bool> FrameStorage::Copy(std::string fromGroup, std::string toGroup, std::string levelId) {
    // When a group is copied onto itself, each name is found here and nothing is written.
    if (Has(toGroup, levelId)) co_return false;
    // A separate copy, so that the new group's name doesn't get into the board that the loader
    // returned.
    BoardConfig copy = *co_await _loader->LoadLevel(fromGroup, levelId);
    copy.GroupID = toGroup;
    copy.LevelID = levelId;
    co_return co_await _saver->SaveLevel(toGroup, levelId, std::move(copy));
}

// Both parameters are taken by value, so they live in the coroutine until its last step.
Task<> FrameStorage::ForEach(std::vector<std::string> levelsIds, Action action) {
    std::exception_ptr failure;
    for (const std::string& levelId : levelsIds) {
        // Only the first failure is kept. If the first and third of three frames fail, the second
        // is still handled, the list is refreshed, and the caller gets the first exception.
        // Cancelling ends the loop at once, without a refresh.
        try {
            co_await action(levelId);
        } catch (const Canceled&) { throw; } catch (...) {
            failure = failure ? failure : std::current_exception();
        }
    }
    // Needed after a failure too, since other frames may already have been changed.
    co_await Refresh();
    if (failure) std::rethrow_exception(failure);
}

}  // namespace Game
