#pragma once

#include <memory>
#include <vector>

#include "Engine/Graphics/Pixels.h"
#include "Engine/Graphics/Sprite.h"

namespace Engine {

/// Puts small pictures together on large textures, so that many are drawn by one call. What lies there stays.
class Atlas {
public:
    struct Place {
        std::shared_ptr<const Texture> texture;
        Rect part;  ///< in pixels
    };

    /// A picture too large to share gets a texture of its own.
    Place Add(const Pixels& pixels);

private:
    static constexpr int PageSize = 2048;
    static constexpr int LargestShared = 600;

    std::shared_ptr<const Texture> _page;
    int _x = 0;  // where the next picture goes, in rows from the top
    int _y = 0;
    int _rowHeight = 0;
};

/// A texture with these pixels; without a renderer it has only their size.
std::shared_ptr<const Texture> MakeTexture(const Pixels& pixels);

}  // namespace Engine
