#pragma once

#include <memory>

#include "Core/Core.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// What flies: on the root of a fly's template. One without it flies as it is, and lands with its root.
class IFlyItem {
public:
    virtual ~IFlyItem() = default;
    virtual void SetIcon(std::shared_ptr<const Sprite> sprite) = 0;  ///< null for that of its template
    virtual void OnFlyStart() = 0;                                   ///< it has still to wait for its turn
    virtual Vector2 GetVisualCenter() const = 0;  ///< how far its root lies from what is seen of it, which lands
    virtual const AudioReference& FlySound() const = 0;
    virtual const AudioReference& LandSound() const = 0;
};

/// Shows the picture of the item: in the interface, or in the world.
class UIFlyItem final : public Component, public IFlyItem {
    DESCRIBED(UIFlyItem)
public:
    void OnCreated() override;
    void SetIcon(std::shared_ptr<const Sprite> sprite) override;
    void OnFlyStart() override;
    Vector2 GetVisualCenter() const override;
    const AudioReference& FlySound() const override { return _flySound; }
    const AudioReference& LandSound() const override { return _landSound; }

private:
    Link<SceneObject> _view;  // by default its root is the middle of what is seen
    Link<Image> _imageIcon;
    bool _isNativeSize = false;  // that of the picture
    Link<SpriteRenderer> _spriteIcon;
    std::shared_ptr<const Sprite> _ownIcon;
    AudioReference _flySound;
    AudioReference _landSound;
};

}  // namespace Core
