#pragma once

#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/Effects/Effects.h"
#include "Engine/Text/Label.h"
#include "Game/Home/LocationController.h"
#include "Game/Home/LocationSign.h"

namespace Game {

/// The blocks of won levels, which the player spends on the current location. Blocks count as paid as soon as they are
/// sent, but the displayed progress only includes those that have arrived.
class LocationProgressWindowModel final : public WindowModel {
    DESCRIBED(LocationProgressWindowModel)
public:
    explicit LocationProgressWindowModel(Game::LocationUpgradeInfo info);
    const Game::LocationUpgradeInfo LocationUpgradeInfo;

    int CurrentBlocksAmountAvailableToSpend() const { return LocationUpgradeInfo.BlocksForSpend - _spentBlocks; }
    int NextChunk() const;  ///< number of blocks to send next
    void AddSpentCurrency(int amount) { _spentBlocks += amount; }
    void AddStepProgress(int amount) { _arrivedBlocks += amount; }

    // ---- The current step; `ChangeStep` begins the next one once the player has seen this one finished ----

    int CurrentStepTotalCost() const { return LocationUpgradeInfo.BlocksPerStep[_step]; }
    int ApprovedStepSpentBlocksAmount() const;
    int StepRemainingCost() const { return CurrentStepTotalCost() - ApprovedStepSpentBlocksAmount(); }
    float StepProgress() const;
    bool IsStepPaid() const;
    bool LocationFinished() const {
        return IsStepPaid() && _step + 1 == LocationUpgradeInfo.LocationConfig.StepsCount();
    }
    void ChangeStep() { ++_step; }

    float LocationProgress() const;

private:
    int BlocksBeforeStep() const;

    int _step;
    int _spentBlocks;
    int _arrivedBlocks;
};

/// Lets the player build. While they hold the button, crates with blocks fly to the building site.
class LocationProgressWindow final : public Window<LocationProgressWindowModel> {
    DESCRIBED(LocationProgressWindow)
public:
    static constexpr std::string_view BUILD_EVENT = "LocationProgressWindow.BUILD";

private:
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    Task<> HideInitiation(CancelToken token) override;

    Task<> Build();
    Task<> FinishStep();
    Task<> Send(int amount);
    Task<> WaitForFlights();
    void OnPressed(bool isPressed);
    Task<> Shake(CancelToken token);
    void ShowStep();
    void ShowAmount();
    void ShowPercent();

    Link<Selectable> _build;
    Link<SceneObject> _flySource;
    Link<CanvasGroup> _amount;
    Link<Label> _amountText;
    Link<SceneObject> _held;  // visible while the button is held
    Link<SceneObject> _stepPanel;
    Link<Label> _percent;
    Link<LocationSign> _sign;

    LocationController* _street = nullptr;
    FlySystem* _flies = nullptr;
    SwarmsConfig* _swarms = nullptr;
    EffectsManager* _effects = nullptr;
    GameItemConfig* _items = nullptr;
    IAudioManager* _audio = nullptr;
    EventDispatcher* _dispatcher = nullptr;

    std::vector<Task<>> _flights;  // of the chunks that have been sent
    double _nextCrateAt = 0;       // earliest start of the next crate, in seconds
    bool _wasPressed = false;      // since the last check, even if it was released in the same frame
    CancelSource _pressing;
};

}  // namespace Game
