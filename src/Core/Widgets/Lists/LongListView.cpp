#include "Core/Widgets/Lists/LongListView.h"

#include <algorithm>
#include <stdexcept>

#include "Core/Basics/Pool/PooledContainer.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Layout.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(LongListView) { is.A<ListView>(); }

SceneObject* LongListView::SlotOf(size_t index) const {
    return index < _rows.size() ? _rows[index].place.Get() : nullptr;
}

void LongListView::Clear() {
    for (const Row& row : std::exchange(_rows, {})) {
        if (row.place) row.place->Destroy();
    }
    ListView::Clear();
}

Task<> LongListView::ShowAll(std::vector<Item> items, CancelToken token) {
    if (!Owner().GetInParents<ScrollView>())
        throw std::logic_error("[LongListView] The list must be inside a scroll view");
    std::erase_if(items, [](const Item& item) { return item.assetKey.empty(); });
    for (const Item& item : items) {
        if (_kinds.contains(item.assetKey)) continue;
        const auto source = co_await Current<Assets>().LoadLater<const Template>(item.assetKey, token);
        _kinds[item.assetKey] = {source, Make(item.assetKey, *source).GetTransform().Size()};
    }
    for (Row& row : _rows) Empty(std::exchange(row.view, nullptr));
    for (; _rows.size() > items.size(); _rows.pop_back()) {
        if (_rows.back().place) _rows.back().place->Destroy();
    }
    _rows.resize(items.size());
    for (size_t i = 0; i < items.size(); ++i) {
        Row& row = _rows[i];
        if (!row.place) row.place = &GetScene().Create("Row", &Owner());
        row.item = std::move(items[i]);
        row.place->GetTransform().SetSize(_kinds[row.item.assetKey].size);
    }
    _token = token;
    if (IsActive()) Current<Layouts>().Run();
    co_await WhenAll(UpdateVisibleRows()).Until(token);
}

void LongListView::OnLateUpdate() {
    if (std::exchange(_isLaidOut, true)) UpdateVisibleRows();
}

/// Gives views to the rows in and near the visible area, and takes them from the others. While the list is inactive,
/// its first rows count as visible.
std::vector<Task<>> LongListView::UpdateVisibleRows() {
    const auto* scroll = Owner().GetInParents<ScrollView>();
    if (!scroll || _rows.empty()) return {};
    Rect seen = scroll->GetTransform().LocalRect();
    const float ahead = seen.size.y / 4;
    seen = {seen.min - Vector2{0, ahead}, seen.size + Vector2{0, 2 * ahead}};
    for (const SceneObject* object = &Owner(); object != &scroll->Owner(); object = object->Parent())
        seen.min -= object->GetTransform().LocalPosition();

    float above = 0;
    const auto isSeen = [&](const Row& row) {
        const Transform& place = row.place->GetTransform();
        const float height = place.Size().y, bottom = place.LocalPosition().y + place.LocalRect().min.y;
        above += height;
        return IsActive() ? bottom < seen.Max().y && bottom + height > seen.min.y : above - height < seen.size.y;
    };
    const PooledContainer<std::vector<Row*>> coming;
    for (Row& row : _rows) {
        if (!row.place) continue;
        const bool isNeeded = isSeen(row);
        if (isNeeded && !row.view) coming->push_back(&row);
        if (!isNeeded && row.view) Empty(std::exchange(row.view, nullptr));
    }
    std::vector<Task<>> tasks;
    const CancelToken token = _token;
    for (Row* row : *coming) {
        tasks.push_back(Fill(*row));
        // A row has called `Spawn`, which has updated everything, or `Clear`.
        if (_token != token || _rows.empty()) return tasks;
    }
    auto next = _instances.begin();
    for (const Row& row : _rows) {
        if (row.view) std::iter_swap(next++, std::ranges::find(_instances, row.view));
    }
    return tasks;
}

Task<> LongListView::Fill(Row& row) {
    std::erase(_instances, nullptr);
    const auto view = std::ranges::find_if(_instances, [&](const auto& one) {
        return !one->Owner().IsActiveSelf() && TemplateOf(*one) == row.item.assetKey;
    });
    row.view = view != _instances.end() ? view->Get() : &Make(row.item.assetKey, *_kinds[row.item.assetKey].source);
    row.view->Owner().SetParent(row.place.Get(), false);
    row.view->GetTransform().Stretch();
    return ListView::Fill(row.view, row.item.model, _token);
}

}  // namespace Core
