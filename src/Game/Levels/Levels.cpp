#include "Game/Levels/Levels.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Startup/ProjectInstaller.h"

namespace Engine {
template<>
inline constexpr auto NamesOf<Game::LevelType> = Names<Game::LevelType>({{Game::LevelType::Normal, "Normal"}, {Game::LevelType::Hard, "Hard"}});
}

namespace Game {

DESCRIBE(LevelEntry) {
    is.Stored<&LevelEntry::Number>("number");
    is.Stored<&LevelEntry::Type, NamedForm<LevelType>>("type");
    is.Stored<&LevelEntry::Boards>("boards");
}
DESCRIBE(LevelsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"levels/levels"});
    is.Stored<&LevelsConfig::Levels>("levels");
    is.Stored<&LevelsConfig::Loop>("loop");
}
DESCRIBE(LevelsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LevelsRecord::_currentLevel>("CurrentLevel");
}
DESCRIBE(LevelsManager) {
    is.Injected<&LevelsManager::_config>();
    is.Injected<&LevelsManager::_profile>();
    is.Injected<&LevelsManager::_dispatcher>();
}

class LevelsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(LevelsInstaller)
    void InstallBindings(Container& container) override { container.Bind<LevelsManager>(); }
};
DESCRIBE(LevelsInstaller) { is.A<IProjectInstaller>(); }

int LevelConfig::BlocksCount() const {
    int count = 0;
    for (const BoardConfig& board : Boards) count += board.BlocksCount();
    return count;
}

std::string LevelConfig::Dump() const {
    std::string text = fmt::format("Level {}: ", Index);
    for (const BoardConfig& board : Boards) text += board.LevelID.value_or("") + " ";
    return text;
}

void LevelsManager::LevelCompleted() {
    _dispatcher->Dispatch(LevelsManagerEvent(CurrentLevel()));
    SetCurrentLevel(CurrentLevel() + 1);
}

/// After the highest level the loop begins, and begins again.
const LevelEntry& LevelsManager::Find(int level) const {
    if (_config->Levels.empty()) throw std::runtime_error("There are no levels");
    const LevelEntry& last = *std::ranges::max_element(_config->Levels, {}, &LevelEntry::Number);
    if (level > last.Number) {
        if (!_config->Loop.empty()) return _config->Loop[static_cast<size_t>(level - last.Number - 1) % _config->Loop.size()];
        Log::Error("[LevelsManager] No levels are left to repeat, so the last one is played again");
        return last;
    }
    const auto found = std::ranges::find(_config->Levels, level, &LevelEntry::Number);
    if (found == _config->Levels.end()) throw std::runtime_error(fmt::format("There is no level {}", level));
    return *found;
}

LevelConfig LevelsManager::GetLevelConfig(int level) const {
    const LevelEntry& entry = Find(level);
    LevelConfig config{level, entry.Type, {}};
    for (const std::string& board : entry.Boards) config.Boards.push_back(Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + board)->board);
    return config;
}

}  // namespace Game
