#include "Game/Home/LocationSign.h"

namespace Game {

DESCRIBE(LocationSign) {
    is.A<Component>();
    is.Injected<&LocationSign::_tooltips>();
    is.Stored<&LocationSign::_name>("Name");
    is.Stored<&LocationSign::_progress>("Progress");
    is.Stored<&LocationSign::_marks>("Marks");
    is.Stored<&LocationSign::_reward>("Reward");
}

void LocationSign::Show(const LocationUpgradeInfo& info) {
    const auto total = static_cast<float>(std::max(info.GetTotalBlocks(), 1));
    _name->UpdateKey(info.LocationConfig.GetLocationNameKey());
    _progress->SetValue(static_cast<float>(info.GetLocationSpentBlocks()) / total);
    _reward->OnClick = [this, packs = info.LocationConfig.Reward] {
        _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &_reward->Owner()}, packs));
    };
    int blocks = 0;
    for (size_t i = 0; i < _marks.size(); ++i) {
        const bool isSeen = i + 1 < info.BlocksPerStep.size();
        _marks[i]->SetActive(isSeen);
        if (!isSeen) continue;
        blocks += info.BlocksPerStep[i];
        const Vector2 anchor{static_cast<float>(blocks) / total, 0.5f};
        _marks[i]->GetTransform().SetAnchors(anchor, anchor);
        _marks[i]->GetTransform().SetAnchoredPosition({});
    }
}

}  // namespace Game
