#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Player/Items/Pack.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Basics/Names.h"
#include "Game/Board/BoardConfig.h"

namespace Game {

enum class LevelType { Normal, Hard };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::LevelType> =
    Engine::Names<Game::LevelType>({{Game::LevelType::Normal, "Normal"}, {Game::LevelType::Hard, "Hard"}});

namespace Game {

/// One to three boards, played one after another.
struct LevelConfig {
    static constexpr size_t MostBoards = 3;

    int Index = 0;  ///< from 1
    LevelType Type = LevelType::Normal;
    std::vector<BoardConfig> Boards;

    int BlocksCount() const;
    std::string Dump() const;
};

/// A level as the list of levels names it.
struct LevelEntry {
    DESCRIBED_STRUCT(LevelEntry)
    int Number = 0;
    LevelType Type = LevelType::Normal;
    std::vector<std::string> Boards;  ///< names of files in levels/boards
};

/// All levels, and those that repeat for ever after them.
class LevelsConfig final : public DataAsset {
    DESCRIBED(LevelsConfig)
public:
    std::vector<LevelEntry> Levels;
    std::vector<LevelEntry> Loop;

    int HighestNumber() const;
    const LevelEntry& Find(int level) const;

    /// How often a player at this level has been through all levels.
    int LoopFromLevelNumber(int level) const;
};

class LevelsRecord final : public ProfileRecord {
    DESCRIBED(LevelsRecord)
public:
    static constexpr int HIGHEST = 1'000'000;  ///< nobody comes so far, and everybody may count on from there

    int CurrentLevel() const { return std::clamp(_currentLevel, 1, HIGHEST); }
    void SetCurrentLevel(int level) { Set(_currentLevel, level); }
    int SavedLevel() const { return std::min(_currentLevel, HIGHEST); }  ///< 0 until the first one is won

private:
    int _currentLevel = 0;
};

class LevelsManagerEvent final : public Event {
public:
    static constexpr std::string_view LEVEL_UP = "LevelsManagerEvent.LEVEL_UP";
    explicit LevelsManagerEvent(int level) : Event(LEVEL_UP), Level(level) {}
    const int Level;  ///< the one that has just been won
};

/// Leads the player on, whatever the game is doing.
class ILevelStarter {
public:
    virtual ~ILevelStarter() = default;
    virtual void Play(LevelConfig level) = 0;

    /// From a level back home, where his rewards fly to their counters. A new player goes on with his next level.
    virtual void Leave(Packs rewards = {}) = 0;
};

/// Which level the player has reached, and what each level is.
class LevelsManager final : public Object, public ICheatProvider {
    DESCRIBED(LevelsManager)
public:
    int CurrentLevel() const { return _profile->Get<LevelsRecord>().CurrentLevel(); }
    void SetCurrentLevel(int level) { _profile->Get<LevelsRecord>().SetCurrentLevel(level); }

    /// The next level counts from now on.
    void LevelCompleted();

    LevelConfig GetCurrentLevelConfig() const { return GetLevelConfig(CurrentLevel()); }
    LevelConfig GetLevelConfig(int level) const;
    std::vector<LevelConfig> GetLevelsConfigs(int startIndex, int amount) const;

    /// The type alone, without loading the boards.
    LevelType GetLevelType(int level) const { return _config->Find(level).Type; }

    std::vector<CheatList> Cheats() override;

private:
    std::shared_ptr<CheatItem> MakePlayCheat() const;

    LevelsConfig* _config = nullptr;
    ILevelStarter* _starter = nullptr;
    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

}  // namespace Game
