/*
 * Offers testers two buttons: one copies the profile in memory to the clipboard, the other deletes
 * the saved data and quits.
 */
#include "Core/Basics/CheatList.h"
#include "Core/Basics/Json/Clipboard.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Application.h"

namespace Core {

class ProfileCheats final : public Object, public ICheatProvider {
    DESCRIBED(ProfileCheats)
    std::vector<CheatList> Cheats() override;
    Task<> Wipe();

    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};
DESCRIBE(ProfileCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&ProfileCheats::_profile, &ProfileCheats::_dispatcher>();
}

std::vector<CheatList> ProfileCheats::Cheats() {
    const auto copy = [this] { SerializeToClipboard(_profile->Profile()); };
    const auto reset = [this] { Wipe().Forget(); };
    return {{"GNRL", {CheatRow("Profile", {CheatButton("Copy", copy), CheatButton("Reset", reset)})}}};
}

/// Deletes everything that is saved, and closes the game.
Task<> ProfileCheats::Wipe() {
    // If either answer is no, nothing is deleted. `LockCheats` comes last because it stops saving,
    // and it waits for a running write, which could otherwise put the profile back after the
    // deletion.
    if (!co_await Current<Application>().MayLeave() || !co_await _profile->LockCheats()) co_return;
    _dispatcher->Dispatch(Event(ApplicationEventSignal::CLEANUP));
    Persistence::DeleteDirectoryContent("");
    // Saving stays locked, so a save during the exit writes nothing.
    Current<Application>().Quit();
}

}  // namespace Core
