#pragma once

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Text/Label.h"
#include "Game/Play/Bot.h"
#include "Game/Stage/HandView.h"

namespace Game {

/// How a frame looks while it is played.
struct EditorViewSettings {
    bool UseHardLevelView = false;
    bool ShowUi = true;
    bool UseSolidColorBackground = false;
    Colour BackgroundColor{0.306f, 0.157f, 0.341f};
};

/// Plays a frame of the editor on the real board, by hand or with a bot, and then leaves everything as it was. There is
/// no level around it: nothing is won or lost. Its object is active while somebody plays.
class LevelEditorBoardManager final : public Component, public IBackButtonListener {
    DESCRIBED(LevelEditorBoardManager)
public:
    EditorViewSettings View;  ///< holds from the next play on

    /// The editor shall make room, or may come back.
    Signal<bool> OnPlaying;

    /// True when the board was won. Ends cancelled when the designer goes back before. A frame that can't be played
    /// throws what is wrong with it, and nothing has happened.
    Task<bool> Play(BoardConfig frame, bool isBot, BotSettings settings, CancelToken token = {});

    /// Back to the editor.
    void Exit() { _end.TryCancel(); }
    void OnBackButton() override { Exit(); }

    void OnLateUpdate() override;

private:
    void ShowStage();
    std::shared_ptr<BotPlayer> MakeBot(BoardController& board, const BotSettings& settings);
    std::vector<Handle> Connect(const BotSettings& settings, BotPlayer* bot);

    // Parts of its template.
    Link<StateViewContainer> _look;
    Link<SceneObject> _boards;
    Link<HandPlaces> _hand;
    Link<Image> _ground;  // in place of the walls
    Link<Image> _leftSide;
    Link<Image> _rightSide;

    // The page beside it.
    Link<SceneObject> _page;
    Link<SceneObject> _botRow;
    Link<Slider> _turnPeriod;
    Link<Label> _turnPeriodText;
    std::vector<Link<Toggle>> _timeScales;  // each twice as fast as the one before
    Link<Button> _back;

    TaskSource<bool> _end;
};

}  // namespace Game
