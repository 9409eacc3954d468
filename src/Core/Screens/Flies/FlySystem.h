#pragma once

#include <memory>
#include <string>

#include "Core/Screens/Flies/SwarmsConfig.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Core/Widgets/Effects/Effects.h"
#include "Engine/Interface/Image.h"

namespace Core {

/// Stands on the root of a fly's template. The root is the middle of what is seen: it lands on the target.
class UIFlyItem final : public Component {
    DESCRIBED(UIFlyItem)
public:
    Link<Image> Icon;  ///< gets the picture of the item
    AudioReference LandSound;
};

/// One fly: a coin of many.
struct AnimationData {
    std::string Projectile;  ///< its template
    std::shared_ptr<const Core::SwarmConfig> SwarmConfig;
    Spot Source;
    Spot Target;
    Core::ItemReference ItemReference;
    std::string IconId;           ///< of the item's pictures: "unlimited"
    int Index = 0;                ///< which it is of those that set off together
    Link<SceneObject> Container;  ///< by default it flies over all windows; later ones over earlier ones
};

class FlyEvent final : public Event {
public:
    static constexpr std::string_view COMPLETE = "FlyEvent.COMPLETE";  ///< one has landed
    explicit FlyEvent(Core::ItemReference item) : Event(COMPLETE), ItemReference(std::move(item)) {}
    const Core::ItemReference ItemReference;
};

/// Lets things fly. They end with the game state.
class FlySystem final : public Object, public IGameStateContainer {
    DESCRIBED(FlySystem)
public:
    /// Ends when the fly has landed, and without an error also when it never will: nobody waits in vain.
    Task<> Play(AnimationData fly, CancelToken token = {});

    /// Ends all that fly.
    void Clear() override { std::exchange(_flying, {}).Cancel(); }

    /// Where they fly by default; null between two scenes.
    SceneObject* Sky();

private:
    Task<> Fly(AnimationData fly, CancelToken token);
    Task<> Move(Link<SceneObject> thing, AnimationData fly, CancelToken token);

    IUIManager* _uiManager = nullptr;
    EffectsManager* _effects = nullptr;
    EventDispatcher* _dispatcher = nullptr;

    InstancePool _pool;
    CancelSource _flying;
    Link<SceneObject> _sky;
};

}  // namespace Core
