#pragma once

#include <map>
#include <string>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Native/Haptics.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

class FeedbackProfile final : public ProfileRecord {
    DESCRIBED(FeedbackProfile)
public:
    bool Haptic() const { return _haptic; }
    void SetHaptic(bool isOn) { Set(_haptic, isOn); }

private:
    bool _haptic = true;
};

class FeedbackManager;

/// A haptic effect in a scene. `FeedbackManager` finds it by the name of its object.
class FeedbackPlayer final : public Component {
    DESCRIBED(FeedbackPlayer)
public:
    Haptics::Preset Preset = Haptics::Preset::LightImpact;
    void Play() const { Current<Haptics>().Play(Preset); }

private:
    void Join(FeedbackManager* manager);
};

/// Stores whether the player wants haptic feedback, and applies it. To play effects, use `Current<Haptics>()`.
class FeedbackManager final : public Object, public IGameStateContainer, public IDisposable {
    DESCRIBED(FeedbackManager)
public:
    bool Haptic() const { return _profile->Get<FeedbackProfile>().Haptic(); }
    void SetHaptic(bool isOn);

    /// Whether a device that can vibrate is connected at the moment.
    bool IsHapticSupported() const { return Current<Haptics>().IsSupported(); }

    /// Registers a haptic effect. If the ID is already in use, logs an error and keeps the first one.
    void Register(const std::string& id, FeedbackPlayer& player);
    FeedbackPlayer* FindFeedback(const std::string& id) const;

    void Clear() override { _feedbacks.clear(); }
    void Dispose() override { Current<Haptics>().Stop(); }

private:
    void Initialize() { Current<Haptics>().SetOn(Haptic()); }
    void OnApplicationFocus() { Current<Haptics>().SetFocus(true); }
    void OnApplicationUnFocus() { Current<Haptics>().SetFocus(false); }

    ProfileManager* _profile = nullptr;
    std::map<std::string, Link<FeedbackPlayer>> _feedbacks;
};

}  // namespace Core
