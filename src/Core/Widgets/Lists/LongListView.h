#pragma once

#include <map>

#include "Core/Widgets/Lists/ListView.h"

namespace Core {

/// A list of a hundred rows in a scroll view. Only those that are seen have a view; it goes on to the next one when
/// they have scrolled away. Every row is as high as its template.
class LongListView final : public ListView {
    DESCRIBED(LongListView)
public:
    SceneObject* PlaceOf(size_t index) const override;
    void Clear() override;

    void OnEnabled() override { _isLaidOut = false; }
    void OnLateUpdate() override;

private:
    struct Row {
        Link<SceneObject> place;  // keeps the room for its view
        Item item;
        Link<ListElement> view;
    };
    struct Kind {
        std::shared_ptr<const Template> source;
        Vector2 size;
    };
    Task<> ShowAll(std::vector<Item> items, CancelToken token) override;
    std::vector<Task<>> Follow();
    Task<> Fill(Row& row);

    std::vector<Row> _rows;
    std::map<std::string, Kind> _kinds;  // by template
    CancelToken _token;
    bool _isLaidOut = false;
};

}  // namespace Core
