#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Basics/Event.h"
#include "Engine/Basics/Task.h"
#include "Game/Board/BoardConfig.h"

namespace Game {

/// A board that designers work on. Who holds the same pointer sees the same changes.
using Frame = std::shared_ptr<BoardConfig>;

/// Where boards come from: groups of them, each with a name. What it lists is as old as its last refresh.
class ILevelsLoader {
public:
    virtual ~ILevelsLoader() = default;
    virtual std::vector<std::string> GroupsIds() const = 0;
    virtual std::vector<std::string> GetLevelsIds(const std::string& groupId) const = 0;
    virtual Task<Frame> LoadLevel(std::string groupId,
                                  std::string levelId) = 0;  ///< null when it has none of this name
    virtual Task<> Refresh() = 0;
};

/// Where boards go. Each answers whether it was the right place; what goes wrong there is thrown.
class ILevelsSaver {
public:
    virtual ~ILevelsSaver() = default;
    virtual Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) = 0;
    virtual Task<bool> DeleteLevel(std::string groupId, std::string levelId) = 0;
    virtual bool ContainsGroup(const std::string& groupId) const = 0;
};

/// What the loaders list is new.
class LevelMetadataEvent final : public Event {
public:
    static constexpr std::string_view UPDATED = "LevelMetadataEvent.UPDATED";
    LevelMetadataEvent() : Event(UPDATED) {}
};

}  // namespace Game
