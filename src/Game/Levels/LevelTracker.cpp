/*
 * Follows one attempt at a level from start to end and turns it into analytics reports and a
 * `LevelEvent`. `TrackStart` fills `_attempt`, each board is opened by `EnterFrame`, and a win,
 * loss or exit reports the totals and goes through `End`. The profile record holds the attempt
 * counters, which the reports read back, so a counter must be raised before its report is sent.
 * When the game loses focus or quits, the running attempt is copied into that record, and `Setup`
 * reports it as an exit if it is still marked there at the next start.
 */
#include "Game/Levels/LevelTracker.h"

#include <fmt/format.h>

#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/TextExtensions.h"
#include "Engine/Device/Device.h"

namespace Game {

DESCRIBE(LevelAttempt) {
    is.Stored<&LevelAttempt::StartLevelTime, SinceForm>("StartLevelTime");
    is.Stored<&LevelAttempt::StartFrameTime, SinceForm>("StartFrameTime");
    is.Stored<&LevelAttempt::GameId>("GameId");
    is.Stored<&LevelAttempt::LevelNumber>("LevelNumber");
    is.Stored<&LevelAttempt::Loop>("Loop");
    is.Stored<&LevelAttempt::Difficulty>("Difficulty");
    is.Stored<&LevelAttempt::BlocksRemained>("BlocksRemained");
    is.Stored<&LevelAttempt::FrameIndex>("FrameIndex");
    is.Stored<&LevelAttempt::FrameLayoutId>("FrameLayoutId");
    is.Stored<&LevelAttempt::FrameSeed>("FrameSeed");
    is.Stored<&LevelAttempt::LevelTricksUsages>("LevelTricksUsages");
    is.Stored<&LevelAttempt::FrameTricksUsages>("FrameTricksUsages");
    is.Stored<&LevelAttempt::TrayNumber>("TrayNumber");
    is.Stored<&LevelAttempt::PlateComplete>("PlateComplete");
}
// The record is itself a `LevelAttempt`, so `Setup` can hand it straight to `ReportEnd` as if it
// were the running attempt.
DESCRIBE(LevelTrackerRecord) {
    is.A<ProfileRecord>();
    is.A<LevelAttempt>();
    is.Marked(Polymorph{});
    is.Stored<&LevelTrackerRecord::_appCloseTime, SinceForm>("AppCloseTime");
    is.Stored<&LevelTrackerRecord::_levelAttempts>("LevelAttempts");
    is.Stored<&LevelTrackerRecord::_framesAttempts>("FramesAttempts");
}
DESCRIBE(LevelTracker) {
    is.A<ISetupable>();
    is.Marked(Service{});
    // `Setup` reads the record of a stored attempt, so the profile has to be set up first.
    is.Marked(SetupAttribute{.Grant = {SetupID::LevelTracker}, .Dependency = {SetupID::Profile}});
    is.Injected<&LevelTracker::_profile, &LevelTracker::_dispatcher, &LevelTracker::_levels, &LevelTracker::_zuv>();
    is.On<&LevelTracker::OnUnfocus>(ApplicationEventSignal::UNFOCUS);
    is.On<&LevelTracker::KeepAttempt>(ApplicationEventSignal::QUIT, -1);  // before the profile is saved
}

namespace {

ZUV::Values TricksOf(const LevelAttempt::Usages& usages) {
    ZUV::Values values;
    // Slot 0 of the usages counts continues after a full hand, so each trick sits one place after
    // its enum value: the trick with value 0 is read from slot 1.
    for (const auto& [trick, name] : NamesOf<TrickType>)
        values.Add(ToSnakeCase(name) + "_use", usages.at(static_cast<size_t>(trick) + 1));
    return values;
}

}  // namespace

void LevelTrackerRecord::Keep(const LevelAttempt& attempt, int64_t time) {
    // Assigns only the attempt part of the record and leaves the attempt counters as they are.
    // This bypasses `Set`, hence the explicit `SetDirty` below.
    static_cast<LevelAttempt&>(*this) = attempt;
    _appCloseTime = time;
    SetDirty();
}

// ---- Attempts ------------------------------------------------------------------------------------------------------

void LevelTracker::TrackStart(int level, LevelType type, std::vector<Frame> frames) {
    _isActive = true;
    _frames = std::move(frames);
    // A new attempt replaces the whole old one, which also brings all trick counts back to zero.
    _attempt = {.StartLevelTime = TimeMachine::NowUnixSeconds(),
                .GameId = Current<Chance>().NewGuid(),
                .LevelNumber = level,
                .Loop = _levels->LoopFromLevelNumber(level),
                .Difficulty = EnumToText(type)};
    // Raised before the report, because `LevelValues` reads the number from the record: the first
    // try after a win is reported as attempt 1.
    Record().SetLevelAttempts(LevelAttempts() + 1);
    // The retry flag is cleared as it is read, so a loss followed by another try marks only the
    // next start as coming from the loss screen.
    Report("level_start",
           LevelValues(_attempt).Merge("source", std::exchange(_isRetry, false) ? "loss_screen" : "meta_screen"));
    EnterFrame(0);
}

/// Reports the start of the next board before the victory on the previous one.
void LevelTracker::TrackFrameChange(int frame) {
    // A copy is needed because `EnterFrame` overwrites the board's index, start time, seed and
    // trick counts, which the victory report still uses.
    const LevelAttempt won = _attempt;
    EnterFrame(frame);
    ReportFrameWin(won);
}

void LevelTracker::EnterFrame(int frame) {
    const auto number = static_cast<size_t>(frame);
    // The tracker does not keep boards alive. If the model is gone or the index is beyond the
    // list, the seed is reported as 0.
    const auto board = number < _frames.size() ? _frames[number].Board.lock() : nullptr;
    _attempt.StartFrameTime = TimeMachine::NowUnixSeconds();
    _attempt.FrameIndex = frame;
    _attempt.FrameLayoutId = number < _frames.size() ? _frames[number].LayoutId : "";
    _attempt.FrameSeed = board ? board->Seed() : 0;
    _attempt.FrameTricksUsages = {};
    LevelTrackerRecord::FrameCounts attempts = Record().FramesAttempts();
    // `at` throws for an index of `MaxBoards` or more, so boards are numbered 0 to 2. The count
    // must go up before `frame_start`, which reports it.
    ++attempts.at(number);
    Record().SetFramesAttempts(attempts);
    Report("frame_start", FrameValues(_attempt));
}

// Counts a use for the level and for the current board alike. Only the board's counts are cleared
// by `EnterFrame`, so the level's keep the sum over all boards.
void LevelTracker::Count(size_t usage) {
    ++_attempt.LevelTricksUsages.at(usage);
    ++_attempt.FrameTricksUsages.at(usage);
}

// Refreshes what is left on the current board, just before it is reported or stored. If the board
// no longer exists, the values read last stay in place.
void LevelTracker::ReadBoard() {
    const auto number = static_cast<size_t>(_attempt.FrameIndex);
    const auto board = number < _frames.size() ? _frames[number].Board.lock() : nullptr;
    if (!board) return;
    // Starts the sum anew, and the loop below adds one for each occupied cell. With 3 blocks in
    // the hand, 2 on its shelf and 10 on the board, the result is 15.
    _attempt.BlocksRemained = board->Hand.Count() + static_cast<int>(board->Hand.Shelf().size());
    board->ForEachCell([&](GridPoint cell) { _attempt.BlocksRemained += board->HasBlock(cell); });
    const auto& tray = board->Trays.ActiveTray();
    _attempt.TrayNumber = board->Trays.ActiveTrayNumber();
    _attempt.PlateComplete = tray ? std::optional(tray->CompletedCount()) : std::nullopt;
}

// ---- The end of an attempt -----------------------------------------------------------------------------------------

/// Raises the event while the attempt is still active, so that transactions caused by it belong to the attempt.
void LevelTracker::End(std::string_view event) {
    _dispatcher->Dispatch(LevelEvent(event, _attempt.LevelNumber));
    // Clears the stored mark, so that an attempt which was kept in the background and then
    // finished is not reported again as an exit at the next start.
    Record().Forget();
    _isActive = false;
}

void LevelTracker::TrackWin() {
    if (!_isActive) return;
    ReportFrameWin(_attempt);
    Report("level_win", LevelValues(_attempt)
                            .Merge("timer", TimeMachine::NowUnixSeconds() - _attempt.StartLevelTime)
                            .Merge("out_of_space", _attempt.LevelTricksUsages[0])
                            .Merge(TricksOf(_attempt.LevelTricksUsages)));
    End(LevelEvent::WIN);
    // Reset only after the reports and the event, which still see the number of attempts that the
    // win took. A loss or an exit leaves both counters alone, so the next try continues them.
    Record().SetLevelAttempts(0);
    Record().SetFramesAttempts({});
}

void LevelTracker::TrackLose(bool triesAgain) {
    if (!_isActive) return;
    // Remembered for the next `TrackStart`, which names the loss screen as its source if this is
    // true.
    _isRetry = triesAgain;
    ReadBoard();
    ReportEnd(_attempt, "frame_loss", "level_loss");
    End(LevelEvent::LOSE);
}

void LevelTracker::TrackExit() {
    if (!_isActive) return;
    ReadBoard();
    ReportEnd(_attempt, "frame_exit", "level_exit");
    End(LevelEvent::EXIT);
}

/// Stores the attempt, since the system may end the game while it is in the background.
void LevelTracker::KeepAttempt() {
    // The attempt stays active after it is stored. If the player comes back, play continues, and a
    // later call overwrites the stored copy.
    if (!_isActive) return;
    ReadBoard();
    Record().Keep(_attempt, TimeMachine::NowUnixSeconds());
}

void LevelTracker::OnUnfocus() {
    if (!_isActive) return;
    // The attempt has to be in the record before the profile is saved, or the save would miss it.
    KeepAttempt();
    _profile->Save(true);
}

Task<bool> LevelTracker::Setup() {
    LevelTrackerRecord& record = Record();
    // A time above 0 means that the attempt was stored but never reached `End`. `Forget` clears
    // only this time, so the level number is still there for the event.
    if (record.AppCloseTime() > 0) {
        ReportEnd(record, "frame_exit", "level_exit");
        record.Forget();
        _dispatcher->Dispatch(LevelEvent(LevelEvent::EXIT, record.LevelNumber));
    }
    return Done(true);
}

// ---- Reports -------------------------------------------------------------------------------------------------------

void LevelTracker::Report(const char* event, const ZUV::Values& values) const { _zuv->LogEvent(event, values); }

ZUV::Values LevelTracker::LevelValues(const LevelAttempt& attempt) const {
    return {{"game_id", attempt.GameId},
            {"level_number", attempt.LevelNumber},
            {"attempt", LevelAttempts()},
            {"difficulty", attempt.Difficulty},
            {"loop", attempt.Loop}};
}

ZUV::Values LevelTracker::FrameValues(const LevelAttempt& attempt) const {
    // For level 12 of type Hard with layout `abc` and seed 7, the name is `Lvl12_H_abc_7`.
    const std::string name = fmt::format("Lvl{}_{}_{}_{}", attempt.LevelNumber, attempt.Difficulty.substr(0, 1),
                                         attempt.FrameLayoutId, attempt.FrameSeed);
    return {{"game_id", attempt.GameId},
            {"level_number", attempt.LevelNumber},
            {"level_name", name},
            {"frame_number", attempt.FrameIndex + 1},
            {"attempt", Record().FramesAttempts().at(static_cast<size_t>(attempt.FrameIndex))},
            {"layout_id", attempt.FrameLayoutId},
            {"seed", attempt.FrameSeed},
            {"loop", attempt.Loop}};
}

void LevelTracker::ReportFrameWin(const LevelAttempt& attempt) const {
    Report("frame_win", FrameValues(attempt)
                            .Merge("timer", TimeMachine::NowUnixSeconds() - attempt.StartFrameTime)
                            .Merge(TricksOf(attempt.FrameTricksUsages))
                            .Merge("out_of_space", attempt.FrameTricksUsages[0]));
}

// Takes the attempt as a parameter, since it serves both the running one and the one restored from
// the profile. The board is reported first with its own timer and trick counts, then the level
// with its totals.
void LevelTracker::ReportEnd(const LevelAttempt& attempt, const char* frameEvent, const char* levelEvent) const {
    // Without an active tray there is no count of plates, and an empty value is sent instead of a
    // misleading 0.
    const JsonTree plates = attempt.PlateComplete ? JsonTree(*attempt.PlateComplete) : JsonTree();
    Report(frameEvent, FrameValues(attempt)
                           .Merge("timer", TimeMachine::NowUnixSeconds() - attempt.StartFrameTime)
                           .Merge("blocks_remained", attempt.BlocksRemained)
                           .Merge("out_of_space", attempt.FrameTricksUsages[0])
                           .Merge(TricksOf(attempt.FrameTricksUsages))
                           .Merge("tray_number", attempt.TrayNumber)
                           .Merge("plate_complete", plates));
    Report(levelEvent, LevelValues(attempt)
                           .Merge("timer", TimeMachine::NowUnixSeconds() - attempt.StartLevelTime)
                           .Merge("blocks_remained", attempt.BlocksRemained)
                           .Merge("frame_number", attempt.FrameIndex + 1)
                           .Merge("out_of_space", attempt.LevelTricksUsages[0])
                           .Merge(TricksOf(attempt.LevelTricksUsages)));
}

}  // namespace Game
