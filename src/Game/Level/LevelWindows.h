/*
 * Presents the end of a level attempt: won, hand full or lost. Each window has a model that is a
 * question. `WinFlow` or `LoseFlow` creates the model with the values to show and awaits its
 * answer, which the window passes on with `Model()->Give`; granting rewards, charging, taking
 * lives and leaving the level stay in the flows. Closing a window gives the same answer that its
 * model passes to `QuestionModel`, so keep the two equal.
 */
#pragma once

#include "Core/Basics/Collections/Collections.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Adverts/AdvertBadge.h"
#include "Game/Bank/IBankManager.h"
#include "Game/Board/HandModel.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

// ---- The level is won ----------------------------------------------------------------------------------------------

enum class WinAnswer { Ok, GetX2 };

class WinWindowModel final : public QuestionModel<WinAnswer> {
    DESCRIBED(WinWindowModel)
public:
    WinWindowModel(int level, Packs rewards, bool showX2 = true)
        : QuestionModel("game/windows/won", WinAnswer::Ok), Level(level), Rewards(std::move(rewards)), ShowX2(showX2) {}
    const int Level;
    // Stays as first granted, even after the advert: `PlayRewardedAdWatched` receives the new
    // packs instead, with 8 coins where this has 4.
    const Packs Rewards;
    const bool ShowX2;

    /// Shows the doubled rewards after the advert, and lets the player answer again.
    void PlayRewardedAdWatched(Packs rewards);
    Signal<const Packs&> OnDoubled;
};

class WinWindow final : public Window<WinWindowModel>, public IWidgetVisibilityController {
    DESCRIBED(WinWindow)
public:
    /// Shows the item counters above the veil if the rewards fly to them from this window. This is not the case if home
    /// is open, since the rewards fly there.
    WidgetState GetWidgetVisibility(const std::string&) const override {
        // `WinFlow::Give` uses the same test to decide whether the packs fly here, so change both
        // together. Without a home service, `_home` is null and counts as not open.
        return _home && _home->IsOpen() ? WidgetState::Full : WidgetState::Veil;
    }
    bool Gives(const ItemReference& item) const override {
        // Compares only the item, not the amount, so doubling the coins does not change the
        // result. Without a model, nothing is given.
        return Model() && Contains(Model()->Rewards, item, &Pack::Reference);
    }

private:
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    void OnCloseClick() override { Model()->Give(WinAnswer::Ok); }
    void OnVeilClick() override {}  // does not close the window, so that the player sees the rewards
    void OnBackButton() override { OnCloseClick(); }

    Task<> ShowStars(CancelToken token);
    Task<> ShowRewardsLater(CancelToken token);
    // Takes a copy, since the task may still run after the caller's packs are gone.
    Task<> ShowDoubled(Packs rewards);

    std::vector<Link<SceneObject>> _stars;
    Link<LocalizationModule> _header;
    Link<ListView> _rewards;
    Link<AdvertBadge> _advert;
    Link<ClickHandler> _getX2;
    IHomeScreen* _home = nullptr;
    Handle _doubled;
    CancelSource _showing;
};

// ---- The hand is full ----------------------------------------------------------------------------------------------

enum class OutOfSpaceAnswer { Continue, ContinueWithAd, Exit };

class OutOfSpaceWindowModel final : public QuestionModel<OutOfSpaceAnswer> {
    DESCRIBED(OutOfSpaceWindowModel)
public:
    OutOfSpaceWindowModel(bool showAd, bool showOffer, Pack continueCost, const HandModel& hand)
        : QuestionModel("game/windows/out-of-space", OutOfSpaceAnswer::Exit),
          ShowAd(showAd),
          ShowOffer(showOffer),
          ContinueCost(std::move(continueCost)),
          Hand(hand) {}
    const bool ShowAd;
    const bool ShowOffer;
    // The price of this continue only. With an initial cost of 10 and a step of 5, the third one
    // costs 10 + 5 * 2 = 20.
    const Pack ContinueCost;
    // A copy, so that the model does not refer to the hand of the board.
    const HandModel Hand;
};

class OutOfSpaceWindow final : public Window<OutOfSpaceWindowModel> {
    DESCRIBED(OutOfSpaceWindow)
public:
    // Chooses the art again at each update, so it can change while the window is open.
    void OnUpdate() override { ShowArt(); }

private:
    Task<> OnInitialize() override;
    // Does not leave the level yet: `LoseFlow` tells the followers that it was given up, then
    // takes a life and asks whether to try again.
    void OnCloseClick() override { Model()->Give(OutOfSpaceAnswer::Exit); }
    void ShowHand();
    void ShowArt();

    std::vector<Link<Image>> _hand;  // pictures of the blocks in the hand
    Link<LocalizationModule> _sentence;
    Link<ClickHandler> _continue;
    Link<ClickHandler> _continueWithAd;
    Link<ItemPackView> _price;
    Link<AdvertBadge> _advert;
    Link<SceneObject> _offerPlaceholder;
    Link<StateViewContainer> _art;  // "art_enabled" or "art_disabled"
    ItemManager* _items = nullptr;
    IBankManager* _bank = nullptr;
};

// ---- The level is lost ---------------------------------------------------------------------------------------------

enum class TryAgainAnswer { TryAgain, Exit };

class TryAgainWindowModel final : public QuestionModel<TryAgainAnswer> {
    DESCRIBED(TryAgainWindowModel)
public:
    TryAgainWindowModel(int level, bool hasCostLife)
        : QuestionModel("game/windows/try-again", TryAgainAnswer::Exit), Level(level), HasCostLife(hasCostLife) {}
    const int Level;
    // Decided once for each loss, so it stays the same if `LoseFlow::TryAgain` shows the window
    // again because the player still has no life.
    const bool HasCostLife;
};

class TryAgainWindow final : public Window<TryAgainWindowModel> {
    DESCRIBED(TryAgainWindow)
    Task<> OnInitialize() override;
    void OnCloseClick() override { Model()->Give(TryAgainAnswer::Exit); }
    void ShowLives();

    Link<ClickHandler> _tryAgain;
    Link<LocalizationModule> _header;
    Link<StateViewContainer> _lifeState;
    LivesManager* _lives = nullptr;
};

}  // namespace Game
