#pragma once

#include "Core/Basics/ZUV.h"
#include "Core/Screens/Flies/ItemAnchor.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Text/Label.h"
#include "Game/Adverts/AdvertBadge.h"
#include "Game/Bank/IBankManager.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

enum class RefillLivesAnswer { OpenBank, BoughtLives, WatchAds, Exit };

/// Options that depend on where the window is opened.
struct RefillLivesOptions {
    std::string Advert = "AdRefillLives";
    std::string BankSource = "lives";
    std::optional<std::string> GameId;  ///< of the attempt that cost the last life
    bool StopsWithOneLife = false;      ///< after a visit to the bank, opens the window again only if there is no life
};

/// The model of a window that shows the player's lives and sells missing ones.
class RefillLivesWindowModel final : public QuestionModel<RefillLivesAnswer> {
    DESCRIBED(RefillLivesWindowModel)
public:
    explicit RefillLivesWindowModel(std::string source, RefillLivesOptions options = {})
        : QuestionModel("game/windows/lives", RefillLivesAnswer::Exit),
          Source(std::move(source)),
          Options(std::move(options)) {}
    const std::string Source;  ///< why the window was opened, for analytics
    const RefillLivesOptions Options;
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
    int _flying = 0;          // lives that the player already owns, but that are still flying to their hearts
    bool _isWaiting = false;  // for lives, or for the end of unlimited ones
};

}  // namespace Game
