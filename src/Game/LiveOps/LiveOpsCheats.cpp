/*
 * Shows a text that lists each configured event with its start day, next to the number of days
 * since the player's install day, so the two can be compared.
 */
#include <fmt/format.h>

#include "Core/Basics/CheatList.h"
#include "Game/LiveOps/LiveOpsManager.h"

namespace Game {

class LiveOpsCheats final : public Object, public ICheatProvider {
    DESCRIBED(LiveOpsCheats)
    std::vector<CheatList> Cheats() override;

    LiveOpsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
};
DESCRIBE(LiveOpsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LiveOpsCheats::_config, &LiveOpsCheats::_profile>();
}

std::vector<CheatList> LiveOpsCheats::Cheats() {
    // This is 0 on the install day itself. Entries whose start day equals the number are due
    // today, at their own hours and minutes.
    const auto days = (TimeMachine::Today() - _profile->InstallDay()).count();
    std::string lines = fmt::format("Days from start {}", days);
    for (const LiveOpsEntryConfig& entry : _config->Entries)
        lines += fmt::format("\n{} - Start day {}", entry.EventType, entry.DaysFromStart);
    return {{"LiveOps", {std::make_shared<CheatItem::Text>(std::move(lines))}, 110}};
}

}  // namespace Game
