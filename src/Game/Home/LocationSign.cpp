/*
 * Fills the sign of a location with its name, state, reward and a progress bar divided into steps.
 * Both public Show methods pass their step weights to the private one, which does the common work,
 * and then set the bar: blocks for the location being built, required levels for others.
 */
#include "Game/Home/LocationSign.h"

#include <numeric>

namespace Game {

DESCRIBE(LocationSign) {
    is.A<Component>();
    is.Injected<&LocationSign::_tooltips>();
    is.Stored<&LocationSign::_state>("State");
    is.Stored<&LocationSign::_name>("Name");
    is.Stored<&LocationSign::_progress>("Progress");
    is.Stored<&LocationSign::_marks>("Marks");
    is.Stored<&LocationSign::_reward>("Reward");
}

void LocationSign::Show(const LocationUpgradeInfo& info) {
    Show(info.LocationConfig, LocationState::InProgress, info.BlocksPerStep);
    _progress->SetValue(static_cast<float>(info.GetLocationSpentBlocks()) /
                        static_cast<float>(std::max(info.GetTotalBlocks(), 1)));
}

void LocationSign::Show(const LocationConfig& location, LocationState state) {
    Show(location, state, location.StepsRequiredLevels);
    _progress->SetValue(state == LocationState::Completed ? 1 : 0);
}

void LocationSign::Show(const LocationConfig& location, LocationState state, const std::vector<int>& steps) {
    // Indexed by the value of the state, so the order must match that of `LocationState`.
    constexpr std::array States{"Closed", "InProgress", "Completed"};
    _state->SetState(States[static_cast<size_t>(state)]);
    _name->UpdateKey(location.GetLocationNameKey());
    _reward->OnClick = [this, packs = location.Reward] {
        _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &_reward->Owner()}, packs));
    };
    const auto total = static_cast<float>(std::max(std::accumulate(steps.begin(), steps.end(), 0), 1));
    int built = 0;
    for (size_t i = 0; i < _marks.size(); ++i) {
        // There is one border fewer than steps. Steps of 10, 20 and 10 put marks at 0.25 and 0.75
        // of the bar, and further marks are hidden.
        const bool isSeen = i + 1 < steps.size();
        _marks[i]->SetActive(isSeen);
        if (!isSeen) continue;
        built += steps[i];
        const Vector2 anchor{static_cast<float>(built) / total, 0.5f};
        _marks[i]->GetTransform().SetAnchors(anchor, anchor);
        // With no offset left, the mark sits exactly on its anchor.
        _marks[i]->GetTransform().SetAnchoredPosition({});
    }
}

}  // namespace Game
