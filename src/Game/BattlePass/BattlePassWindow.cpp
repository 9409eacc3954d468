/*
 * Drives the road of the pass, from the treats beside it to the sale of the ticket. Opening first
 * spawns the stops and draws the token count that was saved last, then unlocks paid treats and
 * animates to the current count. Each shown count goes through ShowTokens, which passes a change
 * of level to ShowReached and so to the stops and their treats. Taps travel the other way, through
 * callbacks from treat to stop to window. The pointers to the stops are taken only after spawning,
 * and collecting, unlocking and driving rely on them.
 */
#include "Game/BattlePass/BattlePassWindow.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Sound/IAudioManager.h"

namespace Game {

DESCRIBE(BattlePassTreat) {
    is.A<ListViewComponent<BattlePassTreatModel>>();
    is.A<ILocalizable>();
    is.Injected<&BattlePassTreat::_tooltips>();
    is.InjectedBy<&BattlePassTreat::Inject>(Optional);
    is.Stored<&BattlePassTreat::_look>("Look");
    is.Stored<&BattlePassTreat::_animator>("Animator");
    is.Stored<&BattlePassTreat::_icon>("Icon");
    is.Stored<&BattlePassTreat::_amount>("Amount");
    is.Stored<&BattlePassTreat::_combined>("Combined");
    is.Stored<&BattlePassTreat::_flyPacks>("FlyPacks");
    is.Stored<&BattlePassTreat::_button>("Button");
}
DESCRIBE(BattlePassLevelItem) {
    is.A<ListViewComponent<BattlePassLevel>>();
    is.Stored<&BattlePassLevelItem::_look>("Look");
    is.Stored<&BattlePassLevelItem::_animator>("Animator");
    is.Stored<&BattlePassLevelItem::_tutorialTarget>("TutorialTarget");
    is.Stored<&BattlePassLevelItem::_number>("Number");
    is.Stored<&BattlePassLevelItem::_line>("Line");
    is.Stored<&BattlePassLevelItem::_free>("Free");
    is.Stored<&BattlePassLevelItem::_paid>("Paid");
}
DESCRIBE(BattlePassWindow) {
    is.A<Window<BattlePassWindowModel>>();
    is.Injected<&BattlePassWindow::_purchases, &BattlePassWindow::_checker>();
    is.On<&BattlePassWindow::UnlockPaidTreats>(TransactionEvent::COMPLETE);
    is.On<&BattlePassWindow::UpdatePrice>(PurchaseEvent::READY);
    is.Stored<&BattlePassWindow::_progress>("Progress");
    is.Stored<&BattlePassWindow::_stop>("Stop");
    is.Stored<&BattlePassWindow::_bar>("Bar");
    is.Stored<&BattlePassWindow::_barAnimator>("BarAnimator");
    is.Stored<&BattlePassWindow::_counter>("Counter");
    is.Stored<&BattlePassWindow::_timer>("Timer");
    is.Stored<&BattlePassWindow::_view>("View");
    is.Stored<&BattlePassWindow::_levels>("Levels");
    is.Stored<&BattlePassWindow::_road>("Road");
    is.Stored<&BattlePassWindow::_driven>("Driven");
    is.Stored<&BattlePassWindow::_drivenAnimator>("DrivenAnimator");
    is.Stored<&BattlePassWindow::_cook>("Cook");
    is.Stored<&BattlePassWindow::_cookAnimator>("CookAnimator");
    is.Stored<&BattlePassWindow::_footer>("Foot");
    is.Stored<&BattlePassWindow::_price>("Price");
    is.Stored<&BattlePassWindow::_buy>("Buy");
    is.Stored<&BattlePassWindow::_info>("Info");
    is.Stored<&BattlePassWindow::_scrollRequirements, PolymorphicList<IRequirement>>("ScrollRequirements");
}
DESCRIBE(BattlePassPurchaseWindow) {
    is.A<Window<BattlePassPurchaseWindowModel>>();
    is.Injected<&BattlePassPurchaseWindow::_purchases>();
    is.On<&BattlePassPurchaseWindow::UpdatePrice>(PurchaseEvent::READY);
    is.Stored<&BattlePassPurchaseWindow::_price>("Price");
    is.Stored<&BattlePassPurchaseWindow::_rewards>("Rewards");
    is.Stored<&BattlePassPurchaseWindow::_rewardsRow>("Now");
    is.Stored<&BattlePassPurchaseWindow::_noAds>("NoAds");
    is.Stored<&BattlePassPurchaseWindow::_timer>("Timer");
    is.Stored<&BattlePassPurchaseWindow::_buy>("Buy");
}
DESCRIBE(BattlePassInfoWindow) { is.A<Window<BattlePassInfoWindowModel>>(); }

// ---- A treat -------------------------------------------------------------------------------------------------------

void BattlePassTreat::Inject(ILocalizationManager* texts) {
    // The injection is optional, so this can be null; the treat is then not registered for changes
    // of language.
    if (texts) _language = texts->AddLocalizable(*this);
}

Task<> BattlePassTreat::OnInitialize(CancelToken) {
    // Asks what the pass shows, not what was bought. A ticket that was bought but not yet
    // celebrated leaves the paid treats locked here, so that Unlock has something to change.
    _isUnlocked = Model.Lane == BattlePassLane::Free || Model.Pass->IsPaidVisual();
    _button->OnClick = [this] { return OnClick(); };
    _animator->Rebind();
    return Done();
}

void BattlePassTreat::Unlock() {
    // The sound plays only for a treat that was locked until now and whose stop is reached, so a
    // repeated call stays silent. The look is refreshed in any case.
    if (!std::exchange(_isUnlocked, true) && _isReached) PlayAudio("audio/treat-ready");
    Refresh();
}

Task<> BattlePassTreat::AnimateCollection() {
    // The look is refreshed only after the packs have been spawned.
    co_await _flyPacks->Spawn(Model.Config().Reward, LifeToken());
    Refresh();
}

void BattlePassTreat::Refresh() {
    const bool isCollected = Model.Pass->Record().IsCollected(Model.Level, Model.Lane);
    // The order of the tests matters. A collected treat stays "collected" whatever else holds, and
    // a paid treat without the ticket is "default" until its stop is reached, and only then
    // "locked".
    const char* state = isCollected ? "collected" : !_isReached ? "default" : _isUnlocked ? "ready" : "locked";
    // Refresh also runs when nothing has changed, for example after a change of language, so the
    // current state is not set again.
    if (_look->State() != state) _look->SetState(state);
    _animator->SetBool("locked", !_isUnlocked);
    // This is the exact opposite of "ready_to_collect". Neither looks at the record, so a treat
    // that was collected while reached and unlocked has both "ready_to_collect" and "collected"
    // set.
    _animator->SetBool("unleashed", !_isReached || !_isUnlocked);
    _animator->SetBool("ready_to_collect", _isReached && _isUnlocked);
    _animator->SetBool("collected", isCollected);
    // The string view makes this a comparison of characters; two plain pointers would be compared
    // by address. Each state but "ready" is drawn pale.
    ShowReward(state != std::string_view("ready"));
}

/// Returns how far a chest must be raised to be in the middle of its plate or card, as a part of the picture's height.
/// In the pictures, chests of all sizes stand on the same line.
static float LiftToMiddle(std::string_view icon) {
    return icon == "chest-small" ? 0.14f : icon == "chest-medium" ? 0.07f : 0;
}

/// Shows a single pack as it is, and several packs as a gift or chest. A gift or chest is drawn larger than a single
/// pack, but smaller on the plate of a treat that can be collected.
void BattlePassTreat::ShowReward(bool isPale) {
    const Packs& packs = Model.Config().Reward;
    // An empty reward counts as a gift as well, so front() below is only called when there is a
    // pack.
    const bool isSingle = packs.size() == 1;
    _amount->Owner().SetActive(isSingle);
    _combined->Owner().SetActive(!isSingle);
    Transform& transform = _icon->GetTransform();
    if (isSingle) {
        const Pack& pack = packs.front();
        const bool isUnlimited = pack.Kind == PackKind::Unlimited;
        const char* look = isPale ? (isUnlimited ? "unlimited-locked" : "locked") : isUnlimited ? "unlimited" : "";
        // Both branches use the same image, so each sets scale and pivot and leaves nothing behind
        // from the other.
        transform.SetLocalScale(1);
        transform.SetPivot({0.5f, 0.5f});
        _icon->sprite = pack.Reference.Load()->GetSpriteData(look).Sprite;
        _amount->Text = FormatPack(pack, Format::DigitGrouping);
    } else {
        const std::string& chest = Model.Config().Icon;
        _combined->Initialize(packs);
        transform.SetLocalScale(isPale ? 1.22f : 0.92f);
        // Lowering the pivot raises the picture: a small chest gets 0.5 - 0.14 = 0.36.
        transform.SetPivot({0.5f, 0.5f - LiftToMiddle(chest)});
        _icon->sprite = Current<Assets>().Load<const Sprite>("art/icons/" + chest + (isPale ? "-locked" : ""));
    }
}

/// Collects the treat. For a gift that cannot be collected yet, shows its content.
Task<> BattlePassTreat::OnClick() {
    const Packs& packs = Model.Config().Reward;
    // A single pack passes its tap on in every state, and the window decides whether to collect,
    // offer the ticket or do nothing. A gift does so only when "ready", so a tap on a locked or
    // collected one shows the tooltip and does not lead to the ticket.
    if (packs.size() == 1 || _look->State() == "ready") return Model.OnTap();
    _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = &Owner(), .Position = TooltipPosition::Above}, packs));
    return Done();
}

