/*
 * Logs what the player sees between and around levels: the windows after a lost level, the
 * settings, the waiting time between screens, and the milestones of loading. Four independent
 * services subscribe to game events and turn them into ZUV events, the first two by deriving the
 * event's name from its type. Most of them log at once, but JumpScreenTracker collects its data
 * over several events: the end of a level, then the start of a state change, then its finish. They
 * only read the game's state and change nothing in it.
 */
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/ZUV.h"
#include "Engine/Loop/Clock.h"
#include "Game/Home/MetaState.h"
#include "Game/Level/CoreState.h"
#include "Game/Level/LoseFlow.h"
#include "Game/Settings/SettingsWindow.h"

namespace Game {

/// Returns "out_of_space_show" for "LoseScreenEvent.OUT_OF_SPACE_SHOW".
static std::string NameOf(const Event& event) { return ToLower(event.Type.substr(event.Type.find('.') + 1)); }

// ---- Lost levels ----------------------------------------------------------------------------------------------------

class LoseScreenTracker final : public Object {
    DESCRIBED(LoseScreenTracker)
    void Track(const LoseScreenEvent& event) {
        // The board index counts from 0 and the logged frame from 1, so board 0 is logged as frame
        // 1.
        ZUV::Values values{{"game_id", _tracker->LastGameId()},
                           {"level_number", _levels->CurrentLevel()},
                           {"frame_number", event.BoardIndex + 1}};
        // The name is the part of the type after the first dot, in lower case. A type without a
        // dot is kept whole, because npos + 1 wraps around to 0.
        const std::string name = NameOf(event);
        // Only the offers to continue on a full board carry a price; the "try again" events are
        // logged without this value.
        if (name.starts_with("out_of_space")) values.Add("price", event.Price);
        _zuv->LogEvent(name, values);
    }
    ZUV* _zuv = nullptr;
    LevelTracker* _tracker = nullptr;
    LevelsManager* _levels = nullptr;
};
// One handler serves all six events, since it takes the name from the event itself. Renaming a
// constant's text therefore also renames the event in analytics.
DESCRIBE(LoseScreenTracker) {
    is.Marked(Service{});
    is.Injected<&LoseScreenTracker::_zuv, &LoseScreenTracker::_tracker, &LoseScreenTracker::_levels>();
    for (const std::string_view event : {LoseScreenEvent::OUT_OF_SPACE_SHOW, LoseScreenEvent::OUT_OF_SPACE_TAP_CONTINUE,
                                         LoseScreenEvent::OUT_OF_SPACE_CONTINUE, LoseScreenEvent::TRY_AGAIN_SHOW,
                                         LoseScreenEvent::TRY_AGAIN_TAP_CONTINUE, LoseScreenEvent::TRY_AGAIN_CONTINUE})
        is.On<&LoseScreenTracker::Track>(event);
}

// ---- The settings --------------------------------------------------------------------------------------------------

class SettingsWindowTracker final : public Object {
    DESCRIBED(SettingsWindowTracker)
    void Track(const SettingsEvent& event) {
        // A type that ends in ".SOUND" is logged as "settings_sound". The sound and haptic values
        // are read while the event is handled, not taken from the event.
        _zuv->LogEvent("settings_" + NameOf(event),
                       {{"popup_type", event.IsAtHome ? "meta" : "core"},
                        {"sound_on", _audio->Sound()},
                        {"haptic_on", _feedback->IsHapticSupported() && _feedback->Haptic()}});
    }
    ZUV* _zuv = nullptr;
    IAudioManager* _audio = nullptr;
    FeedbackManager* _feedback = nullptr;
};
DESCRIBE(SettingsWindowTracker) {
    is.Marked(Service{});
    is.Injected<&SettingsWindowTracker::_zuv, &SettingsWindowTracker::_audio, &SettingsWindowTracker::_feedback>();
    for (const std::string_view event : {SettingsEvent::OPEN, SettingsEvent::HIDE, SettingsEvent::SOUND,
                                         SettingsEvent::HAPTIC, SettingsEvent::EXIT_GAME})
        is.On<&SettingsWindowTracker::Track>(event);
}

// ---- Loading times between screens ----------------------------------------------------------------------------------

/// Logs how long the player waits when going from home to a level, back, or into another attempt. Analytics expects
/// exactly these names of screens, including "MainScreeMeta". The way from a won level directly to the next one, which
/// only new players take, is not measured.
class JumpScreenTracker final : public Object {
    DESCRIBED(JumpScreenTracker)
    void OnLevelEnd(const LevelEvent& event) {
        // The level ends before the game state changes, so the screen is kept here until
        // StartGameStateChange uses it. Besides a win and a loss only EXIT is subscribed, which
        // gives "SettingsCore".
        _lastScreen = event.Type == LevelEvent::WIN    ? "WinScreenCore"
                      : event.Type == LevelEvent::LOSE ? "TryAgainCore"
                                                       : "SettingsCore";
    }

