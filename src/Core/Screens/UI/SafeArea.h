#pragma once

#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Keeps a panel within the part of the screen that nothing covers, and within reach.
class SafeArea final : public Component {
    DESCRIBED(SafeArea)
public:
    enum class Position { Top, Bottom, Left, Right };

    /// Reserves a strip of so many pixels, for a banner; 0 gives it back.
    static void SetCustomUnsafeArea(Position position, int size);

    bool ConformX = true;
    bool ConformY = true;
    float Widest = 0;  ///< it gets no wider than this, and stays in the middle; 0 is no limit

    void OnCreated() override { GetTransform().UseRect(); }
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    Rect _last;
};

}  // namespace Core
