/*
 * Opens the bank, sells its lines and reports both to the statistics. Open has MakeWindow choose a
 * segment and its lines, shows the result and leaves Observe to follow the window until it begins
 * to hide. The shared _window says whether a bank is open and keeps a second one from opening.
 * Purchases run apart from this and hold the bank and the line themselves, so they can outlast the
 * window.
 */
#include "Game/Shop/BankManager.h"

#include <algorithm>

#include "Engine/Basics/Strings.h"

namespace Game {

DESCRIBE(BankItemModel) {}
DESCRIBE(BankWindowModel) { is.A<WindowModel>(); }
DESCRIBE(BankManager) {
    is.A<IBankManager>();
    is.A<IHomePlace>();
    is.Marked(Service{});
    is.Injected<&BankManager::_settings, &BankManager::_checker, &BankManager::_windows, &BankManager::_dispatcher,
                &BankManager::_processors>();
    is.Injected<&BankManager::_repository, &BankManager::_statistics>(Optional);
    is.InjectedBy<&BankManager::Inject>();
    is.On<&BankManager::OnRemoteConfigUpdate>(RemoteConfigEvent::UPDATE);
}

// ---- Opening -------------------------------------------------------------------------------------------------------

Task<> BankManager::Show(std::string source) {
    Open(std::move(source), false, true);
    // Observe clears _window when hiding begins, so a copy is needed to wait for its end. If a
    // bank was already open, this waits for that one; if none could open, it returns at once.
    const auto window = _window;
    if (window) co_await WaitUntil([window] { return window->HideCompletion().HasEnded(); });
}

void BankManager::Leave() {
    if (_window) _windows->Hide(*_window);
}

/// The last segment is for everybody who is in no other.
std::shared_ptr<BankWindowModel> BankManager::MakeWindow(std::string source, bool isPlace, bool wantsCoins) const {
    const auto bank = _settings->Config();
    if (!bank->Active || bank->Segments.empty() || !_checker->Check(bank->Requirements)) return nullptr;
    // The first segment that fits wins, so their order matters.
    auto segment = std::ranges::find_if(bank->Segments,
                                        [this](const BankSegment& one) { return _checker->Check(one.Requirements); });
    // Possible only because an empty list of segments was refused above.
    if (segment == bank->Segments.end()) --segment;
    std::vector<std::shared_ptr<BankItem>> items;
    // Lines keep the order of the bank's Items, not that of the segment's IDs.
    std::ranges::copy_if(bank->Items, std::back_inserter(items), [&](const auto& item) {
        return std::ranges::find(segment->Items, item->ID) != segment->Items.end();
    });
    const auto window =
        std::make_shared<BankWindowModel>(bank->ID, bank->NameOf(*segment), std::move(source), isPlace, wantsCoins);
    // Each processor gets the whole selection, and its lines are added in the order of the
    // processors.
    for (IBankProcessor* processor : _processors)
        std::ranges::move(processor->Generate(items), std::back_inserter(window->Items));
    return window;
}

void BankManager::Open(std::string source, bool isPlace, bool wantsCoins) {
    if (_window) return;
    _window = MakeWindow(std::move(source), isPlace, wantsCoins);
    if (!_window) return Log::Error("[Bank] It is closed");
    _windows->Show(_window);
    Observe(_window).Forget();
}

/// From the start of its end on, another one can open.
Task<> BankManager::Observe(std::shared_ptr<BankWindowModel> window) {
    // Also runs when one of the waits throws, or a failed window would block the bank for good.
    const Finally forget([this] { _window = nullptr; });
    co_await window->ShowCompletion();
    _dispatcher->Dispatch(Event(BankEvent::SHOWN));
    Track("bank_show", *window);
    co_await window->HideInitiation();
    Track("bank_hide", *window);
}

// ---- Selling -------------------------------------------------------------------------------------------------------

Task<> BankManager::Purchase(std::shared_ptr<const BankWindowModel> bank, std::shared_ptr<BankItemModel> item) {
    Track("bank_purchase", *bank, item.get());
    // Remains the result if Process throws, so that an exception is logged and then reported as
    // "bank_purchase_failure".
    auto result = BankResult::Failure;
    try {
        result = co_await item->Process(bank->Segment, "purchase_bank");
    } catch (const std::exception&) { Log::Exception(std::current_exception()); }
    Track("bank_purchase_" + ToLower(EnumToText(result)), *bank, item.get());
    // Makes the containers of the open bank check again which lines to show.
    if (result == BankResult::Success) _dispatcher->Dispatch(Event(BankEvent::PURCHASED));
}

void BankManager::Track(const std::string& event, const BankWindowModel& bank, const BankItemModel* item) const {
    // The statistics are optional; selling works without them.
    if (!_statistics) return;
    OrderedDictionary<std::string, JsonTree> parameters{{"bank_id", bank.ID}, {"segment", bank.Segment}};
    if (item) parameters.Merge("type", ToLower(EnumToText(item->Item->Type))).Merge("item", item->Item->ID);
    _statistics->LogEvent(event, parameters.Merge("source", bank.Source));
}

}  // namespace Game
