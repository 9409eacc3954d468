#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/ItemManager.h"

namespace Core {

/// Whether the player has all of these.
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

class ItemRequirementChecker final : public Object, public IRequirementChecker {
    DESCRIBED(ItemRequirementChecker)
public:
    std::any EvalCurrent(const IRequirement& requirement) const override {
        return _items->Has(Read(requirement).Packs);
    }
    std::any EvalTarget(const IRequirement& requirement) const override { return Read(requirement).Value(); }
    bool Check(const IRequirement& requirement) const override {
        return Core::Check(Read(requirement), _items->Has(Read(requirement).Packs));
    }

private:
    static const RequirementItemCheck& Read(const IRequirement& requirement) {
        return dynamic_cast<const RequirementItemCheck&>(requirement);
    }
    void Inject(RequirementChecker* checker) { checker->Install(*this, {&RequirementItemCheck::Class()}); }
    ItemManager* _items = nullptr;
};
DESCRIBE(ItemRequirementChecker) {
    is.A<IRequirementChecker>();
    is.Injected<&ItemRequirementChecker::_items>();
    is.InjectedBy<&ItemRequirementChecker::Inject>();
}

}  // namespace Core
