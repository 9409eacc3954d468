#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Screens/Flies/ItemAnchor.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Text/Label.h"
#include "Game/Adverts/AdvertBadge.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Shop/IBankManager.h"

namespace Game {

enum class RefillLivesAnswer { OpenBank, BoughtLives, WatchAds, Exit };

/// What differs with the place where lives are missing.
struct RefillLivesTerms {
    std::string Advert = "AdRefillLives";
    std::string BankSource = "lives";
    std::optional<std::string> GameId;  ///< of the level that took the last one
    bool IsOneEnough = false;           ///< for what he wants, and he need not come back from the bank for more
};

/// Shows the lives, and sells those that are missing.
class RefillLivesWindowModel final : public QuestionModel<RefillLivesAnswer> {
    DESCRIBED(RefillLivesWindowModel)
public:
    explicit RefillLivesWindowModel(std::string source, RefillLivesTerms terms = {})
        : QuestionModel("game/windows/lives", RefillLivesAnswer::Exit),
          Source(std::move(source)),
          Terms(std::move(terms)) {}
    const std::string Source;  ///< why it was opened
    const RefillLivesTerms Terms;
};

class RefillLivesWindow final : public Window<RefillLivesWindowModel> {
    DESCRIBED(RefillLivesWindow)
public:
    void OnUpdate() override;

private:
    Task<> OnInitialize() override;
    Task<> ShowInitiation(CancelToken token) override;
    void Track(const std::string& event, int price) const;
    Task<> OnTransaction(std::shared_ptr<const Transaction> transaction);
    void OnFly(const FlyEvent& event);
    int SeenLives() const { return std::max(_lives->LivesAmount() - _flying, 0); }
    const char* State() const;
    void Answer(RefillLivesAnswer answer);
    Task<> CloseSoon();

    Link<StateViewContainer> _state;
    std::vector<Link<StateViewContainer>> _hearts;
    Link<Label> _price;
    Link<Label> _missing;
    Link<Label> _nextLife;
    Link<Label> _unlimited;
    Link<ClickHandler> _refill;
    Link<ClickHandler> _watch;
    Link<AdvertBadge> _advert;
    Link<ItemAnchor> _arrivals;
    GameItemConfig* _items = nullptr;
    LivesManager* _lives = nullptr;
    IBankManager* _bank = nullptr;
    ZUV* _statistics = nullptr;
    int _flying = 0;          // lives that he has already, on their way to their places
    bool _isWaiting = false;  // for lives, or for the end of endless ones
};

}  // namespace Game
