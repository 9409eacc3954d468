#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Basics/Event.h"
#include "Engine/Basics/Task.h"
#include "Game/Board/BoardConfig.h"

namespace Game {

/// A board that designers edit. It is shared: every holder of the pointer sees the changes.
using SharedBoard = std::shared_ptr<BoardConfig>;

/// A source of boards, which are sorted into groups. Its lists are updated only by `Refresh`.
class ILevelsLoader {
public:
    virtual ~ILevelsLoader() = default;
    virtual std::vector<std::string> GroupsIds() const = 0;
    virtual std::vector<std::string> GetLevelsIds(const std::string& groupId) const = 0;
    virtual Task<SharedBoard> LoadLevel(std::string groupId,
                                        std::string levelId) = 0;  ///< null if there is no such board
    virtual Task<> Refresh() = 0;
};

/// A store for boards. Saving and deleting return false if the store is not responsible for the board, and throw if the
/// operation fails.
class ILevelsSaver {
public:
    virtual ~ILevelsSaver() = default;
    virtual Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) = 0;
    virtual Task<bool> DeleteLevel(std::string groupId, std::string levelId) = 0;
    virtual bool ContainsGroup(const std::string& groupId) const = 0;
};

/// Raised after the lists of the loaders have been refreshed.
class LevelMetadataEvent final : public Event {
public:
    static constexpr std::string_view UPDATED = "LevelMetadataEvent.UPDATED";
    LevelMetadataEvent() : Event(UPDATED) {}
};

}  // namespace Game