// ---- A stop --------------------------------------------------------------------------------------------------------

Task<> BattlePassLevelItem::OnInitialize(CancelToken token) {
    _number->Text = std::to_string(Model.Index + 1);  // players count from 1
    // The last stop has no road behind it.
    _line->SetActive(Model.Index < Model.Pass->LastLevel());
    _tutorialTarget->SetId(Model.Config().TutorialMilestone ? "battle_pass.milestone.tutorial_target" : "");
    _animator->Rebind();
    // The two lanes load side by side. ShowTreat handles its own errors, so a failure in one lane
    // does not stop the other, while a cancellation still ends both.
    return WhenAll(ShowTreat(BattlePassLane::Free, token), ShowTreat(BattlePassLane::Paid, token));
}

/// Creates the view of a treat. If this fails, only this treat is missing.
Task<> BattlePassLevelItem::ShowTreat(BattlePassLane lane, CancelToken token) {
    const auto templateOf = [this, lane](const BattlePassTreatModel& treat) {
        return treat.Config().View.empty() ? GetList(lane)->Element : treat.Config().View;
    };
    // Holds one treat or none. An empty lane is spawned too, with nothing in it.
    std::vector<BattlePassTreatModel> treats;
    if (Model.Config().In(lane).Exists())
        treats.push_back({Model.Pass, Model.Index, lane, [this, lane] { return Model.OnTap(Model.Index, lane); }});
    try {
        co_await GetList(lane)->Spawn(treats, token, templateOf);
    } catch (const Canceled&) { throw; } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        // Removes what may have been spawned before the error, so that Treat finds nothing in this
        // lane.
        GetList(lane)->Clear();
    }
}

