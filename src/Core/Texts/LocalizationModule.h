#pragma once

#include <string>

#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Scene/Component.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Writes a text into the label beside it, and again when the language changes.
///
///     "components": { "Label": {}, "LocalizationModule": { "Key": "settings.title" } }
class LocalizationModule final : public Component, public ILocalizable {
    DESCRIBED(LocalizationModule)
public:
    const std::string& Key() const { return _text.Key; }

    void UpdateKey(LocalizationText text);
    void UpdateParameters(LocalizationParameters parameters);
    void UpdateText(std::string text);  ///< words that no language changes, like a price
    void Clear() { UpdateText(""); }

    void Localize() override;
    Signal<> OnLocalized;

private:
    void Inject();
    Label* Target() const;

    LocalizationText _text;
    Link<Label> _target;  // where it is not the one beside it
    ILocalizationManager* _manager = nullptr;
    Handle _registration;
};

}  // namespace Core
