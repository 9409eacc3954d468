#pragma once

#include <memory>

#include "Core/Core.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Controls the icon, landing point and sounds of a flying object. Belongs on the root of its template. Without it, the
/// template flies unchanged and silently, and its root lands on the target.
class IFlyItem {
public:
    virtual ~IFlyItem() = default;
    virtual void SetIcon(std::shared_ptr<const Sprite> sprite) = 0;  ///< null for the template's own icon
    virtual void OnFlyStart() = 0;                                   ///< called before the delay of its first movement

    /// Returns the offset from the visible part to the root. It is added to the target, so that the visible part lands
    /// there.
    virtual Vector2 GetVisualCenter() const = 0;

    virtual const AudioReference& FlySound() const = 0;
    virtual const AudioReference& LandSound() const = 0;
};

/// Shows the icon of an item, as an `Image` in the interface or as a sprite in the world.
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
    Link<SceneObject> _view;  // the visible part; by default, the root
    Link<Image> _imageIcon;
    bool _isNativeSize = false;  // gives the image the size of its sprite
    Link<SpriteRenderer> _spriteIcon;
    std::shared_ptr<const Sprite> _ownIcon;
    AudioReference _flySound;
    AudioReference _landSound;
};

}  // namespace Core