BattlePassTreat* BattlePassLevelItem::Treat(BattlePassLane lane) const {
    // ShowTreat spawns at most one treat in a lane, so the first is the only one. Callers that go
    // through all stops must expect null.
    const auto treats = GetList(lane)->ActiveInstances<BattlePassTreat>();
    return treats.empty() ? nullptr : treats.front();
}

// With level 2 reached, the indices 0 to 2 are "done", 3 is "next" and the others are "ahead".
// With -1, no stop is done and index 0 is "next".
void BattlePassLevelItem::Show(int reachedLevel) {
    const bool isReached = Model.Index <= reachedLevel;
    _look->SetState(isReached ? "done" : Model.Index == reachedLevel + 1 ? "next" : "ahead");
    _animator->SetBool("completed", isReached);
    for (const auto lane : {BattlePassLane::Free, BattlePassLane::Paid})
        if (BattlePassTreat* treat = Treat(lane)) treat->SetReached(isReached);
}

// ---- The road ------------------------------------------------------------------------------------------------------

namespace {

// Distances along the road. The way to the first stop is shorter than the others, so PositionOf
// scales negative levels differently: -1 gives 262 - 110 = 152, -0.5 gives 207, 0 gives 262 and
// 1.5 gives 262 + 366 = 628.
constexpr float Pitch = 244, FirstStop = 262, BeforeFirstStop = 110;

/// Returns the position of a level on the road, measured from the top. For -1, this is where the cook waits before the
/// first stop.
float PositionOf(float level) { return FirstStop + (level < 0 ? level * BeforeFirstStop : level * Pitch); }

}  // namespace

