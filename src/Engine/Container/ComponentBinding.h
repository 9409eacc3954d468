#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Container/Container.h"
#include "Engine/Scene/Component.h"

namespace Engine {

/// The types as which a bound component can be injected.
enum class BindType { Self, AllInterfaces, AllInterfacesAndSelf, BaseType };

template<>
inline constexpr auto NamesOf<BindType> = Names<BindType>({
    {BindType::Self, "Self"},
    {BindType::AllInterfaces, "AllInterfaces"},
    {BindType::AllInterfacesAndSelf, "AllInterfacesAndSelf"},
    {BindType::BaseType, "BaseType"},
});

/// Binds components of a template in the container of its scene, so that they can be injected into other objects. Each
/// is named by its path and class:
///
///     "ComponentBinding": { "Components": ["#Hand.HandView"], "BindType": "AllInterfaces", "Identifier": "left" }
class ComponentBinding final : public Component {
    DESCRIBED(ComponentBinding)
public:
    std::vector<Link<Component>> Components;
    std::string Identifier;  ///< ID for `WithId`; none if blank
    Engine::BindType BindType = Engine::BindType::Self;

    /// Binds the components, unless they are already bound in this container.
    void Bind(Container& container);

private:
    std::weak_ptr<Container> _container;
};

}  // namespace Engine
