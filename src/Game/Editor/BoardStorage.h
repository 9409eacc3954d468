#pragma once

#include <functional>
#include <optional>

#include "Game/Editor/LevelServer.h"

namespace Game {

/// Stores the boards of the editor. Tasks that fail throw an error message for the designer. `LevelMetadataEvent` is
/// raised whenever the list of boards has been refreshed.
class BoardStorage final : public Object {
    DESCRIBED(BoardStorage)
public:
    /// Asks the designer a question. The result is true for yes.
    using Question = std::function<Task<bool>(std::string text)>;

    Task<> Refresh();

    /// Saves the board, and then gives it its new name and version. `opened` is the board as it was last loaded or
    /// saved. Asks the designer before it replaces another board of that name, or changes that somebody else has saved
    /// since `opened`; if two designers save at the same moment, the later one is not asked. Returns false if the
    /// designer refuses.
    Task<bool> Save(SharedBoard board, std::string groupId, std::string levelId, Question mayReplace,
                    std::string version = "1", std::optional<BoardConfig> opened = {});

    Task<> Delete(std::string groupId, std::string levelId);
    Task<> CreateGroup(std::string groupId);

    /// Both process all boards even if some fail, and then throw the first error.
    Task<> RemoveFrames(std::string fromGroup);
    Task<> CopyFrames(std::string fromGroup, std::string toGroup);  ///< skips boards whose name exists there

private:
    using Action = std::function<Task<bool>(std::string levelId)>;

    bool Has(const std::string& groupId, const std::string& levelId) const;
    Task<bool> IsUnchanged(BoardConfig opened, std::string groupId, std::string levelId);
    Task<> Remove(std::string groupId, std::vector<std::string> levelsIds);
    Task<bool> Copy(std::string fromGroup, std::string toGroup, std::string levelId);
    Task<> ForEach(std::vector<std::string> levelsIds, Action action);

    ILevelsLoader* _loader = nullptr;
    ILevelsSaver* _saver = nullptr;
    LevelServer* _server = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

}  // namespace Game
