#include "Core/Screens/Rewards/RewardTitles.h"

namespace Core {

DESCRIBE(RewardTitles) {
    is.A<DataAsset>();
    is.Stored<&RewardTitles::_titles>("Titles");
}

LocalizationText RewardTitles::Of(const std::string& source, LocalizationText otherwise) {
    const auto known = Current<Assets>().Load<const RewardTitles>("settings/reward-titles");
    const auto title = known->_titles.find(source);
    return title != known->_titles.end() ? title->second : otherwise;
}

}  // namespace Core
