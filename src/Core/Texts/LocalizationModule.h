#pragma once

#include <string>

#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Basics/Signal.h"
#include "Engine/Scene/Component.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Shows a text in the label of the same object, and updates it when the language changes.
///
///     "components": { "Label": {}, "LocalizationModule": { "Key": "settings.title" } }
class LocalizationModule final : public Component, public ILocalizable {
    DESCRIBED(LocalizationModule)
public:
    const std::string& Key() const { return _text.Key; }

    void UpdateKey(LocalizationText text);
    void UpdateParameters(LocalizationParameters parameters);
    void UpdateText(std::string text);  ///< shows a text that is the same in all languages, like a price
    void Clear() { UpdateText(""); }

    void Localize() override;
    Signal<> OnLocalized;

private:
    void Inject();
    Label* Target() const;

    LocalizationText _text;
    Link<Label> _target;  // null for the label of the same object
    ILocalizationManager* _manager = nullptr;
    Handle _registration;
};

}  // namespace Core
