#include "Core/Widgets/Lists/ListView.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"

namespace Core {

DESCRIBE(ListElement) {
    is.A<ReusableView>();
    is.Stored<&ListElement::_assetKey>("AssetKey");
}
DESCRIBE(ListView) {
    is.A<Component>();
    is.Stored<&ListView::Element>("Element");
}

/// Views that the template has placed already are as good as any.
void ListView::OnCreated() {
    for (const auto& child : Owner().Children()) {
        if (auto* view = child->Get<ListElement>()) _instances.push_back(view);
    }
    for (const auto& view : _instances) view->EndUse();
}

void ListView::Clear() {
    for (const auto& view : std::exchange(_instances, {})) {
        if (view) view->Owner().Destroy();
    }
}

Task<> ListView::Show(std::vector<Item> items, CancelToken token) {
    _showing.Cancel();
    const CancelSource showing = _showing = CancelSource{token};
    try {
        co_await Prepare(items, showing.Token());
        co_await Place(items, showing.Token());
    } catch (const Canceled&) {
        const bool isReplaced = showing.IsCanceled() && !token.IsCanceled();
        if (!isReplaced) throw;
    }
}

/// Makes the views that are missing, all at once. Until they are there, the old ones stay on show.
Task<> ListView::Prepare(const std::vector<Item>& items, const CancelToken& token) {
    std::erase(_instances, nullptr);
    std::map<std::string, int> missing;
    for (const Item& item : items) ++missing[item.assetKey];
    for (const auto& view : _instances) --missing[view->_assetKey];
    std::vector<Task<>> tasks;
    for (const auto& [assetKey, count] : missing) {
        if (!assetKey.empty() && count > 0) tasks.push_back(Make(assetKey, count, token));
    }
    return WhenAll(std::move(tasks));
}

Task<> ListView::Make(std::string assetKey, int count, CancelToken token) {
    const auto source = co_await Current<Assets>().LoadLater<const Template>(assetKey, token);
    for (; count > 0; --count) {
        SceneObject& object = source->Instantiate(&Owner(), nullptr, [](SceneObject& root) { root.SetActive(false); });
        auto* view = object.Get<ListElement>();
        if (!view) {
            object.Destroy();
            throw std::logic_error(fmt::format("[ListView] There is no view on {}", assetKey));
        }
        view->_assetKey = assetKey;
        _instances.push_back(view);
    }
}

Task<> ListView::Place(const std::vector<Item>& items, const CancelToken& token) {
    std::erase(_instances, nullptr);
    std::vector<std::pair<Link<ListElement>, const std::any*>> shown;
    auto next = _instances.begin();
    for (const Item& item : items) {
        const auto hasTemplate = [&](const auto& view) { return view->_assetKey == item.assetKey; };
        const auto view = std::find_if(next, _instances.end(), hasTemplate);
        if (item.assetKey.empty() || view == _instances.end()) continue;
        std::rotate(next, view, view + 1);
        shown.emplace_back(*next++, &item.model);
    }
    for (const auto& view : std::vector(_instances)) {
        if (!view) continue;
        view->EndUse();
        if (view) view->Owner().SetActive(false);
    }
    std::vector<Task<>> tasks;
    for (const auto& [view, model] : shown) {
        if (!view) continue;
        if (!view->Take(*model)) throw std::logic_error(fmt::format("{} can't show this model", view->ClassName()));
        view->BeginUse({});
        view->Owner().SetAsLastSibling();
        view->Owner().SetActive(true);
        if (view) tasks.push_back(view->OnInitialize(token));
    }
    return WhenAll(std::move(tasks)).Until(token);
}

}  // namespace Core
