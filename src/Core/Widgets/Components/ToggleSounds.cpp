/*
 * Plays one of two sounds whenever a toggle changes, but only while the component is enabled.
 */
#include "Core/Core.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Interface/Toggle.h"

namespace Core {

/// Plays the sounds of the toggle on the same object.
class ToggleSounds final : public Component {
    DESCRIBED(ToggleSounds)
public:
    void OnEnabled() override {
        // The handle is kept because OnDisabled ends the listening through it.
        _changes = Link(Owner().Get<Toggle>())->OnChanged.Listen([this](bool isOn) {
            PlayAudio(isOn ? _soundOn : _soundOff);
        });
    }
    void OnDisabled() override { _changes.Release(); }

private:
    // Both defaults can be replaced by the stored "SoundOn" and "SoundOff".
    AudioReference _soundOn{"audio/toggle-1"};
    AudioReference _soundOff{"audio/toggle-2"};
    Handle _changes;
};
DESCRIBE(ToggleSounds) {
    is.A<Component>();
    is.Stored<&ToggleSounds::_soundOn>("SoundOn");
    is.Stored<&ToggleSounds::_soundOff>("SoundOff");
}

}  // namespace Core
