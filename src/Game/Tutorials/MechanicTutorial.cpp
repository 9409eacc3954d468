/*
 * Explains a mechanic with a text bubble in a level that contains it. The config names a group of
 * mechanic types, and the script can run if a board of the current level has one of them. The
 * lesson then runs as separate tasks: one reports the steps, one hides the bubble, and the step
 * itself just waits until the level is won. All of them wait through Next, which sees only events
 * raised after the call.
 */
#include <algorithm>
#include <map>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Basics/Strings.h"
#include "Game/Tutorials/CoreTutorialScript.h"

namespace Game {

/// Mechanics by their names in analytics.
static const std::map<std::string, std::vector<MechanicType>> Mechanics{
    {"tunnel", {MechanicType::TunnelDown, MechanicType::TunnelLeft, MechanicType::TunnelRight, MechanicType::TunnelUp}},
    {"box", {MechanicType::Box}},
    {"keyandlock", {MechanicType::Lock, MechanicType::Key}},
    {"scoop", {MechanicType::ScoopDown, MechanicType::ScoopLeft, MechanicType::ScoopRight, MechanicType::ScoopUp}},
    {"rubber", {MechanicType::Rubber}},
    {"ice", {MechanicType::Ice}},
};

class MechanicTutorialConfig final : public TutorialScriptConfig {
    DESCRIBED(MechanicTutorialConfig)
public:
    std::string Mechanic;          ///< a key of `Mechanics`
    std::string MessageKey;        ///< text key of the explanation
    Vector2 BubbleOffset{0, 110};  ///< from the upper edge of the tricks to the right and up, in pixels
    std::shared_ptr<TutorialScript> MakeScript(Container& container) const override;

private:
    // Rejects an unknown name at loading, because the lookup with Mechanics.at would otherwise
    // throw during the search for a board.
    void OnLoaded() override {
        if (!Mechanics.contains(Mechanic))
            throw JsonException(fmt::format("There is no mechanic \"{}\"", Mechanic), "Mechanic");
    }
};

/// Explains a mechanic in the first level that has it.
class MechanicTutorial final : public CoreTutorialScript {
    DESCRIBED(MechanicTutorial)
public:
    explicit MechanicTutorial(const MechanicTutorialConfig* config) : _config(config) {}
    bool CanRun() const override { return FindBoardWithRequiredMechanic() >= 0; }
    std::vector<Step> GetSteps() override {
        return {{"Step1", [this] { return Explain(); }}};
    }

private:
    /// Returns the index of the first board with the mechanic in the current level, or -1.
    int FindBoardWithRequiredMechanic() const {
        const std::vector<BoardConfig> boards = _levels->GetCurrentLevelConfig().Boards;
        const auto found = std::ranges::find_if(boards, [&](const BoardConfig& board) {
            return std::ranges::any_of(board.Mechanics, [&](const MechanicConfig& mechanic) {
                return Contains(Mechanics.at(_config->Mechanic), mechanic.Type);
            });
        });
        // For the mechanic "ice" and three boards of which the second and third have ice, this
        // gives 1.
        return found == boards.end() ? -1 : static_cast<int>(found - boards.begin());
    }

    /// Completes when the level is won, no matter which steps of the explanation were reached.
    Task<> Explain() {
        // Not awaited, since it may still be waiting for an event when the level is won.
        RunSteps().Forget();
        return Next(BoardEvent::GAME_COMPLETED);
    }

    Task<> RunSteps() {
        // For "ice" the steps are reported as "hard_ice_01_01", "hard_ice_01_02" and
        // "hard_ice_01_03".
        const std::string part = "hard_" + _config->Mechanic + "_01_0";
        const int board = FindBoardWithRequiredMechanic();
        // A later board is explained when it starts, not at the beginning of the level. The first
        // board gets a short wait of frames instead, so the lesson does not depend on catching its
        // start event.
        co_await (board > 0 ? Next(BoardEvent::BOARD_STARTED, board) : Frames(10));
        TrackStep(part + "1");
        _overlay->ShowBubble(ToUpper(_localization->Localize(_config->MessageKey)),
                             {"core.bottom_panel.top", _config->BubbleOffset});
        // Starts its own wait before the next one, so the bubble goes away with the board even if
        // the steps below are not reached.
        HideAfterBoard().Forget();
        co_await Next(BoardEvent::BLOCK_COLLECTED);
        TrackStep(part + "2");
        co_await Next(BoardEvent::BOARD_COMPLETED);
        TrackStep(part + "3");
    }

    // A lost board does not end this wait, so the bubble stays while the player may continue.
    Task<> HideAfterBoard() {
        co_await Next(BoardEvent::BOARD_COMPLETED);
        _overlay->HideBubbleText();
    }

    // Not owned; the config must outlive the script.
    const MechanicTutorialConfig* _config;
    ILocalizationManager* _localization = nullptr;
};

DESCRIBE(MechanicTutorialConfig) {
    is.A<TutorialScriptConfig>();
    is.Stored<&MechanicTutorialConfig::Mechanic>("Mechanic");
    is.Stored<&MechanicTutorialConfig::MessageKey>("MessageKey");
    is.Stored<&MechanicTutorialConfig::BubbleOffset>("BubbleOffset");
}
DESCRIBE(MechanicTutorial) {
    is.A<CoreTutorialScript>();
    is.MadeFrom<const MechanicTutorialConfig*>();
    is.Injected<&MechanicTutorial::_localization>();
}

std::shared_ptr<TutorialScript> MechanicTutorialConfig::MakeScript(Container& container) const {
    return container.Make<MechanicTutorial>(this);
}

}  // namespace Game
