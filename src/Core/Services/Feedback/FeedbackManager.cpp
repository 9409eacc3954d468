/*
 * Keeps the haptic setting in the player's profile and hands it to Haptics, both when the profile
 * has loaded and when the setting is changed here. Players in a scene register under their
 * object's name once the manager is injected into them, and can then be looked up by that name.
 */
#include "Core/Services/Feedback/FeedbackManager.h"

#include "Core/Basics/Setup/ApplicationEventSignal.h"

namespace Core {

DESCRIBE(FeedbackProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&FeedbackProfile::_haptic>("Haptic");
}
DESCRIBE(FeedbackPlayer) {
    is.A<Component>();
    is.Stored<&FeedbackPlayer::Preset>("Preset");
    is.InjectedBy<&FeedbackPlayer::Join>();
}
DESCRIBE(FeedbackManager) {
    is.A<IGameStateContainer>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Injected<&FeedbackManager::_profile>();
    is.On<&FeedbackManager::Initialize>(ProfileEventSignal::LOADED);
    is.On<&FeedbackManager::OnApplicationFocus>(ApplicationEventSignal::FOCUS);
    is.On<&FeedbackManager::OnApplicationUnFocus>(ApplicationEventSignal::UNFOCUS);
}

void FeedbackPlayer::Join(FeedbackManager* manager) { manager->Register(Owner().Name, *this); }

void FeedbackManager::SetHaptic(bool isOn) {
    _profile->Get<FeedbackProfile>().SetHaptic(isOn);
    Current<Haptics>().SetOn(isOn);
}

void FeedbackManager::Register(const std::string& id, FeedbackPlayer& player) {
    Link<FeedbackPlayer>& registered = _feedbacks[id];
    // An empty link can be taken over, and registering the same player again changes nothing.
    if (registered && registered != &player) return Log::Error("[Feedback] Two feedback players have the ID {}", id);
    registered = &player;
}

FeedbackPlayer* FeedbackManager::FindFeedback(const std::string& id) const {
    const auto found = _feedbacks.find(id);
    // An unknown ID gives null, and unlike Register this adds no entry to the map.
    return found != _feedbacks.end() ? found->second.Get() : nullptr;
}

}  // namespace Core
