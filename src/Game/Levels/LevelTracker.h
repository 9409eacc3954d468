#pragma once

#include <array>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Basics/ZUV.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Board/BoardModel.h"
#include "Game/Board/BoardTricks.h"
#include "Game/Levels/Levels.h"

namespace Game {

/// Raised when an attempt at a level ends.
class LevelEvent final : public Event {
public:
    static constexpr std::string_view WIN = "LevelEvent.WIN";
    static constexpr std::string_view LOSE = "LevelEvent.LOSE";
    static constexpr std::string_view EXIT = "LevelEvent.EXIT";
    LevelEvent(std::string_view type, int levelIndex) : Event(type), LevelIndex(levelIndex) {}
    const int LevelIndex;
};

/// An attempt at a level, as reported to analytics, where a board is called a frame. Times are in Unix seconds.
struct LevelAttempt {
    DESCRIBED_STRUCT(LevelAttempt)

    /// The number of times the player continued after a full hand, followed by the uses of each trick.
    using Usages = std::array<int, 5>;

    int64_t StartLevelTime = 0;
    int64_t StartFrameTime = 0;
    std::string GameId;
    int LevelNumber = 0;
    int Loop = 0;
    std::string Difficulty;
    int BlocksRemained = 0;
    int FrameIndex = 0;
    std::string FrameLayoutId;
    int FrameSeed = 0;
    Usages LevelTricksUsages{};
    Usages FrameTricksUsages{};
    int TrayNumber = 1;
    std::optional<int> PlateComplete;
};

class LevelTrackerRecord final : public ProfileRecord, public LevelAttempt {
    DESCRIBED(LevelTrackerRecord)
public:
    using FrameCounts = std::array<int, LevelConfig::MaxBoards>;

    /// The number of attempts since the last won level.
    int LevelAttempts() const { return _levelAttempts; }
    void SetLevelAttempts(int attempts) { Set(_levelAttempts, attempts); }
    const FrameCounts& FramesAttempts() const { return _framesAttempts; }
    void SetFramesAttempts(FrameCounts attempts) { Set(_framesAttempts, attempts); }

    /// When the current attempt was last stored, or 0. If this is not 0 at the next start, the player has left the
    /// attempt by closing the game.
    int64_t AppCloseTime() const { return _appCloseTime; }
    void Keep(const LevelAttempt& attempt, int64_t time);
    void Forget() { Set(_appCloseTime, 0); }

private:
    int64_t _appCloseTime = 0;
    int _levelAttempts = 0;
    FrameCounts _framesAttempts{};
};

/// Tracks each attempt at a level, reports it to analytics, and raises `LevelEvent` at its end. If the game is closed
/// during an attempt, its end is reported at the next start.
class LevelTracker final : public Object, public ISetupable {
    DESCRIBED(LevelTracker)
public:
    /// The ID of the current attempt, which item transactions refer to. Empty outside a level.
    std::optional<std::string> GameId() const { return _isActive ? std::optional(_attempt.GameId) : std::nullopt; }

    /// The ID of the latest attempt, even if it has ended.
    const std::string& LastGameId() const { return _attempt.GameId; }

    /// The number of attempts at the current level so far.
    int LevelAttempts() const { return Record().LevelAttempts(); }

    /// A board of the level. Its model may have been destroyed.
    struct Frame {
        std::string LayoutId;
        std::weak_ptr<const BoardModel> Board;
    };
    void TrackStart(int level, LevelType type, std::vector<Frame> frames);
    void TrackFrameChange(int frame);  ///< the previous board was won
    void TrackOutOfSpace() { Count(0); }
    void AddTrickUse(TrickType trick) { Count(static_cast<size_t>(trick) + 1); }
    void TrackWin();
    void TrackLose(bool triesAgain = false);
    void TrackExit();

    Task<bool> Setup() override;

private:
    void EnterFrame(int frame);
    void Count(size_t usage);
    void ReadBoard();
    void End(std::string_view event);
    void KeepAttempt();
    void OnUnfocus();

    void Report(const char* event, const ZUV::Values& values) const;
    void ReportFrameWin(const LevelAttempt& attempt) const;
    void ReportEnd(const LevelAttempt& attempt, const char* frameEvent, const char* levelEvent) const;
    ZUV::Values LevelValues(const LevelAttempt& attempt) const;
    ZUV::Values FrameValues(const LevelAttempt& attempt) const;
    LevelTrackerRecord& Record() const { return _profile->Get<LevelTrackerRecord>(); }

    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    LevelsConfig* _levels = nullptr;
    ZUV* _zuv = nullptr;
    LevelAttempt _attempt;
    std::vector<Frame> _frames;
    bool _isActive = false;
    bool _isRetry = false;
};

}  // namespace Game
