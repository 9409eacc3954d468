#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "Game/Adverts/AdvertManager.h"

namespace Game {

/// An advert that testers want to see now, whatever the conditions say.
class CheatPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(CheatPlacementConfig)
public:
    explicit CheatPlacementConfig(AdvertType type) : _type(type) { ID = EnumToText(type) + "CheatPlacement"; }
    AdvertType Type() const override { return _type; }

private:
    const AdvertType _type;
};
DESCRIBE(CheatPlacementConfig) { is.A<AdvertPlacementConfig>(); }

std::vector<CheatList> AdvertManager::Cheats() {
    const auto show = [this](const std::function<std::string()>& text) {
        return [=, this] { _dispatcher->Dispatch(CheatEvent(CheatEvent::SHOW_INFO, text())); };
    };
    CheatItems cheats{CheatButton("Debugger", [this] { _network->ShowDebugger(); }),
                      CheatButton("ShowCmp", [this] { _network->ShowConsent().Forget(); })};
    std::vector<std::shared_ptr<const AdvertConfig>> configs;
    for (const auto& config : _settings->Configs) configs.push_back(config->Get());
    std::set<std::string> placements;
    for (const auto& config : configs) {
        if (const IRequirement* missing = _checker->Test(config->Requirements)) {
            cheats.push_back(CheatButton(config->ID + " <!REQ>", show([=, this] {
                                             return fmt::format("[Advert] Test failed: {0}\n\n{1}", missing->ToString(),
                                                                Inspect(*config));
                                         })));
            continue;
        }
        for (const AdvertType type : {AdvertType::Rewarded, AdvertType::Interstitial}) {
            const AdUnit unit = config->GetAdUnit(type);
            if (unit.ID().empty()) continue;
            const auto watch = [=, this] {
                const auto placement = std::make_shared<CheatPlacementConfig>(type);
                placement->MakePlacement(*_container, config->ID, unit)->Watch().Forget();
            };
            cheats.push_back(
                CheatButton(fmt::format("Watch {}\n{} ({})", EnumToText(type), config->ID, unit.Name()), watch));
        }
        for (const auto& placement : config->Placements) placements.insert(placement->ID);
    }
    const auto inspectAll = [=, this] {
        auto sorted = configs;
        std::ranges::stable_partition(sorted,
                                      [this](const auto& config) { return _checker->Check(config->Requirements); });
        std::string text;
        for (const auto& config : sorted) text += Inspect(*config) + "\n";
        return text;
    };
    cheats.push_back(CheatRow("", {CheatButton("Inspect All", show(inspectAll)),
                                   CheatButton("Reset All", [this] { _journal->Reset(); }, CheatAction::Hide)}));
    for (const auto& placement : _placements) {
        if (placements.contains(placement->ID()))
            cheats.push_back(CheatButton(placement->ID(), show([placement] { return placement->Trace(); })));
    }
    return {{"Advert", {CheatColumn("", cheats)}, 1200}};
}

// ---- What a configuration says, and which of its conditions hold
// -----------------------------------------------------

std::string AdvertManager::Inspect(const AdvertConfig& config) const {
    JsonTree json = JsonForm<AdvertConfig>::Write(config, {});
    AddInspection(json["Requirements"], config.Requirements);
    for (size_t number = 0; const auto& placement : config.Placements) {
        JsonTree& entry = json["Placements"][number++];
        AddInspection(entry["ProduceRequirements"], placement->ProduceRequirements);
        AddInspection(entry["DisplayRequirements"], placement->DisplayRequirements);
    }
    return Json::ToText(json, true);
}

void AdvertManager::AddInspection(JsonTree& json, const Requirements& requirements) const {
    for (size_t number = 0; const auto& requirement : requirements) {
        JsonTree& entry = json[number++];
        const std::any current = _checker->EvalCurrent(*requirement);
        if (const auto* value = std::any_cast<int>(&current)) entry["EvalCurrent"] = *value;
        if (const auto* value = std::any_cast<int64_t>(&current)) entry["EvalCurrent"] = *value;
        if (const auto* value = std::any_cast<bool>(&current)) entry["EvalCurrent"] = *value;
        entry["Check"] = _checker->Check(*requirement);
        if (const auto* any = dynamic_cast<const RequirementOR*>(requirement.get()))
            AddInspection(entry["OR"], any->OR);
        if (const auto* all = dynamic_cast<const RequirementAND*>(requirement.get()))
            AddInspection(entry["AND"], all->AND);
        if (const auto* none = dynamic_cast<const RequirementNOT*>(requirement.get())) {
            JsonTree list = JsonTree::array({entry["NOT"]});
            AddInspection(list, {none->NOT});
            entry["NOT"] = list[0];
        }
    }
}

}  // namespace Game
