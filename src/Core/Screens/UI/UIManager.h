/*
 * Provides views by layer and class. Each `UICanvas` enters itself in the manager through `Join`
 * and owns the pool from which the views of its layer are taken. `UIManager` finds the canvas for
 * a request, and returns an existing view for classes that allow a single instance.
 */
#pragma once

#include <map>

#include "Core/Basics/Pool/InstancePool.h"
#include "Core/Screens/UI/IUIManager.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"

namespace Core {

class UIManager;

/// The canvas of a scene for the views of one layer, with a pool of unused views.
class UICanvas final : public Component {
    DESCRIBED(UICanvas)
public:
    InstancePool Pool{InstancePool::Inactive};

private:
    void Join(UIManager* manager);
};

class UIManager final : public Object, public IUIManager {
    DESCRIBED(UIManager)
public:
    SceneObject* GetCanvas(UILayer layer) const override;
    Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer layer,
                                   CancelToken token = {}) override {
        return Create(&view, std::move(address), layer, std::move(token));
    }
    void RemoveUI(const Link<Component>& view) override;
    void Register(Component& view) override;
    void Unregister(const Component& view) override;

private:
    friend class UICanvas;
    // Completes with null, not with an error, if the view can't be created.
    Task<Link<Component>> Create(const ClassInfo* view, std::string address, UILayer layer, CancelToken token);
    Task<Link<SceneObject>> Spawn(std::string address, UILayer layer, CancelToken token) const;

    std::map<int, Link<UICanvas>> _canvases;
    // Contains only views that implement `ISingleInstance`, by their exact class.
    std::map<const ClassInfo*, Link<Component>> _singletons;
};

}  // namespace Core
