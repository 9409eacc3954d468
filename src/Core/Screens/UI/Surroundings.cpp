/*
 * Compares the window with the reference format on every update and shows or hides the two fillers
 * accordingly.
 */
#include "Core/Screens/UI/Surroundings.h"

#include "Core/Screens/UI/SafeArea.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Display.h"

namespace Core {

DESCRIBE(Surroundings) {
    is.A<Component>();
    is.Stored<&Surroundings::Wide>("Wide");
    is.Stored<&Surroundings::Tall>("Tall");
}

void Surroundings::OnUpdate() {
    const Vector2 window = Current<Display>().Size() / Current<Display>().Scale();
    const bool hasNotch =
        SafeArea::Sim() != SimDevice::None;  // panels keep away from the notch, which leaves gaps at the edges
    // The extra half pixel absorbs rounding in the division, so that an exact fit does not count
    // as wider.
    Show(Wide, _wide, hasNotch || window.x > 1080.5f);
    Show(Tall, _tall, hasNotch || window.y > 1920.5f);
}

void Surroundings::Show(const std::string& address, Link<SceneObject>& instance, bool isVisible) {
    // Created at most once while the instance exists; later changes only switch it on or off.
    if (isVisible && !instance && !address.empty()) instance = &Instantiate(address, &Owner());
    if (instance) instance->SetActive(isVisible);
}

}  // namespace Core
