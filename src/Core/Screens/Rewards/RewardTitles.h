#pragma once

#include <map>

#include "Core/Texts/LocalizationText.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// What rewards are for, by their source: the title of their screen when they come by themselves.
class RewardTitles final : public DataAsset {
    DESCRIBED(RewardTitles)
public:
    static LocalizationText Of(const std::string& source, LocalizationText otherwise = "rewardscreen.head");

private:
    std::map<std::string, LocalizationText> _titles;
};

}  // namespace Core