Task<> BattlePassWindow::OnInitialize() {
    const auto pass = Model()->Pass;
    // AnimateProgress turns this off while the cook drives and then restores the value found here.
    _view->IsInteractable = _checker->Check(_scrollRequirements);
    for (const auto& animator : {_barAnimator, _drivenAnimator, _cookAnimator}) animator->Rebind();
    _timer->Countdown([pass] { return pass->Countdown(); });
    UpdatePrice();
    _buy->OnClick = [this] { return Buy("paid_line"); };
    _info->OnClick = [pass] { pass->ShowInfoScreen(); };
    return WindowView::OnInitialize();
}

void BattlePassWindow::UpdatePrice() {
    // The event that prices are ready can arrive while the window has no model. OnInitialize calls
    // this too, so the text is set without waiting for the event.
    if (Model()) _price->UpdateKey({"pass.ticket.buy", {_purchases->GetPrice(Model()->Pass->Config().Product)}});
}

Task<> BattlePassWindow::ShowInitiation(CancelToken token) {
    const auto pass = Model()->Pass;
    std::vector<BattlePassLevel> levels;
    // LastLevel is an index, not a count, so it is included.
    for (int level = 0; level <= pass->LastLevel(); ++level)
        levels.push_back({pass, level, [this](int index, BattlePassLane lane) { return Collect(index, lane); }});
    // The footer stays while a purchase has not been shown yet, because UnlockOneByOne lets it
    // sink later.
    LayOut(!pass->IsPaidVisual());
    co_await _levels->Spawn(levels, token, [this](const BattlePassLevel& level) {
        return level.Config().View.empty() ? _levels->Element : level.Config().View;
    });
    // Must follow the spawning and come before ShowTokens, which passes the reached level on to
    // these stops.
    _stops = _levels->ActiveInstances<BattlePassLevelItem>();
    // Forgetting the level makes the next ShowTokens update all stops even if the level is the
    // same as last time, and tells ShowReached that this is the first drawing and not a drive.
    _reachedLevel.reset();
    ShowTokens(static_cast<float>(pass->Record().AcquiredRewards()));
    // Checks the level that ShowTokens has just set. If the end was already reached when the
    // player last looked, there is no drive left to show.
    _cook->SetActive(_reachedLevel != pass->LastLevel());
    pass->Track("bp_popup_open", {{"source", Model()->Source}, {"notification", pass->AvailableRewardsCount() > 0}});
    co_await WindowView::ShowInitiation(std::move(token));
}

Task<> BattlePassWindow::ShowCompletion(CancelToken token) {
    co_await EndOfFrame(token);  // until the size of the view is known
    ScrollToCook();
    co_await WindowView::ShowCompletion(std::move(token));
    // Catches up on a purchase that was completed before the stops existed.
    UnlockPaidTreats();
    // Not awaited, so the window counts as shown while the cook is still driving.
    AnimateProgress().Forget();
}

