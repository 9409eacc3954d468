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
    is.A<ICheatProvider>();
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
    Link<FeedbackPlayer>& known = _feedbacks[id];
    if (known && known != &player) return Log::Error("[Feedback] Two feedback players have the ID {}", id);
    known = &player;
}

FeedbackPlayer* FeedbackManager::FindFeedback(const std::string& id) const {
    const auto found = _feedbacks.find(id);
    return found != _feedbacks.end() ? found->second.Get() : nullptr;
}

std::vector<CheatList> FeedbackManager::Cheats() {
    CheatItems items;
    for (const auto& [preset, name] : NamesOf<Haptics::Preset>)
        items.push_back(CheatButton(std::string(name), [preset] { Current<Haptics>().Play(preset); }));
    const auto add = [&](std::string title, float& value) {
        const auto change = [&value](float chosen) { return value = chosen; };
        items.push_back(std::make_shared<CheatItem::IncrementFloat>(value, change, std::vector<float>()));
        items.back()->Title = std::move(title);
    };
    add("Amplitude", _amplitude);
    add("Frequency", _frequency);
    add("Duration", _duration);
    items.push_back(CheatButton("Play", [this] { Current<Haptics>().Play(_amplitude, _frequency, _duration); }));
    items.push_back(CheatButton("Stop", [] { Current<Haptics>().Stop(); }));
    return {{"Feedback", {CheatColumn("!Feedbacks", std::move(items))}}};
}

}  // namespace Core
