#pragma once

#include <map>

#include "Core/Texts/LocalizationText.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Titles for the reward screen, by the source of the rewards.
class RewardTitles final : public DataAsset {
    DESCRIBED(RewardTitles)
public:
    static LocalizationText Of(const std::string& source, LocalizationText defaultTitle = "rewardscreen.head");

private:
    std::map<std::string, LocalizationText> _titles;
};

}  // namespace Core
