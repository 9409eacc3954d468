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
    is.On<&AngryGuestModel::OnTransactionCompleted>(TransactionEvent::COMPLETE);
}
DESCRIBE(AngryGuestWindowModel) { is.A<WindowModel>(); }

// ---- What is saved -------------------------------------------------------------------------------------------------

void AngryGuestRecord::Accept(int64_t stopTimestamp) {
    Set(_stage, AngryGuestStage::Accepted);
    Set(_stageStopTimestamp, stopTimestamp);
    Set(_attempts, _attempts + 1);
}

void AngryGuestRecord::Leave() {
    Set(_stage, AngryGuestStage::Announced);
    Set(_acquiredPoints, 0);
}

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

/// An order that has only run out by that clock goes on.
void AngryGuestRecord::PutRight(const WrongClock& clock) {
    TimedEventRecord::PutRight(clock);
    if (_stage == AngryGuestStage::Expired && _stageStopTimestamp > clock.Now) _stage = AngryGuestStage::Accepted;
}

AngryGuestRecord& AngryGuestesRecord::Get(const std::string& id) {
    auto& record = _records[id];
    if (!record) record = std::make_shared<AngryGuestRecord>();
    record->SetID(id);
    return *record;
}

// ---- His order -----------------------------------------------------------------------------------------------------

/// Who has all tokens in time has won, however late he looks.
AngryGuestStage AngryGuestModel::Stage() const {
    if (PointsAmount() >= TargetPoints()) return AngryGuestStage::Completed;
    if (!Record().IsAccepted()) return Record().Stage();
    return Record().StageStopTimestamp() > TimeMachine::NowUnixSeconds() ? AngryGuestStage::Accepted
                                                                         : AngryGuestStage::Expired;
}

int64_t AngryGuestModel::StageCountdown() const {
    if (Record().Stage() == AngryGuestStage::Announced) return _config->StageDuration;
    if (Record().Stage() == AngryGuestStage::Expired) return 0;
    return std::clamp(Record().StageStopTimestamp() - TimeMachine::NowUnixSeconds(), int64_t{0},
                      int64_t{_config->StageDuration});
}

const Packs& AngryGuestModel::Tip() const {
    const auto stage = std::min(static_cast<size_t>(Record().CompletedStages()), _config->Rewards.size() - 1);
    return _config->Rewards.at(stage);
}

void AngryGuestModel::AcceptChallenge() {
    if (!IsActive() || Countdown() == 0 || Stage() != AngryGuestStage::Announced) return;
    Record().Accept(TimeMachine::NowUnixSeconds() + _config->StageDuration);
    Tell(AngryGuestEvent::STATE_CHANGED);
    const Parameters beginning = Parameters{
        {"stage_number", Record().CompletedStages() + 1},
        {"attempt", Record().Attempts()},
        {"balance_goal",
         TargetPoints()}}.Merge(OfVisit());
    LogEvent("challenge_start_popup_play", beginning);
    LogEvent("challenge_stage_start", beginning);
    ShowStage("start");
}

void AngryGuestModel::ResetChallenge() {
    if (Stage() == AngryGuestStage::Completed) return;
    TakeTokens();
    Record().Leave();
    Tell(AngryGuestEvent::STATE_CHANGED);
}

void AngryGuestModel::TakeTokens() {
    if (const int tokens = PointsAmount(); tokens > 0)
        _items->Apply({{ConsumablePack(_config->TokenItem, -tokens)}, "ag_reset_stage"});
}

/// The tip is stored in the same step in which the next stage is offered.
Task<> AngryGuestModel::CompleteChallenge() {
    const auto tip = TakeRest();
    if (!tip) co_return;
    Store(*tip);
    co_await Present(*tip);
}

std::optional<RewardModel> AngryGuestModel::TakeRest() {
    if (Stage() != AngryGuestStage::Completed) return {};
    RewardModel tip = MakeEventReward(Tip(), "challenge_win");
    LogEvent("challenge_get_reward", Parameters{{"payload", tip.Payload}}.Merge(OfVisit()).Merge(OfStage()));
    TakeTokens();
    Record().Win();
    Tell(AngryGuestEvent::STATE_CHANGED);
    return tip;
}

void AngryGuestModel::OnTransactionCompleted(const TransactionEvent& event) {
    int tokens = 0;
    for (const Pack& pack : event.Transaction->Packs)
        if (pack.Reference == _config->TokenItem) tokens += static_cast<int>(pack.Value);
    if (tokens > 0 && PointsAmount() >= TargetPoints() && PointsAmount() - tokens < TargetPoints())
        Tell(AngryGuestEvent::STATE_CHANGED), Track("challenge_stage_win");
}

// ---- His visit -----------------------------------------------------------------------------------------------------

void AngryGuestModel::OnStarted() {
    _stageClock = Current<Loop>().Every(Phase::Update, [this] { Tick(); });
}

std::shared_ptr<WindowModel> AngryGuestModel::MakeInvitation() {
    return Stage() == AngryGuestStage::Announced ? MakeWindow(_config->StartWindow, "start") : nullptr;
}

/// A clock that was turned back leaves no more time than an order has, and that passes.
void AngryGuestModel::Tick() {
    if (!Record().IsAccepted() || _profile->Get<ClockRecord>().IsInDoubt()) return;
    Record().SetStageStopTimestamp(
        std::min(Record().StageStopTimestamp(), TimeMachine::NowUnixSeconds() + _config->StageDuration));
    if (Stage() == AngryGuestStage::Expired) Expire();
}

void AngryGuestModel::Expire() {
    Record().Expire();
    Tell(AngryGuestEvent::STATE_CHANGED);
    Track("challenge_stage_loss");
    TryComplete();  // he may have stayed for this order alone
}

/// An order that he doesn't wait for any more is lost as well.
void AngryGuestModel::OnStopped() {
    _stageClock.Release();
    if (Record().IsAccepted()) Expire();
    LogEvent("challenge_complete", OfVisit());
}

std::shared_ptr<WindowModel> AngryGuestModel::MakeWindow(const std::string& address, const std::string& source) {
    return std::make_shared<AngryGuestWindowModel>(Shared(*this), address, source);
}

/// When his time is up he orders no more, but he still says how the last order went.
void AngryGuestModel::ShowStage(const std::string& source) {
    if (!IsActive() || (Countdown() == 0 && Stage() == AngryGuestStage::Announced)) return;
    const std::map<AngryGuestStage, std::string> windows{{AngryGuestStage::Announced, _config->StartWindow},
                                                         {AngryGuestStage::Accepted, _config->Window},
                                                         {AngryGuestStage::Expired, _config->LoseWindow},
                                                         {AngryGuestStage::Completed, _config->WinWindow}};
    TimedEvent::Show(MakeWindow(windows.at(Stage()), source));
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

AngryGuestModel::Parameters AngryGuestModel::OfVisit() const {
    return {
        {"challenge_name", _config->ID}, {"timer", std::to_string(Countdown() / 60)}, {"challenge_segment", "none"}};
}

AngryGuestModel::Parameters AngryGuestModel::OfStage() const {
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
