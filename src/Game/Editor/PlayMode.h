#pragma once

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Text/Label.h"
#include "Game/Play/Bot.h"
#include "Game/Stage/HandView.h"

namespace Game {

/// Display settings for playing a board.
struct EditorViewSettings {
    bool UseHardLevelView = false;
    bool ShowUi = true;
    bool UseSolidColorBackground = false;
    Colour BackgroundColor{0.306f, 0.157f, 0.341f};
};

/// Plays a board as the game shows it, by hand or with a bot, and restores the scene afterwards. It is not a level, so
/// the player's progress does not change. The object of this component is active only while a board is played.
class LevelEditorBoardManager final : public Component, public IBackButtonListener {
    DESCRIBED(LevelEditorBoardManager)
public:
    EditorViewSettings View;  ///< applied by the next `Play`

    /// Raised with true when a board starts, so that the editor hides, and with false when it has ended.
    Signal<bool> OnPlaying;

    /// Returns whether the board was won. The task is cancelled if the designer leaves early. If the board cannot be
    /// played, throws a message with the reason, and changes nothing.
    Task<bool> Play(BoardConfig config, bool isBot, BotSettings settings, CancelToken token = {});

    /// Returns to the editor.
    void Exit() { _result.TryCancel(); }
    void OnBackButton() override { Exit(); }

    void OnLateUpdate() override;

private:
    void ShowStage();
    std::shared_ptr<BotPlayer> MakeBot(BoardController& board, const BotSettings& settings);
    std::vector<Handle> Connect(const BotSettings& settings, BotPlayer* bot);

    // Parts of its template.
    Link<StateViewContainer> _look;
    Link<SceneObject> _boards;
    Link<HandSlots> _hand;
    Link<Image> _ground;  // a plain background instead of the walls
    Link<Image> _leftSide;
    Link<Image> _rightSide;

    // The controls beside the board.
    Link<SceneObject> _page;
    Link<SceneObject> _botRow;
    Link<Slider> _turnPeriod;
    Link<Label> _turnPeriodText;
    std::vector<Link<Toggle>> _timeScales;  // each doubles the speed of the one before
    Link<Button> _back;

    TaskSource<bool> _result;  // whether the board was won
};

}  // namespace Game