void BattlePassWindow::LayOut(bool hasFooter) {
    constexpr float Footer = 300, NoFooter = 80;
    // With 9 as the last level the stops span 2196. The content is then 262 + 2196 + 122 + 300 =
    // 2880 high with the footer and 2660 without, and the road is 2316 long.
    const float stops = static_cast<float>(Model()->Pass->LastLevel()) * Pitch;
    _view->Content->GetTransform().SetSize({1080, FirstStop + stops + Pitch / 2 + (hasFooter ? Footer : NoFooter)});
    _road->GetTransform().SetSize({120, stops + 120});
    _footer->SetActive(hasFooter);
}

/// Shows the progress for a number of tokens, which is fractional while the cook drives.
void BattlePassWindow::ShowTokens(float tokens) {
    const BattlePassModel& pass = *Model()->Pass;
    // The level is taken from whole tokens only, so a stop is not reached before its last token is
    // complete.
    const int whole = static_cast<int>(tokens), level = pass.CalculateLevelByPointsCount(whole);
    const auto [current, needed] = pass.PointsToNextLevel(whole);
    const bool isDone = level == pass.LastLevel();
    // The fraction makes the movement smooth between tokens. At 12.5 tokens, if 12 means 2 of 5
    // towards the next level, progress is 2.5 / 5 = 0.5.
    const float fraction = tokens - static_cast<float>(whole);
    const float progress =
        isDone || needed == 0 ? 1 : (static_cast<float>(current) + fraction) / static_cast<float>(needed);
    _bar->SetValue(progress);
    _counter->Text = fmt::format("{}/{}", current, needed);
    // At the last level the bar is full, but nothing is added to the position; otherwise the cook
    // would drive one stop past the end. At level -1 with half the tokens the position is 207.
    const float position = PositionOf(static_cast<float>(level) + (isDone ? 0 : progress));
    Transform& driven = _driven->GetTransform();
    // The offset of the driven part is negative below the top. With an offset of -262 and a
    // position of 506 it is 244 long. Before its beginning the sum is negative, so the size is
    // held at 0.
    driven.SetSize({driven.Size().x, std::max(position + driven.AnchoredPosition().y, 0.0f)});
    Transform& cook = _cook->GetTransform();
    // Positions count downwards but y grows upwards, hence the sign. ScrollToCook turns it back
    // when it reads this value.
    cook.SetAnchoredPosition({cook.AnchoredPosition().x, -position + 10});
    // An empty level differs from every number, even -1, so the first call after a reset always
    // gets through.
    if (_reachedLevel != level) ShowReached(level);
}

void BattlePassWindow::ShowReached(int level) {
    const BattlePassModel& pass = *Model()->Pass;
    // Must be read before the next line stores the level, since a level that was already there is
    // the sign that the cook is driving.
    const bool isDriving = _reachedLevel.has_value();
    _reachedLevel = level;
    const bool isDone = level == pass.LastLevel();
    // Players count from 1. With index 2 reached, the next stop is number 4; if index 2 is the
    // last, the text names number 3.
    _stop->UpdateKey({isDone ? "pass.stop" : "pass.next", {isDone ? level + 1 : level + 2}});
    _progress->SetState(isDone ? "completed" : "in_progress");
    for (BattlePassLevelItem* stop : _stops) stop->Show(level);
    // The first drawing ends here, so opening the window plays no sound and triggers no animation
    // for stops reached earlier.
    if (!isDriving) return;
    PlayAudio("audio/pass-level");
    _barAnimator->SetTrigger("completed");
    _cookAnimator->SetBool("ended", isDone);
}

