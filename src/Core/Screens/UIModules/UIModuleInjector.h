#pragma once

#include <string_view>
#include <vector>

#include "Core/Basics/Pool/InstancePool.h"
#include "Core/Screens/UIModules/UIModule.h"

namespace Core {

/// A named slot for modules, which are the children of its object, in display order.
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

/// Sorts the modules of the slot on the same object. Without it, they are sorted by `UIModuleInjection::Order`.
class IModuleSorter {
public:
    virtual ~IModuleSorter() = default;
    virtual bool IsBefore(const ModuleView& module, const ModuleView& other) const = 0;
};

/// Adds modules to the slots beneath it, and reuses modules that were removed.
class UIModuleInjector : public Component {
    DESCRIBED(UIModuleInjector)
public:
    /// Adds a module to its slot and returns it. If the slot already has a module with this `InstanceID`, that module
    /// gets the new request and stays where it is. Returns null if there is no such slot, if the same request is
    /// already in progress, if the request is withdrawn, or if an error occurs, which is logged.
    Task<Link<ModuleView>> Inject(std::shared_ptr<UIModuleInjection> injection, CancelToken token = {});

    /// Removes the module from its slot, or withdraws the request that is in progress.
    void Reject(const UIModuleInjection& injection);
    void RejectAll();

    /// Destroys unused modules, and forgets the requests that are in progress.
    void Clear();

    /// Returns all modules of this class or interface, slot by slot.
    template<class T> std::vector<T*> Get() const {
        std::vector<T*> found;
        for (const auto& root : _roots) {
            if (!root) continue;
            for (ModuleView* module : root->Modules()) {
                if (T* match = dynamic_cast<T*>(module)) found.push_back(match);
            }
        }
        return found;
    }

    bool HasSlot(std::string_view id) const { return FindRoot(id); }

    void OnCreated() override;

private:
    struct Request {
        std::shared_ptr<UIModuleInjection> Injection;
        CancelSource Withdrawal;
    };
    UIModuleRoot* FindRoot(std::string_view id) const;
    Task<Link<ModuleView>> Spawn(std::shared_ptr<UIModuleInjection> injection, SceneObject* slot, CancelToken token);
    static void Remove(UIModuleRoot& root, ModuleView& module);

    std::vector<Link<UIModuleRoot>> _roots;
    std::vector<std::shared_ptr<const Request>> _requests;  // in progress
    InstancePool _pool{InstancePool::Inactive};
};

}  // namespace Core
