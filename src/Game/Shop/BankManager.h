#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Home/HomeCounter.h"
#include "Game/Shop/BankConfig.h"
#include "Game/Shop/IBankManager.h"
#include "Game/Store/Inventory.h"

namespace Game {

enum class BankResult { Success, Failure, Cancel };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BankResult> = Engine::Names<Game::BankResult>({
    {Game::BankResult::Success, "Success"},
    {Game::BankResult::Failure, "Failure"},
    {Game::BankResult::Cancel, "Cancel"},
});

namespace Game {

/// A line of the open bank, and how it is sold.
class BankItemModel final : public Object {
    DESCRIBED(BankItemModel)
public:
    std::shared_ptr<const BankItem> Item;
    Core::Reward Reward;
    int SaleValue = 0;                   ///< by so many per cent it is cheaper than usual
    std::function<std::string()> Price;  ///< as it is written now
    std::function<Task<BankResult>(std::string segment, std::string source)> Process;
};

/// Sells one kind of lines. All services that implement it are asked when the bank opens.
class IBankProcessor {
public:
    virtual ~IBankProcessor() = default;
    virtual std::vector<std::shared_ptr<BankItemModel>> Generate(
        const std::vector<std::shared_ptr<BankItem>>& items) = 0;
};

class BankEvent {
public:
    static constexpr std::string_view SHOWN = "BankEvent.SHOWN";
    static constexpr std::string_view PURCHASED = "BankEvent.PURCHASED";
};

/// What is open. At home it is a place beside the street, everywhere else a window.
class BankWindowModel final : public WindowModel {
    DESCRIBED(BankWindowModel)
public:
    BankWindowModel(std::string id, std::string segment, std::string source, bool isPlace, bool wantsCoins)
        : WindowModel("shop/bank"),
          ID(std::move(id)),
          Segment(std::move(segment)),
          Source(std::move(source)),
          IsPlace(isPlace),
          WantsCoins(wantsCoins) {}
    const std::string ID;
    const std::string Segment;
    const std::string Source;
    const bool IsPlace;
    const bool WantsCoins;  ///< he came because he has too few
    std::vector<std::shared_ptr<BankItemModel>> Items;
};

class BankManager final : public Object, public IBankManager, public IInventoryHandler, public IHomePlace {
    DESCRIBED(BankManager)
public:
    Task<> Show(std::string source) override;
    Task<> Purchase(std::shared_ptr<const BankWindowModel> bank, std::shared_ptr<BankItemModel> item);

    std::string PlaceName() const override { return "shop"; }
    bool IsHere() const override { return _window && _window->IsPlace; }
    void Enter() override { Open("home", true, false); }
    void EnterByWay() override { Open("home", true, true); }
    void Leave() override;

    std::string ID() const override { return PurchaseCategory::BANK; }
    int Priority() const override { return std::numeric_limits<int>::min(); }
    bool Handle(const Game::Purchase&) override { return true; }  // its reward is all there is

private:
    void Inject(InventoryManager* inventory) { inventory->AddHandler(*this); }
    void OnRemoteConfigUpdate() { _settings->Update(_repository); }
    void Open(std::string source, bool isPlace, bool wantsCoins);
    Task<> Observe(std::shared_ptr<BankWindowModel> window);
    std::shared_ptr<BankWindowModel> MakeWindow(std::string source, bool isPlace, bool wantsCoins) const;
    void Track(const std::string& event, const BankWindowModel& bank, const BankItemModel* item = nullptr) const;

    BankSettings* _settings = nullptr;
    RequirementChecker* _checker = nullptr;
    WindowManager* _windows = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::vector<IBankProcessor*> _processors;
    IRemoteConfigRepository* _repository = nullptr;
    ZUV* _statistics = nullptr;
    std::shared_ptr<BankWindowModel> _window;  // until it begins to hide
};

}  // namespace Game
