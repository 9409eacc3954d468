/*
 * Picks a row for each new element by counting the children the rows have now, so no separate
 * counter has to be kept in step.
 */
#include "Core/Widgets/Components/DynamicLayout.h"

#include <stdexcept>

#include "Core/Basics/SceneExtensions.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(DynamicLayout) {
    is.A<Component>();
    is.Stored<&DynamicLayout::_groups>("Groups");
    is.Stored<&DynamicLayout::_groupSizeLimit>("GroupSizeLimit");
}

SceneObject& DynamicLayout::AddChild() {
    const auto limit = static_cast<size_t>(_groupSizeLimit);
    SceneObject* row = nullptr;
    for (const auto& group : _groups) {
        if (!group) continue;
        const size_t count = group->Children().size();
        // Keeps the emptiest row so far, the earlier one on a tie. With a limit of 6 and rows of
        // 6, 6 and 2, the third is chosen; with 7, 6 and 6, the second.
        if (!row || count < row->Children().size()) row = group.Get();
        if (count < limit) break;
    }
    if (!row) throw std::logic_error("Dynamic Layout has no valid groups!");
    Owner().SetActive(true);
    SceneObject& element = GetScene().Create("ElementRoot", row);
    row->SetActive(true);
    return element;
}

void DynamicLayout::Clear() {
    for (const auto& group : _groups) {
        if (!group) continue;
        DestroyChildren(*group);
        group->SetActive(false);
    }
    Owner().SetActive(false);
}

}  // namespace Core
