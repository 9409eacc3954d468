/*
 * Opens the testers' panel with a key and fills it with the pages that all injected providers
 * offer. `TestersPanelModel::Pages` collects, merges and sorts the pages; `OnInitialize` then
 * builds a header, a name and the controls for each. `AddItems` lays out a column and calls itself
 * again through groups and containers, until `AddView` creates the single controls. Whatever a
 * tester does with a control ends in `Use`, which executes the item and may close the panel or
 * show an error. Scrolling and tapping names both keep the marked name in step with the visible
 * page.
 */
#include "Core/Services/Testers/TestersPanel.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Application.h"
#include "Engine/Input/Input.h"

namespace Core {

DESCRIBE(TestersPanelModel) {
    is.A<WindowModel>();
    is.Injected<&TestersPanelModel::_providers>();
}
DESCRIBE(TestersPanel) {
    is.A<Window<TestersPanelModel>>();
    is.Stored<&TestersPanel::_version>("Version");
    is.Stored<&TestersPanel::_names>("Names");
    is.Stored<&TestersPanel::_pages>("Pages");
    is.Stored<&TestersPanel::_message>("Message");
    is.Stored<&TestersPanel::_messageText>("MessageText");
    is.Stored<&TestersPanel::_messageClose>("MessageClose");
    // With these two events, code outside the panel can use the same message box in which `Use`
    // shows errors.
    is.On<&TestersPanel::OnInfo>(CheatEvent::SHOW_INFO);
    is.On<&TestersPanel::HideMessage>(CheatEvent::HIDE_INFO);
}

// ---- The key -------------------------------------------------------------------------------------------------------

class TestersPanelKey final : public Object, public ITickable {
    DESCRIBED(TestersPanelKey)
    void Tick() override {
        const Input& input = Current<Input>();
        if (!input.WentDown(Input::Key::Tab) || input.KeyboardArea()) return;
        if (_windows->Find("TestersPanelModel"))
            _windows->Hide<TestersPanel>();
        else if (_uiManager->GetCanvas(UILayer::Overlay))  // there is no canvas between two scenes
            _windows->ShowInstant(std::make_shared<TestersPanelModel>());
    }
    WindowManager* _windows = nullptr;
    IUIManager* _uiManager = nullptr;
};
DESCRIBE(TestersPanelKey) {
    is.A<ITickable>();
    is.Injected<&TestersPanelKey::_windows, &TestersPanelKey::_uiManager>();
}

class TestersInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(TestersInstaller)
    void InstallBindings(Container& container) override {
        if (Current<Constants>().Admin) container.Bind<TestersPanelKey>();
    }
};
DESCRIBE(TestersInstaller) { is.A<IProjectInstaller>(); }

// ---- Pages ---------------------------------------------------------------------------------------------------------

std::vector<CheatList> TestersPanelModel::Pages() const {
    std::vector<CheatList> pages;
    for (ICheatProvider* provider : _providers) {
        // Each provider has its own `try`, so one that throws is logged and loses its own pages,
        // while the others still appear.
        try {
            for (CheatList& page : provider->Cheats()) {
                const auto existing = std::ranges::find(pages, page.Header, &CheatList::Header);
                if (existing == pages.end()) {
                    pages.push_back(std::move(page));
                } else {
                    std::ranges::move(page.Cheats, std::back_inserter(existing->Cheats));
                    // A merged page takes the higher priority: -1 and 5 give 5.
                    existing->Priority = std::max(existing->Priority, page.Priority);
                }
            }
        } catch (...) { Log::Exception(std::current_exception()); }
    }
    // Sorted only after merging, since a merge can raise a priority. The sort is not stable, so
    // pages that compare as equal have no fixed order.
    std::ranges::sort(pages, std::less());
    return pages;
}

