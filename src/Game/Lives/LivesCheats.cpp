/*
 * Offers cheat buttons that change lives through `LivesManager`, so its checks still apply: adding
 * a life does nothing when none is missing, and spending one does nothing while lives are
 * unlimited.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

class LivesCheats final : public Object, public ICheatProvider {
    DESCRIBED(LivesCheats)
    std::vector<CheatList> Cheats() override;

    LivesManager* _lives = nullptr;
};
DESCRIBE(LivesCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LivesCheats::_lives>();
}

std::vector<CheatList> LivesCheats::Cheats() {
    const auto unlimited = [this](std::string time, int64_t seconds) {
        // Copies `seconds`, because the button runs this after `unlimited` has returned.
        const auto add = [this, seconds] { _lives->AddUnlimitedLives(seconds, "Cheat"); };
        return CheatButton("Unlimited " + time, add, CheatAction::Hide);
    };
    // The amounts are in seconds and may be negative: "-1m" applies an unlimited pack of -60
    // through the same call.
    return {{"Lives",
             {unlimited("+10s", 10), unlimited("+1m", 60), unlimited("+10m", 600), unlimited("-1m", -60),
              unlimited("-10m", -600), CheatButton("Add live", [this] { _lives->AddLives(1, "Cheat"); }),
              CheatButton("Spend live", [this] { _lives->RemoveLives(1, "Cheat"); })}}};
}

}  // namespace Game
