/*
 * Maps a level number to its entry, loads the boards that the entry names, and moves the player on
 * after a win. `LevelsConfig` does the lookup, including the loop after the last level, and
 * `LevelsManager` builds a playable `LevelConfig` from the result. The player's progress is kept
 * in the profile.
 */
#include "Game/Levels/Levels.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Game {

DESCRIBE(LevelEntry) {
    is.Stored<&LevelEntry::Number>("number");
    is.Stored<&LevelEntry::Type>("type");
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
    is.Marked(Service{});
    is.Injected<&LevelsManager::_config, &LevelsManager::_profile, &LevelsManager::_dispatcher>();
}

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

// ---- Finding levels ------------------------------------------------------------------------------------------------

int LevelsConfig::MaxNumber() const {
    if (Levels.empty()) throw std::runtime_error("There are no levels");
    // Compares the numbers themselves, so the list need not be sorted.
    return std::ranges::max(Levels, {}, &LevelEntry::Number).Number;
}

/// Levels after the last number come from the loop, which repeats.
const LevelEntry& LevelsConfig::Find(int level) const {
    const int last = MaxNumber();
    if (level > last) {
        // With a last level of 100 and a loop of 5 entries, level 101 takes loop entry 0, level
        // 105 entry 4, and level 106 entry 0 again.
        if (!Loop.empty()) return Loop[static_cast<size_t>(level - last - 1) % Loop.size()];
        Log::Error("[LevelsManager] There are no levels to repeat, so the last level is played again");
        level = last;
    }
    const auto found = std::ranges::find(Levels, level, &LevelEntry::Number);
    if (found == Levels.end()) throw std::runtime_error(fmt::format("There is no level {}", level));
    return *found;
}

int LevelsConfig::LoopFromLevelNumber(int level) const {
    const auto count = static_cast<int>(Levels.size());
    // With 100 levels, level 100 gives 0, levels 101 to 199 give 1, and level 200 gives 2.
    return level > count && count > 0 ? level / count : 0;
}

LevelConfig LevelsManager::GetLevelConfig(int level) const {
    const LevelEntry& entry = _config->Find(level);
    // Keeps the requested number and not the entry's own, so a repeated level still shows how far
    // the player has come.
    LevelConfig config{level, entry.Type, {}};
    for (const std::string& board : entry.Boards) {
        config.Boards.push_back(Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + board)->Board);
    }
    return config;
}

std::vector<LevelConfig> LevelsManager::GetLevelsConfigs(int startIndex, int amount) const {
    std::vector<LevelConfig> levels;
    for (int i = 0; i < amount; ++i) levels.push_back(GetLevelConfig(startIndex + i));
    return levels;
}

void LevelsManager::LevelCompleted() {
    // Raised before the number changes, so listeners that ask for the current level still get the
    // one just won. In a new profile the stored 0 reads as 1, so the first win leads to level 2.
    _dispatcher->Dispatch(LevelsManagerEvent(CurrentLevel()));
    SetCurrentLevel(CurrentLevel() + 1);
}

}  // namespace Game
