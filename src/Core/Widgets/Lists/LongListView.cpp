/*
 * Shows a long list by giving each item a permanent slot of the right size and lending views to
 * the slots in or near the visible area. `ShowAll` loads the templates, rebuilds the rows and
 * makes a first pass; `OnLateUpdate` repeats the pass as the list scrolls. The slots hold the
 * space, so the length of the list does not depend on which views exist. `_token` belongs to the
 * latest `ShowAll` and tells a running pass that its rows are outdated.
 */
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
    return index < _rows.size() ? _rows[index].Slot.Get() : nullptr;
}

void LongListView::Clear() {
    // The rows are emptied before the slots are destroyed, so code that runs meanwhile already
    // sees an empty list.
    for (const Row& row : std::exchange(_rows, {})) {
        if (row.Slot) row.Slot->Destroy();
    }
    ListView::Clear();
}

Task<> LongListView::ShowAll(std::vector<Item> items, CancelToken token) {
    if (!Owner().GetInParents<ScrollView>())
        throw std::logic_error("[LongListView] The list must be inside a scroll view");
    // Indices count what remains: with the keys "a", "" and "b", `SlotOf(1)` belongs to "b".
    std::erase_if(items, [](const Item& item) { return item.AssetKey.empty(); });
    for (const Item& item : items) {
        if (_templates.contains(item.AssetKey)) continue;
        const auto source = co_await Current<Assets>().LoadLater<const Template>(item.AssetKey, token);
        _templates[item.AssetKey] = {source, CreateView(item.AssetKey, *source).GetTransform().Size()};
    }
    for (Row& row : _rows) HideView(std::exchange(row.View, nullptr));
    for (; _rows.size() > items.size(); _rows.pop_back()) {
        if (_rows.back().Slot) _rows.back().Slot->Destroy();
    }
    _rows.resize(items.size());
    for (size_t i = 0; i < items.size(); ++i) {
        Row& row = _rows[i];
        if (!row.Slot) row.Slot = &GetScene().Create("Row", &Owner());
        row.Item = std::move(items[i]);
        row.Slot->GetTransform().SetSize(_templates[row.Item.AssetKey].Size);
    }
    _token = token;
    // The pass below reads the positions of the slots, so new slots must be laid out first.
    if (IsActive()) Current<Layouts>().Run();
    co_await WhenAll(UpdateVisibleRows()).Until(token);
}

void LongListView::OnLateUpdate() {
    // The first late update after enabling only sets the flag, since positions may not be laid out
    // yet.
    if (std::exchange(_isLaidOut, true)) UpdateVisibleRows();
}

/// Gives views to the rows in and near the visible area, and takes them from the others. While the list is inactive,
/// its first rows count as visible.
std::vector<Task<>> LongListView::UpdateVisibleRows() {
    const auto* scroll = Owner().GetInParents<ScrollView>();
    if (!scroll || _rows.empty()) return {};
    Rect area = scroll->GetTransform().LocalRect();
    const float margin = area.size.y / 4;
    area = {area.min - Vector2{0, margin}, area.size + Vector2{0, 2 * margin}};
    // Converts the area to the list's own coordinates: if the list lies at y = 300 in the scroll
    // view, an area from 0 starts at -300.
    for (const SceneObject* object = &Owner(); object != &scroll->Owner(); object = object->Parent())
        area.min -= object->GetTransform().LocalPosition();

    float heightAbove = 0;
    // Rows are filled after the loop, so that they can reuse views that later rows give back.
    const PooledContainer<std::vector<Row*>> appearing;
    for (Row& row : _rows) {
        if (!row.Slot) continue;
        const Transform& slot = row.Slot->GetTransform();
        const float height = slot.Size().y, bottom = slot.LocalPosition().y + slot.LocalRect().min.y;
        const bool isInArea = bottom < area.Max().y && bottom + height > area.min.y;
        const bool isNeeded = IsActive() ? isInArea : heightAbove < area.size.y;
        heightAbove += height;
        if (isNeeded && !row.View) appearing->push_back(&row);
        if (!isNeeded && row.View) HideView(std::exchange(row.View, nullptr));
    }
    std::vector<Task<>> tasks;
    const CancelToken token = _token;
    for (Row* row : *appearing) {
        tasks.push_back(FillRow(*row));
        // A row has called `Spawn`, which has updated everything, or `Clear`.
        if (_token != token || _rows.empty()) return tasks;
    }
    // Brings the shown views to the front in row order: for rows A and C, [C, idle, A] becomes [A,
    // C, idle].
    auto next = _instances.begin();
    for (const Row& row : _rows) {
        if (row.View) std::iter_swap(next++, std::ranges::find(_instances, row.View));
    }
    return tasks;
}

Task<> LongListView::FillRow(Row& row) {
    // The search below dereferences its entries, so links to destroyed views must go first.
    std::erase(_instances, nullptr);
    const auto view = std::ranges::find_if(_instances, [&](const auto& idle) {
        return !idle->Owner().IsActiveSelf() && TemplateOf(*idle) == row.Item.AssetKey;
    });
    row.View =
        view != _instances.end() ? view->Get() : &CreateView(row.Item.AssetKey, *_templates[row.Item.AssetKey].Source);
    row.View->Owner().SetParent(row.Slot.Get(), false);
    row.View->GetTransform().Stretch();
    return FillView(row.View, row.Item.Model, _token);
}

}  // namespace Core
