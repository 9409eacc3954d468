#pragma once

#include <filesystem>
#include <map>

#include "Game/Editor/LevelServer.h"
#include "Game/Levels/Levels.h"

namespace Game {

/// The game's own boards, as the group "Asset". Each is the very board that the game plays: what a designer changes
/// stays changed until the game ends.
class AssetsLevelLoader final : public Object, public ILevelsLoader {
    DESCRIBED(AssetsLevelLoader)
public:
    static constexpr const char* GROUP_ID = "Asset";

    std::vector<std::string> GroupsIds() const override { return {GROUP_ID}; }
    std::vector<std::string> GetLevelsIds(const std::string& groupId) const override;
    Task<Frame> LoadLevel(std::string groupId, std::string levelId) override;
    Task<> Refresh() override { return Done(); }

private:
    LevelsConfig* _config = nullptr;
    std::map<std::string, std::shared_ptr<BoardConfigAsset>> _boards;  // those that may have been changed
};

/// Writes boards as files, a folder for each group. Who wants to be rid of one deletes it by hand.
class AssetsLevelSaver final : public ILevelsSaver {
public:
    static constexpr const char* PATH = "Assets/GameAssets/Core/Levels";
    explicit AssetsLevelSaver(std::filesystem::path folder = PATH) : _folder(std::move(folder)) {}

    Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) override;
    Task<bool> DeleteLevel(std::string, std::string) override { return Done(false); }
    bool ContainsGroup(const std::string& groupId) const override { return groupId == AssetsLevelLoader::GROUP_ID; }

private:
    std::filesystem::path _folder;
};

/// All boards that a designer can open: those of the level server, then the game's own, which need no server. Only the
/// server takes boards.
class LevelsProvider final : public Object, public ILevelsLoader, public ILevelsSaver {
    DESCRIBED(LevelsProvider)
public:
    std::vector<std::string> GroupsIds() const override;
    std::vector<std::string> GetLevelsIds(const std::string& groupId) const override;
    Task<> Refresh() override { return _server->Refresh(); }

    /// A frame bears the name under which it was loaded, whatever its text says. Throws when there is none.
    Task<Frame> LoadLevel(std::string groupId, std::string levelId) override;

    /// Both end with true or throw.
    Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) override;
    Task<bool> DeleteLevel(std::string groupId, std::string levelId) override;
    bool ContainsGroup(const std::string& groupId) const override { return _server->ContainsGroup(groupId); }

private:
    LevelServer* _server = nullptr;
    AssetsLevelLoader* _assets = nullptr;
};

}  // namespace Game
