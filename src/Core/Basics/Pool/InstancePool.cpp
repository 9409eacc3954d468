/*
 * Keeps idle scene objects in one stack per template key and hands them out again before it
 * creates new ones. Fetch takes the last idle instance, or loads the template and instantiates it;
 * Despawn finds the way back through the PooledInstance component. A waiting Fetch shares
 * ownership of its stack, which can therefore outlive the pool, so the stack has its own flag that
 * says that the pool is closed.
 */
#include "Core/Basics/Pool/InstancePool.h"

#include <fmt/format.h>

#include <vector>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Pool/ReusableView.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// The idle instances of one template.
struct InstancePool::Stack {
    std::string Key;
    Activity Activity = Active;
    // Null until the first load has finished, and again after Clear; the next Fetch without an
    // idle instance then loads it.
    std::shared_ptr<const Template> Source;
    std::vector<Link<SceneObject>> Idle;
    // Clear does not reset it, so after " (1)" and " (2)" comes " (3)".
    int NextNumber = 1;
    bool IsDestroyed = false;

    void Store(SceneObject& instance);
    void Clear() {
        Source.reset();
        // Idle is emptied before the first Destroy, so code that runs meanwhile finds no instance
        // that is about to go.
        for (const auto& instance : std::exchange(Idle, {})) {
            if (instance) instance->Destroy();
        }
    }
};

/// The pool to which an instance belongs, and the position that its template gives it.
class PooledInstance final : public Component {
    DESCRIBED(PooledInstance)
public:
    // Weak, so that instances in use do not keep the stack of a destroyed pool alive.
    std::weak_ptr<InstancePool::Stack> Stack;
    Handle Suspension;  // held while the instance is idle

    // Takes the object's current pose as that of the template, so it must run before the first
    // MoveTo.
    static PooledInstance& AddTo(SceneObject& object, const std::shared_ptr<InstancePool::Stack>& stack) {
        auto& pooled = object.Add<PooledInstance>();
        const Transform& transform = object.GetTransform();
        pooled._templatePose.Position = transform.HasRect() ? transform.AnchoredPosition() : transform.LocalPosition();
        pooled._templatePose.Rotation = transform.LocalRotation();
        pooled.Stack = stack;
        return pooled;
    }
    void MoveTo(const std::optional<InstancePool::Pose>& pose) {
        Transform& transform = GetTransform();
        transform.SetLocalRotation(pose.value_or(_templatePose).Rotation);
        // A rect goes back to the anchored position that AddTo recorded for it. A given pose is a
        // local position, even for a rect.
        if (!pose && transform.HasRect())
            transform.SetAnchoredPosition(_templatePose.Position);
        else
            transform.SetLocalPosition(pose.value_or(_templatePose).Position);
    }

private:
    InstancePool::Pose _templatePose;
};
DESCRIBE(PooledInstance) { is.A<Component>(); }

void InstancePool::EndUse(SceneObject& instance) {
    for (ReusableView* view : instance.GetAll<ReusableView>()) view->EndUse();
}

void InstancePool::Stack::Store(SceneObject& instance) {
    instance.SetActive(false);
    // A second Despawn of an idle instance ends here. If it were stored twice, two calls of Spawn
    // could return the same object.
    if (Contains(Idle, Link(&instance))) return;
    for (Animator* animator : instance.GetAllInChildren<Animator>(IncludeInactive)) animator->Rebind();
    EndUse(instance);
    instance.Get<PooledInstance>()->Suspension = instance.Suspend();
    Idle.push_back(&instance);
}

Task<Link<SceneObject>> InstancePool::Spawn(std::string key, SceneObject* parent, CancelToken token) {
    return Spawn(key, parent, std::nullopt, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Spawn(std::string key, SceneObject* parent, Vector2 position, float rotation,
                                            CancelToken token) {
    return Spawn(key, parent, Pose{position, rotation}, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Spawn(const std::string& key, SceneObject* parent, std::optional<Pose> pose,
                                            CancelToken token) {
    if (key.empty() || _isDestroyed) return Done(Link<SceneObject>());
    return Fetch(StackOf(key), parent ? std::optional(Link(parent)) : std::nullopt, pose, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Fetch(std::shared_ptr<Stack> stack, std::optional<Link<SceneObject>> parent,
                                            std::optional<Pose> pose, CancelToken token) {
    // The optional tells whether a parent was asked for, and the link in it whether that parent
    // still exists. Without a parent, only the token and the pool count.
    const auto isAbandoned = [&] { return token.IsCanceled() || stack->IsDestroyed || (parent && !*parent); };
    if (isAbandoned()) co_return nullptr;
    while (!stack->Idle.empty()) {
        const Link<SceneObject> instance = stack->Idle.back();
        stack->Idle.pop_back();
        if (!instance) continue;  // it was destroyed with its scene
        instance->SetParent(parent ? parent->Get() : nullptr, false);
        instance->Get<PooledInstance>()->MoveTo(pose);
        // Dependencies are injected while the instance is still suspended, so that its components
        // have them before they receive events again.
        ContainerContext::InjectSceneObject(*instance);
        instance->Get<PooledInstance>()->Suspension.Release();
        instance->SetActive(stack->Activity == Active);
        co_return instance;
    }
    auto source = stack->Source;
    if (!source) {
        source = co_await Current<Assets>().LoadLater<const Template>(stack->Key);
        // The token, the pool and the parent may all have changed during the load, so they are
        // checked again before anything is stored or created.
        if (isAbandoned()) co_return nullptr;
        stack->Source = source;
    }
    co_return &source->Instantiate(parent ? parent->Get() : nullptr, nullptr, [&](SceneObject& instance) {
        instance.Name += fmt::format(" ({})", stack->NextNumber++);
        PooledInstance::AddTo(instance, stack).MoveTo(pose);
        instance.SetActive(stack->Activity == Active);
    });
}

void InstancePool::Insert(const std::string& key, SceneObject& object) {
    const auto stack = StackOf(key);
    PooledInstance::AddTo(object, stack);
    stack->Store(object);
}

void InstancePool::Despawn(const Link<SceneObject>& instance) {
    if (!instance) return Log::Warning("[Pool] The object to despawn is null");
    const PooledInstance* pooled = instance->Get<PooledInstance>();
    // Null if the stack is gone with its pool. While a Fetch still holds the stack, this succeeds
    // and the flag decides.
    const auto stack = pooled ? pooled->Stack.lock() : nullptr;
    if (stack && !stack->IsDestroyed)
        stack->Store(*instance);
    else
        instance->Destroy();
}

std::shared_ptr<InstancePool::Stack> InstancePool::StackOf(const std::string& key) {
    auto& stack = _stacks[key];
    if (!stack) stack = std::make_shared<Stack>(Stack{.Key = key, .Activity = _activity});
    return stack;
}

void InstancePool::Clear(const std::string& key) {
    if (const auto stack = _stacks.find(key); stack != _stacks.end()) stack->second->Clear();
}

void InstancePool::Clear() {
    for (const auto& [key, stack] : _stacks) stack->Clear();
}

void InstancePool::Destroy() {
    _isDestroyed = true;
    for (const auto& [key, stack] : std::exchange(_stacks, {})) {
        // Set before Clear, so that an instance returned during the destruction is destroyed too,
        // not stored in a stack that nobody uses any more.
        stack->IsDestroyed = true;
        stack->Clear();
    }
}

}  // namespace Core
