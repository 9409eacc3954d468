#pragma once

#include <any>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/Flies/SwarmsConfig.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Core/Widgets/Effects/Spot.h"

namespace Core {

/// One fly: a coin of many.
struct AnimationData {
    std::string Projectile;  ///< its template
    std::shared_ptr<const Core::SwarmConfig> SwarmConfig;
    Spot Source;
    Spot Target;
    Core::ItemReference ItemReference;
    bool OverrideIcon = true;     ///< it shows the picture of the item, where its template has a place for it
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

/// Knows how the requests of one class fly. That for `AnimationData` is there; whoever has things that fly otherwise
/// installs his own, and plays what it understands.
class IAnimatorController {
public:
    virtual ~IAnimatorController() = default;
    virtual const std::type_info& AnimatorType() const = 0;

    /// Ends when the fly has landed.
    virtual Task<> Play(std::any request, CancelToken token) = 0;
};

/// Lets things fly. They end with the game state. No window opens by itself over them.
class FlySystem final : public Object, public IGameStateContainer, public IQueueBrake {
    DESCRIBED(FlySystem)
public:
    void Install(IAnimatorController& controller);
    void Uninstall(const IAnimatorController& controller);

    /// Ends when the fly has landed, and without an error also when it never will: nobody waits in vain.
    Task<> Play(std::any request, CancelToken token = {});

    /// Ends all that fly.
    void Clear() override { std::exchange(_flying, {}).Cancel(); }

    bool HoldsBack() const override { return _count > 0; }

    /// Where they fly by default; null between two scenes.
    SceneObject* Sky();

private:
    IUIManager* _uiManager = nullptr;
    std::vector<Link<IAnimatorController>> _controllers;
    CancelSource _flying;
    int _count = 0;  // of those in the air
    Link<SceneObject> _sky;
};

}  // namespace Core
