#pragma once

#include <map>

#include "Core/Widgets/Lists/ListView.h"

namespace Core {

/// A list with many rows in a scroll view. Only rows in the visible area and near it have a view, which is reused when
/// they have scrolled away. Every row is as high as its template.
class LongListView final : public ListView {
    DESCRIBED(LongListView)
public:
    SceneObject* SlotOf(size_t index) const override;
    void Clear() override;

    void OnEnabled() override { _isLaidOut = false; }
    void OnLateUpdate() override;

private:
    struct Row {
        Link<SceneObject> Slot;  // reserves the space for its view
        Item Item;
        Link<ListElement> View;
    };
    struct RowTemplate {
        std::shared_ptr<const Template> Source;
        Vector2 Size;
    };
    Task<> ShowAll(std::vector<Item> items, CancelToken token) override;
    std::vector<Task<>> UpdateVisibleRows();
    Task<> FillRow(Row& row);

    std::vector<Row> _rows;
    std::map<std::string, RowTemplate> _templates;  // by address
    CancelToken _token;
    bool _isLaidOut = false;
};

}  // namespace Core
