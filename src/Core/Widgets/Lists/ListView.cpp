/*
 * Keeps a pool of views in `_instances` and assigns them to models. `Show` cancels the previous
 * run and starts `ShowAll`, which first creates the views that the pool lacks, inactive, and then
 * lets `FillViews` pick one per item, hide the whole pool and activate the picked ones. Links to
 * views may become null at any step that runs a view's own code, hence the repeated checks.
 */
#include "Core/Widgets/Lists/ListView.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Motion/Tween.h"

namespace Core {

DESCRIBE(ListElement) {
    is.A<ReusableView>();
    is.Stored<&ListElement::_assetKey>("AssetKey");
}
DESCRIBE(ListView) {
    is.A<Component>();
    is.Stored<&ListView::Element>("Element");
}

/// Reuses views that are already part of the template.
void ListView::OnCreated() {
    for (const auto& child : Owner().Children()) {
        if (auto* view = child->Get<ListElement>()) _instances.push_back(view);
    }
    for (const auto& view : _instances) view->EndUse();
}

void ListView::AppearOneByOne(float delay, float interval) {
    constexpr float Seconds = 0.25f;
    for (ListElement* view : ActiveInstances()) {
        view->GetTransform().SetLocalScale(0);
        const Tween growth = ScaleTo(view->GetTransform(), 1, Seconds).Ease(Ease::OutBack).After(delay);
        // Finishing the tween leaves the view at full scale instead of somewhere on the way. With
        // the default values, the third view starts at 0.12 seconds and is done at 0.37.
        view->Keep(Handle([growth] { growth.Finish(); }));
        delay += interval;
    }
}

SceneObject* ListView::SlotOf(size_t index) const {
    const auto views = ActiveInstances();
    return index < views.size() ? &views[index]->Owner() : nullptr;
}

void ListView::Clear() {
    // Empties the list before anything is destroyed, so code that runs meanwhile finds no views in
    // it.
    const auto views = std::exchange(_instances, {});
    _showing.Cancel();
    for (const auto& view : views) {
        if (view) view->Owner().Destroy();
    }
}

Task<> ListView::Show(std::vector<Item> items, CancelToken token) {
    _showing.Cancel();
    // The local copy is needed because a later call replaces `_showing`, while the handler below
    // must ask about this run.
    const CancelSource showing = _showing = CancelSource{token};
    try {
        co_await ShowAll(std::move(items), showing.Token());
    } catch (const Canceled&) {
        // A run replaced by a newer call or by `Clear` ends normally. If the caller's own token is
        // cancelled, the exception goes on to the caller.
        const bool isReplaced = showing.IsCanceled() && !token.IsCanceled();
        if (!isReplaced) throw;
    }
}

Task<> ListView::ShowAll(std::vector<Item> items, CancelToken token) {
    // This coroutine owns `items`, and both steps only refer to them, so it must wait for each
    // step.
    co_await CreateMissingViews(items, token);
    co_await FillViews(items, token);
}

/// Creates the missing views in parallel. The old models stay visible until all views exist.
Task<> ListView::CreateMissingViews(const std::vector<Item>& items, const CancelToken& token) {
    std::erase(_instances, nullptr);
    std::map<std::string, int> missing;
    for (const Item& item : items) ++missing[item.AssetKey];
    // Surplus views make the count negative. Three items of template A, with one view of A and two
    // of B, give A 2 and B -2, so only two views of A are created.
    for (const auto& view : _instances) --missing[view->_assetKey];
    std::vector<Task<>> tasks;
    for (const auto& [assetKey, count] : missing) {
        if (!assetKey.empty() && count > 0) tasks.push_back(CreateViews(assetKey, count, token));
    }
    return WhenAll(std::move(tasks));
}

// Takes the key by value, since the map that it comes from is gone when the loading completes.
Task<> ListView::CreateViews(std::string assetKey, int count, CancelToken token) {
    const auto source = co_await Current<Assets>().LoadLater<const Template>(assetKey, token);
    for (; count > 0; --count) CreateView(assetKey, *source);
}

ListElement& ListView::CreateView(const std::string& assetKey, const Template& source) {
    SceneObject& object = source.Instantiate(&Owner(), nullptr, [](SceneObject& root) { root.SetActive(false); });
    auto* view = object.Get<ListElement>();
    if (!view) {
        object.Destroy();
        throw std::logic_error(fmt::format("[ListView] The template {} has no list element", assetKey));
    }
    view->_assetKey = assetKey;
    _instances.push_back(view);
    return *view;
}

/// Activating the view may destroy it, so it is checked again afterwards.
Task<> ListView::FillView(Link<ListElement> view, const std::any& model, const CancelToken& token) {
    // The model is stored before the object is activated, so code that runs on activation already
    // finds it.
    if (!view->Take(model)) throw std::logic_error(fmt::format("{} can't show this model", view->ClassName()));
    view->BeginUse({});
    // The views are filled in the order of their items, so moving each to the end puts them in
    // that order.
    view->Owner().SetAsLastSibling();
    view->Owner().SetActive(true);
    return view ? view->OnInitialize(token) : Done();
}

void ListView::HideView(const Link<ListElement>& view) {
    // Ending the use may destroy the view, so the link is checked again.
    if (view) view->EndUse();
    if (view) view->Owner().SetActive(false);
}

/// Assigns a view with the right template to each item, and hides the others.
Task<> ListView::FillViews(const std::vector<Item>& items, const CancelToken& token) {
    std::erase(_instances, nullptr);
    std::vector<std::pair<Link<ListElement>, const std::any*>> shown;
    auto next = _instances.begin();
    for (const Item& item : items) {
        const auto hasTemplate = [&](const auto& view) { return view->_assetKey == item.AssetKey; };
        const auto view = std::find_if(next, _instances.end(), hasTemplate);
        if (item.AssetKey.empty() || view == _instances.end()) continue;
        // Moves the match to the front and keeps the order of the rest. With views A1, B1, A2 and
        // items B, A, the order becomes B1, A1, A2, and A2 is left over.
        std::rotate(next, view, view + 1);
        shown.emplace_back(*next++, &item.Model);
    }
    // Reused views are hidden too, so each ends its old use before it begins a new one. The loop
    // runs over a copy, since hiding may change `_instances`.
    for (const auto& view : std::vector(_instances)) HideView(view);
    std::vector<Task<>> tasks;
    for (const auto& [view, model] : shown) {
        if (view) tasks.push_back(FillView(view, *model, token));
    }
    return WhenAll(std::move(tasks)).Until(token);
}

}  // namespace Core
