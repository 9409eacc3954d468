/*
 * Offers cheats that complete or reset tutorials, either all of them or one chosen by its guid.
 * The buttons pass a method of TutorialManager to a common helper, which also clears the overlay
 * if the tutorial was active.
 */
#include "Core/Basics/CheatList.h"
#include "Game/Tutorials/TutorialManager.h"

namespace Game {

class TutorialCheats final : public Object, public ICheatProvider {
    DESCRIBED(TutorialCheats)
public:
    std::vector<CheatList> Cheats() override {
        std::vector<std::string> names;
        for (const auto& tutorial : _config->Tutorials) names.push_back(tutorial->Guid());
        // Selects the first tutorial until another is chosen. The choice is a member, so it
        // survives when the list is built again.
        if (_selectedTutorial.empty() && !names.empty()) _selectedTutorial = names.front();
        const auto all = [this](auto act) {
            return [this, act] {
                // Can be applied to the whole list, because Complete skips tutorials without a
                // script and Reset skips those not completed.
                for (const auto& tutorial : _config->Tutorials) Change(*tutorial, act);
            };
        };
        const auto selected = [this](auto act) {
            return [this, act] {
                for (const auto& tutorial : _config->Tutorials) {
                    // Compares when the button is pressed, so it follows a choice made after the
                    // list was built.
                    if (tutorial->Guid() == _selectedTutorial) Change(*tutorial, act);
                }
            };
        };
        const auto choose = [this](const std::string& name) { return _selectedTutorial = name; };
        return {{"Tutor",
                 {CheatButton("Complete all tutorials", all(&TutorialManager::Complete), CheatAction::Hide),
                  CheatButton("Reset all tutorials", all(&TutorialManager::Reset), CheatAction::Hide),
                  CheatChoice("", _selectedTutorial, names, choose),
                  CheatRow("", {CheatButton("Disable", selected(&TutorialManager::Complete), CheatAction::Hide),
                                CheatButton("Enable", selected(&TutorialManager::Reset), CheatAction::Hide)})}}};
    }

private:
    void Change(const TutorialScriptConfig& tutorial, void (TutorialManager::*act)(const TutorialScriptConfig&)) {
        // Must be asked before the action, which can end the running script and so change the
        // answer.
        const bool wasActive = _manager->IsActive(tutorial);
        (_manager->*act)(tutorial);
        if (wasActive) _overlay->HideAll();  // removes what the tutorial was showing
    }

    TutorialsConfig* _config = nullptr;
    TutorialManager* _manager = nullptr;
    TutorialUIController* _overlay = nullptr;
    std::string _selectedTutorial;
};
DESCRIBE(TutorialCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&TutorialCheats::_config, &TutorialCheats::_manager, &TutorialCheats::_overlay>();
}

}  // namespace Game