namespace {

/// Removes the `!` with which some titles begin.
std::string WithoutMark(const std::string& title) { return title.substr(title.starts_with('!') ? 1 : 0); }

// Buttons do not count as nameless, because they show a label of their own even without a title.
bool IsNameless(const CheatItem& item) { return item.Template != "Button" && item.Title.Get().empty(); }

/// Whether the controls of a group fit into one row. Buttons are distributed over rows elsewhere, and numbers with
/// their steps, groups and containers are too wide.
bool SharesRow(const CheatItem::Group& group) {
    constexpr size_t MaxColumns = 4;
    const auto isButton = [](const auto& item) { return item->Template == "Button"; };
    const auto isWide = [](const auto& item) {
        return item->Template.starts_with("Increment") || item->Template.starts_with("Group") ||
               item->Template == "Container";
    };
    // A checkbox beside a dropdown shares a row; five controls do not. An empty group also gives
    // false, because `all_of` is true for no elements, and `AddItems` then adds nothing.
    return group.Template == "GroupH" && group.Cheats.size() <= MaxColumns &&
           std::ranges::none_of(group.Cheats, isWide) && !std::ranges::all_of(group.Cheats, isButton);
}

// Relies on `Destroy` removing the object from its parent's children at once; otherwise the loop
// would not end.
void Clear(const ScrollView& list) {
    while (!list.Content->Children().empty()) list.Content->Children().back()->Destroy();
}

}  // namespace

Task<> TestersPanel::OnInitialize() {
    // Drops the old listeners and page links before the objects they refer to are destroyed, so
    // that the list can be built anew on each initialisation.
    _listening.clear();
    _pageViews.clear();
    Clear(*_names);
    Clear(*_pages);
    _version->Text = fmt::format("{}.{}", Device::Version(), Device::VersionCode());
    _content = Model()->Pages();
    for (const CheatList& page : _content) {
        // An empty page gets neither header nor name. Page numbers therefore count the entries of
        // `_pageViews`, not those of `_content`.
        if (!page.Cheats.empty()) AddPage(page);
    }
    MarkPage(0);
    HideMessage();
    for (const auto& list : {_names, _pages}) list->Content->GetTransform().SetAnchoredPosition({});  // to the top
    // Subscribed only after both lists were moved to the top, so that this reset does not count as
    // scrolling by the tester.
    _listening.push_back(_pages->OnMoved.Listen([this](Vector2) { MarkVisiblePage(); }));
    _listening.push_back(_messageClose->OnClick.Listen([this] { HideMessage(); }));
    return WindowView::OnInitialize();
}

/// Blocks taps for a moment, so that a double tap does not also reach what was beneath the panel.
Task<> TestersPanel::HideInitiation(CancelToken token) {
    // This lambda must not capture anything: the coroutine outlives the lambda object, which is
    // gone when this method returns.
    const auto ignoreTaps = []() -> Task<> {
        // The handle lives in the coroutine's frame, so the block ends when the delay is over. The
        // delay is not awaited by the closing itself, and does not depend on the time scale.
        const Handle blocker = EventSystemContainer::Block("testers");
        co_await UnscaledDelay(0.3);
    };
    ignoreTaps().Forget();
    return WindowView::HideInitiation(std::move(token));
}

void TestersPanel::AddPage(const CheatList& page) {
    constexpr float Width = 780;
    SceneObject& header = Instantiate("testers/header", _pages->Content.Get());
    SceneObject& name = Instantiate("testers/name", _names->Content.Get());
    for (const SceneObject* object : {&header, &name})
        object->GetInChildren<Label>(IncludeInactive)->Text = WithoutMark(page.Header);
    // The number is taken before the page is added below, so it equals the page's index in
    // `_pageViews`: 0 for the first.
    _listening.push_back(name.Get<Button>()->OnClick.Listen([this, number = _pageViews.size()] { GoTo(number); }));
    _pageViews.push_back({&header, name.Get<StateViewContainer>()});
    AddItems(*_pages->Content, page.Cheats, Width);
}

