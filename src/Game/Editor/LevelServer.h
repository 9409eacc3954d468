#pragma once

#include "Core/Services/Web/Request.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Game/Editor/LevelStore.h"

namespace Game {

struct LevelMetadata {
    DESCRIBED_STRUCT(LevelMetadata)
    std::string LevelID;
    int CurrentVersion = 0;  ///< only shown; conflicts are found by comparing the boards
    int PublishVersion = 0;  ///< the version that players have

    bool Published() const { return CurrentVersion == PublishVersion; }
    std::string BuildMeta() const;  ///< "4", or "*4" if version 4 is not published yet
};

struct GroupMetadata {
    DESCRIBED_STRUCT(GroupMetadata)
    std::string GroupID;
    std::vector<LevelMetadata> Levels;

    std::string BuildMeta() const;  ///< "[3/5]" if 3 of its 5 levels are published
};

/// The groups and levels on the server.
struct Metadata {
    DESCRIBED_STRUCT(Metadata)
    std::vector<GroupMetadata> Data;

    const GroupMetadata* GetGroup(const std::string& groupId) const;
    const LevelMetadata* GetLevel(const std::string& groupId, const std::string& levelId) const;
    void Sort();  ///< by name, with level_2 before level_10
};

/// The server on which designers store their boards. When a request fails, an exception with the server's error message
/// is thrown.
class LevelServer final : public Object, public ILevelsLoader, public ILevelsSaver {
    DESCRIBED(LevelServer)
public:
    std::vector<std::string> GroupsIds() const override;
    std::vector<std::string> GetLevelsIds(const std::string& groupId) const override;
    bool ContainsGroup(const std::string& groupId) const override { return _metadata.GetGroup(groupId); }
    Task<> Refresh() override;

    Task<SharedBoard> LoadLevel(std::string groupId, std::string levelId) override;
    Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) override;
    Task<bool> DeleteLevel(std::string groupId, std::string levelId) override;
    Task<> CreateGroup(std::string groupId);

private:
    Request To(const std::string& path) const;
    Task<std::string> Send(Request request, std::string action, std::string startMessage = {});

    ServerConfig* _servers = nullptr;
    Metadata _metadata;
};

}  // namespace Game
