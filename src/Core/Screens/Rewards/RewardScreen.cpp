/*
 * Divides rewards into pages and shows them one after the other in a window. The presenter hooks
 * into the reward manager, builds the model and opens the window. The window then resets itself,
 * adds its modules and texts, opens the gift box, lets the first page fly out and turns pages
 * until none is left. Two flags guard this order: `_isBoxOpen` lets only the first `Take` open the
 * box, and `_canTake` lets a later one through only once a page is ready.
 */
#include "Core/Screens/Rewards/RewardScreen.h"

#include <map>

#include "Core/Screens/Rewards/RewardTitles.h"
#include "Core/Widgets/Animation/AnimatorAsync.h"
#include "Engine/Loop/TaskExtensions.h"

namespace Core {

// ---- Pages ---------------------------------------------------------------------------------------------------------

DESCRIBE(RewardScreenModel) { is.A<WindowModel>(); }

namespace {

/// Adds an item to a page. Packs of the same item are merged, unless they are shown in a special way.
void Add(std::vector<RewardItem>& page, const RewardItem& item) {
    // `Merge` leaves both packs as they are and its result is empty if they do not fit together.
    // Here it serves as a test, and the merged pack is stored below.
    const auto same = std::ranges::find_if(page, [&](const RewardItem& other) {
        return !item.IsExtended() && !other.IsExtended() && other.Pack.Merge(item.Pack);
    });
    if (same == page.end())
        page.push_back(item);
    else
        same->Pack = *same->Pack.Merge(item.Pack);
}

}  // namespace

/// Rewards of one group share a page, and pages are sorted by the names of their groups. Rewards without a group belong
/// to the group "x". A page has room for four items.
RewardScreenModel::RewardScreenModel(const std::vector<Reward>& rewards, RewardTexts texts, std::string assetKey)
    : WindowModel(std::move(assetKey)),
      Texts(std::move(texts)),
      Injections{std::make_shared<UIModuleInjection>("interface/gift", "icon", "gift")} {
    constexpr size_t ItemsPerPage = 4;
    std::map<std::string, std::vector<RewardItem>> groups;
    for (const Reward& reward : rewards) {
        const std::string group = reward.Group.value_or("");
        // A group name of nothing but blanks counts as no name.
        const bool isNamed = group.find_first_not_of(" \t\n") != std::string::npos;
        for (const RewardItem& item : reward.Items) {
            // Hidden items are left out unless they are special. A group is created only when an
            // item is added, so no page is ever empty.
            if (!item.Hidden || item.Special) Add(groups[isNamed ? group : "x"], item);
        }
    }
    for (const auto& [group, items] : groups) {
        for (size_t i = 0; i < items.size(); ++i) {
            // Six items open pages at index 0 and 4, which hold four and two. The next group
            // starts at 0 again, and so on a new page even if the last one has room.
            if (i % ItemsPerPage == 0) Pages.emplace_back();
            Pages.back().push_back(items[i]);
        }
    }
}

// ---- The screen ----------------------------------------------------------------------------------------------------

DESCRIBE(RewardScreen) {
    is.A<Window<RewardScreenModel>>();
    is.A<IWidgetVisibilityController>();
    is.Stored<&RewardScreen::_header>("Header");
    is.Stored<&RewardScreen::_description>("Description");
    is.Stored<&RewardScreen::_footer>("Footer");
    is.Stored<&RewardScreen::_injector>("Injector");
    is.Stored<&RewardScreen::_elements>("Elements");
    is.Stored<&RewardScreen::_defaultLayout>("DefaultLayout");
    is.Stored<&RewardScreen::_specialLayout>("SpecialLayout");
    is.Stored<&RewardScreen::_particles>("Particles");
    is.Stored<&RewardScreen::_take>("Take");
    is.Stored<&RewardScreen::_buttonArea>("Foot");
}

Task<> RewardScreen::OnInitialize() {
    // Start of the order described above: the particles return in `ShowCompletion` and the button
    // in `ShowButton`.
    _isBoxOpen = _canTake = false;
    _particles->SetActive(false);
    _buttonArea->SetActive(false);
    _elements->Clear();  // the views of the last model
    ClearLayouts();
    _take->OnClick = [this] { Take(); };
    return Done();
}

bool RewardScreen::Gives(const ItemReference& item) const {
    // Searches all pages and not just the current one, so the answer stays the same while the
    // player turns pages.
    const auto hasItem = [&](const RewardItem& reward) { return reward.Pack.Reference == item; };
    return Model() &&
           std::ranges::any_of(Model()->Pages, [&](const auto& page) { return std::ranges::any_of(page, hasItem); });
}

void RewardScreen::ClearLayouts() {
    _specialLayout->Clear();
    _defaultLayout->Clear();
}

Task<> RewardScreen::ShowInitiation(CancelToken token) {
    for (const auto& injection : Model()->Injections) co_await _injector->Inject(injection, token);
    const RewardTexts& texts = Model()->Texts;
    for (const auto& [text, module] : {std::pair(&texts.Header, _header), std::pair(&texts.Description, _description),
                                       std::pair(&texts.Footer, _footer)}) {
        if (!module) continue;
        module->UpdateKey(*text);
        module->Owner().SetActive(text->IsValid());
    }
    co_await WindowView::ShowInitiation(std::move(token));
}

Task<> RewardScreen::ShowCompletion(CancelToken token) {
    // Blocks input until this coroutine ends, across all its waits.
    const Handle blocker = EventSystemContainer::Block(ClassName());
    co_await WindowView::ShowCompletion(token);
    co_await PlayIcons(&IRewardIconView::Show);
    _particles->SetActive(true);
    if (Model()->AutoOpen)
        Take();
    else
        ShowButton();
}

void RewardScreen::ShowButton() {
    // Called after every page, but the button pops up only the first time.
    if (_buttonArea->IsActiveSelf()) return;
    _buttonArea->SetActive(true);
    _buttonArea->GetTransform().SetLocalScale(0);
    ScaleTo(_buttonArea->GetTransform(), 1, 0.25f).Ease(Ease::OutBack);
}

void RewardScreen::Take() {
    // Each flag is changed in the same step that tests it, so a second tap cannot start the same
    // action again. While the box opens, `_isBoxOpen` is true and `_canTake` is still false, so
    // taps do nothing.
    if (!std::exchange(_isBoxOpen, true))
        HideOnFailure(OpenRewards()).Forget();
    else if (std::exchange(_canTake, false))
        HideOnFailure(TurnPage()).Forget();
}

Task<> RewardScreen::PlayIcons(Task<> (IRewardIconView::*animation)(CancelToken)) const {
    std::vector<Task<>> tasks;
    for (IRewardIconView* icon : _injector->Get<IRewardIconView>())
        tasks.push_back((icon->*animation)(Model()->CancellationToken()));
    return WhenAll(std::move(tasks));
}

Task<> RewardScreen::OpenRewards() {
    co_await PlayIcons(&IRewardIconView::Open);
    // Not awaited, since the box disappears while the rewards fly out.
    PlayIcons(&IRewardIconView::Hide).Forget();
    co_await ShowRewards("Show");
}

Task<> RewardScreen::TurnPage() {
    // With two pages, the first `Take` opens the box and shows page one, the second shows page
    // two, and the third ends up here and closes the window.
    if (!Model()->HasNextReward()) {
        Hide().Forget();
        co_return;
    }
    co_await HideRewards("HideRewards");
    co_await ShowRewards("ShowRewards");
}

Task<> RewardScreen::HideRewards(std::string_view animation) {
    const Handle blocker = EventSystemContainer::Block(ClassName());
    co_await PlayToEnd(*Settings().WindowAnimator, animation, Model()->CancellationToken());
}

/// If the rewards' own views fail, they are shown with the list's usual view. If that fails too, the player can take
/// them nevertheless.
Task<> RewardScreen::ShowRewards(std::string_view animation) {
    // Taken once, before the loop, so that a second attempt shows the same page instead of the
    // next.
    const std::vector<RewardItem> items =
        Model()->HasNextReward() ? Model()->TakeNextReward() : std::vector<RewardItem>();
    Settings().WindowAnimator->Play(animation);
    // The first pass uses the rewards' own views, the second the usual one. Cancellation is passed
    // on, as otherwise a canceled page would be tried again and the button shown.
    for (const bool withOwnViews : {true, false}) {
        try {
            co_await FlyOut(items, withOwnViews);
            break;
        } catch (const Canceled&) { throw; } catch (...) {
            Log::Exception(std::current_exception());
        }
    }
    ShowButton();
    // Has to be set before the call below, which would do nothing otherwise.
    _canTake = true;
    if (Model()->AutoTake) Take();
}

/// Lets all items fly from the gift box to their slots. Special items have a row of their own.
Task<> RewardScreen::FlyOut(std::vector<RewardItem> items, bool withOwnViews) {
    constexpr float Seconds = 0.5f, Interval = 0.08f;
    // Also removes the slots that a failed first attempt has left behind.
    ClearLayouts();
    std::function<std::string(const RewardItem&)> templateOf;
    if (!withOwnViews) templateOf = [this](const RewardItem&) { return _elements->Element; };
    co_await _elements->Spawn<RewardItem>(items, {}, templateOf);
    std::vector<std::pair<Link<ItemPackView>, Link<SceneObject>>> slots;
    // Advances in step with the views, so these must come in the order of the items.
    auto item = items.begin();
    for (ItemPackView* pack : _elements->ActiveInstances<ItemPackView>()) {
        SceneObject& slot = (item++->Special ? _specialLayout : _defaultLayout)->AddChild();
        // The slot is empty and only reserves the room that the view will fill.
        slot.GetTransform().SetSize(pack->GetTransform().Size());
        pack->GetTransform().SetLocalPosition({});
        pack->GetTransform().SetLocalScale(0);
        slots.emplace_back(pack, &slot);
    }
    co_await EndOfFrame();  // until the layouts have arranged the slots
    float delay = 0;
    std::vector<Task<>> flights;
    for (const auto& [pack, slot] : slots) {
        Transform& transform = pack->GetTransform();
        // The views remain children of the list, so the slot's position is converted to the list's
        // coordinates.
        const Vector2 target = _elements->GetTransform().ToLocal(slot->GetTransform().Position());
        ScaleTo(transform, 1, Seconds).After(delay);
        // Four items start at 0, 0.08, 0.16 and 0.24 seconds, and the last lands after 0.74.
        // Scaling has the same delay and length, so it is enough to wait for the flights.
        flights.push_back(MoveLocalTo(transform, target, Seconds).Ease(Ease::OutBack).After(delay).GetTask());
        delay += Interval;
    }
    PlayAudio("audio/gift-open");
    co_await WhenAll(std::move(flights));
}

// ---- The presenter -------------------------------------------------------------------------------------------------

DESCRIBE(RewardPresenter) {
    is.Marked(Service{});
    is.Injected<&RewardPresenter::_windows>();
    is.InjectedBy<&RewardPresenter::Join>();
}

void RewardPresenter::Join(RewardManager* rewards) {
    // The callback captures this presenter, which must therefore exist for as long as the manager
    // may call it.
    rewards->Restore = [this](RewardModel reward) {
        RewardTexts texts = reward.IsPaid ? PurchaseTexts() : RewardTexts();
        texts.Header = RewardTitles::Of(reward.Source, texts.Header);
        return Present(std::move(reward), texts);
    };
}

Task<> RewardPresenter::Present(RewardModel reward, RewardTexts texts) {
    const auto screen = std::make_shared<RewardScreenModel>(reward.Rewards, std::move(texts));
    // Without any item to show there are no pages, and no window opens.
    if (screen->Pages.empty()) co_return;
    co_await WhenComplete(_windows->ShowInstant(screen)->HideInitiation());
}

}  // namespace Core
