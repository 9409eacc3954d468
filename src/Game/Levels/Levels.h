#pragma once

#include <string>
#include <vector>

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
    static constexpr size_t MaxBoards = 3;

    int Index = 0;  ///< counts from 1
    LevelType Type = LevelType::Normal;
    std::vector<BoardConfig> Boards;

    int BlocksCount() const;
    std::string Dump() const;
};

/// An entry in the list of levels.
struct LevelEntry {
    DESCRIBED_STRUCT(LevelEntry)
    int Number = 0;
    LevelType Type = LevelType::Normal;
    std::vector<std::string> Boards;  ///< names of files in levels/boards
};

/// All levels, and the loop of levels that repeats endlessly after them.
class LevelsConfig final : public DataAsset {
    DESCRIBED(LevelsConfig)
public:
    std::vector<LevelEntry> Levels;
    std::vector<LevelEntry> Loop;

    int MaxNumber() const;
    const LevelEntry& Find(int level) const;

    /// Returns the level divided by the number of levels, for analytics. 0 up to the last level.
    int LoopFromLevelNumber(int level) const;
};

class LevelsRecord final : public ProfileRecord {
    DESCRIBED(LevelsRecord)
public:
    static constexpr int MaxLevel = 1'000'000;  ///< above any real level; calculations with it do not overflow

    int CurrentLevel() const { return std::clamp(_currentLevel, 1, MaxLevel); }
    void SetCurrentLevel(int level) { Set(_currentLevel, level); }
    int SavedLevel() const { return std::min(_currentLevel, MaxLevel); }  ///< 0 until the first level is won

private:
    int _currentLevel = 0;
};

class LevelsManagerEvent final : public Event {
public:
    static constexpr std::string_view LEVEL_UP = "LevelsManagerEvent.LEVEL_UP";
    explicit LevelsManagerEvent(int level) : Event(LEVEL_UP), Level(level) {}
    const int Level;  ///< the level that has just been won
};

/// Starts and leaves levels, from any state of the game.
class ILevelStarter {
public:
    virtual ~ILevelStarter() = default;
    virtual void Play(LevelConfig level) = 0;

    /// Leaves the level and opens home, where the rewards fly to their counters. If home is not open yet, starts the
    /// player's current level instead.
    virtual void Leave(Packs rewards = {}) = 0;
};

/// Knows which level the player has reached, and loads the configurations of levels.
class LevelsManager final : public Object {
    DESCRIBED(LevelsManager)
public:
    int CurrentLevel() const { return _profile->Get<LevelsRecord>().CurrentLevel(); }
    void SetCurrentLevel(int level) { _profile->Get<LevelsRecord>().SetCurrentLevel(level); }

    /// Raises `LevelsManagerEvent::LEVEL_UP` and makes the next level the current one.
    void LevelCompleted();

    LevelConfig GetCurrentLevelConfig() const { return GetLevelConfig(CurrentLevel()); }
    LevelConfig GetLevelConfig(int level) const;
    std::vector<LevelConfig> GetLevelsConfigs(int startIndex, int amount) const;

    /// Returns the type of a level without loading its boards.
    LevelType GetLevelType(int level) const { return _config->Find(level).Type; }

private:
    LevelsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

}  // namespace Game
