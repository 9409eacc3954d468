#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Basics/Names.h"
#include "Game/Editor/ActionsController.h"
#include "Game/Editor/BoardStorage.h"
#include "Game/Editor/LevelValidator.h"
#include "Game/Editor/PlayMode.h"
#include "Game/Play/Bot.h"

namespace Game {

/// The buttons at both edges of the editor. The first five are drawing modes, one of which is always active.
enum class EditorSign { Select, Walls, Blocks, Mechanics, Decors, Level, Trays, Seeds, New, Load, Save, Exit };

/// What the designer draws with in each mode; `None` erases.
struct Brush {
    bool AddsWalls = true;
    BlockType Block = BlockType::Block0;
    MechanicType Mechanic = MechanicType::TunnelDown;
    DecorType Decor = DecorType::Decor01;
};

/// The board that is being edited, and everything that a designer can do with it. Panels call its functions, and update
/// their views on `OnRefresh`.
class LevelEditor final : public Object,
                          public IInitializable,
                          public ITickable,
                          public IDisposable,
                          public IBackButtonListener {
    DESCRIBED(LevelEditor)
public:
    Signal<> OnRefresh;  ///< raised after the board, the selection or the question has changed

    // ---- The board ----

    const SharedBoard& Model() const { return _board; }

    /// Opens a board, and clears the undo history. Throws if the board contains anything that this version of the game
    /// does not support; the old board then stays open.
    void SetModel(SharedBoard board);
    void CreateDefaultFrame();
    static constexpr const char* DefaultGroup = "main";
    const std::vector<LevelValidationError>& Findings() const { return _findings; }

    /// Applies an edit, which can be undone as one step.
    void Do(const std::function<void(BoardConfig&)>& edit);
    void Undo();
    void Redo();
    bool UndoAvailable() const { return _actions.UndoAvailable(); }
    bool RedoAvailable() const { return _actions.RedoAvailable(); }

    void ResizeLayout(int width, int height);

    /// Applies a change that cannot be undone: to the hand, the trays, the colours or the seeds.
    void Change(const std::function<void(BoardConfig&)>& change);

    /// Must be called after `board` has been stored as `saved`. Gives the board its new name. A built-in board keeps
    /// its name; if it is open, the editor continues with a copy.
    void OnSaved(const SharedBoard& board, const BoardConfig& saved);

    /// The board as it was last saved or opened.
    const BoardConfig& Saved() const { return _saved; }

    /// Whether the board has changed since the win rates of its seeds were measured. They are valid again once the
    /// changes are undone.
    bool AreWinratesOutdated() const;
    /// Marks outdated win rates as unrated. Must be called before new ones are added, and before the board is saved.
    /// Boards that are not open have no outdated ones.
    void ClearOutdatedWinrates(const SharedBoard& board);

    /// Asks the designer whether to discard unsaved changes. Returns true at once if there are none.
    Task<bool> ConfirmDiscard(std::string question);

    // ---- Drawing ----

    Game::Brush Brush;

    /// Handles a touch on a cell: draws with the brush of the current mode, erases, or selects the cell.
    void OnPointerDown(GridPoint cell, bool erases);
    const std::optional<GridPoint>& LastCell() const { return _lastCell; }

    /// The mechanic in the selected cell, or null.
    const MechanicConfig* SelectedMechanic() const;
    void ChangeSelected(const std::function<void(MechanicConfig&)>& change);
    bool IsSelected(GridPoint cell) const { return _selected == cell; }

    void AddDecor(std::array<float, 3> position);
    void OnDecorClicked(size_t decor, bool erases);
    void UpdateDecorPosition(size_t decor, std::array<float, 3> position);
    void UpdateDecorScale(float scale);        ///< of the selected decor
    const DecorConfig* SelectedDecor() const;  ///< or null

    // ---- Signs and pages ----

    /// Handles a click on a sign: switches its mode or page on or off, or runs its command.
    void Press(EditorSign sign);
    bool IsInUse(EditorSign sign) const { return sign == _mode || sign == _page; }
    EditorSign Mode() const { return _mode; }
    void ClosePage();

    /// Asks the designer a yes-or-no question, which appears over the board. An older question that is still open is
    /// answered with no.
    Task<bool> Ask(std::string question);
    const std::string& Question() const { return _question; }  ///< empty if there is none
    void Answer(bool yes);

    /// Shows the designer a message for a few seconds. An empty text hides the current one.
    void ShowMessage(const std::string& message, bool isWarning = false);
    Signal<const std::string&, bool> OnMessage;  ///< the message, and whether it is a warning

    /// Waits for the work. If it fails, shows `failure` with the reason. That message is hidden as soon as work with
    /// the same `failure` succeeds.
    Task<> Report(Task<> work, std::string failure);

    /// Refreshes the list of stored levels.
    Task<> RefreshMetadata();

    // ---- Playing ----

    Game::BotSettings BotSettings;
    EditorViewSettings ViewSettings;

    void Play(bool isBot) { PlayBoard(*_board, isBot); }
    void PlayBoard(BoardConfig board, bool isBot);
    bool IsPlaying() const { return _isPlaying; }

    /// Plays a board in the play mode of the scene, and returns whether the board was won. Set by `EditorBar`.
    std::function<Task<bool>(BoardConfig board, bool isBot, CancelToken token)> Player;

    void Exit();

    void Initialize() override;
    void Tick() override;
    void Dispose() override;
    void OnBackButton() override { ClosePage(); }

private:
    void Refresh();
    void Step(void (ActionsController::*step)(BoardConfig&));
    void OnMetadata();
    Task<> CreateNewFrame();
    Task<bool> MayLeave();
    void AllowLeaving();
    Task<> Run(BoardConfig board, bool isBot);

    IGameStateManager* _states = nullptr;
    WindowManager* _windows = nullptr;
    BoardStorage* _storage = nullptr;
    ILevelsLoader* _loader = nullptr;

    SharedBoard _board;
    BoardConfig _saved;
    BoardConfig _rated;  // the board as it was when its seeds were rated
    ActionsController _actions;
    std::vector<LevelValidationError> _findings;
    std::optional<GridPoint> _lastCell;
    std::optional<GridPoint> _selected;
    std::optional<size_t> _selectedDecor;
    EditorSign _mode = EditorSign::Blocks;
    std::optional<EditorSign> _page = EditorSign::Level;
    std::string _question;
    TaskSource<bool> _answer;
    std::string _failure;  // the failure in the current message, if any
    bool _isPlaying = false;
    CancelSource _play;
    Handle _backKey;
};

}  // namespace Game

namespace Engine {
template<>
inline constexpr auto NamesOf<Game::EditorSign> = Names<Game::EditorSign>({
    {Game::EditorSign::Select, "Select"},
    {Game::EditorSign::Walls, "Walls"},
    {Game::EditorSign::Blocks, "Blocks"},
    {Game::EditorSign::Mechanics, "Mechanics"},
    {Game::EditorSign::Decors, "Decors"},
    {Game::EditorSign::Level, "Level"},
    {Game::EditorSign::Trays, "Trays"},
    {Game::EditorSign::Seeds, "Seeds"},
    {Game::EditorSign::New, "New"},
    {Game::EditorSign::Load, "Load"},
    {Game::EditorSign::Save, "Save"},
    {Game::EditorSign::Exit, "Exit"},
});
}  // namespace Engine
