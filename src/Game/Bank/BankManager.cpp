/*
 * Opens the bank's window and sells its items. The Show methods and EnterFor find a bank,
 * MakeWindow checks it and builds the window model from the matching segment, and Open shows it.
 * The member _window is the bank that is currently open; it blocks a second one until Observe
 * clears it. Purchase runs an item's Process callback and leaves the result in the window model,
 * where the task returned by Show picks it up after closing.
 */
#include "Game/Bank/BankManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Basics/Strings.h"

namespace Game {

DESCRIBE(BankItemModel) {}
DESCRIBE(BankWindowModel) { is.A<WindowModel>(); }
DESCRIBE(BankManager) {
    is.A<IBankManager>();
    is.A<IHomePlace>();
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {}, .Dependency = {SetupID::Inventory}});
    is.Injected<&BankManager::_inventory, &BankManager::_banks, &BankManager::_items, &BankManager::_checker,
                &BankManager::_windows, &BankManager::_dispatcher, &BankManager::_processors,
                &BankManager::_statistics>();
    is.Injected<&BankManager::_repository>(Optional);
    is.On<&BankManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

Task<bool> BankManager::Setup() {
    _inventory->AddHandler(*this);
    return Done(true);
}

// ---- Opening -------------------------------------------------------------------------------------------------------

Task<BankResult> BankManager::Show(std::string source, Options options) {
    return Show(BankConfig::DEFAULT, std::move(source), options);
}

Task<BankResult> BankManager::Show(std::string bankID, std::string source, Options options) {
    if (const auto bank = _banks->Get(bankID)) return Visit(*bank, std::move(source), options);
    Log::Error("[Bank] Can't open bank with ID: {} - doesn't exist!", bankID);
    return Done(BankResult::Unknown);
}

Task<BankResult> BankManager::Show(ItemReference item, std::string source, Options options) {
    if (const auto bank = _banks->Get(item)) return Visit(*bank, std::move(source), options);
    Log::Error("[Bank] Can't open bank with reference: {} - doesn't exist!", item.AssetName());
    return Done(BankResult::Unknown);
}

static Task<BankResult> ResultOf(std::shared_ptr<BankWindowModel> window) {
    if (!window) co_return BankResult::Unknown;
    // The result is read only when the window is fully hidden. The captured pointer keeps the
    // model alive until then, even after _window has been cleared.
    co_await WaitUntil([window] { return window->HideCompletion().HasEnded(); });
    co_return window->Result();
}

Task<BankResult> BankManager::Visit(const BankConfig& bank, std::string source, Options options) {
    // If a bank is already open, the requested one is ignored and the caller gets the result of
    // the open one. If MakeWindow refuses, _window stays null and the result is Unknown.
    if (!_window) Open(MakeWindow(bank, std::move(source), options));
    return ResultOf(_window);
}

/// Opens the bank as a place at home, or if the player is already there, shows the needed item. The place does not
/// close by itself and has no close button: the player leaves it with the buttons of `HomeCounter`.
void BankManager::EnterFor(const ItemReference& neededItem) {
    if (IsCurrent()) {
        _window->NeededItem = neededItem;
        return _window->OnNeededItemChanged();
    }
    const auto bank = neededItem.IsNull() ? _banks->Get(BankConfig::DEFAULT) : _banks->Get(neededItem);
    if (!bank || _window) return;
    // Passing an option explicitly, even Undefined, keeps the bank's own Options from being used.
    const auto window = MakeWindow(*bank, "home", BankOption::Undefined);
    if (!window) return;
    window->IsPlace = true;
    // Replaces the reference that MakeWindow has set, and has to happen before Open hands the
    // model to the window.
    window->NeededItem = neededItem;
    Open(window);
}

void BankManager::Hide() {
    if (_window) _windows->Hide(*_window);
}

