/*
 * Builds the cheat menu for adverts: buttons that play an advert at once, and others that show why
 * a configuration or placement is available or not. AdvertCheats asks the requirement checker
 * about each configuration when the menu is built, while the texts are made only when a button is
 * pressed. A Watch button creates a CheatPlacement, which goes to the provider directly and turns
 * its callbacks into the advert events that other code listens to. Inspect writes a configuration
 * as JSON and adds the current result to each requirement.
 */
#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Game/Adverts/AdvertManager.h"

namespace Game {

/// Plays an advert for testers, regardless of all conditions. It is not recorded in the journal.
class CheatPlacement final : public Object, public IAdvertPlacement {
    DESCRIBED(CheatPlacement)
public:
    // The ID depends on the type alone, so all cheat placements of one type share it in their
    // events.
    CheatPlacement(AdvertType type, AdUnit unit)
        : _id(EnumToText(type) + "CheatPlacement"), _type(type), _unit(std::move(unit)) {}
    const std::string& ID() const override { return _id; }
    AdvertType Type() const override { return _type; }
    const AdUnit& Unit() const override { return _unit; }

    void Watch() {
        // Attaching comes first, and nothing is played if the provider refuses. The Watch button
        // keeps no reference to the placement, so it hands over a shared one to itself here.
        if (_provider->Attach(Shared(*this))) _provider->Play(*this);
    }

private:
    // Showing the advert or failing to show it has an event of its own. A reward or the closing of
    // the advert then gives SUCCESS or DISMISS, depending on the result in the data; other
    // callbacks dispatch nothing.
    void OnCallback(AdvertCallback what, const AdvertData& advert) override {
        using enum AdvertCallback;
        const auto dispatch = [this](std::string_view event) { _dispatcher->Dispatch(AdvertEvent(event, _type, _id)); };
        if (what == Displayed) dispatch(AdvertEvent::DISPLAY_SUCCESS);
        if (what == DisplayFailed) dispatch(AdvertEvent::DISPLAY_FAILURE);
        if (what != ReceivedReward && what != Hidden) return;
        dispatch(advert.Result == AdvertResult::Success ? AdvertEvent::SUCCESS : AdvertEvent::DISMISS);
    }

    const std::string _id;
    const AdvertType _type;
    const AdUnit _unit;
    AdvertProvider* _provider = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};
DESCRIBE(CheatPlacement) {
    is.MadeFrom<AdvertType, AdUnit>();
    is.Injected<&CheatPlacement::_provider, &CheatPlacement::_dispatcher>();
}

class AdvertCheats final : public Object, public ICheatProvider {
    DESCRIBED(AdvertCheats)
    std::vector<CheatList> Cheats() override;
    std::string Inspect(const AdvertConfig& config) const;
    void AddInspection(JsonTree& json, const Requirements& requirements) const;

