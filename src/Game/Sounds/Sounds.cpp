/*
 * Maps purchases, coin movements and template triggers to configured sounds. PurchaseSounds is a
 * service that keeps nothing but its injected settings; the events named in its description call
 * its handlers. PlaySound works apart from it: a click, a matching animation event or a call from
 * a template leads to DoPlay, which plays the component's own reference.
 */
#include "Game/Sounds/Sounds.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Interface/Button.h"
#include "Game/Items/GameItems.h"
#include "Game/Store/PurchaseManager.h"

namespace Game {

DESCRIBE(SoundConfig) {
    is.A<DataAsset>();
    is.A<IWindowSoundConfig>();
    is.Marked(SettingsAsset{"settings/sounds"});
    is.Stored<&SoundConfig::_windowShow>("WindowShow");
    is.Stored<&SoundConfig::_windowHide>("WindowHide");
    is.Stored<&SoundConfig::PurchaseSuccess>("PurchaseSuccess");
    is.Stored<&SoundConfig::PurchaseFail>("PurchaseFail");
    is.Stored<&SoundConfig::HardCurrencyReceive>("HardCurrencyReceive");
    is.Stored<&SoundConfig::HardCurrencySpend>("HardCurrencySpend");
}

// ---- Buying and paying ---------------------------------------------------------------------------------------------

/// Plays sounds when the player buys, earns or pays.
class PurchaseSounds final : public Object {
    DESCRIBED(PurchaseSounds)
    void OnSuccess() { PlayAudio(_sounds->PurchaseSuccess); }
    void OnFailure() { PlayAudio(_sounds->PurchaseFail); }

    /// Plays the sound of spent or received coins. Coins that fly to their counter make their own sound when they land.
    void OnTransaction(std::shared_ptr<const Transaction> transaction) {
        // Finds the first pack of hard currency; a transaction without one makes no sound here.
        const auto coins = std::ranges::find(transaction->Packs, _items->Hard, &Pack::Reference);
        // An INITIAL transaction stays silent too, even if it contains coins.
        if (coins == transaction->Packs.end() || transaction->Source == TransactionSource::INITIAL) return;
        const TransactionContext& context = *transaction->Context;
        // The sign decides: -50 plays the sound of spending, while 50 counts as received, and so
        // would 0. Received coins are heard only if the context has no AnimationSource and the
        // source it returns for this item has ended.
        if (coins->Value < 0)
            PlayAudio(_sounds->HardCurrencySpend);
        else if (!context.AnimationSource && context.GetAnimationSource(_items->Hard).HasEnded())
            PlayAudio(_sounds->HardCurrencyReceive);
    }

    SoundConfig* _sounds = nullptr;
    GameItemConfig* _items = nullptr;
};
DESCRIBE(PurchaseSounds) {
    is.Marked(Service{});
    is.Injected<&PurchaseSounds::_sounds, &PurchaseSounds::_items>();
    is.On<&PurchaseSounds::OnSuccess>(PurchaseEvent::SUCCESS);
    is.On<&PurchaseSounds::OnFailure>(PurchaseEvent::FAILURE);
    is.On<&PurchaseSounds::OnTransaction, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
}

// ---- Sounds in templates -------------------------------------------------------------------------------------------

DESCRIBE(PlaySound) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
    is.Stored<&PlaySound::_soundReference>("SoundReference");
    is.Stored<&PlaySound::_event>("Event");
    is.Callable<&PlaySound::DoPlay>("DoPlay");
}

void PlaySound::OnCreated() {
    if (auto* button = Owner().Get<Button>()) _click = button->OnClick.Listen([this] { DoPlay(); });
}

void PlaySound::OnAnimationEvent(const std::string& name) {
    // The name has to match exactly, including upper and lower case.
    if (name == _event) DoPlay();
}

}  // namespace Game
