/*
 * Lets the player pay for building steps by holding a button, and shows the result when the blocks
 * land. Build is the main loop: it takes a chunk from the model, lets Send fly it to the site
 * without waiting, and calls FinishStep once the current step is paid. The model therefore counts
 * twice: spent blocks decide what can still be sent and when a step is paid, while arrived blocks
 * drive the percentage, the sign and the colour on the street. OnPressed runs beside the loop and
 * handles sound, haptics and the held look.
 */
#include "Game/Home/LocationProgressWindow.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

#include "Core/Basics/SceneExtensions.h"
#include "Core/Basics/TextExtensions.h"
#include "Engine/Native/Haptics.h"

namespace Game {

DESCRIBE(LocationProgressWindowModel) { is.A<WindowModel>(); }
DESCRIBE(LocationProgressWindow) {
    is.A<Window<LocationProgressWindowModel>>();
    is.Injected<&LocationProgressWindow::_street, &LocationProgressWindow::_flies, &LocationProgressWindow::_swarms,
                &LocationProgressWindow::_effects, &LocationProgressWindow::_items, &LocationProgressWindow::_audio,
                &LocationProgressWindow::_dispatcher>();
    is.Stored<&LocationProgressWindow::_build>("Build");
    is.Stored<&LocationProgressWindow::_flySource>("FlySource");
    is.Stored<&LocationProgressWindow::_amount>("Amount");
    is.Stored<&LocationProgressWindow::_amountText>("AmountText");
    is.Stored<&LocationProgressWindow::_held>("Held");
    is.Stored<&LocationProgressWindow::_stepPanel>("StepPanel");
    is.Stored<&LocationProgressWindow::_percent>("Percent");
    is.Stored<&LocationProgressWindow::_sign>("Sign");
}

/// Stays pressed until the finger is lifted, even if it leaves the button.
class HeldButton final : public Button {
    DESCRIBED(HeldButton)
    void OnPointerExit(const PointerEvent&) override {}
};
DESCRIBE(HeldButton) { is.A<Button>(); }

// ---- Payment -------------------------------------------------------------------------------------------------------

LocationProgressWindowModel::LocationProgressWindowModel(Game::LocationUpgradeInfo info)
    : WindowModel("home/location-progress"),
      LocationUpgradeInfo(std::move(info)),
      _step(LocationUpgradeInfo.GetStepIndex(0)),
      _spentBlocks(0),
      _arrivedBlocks(0) {}

// The smallest of three limits. With 25 blocks available and 7 missing, the chunk is 7; with 40
// missing it is 10. The missing blocks are counted by arrivals, so those in flight still count as
// missing.
int LocationProgressWindowModel::NextChunk() const {
    constexpr int MaxBlocks = 10;
    return std::min({CurrentBlocksAmountAvailableToSpend(), StepRemainingCost(), MaxBlocks});
}

int LocationProgressWindowModel::BlocksBeforeStep() const {
    const auto& steps = LocationUpgradeInfo.BlocksPerStep;
    // The sum excludes the current step: for costs of 10, 20 and 30 and `_step` 2, it is 30.
    return std::accumulate(steps.begin(), steps.begin() + _step, 0);
}

int LocationProgressWindowModel::ApprovedStepSpentBlocksAmount() const {
    // Arrivals are counted for the whole location, so the cost of earlier steps is taken off. With
    // 30 blocks before a step that costs 20, a total of 45 gives 15. The clamp keeps blocks that
    // belong to later steps out of this one.
    return std::clamp(LocationUpgradeInfo.GetLocationSpentBlocks() + _arrivedBlocks - BlocksBeforeStep(), 0,
                      CurrentStepTotalCost());
}

float LocationProgressWindowModel::StepProgress() const {
    // The maximum avoids a division by zero for a step without cost.
    return static_cast<float>(ApprovedStepSpentBlocksAmount()) /
           static_cast<float>(std::max(CurrentStepTotalCost(), 1));
}

bool LocationProgressWindowModel::IsStepPaid() const {
    // Compares sums over the whole location and uses sent blocks, so this can be true while
    // StepProgress is still below 1.
    return LocationUpgradeInfo.GetLocationSpentBlocks() + _spentBlocks >= BlocksBeforeStep() + CurrentStepTotalCost();
}

float LocationProgressWindowModel::LocationProgress() const {
    return static_cast<float>(LocationUpgradeInfo.GetLocationSpentBlocks() + _arrivedBlocks) /
           static_cast<float>(std::max(LocationUpgradeInfo.GetTotalBlocks(), 1));
}

// ---- Display -------------------------------------------------------------------------------------------------------

Task<> LocationProgressWindow::OnInitialize() {
    _flights.clear();
    _wasPressed = false;
    _build->IsInteractable = true;
    _sign->Show(Model()->LocationUpgradeInfo);
    ShowAmount();
    _held->SetActive(false);
    _stepPanel->SetActive(false);
    Keep(_build->OnPressedChanged.Listen([this](bool isPressed) { OnPressed(isPressed); }));
    _street->SetStepProgress(Model()->StepProgress());
    return Done();
}

Task<> LocationProgressWindow::ShowCompletion(CancelToken token) {
    // Building starts only after the window has finished appearing; presses made before that are
    // remembered in `_wasPressed`.
    co_await WindowView::ShowCompletion(token);
    ShowStep();
    HideOnFailure(Build()).Forget();
}

Task<> LocationProgressWindow::HideInitiation(CancelToken token) {
    // Ends the shaking and the token of the work sound at once, even if the finger is still down.
    _pressing.Cancel();
    co_await WindowView::HideInitiation(std::move(token));
}

/// Shows the percentage at the current building site.
void LocationProgressWindow::ShowStep() {
    const SceneObject* target = _street->LocationUpgradeTarget();
    if (!target) return;
    _stepPanel->SetActive(true);
    // The building site belongs to the scene of the street, so its position is converted to the
    // space of this window.
    _stepPanel->GetTransform().SetPosition(ConvertWorldPosition(target->GetTransform().Position(), *target, Owner()));
    ShowPercent();
}

void LocationProgressWindow::ShowAmount() {
    const int amount = Model()->CurrentBlocksAmountAvailableToSpend();
    _amountText->Text = ToNumberGroups(amount);
    _amount->Alpha = amount > 0 ? 1 : 0;
}

void LocationProgressWindow::ShowPercent() {
    _percent->Text = fmt::format("{}%", static_cast<int>(Model()->StepProgress() * 100 + 0.5f));
}

// ---- Building ------------------------------------------------------------------------------------------------------

/// Sends blocks while the button is held, and closes the window when none are left.
Task<> LocationProgressWindow::Build() {
    while (Model()->CurrentBlocksAmountAvailableToSpend() > 0) {
        // A tap that begins and ends between two checks is still caught by `_wasPressed`. The
        // exchange clears the flag, so that one short tap doesn't send chunk after chunk.
        co_await WaitUntil([this] { return std::exchange(_wasPressed, false) || _build->IsPressed(); });
        if (const int chunk = Model()->NextChunk(); chunk > 0) {
            Model()->AddSpentCurrency(chunk);
            _flights.push_back(Send(chunk));
            ShowAmount();
        }
        // Sets the pace while the button is held: without this pause, the next chunk would follow
        // immediately.
        co_await Frames(3);
        // A loop, because the sent blocks can cover several steps. With costs of 15 and 5, two
        // chunks of 10 may leave before the first lands; their 20 blocks pay for both steps.
        while (Model()->IsStepPaid()) {
            co_await FinishStep();
            // Leaves before ChangeStep, which would move `_step` beyond the last step.
            if (Model()->LocationFinished()) break;
            Model()->ChangeStep();
            _street->SetStepProgress(Model()->StepProgress());
            ShowStep();
        }
    }
    co_await WaitForFlights();
    // Ends the sound and the haptics if the button is still held when the blocks run out.
    OnPressed(false);
    _build->IsInteractable = false;
    co_await Delay(0.6);
    Hide().Forget();
}

// Takes the tasks out of the list, so that no flight is awaited twice.
Task<> LocationProgressWindow::WaitForFlights() { return WhenAll(std::exchange(_flights, {})); }

Task<> LocationProgressWindow::FinishStep() {
    // The flights must land first: Send reports its progress to whichever step is current on
    // arrival, and the street moves on to the next step below.
    co_await WaitForFlights();
    _stepPanel->SetActive(false);
    PlayAudio("audio/step-done");
    Current<Haptics>().Play(Haptics::Preset::Success);
    _effects->Play("home/step-done", *_stepPanel);
    co_await _street->ShowNextStep();
}

/// Lets a chunk of blocks fly to the building site in crates, which start one after another, even if several chunks are
/// sent at once. The blocks count as arrived when the last crate of the chunk has landed.
Task<> LocationProgressWindow::Send(int amount) {
    const FlyProjectile& supply = *_swarms->GetFlyProjectile("supply");
    AnimationData fly{.Projectile = supply.Projectile,
                      .SwarmConfig = supply.SwarmConfig,
                      .Source = *_flySource,
                      .Target = *_stepPanel,
                      .ItemReference = _items->Soft};
    // The swarm's limit caps the number of crates, not the blocks: the whole `amount` is added on
    // arrival.
    const int count = std::min(amount, fly.SwarmConfig->Limit);
    const double gap = fly.SwarmConfig->Animations.front().Delay;
    const double now = Current<Loop>().Time();
    // After a pause the planned start lies in the past; moving it up to now keeps the index from
    // becoming negative.
    _nextCrateAt = std::max(_nextCrateAt, now);
    // Skips the places in the queue that earlier chunks still occupy. With a gap of 0.25 s, 4
    // crates sent at 10 s reserve the time up to 11 s; a chunk sent at 10.5 s then begins with
    // index 2.
    fly.Index = static_cast<int>((_nextCrateAt - now) / gap);
    _nextCrateAt += gap * count;
    std::vector<Task<>> flies;
    for (int i = 0; i < count; ++i, ++fly.Index) flies.push_back(_flies->Play(fly));
    co_await WhenAll(std::move(flies));
    Model()->AddStepProgress(amount);
    _street->SetStepProgress(Model()->StepProgress());
    _sign->UpdateProgress(Model()->LocationProgress());
    ShowPercent();
}

void LocationProgressWindow::OnPressed(bool isPressed) {
    // Remembered until Build reads it; a release must not clear it, or short taps would be lost.
    _wasPressed |= isPressed;
    static const AudioReference work("audio/build-work");
    const bool isBuilding = isPressed && Model()->CurrentBlocksAmountAvailableToSpend() > 0;
    // Without a change there is nothing to do, so repeated calls neither restart the work sound
    // nor repeat the end sound. Pressing with no blocks left counts as not building.
    if (isBuilding == _held->IsActiveSelf()) return;
    _held->SetActive(isBuilding);
    _pressing.Cancel();
    if (!isBuilding) {
        _audio->StopMusic(work);
        return PlayAudio("audio/build-end");
    }
    // Linked to the model's token, so that cancelling the window ends the press as well.
    _pressing = CancelSource({Model()->CancellationToken()});
    _dispatcher->Dispatch(Event(BUILD_EVENT));
    _audio->PlayMusic(work, _pressing.Token());
    Shake(_pressing.Token()).Forget();
}

Task<> LocationProgressWindow::Shake(CancelToken token) {
    // The loop has no exit of its own. Cancelling the token ends it in Delay, and this guard then
    // stops the haptics on the way out.
    const Finally stop([] { Current<Haptics>().Stop(); });
    for (;;) {
        Current<Haptics>().Play(0.3f, 0.6f, 0.25f);
        co_await Delay(0.4, token);
    }
}

}  // namespace Game
