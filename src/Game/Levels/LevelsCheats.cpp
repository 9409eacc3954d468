/*
 * Offers cheats to change the current level, to log the levels around the end of the list, and to
 * play the current level with chosen seeds. Playing works on a private copy of the level's
 * configuration, which the seed choices edit before the button passes it to `ILevelStarter`.
 */
#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/TextExtensions.h"
#include "Game/Levels/Levels.h"

namespace Game {

class LevelsCheats final : public Object, public ICheatProvider {
    DESCRIBED(LevelsCheats)
    std::vector<CheatList> Cheats() override;
    std::shared_ptr<CheatItem> MakePlayCheat() const;

    LevelsManager* _levels = nullptr;
    LevelsConfig* _config = nullptr;
    ILevelStarter* _starter = nullptr;
};
DESCRIBE(LevelsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LevelsCheats::_levels, &LevelsCheats::_config, &LevelsCheats::_starter>();
}

std::vector<CheatList> LevelsCheats::Cheats() {
    const auto current = CheatNumber(
        "Current Level", [this] { return _levels->CurrentLevel(); }, {1, 10},
        [this](int level) { _levels->SetCurrentLevel(std::max(level, 0)); });
    current->Action = CheatAction::Hide;
    const auto print = [this] {
        // Begins at the last listed level, so the other 99 come from the loop.
        for (const LevelConfig& level : _levels->GetLevelsConfigs(_config->MaxNumber(), 100)) {
            Log::Info("[LevelsManager] {} -- {}", level.Index, level.Dump());
        }
    };
    return {{"LVLS", {current, CheatButton("Print hi-end levels", print, CheatAction::Hide), MakePlayCheat()}}};
}

/// Returns a cheat that plays the current level with chosen seeds.
std::shared_ptr<CheatItem> LevelsCheats::MakePlayCheat() const {
    // Shared by the callbacks below, which keep it alive after this method returns. They also hold
    // references to its boards, so the list of boards must not grow or shrink.
    const auto level = std::make_shared<LevelConfig>(_levels->GetCurrentLevelConfig());
    CheatItems items;
    for (BoardConfig& board : level->Boards) {
        std::vector<std::string> seeds;
        for (const SeedData& seed : board.Seeds) seeds.push_back(std::to_string(seed.Seed));
        const std::string first = seeds.empty() ? "-1" : seeds.front();
        // Leaves only the seed shown as the initial choice, so pressing Play without choosing uses
        // that one.
        if (!seeds.empty()) board.Seeds.resize(1);
        items.push_back(CheatChoice("Frame: " + board.LevelID.value_or(""), first, std::move(seeds),
                                    [level, &board](const std::string& seed) {
                                        board.Seeds = {{GetInt(seed), 0}};
                                        return seed;
                                    }));
    }
    items.push_back(CheatButton("Play", [this, level] { _starter->Play(*level); }, CheatAction::Hide));
    return CheatColumn(fmt::format("Load Level {}", level->Index), std::move(items));
}

}  // namespace Game