    // Decides whether this change is a jump worth measuring and, if so, remembers its name and
    // starting time for FinishGameStateChange.
    void StartGameStateChange(const GameStateEvent& event) {
        // Taking the screen out clears it, so that a later change cannot start from the end of an
        // older level.
        const std::string levelEnd = std::exchange(_lastScreen, "");
        // Any other previous state, such as none at all, gives an empty name, and so does leaving
        // a level for which no end was reported. Neither is measured.
        const std::string from = event.PrevState == &MetaState::Class()   ? "MainScreeMeta"
                                 : event.PrevState == &CoreState::Class() ? levelEnd
                                                                          : "";
        const std::string to = event.CurrState == &MetaState::Class()   ? "MainScreenMeta"
                               : event.CurrState == &CoreState::Class() ? "MainScreenCore"
                                                                        : "";
        // From level to level, only a new attempt after a loss counts, as "TryAgainCore ->
        // MainScreenCore". After a win or an exit the same change is left out.
        const bool isNextLevel = event.PrevState == event.CurrState && levelEnd != "TryAgainCore";
        // Set on each change, also to empty, so a jump that never finished is not mixed up with
        // the next one.
        _jump = from.empty() || to.empty() || isNextLevel ? "" : from + " -> " + to;
        _start = Current<Clock>().Stopwatch();
    }

    // Logs the jump that StartGameStateChange has prepared, with the seconds that have passed
    // since then.
    void FinishGameStateChange() {
        if (_jump.empty()) return;
        const double seconds = Current<Clock>().Stopwatch() - _start;
        // The name is taken out while logging, so another FINISH_CHANGE without a new start logs
        // nothing. The time is sent as text with two decimals: 1.234 seconds become "1.23".
        _zuv->LogEvent("jump_screen_finished", {{"game_id", _tracker->LastGameId()},
                                                {"screen", std::exchange(_jump, "")},
                                                {"timer", fmt::format("{:.2f}", seconds)}});
    }

    ZUV* _zuv = nullptr;
    LevelTracker* _tracker = nullptr;
    std::string _lastScreen;  // on which the last level ended
    // Looks like "MainScreeMeta -> MainScreenCore"; empty while nothing is being measured.
    std::string _jump;
    // The stopwatch's reading at the start of the change, only meaningful while `_jump` is set.
    double _start = 0;
};
DESCRIBE(JumpScreenTracker) {
    is.Marked(Service{});
    is.Injected<&JumpScreenTracker::_zuv, &JumpScreenTracker::_tracker>();
    for (const std::string_view event : {LevelEvent::WIN, LevelEvent::LOSE, LevelEvent::EXIT})
        is.On<&JumpScreenTracker::OnLevelEnd>(event);
    is.On<&JumpScreenTracker::StartGameStateChange>(GameStateEvent::START_CHANGE);
    is.On<&JumpScreenTracker::FinishGameStateChange>(GameStateEvent::FINISH_CHANGE);
}

// ---- Start of the game ----------------------------------------------------------------------------------------------

class LoadingTracker final : public Object {
    DESCRIBED(LoadingTracker)
    void OnInitial() { Track("loading_initial"); }
    void OnStartup() { Track("loading_startup"); }
    void OnSetuped() { Track("loading_setuped"); }
    void OnStarted() { Track("loading_complete"); }
    // Logs a milestone with the number of frames and the real time that the loop has counted so
    // far, so that the milestones can be compared with each other.
    void Track(const char* milestone) const {
        const Loop& loop = Current<Loop>();
        _zuv->LogEvent(milestone,
                       {{"frame", loop.FrameCount()}, {"timer", ZUV::Float(static_cast<float>(loop.RealTime()))}});
    }
    ZUV* _zuv = nullptr;
};
DESCRIBE(LoadingTracker) {
    is.Marked(Service{});
    is.Injected<&LoadingTracker::_zuv>();
    // The first milestone is logged as part of injection, not on a signal. It already uses `_zuv`,
    // which therefore has to be injected before this call.
    is.InjectedBy<&LoadingTracker::OnInitial>();
    is.On<&LoadingTracker::OnStartup>(ApplicationEventSignal::STARTUP);
    is.On<&LoadingTracker::OnSetuped>(ApplicationEventSignal::SETUPED);
    is.On<&LoadingTracker::OnStarted>(ApplicationEventSignal::STARTED);
}

}  // namespace Game
