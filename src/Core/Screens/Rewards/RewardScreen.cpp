#include "Core/Screens/Rewards/RewardScreen.h"

#include <map>

#include "Core/Screens/Rewards/RewardTitles.h"
#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

// ---- Pages ---------------------------------------------------------------------------------------------------------

DESCRIBE(RewardScreenModel) { is.A<WindowModel>(); }

namespace {

/// What looks like all others lies there only once.
void Add(std::vector<RewardItem>& page, const RewardItem& item) {
    const auto same = std::ranges::find_if(page, [&](const RewardItem& other) {
        return !item.IsExtended() && !other.IsExtended() && other.Pack.Merge(item.Pack);
    });
    if (same == page.end())
        page.push_back(item);
    else
        same->Pack = *same->Pack.Merge(item.Pack);
}

}  // namespace

/// Rewards of one group share a page, in the order of the groups' names; those without any come last. A tray has room
/// for four.
RewardScreenModel::RewardScreenModel(const std::vector<Reward>& rewards, std::string assetKey)
    : WindowModel(std::move(assetKey)) {
    constexpr size_t Room = 4;
    std::map<std::string, std::vector<RewardItem>> groups;
    for (const Reward& reward : rewards) {
        const std::string group = reward.Group.value_or("");
        const bool isNamed = group.find_first_not_of(" \t\n") != std::string::npos;
        for (const RewardItem& item : reward.Items) {
            if (!item.Hidden || item.Special) Add(groups[isNamed ? group : "x"], item);
        }
    }
    for (const auto& [group, items] : groups) {
        for (size_t i = 0; i < items.size(); ++i) {
            if (i % Room == 0) Pages.emplace_back();
            Pages.back().push_back(items[i]);
        }
    }
}

// ---- The screen ----------------------------------------------------------------------------------------------------

DESCRIBE(RewardScreen) {
    is.A<Window<RewardScreenModel>>();
    is.A<IWidgetVisibilityController>();
    is.Stored<&RewardScreen::_header>("Header");
    is.Stored<&RewardScreen::_gift>("Gift");
    is.Stored<&RewardScreen::_packs>("Packs");
    is.Stored<&RewardScreen::_take>("Take");
    is.Stored<&RewardScreen::_foot>("Foot");
}

Task<> RewardScreen::OnInitialize() {
    _page = 0;
    _canTake = false;
    _header->UpdateKey(Model()->Header);
    _gift->Play("Closed");
    _packs->Owner().SetActive(false);
    _foot->SetActive(false);
    _take->OnClick = [this] { Take().Forget(); };
    return Done();
}

Task<> RewardScreen::ShowCompletion(CancelToken token) {
    co_await WindowView::ShowCompletion(std::move(token));
    Open().Forget();
}

/// The present opens by itself.
Task<> RewardScreen::Open() {
    _gift->Play("Open");
    co_await Delay(0.3);
    co_await ShowPage();
}

/// Whatever can't be shown, he may take it.
Task<> RewardScreen::ShowPage() {
    _packs->Owner().SetActive(true);
    for (const bool inOwnLook : {true, false}) {
        try {
            co_await FlyOut(inOwnLook);
            break;
        } catch (const Canceled&) { throw; } catch (...) {
            Log::Exception(std::current_exception());
        }
    }
    if (!_foot->IsActiveSelf()) {
        _foot->SetActive(true);
        _foot->GetTransform().SetLocalScale(0);
        ScaleTo(_foot->GetTransform(), 1, 0.25f).Ease(Ease::OutBack);
    }
    _canTake = true;
}

/// Everything flies out of the present to its place on the tray.
Task<> RewardScreen::FlyOut(bool inOwnLook) {
    constexpr float Seconds = 0.5f, Interval = 0.08f;
    Packs packs;
    std::vector<std::string> views;
    for (const RewardItem& item : Model()->Pages.at(_page)) {
        packs.push_back(item.Pack);
        views.push_back(inOwnLook && IsReferenceExist(item.View) ? item.View.Guid() : _packs->Element);
    }
    auto view = views.begin();
    co_await _packs->Spawn(packs, {}, [&](const Pack&) { return *view++; });
    co_await EndOfFrame();  // now they have their places
    const Vector2 gift = _gift->GetTransform().Position();
    float after = 0;
    std::vector<Task<>> flights;
    for (ItemPackView* pack : _packs->ActiveInstances<ItemPackView>()) {
        Transform& transform = pack->GetTransform();
        const Vector2 place = transform.Position();
        transform.SetPosition(gift);
        transform.SetLocalScale(0);
        ScaleTo(transform, 1, Seconds).After(after);
        flights.push_back(MoveTo(transform, place, Seconds).Ease(Ease::OutBack).After(after).GetTask());
        after += Interval;
    }
    PlayAudio("audio/gift-open");
    co_await WhenAll(std::move(flights));
}

Task<> RewardScreen::Take() {
    if (!std::exchange(_canTake, false)) co_return;
    if (_page + 1 >= Model()->Pages.size()) {
        Hide().Forget();
    } else {
        ++_page;
        co_await ShowPage();
    }
}

// ---- When ----------------------------------------------------------------------------------------------------------

DESCRIBE(RewardPresenter) {
    is.Marked(Service{});
    is.Injected<&RewardPresenter::_windows>();
    is.InjectedBy<&RewardPresenter::Join>();
}

void RewardPresenter::Join(RewardManager* rewards) {
    rewards->Restore = [this](RewardModel reward) {
        const LocalizationText title = RewardTitles::Of(reward.Source);
        return Present(std::move(reward), title);
    };
}

Task<> RewardPresenter::Present(RewardModel reward, LocalizationText header) {
    const auto screen = std::make_shared<RewardScreenModel>(reward.Rewards);
    screen->Header = std::move(header);
    if (screen->Pages.empty()) co_return;
    _windows->ShowInstant(screen);
    co_await WaitUntil([screen] { return screen->HideInitiation().HasEnded(); });
}

}  // namespace Core