/// Returns null if the bank cannot be opened. For players who match no segment, the last one applies.
std::shared_ptr<BankWindowModel> BankManager::MakeWindow(const BankConfig& bank, std::string source,
                                                         Options options) const {
    const auto refuse = [&](const char* reason) {
        Log::Error("[Bank] Can't open bank {} - {}", bank.ID, reason);
        return nullptr;
    };
    // The empty list has to be refused here, because the fallback to the last segment below needs
    // at least one.
    if (!bank.Active || bank.Segments.empty()) return refuse("disabled!");
    if (!_checker->Check(bank.Requirements)) return refuse("requirements!");
    // The first match wins, so the order of the segments in the config matters.
    auto segment = std::ranges::find_if(
        bank.Segments, [this](const BankSegment& candidate) { return _checker->Check(candidate.Requirements); });
    if (segment == bank.Segments.end()) --segment;
    std::vector<std::shared_ptr<BankItem>> items;
    // Keeps the order of the bank's items, not that of the segment: with items A, B, C and a
    // segment listing C, A, the result is A, C.
    std::ranges::copy_if(bank.Items, std::back_inserter(items),
                         [&](const auto& item) { return Contains(segment->Items, item->ID); });
    const auto window = std::make_shared<BankWindowModel>(bank.ID, bank.NameOf(*segment), std::move(source),
                                                          options.value_or(bank.Options));
    window->NeededItem = bank.Reference;
    // Every processor gets the full list, and the window shows their results in the order of the
    // processors.
    for (IBankProcessor* processor : _processors)
        std::ranges::move(processor->Generate(items), std::back_inserter(window->Items));
    return window;
}

void BankManager::Open(std::shared_ptr<BankWindowModel> window) {
    if (!window) return;
    // Set before showing, so that a request made while the window is opening joins it instead of
    // opening another.
    _window = window;
    _windows->Show(window);
    Observe(window).Forget();
}

/// Reports the visit to analytics. As soon as this window starts to close, another one can open.
Task<> BankManager::Observe(std::shared_ptr<BankWindowModel> window) {
    // Clears _window however this task ends, also after an exception; otherwise no bank could open
    // again.
    const Finally forget([this] { _window = nullptr; });
    co_await window->ShowCompletion();
    _dispatcher->Dispatch(Event(BankEvent::SHOWN));
    Track("bank_show", *window);
    co_await window->HideInitiation();
    Track("bank_hide", *window);
}

// ---- Selling -------------------------------------------------------------------------------------------------------

/// Uses only the given bank, because the player may have left it in the meantime, and may even be in another one.
Task<BankResult> BankManager::Purchase(std::shared_ptr<BankWindowModel> bank, std::shared_ptr<BankItemModel> item) {
    Track("bank_purchase", *bank, item.get());
    // Stays Failure if Process throws, so an exception is logged and the steps below still run.
    auto result = BankResult::Failure;
    try {
        result = co_await item->Process(bank->Segment, "purchase_bank");
    } catch (const std::exception&) { Log::Exception(std::current_exception()); }
    Track("bank_purchase_" + ToLower(EnumToText(result)), *bank, item.get());
    // Has to come before Hide, since ResultOf reads the result once the window has closed. A later
    // purchase in the same window replaces it.
    bank->SetResult(result);
    if (HasOption(bank->Option, BankOption::AutoClose)) _windows->Hide(*bank);
    // Makes views such as BankAdvertView refresh, after the reward has been given.
    if (result == BankResult::Success) _dispatcher->Dispatch(Event(BankEvent::PURCHASED));
    co_return result;
}

void BankManager::Track(const std::string& event, const BankWindowModel& bank, const BankItemModel* item) const {
    OrderedDictionary<std::string, JsonTree> parameters{{"bank_id", bank.ID}, {"segment", bank.Segment}};
    // Visits are reported without an item, so their events carry only the bank, the segment and
    // the source.
    if (item) parameters.Merge("type", ToLower(EnumToText(item->Item->Type))).Merge("item", item->Item->ID);
    _statistics->LogEvent(event, parameters.Merge("source", bank.Source));
}

}  // namespace Game
