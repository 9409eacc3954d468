#pragma once

#include <map>

#include "Core/Pool/InstancePool.h"
#include "Core/UI/IUIManager.h"

namespace Core {

class UIManager;

/// The canvas of a scene for the views of its layer, and the pool where they wait to be used again.
class UICanvas final : public Component {
    DESCRIBED(UICanvas)
public:
    InstancePool Pool;

private:
    void Join(UIManager* manager);
};

class UIManager final : public Object, public IUIManager {
    DESCRIBED(UIManager)
public:
    SceneObject* GetCanvas(UILayer layer) const override;
    Task<Link<Component>> CreateUI(const ClassInfo& view, std::string address, UILayer layer,
                                   CancelToken token = {}) override;
    void RemoveUI(const Link<Component>& view) override;

private:
    friend class UICanvas;
    UICanvas& Find(UILayer layer) const;
    std::map<int, Link<UICanvas>> _canvases;
};

}  // namespace Core
