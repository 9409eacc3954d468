#pragma once

#include <vector>

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Spreads elements over several rows. Each row is filled up to the limit before the next row begins. Once all rows are
/// full, they grow evenly.
class DynamicLayout final : public Component {
    DESCRIBED(DynamicLayout)
public:
    /// Adds an empty element and returns it. Shows the layout and the row of the element.
    SceneObject& AddChild();

    /// Removes all elements, and hides the layout.
    void Clear();

private:
    std::vector<Link<SceneObject>> _groups;
    int _groupSizeLimit = 6;
};

}  // namespace Core