/// Adds controls to a column. Consecutive buttons share rows; every other control has a row of its own.
void TestersPanel::AddItems(SceneObject& column, const CheatItems& items, float width) {
    for (auto item = items.begin(); item != items.end();) {
        const auto isOther = [](const auto& control) { return control->Template != "Button"; };
        // If the current control is not a button, this range is empty and the control is handled
        // on its own below. `AddButtons` is thus never called without buttons.
        const auto buttonsEnd = std::find_if(item, items.end(), isOther);
        if (buttonsEnd != item) {
            AddButtons(column, {item, buttonsEnd}, width);
            item = buttonsEnd;
            continue;
        }
        if (const auto group = std::dynamic_pointer_cast<CheatItem::Group>(*item))
            AddGroup(column, group, width);
        else if (const auto container = std::dynamic_pointer_cast<CheatItem::Container>(*item))
            AddContainer(column, container, width);
        else
            AddView(Instantiate("testers/row", &column), *item);
        ++item;
    }
}

/// Adds buttons of equal width, as many in a row as the longest label allows.
void TestersPanel::AddButtons(SceneObject& column, std::span<const std::shared_ptr<CheatItem>> buttons, float width) {
    constexpr float Gap = 12, Margins = 52;
    constexpr size_t MaxColumns = 6;
    std::vector<CheatView*> views;
    float longest = 0;
    for (const auto& button : buttons) {
        // The buttons are first created directly in the column, because their labels must be
        // measured before the number of columns is known. They move into their rows below.
        views.push_back(&AddView(column, button));
        longest = std::max(longest, views.back()->Owner().GetInChildren<Label>(IncludeInactive)->PreferredSize().x);
    }
    // With a width of 780 and a longest label of 150, 792 / 202 gives 3 columns. Even a label
    // wider than the panel gets one column. The upper bound of `clamp` must not be below 1, so
    // `buttons` must not be empty.
    const auto fitting = static_cast<size_t>((width + Gap) / (longest + Margins));
    const size_t max = std::clamp<size_t>(fitting, 1, std::min(MaxColumns, views.size()));
    // Both divisions round up. The second spreads the buttons evenly: 4 buttons with at most 3 in
    // a row need 2 rows, and so get 2 columns, instead of a row of 3 and a row of 1.
    const size_t rows = (views.size() + max - 1) / max, columns = (views.size() + rows - 1) / rows;
    SceneObject* row = nullptr;
    // Runs over all cells, including those without a button. Five buttons in 2 rows of 3 leave one
    // cell, which a gap fills so that the last buttons stay as wide as the others.
    for (size_t i = 0; i < rows * columns; ++i) {
        if (i % columns == 0) row = &Instantiate("testers/row", &column);
        if (i < views.size())
            views[i]->Owner().SetParent(row, false);
        else
            Instantiate("testers/gap", row);
    }
}

void TestersPanel::AddGroup(SceneObject& column, const std::shared_ptr<CheatItem::Group>& group, float width) {
    constexpr float Margins = 40;
    SceneObject* inner = &column;
    if (!group->Title.Get().empty()) {
        if (group->Cheats.size() == 1 && IsNameless(*group->Cheats[0])) {  // it only names the control
            AddView(Instantiate("testers/row", &column), group->Cheats[0]).ShowName(WithoutMark(group->Title));
            return;
        }
        inner = &Instantiate("testers/group", &column);
        // Nested groups narrow step by step, 780, 740, 700, so that `AddButtons` reckons with the
        // space that is really left.
        width -= Margins;
        const auto show = [label = inner->GetInChildren<Label>(IncludeInactive), title = &group->Title] {
            label->Text = WithoutMark(*title);
        };
        show();
        _listening.push_back(group->Title.OnChange.Listen(show));
    }
    // Anything that cannot share a row goes back to `AddItems`, which also handles groups within
    // this group.
    if (!SharesRow(*group)) return AddItems(*inner, group->Cheats, width);
    SceneObject& row = Instantiate("testers/row", inner);
    for (const auto& item : group->Cheats) AddView(row, item);
}

void TestersPanel::AddContainer(SceneObject& column, const std::shared_ptr<CheatItem::Container>& container,
                                float width) {
    SceneObject& inner = Instantiate("testers/column", &column);
    // Runs now and after every update. It empties the column and builds it again from the current
    // `Cheats`, so views from before an update do not survive it. The column itself stays, which
    // keeps the container's place among its neighbours.
    const auto fill = [this, &inner, container, width] {
        while (!inner.Children().empty()) inner.Children().back()->Destroy();
        AddItems(inner, container->Cheats, width);
    };
    fill();
    _listening.push_back(container->Updated.Listen(fill));
}

