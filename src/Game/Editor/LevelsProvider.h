#pragma once

#include <filesystem>
#include <map>

#include "Game/Editor/LevelServer.h"
#include "Game/Levels/Levels.h"

namespace Game {

/// The built-in boards, as the group "Asset". They are not copied: changes by a designer also apply to the levels of
/// the game until it is closed.
class AssetsLevelLoader final : public Object, public ILevelsLoader {
    DESCRIBED(AssetsLevelLoader)
public:
    static constexpr const char* GROUP_ID = "Asset";

    std::vector<std::string> GroupsIds() const override { return {GROUP_ID}; }
    std::vector<std::string> GetLevelsIds(const std::string& groupId) const override;
    Task<SharedBoard> LoadLevel(std::string groupId, std::string levelId) override;
    Task<> Refresh() override { return Done(); }

private:
    LevelsConfig* _config = nullptr;
    std::map<std::string, std::shared_ptr<BoardConfigAsset>> _boards;  // loaded boards, as they may have been changed
};

/// Saves boards as files, with a folder for each group. It does not delete files. The editor uses a server instead.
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

/// All boards that a designer can open: first those of the level server, then the built-in ones, which need no server.
/// Boards can be saved on the server only.
class LevelsProvider final : public Object, public ILevelsLoader, public ILevelsSaver {
    DESCRIBED(LevelsProvider)
public:
    std::vector<std::string> GroupsIds() const override;
    std::vector<std::string> GetLevelsIds(const std::string& groupId) const override;
    Task<> Refresh() override { return _server->Refresh(); }

    /// Loads a board and sets its group and name to the given ones, whatever its file says. Throws if there is no such
    /// board.
    Task<SharedBoard> LoadLevel(std::string groupId, std::string levelId) override;

    /// Both return true or throw.
    Task<bool> SaveLevel(std::string groupId, std::string levelId, BoardConfig level) override;
    Task<bool> DeleteLevel(std::string groupId, std::string levelId) override;
    bool ContainsGroup(const std::string& groupId) const override { return _server->ContainsGroup(groupId); }

private:
    LevelServer* _server = nullptr;
    AssetsLevelLoader* _assets = nullptr;
};

}  // namespace Game
