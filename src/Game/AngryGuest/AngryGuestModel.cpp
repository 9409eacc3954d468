/*
 * Runs a guest's orders: the player accepts one, collects tokens before its time is up and
 * receives a tip, after which the next order asks for more. AngryGuestModel keeps the progress in
 * an AngryGuestRecord in the profile and works out the current stage from that record, the tokens
 * and the clock. AcceptChallenge sets the time limit, Tick watches it, and CompleteChallenge or
 * ResetChallenge leads back to an announced order. Changes are written to the record before
 * STATE_CHANGED is dispatched, so that listeners already find the new stage.
 */
#include "Game/AngryGuest/AngryGuestModel.h"

#include <algorithm>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Profile/ClockWatch.h"

namespace Game {

DESCRIBE(AngryGuestConfig) {
    is.A<TimedEventConfig>();
    is.Stored<&AngryGuestConfig::Rewards>("Rewards");
    is.Stored<&AngryGuestConfig::InitialTarget>("InitialTarget");
    is.Stored<&AngryGuestConfig::IterationTarget>("IterationTarget");
    is.Stored<&AngryGuestConfig::StageDuration>("StageDuration");
    is.Stored<&AngryGuestConfig::TokenItem>("TokenItem");
    is.Stored<&AngryGuestConfig::StartWindow, KnownAsset>("StartWindow");
    is.Stored<&AngryGuestConfig::Window, KnownAsset>("Window");
    is.Stored<&AngryGuestConfig::WinWindow, KnownAsset>("WinWindow");
    is.Stored<&AngryGuestConfig::LoseWindow, KnownAsset>("LoseWindow");
    is.Stored<&AngryGuestConfig::Widget, KnownAsset>("Widget");
    is.Stored<&AngryGuestConfig::RootID>("RootID");
}
DESCRIBE(AngryGuestsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/angry-guests"});
    is.Stored<&AngryGuestsConfig::AngryGuests>("AngryGuests");
}
// The keys belong to the saved profile and partly differ from the fields' names. Changing one
// would lose that part of the players' progress.
DESCRIBE(AngryGuestRecord) {
    is.A<TimedEventRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&AngryGuestRecord::_id>("ID");
    is.Stored<&AngryGuestRecord::_state>("AngryGuestStateType");
    is.Stored<&AngryGuestRecord::_stage>("AngryGuestStageStateType");
    is.Stored<&AngryGuestRecord::_stageStopTimestamp, UntilForm>("StageStopTimestamp");
    is.Stored<&AngryGuestRecord::_completedStages>("CompletedStages");
    is.Stored<&AngryGuestRecord::_attempts>("Attempts");
    is.Stored<&AngryGuestRecord::_acquiredPoints>("AcquiredPoints");
    is.Stored<&AngryGuestRecord::_paid>("Paid");
    is.Stored<&AngryGuestRecord::_targetPoints>("TargetPoints");
    is.Stored<&AngryGuestRecord::_completionShown>("CompletionShown");
}
DESCRIBE(AngryGuestesRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&AngryGuestesRecord::_records>("_records");
}
DESCRIBE(AngryGuestModel) {
    is.A<TimedEvent>();
    is.MadeFrom<std::shared_ptr<const AngryGuestConfig>>();
    // Each model gets every completed transaction and picks out its own token item.
    is.On<&AngryGuestModel::OnTransactionCompleted>(TransactionEvent::COMPLETE);
}
DESCRIBE(AngryGuestWindowModel) { is.A<WindowModel>(); }

// ---- Records --------------------------------------------------------------------------------------------------------

void AngryGuestRecord::Accept(int64_t stopTimestamp) {
    Set(_stage, AngryGuestStage::Accepted);
    Set(_stageStopTimestamp, stopTimestamp);
    Set(_attempts, _attempts + 1);
}

void AngryGuestRecord::Leave() {
    Set(_stage, AngryGuestStage::Announced);
    Set(_acquiredPoints, 0);
}

// The higher number of completed stages also raises the target. With the default configuration it
// goes from 5 to 8, then to 11.
void AngryGuestRecord::Win() {
    Leave();
    Set(_completedStages, _completedStages + 1);
    Set(_attempts, 0);
}

void AngryGuestRecord::Clear() {
    TimedEventRecord::Clear();
    Leave();
    Set(_completedStages, 0);
    Set(_attempts, 0);
}

/// Also continues an order that has only expired because the clock was wrong.
void AngryGuestRecord::CorrectTimes(const WrongClock& clock) {
    TimedEventRecord::CorrectTimes(clock);
    // For example, an expired order that stops at 1000 is accepted again if the right time is 900,
    // but stays expired at 1000 or later.
    if (_stage == AngryGuestStage::Expired && _stageStopTimestamp > clock.Now) _stage = AngryGuestStage::Accepted;
}

// Creates the record on first use, so callers never have to check for a missing one. The returned
// reference points to the record itself and not to its slot in the dictionary, so it stays valid
// when other guests are added.
AngryGuestRecord& AngryGuestesRecord::Get(const std::string& id) {
    auto& record = _records[id];
    if (!record) record = std::make_shared<AngryGuestRecord>();
    record->SetID(id);
    return *record;
}

// ---- The order ------------------------------------------------------------------------------------------------------

/// Returns the stage of the order. With all tokens it is completed, even if its time has run out since they were won.
AngryGuestStage AngryGuestModel::Stage() const {
    // The tokens are checked first, so they outweigh whatever stage is stored. With 8 of 8 tokens
    // the order is completed even if the record says `Expired`.
    if (PointsAmount() >= TargetPoints()) return AngryGuestStage::Completed;
    if (!Record().IsAccepted()) return Record().Stage();
    // An accepted order counts as expired from the very second of its stop time, even before Tick
    // has stored that.
    return Record().StageStopTimestamp() > TimeMachine::NowUnixSeconds() ? AngryGuestStage::Accepted
                                                                         : AngryGuestStage::Expired;
}

// Returns the seconds left for the order, or the full duration if it has not been accepted. It
// goes by the stored stage, so the time also runs on for an order that already has all its tokens.
int64_t AngryGuestModel::StageCountdown() const {
    if (Record().Stage() == AngryGuestStage::Announced) return _config->StageDuration;
    if (Record().Stage() == AngryGuestStage::Expired) return 0;
    // The upper limit matters when the clock was turned back: 4000 seconds left of a 3600-second
    // order are returned as 3600.
    return std::clamp(Record().StageStopTimestamp() - TimeMachine::NowUnixSeconds(), int64_t{0},
                      int64_t{_config->StageDuration});
}

const Packs& AngryGuestModel::Tip() const {
    // With 3 rewards and 5 completed stages, this picks index 2, the last one. The configuration
    // needs at least one reward, otherwise `at` throws.
    const auto stage = std::min(static_cast<size_t>(Record().CompletedStages()), _config->Rewards.size() - 1);
    return _config->Rewards.at(stage);
}

void AngryGuestModel::AcceptChallenge() {
    // The stage must be checked because accepting again would restart the time limit and count
    // another attempt.
    if (!IsActive() || Countdown() == 0 || Stage() != AngryGuestStage::Announced) return;
    Record().Accept(TimeMachine::NowUnixSeconds() + _config->StageDuration);
    DispatchEvent(AngryGuestEvent::STATE_CHANGED);
    // Built after Accept, so that the attempt that has just begun is included in the number.
    const Parameters beginning = Parameters{
        {"stage_number", Record().CompletedStages() + 1},
        {"attempt", Record().Attempts()},
        {"balance_goal",
         TargetPoints()}}.Merge(VisitParameters());
    LogEvent("challenge_start_popup_play", beginning);
    LogEvent("challenge_stage_start", beginning);
    ShowStage("start");
}

void AngryGuestModel::ResetChallenge() {
    // A completed order still has a tip to collect, which a reset would take away.
    if (Stage() == AngryGuestStage::Completed) return;
    // Tokens left over would count towards the order when it is offered again.
    TakeTokens();
    Record().Leave();
    DispatchEvent(AngryGuestEvent::STATE_CHANGED);
}

// Removes all tokens, including any beyond the target, so that none carry over to the next order.
void AngryGuestModel::TakeTokens() {
    if (const int tokens = PointsAmount(); tokens > 0)
        _items->Apply({{ConsumablePack(_config->TokenItem, -tokens)}, "ag_reset_stage"});
}

/// Gives the tip. It is stored in the same step in which the next stage is offered.
Task<> AngryGuestModel::CompleteChallenge() {
    const auto tip = TakeUncollected();
    if (!tip) co_return;
    // Stored before it is presented, so that the player has the tip even if the presentation is
    // interrupted.
    Store(*tip);
    co_await Present(*tip);
}

std::optional<RewardModel> AngryGuestModel::TakeUncollected() {
    if (Stage() != AngryGuestStage::Completed) return {};
    // The tip and the statistics depend on the number of completed stages, so both have to be read
    // before Win raises it. Afterwards, Tip would return the reward of the next stage.
    RewardModel tip = MakeEventReward(Tip(), "challenge_win");
    LogEvent("challenge_get_reward",
             Parameters{{"payload", tip.Payload}}.Merge(VisitParameters()).Merge(StageParameters()));
    TakeTokens();
    Record().Win();
    DispatchEvent(AngryGuestEvent::STATE_CHANGED);
    return tip;
}

/// Reports the order as served if this transaction added its last token.
void AngryGuestModel::OnTransactionCompleted(const TransactionEvent& event) {
    int tokens = 0;
    for (const Pack& pack : event.Transaction->Packs) {
        if (pack.Reference == _config->TokenItem) tokens += static_cast<int>(pack.Value);
    }
    // The amount already includes this transaction, so subtracting its tokens gives the amount
    // before it. With a target of 8, going from 7 to 8 is reported, but going from 8 to 9 is not.
    // When TakeTokens removes them, the new amount is below the target, and nothing is reported
    // either.
    const bool wasServed = PointsAmount() - tokens >= TargetPoints();
    if (wasServed || PointsAmount() < TargetPoints()) return;
    DispatchEvent(AngryGuestEvent::STATE_CHANGED);
    Track("challenge_stage_win");
}

// ---- The visit ------------------------------------------------------------------------------------------------------

void AngryGuestModel::OnStarted() {
    // Tick runs on each update until OnStopped releases this handle.
    _stageClock = Current<Loop>().Every(Phase::Update, [this] { Tick(); });
}

std::shared_ptr<WindowModel> AngryGuestModel::MakeInvitation() {
    // Only an order that can still be accepted is worth an invitation; otherwise there is no
    // window.
    return Stage() == AngryGuestStage::Announced ? MakeWindow(_config->StartWindow, "start") : nullptr;
}

/// Expires the order when its time is up. If the clock was turned back, the time left is limited to that of a new
/// order.
void AngryGuestModel::Tick() {
    // While the clock is uncertain, the order is neither shortened nor expired, because either
    // could cost the player time that is really left.
    if (!Record().IsAccepted() || _profile->Get<ClockRecord>().IsClockUncertain()) return;
    // If the clock goes back from 10000 to 4000 and the order was to stop at 12000, the new stop
    // time is 4000 + 3600 = 7600. With a normal clock the stored time is the smaller one and stays
    // as it is.
    Record().SetStageStopTimestamp(
        std::min(Record().StageStopTimestamp(), TimeMachine::NowUnixSeconds() + _config->StageDuration));
    // Stage puts tokens before time, so an order with all its tokens does not expire here.
    if (Stage() == AngryGuestStage::Expired) Expire();
}

// The stage is stored first, because StaysOpen keeps the event going while an order is accepted,
// and TryComplete comes last.
void AngryGuestModel::Expire() {
    Record().Expire();
    DispatchEvent(AngryGuestEvent::STATE_CHANGED);
    Track("challenge_stage_loss");
    TryComplete();  // the event may only have continued because of this order
}

/// Also expires an order that is still running.
void AngryGuestModel::OnStopped() {
    // Stops Tick, which has nothing to watch after the visit.
    _stageClock.Release();
    if (Record().IsAccepted()) Expire();
    LogEvent("challenge_complete", VisitParameters());
}

// The window shares ownership of this model, so the guest stays alive while the window exists.
std::shared_ptr<WindowModel> AngryGuestModel::MakeWindow(const std::string& address, const std::string& source) {
    return std::make_shared<AngryGuestWindowModel>(Shared(*this), address, source);
}

/// Opens the window for the current stage. When the time of the visit is up, no new order is offered, but the result of
/// the last one is still shown.
void AngryGuestModel::ShowStage(const std::string& source) {
    if (!IsActive() || (Countdown() == 0 && Stage() == AngryGuestStage::Announced)) return;
    const std::map<AngryGuestStage, std::string> windows{{AngryGuestStage::Announced, _config->StartWindow},
                                                         {AngryGuestStage::Accepted, _config->Window},
                                                         {AngryGuestStage::Expired, _config->LoseWindow},
                                                         {AngryGuestStage::Completed, _config->WinWindow}};
    // Each stage has an entry in the map. A new stage would need one as well, because `at` throws
    // for a missing key.
    TimedEvent::Show(MakeWindow(windows.at(Stage()), source));
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

AngryGuestModel::Parameters AngryGuestModel::VisitParameters() const {
    return {
        {"challenge_name", _config->ID}, {"timer", std::to_string(Countdown() / 60)}, {"challenge_segment", "none"}};
}

// The stage number counts from 1, so it is one more than the completed stages. The time left is
// given in whole minutes, rounded down: 3599 seconds become "59".
AngryGuestModel::Parameters AngryGuestModel::StageParameters() const {
    return {{"complete_goal", PointsAmount()},
            {"stage_number", Record().CompletedStages() + 1},
            {"attempt", Record().Attempts()},
            {"balance_goal", TargetPoints()},
            {"timer_stage", std::to_string(StageCountdown() / 60)}};
}

void AngryGuestModel::LogEvent(const std::string& event, const Parameters& parameters) const {
    _statistics->LogEvent(event, parameters);
}

}  // namespace Game
