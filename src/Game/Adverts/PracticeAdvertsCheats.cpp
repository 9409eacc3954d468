/*
 * Gives testers checkboxes that change the practice adverts while the game runs, and an empty list
 * where these are not bound.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Adverts/PracticeAdverts.h"

namespace Game {

class PracticeAdvertsCheats final : public Object, public ICheatProvider {
    DESCRIBED(PracticeAdvertsCheats)
    std::vector<CheatList> Cheats() override;

    PracticeAdverts* _adverts = nullptr;  // null if the platform has its own advert network
};
DESCRIBE(PracticeAdvertsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&PracticeAdvertsCheats::_adverts>(Optional);
}

std::vector<CheatList> PracticeAdvertsCheats::Cheats() {
    if (!_adverts) return {};
    // Captures the flag by reference, so `_adverts` must outlive the items. The callback returns
    // the assigned value, which is the new state of the box.
    const auto flag = [](std::string label, bool& value) {
        return std::make_shared<CheatItem::Checkbox>(std::move(label), value,
                                                     [&value](bool isOn) { return value = isOn; });
    };
    return {{"Practice adverts",
             {flag("Shows adverts", _adverts->ShowsAdverts), flag("Has adverts", _adverts->HasAdverts),
              flag("Fails to play", _adverts->Fails)},
             180}};
}

}  // namespace Game
