/*
 * Runs an endless chain of levels on one screen. OnStart builds a container for the services of a
 * level, binds the screen into it as their view and as their flow for winning and losing, and
 * calls PlayLevel. PlayLevel clears away the old boards, dresses the stage, waits until the player
 * has a life and hands the next configuration to the same BoardsManager. A win, a loss that is not
 * paid off and a restart from the settings all lead back to PlayLevel.
 */
#include "Game/Level/LevelScreen.h"

#include <fmt/format.h>

#include "Engine/Assets/Template.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/Scene.h"
#include "Game/Level/Window.h"
#include "Game/Sounds/SoundManager.h"

namespace Game {

DESCRIBE(LevelScreen) {
    is.A<Component>();
    is.A<IBoardsView>();
    is.A<IWinFlow>();
    is.A<ILoseFlow>();
    is.On<&LevelScreen::OnBlockCollected>(BoardEvent::BLOCK_COLLECTED);
    is.Injected<&LevelScreen::_levels>();
    is.Injected<&LevelScreen::_items>();
    is.Injected<&LevelScreen::_itemConfig>();
    is.Injected<&LevelScreen::_outOfSpace>();
    is.Injected<&LevelScreen::_profile>();
    is.Injected<&LevelScreen::_lives>();
    is.Injected<&LevelScreen::_audio>();
    is.Stored<&LevelScreen::_rig>("Rig");
    is.Stored<&LevelScreen::_camera>("Camera");
    is.Stored<&LevelScreen::_settings>("Settings");
    is.Stored<&LevelScreen::_sides>("Sides");
    is.Stored<&LevelScreen::_boards>("Boards");
    is.Stored<&LevelScreen::_background>("Background");
    is.Stored<&LevelScreen::_wall>("Wall");
    is.Stored<&LevelScreen::_counter>("Counter");
    is.Stored<&LevelScreen::_canvas>("Canvas");
    is.Stored<&LevelScreen::_caption>("Caption");
}

namespace {

// Fixed, so board 2 stands at x = 48 and the camera before it at 5 + 48 = 53.
constexpr float BoardDistance = 24;
constexpr Vector2 CameraPlace{5, 9.5f};                                           // before the first board
constexpr Colour Wall{0.306f, 0.157f, 0.343f}, HardWall{0.398f, 0.104f, 0.187f};  // beyond the picture of the street

}  // namespace

/// The services of a level know this screen, but they don't keep it.
void LevelScreen::OnStart() {
    _services = Container::Create(ContainerContext::Get());
    // Sharing ownership with an empty pointer gives one that holds the address but never deletes
    // the screen. It does not keep the screen alive either, so OnDestroyed disposes the container.
    _services->BindInstance(std::shared_ptr<LevelScreen>(std::shared_ptr<void>(), this));
    _services->Bind<BoardsManager>();
    _services->Bind<ApplyTrickFlow>();
    _manager = &_services->Resolve<BoardsManager>();
    // Includes hidden buttons, so that they react to clicks if they are shown later.
    for (TrickButton* button : Owner().GetAllInChildren<TrickButton>(IncludeInactive)) {
        _clicks.push_back(button->OnClick.Listen([this](TrickButton* clicked) { UseTrick(*clicked); }));
    }
    _clicks.push_back(_settings->OnClick.Listen([this] { ShowSettings().Forget(); }));
    PlayLevel().Forget();
}

std::shared_ptr<BoardController> LevelScreen::CurrentBoard() const {
    if (!_manager || _manager->BoardControllers().empty()) return nullptr;
    // Shares ownership, so that a caller can hold the board across a wait, as ShowSettings does.
    return std::static_pointer_cast<BoardController>(_manager->CurrentBoard().shared_from_this());
}

Task<> LevelScreen::PlayLevel() {
    // The controllers let go of their views before these are destroyed below. The manager is kept
    // from level to level, so its old boards are still listed here.
    for (const auto& board : _manager->BoardControllers()) {
        board->DeregisterView();
        board->Release();
    }
    for (const Link<BoardView>& view : _views) view->Owner().Destroy();
    // SwitchTo looks up views by board index, so the list must be empty before the next level adds
    // its board 0.
    _views.clear();
    LevelConfig level = _levels->GetCurrentLevelConfig();
    // Dressed before the wait, so the window for lives opens over the look of the coming level. It
    // also has to read the level before it is moved into Initialize.
    Dress(level);
    co_await WaitForALife();
    co_await _manager->Initialize(std::move(level));
    co_await _manager->Start();
}

/// The whole width of the street is always seen, from its awning down.
void LevelScreen::FitCamera() {
    constexpr Vector2 Street{13.5f, 24};
    const Vector2 screen = Current<Display>().Size();
    // On 1080 x 1920, the width needs 13.5 * 1920 / 1080 = 24, the same as the height, so the size
    // is 12. On 1080 x 2400 it needs 30, so the size is 15 and the camera moves to 12 - 15 = -3.
    // Its upper edge stays at 12, and the extra room appears below.
    _camera->OrthographicSize = std::max(Street.y, Street.x * screen.y / screen.x) / 2;
    _camera->GetTransform().SetLocalPosition({0, Street.y / 2 - _camera->OrthographicSize});
}

Task<> LevelScreen::WaitForALife() {
    // Any answer but "Refill" and any failed purchase open the window again. The loop ends only
    // when HasLives says so, however the life came about.
    while (!_lives->HasLives()) {
        const bool wantsToPay = co_await Ask("game/windows/lives", _canvas) == "Refill";
        if (wantsToPay) PlayAudio(_lives->TryBuyLives() ? "audio/buy-done" : "audio/buy-failed");
    }
}

void LevelScreen::Dress(const LevelConfig& level) {
    const bool isHard = level.Type == LevelType::Hard;
    _background->sprite = _wall->sprite =
        Current<Assets>().Load<const Sprite>(isHard ? "art/stage/background-hard" : "art/level/background");
    _counter->sprite = Current<Assets>().Load<const Sprite>(isHard ? "art/stage/counter-hard" : "art/level/counter");
    _camera->Background = isHard ? HardWall : Wall;
    // Reads the colour that was set one line above, so the order matters.
    for (const Link<Image>& side : _sides) side->colour = *_camera->Background;
    _caption->Text = fmt::format("Level {}", _levels->CurrentLevel());
    // Stops only the track of the other difficulty, so nothing is stopped between two levels of
    // the same kind.
    _audio->StopMusic(AudioReference(isHard ? "audio/level" : "audio/level-hard"));
    _audio->PlayMusic(AudioReference(isHard ? "audio/level-hard" : "audio/level"));
    _audio->PlayMusic(AudioReference("audio/ambience-kitchen"));
    for (TrickButton* button : Owner().GetAllInChildren<TrickButton>(IncludeInactive)) button->Refresh();
}

/// The game leads straight into a level. Who closes it before his first move has left nothing, and loses no life.
void LevelScreen::OnBlockCollected() {
    if (!_lives->IsInLevel()) _lives->StartLevel();
}

Task<> LevelScreen::ShowSettings() {
    // Lives in the coroutine, so the listeners stay connected while the window is open.
    std::vector<Handle> switches;
    const std::string answer = co_await Ask("game/windows/settings", _canvas, [this, &switches](SceneObject& window) {
        const auto connect = [&](const char* name, bool isOn, void (IAudioManager::*set)(bool)) {
            Toggle& toggle = *window.Find(name)->Get<Toggle>();
            // Set before the listener is added, so that showing the current setting neither
            // changes it nor plays a sound.
            toggle.SetSilently(isOn);
            // Copies the setter, since the listener outlives this call of connect.
            switches.push_back(toggle.OnChanged.Listen([this, set](bool isOn) {
                (_audio->*set)(isOn);
                PlayAudio(isOn ? "audio/toggle-1" : "audio/toggle-2");
            }));
        };
        connect("Music/Toggle", _audio->Music(), &IAudioManager::SetMusic);
        connect("Sound/Toggle", _audio->Sound(), &IAudioManager::SetSound);
    });
    // Looked up after the window has closed, since the board may have been decided or replaced in
    // the meantime.
    const auto board = CurrentBoard();
    if (answer != "Restart" || !board || !board->IsActive()) co_return;
    // Takes no more moves, then lets those under way come to rest, since PlayLevel releases the
    // board and destroys its view.
    board->SetActive(false);
    co_await WaitUntil([board] { return board->IsStabilized(); });
    _lives->EndLevel();
    _lives->RemoveLives(1, "level_exit");
    co_await PlayLevel();
}

void LevelScreen::UseTrick(TrickButton& button) {
    const auto board = CurrentBoard();
    if (!board || !board->IsActive() || !board->View()) return;
    // The trick may outlast the button, so the callback holds a link and finishes at once if the
    // button is gone.
    const auto trick =
        MakeTrick(button.Type, board, [link = Link<TrickButton>(&button)] { return link ? link->Jump() : Done(); });
    if (trick->CanApply())
        _services->Resolve<ApplyTrickFlow>().Do(trick);
    else
        PlayAudio("audio/error");
}

// ---- The boards ----------------------------------------------------------------------------------------------------

Task<> LevelScreen::AddBoard(BoardController& board, const BoardConfig& config, LevelType level) {
    SceneObject& object = Instantiate("game/board", _boards.Get());
    object.GetTransform().SetLocalPosition({BoardDistance * static_cast<float>(board.Index), 0});
    // The position in this list must equal the index of the board, so boards have to be added in
    // order from 0.
    _views.push_back(object.Get<BoardView>());
    _views.back()->Initialize(board, config, level == LevelType::Hard);
    return Done();
}

// Moves only the rig. FitCamera sets the size and the local position of the camera, so the two do
// not disturb each other.
void LevelScreen::InitializeCameraSize() { _rig->GetTransform().SetPosition(CameraPlace); }

Task<> LevelScreen::SwitchTo(int board, bool animate) {
    const float x = CameraPlace.x + BoardDistance * static_cast<float>(board);
    // Without animation the rig stays where it is, which suits the first board, where
    // InitializeCameraSize has put it. The board is activated only after the camera has arrived.
    if (animate) co_await MoveXTo(_rig->GetTransform(), x, 1).Ease(Ease::InOutCubic);
    _views[static_cast<size_t>(board)]->OnBoardActivated();
}

// ---- The end of a level --------------------------------------------------------------------------------------------

Packs LevelScreen::GetLevelReward() const {
    constexpr int Coins = 4;
    // The order is fixed, since the window in Do reads the soft pack at 0 and the hard one at 1. A
    // level of 60 blocks gives 60 soft and 4 hard.
    return {ConsumablePack(_itemConfig->Soft, _manager->Level().BlocksCount()),
            ConsumablePack(_itemConfig->Hard, Coins)};
}

/// The reward is saved before anything is shown, so that nobody loses it by closing the game.
Task<> LevelScreen::Do() {
    _lives->EndLevel();
    const Packs reward = GetLevelReward();
    _items->Apply({reward, TransactionSource::LEVEL_COMPLETE});
    _profile->Save(true);
    SoundMediator::Notify(AudioType::LevelWin);
    // The current level already counts as the next one here: if it is 8, the heading names level
    // 7. The reward can be captured by reference, since this coroutine waits for the window.
    co_await Ask("game/windows/won", _canvas, [&reward, won = _levels->CurrentLevel() - 1](SceneObject& window) {
        window.Find("Heading")->Get<Label>()->Text = fmt::format("Level {} is served!", won);
        window.Find("Rewards/Soft/Amount")->Get<Label>()->Text = FormatPack(reward[0], Format::PrefixPlus);
        window.Find("Rewards/Hard/Amount")->Get<Label>()->Text = FormatPack(reward[1], Format::PrefixPlus);
    });
    co_await PlayLevel();
}

/// Who pays goes on with some blocks on the shelf; each time it costs more.
Task<> LevelScreen::Do(BoardsManager& boards, CancelToken) {
    PlayAudio("audio/out-of-space");
    // The count already includes this loss, so a LoseCount of 1 asks for Cost(0) and 2 for
    // Cost(1).
    const Pack price = ConsumablePack(_itemConfig->Hard, _outOfSpace->Cost(boards.LoseCount - 1));
    const std::string answer =
        co_await Ask("game/windows/out-of-space", _canvas, [&price, canPay = _items->Has(price)](SceneObject& window) {
            SceneObject& button = *window.Find("Continue");
            button.Find("Content/Label")->Get<Label>()->Text = fmt::format("Continue for {}", price.Value);
            button.Get<Button>()->IsInteractable = canPay;
        });
    // Pays only on "Continue", and the result of Apply decides: if the payment fails, the level is
    // lost as if the player had declined.
    if (answer == "Continue" && _items->Apply({{price.Negate()}, "continue"})) {
        PlayAudio("audio/buy-done");
        // Returns before the lives are touched, so the same attempt goes on.
        co_return co_await CurrentBoard()->ContinueGame();
    }
    PlayAudio("audio/level-lost");
    _lives->EndLevel();
    _lives->RemoveLives(1, "level_loss");
    // The answer does not matter, as a new attempt follows in any case. If that was the last life,
    // PlayLevel first asks for a refill.
    co_await Ask("game/windows/try-again", _canvas);
    co_await PlayLevel();
}

}  // namespace Game