    Container* _container = nullptr;
    AdvertRepository* _repository = nullptr;
    AdvertManager* _manager = nullptr;
    AdvertProvider* _provider = nullptr;
    AdvertJournal* _journal = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    RequirementChecker* _checker = nullptr;
};
DESCRIBE(AdvertCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&AdvertCheats::_container, &AdvertCheats::_repository, &AdvertCheats::_manager,
                &AdvertCheats::_provider, &AdvertCheats::_journal, &AdvertCheats::_dispatcher,
                &AdvertCheats::_checker>();
}

std::vector<CheatList> AdvertCheats::Cheats() {
    // Wraps a function that makes a text into the action of a button. The function is copied and
    // runs at each press, so the text shows the state of that moment and not that of the menu's
    // creation.
    const auto show = [this](const std::function<std::string()>& text) {
        return [=, this] { _dispatcher->Dispatch(CheatEvent(CheatEvent::SHOW_INFO, text())); };
    };
    CheatItems cheats{CheatButton("Debugger", [this] { _provider->ShowMediationDebugger(); }),
                      CheatButton("ShowCmp", [this] { _provider->ShowCMP().Forget(); })};
    const auto configs = _repository->Configs();
    // Collects the placements of configurations that pass their requirements; only these get a
    // button at the end of the list.
    std::set<std::string> placements;
    for (const auto& config : configs) {
        // Test returns the requirement that is not met, or null if all are. Such a configuration
        // gets one button that explains the failure, and none to watch its adverts.
        if (const IRequirement* missing = _checker->Test(config->Requirements)) {
            cheats.push_back(CheatButton(config->ID + " <!REQ>", show([=, this] {
                                             return fmt::format("[Advert] Test failed: {0}\n\n{1}", missing->ToString(),
                                                                Inspect(*config));
                                         })));
            continue;
        }
        for (const AdvertType type : {AdvertType::Rewarded, AdvertType::Interstitial}) {
            const AdUnit unit = config->GetAdUnit(type);
            // Without an ID, the configuration has no advert of this type.
            if (unit.ID().empty()) continue;
            // Each press makes a new placement, so no state is left from an earlier one.
            const auto watch = [=, this] { _container->Make<CheatPlacement>(type, unit)->Watch(); };
            cheats.push_back(
                CheatButton(fmt::format("Watch {}\n{} ({})", EnumToText(type), config->ID, unit.Name()), watch));
        }
        for (const auto& placement : config->Placements) placements.insert(placement->ID);
    }
    const auto inspectAll = [=, this] {
        // A copy, because the captured list is constant. Configurations that pass come first, and
        // the order within both groups stays as it was.
        auto sorted = configs;
        std::ranges::stable_partition(sorted,
                                      [this](const auto& config) { return _checker->Check(config->Requirements); });
        std::string text;
        for (const auto& config : sorted) text += Inspect(*config) + "\n";
        return text;
    };
    cheats.push_back(CheatRow("", {CheatButton("Inspect All", show(inspectAll)),
                                   CheatButton("Reset All", [this] { _journal->Reset(); }, CheatAction::Hide)}));
    // Starts from the manager's placements, so an ID that appears only in a configuration gets no
    // button.
    for (const auto& placement : _manager->Placements()) {
        if (placements.contains(placement->ID()))
            cheats.push_back(CheatButton(placement->ID(), show([placement] { return placement->Trace(); })));
    }
    return {{"Advert", {CheatColumn("", cheats)}, 1200}};
}

// ---- Inspection of configurations -----------------------------------------------------------------------------------

std::string AdvertCheats::Inspect(const AdvertConfig& config) const {
    JsonTree json = JsonForm<AdvertConfig>::Write(config, {});
    AddInspection(json["Requirements"], config.Requirements);
    // The number follows the placements in step with the JSON list, which was written from the
    // same configuration.
    for (size_t number = 0; const auto& placement : config.Placements) {
        JsonTree& entry = json["Placements"][number++];
        AddInspection(entry["ProduceRequirements"], placement->ProduceRequirements);
        AddInspection(entry["DisplayRequirements"], placement->DisplayRequirements);
    }
    return Json::ToText(json, true);
}

// Adds the results to the JSON entry of each requirement and goes down into nested ones. The JSON
// list must have the same order as the requirements, because they are matched by position alone.
void AdvertCheats::AddInspection(JsonTree& json, const Requirements& requirements) const {
    for (size_t number = 0; const auto& requirement : requirements) {
        // The number advances before the null test, so an empty requirement still takes its place
        // and later entries stay matched.
        JsonTree& entry = json[number++];
        if (!requirement) continue;
        entry["EvalCurrent"] = _checker->EvalCurrent(*requirement);
        entry["Check"] = _checker->Check(*requirement);
        // The result of the whole group stands beside those of its parts, which shows the part
        // that decides. A missing list counts as empty.
        if (const auto* any = dynamic_cast<const RequirementOR*>(requirement.get()))
            AddInspection(entry["OR"], any->OR.value_or(Requirements()));
        if (const auto* all = dynamic_cast<const RequirementAND*>(requirement.get()))
            AddInspection(entry["AND"], all->AND.value_or(Requirements()));
        if (const auto* none = dynamic_cast<const RequirementNOT*>(requirement.get())) {
            // NOT holds a single requirement, but this method expects a list, so the entry is
            // wrapped in a list of one. The list holds a copy, and the result must be written back
            // afterwards.
            JsonTree list = JsonTree::array({entry["NOT"]});
            AddInspection(list, {none->NOT});
            entry["NOT"] = list[0];
        }
    }
}

}  // namespace Game
