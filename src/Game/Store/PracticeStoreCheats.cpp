/*
 * Gives testers checkboxes that write straight into the practice store's fields, so a change
 * applies as soon as a sale next reads them. Without a practice store the list is empty.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Store/PracticeStore.h"

namespace Game {

class PracticeStoreCheats final : public Object, public ICheatProvider {
    DESCRIBED(PracticeStoreCheats)
    std::vector<CheatList> Cheats() override;

    PracticeStore* _store = nullptr;  // null if the platform has its own store
};
DESCRIBE(PracticeStoreCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&PracticeStoreCheats::_store>(Optional);
}

std::vector<CheatList> PracticeStoreCheats::Cheats() {
    if (!_store) return {};
    // The checkbox keeps a reference to the store's field, so the store has to outlive the list.
    const auto flag = [](std::string label, bool& value) {
        return std::make_shared<CheatItem::Checkbox>(std::move(label), value, [&value](bool is) { return value = is; });
    };
    return {{"Practice store",
             {flag("Asks", _store->AsksPlayer), flag("Declines", _store->Declines),
              flag("Delivers at the next start", _store->DeliversLater)},
             190}};
}

}  // namespace Game