CheatView& TestersPanel::AddView(SceneObject& row, const std::shared_ptr<CheatItem>& item) {
    return CheatView::Create(item, row, [this](CheatItem& used, const std::any& data) { Use(used, data); });
}

// ---- Using the panel -----------------------------------------------------------------------------------------------

void TestersPanel::Use(CheatItem& item, const std::any& data) {
    // Exceptions must stop here, because the views call this from their widgets' signals. As they
    // do not get through, a view can still restore its widget after a failed cheat.
    try {
        const CheatAction action = item.Execute(data);
        // Closing is started but not awaited, so the calling view continues while the panel goes
        // away.
        if (action == CheatAction::Hide) Hide().Forget();
        if (action == CheatAction::Quit) Current<Application>().Close().Forget();
    } catch (...) {
        Log::Exception(std::current_exception());
        ShowMessage(Log::Describe(std::current_exception()));
    }
}

void TestersPanel::GoTo(size_t page) {
    const Transform& content = _pages->Content->GetTransform();
    const Vector2 corner = content.ToLocal(_pageViews[page].Header->GetTransform().WorldCorners()[1]);
    // Distance from the top of the content down to the top of the header, both in the content's
    // own coordinates, so the current scroll position has no influence.
    const float offset = content.LocalRect().Max().y - corner.y;
    const float maxOffset = content.Size().y - _pages->GetTransform().Size().y;
    // Position 1 is the top and 0 the bottom. With content 3000 high in a view of 1000, a header
    // at 500 gives 1 - 500 / 2000 = 0.75, and one at 2500 is limited to 0. Content that fits stays
    // at 1, which also avoids dividing by zero.
    _pages->SetPosition({0, maxOffset > 0 ? 1 - std::min(offset / maxOffset, 1.0f) : 1});
    // Comes after the scrolling, so that the tapped name stays marked even if its header is too
    // near the end to reach the top.
    MarkPage(page);
}

void TestersPanel::MarkPage(size_t page) {
    for (size_t i = 0; i < _pageViews.size(); ++i) _pageViews[i].Name->SetState(i == page ? "Here" : "Elsewhere");
    // The check allows `OnInitialize` to mark page 0 even if there are no pages.
    if (page < _pageViews.size()) _names->Show(_pageViews[page].Name->Owner());
}

/// Marks the last page whose header has reached the top of the view.
void TestersPanel::MarkVisiblePage() {
    if (_pageViews.empty()) return;
    constexpr float Near = 100;
    const Transform& view = _pages->GetTransform();
    const float top = view.LocalRect().Max().y - Near;
    const auto isBelow = [&](const PageView& page) {
        return view.ToLocal(page.Header->GetTransform().WorldCorners()[1]).y < top;
    };
    // The search starts at the second page, so the first is marked if no other header has arrived;
    // this needs at least one page. With headers 50, 90 and 400 below the top edge, the third is
    // the first beyond `Near`, and page 1 is marked.
    const auto next = std::find_if(_pageViews.begin() + 1, _pageViews.end(), isBelow);
    MarkPage(static_cast<size_t>(next - _pageViews.begin()) - 1);
}

/// Shows a message in a box that is as high as its text, up to a maximum; beyond that, the text scrolls.
void TestersPanel::ShowMessage(const std::string& text) {
    constexpr float MaxHeight = 1200, Margins = 80, Side = 8, Left = 20;
    _message->SetActive(true);
    _messageText->Text = text;
    // Measured after the new text is set. A text 300 high gives a box of 380, and one of 1500 is
    // limited to 1200.
    const float height = std::min(_messageText->HeightFor(_messageText->GetTransform().Size().x) + Margins, MaxHeight);
    // The last inset takes up what the box leaves free: in a parent 1920 high, a box of 380 gives
    // 1920 - 380 - 8 = 1532.
    _message->GetTransform().Stretch(Left, Side, Side, _message->Parent()->GetTransform().Size().y - height - Side);
}

}  // namespace Core
