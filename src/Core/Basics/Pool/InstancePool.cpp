#include "Core/Basics/Pool/InstancePool.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "Core/Basics/Pool/ReusableView.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Scene/Component.h"

namespace Core {

/// The idle instances of one template.
struct InstancePool::Stack {
    std::string key;
    Activity activity = Active;
    std::shared_ptr<const Template> source;
    std::vector<Link<SceneObject>> idle;
    int nextNumber = 1;
    bool isDestroyed = false;

    void Store(SceneObject& instance);
    void Clear() {
        source.reset();
        for (const auto& instance : std::exchange(idle, {})) {
            if (instance) instance->Destroy();
        }
    }
};

/// The pool to which an instance belongs, and the position that its template gives it.
class PooledInstance final : public Component {
    DESCRIBED(PooledInstance)
public:
    std::weak_ptr<InstancePool::Stack> stack;
    Handle suspension;  // held while the instance is idle

    static PooledInstance& Mark(SceneObject& object, const std::shared_ptr<InstancePool::Stack>& stack) {
        auto& pooled = object.Add<PooledInstance>();
        const Transform& transform = object.GetTransform();
        pooled._place.position = transform.HasRect() ? transform.AnchoredPosition() : transform.LocalPosition();
        pooled._place.rotation = transform.LocalRotation();
        pooled.stack = stack;
        return pooled;
    }
    void GoTo(const std::optional<InstancePool::Pose>& place) {
        Transform& transform = GetTransform();
        transform.SetLocalRotation(place.value_or(_place).rotation);
        if (!place && transform.HasRect())
            transform.SetAnchoredPosition(_place.position);
        else
            transform.SetLocalPosition(place.value_or(_place).position);
    }

private:
    InstancePool::Pose _place;
};
DESCRIBE(PooledInstance) { is.A<Component>(); }

void InstancePool::EndUse(SceneObject& instance) {
    for (ReusableView* view : instance.GetAll<ReusableView>()) view->EndUse();
}

void InstancePool::Stack::Store(SceneObject& instance) {
    instance.SetActive(false);
    if (std::ranges::find(idle, Link(&instance)) != idle.end()) return;
    for (Animator* animator : instance.GetAllInChildren<Animator>(IncludeInactive)) animator->Rebind();
    EndUse(instance);
    instance.Get<PooledInstance>()->suspension = instance.Suspend();
    idle.push_back(&instance);
}

Task<Link<SceneObject>> InstancePool::Spawn(std::string key, SceneObject* parent, CancelToken token) {
    return Spawn(key, parent, std::nullopt, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Spawn(std::string key, SceneObject* parent, Vector2 position, float rotation,
                                            CancelToken token) {
    return Spawn(key, parent, Pose{position, rotation}, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Spawn(const std::string& key, SceneObject* parent, std::optional<Pose> place,
                                            CancelToken token) {
    if (key.empty() || _isDestroyed) return Done(Link<SceneObject>());
    return Fetch(StackOf(key), parent ? std::optional(Link(parent)) : std::nullopt, place, std::move(token));
}

Task<Link<SceneObject>> InstancePool::Fetch(std::shared_ptr<Stack> stack, std::optional<Link<SceneObject>> parent,
                                            std::optional<Pose> place, CancelToken token) {
    const auto isInVain = [&] { return token.IsCanceled() || stack->isDestroyed || (parent && !*parent); };
    if (isInVain()) co_return nullptr;
    while (!stack->idle.empty()) {
        const Link<SceneObject> instance = stack->idle.back();
        stack->idle.pop_back();
        if (!instance) continue;  // it was destroyed with its scene
        instance->SetParent(parent ? parent->Get() : nullptr, false);
        instance->Get<PooledInstance>()->GoTo(place);
        ContainerContext::InjectSceneObject(*instance);
        instance->Get<PooledInstance>()->suspension.Release();
        instance->SetActive(stack->activity == Active);
        co_return instance;
    }
    auto source = stack->source;
    if (!source) {
        source = co_await Current<Assets>().LoadLater<const Template>(stack->key);
        if (isInVain()) co_return nullptr;
        stack->source = source;
    }
    co_return &source->Instantiate(parent ? parent->Get() : nullptr, nullptr, [&](SceneObject& instance) {
        instance.Name += fmt::format(" ({})", stack->nextNumber++);
        PooledInstance::Mark(instance, stack).GoTo(place);
        instance.SetActive(stack->activity == Active);
    });
}

void InstancePool::Insert(const std::string& key, SceneObject& object) {
    const auto stack = StackOf(key);
    PooledInstance::Mark(object, stack);
    stack->Store(object);
}

void InstancePool::Despawn(const Link<SceneObject>& instance) {
    if (!instance) return Log::Warning("[Pool] The object to despawn is null");
    const PooledInstance* pooled = instance->Get<PooledInstance>();
    const auto stack = pooled ? pooled->stack.lock() : nullptr;
    if (stack && !stack->isDestroyed)
        stack->Store(*instance);
    else
        instance->Destroy();
}

std::shared_ptr<InstancePool::Stack> InstancePool::StackOf(const std::string& key) {
    auto& stack = _stacks[key];
    if (!stack) stack = std::make_shared<Stack>(Stack{.key = key, .activity = _activity});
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
        stack->isDestroyed = true;
        stack->Clear();
    }
}

}  // namespace Core
