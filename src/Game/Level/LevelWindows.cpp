#include "Game/Level/LevelWindows.h"

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Native/Haptics.h"
#include "Game/Board/BoardRules.h"
#include "Game/Stage/Pictures.h"

namespace Game {

// ---- The level is won ----------------------------------------------------------------------------------------------

DESCRIBE(WinWindowModel) { is.A<QuestionModel<WinAnswer>>(); }
DESCRIBE(WinWindow) {
    is.A<Window<WinWindowModel>>();
    is.A<IWidgetVisibilityController>();
    is.Injected<&WinWindow::_home>(Optional);
    is.Stored<&WinWindow::_stars>("Stars");
    is.Stored<&WinWindow::_header>("Header");
    is.Stored<&WinWindow::_rewards>("Rewards");
    is.Stored<&WinWindow::_advert>("Advert");
    is.Stored<&WinWindow::_getX2>("GetX2");
}

void WinWindowModel::PlayRewardedAdWatched(Packs rewards) {
    AskAgain();
    OnDoubled(rewards);
}

Task<> WinWindow::OnInitialize() {
    _advert->SetWanted(Model()->ShowX2);
    _getX2->OnClick = [this] { Model()->Give(WinAnswer::GetX2); };
    _doubled = Model()->OnDoubled.Listen([this](const Packs& rewards) { ShowDoubled(rewards).Forget(); });
    return WindowView::OnInitialize();
}

Task<> WinWindow::ShowInitiation(CancelToken token) {
    constexpr size_t MaxRewards = 4;
    Packs rewards = Model()->Rewards;
    if (rewards.size() > MaxRewards) rewards.resize(MaxRewards);
    _header->UpdateParameters({Model()->Level});
    Current<Haptics>().Play(Haptics::Preset::Success);
    co_await _rewards->Spawn(rewards, token);
    _showing = CancelSource({Model()->CancellationToken()});
    ShowStars(Model()->CancellationToken()).Forget();
    ShowRewardsLater(_showing.Token()).Forget();
    co_await WindowView::ShowInitiation(token);
}

/// Shows the stars one by one on the beats of the fanfare. Each one sounds a step higher.
Task<> WinWindow::ShowStars(CancelToken token) {
    for (const auto& star : _stars) star->GetTransform().SetLocalScale(0);
    double pause = 0.375;
    for (const auto& star : _stars) {
        co_await Delay(std::exchange(pause, 0.25), token);
        ScaleTo(star->GetTransform(), 1, 0.35f).Ease(Ease::OutBack);
        PlayAudio("audio/star");
    }
}

/// Animates the rewards after a pause, so that the player sees the rest of the window first.
Task<> WinWindow::ShowRewardsLater(CancelToken token) {
    co_await Delay(2.5, token);
    for (auto* view : _rewards->ActiveInstances<ItemPackView>()) view->Show();
}

/// Shows the new amounts, and animates only those that have changed.
Task<> WinWindow::ShowDoubled(Packs rewards) {
    _showing.Cancel();
    _advert->SetWanted(false);
    Packs before;
    for (const auto* view : _rewards->ActiveInstances<ItemPackView>()) before.push_back(view->Model);
    co_await _rewards->Spawn(rewards);
    for (auto* view : _rewards->ActiveInstances<ItemPackView>()) {
        if (Contains(before, view->Model))
            view->ForceIdle();
        else
            view->Show();
    }
}

// ---- The hand is full ----------------------------------------------------------------------------------------------

DESCRIBE(OutOfSpaceWindowModel) { is.A<QuestionModel<OutOfSpaceAnswer>>(); }
DESCRIBE(OutOfSpaceWindow) {
    is.A<Window<OutOfSpaceWindowModel>>();
    is.Injected<&OutOfSpaceWindow::_items>();
    is.Injected<&OutOfSpaceWindow::_bank>(Optional);
    is.Stored<&OutOfSpaceWindow::_hand>("Hand");
    is.Stored<&OutOfSpaceWindow::_sentence>("Sentence");
    is.Stored<&OutOfSpaceWindow::_continue>("Continue");
    is.Stored<&OutOfSpaceWindow::_continueWithAd>("ContinueWithAd");
    is.Stored<&OutOfSpaceWindow::_price>("Price");
    is.Stored<&OutOfSpaceWindow::_advert>("Advert");
    is.Stored<&OutOfSpaceWindow::_offerPlaceholder>("OfferPlaceholder");
    is.Stored<&OutOfSpaceWindow::_art>("Art");
}

/// Places the window higher if an offer is shown below it.
Task<> OutOfSpaceWindow::OnInitialize() {
    constexpr float RoomForOffer = 200;
    _offerPlaceholder->SetActive(Model()->ShowOffer);
    _advert->SetWanted(Model()->ShowAd);
    GetTransform().SetAnchoredPosition({0, Model()->ShowOffer ? RoomForOffer : 0});
    _price->Setup(Model()->ContinueCost);
    _continue->Owner().Get<Button>()->IsInteractable = _bank || _items->Has(Model()->ContinueCost);
    ShowHand();
    _art->Owner().SetAsFirstSibling();  // behind the awning
    ShowArt();
    _continue->OnClick = [this] { Model()->Give(OutOfSpaceAnswer::Continue); };
    _continueWithAd->OnClick = [this] { Model()->Give(OutOfSpaceAnswer::ContinueWithAd); };
    return WindowView::OnInitialize();
}

/// Shows the picture unless an advert or an offer takes its room. An advert may become ready while the window is open.
void OutOfSpaceWindow::ShowArt() {
    if (!Model()) return;
    const char* state = _advert->IsReady() || Model()->ShowOffer ? "art_disabled" : "art_enabled";
    if (_art->State() != state) _art->SetState(state);
}

/// Shows the blocks as they lie in the hand, since the last ones go to the shelf. If three of a colour have not become
/// a dish, the text mentions the tray, which the player may have overlooked.
void OutOfSpaceWindow::ShowHand() {
    const HandModel& hand = Model()->Hand;
    const auto makesADish = [](const ColourCounts::Entry& entry) { return entry.Count >= BlocksForADish; };
    const bool isUnordered = std::ranges::any_of(hand.GetBlocks(), makesADish);
    _sentence->UpdateKey(isUnordered ? "out-of-space.unordered" : "out-of-space.text");
    std::vector<BlockType> row = hand.Row();
    if (row.size() > _hand.size()) row.erase(row.begin(), row.end() - std::ssize(_hand));  // overfilled by tied blocks
    for (size_t i = 0; i < _hand.size(); ++i) {
        _hand[i]->Owner().SetActive(i < row.size());
        if (i < row.size()) _hand[i]->sprite = Current<Assets>().Load<const Sprite>(PictureOf(row[i]));
    }
}

// ---- The level is lost ---------------------------------------------------------------------------------------------

DESCRIBE(TryAgainWindowModel) { is.A<QuestionModel<TryAgainAnswer>>(); }
DESCRIBE(TryAgainWindow) {
    is.A<Window<TryAgainWindowModel>>();
    is.Injected<&TryAgainWindow::_lives>();
    is.Stored<&TryAgainWindow::_tryAgain>("TryAgain");
    is.Stored<&TryAgainWindow::_header>("Header");
    is.Stored<&TryAgainWindow::_lifeState>("Lives");
    is.On<&TryAgainWindow::ShowLives>(ItemEvent::CHANGE);
}

Task<> TryAgainWindow::OnInitialize() {
    _tryAgain->OnClick = [this] { Model()->Give(TryAgainAnswer::TryAgain); };
    _header->UpdateParameters({Model()->Level});
    ShowLives();
    Keep(_lives->OnUnlimitedLivesChanged.Listen([this] { ShowLives(); }));
    return WindowView::OnInitialize();
}

/// Shows whether a life was lost. While the window is open, unlimited lives may run out, and the lost life may
/// recharge; then none is shown as lost.
void TryAgainWindow::ShowLives() {
    if (!Model()) return;
    const bool isGone = Model()->HasCostLife && !_lives->LivesIsFull();
    _lifeState->SetState(_lives->HasUnlimitedLives() ? "unlimited" : isGone ? "one" : "all");
}

}  // namespace Game
