/*
 * Runs the popup in which a player buys missing lives, chooses an advert for one, or waits. Clicks
 * put an answer into the model, which RefillLivesFlow awaits and acts on; the purchase for coins
 * is made here. Bought lives count as owned at once, so the transaction and fly handlers track how
 * many are still in flight, and the hearts show the rest. OnUpdate derives the state from these
 * numbers and starts closing when it turns to full.
 */
#include "Game/Lives/RefillLivesWindow.h"

#include <fmt/format.h>

#include "Core/Basics/Time/Time.h"

namespace Game {

DESCRIBE(RefillLivesWindowModel) { is.A<QuestionModel<RefillLivesAnswer>>(); }
DESCRIBE(RefillLivesWindow) {
    is.A<Window<RefillLivesWindowModel>>();
    is.Injected<&RefillLivesWindow::_lives, &RefillLivesWindow::_items, &RefillLivesWindow::_statistics>();
    is.Injected<&RefillLivesWindow::_bank>(Optional);
    is.Stored<&RefillLivesWindow::_state>("State");
    is.Stored<&RefillLivesWindow::_hearts>("Hearts");
    is.Stored<&RefillLivesWindow::_price>("Price");
    is.Stored<&RefillLivesWindow::_missing>("Missing");
    is.Stored<&RefillLivesWindow::_nextLife>("NextLife");
    is.Stored<&RefillLivesWindow::_unlimited>("Unlimited");
    is.Stored<&RefillLivesWindow::_refill>("Refill");
    is.Stored<&RefillLivesWindow::_watch>("Watch");
    is.Stored<&RefillLivesWindow::_advert>("Advert");
    is.Stored<&RefillLivesWindow::_arrivals>("Arrivals");
    is.On<&RefillLivesWindow::OnTransaction, &TransactionEvent::Transaction>(TransactionEvent::COMPLETE);
    is.On<&RefillLivesWindow::OnFly>(FlyEvent::COMPLETE);
}

/// If the player cannot pay, the button opens the bank. After a purchase, the window stays open while the lives arrive.
Task<> RefillLivesWindow::OnInitialize() {
    // OnUpdate closes on a change from waiting to full, so starting with false keeps a window open
    // that is opened with full lives.
    _flying = 0;
    _isWaiting = false;
    _refill->OnClick = [this] {
        if (_lives->LivesIsFull()) return;  // already bought, and still on their way
        // Read before the purchase, because the cost depends on the missing lives, which the
        // purchase refills.
        const int price = _lives->LivesCost();
        if (!_lives->TryBuyLives()) return Answer(RefillLivesAnswer::OpenBank);
        Track("refill_lives_popup_buy", price);
        // Unlike Answer, this does not hide the window; CloseSoon does so later.
        Model()->Give(RefillLivesAnswer::BoughtLives);
    };
    _watch->OnClick = [this] {
        if (!_lives->LivesIsFull()) Answer(RefillLivesAnswer::WatchAds);
    };
    _advert->SetPlacement(Model()->Options.Advert);
    _advert->SetWanted(!_lives->LivesIsFull());
    // Comes after the advert is set up, because State asks it whether it is ready.
    OnUpdate();
    return WindowView::OnInitialize();
}

Task<> RefillLivesWindow::ShowInitiation(CancelToken token) {
    Track("refill_lives_popup_open", _lives->LivesCost());
    return WindowView::ShowInitiation(std::move(token));
}

void RefillLivesWindow::Track(const std::string& event, int price) const {
    const auto& game = Model()->Options.GameId;
    const ZUV::Values values{
        {"source", Model()->Source}, {"price", price}, {"game_id", game ? JsonTree(*game) : JsonTree()}};
    _statistics->LogEvent(event, values);
}

void RefillLivesWindow::Answer(RefillLivesAnswer answer) {
    Model()->Give(answer);
    Hide().Forget();
}

/// Counts new lives as flying, so that each heart is filled only when its life has landed.
Task<> RefillLivesWindow::OnTransaction(std::shared_ptr<const Transaction> transaction) {
    const Task<> arrival = transaction->Context->GetAnimationSource(_items->Lives);
    if (arrival.HasEnded()) co_return;
    for (const Pack& pack : transaction->Packs) {
        // With 5 lives owned and a pack of 3, SeenLives starts at 2 and rises with each landing. A
        // negative value counts as 0.
        if (pack.Kind == PackKind::Consumable && pack.Reference == _items->Lives)
            _flying = static_cast<int>(std::max<int64_t>(pack.Value, 0));
    }
    co_await arrival;
    // Clears what is left if fewer landings were reported than lives counted.
    _flying = 0;
}

void RefillLivesWindow::OnFly(const FlyEvent& event) {
    if (event.ItemReference == _items->Lives && _flying > 0) --_flying;
}

// Unlimited lives come first, even if the lives are full. Lives in flight still count as not full.
const char* RefillLivesWindow::State() const {
    if (_lives->HasUnlimitedLives()) return "UnlimitedLives";
    if (_lives->LivesIsFull() && _flying == 0) return "FullLives";
    return _advert->IsReady() ? "NotFullLivesAds" : "NotFullLives";
}

/// Closes the window once all lives have arrived and none are unlimited, since there is nothing left to wait for.
Task<> RefillLivesWindow::CloseSoon() {
    co_await Delay(0.5, Model()->CancellationToken());
    // The state may have changed during the delay, so it is checked again.
    if (!_isWaiting) Hide().Forget();
}

void RefillLivesWindow::OnUpdate() {
    if (!Model()) return;
    const std::string state = State();
    if (_state->State() != state) _state->SetState(state);
    const bool isWaiting = state != "FullLives";
    // The exchange returns the old value, so closing starts once per change and not on each
    // update.
    if (std::exchange(_isWaiting, isWaiting) && !isWaiting) CloseSoon().Forget();
    for (size_t i = 0; i < _hearts.size(); ++i) {
        const char* heart = static_cast<int>(i) < SeenLives() ? "Full" : "Empty";
        if (_hearts[i]->State() != heart) _hearts[i]->SetState(heart);
    }
    // With a bank, the button works even without enough coins, since it then leads there.
    _refill->Owner().Get<Button>()->IsInteractable = _bank || _lives->CanBuyLives();
    if (_flying == 0) _arrivals->FirstFree = static_cast<size_t>(SeenLives());
    if (!_lives->LivesIsFull()) {  // otherwise the last values stay visible while the window closes
        _price->Text = std::to_string(_lives->LivesCost());
        _missing->Text = fmt::format("+{}", _lives->MissedLivesAmount());
        _nextLife->Text = Time::WidgetFormat(_lives->RemainingRechargeTime());
    }
    _unlimited->Text = Time::WidgetFormat(_lives->UnlimitedLivesRemainingTime());
}

}  // namespace Game
