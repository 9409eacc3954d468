/*
 * Creates a model for each configured guest and passes on what the active ones contribute: tokens
 * for levels and widgets for home. Nothing is cached, so each call reflects the current stages.
 */
#include "Game/AngryGuest/AngryGuestManager.h"

#include <algorithm>

#include "Game/AngryGuest/AngryGuestWindows.h"

namespace Game {

DESCRIBE(AngryGuestManager) {
    is.A<ILevelFollower>();
    is.A<IWidgetSource>();
    is.Marked(Service{});
    is.Injected<&AngryGuestManager::_config, &AngryGuestManager::_container>();
    is.On<&AngryGuestManager::InitializeAngryGuest>(ProfileEventSignal::LOADED);
}

// The models keep their progress in the profile, so they are made only after it has loaded. Until
// then the list of guests is empty.
void AngryGuestManager::InitializeAngryGuest() {
    for (const auto& config : _config->AngryGuests)
        _guests.push_back(_container->Make<AngryGuestModel>(std::shared_ptr<const AngryGuestConfig>(config)));
}

std::vector<std::shared_ptr<AngryGuestModel>> AngryGuestManager::ActiveAngryGuests() const {
    std::vector<std::shared_ptr<AngryGuestModel>> active;
    std::ranges::copy_if(_guests, std::back_inserter(active), &AngryGuestModel::IsActive);
    return active;
}

/// Returns a token for each guest whose order is still running.
Packs AngryGuestManager::GetRewardForLevel(int) const {
    Packs tokens;
    for (const auto& guest : ActiveAngryGuests()) {
        // An order that is only announced, has expired or already has all its tokens earns
        // nothing. Two guests with running orders give two packs, one for each guest's own item.
        if (guest->Stage() == AngryGuestStage::Accepted) tokens.push_back(ConsumablePack(guest->Config().TokenItem, 1));
    }
    return tokens;
}

AngryGuestManager::Widgets AngryGuestManager::GetWidgets() const {
    Widgets widgets;
    for (const auto& guest : ActiveAngryGuests()) {
        // An empty address in the configuration means that the guest has no widget.
        if (!guest->Config().Widget.empty()) widgets.push_back(std::make_shared<AngryGuestWidgetModel>(guest));
    }
    return widgets;
}

}  // namespace Game
