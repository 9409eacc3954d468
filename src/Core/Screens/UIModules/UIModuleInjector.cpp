/*
 * Fills the slots of a screen with modules. `Inject` gives a request to the module that has its ID
 * in the slot, or spawns a new module and adds it once it is initialized. `Reject` and `RejectAll`
 * withdraw requests in progress, and return shown modules to the pool through `Remove`. Requests
 * in progress are in `_requests`, shown modules in the `_modules` of their slot, and a module's
 * `_request` decides which request may remove it after a failure.
 */
#include "Core/Screens/UIModules/UIModuleInjector.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "Engine/Container/ContainerContext.h"

namespace Core {

DESCRIBE(UIModuleRoot) {
    is.A<Component>();
    is.Stored<&UIModuleRoot::ID>("ID");
}
DESCRIBE(UIModuleInjector) { is.A<Component>(); }

// ---- A slot --------------------------------------------------------------------------------------------------------

std::vector<ModuleView*> UIModuleRoot::Modules() const {
    std::vector<ModuleView*> modules;
    for (const auto& module : _modules) {
        // The links of destroyed modules are empty. `Add` drops them for good when it stores this
        // list again.
        if (module) modules.push_back(module.Get());
    }
    return modules;
}

ModuleView* UIModuleRoot::Find(std::string_view instanceID) const {
    const auto modules = Modules();
    const auto found = std::ranges::find(modules, instanceID, &ModuleView::InstanceID);
    return found != modules.end() ? *found : nullptr;
}

void UIModuleRoot::Add(ModuleView& module) {
    auto modules = Modules();
    modules.push_back(&module);
    const auto* sorter = Owner().Get<IModuleSorter>();
    // The sort is stable and the new module was appended, so it comes after those of equal order.
    // Without a sorter, adding a module of order 0 to the orders 0 and 1 places it between them.
    std::ranges::stable_sort(modules, [sorter](const ModuleView* first, const ModuleView* second) {
        return sorter ? sorter->IsBefore(*first, *second) : first->Order < second->Order;
    });
    _modules.assign(modules.begin(), modules.end());
    module.Owner().SetActive(true);
    for (ModuleView* shown : modules) shown->Owner().SetAsLastSibling();  // unused modules stay before them
}

// ---- All slots of a screen -----------------------------------------------------------------------------------------

void UIModuleInjector::OnCreated() {
    for (UIModuleRoot* root : Owner().GetAllInChildren<UIModuleRoot>(IncludeInactive)) {
        // Screens can be nested. A slot belongs to the nearest injector above it, and others must
        // not fill it.
        if (root->Owner().GetInParents<UIModuleInjector>() != this) continue;
        _roots.push_back(root);
        for (const auto& child : root->Owner().Children()) {
            // Modules that are already in the template become the first unused ones of the pool,
            // so a request with the same key can take them.
            if (const auto* module = child->Get<ModuleView>()) _pool.Insert(module->RuntimeKey(), *child);
        }
    }
}

/// Withdraws all requests for the module that are in progress. Returns whether there were any.
static bool Withdraw(const auto requests, const UIModuleInjection& injection) {
    // `requests` is a copy, because cancelling may resume an `Inject`, which erases its request
    // from the member.
    bool isInProgress = false;
    for (const auto& request : requests) {
        const UIModuleInjection& other = *request->Injection;
        if (other.RootID != injection.RootID || other.InstanceID != injection.InstanceID) continue;
        // A request that was withdrawn earlier stays listed until its `Inject` ends, and must not
        // count again.
        isInProgress |= !request->Withdrawal.IsCanceled();
        request->Withdrawal.Cancel();
    }
    return isInProgress;
}

UIModuleRoot* UIModuleInjector::FindRoot(std::string_view id) const {
    for (const auto& root : _roots) {
        if (root && root->ID == id) return root.Get();
    }
    return nullptr;
}

Task<Link<ModuleView>> UIModuleInjector::Inject(std::shared_ptr<UIModuleInjection> injection, CancelToken token) {
    // A slot outlives its modules, so `root` is valid as long as `module` exists.
    UIModuleRoot* root = injection ? FindRoot(injection->RootID) : nullptr;
    const bool isInProgress = std::ranges::any_of(_requests, [&](const auto& other) {
        return injection && *other->Injection == *injection && !other->Withdrawal.IsCanceled();
    });
    if (!root || isInProgress) co_return nullptr;
    Link<ModuleView> module = root->Find(injection->InstanceID);
    const bool isNew = !module;
    // A new module is not in its slot before it is initialized, so `Find` misses one that is still
    // on its way. Without this, two requests with the same ID would both add a module.
    if (isNew) Withdraw(_requests, *injection);

    const auto request = std::make_shared<const Request>(Request{injection, CancelSource{token}});
    const CancelToken withdrawn = request->Withdrawal.Token();
    _requests.push_back(request);
    const Finally end([&] { std::erase(_requests, request); });

    try {
        if (isNew) module = co_await Spawn(injection, &root->Owner(), withdrawn);
        module->_request = request;
        co_await module->Initialize(injection, isNew ? token : withdrawn);
        // The initialization may complete although the request was withdrawn meanwhile. The module
        // must not be added then.
        withdrawn.ThrowIfCanceled();
        if (module && isNew) root->Add(*module);
        co_return module;
    } catch (const Canceled&) {
    } catch (...) { Log::Exception(std::current_exception()); }
    // A later request may have taken over the module during the wait. `_request` then differs, and
    // the module stays for that request.
    if (module && module->_request == request) Remove(*root, *module);
    co_return nullptr;
}

Task<Link<ModuleView>> UIModuleInjector::Spawn(std::shared_ptr<UIModuleInjection> injection, SceneObject* slot,
                                               CancelToken token) {
    const Link<SceneObject> instance = co_await _pool.Spawn(injection->Key, slot, token);
    token.ThrowIfCanceled();
    ModuleView* module = instance ? instance->Get<ModuleView>() : nullptr;
    if (!module || !ContainerContext::IsValid()) {
        const std::string reason = !instance ? ". Instance is null."
                                   : !module ? fmt::format(" Module is null; root is {}", slot->Name)
                                             : ". The container context is invalid, so it can't be injected.";
        if (instance) InstancePool::Despawn(instance);
        throw std::runtime_error(fmt::format("[UIModuleInjection] Pool spawn error for {} {}{}", injection->Key,
                                             injection->ClassName(), reason));
    }
    module->InstanceID = injection->InstanceID;
    module->Order = injection->Order;
    module->GetTransform().SetLocalScale(1);
    co_return module;
}

void UIModuleInjector::Reject(const UIModuleInjection& injection) {
    // If a request was in progress, removing the module is left to its `Inject`, which ends with a
    // cancellation.
    UIModuleRoot* root = Withdraw(_requests, injection) ? nullptr : FindRoot(injection.RootID);
    ModuleView* module = root ? root->Find(injection.InstanceID) : nullptr;
    if (module) Remove(*root, *module);
}

void UIModuleInjector::RejectAll() {
    // Requests come first, so that none of them adds a module to a slot that was already emptied.
    // Both loops use copies, since the calls may change the members.
    for (const auto& request : std::vector(_requests)) request->Withdrawal.Cancel();
    for (const auto& root : std::vector(_roots)) {
        while (root && !root->Modules().empty()) Remove(*root, *root->Modules().front());
    }
}

void UIModuleInjector::Clear() {
    _pool.Clear();
    _requests.clear();
}

void UIModuleInjector::Remove(UIModuleRoot& root, ModuleView& module) {
    // `EndUse` runs code of the module and may destroy it, so the object is held by a link and
    // tested afterwards. The module leaves its slot before that, so that this code no longer finds
    // it there.
    const Link<SceneObject> instance = &module.Owner();
    std::erase(root._modules, &module);
    module.EndUse();
    if (instance) InstancePool::Despawn(instance);
}

}  // namespace Core
