/*
 * Turns component paths from JSON into links and later puts the linked components into a container
 * as ready instances. While a template is read, `ComponentPaths` finds each component through the
 * links of the JSON mode. `SceneContext::Install` then calls `Bind`, which derives the types to
 * offer from the bind type and the class description.
 */
#include "Engine/Container/ComponentBinding.h"

#include <fmt/format.h>

#include "Engine/Basics/Strings.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

namespace {

/// Reads components that are written as "#Path.Class".
struct ComponentPaths {
    static JsonTree Write(const std::vector<Link<Component>>&, const JsonMode&) {
        throw JsonException("References to scene objects can't be written to JSON");
    }
    static void Read(const JsonTree& json, std::vector<Link<Component>>& components, const JsonMode& mode) {
        std::vector<std::string> paths;
        JsonForm<std::vector<std::string>>::Read(json, paths, mode);
        if (!mode.links) throw JsonException("Only templates can refer to scene objects");
        components.clear();
        for (const std::string& path : paths) {
            // The last dot ends the path: "#Hand.HandView" has it at 5, which gives "#Hand" and
            // "HandView". Without a dot, `rfind` returns `npos`, and the limit makes the whole
            // text the path and leaves the name empty.
            const size_t dot = std::min(path.rfind('.'), path.size());
            const std::string name = path.substr(std::min(dot + 1, path.size()));
            const auto addIfNamed = [&](Object& object) {
                auto* component = dynamic_cast<Component*>(&object);
                if (!component || component->ClassName() != name) return false;
                components.push_back(component);
                return true;
            };
            if (!mode.links->Find(path.substr(0, dot), addIfNamed))
                throw JsonException(fmt::format("There is no component {} at \"{}\"", name, path.substr(0, dot)));
        }
    }
};

/// Interfaces are the bases without a description.
void CollectInterfaces(const ClassInfo& info, std::vector<Type>& interfaces) {
    // A described base is not listed itself but searched in turn, so interfaces inherited from
    // higher up are found too.
    for (const ClassInfo::Base& base : info.bases) {
        if (base.info)
            CollectInterfaces(*base.info, interfaces);
        else
            interfaces.push_back(base.type);
    }
}

// The result is empty for `AllInterfaces` if the class has no interfaces. `BaseType` takes the
// first base of the description, so there must be one.
std::vector<Type> TypesOf(const ClassInfo& info, BindType type) {
    std::vector<Type> types;
    if (type == BindType::AllInterfaces || type == BindType::AllInterfacesAndSelf) CollectInterfaces(info, types);
    if (type == BindType::Self || type == BindType::AllInterfacesAndSelf) types.push_back(info.type);
    if (type == BindType::BaseType) types.push_back(info.bases.front().type);
    return types;
}

}  // namespace

DESCRIBE(ComponentBinding) {
    is.A<Component>();
    is.Stored<&ComponentBinding::Components, ComponentPaths>("Components");
    is.Stored<&ComponentBinding::Identifier>("Identifier");
    is.Stored<&ComponentBinding::BindType>("BindType");
}

void ComponentBinding::Bind(Container& container) {
    // A second binding in the same container would make every request for the component ambiguous.
    // A disabled component doesn't record the container, so it can still be bound later.
    if (!IsEnabled() || _container.lock().get() == &container) return;
    _container = container.weak_from_this();
    if (Components.empty()) Log::Warning("[Container] {}: the list of components to bind is empty", Owner().Name);
    for (const Link<Component>& component : Components) {
        if (!component) {
            Log::Warning("[Container] {}: a component to bind is missing", Owner().Name);
            continue;
        }
        const auto types = TypesOf(component->GetClass(), BindType);
        // Must come before `BindInstance`: a binding without any `As` would be offered as the
        // class and all its bases.
        if (types.empty()) continue;
        auto binder = container.BindInstance(component->shared_from_this());
        for (const Type type : types) binder.As(type);
        // A blank identifier leaves the ID empty, so requests without an ID find the component.
        if (!IsBlank(Identifier)) binder.Named(Identifier);
    }
}

}  // namespace Engine