/// Animates the tokens that were earned since the window was last open.
Task<> BattlePassWindow::AnimateProgress() {
    constexpr float Seconds = 2;
    const auto pass = Model()->Pass;
    const int shownTokens = pass->Record().AcquiredRewards(), tokens = pass->PointsAmount();
    // Saved before the drive begins, so closing the window halfway does not replay it next time.
    pass->Record().SetAcquiredRewards(tokens);
    if (shownTokens != tokens) {
        const auto drive = [this](float current) {
            ShowTokens(current);
            ScrollToCook();
        };
        // The drive sets the scroll position at each step, so the player must not scroll
        // meanwhile. The old value is kept because the requirements may forbid scrolling anyway.
        const bool canScroll = std::exchange(_view->IsInteractable, false);
        SetDriving(true);
        co_await Change<float>(*this, static_cast<float>(shownTokens), static_cast<float>(tokens), Seconds, drive)
            .Ease(Ease::InOutQuad)
            .Until(LifeToken());
        SetDriving(false);
        _view->IsInteractable = canScroll;
    }
    // Runs even if no tokens were added; after a drive it waits until the cook has arrived.
    pass->ApplyUnseenMilestones();
}

void BattlePassWindow::SetDriving(bool isDriving) {
    _barAnimator->SetBool("Fill", isDriving);
    _drivenAnimator->SetBool("Fill", isDriving);
    _cookAnimator->SetBool("progress", isDriving);
}

/// Scrolls to the cook, or to the stop with the selected item.
void BattlePassWindow::ScrollToCook() {
    // A selected stop takes precedence during the drive as well, so the view then stays there and
    // does not follow the cook.
    const std::optional<int> level = Model()->SelectedLevel();
    const float position = level ? PositionOf(static_cast<float>(*level)) : -_cook->GetTransform().AnchoredPosition().y;
    const float visible = _view->GetTransform().Size().y, hidden = _view->Content->GetTransform().Size().y - visible;
    // The scroll position is 1 at the top and 0 at the bottom. With 1000 visible, 2000 hidden and
    // a target at 1500, the result is 1 - (1500 - 500) / 2000 = 0.5, which centres the target.
    // Near the ends the clamp applies, and content that fits is not scrolled.
    if (hidden > 0) _view->SetPosition({0, 1 - std::clamp((position - visible / 2) / hidden, 0.0f, 1.0f)});
}

// ---- Collecting and buying ------------------------------------------------------------------------------------------

Task<> BattlePassWindow::Collect(int level, BattlePassLane lane) {
    const auto pass = Model()->Pass;
    // Comes before the check of the level, so tapping a paid treat without the ticket offers the
    // ticket even if its stop is still ahead.
    if (lane == BattlePassLane::Paid && !pass->IsPaid()) co_return co_await Buy("tap_paid_line");
    // Compares with the level shown, which lags behind the real one during the drive: a treat can
    // be collected only after the cook has reached it.
    if (level > *_reachedLevel || !pass->CanCollect(level, lane)) co_return;
    PlayAudio("audio/treat-taken");
    // Must be counted before collecting, while this treat is still among the uncollected ones.
    const bool isLast = pass->UncollectedRewards() == 1;
    const bool hidesWindow = !isLast && pass->Config().Levels[static_cast<size_t>(level)].In(lane).RewardScreenFlow;
    // Nothing is left to collect, so the window closes without waiting, and the steps for hiding
    // it temporarily are skipped.
    if (isLast) Hide().Forget();
    if (hidesWindow) co_await HideInitiation(LifeToken());
    co_await pass->Collect(level, lane);
    // Calls the base class on purpose. The override in this class would also scroll, unlock and
    // start the drive again.
    if (hidesWindow) co_await WindowView::ShowCompletion(LifeToken());
    BattlePassTreat* treat = _stops[static_cast<size_t>(level)]->Treat(lane);
    if (hidesWindow)
        treat->Refresh();
    else
        treat->AnimateCollection().Forget();
}

// The source is handed to the purchase window, which tracks it and passes it on with the purchase.
Task<> BattlePassWindow::Buy(const char* source) {
    if (Model()->Pass->IsPaid()) co_return;  // the button is just disappearing
    // A purchase window that exists and has not finished hiding makes this tap do nothing.
    if (const auto open = _purchaseWindow.lock(); open && !open->HideCompletion().HasEnded()) co_return;
    const auto window = Model()->Pass->ShowPurchaseScreen(source);
    // Only a weak reference is kept, so this member does not keep a closed window alive. The
    // condition below holds a strong one until the window is hidden.
    _purchaseWindow = window;
    if (window) co_await WaitUntil([window] { return window->HideCompletion().HasEnded(); });
}

