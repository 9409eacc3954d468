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
    return index < _rows.size() ? _rows[index].Place.Get() : nullptr;
}

void LongListView::Clear() {
    for (const Row& row : std::exchange(_rows, {})) {
        if (row.Place) row.Place->Destroy();
    }
    ListView::Clear();
}

Task<> LongListView::ShowAll(std::vector<Item> items, CancelToken token) {
    if (!Owner().GetInParents<ScrollView>())
        throw std::logic_error("[LongListView] The list must be inside a scroll view");
    std::erase_if(items, [](const Item& item) { return item.AssetKey.empty(); });
    for (const Item& item : items) {
        if (_kinds.contains(item.AssetKey)) continue;
        const auto source = co_await Current<Assets>().LoadLater<const Template>(item.AssetKey, token);
        _kinds[item.AssetKey] = {source, Make(item.AssetKey, *source).GetTransform().Size()};
    }
    for (Row& row : _rows) Empty(std::exchange(row.View, nullptr));
    for (; _rows.size() > items.size(); _rows.pop_back()) {
        if (_rows.back().Place) _rows.back().Place->Destroy();
    }
    _rows.resize(items.size());
    for (size_t i = 0; i < items.size(); ++i) {
        Row& row = _rows[i];
        if (!row.Place) row.Place = &GetScene().Create("Row", &Owner());
        row.Item = std::move(items[i]);
        row.Place->GetTransform().SetSize(_kinds[row.Item.AssetKey].Size);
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
        const Transform& place = row.Place->GetTransform();
        const float height = place.Size().y, bottom = place.LocalPosition().y + place.LocalRect().min.y;
        above += height;
        return IsActive() ? bottom < seen.Max().y && bottom + height > seen.min.y : above - height < seen.size.y;
    };
    const PooledContainer<std::vector<Row*>> coming;
    for (Row& row : _rows) {
        if (!row.Place) continue;
        const bool isNeeded = isSeen(row);
        if (isNeeded && !row.View) coming->push_back(&row);
        if (!isNeeded && row.View) Empty(std::exchange(row.View, nullptr));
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
        if (row.View) std::iter_swap(next++, std::ranges::find(_instances, row.View));
    }
    return tasks;
}

Task<> LongListView::Fill(Row& row) {
    std::erase(_instances, nullptr);
    const auto view = std::ranges::find_if(_instances, [&](const auto& one) {
        return !one->Owner().IsActiveSelf() && TemplateOf(*one) == row.Item.AssetKey;
    });
    row.View = view != _instances.end() ? view->Get() : &Make(row.Item.AssetKey, *_kinds[row.Item.AssetKey].Source);
    row.View->Owner().SetParent(row.Place.Get(), false);
    row.View->GetTransform().Stretch();
    return ListView::Fill(row.View, row.Item.Model, _token);
}

}  // namespace Core
