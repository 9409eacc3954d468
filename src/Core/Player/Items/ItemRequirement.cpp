#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/ItemManager.h"

namespace Core {

/// Compares whether the player has at least these packs with `Value`. With `false`, the default, it holds if any of
/// them is missing.
class RequirementItemCheck final : public Requirement<bool> {
    DESCRIBED(RequirementItemCheck)
public:
    Core::Packs Packs;
};
DESCRIBE(RequirementItemCheck) {
    is.A<Requirement<bool>>();
    is.Marked(Polymorph{});
    is.Stored<&RequirementItemCheck::Packs>("Packs");
}

class ItemConditions final : public Object {
    DESCRIBED(ItemConditions)
    void AnswerConditions(RequirementChecker* checker) {
        checker->Answer<RequirementItemCheck>([this](const auto& condition) { return _items->Has(condition.Packs); });
    }
    ItemManager* _items = nullptr;
};
DESCRIBE(ItemConditions) {
    is.Marked(Service{});
    is.Injected<&ItemConditions::_items>();
    is.InjectedBy<&ItemConditions::AnswerConditions>();
}

}  // namespace Core