/// Unlocks the paid treats once the player has the ticket and the window is open.
void BattlePassWindow::UnlockPaidTreats() {
    // Both a completed transaction and ShowCompletion lead here. A transaction that completes
    // before the stops are spawned is ignored and picked up when the window has opened. Once the
    // pass is shown as paid, further calls do nothing.
    if (!Model() || _stops.empty() || !Model()->Pass->IsPaid() || Model()->Pass->IsPaidVisual()) return;
    Model()->Pass->ApplyPurchaseRewards();
    PlayAudio("audio/golden-ticket");
    UnlockOneByOne(Model()->CancellationToken()).Forget();
}

Task<> BattlePassWindow::UnlockOneByOne(CancelToken token) {
    constexpr float Sinking = 0.4f;
    constexpr double Interval = 0.15;
    Transform& footer = _footer->GetTransform();
    const Vector2 position = footer.AnchoredPosition();
    // Not awaited, so the stops unlock while the footer sinks by its own height. Afterwards its
    // position is restored, ready for a later opening, and LayOut hides it. By then the window may
    // have lost its model, hence the check.
    MoveAnchoredTo(footer, position - Vector2{0, footer.Size().y}, Sinking).Ease(Ease::InBack).Then([this, position] {
        _footer->GetTransform().SetAnchoredPosition(position);
        if (Model()) LayOut(false);
    });
    // Iterates over a copy, because the window can fill its list again while this waits between
    // stops. Ten stops take 10 * 0.15 = 1.5 seconds, and the token ends the wait early.
    for (BattlePassLevelItem* stop : std::vector(_stops)) {
        if (BattlePassTreat* treat = stop->Treat(BattlePassLane::Paid)) treat->Unlock();
        co_await Delay(Interval, token);
    }
}

// ---- The golden ticket ---------------------------------------------------------------------------------------------

/// Hides the rows that do not apply to this player, and reduces the height of the window accordingly.
Task<> BattlePassPurchaseWindow::OnInitialize() {
    constexpr float Row = 150;
    const BattlePassModel& pass = *Model()->Pass;
    UpdatePrice();
    // The index of the last completed level is -1 before the first one, which gives 0 treats.
    const int treats = pass.LastCompletedLevelIndex() + 1;
    _rewards->UpdateParameters({treats});
    _rewardsRow->SetActive(treats > 0);
    _noAds->SetActive(!pass.HasNoAds());
    // A player who has completed no level and already has no ads loses both rows, so the window
    // becomes 300 lower.
    const int hiddenRows = (treats > 0 ? 0 : 1) + (pass.HasNoAds() ? 1 : 0);
    Transform& window = GetTransform();
    // Remembered only once. Measuring again on a later opening would start from the reduced height
    // and shrink the window further.
    if (!_fullHeight) _fullHeight = window.Size().y;
    window.SetSize({window.Size().x, *_fullHeight - Row * static_cast<float>(hiddenRows)});
    _timer->Countdown([pass = Model()->Pass] { return pass->Countdown(); });
    _buy->OnClick = [this] { return BuyBattlePass(); };
    pass.Track("bp_shop_open", {{"source", Model()->Source}});
    return WindowView::OnInitialize();
}

void BattlePassPurchaseWindow::UpdatePrice() {
    if (Model()) _price->UpdateKey({"pass.buy", {_purchases->GetPrice(Model()->Pass->Config().Product)}});
}

Task<> BattlePassPurchaseWindow::BuyBattlePass() {
    // The window stays open after a purchase that did not succeed, so the player can try again.
    if (co_await Model()->Pass->Purchase(Model()->Source)) Hide().Forget();
}

}  // namespace Game
