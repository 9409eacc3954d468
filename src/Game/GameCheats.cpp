/*
 * Offers testers a button that leaves for an empty state, and controls that shift the game's time.
 * Both providers are services that return their lists from `Cheats`. The time buttons share one
 * text item with the display, and each click first stores a new shift in the profile and then
 * writes the text again.
 */
#include "Core/Basics/CheatList.h"
#include "Core/Basics/Time/Time.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Screens/States/Transitions.h"
#include "Game/Game.h"

namespace Game {

class GameCheatProvider final : public Object, public ICheatProvider {
    DESCRIBED(GameCheatProvider)
    std::vector<CheatList> Cheats() override {
        const auto leave = [this] { _states->Enter<EmptyState, DefaultTransition>().Forget(); };
        return {{"Debug", {CheatButton("Empty Scene", leave, CheatAction::Hide)}}};
    }
    IGameStateManager* _states = nullptr;
};
DESCRIBE(GameCheatProvider) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&GameCheatProvider::_states>();
}

/// Cheats that move the game's clock.
class TimeCheatProvider final : public Object, public ICheatProvider {
    DESCRIBED(TimeCheatProvider)
    std::vector<CheatList> Cheats() override {
        const auto text = std::make_shared<CheatItem::Text>(Describe());
        text->Title = "Ahead";
        // `next` runs at the click, not when the list is built. The lambda holds `text` by shared
        // pointer, so the item lives as long as its buttons.
        const auto button = [this, text](std::string label, std::function<int64_t()> next) {
            return CheatButton(std::move(label), [this, text, next] {
                _profile->SetTimelapse(next());
                // Must follow `SetTimelapse`, since `Describe` reads the shift that is in force.
                text->Value = Describe();
            });
        };
        const auto shift = [&](std::string label, int64_t seconds) {
            // Adds to the current shift, so clicks add up: "1h" twice and "-1m" once give 3600 +
            // 3600 - 60 = 7140 seconds.
            return button(std::move(label), [seconds] { return TimeMachine::Timelapse() + seconds; });
        };
        return {{"Time",
                 {text, CheatRow("", {shift("-1d", -86400), shift("-1h", -3600), shift("-1m", -60)}),
                  CheatRow("", {shift("1m", 60), shift("1h", 3600), shift("1d", 86400)}),
                  button("Reset", [] { return 0; })}}};
    }
    static std::string Describe() {
        const int64_t ahead = TimeMachine::Timelapse();
        // The sign is written apart and the amount formatted as positive, so -3660 becomes "-" and
        // the text for 3660.
        return (ahead < 0 ? "-" : "") + Time::Format(std::abs(ahead), TimeFormat::d_h_m_s, " ");
    }
    ProfileManager* _profile = nullptr;
};
DESCRIBE(TimeCheatProvider) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&TimeCheatProvider::_profile>();
}

}  // namespace Game
