/*
 * Looks up the title for a reward source in the map stored in the "settings/reward-titles" asset;
 * a source without an entry gets the caller's default.
 */
#include "Core/Screens/Rewards/RewardTitles.h"

namespace Core {

DESCRIBE(RewardTitles) {
    is.A<DataAsset>();
    is.Stored<&RewardTitles::_titles>("Titles");
}

LocalizationText RewardTitles::Of(const std::string& source, LocalizationText defaultTitle) {
    const auto titles = Current<Assets>().Load<const RewardTitles>("settings/reward-titles");
    const auto title = titles->_titles.find(source);
    return title != titles->_titles.end() ? title->second : defaultTitle;
}

}  // namespace Core
