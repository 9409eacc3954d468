#pragma once

#include <string_view>
#include <vector>

#include "Core/Basics/Pool/InstancePool.h"
#include "Core/Screens/UIModules/UIModule.h"

namespace Core {

/// A named slot. Its modules are the children of its object, in their order.
class UIModuleRoot final : public Component {
    DESCRIBED(UIModuleRoot)
public:
    std::string ID;

    std::vector<ModuleView*> Modules() const;
    ModuleView* Find(std::string_view instanceID) const;

private:
    friend class UIModuleInjector;
    void Add(ModuleView& module);

    std::vector<Link<ModuleView>> _modules;
};

/// On a slot's object: sorts its modules by something else than the order of their requests.
class IModuleSorter {
public:
    virtual ~IModuleSorter() = default;
    virtual bool IsBefore(const ModuleView& one, const ModuleView& other) const = 0;
};

/// Fills the slots beneath it with modules, and reuses those that have left.
class UIModuleInjector : public Component {
    DESCRIBED(UIModuleInjector)
public:
    /// The module, once it has its place. One that has this name in its slot already gets the new request and stays
    /// where it is. Null when nothing was placed: there is no such slot, the same request is under way or was
    /// withdrawn, or it failed, which the log tells.
    Task<Link<ModuleView>> Inject(std::shared_ptr<UIModuleInjection> injection, CancelToken token = {});

    /// Takes the module out of its slot, or stops what would bring it there.
    void Reject(const UIModuleInjection& injection);
    void RejectAll();

    /// Lets go what waits to be used again, and forgets which requests are under way.
    void Clear();

    /// All modules of this class or interface, slot after slot.
    template<class T> std::vector<T*> Get() const {
        std::vector<T*> found;
        for (const auto& root : _roots) {
            if (!root) continue;
            for (ModuleView* module : root->Modules()) {
                if (T* one = dynamic_cast<T*>(module)) found.push_back(one);
            }
        }
        return found;
    }

    bool HasSlot(std::string_view id) const { return FindRoot(id); }

    void OnCreated() override;

private:
    struct Request {
        std::shared_ptr<UIModuleInjection> injection;
        CancelSource withdrawal;
    };
    UIModuleRoot* FindRoot(std::string_view id) const;
    Task<Link<ModuleView>> Spawn(std::shared_ptr<UIModuleInjection> injection, SceneObject* slot, CancelToken token);
    static void Remove(UIModuleRoot& root, ModuleView& module);

    std::vector<Link<UIModuleRoot>> _roots;
    std::vector<std::shared_ptr<const Request>> _requests;  // under way
    InstancePool _pool{InstancePool::Inactive};
};

}  // namespace Core
