#pragma once

#include "Core/Core.h"
#include "Engine/Basics/Names.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Devices with a notch, for testers who have none of them. The last two lie on their left and on their right side.
enum class SimDevice { None, iPhoneX, iPhoneXsMax, Pixel3XL_LSL, Pixel3XL_LSR };

/// Keeps a panel within reach: beside a notch and rounded corners. In a very wide window, it also gets no wider than
/// this, and stays in the middle. Of what a banner takes it needs to know nothing, since there the whole screen ends.
class SafeArea final : public Component {
    DESCRIBED(SafeArea)
public:
    bool ConformX = true;  ///< or it goes from side to side
    bool ConformY = true;
    bool ConformFoot = true;  ///< or it goes down to the end of the screen
    float Widest = 0;         ///< 0 is no limit

    static SimDevice Sim() { return Current<Simulation>().device; }
    static void SetSim(SimDevice device) { Current<Simulation>().device = device; }

    void OnCreated() override { GetTransform().UseRect(); }
    void OnEnabled() override { OnUpdate(); }
    void OnUpdate() override;

private:
    struct Simulation {
        SimDevice device = SimDevice::None;
    };
    Rect _area;  // of the screen that is 1 wide and 1 high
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
