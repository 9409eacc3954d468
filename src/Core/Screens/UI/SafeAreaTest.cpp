/*
 * Steps through the simulated devices, by key or by a button in the cheat list. Both ways call the
 * same static function, which changes the setting that `SafeArea` reads on its next update. The
 * installer binds the class only if the `Admin` constant is set; otherwise neither way exists.
 */
#include "Core/Basics/CheatList.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/UI/SafeArea.h"
#include "Engine/Input/Input.h"

namespace Core {

/// Lets testers switch between simulated devices with a notch.
class SafeAreaTest final : public Object, public ITickable, public ICheatProvider {
    DESCRIBED(SafeAreaTest)
    static constexpr Input::Key KeySafeArea = Input::Key::A;

    void Tick() override {
        const Input& input = Current<Input>();
        if (input.WentDown(KeySafeArea) && !input.KeyboardArea()) ToggleSafeArea();
    }
    std::vector<CheatList> Cheats() override {
        return {{"Debug", {CheatButton("Next notch (A)", &SafeAreaTest::ToggleSafeArea, CheatAction::Hide)}}};
    }
    static void ToggleSafeArea() {
        // The remainder leads from the last device back to the first: with five names, 4 + 1
        // becomes 0, which is `None`.
        const size_t next = static_cast<size_t>(SafeArea::Sim()) + 1;
        SafeArea::SetSim(static_cast<SimDevice>(next % NamesOf<SimDevice>.size()));
        Log::Info("Switched to sim device {} with debug key 'A'", EnumToText(SafeArea::Sim()));
    }
};
DESCRIBE(SafeAreaTest) {
    is.A<ITickable>();
    is.A<ICheatProvider>();
}

class SafeAreaTestInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(SafeAreaTestInstaller)
    void InstallBindings(Container& container) override {
        if (Current<Constants>().Admin) container.Bind<SafeAreaTest>();
    }
};
DESCRIBE(SafeAreaTestInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
