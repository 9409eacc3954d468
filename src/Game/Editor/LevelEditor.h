#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Engine/Basics/Names.h"
#include "Game/Editor/ActionsController.h"
#include "Game/Editor/FrameStorage.h"
#include "Game/Editor/LevelValidator.h"
#include "Game/Editor/PlayMode.h"
#include "Game/Play/Bot.h"

namespace Game {

/// The signs at both edges of the editor. The first five are modes of drawing, of which one is always in use.
enum class EditorSign { Select, Walls, Blocks, Mechanics, Decors, Level, Trays, Seeds, New, Load, Save, Exit };

/// What lies in the designer's hand in each mode; `None` erases.
struct Brush {
    bool AddsWalls = true;
    BlockType Block = BlockType::Block0;
    MechanicType Mechanic = MechanicType::TunnelDown;
    DecorType Decor = DecorType::Decor01;
};

/// The frame that is drawn, and all that a designer can do with it. Panels have it injected, call it, and show what
/// they find whenever it says `OnRefresh`.
class LevelEditor final : public Object,
                          public IInitializable,
                          public ITickable,
                          public IDisposable,
                          public IBackButtonListener {
    DESCRIBED(LevelEditor)
public:
    Signal<> OnRefresh;  ///< anything has changed: the frame, what is chosen, what is asked

    // ---- The frame ----

    const Frame& Model() const { return _frame; }

    /// Nothing that was drawn before can be undone. Throws when the frame has what this version of the game doesn't
    /// know, and keeps the old one.
    void SetModel(Frame frame);
    void CreateDefaultFrame();
    static constexpr const char* DefaultGroup = "main";
    const std::vector<LevelValidationError>& Findings() const { return _findings; }

    /// One step of drawing.
    void Do(const std::function<void(BoardConfig&)>& edit);
    void Undo();
    void Redo();
    bool UndoAvailable() const { return _actions.UndoAvailable(); }
    bool RedoAvailable() const { return _actions.RedoAvailable(); }

    void ResizeLayout(int width, int height);

    /// A change that is no drawing, and isn't undone: the hand, the trays, the colours, the seeds.
    void Change(const std::function<void(BoardConfig&)>& change);

    /// A frame is kept now as `saved`, with its new name. One of the game's own stays what it is: the designer goes on
    /// with a copy.
    void OnSaved(const Frame& frame, const BoardConfig& saved);

    /// As it is kept, or as it was at first.
    const BoardConfig& Saved() const { return _saved; }

    /// The win rates of its seeds were measured on another drawing. When that comes back, they hold again.
    bool AreRatesOld() const;
    /// Before new ones come beside them, or the frame is saved. Only the open one can have any.
    void ForgetOldRates(const Frame& frame);

    /// Asks the designer, unless nothing would be lost.
    Task<bool> MayThrowAway(std::string question);

    // ---- Drawing ----

    Game::Brush Brush;

    /// A cell is touched, with the sponge or with what the mode in use has in hand.
    void OnPointerDown(GridPoint cell, bool erases);
    const std::optional<GridPoint>& LastCell() const { return _lastCell; }

    /// What stands in the chosen cell, or null.
    const MechanicConfig* SelectedMechanic() const;
    void ChangeSelected(const std::function<void(MechanicConfig&)>& change);
    bool IsSelected(GridPoint cell) const { return _selected == cell; }

    void AddDecor(std::array<float, 3> position);
    void OnDecorClicked(size_t decor, bool erases);
    void UpdateDecorPosition(size_t decor, std::array<float, 3> position);
    void UpdateDecorScale(float scale);        ///< of the one that was clicked last
    const DecorConfig* SelectedDecor() const;  ///< or null

    // ---- Signs and pages ----

    /// As a click on a sign does: a mode or a page opens, or closes when it is open.
    void Press(EditorSign sign);
    bool IsInUse(EditorSign sign) const { return sign == _mode || sign == _page; }
    EditorSign Mode() const { return _mode; }
    void ClosePage();

    /// Asks the designer, on paper over the board. A newer question takes the place of an older one, which gets a no.
    Task<bool> Ask(std::string question);
    const std::string& Question() const { return _question; }  ///< empty when nothing is asked
    void Answer(bool yes);

    /// Tells the designer something for a moment.
    void Tell(const std::string& message, bool isWarning = false);
    Signal<const std::string&, bool> OnMessage;

    /// Waits for work, and when it fails tells what is wrong and why, until the same goes well.
    Task<> Report(Task<> work, std::string failure);

    /// Reads again which levels there are.
    Task<> RefreshMetadata();

    // ---- Playing ----

    Game::BotSettings BotSettings;
    EditorViewSettings ViewSettings;

    void Play(bool isBot) { PlayFrame(*_frame, isBot); }
    void PlayFrame(BoardConfig frame, bool isBot);
    bool IsPlaying() const { return _isPlaying; }

    /// Whoever plays frames: the play mode of the scene.
    std::function<Task<bool>(BoardConfig frame, bool isBot, CancelToken token)> Player;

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
    void LetGo();
    Task<> Run(BoardConfig frame, bool isBot);

    IGameStateManager* _states = nullptr;
    WindowManager* _windows = nullptr;
    FrameStorage* _storage = nullptr;
    ILevelsLoader* _loader = nullptr;

    Frame _frame;
    BoardConfig _saved;
    BoardConfig _rated;  // as it was drawn when its seeds were rated
    ActionsController _actions;
    std::vector<LevelValidationError> _findings;
    std::optional<GridPoint> _lastCell;
    std::optional<GridPoint> _selected;
    std::optional<size_t> _selectedDecor;
    EditorSign _mode = EditorSign::Blocks;
    std::optional<EditorSign> _page = EditorSign::Level;
    std::string _question;
    TaskSource<bool> _answer;
    std::string _failure;  // that he is being told of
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
