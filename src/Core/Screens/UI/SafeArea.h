#pragma once

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Devices with a notch that testers can simulate. In landscape format, the notch of `LSL` is on the right and that of
/// `LSR` on the left.
enum class SimDevice { None, iPhoneX, iPhoneXsMax, Pixel3XL_LSL, Pixel3XL_LSR };

/// Keeps a panel away from the notch and from rounded corners. In very wide windows, it also limits the panel's width
/// and centres it. Banner adverts need no handling here, since they reduce the whole screen.
class SafeArea final : public Component {
    DESCRIBED(SafeArea)
public:
    bool ConformX = true;  ///< if false, the panel has the full width of the screen
    bool ConformY = true;
    bool ConformFoot = true;  ///< if false, the panel extends to the bottom of the screen
    float MaxWidth = 0;       ///< in pixels of a 1080 x 1920 screen; 0 for no limit

    static SimDevice Sim() { return Current<Simulation>().Device; }
    static void SetSim(SimDevice device) { Current<Simulation>().Device = device; }

    void OnCreated() override { GetTransform().UseRect(); }
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    struct Simulation {
        SimDevice Device = SimDevice::None;
    };
    Rect _area;  // as fractions of the screen
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::SimDevice> = Engine::Names<Core::SimDevice>({
    {Core::SimDevice::None, "None"},
    {Core::SimDevice::iPhoneX, "iPhoneX"},
    {Core::SimDevice::iPhoneXsMax, "iPhoneXsMax"},
    {Core::SimDevice::Pixel3XL_LSL, "Pixel3XL_LSL"},
    {Core::SimDevice::Pixel3XL_LSR, "Pixel3XL_LSR"},
});
