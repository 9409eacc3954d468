#pragma once

#include "Core/Basics/ZUV.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Game/Bank/BankConfig.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Store/Inventory.h"

namespace Game {

/// An item of the open bank, and how it is sold.
class BankItemModel final : public Object {
    DESCRIBED(BankItemModel)
public:
    std::shared_ptr<const BankItem> Item;
    Core::Reward Reward;
    int SaleValue = 0;                   ///< discount in per cent
    std::function<std::string()> Price;  ///< returns the current price as a text
    std::function<Task<BankResult>(std::string segment, std::string source)> Process;
};

/// Sells one kind of bank item. When the bank opens, all services that implement this interface are called.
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

/// An open bank. It is a place beside the street if it was opened with `BankManager::Enter`, otherwise a window.
class BankWindowModel final : public WindowModel {
    DESCRIBED(BankWindowModel)
public:
    BankWindowModel(std::string id, std::string segment, std::string source, BankOption option)
        : WindowModel("bank/bank"),
          ID(std::move(id)),
          Segment(std::move(segment)),
          Source(std::move(source)),
          Option(option) {}
    const std::string ID;
    const std::string Segment;
    const std::string Source;
    const BankOption Option;
    bool IsPlace = false;
    ItemReference NeededItem;  ///< the window scrolls to where it is sold
    Signal<> OnNeededItemChanged;
    std::vector<std::shared_ptr<BankItemModel>> Items;

    /// The best result of all purchases so far.
    BankResult Result() const { return _result; }
    void SetResult(BankResult result) { _result = std::min(_result, result); }

private:
    BankResult _result = BankResult::Unknown;
};

class BankManager final : public Object,
                          public IBankManager,
                          public IInventoryHandler,
                          public IHomePlace,
                          public ISetupable {
    DESCRIBED(BankManager)
public:
    Task<BankResult> Show(std::string source, Options options) override;
    Task<BankResult> Show(std::string bankID, std::string source, Options options) override;
    Task<BankResult> Show(ItemReference item, std::string source, Options options) override;
    void Hide() override;
    Task<BankResult> Purchase(std::shared_ptr<BankWindowModel> bank, std::shared_ptr<BankItemModel> item);

    std::string ButtonName() const override { return "bank"; }
    bool IsCurrent() const override { return _window && _window->IsPlace; }
    void Enter() override { EnterFor({}); }
    void EnterByShortcut() override { EnterFor(_items->Hard); }
    void Leave() override { Hide(); }

    std::string ID() const override { return PurchaseCategory::BANK; }
    int Priority() const override { return std::numeric_limits<int>::min(); }
    bool Handle(const Game::Purchase&) override { return true; }  // there is nothing to do besides the reward

private:
    Task<bool> Setup() override;
    void OnRemoteConfigUpdate() { _banks->Update(_repository); }
    void EnterFor(const ItemReference& neededItem);
    std::shared_ptr<BankWindowModel> MakeWindow(const BankConfig& bank, std::string source, Options options) const;
    void Open(std::shared_ptr<BankWindowModel> window);
    Task<> Observe(std::shared_ptr<BankWindowModel> window);
    Task<BankResult> Visit(const BankConfig& bank, std::string source, Options options);
    void Track(const std::string& event, const BankWindowModel& bank, const BankItemModel* item = nullptr) const;

    InventoryManager* _inventory = nullptr;
    BankRepository* _banks = nullptr;
    GameItemConfig* _items = nullptr;
    RequirementChecker* _checker = nullptr;
    WindowManager* _windows = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    std::vector<IBankProcessor*> _processors;
    IRemoteConfigRepository* _repository = nullptr;
    ZUV* _statistics = nullptr;
    std::shared_ptr<BankWindowModel> _window;  // null as soon as it starts to close
};

}  // namespace Game
