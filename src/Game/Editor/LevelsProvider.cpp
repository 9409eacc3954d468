/*
 * Offers the boards of the level server and those built into the game as one source. Lists are
 * joined with the server's entries first, whereas loading asks the built-in boards first and turns
 * to the server if they don't have the board. Saving and deleting go to the server alone, and its
 * refusal becomes an exception. The installer binds all this for admins only.
 */
#include "Game/Editor/LevelsProvider.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Device/Files.h"
#include "Game/Editor/BoardStorage.h"

namespace Game {

DESCRIBE(AssetsLevelLoader) {
    is.A<ILevelsLoader>();
    is.Injected<&AssetsLevelLoader::_config>();
}
DESCRIBE(LevelsProvider) {
    is.A<ILevelsLoader>();
    is.A<ILevelsSaver>();
    is.Injected<&LevelsProvider::_server, &LevelsProvider::_assets>();
}

class LevelsProviderInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(LevelsProviderInstaller)
    void InstallBindings(Container& container) override {
        if (!Current<Constants>().Admin) return;
        // The two sources are bound as their own types, which is how `LevelsProvider` asks for
        // them.
        container.Bind<LevelServer>().As<LevelServer>();
        container.Bind<AssetsLevelLoader>().As<AssetsLevelLoader>();
        container.Bind<LevelsProvider>();
        container.Bind<BoardStorage>();
    }
};
DESCRIBE(LevelsProviderInstaller) { is.A<IProjectInstaller>(); }

// ---- Built-in boards -----------------------------------------------------------------------------------------------

std::vector<std::string> AssetsLevelLoader::GetLevelsIds(const std::string& groupId) const {
    std::vector<std::string> ids;
    // For any other group the list is empty, which also makes `LoadLevel` return null for it.
    if (groupId != GROUP_ID) return ids;
    for (const LevelEntry& level : _config->Levels) ids.insert(ids.end(), level.Boards.begin(), level.Boards.end());
    return ids;
}

Task<SharedBoard> AssetsLevelLoader::LoadLevel(std::string groupId, std::string levelId) {
    const std::vector<std::string> ids = GetLevelsIds(groupId);
    if (!Contains(ids, levelId)) co_return nullptr;
    // The entry is a reference into the map, so the assignment below fills the cache. Later calls
    // return the same board, including any changes made to it.
    std::shared_ptr<BoardConfigAsset>& asset = _boards[levelId];
    if (!asset) asset = Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + levelId);
    // This pointer refers to the `Board` member but shares ownership of the whole asset, which
    // therefore lives as long as any holder of the board.
    co_return SharedBoard(asset, &asset->Board);
}

Task<bool> AssetsLevelSaver::SaveLevel(std::string groupId, std::string levelId, BoardConfig level) {
    // Both names become parts of a path, so separators, "." and ".." are rejected before any
    // folder is created. Group "A" and level "level_4" give "A/level_4.level" inside `_folder`.
    for (const std::string& id : {groupId, levelId}) {
        if (id.empty() || id == "." || id == ".." || id.find_first_of("/\\") != std::string::npos)
            throw std::invalid_argument(fmt::format("\"{}\" can't be the name of a file", id));
    }
    const std::filesystem::path file = _folder / groupId / (levelId + ".level");
    std::filesystem::create_directories(file.parent_path());
    WriteFileSafely(file, Persistence::WithByteOrderMark(level.ToText(true)));
    co_return true;
}

// ---- All boards ----------------------------------------------------------------------------------------------------

std::vector<std::string> LevelsProvider::GroupsIds() const {
    std::vector<std::string> ids = _server->GroupsIds();
    std::ranges::move(_assets->GroupsIds(), std::back_inserter(ids));
    return ids;
}

std::vector<std::string> LevelsProvider::GetLevelsIds(const std::string& groupId) const {
    std::vector<std::string> ids = _server->GetLevelsIds(groupId);
    std::ranges::move(_assets->GetLevelsIds(groupId), std::back_inserter(ids));
    return ids;
}

Task<SharedBoard> LevelsProvider::LoadLevel(std::string groupId, std::string levelId) {
    // Gives null without a request for a group that isn't built in, and needs no server for a
    // board that is.
    SharedBoard board = co_await _assets->LoadLevel(groupId, levelId);
    if (!board) board = co_await _server->LoadLevel(groupId, levelId);
    const bool isBuiltIn = groupId == AssetsLevelLoader::GROUP_ID;
    if (!board)
        throw std::runtime_error(isBuiltIn ? "[AssetsLevelLoader] Level not found" : "[LevelsProvider]Level not found");
    // For a built-in board, this writes to the cached object that all its holders share.
    board->GroupID = groupId;
    board->LevelID = levelId;
    co_return board;
}

Task<bool> LevelsProvider::SaveLevel(std::string groupId, std::string levelId, BoardConfig level) {
    // False means that the server doesn't have the group. Failed requests throw by themselves,
    // with the server's message.
    if (!co_await _server->SaveLevel(groupId, levelId, std::move(level)))
        throw std::runtime_error("[LevelsProvider] Save Level failed");
    co_return true;
}

Task<bool> LevelsProvider::DeleteLevel(std::string groupId, std::string levelId) {
    if (!co_await _server->DeleteLevel(groupId, levelId))
        throw std::runtime_error("[LevelsProvider] Delete Level failed");
    co_return true;
}

}  // namespace Game
