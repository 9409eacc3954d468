/*
 * Drives the life of all scene objects from the phases of the loop: starts, updates, late updates,
 * size changes and the release of destroyed objects. Creation, activation and destruction happen
 * at once in `SceneObject` and `Component`, which put work for later into the lists kept here;
 * each phase then works through its list. Callbacks may change these lists while they are being
 * processed, so loops go by index, copy the list or swap it out. The end looks up which component
 * holds a broken link, for a readable error.
 */
#include "Engine/Scene/Scene.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>

#include "Engine/Basics/Context.h"
#include "Engine/Scene/Guarded.h"

namespace Engine {

Scene::Scene() {
    Loop& loop = Current<Loop>();
    _phases.push_back(loop.Every(Phase::Start, [this] { RunStarts(); }));
    _phases.push_back(loop.Every(Phase::Update, [this] { RunUpdates(); }));
    _phases.push_back(loop.Every(Phase::LateUpdate, [this] { RunLateUpdates(); }));
    _phases.push_back(loop.Every(Phase::BeforeRender, [this] { AnnounceSizes(); }));
    _phases.push_back(loop.Every(Phase::Destroy, [this] { ReleaseDestroyed(); }));
}

Scene::~Scene() {
    while (!_roots.empty()) _roots.back()->Destroy();
    // `Destroy` only queues the objects, so their `OnDestroyed` has to be called here, as no
    // further phase will do it.
    ReleaseDestroyed();
}

SceneObject& Scene::CreateAsleep(std::string name, SceneObject* parent) {
    const std::shared_ptr<SceneObject> object(new SceneObject(*this, std::move(name)));
    object->_parent = parent;
    if (parent) object->Layer = parent->Layer;
    // `Siblings` depends on the parent, which therefore has to be set before.
    object->Siblings().push_back(object);
    if (parent && parent->_transform.HasRect()) object->_transform.UseRect();
    return *object;
}

SceneObject& Scene::Create(std::string name, SceneObject* parent) {
    SceneObject& object = CreateAsleep(std::move(name), parent);
    // Below a sleeping parent, the new object stays asleep too, and is woken together with it.
    if (!parent || parent->_isAwake) object.Wake();
    return object;
}

void Scene::Clear() {
    // `Destroy` removes the object from `_roots`, so the loop needs a copy.
    const auto roots = _roots;
    for (const auto& root : roots) {
        const bool survives =
            std::ranges::any_of(_survivors, [&](const auto& survivor) { return survivor.lock() == root; });
        if (!survives) root->Destroy();
    }
}

void Scene::KeepAcrossLoads(SceneObject& object) {
    object.SetParent(nullptr);
    std::erase_if(_survivors, [](const auto& survivor) { return survivor.expired(); });
    _survivors.push_back(object.weak_from_this());
}

/// Calls `OnCreated`, and includes the component in the updates.
void Scene::Register(const std::shared_ptr<Component>& component) {
    if (component->_isCreated) return;
    // Set before the callback, so that a nested call cannot create the component twice. If
    // `OnCreated` throws, the component never gets into the update lists.
    component->_isCreated = true;
    component->OnCreated();
    _updating.push_back(component);
    _lateUpdating.push_back(component);
}

void Scene::CheckSizeLater(SceneObject& object) { _resized.push_back(object.weak_from_this()); }

void Scene::RunStarts() {
    for (size_t i = 0; i < _starting.size(); ++i) {  // `OnStart` may enable other components
        const auto component = _starting[i];
        // A component that is enabled, disabled and enabled again before this phase is queued
        // twice, but starts once. An inactive one is dropped here, and `Component::Refresh` queues
        // it again when it becomes active.
        if (component->_isStarted || !component->_isActive) continue;
        component->_isStarted = true;
        Guarded(*component, &Component::OnStart);
    }
    _starting.clear();
}

/// Calls an update function of all active components. Most components are in closed windows, so inactive ones are
/// skipped as cheaply as possible, and those that do not override the function are removed.
void Scene::CallAll(std::vector<std::shared_ptr<Component>>& components, void (Component::*callback)(),
                    bool Component::* wantsCalls) {
    bool doAllWant = true;
    for (size_t i = 0; i < components.size(); ++i) {  // components may be added meanwhile
        if (!components[i]->_isActive || !components[i]->_isStarted) continue;
        // This copy keeps the component alive and reachable if the callback destroys it or makes
        // the vector grow.
        const auto component = components[i];
        Guarded(*component, callback);
        doAllWant &= (*component).*wantsCalls;
    }
    // Removal waits until the loop is over, since it would shift the indices. A component that has
    // not been called yet still wants calls, so it stays.
    if (!doAllWant) std::erase_if(components, [&](const auto& component) { return !((*component).*wantsCalls); });
}

void Scene::RunUpdates() { CallAll(_updating, &Component::OnUpdate, &Component::_wantsUpdates); }
void Scene::RunLateUpdates() { CallAll(_lateUpdating, &Component::OnLateUpdate, &Component::_wantsLateUpdates); }

/// A layout may react to a new size by changing other sizes. These are announced as well, but in 10 rounds at most.
bool Scene::AnnounceSizes() {
    bool hasChanged = false;
    for (int round = 0; round < 10 && !_resized.empty(); ++round) {
        // The list is swapped out first, so sizes changed by the callbacks are collected for the
        // next round.
        for (const auto& weak : std::exchange(_resized, {})) {
            const auto object = std::static_pointer_cast<SceneObject>(weak.lock());
            if (!object || object->IsDestroyed()) continue;
            const Vector2 size = object->_transform.Size();
            // Compares with the size announced last: an object queued three times gets one call,
            // and one that went from 100 to 120 and back to 100 gets none.
            if (std::exchange(object->_transform._announcedSize, size) == size) continue;
            hasChanged = true;
            const auto components = object->_components;
            for (const auto& component : components) {
                if (component->_isCreated) Guarded(*component, &Component::OnRectChanged);
            }
        }
    }
    return hasChanged;
}

void Scene::ReleaseDestroyed() {
    if (_destroyed.empty()) return;
    // An `OnDestroyed` may destroy more objects, which end up in the emptied list and get their
    // turn in the next pass.
    while (!_destroyed.empty()) {
        const auto destroyed = std::exchange(_destroyed, {});
        for (const auto& object : destroyed) {
            if (const auto component = std::dynamic_pointer_cast<Component>(object))
                Guarded(*component, &Component::OnDestroyed);
            else
                static_cast<SceneObject&>(*object).CallOnDestroyed();
        }
    }
    // These lists share ownership, so a destroyed component would stay in memory if it were not
    // removed from them.
    for (auto* components : {&_starting, &_updating, &_lateUpdating})
        std::erase_if(*components, [](const auto& component) { return component->IsDestroyed(); });
}

// ---- Links ---------------------------------------------------------------------------------------------------------

/// Returns the component that contains this member, or null if it belongs to a service, a list or a function.
static Component* FindHolder(std::span<const std::shared_ptr<SceneObject>> objects, const void* member) {
    for (const auto& object : objects) {
        for (const auto& component : object->Components()) {
            const auto* begin = static_cast<const std::byte*>(component->Address());
            const auto* end = begin + component->GetClass().size;
            // A link is a member, so its address lies within the memory of its component. The
            // function objects from `std` give a valid order even for pointers into unrelated
            // objects, where plain operators do not.
            if (std::greater_equal<>()(member, begin) && std::less<>()(member, end)) return component.get();
        }
        if (Component* found = FindHolder(object->Children(), member)) return found;
    }
    return nullptr;
}

void Detail::ThrowNoTarget(const void* link, Type wanted, bool wasDestroyed) {
    const char* reason = wasDestroyed ? "was destroyed" : "is missing";
    Component* holder = isContextEnding ? nullptr : FindHolder(Current<Scene>().Roots(), link);
    if (!holder) throw std::logic_error(fmt::format("A {} {}", ShortName(wanted), reason));
    std::string name;
    const auto findName = [&](const ClassInfo& part, void* owner) {
        for (const MemberInfo& member : part.members) {
            // Only a link that is itself a described member has a matching address. For others the
            // name stays empty and is left out, as in: The Door of Lever is missing: Room/Lever.
            if (member.address(owner) == link) name = fmt::format(" \"{}\"", member.key);
        }
    };
    holder->GetClass().ForEachFromTheTop(findName, holder->Address());
    throw std::logic_error(fmt::format("The {}{} of {} {}: {}", ShortName(wanted), name, holder->ClassName(), reason,
                                       holder->Owner().Path()));
}

}  // namespace Engine
