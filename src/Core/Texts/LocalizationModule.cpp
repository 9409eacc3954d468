/*
 * Connects a label to the localization manager. Injection registers the module and shows the text
 * at once; later changes of the key, the parameters or the language all go through `Localize`,
 * which does nothing without a key, a label or a manager.
 */
#include "Core/Texts/LocalizationModule.h"

#include "Engine/Basics/SignalForm.h"

namespace Core {

DESCRIBE(LocalizationModule) {
    is.A<Component>();
    is.A<ILocalizable>();
    is.Injected<&LocalizationModule::_manager>(Optional);
    is.InjectedBy<&LocalizationModule::Inject>();
    is.Stored<&LocalizationModule::_text>("Key");
    is.Stored<&LocalizationModule::_target>("Target");
    is.Stored<&LocalizationModule::OnLocalized>("OnLocalized");
}

void LocalizationModule::Inject() {
    if (_manager) _registration = _manager->AddLocalizable(*this);
    Localize();
}

void LocalizationModule::UpdateKey(LocalizationText text) {
    _text = std::move(text);
    Localize();
}

void LocalizationModule::UpdateParameters(LocalizationParameters parameters) {
    _text.Parameters = std::move(parameters);
    Localize();
}

void LocalizationModule::UpdateText(std::string text) {
    // Without a key, `Localize` leaves the label alone, so a change of language doesn't overwrite
    // the literal text.
    _text.Key.clear();
    if (Label* label = Target()) label->Text = std::move(text);
}

void LocalizationModule::Localize() {
    Label* label = Target();
    if (!_text.IsValid() || !label || !_manager) return;
    label->Text = _manager->Localize(_text);
    OnLocalized();
}

// A label chosen in the stored data takes precedence.
Label* LocalizationModule::Target() const { return _target ? _target.Get() : Owner().Get<Label>(); }

}  // namespace Core
