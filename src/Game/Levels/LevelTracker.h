#pragma once

#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Game.h"

namespace Game {

/// How an attempt at a level has ended.
class LevelEvent final : public Event {
public:
    static constexpr std::string_view WIN = "LevelEvent.WIN";
    static constexpr std::string_view LOSE = "LevelEvent.LOSE";
    static constexpr std::string_view EXIT = "LevelEvent.EXIT";
    LevelEvent(std::string_view type, int levelIndex) : Event(type), LevelIndex(levelIndex) {}
    const int LevelIndex;
};

class LevelTrackerRecord final : public ProfileRecord {
    DESCRIBED(LevelTrackerRecord)
public:
    int LevelAttempts() const { return _levelAttempts; }
    void SetLevelAttempts(int attempts) { Set(_levelAttempts, attempts); }

private:
    int _levelAttempts = 0;
};

/// Follows every attempt at a level, and tells everybody how it ends.
class LevelTracker final : public Object {
    DESCRIBED(LevelTracker)
public:
    /// Names the attempt that is going on, for the changes of items that belong to it. None outside a level.
    std::optional<std::string> GameId() const { return _gameId; }

    /// How often the current level has been begun since the last one was won.
    int LevelAttempts() const { return Record().LevelAttempts(); }

    void TrackStart(int level);
    void TrackWin();
    void TrackLose();
    void TrackExit();

private:
    void End(std::string_view event);
    LevelTrackerRecord& Record() const { return _profile->Get<LevelTrackerRecord>(); }

    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::optional<std::string> _gameId;
    int _level = 0;
};

}  // namespace Game
