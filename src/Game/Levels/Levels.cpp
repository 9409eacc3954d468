#include "Game/Levels/Levels.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Extensions/TextExtensions.h"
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
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LevelsManager::_config, &LevelsManager::_profile, &LevelsManager::_dispatcher>();
    is.Injected<&LevelsManager::_starter>(Optional);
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

int LevelsConfig::HighestNumber() const {
    if (Levels.empty()) throw std::runtime_error("There are no levels");
    return std::ranges::max(Levels, {}, &LevelEntry::Number).Number;
}

/// Levels above the highest number come from the loop, which repeats.
const LevelEntry& LevelsConfig::Find(int level) const {
    const int highest = HighestNumber();
    if (level > highest) {
        if (!Loop.empty()) return Loop[static_cast<size_t>(level - highest - 1) % Loop.size()];
        Log::Error("[LevelsManager] There are no levels to repeat, so the last level is played again");
        level = highest;
    }
    const auto found = std::ranges::find(Levels, level, &LevelEntry::Number);
    if (found == Levels.end()) throw std::runtime_error(fmt::format("There is no level {}", level));
    return *found;
}

int LevelsConfig::LoopFromLevelNumber(int level) const {
    const auto count = static_cast<int>(Levels.size());
    return level > count && count > 0 ? level / count : 0;
}

LevelConfig LevelsManager::GetLevelConfig(int level) const {
    const LevelEntry& entry = _config->Find(level);
    LevelConfig config{level, entry.Type, {}};
    for (const std::string& board : entry.Boards) {
        config.Boards.push_back(Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + board)->board);
    }
    return config;
}

std::vector<LevelConfig> LevelsManager::GetLevelsConfigs(int startIndex, int amount) const {
    std::vector<LevelConfig> levels;
    for (int i = 0; i < amount; ++i) levels.push_back(GetLevelConfig(startIndex + i));
    return levels;
}

void LevelsManager::LevelCompleted() {
    _dispatcher->Dispatch(LevelsManagerEvent(CurrentLevel()));
    SetCurrentLevel(CurrentLevel() + 1);
}

// ---- For testers ---------------------------------------------------------------------------------------------------

std::vector<CheatList> LevelsManager::Cheats() {
    const auto current = CheatNumber(
        "Current Level", [this] { return CurrentLevel(); }, {1, 10},
        [this](int level) {
            SetCurrentLevel(std::max(level, 0));
            return std::max(level, 0);
        });
    current->Action = CheatAction::Hide;
    const auto print = [this] {
        for (const LevelConfig& level : GetLevelsConfigs(_config->HighestNumber(), 100)) {
            Log::Info("[LevelsManager] {} -- {}", level.Index, level.Dump());
        }
    };
    return {{"LVLS", {current, CheatButton("Print hi-end levels", print, CheatAction::Hide), MakePlayCheat()}}};
}

/// Returns a cheat that plays the current level with chosen seeds.
std::shared_ptr<CheatItem> LevelsManager::MakePlayCheat() const {
    const auto level = std::make_shared<LevelConfig>(GetCurrentLevelConfig());
    CheatItems items;
    for (BoardConfig& board : level->Boards) {
        std::vector<std::string> seeds;
        for (const SeedData& seed : board.Seeds) seeds.push_back(std::to_string(seed.Seed));
        const std::string first = seeds.empty() ? "-1" : seeds.front();
        if (!seeds.empty()) board.Seeds.resize(1);
        items.push_back(CheatChoice("Frame: " + board.LevelID.value_or(""), first, std::move(seeds),
                                    [level, &board](const std::string& seed) {
                                        board.Seeds = {{GetInt(seed), 0}};
                                        return seed;
                                    }));
    }
    const auto play = [this, level] {
        if (_starter) _starter->Play(*level);
    };
    items.push_back(CheatButton("Play", play, CheatAction::Hide));
    return CheatColumn(fmt::format("Load Level {}", level->Index), std::move(items));
}

}  // namespace Game
