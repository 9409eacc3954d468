#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Container/Container.h"
#include "Engine/Scene/Component.h"

namespace Engine {

/// As what others get a bound component.
enum class BindType { Self, AllInterfaces, AllInterfacesAndSelf, BaseType };

template<>
inline constexpr auto NamesOf<BindType> = Names<BindType>({
    {BindType::Self, "Self"},
    {BindType::AllInterfaces, "AllInterfaces"},
    {BindType::AllInterfacesAndSelf, "AllInterfacesAndSelf"},
    {BindType::BaseType, "BaseType"},
});

/// Lets everything in the scene have components of a template injected, each named by its path and its class:
///
///     "ComponentBinding": { "Components": ["#Hand.HandView"], "BindType": "AllInterfaces", "Identifier": "left" }
class ComponentBinding final : public Component {
    DESCRIBED(ComponentBinding)
public:
    std::vector<Link<Component>> Components;
    std::string Identifier;  ///< for `WithId`; none when it is blank
    Engine::BindType BindType = Engine::BindType::Self;

    /// The second time in one container, everything stands already.
    void Bind(Container& container);

private:
    std::weak_ptr<Container> _container;
};

}  // namespace Engine
