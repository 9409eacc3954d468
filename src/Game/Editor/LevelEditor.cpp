/*
 * Holds the board that is being edited and carries out what panels, keys and touches ask for.
 * Undoable edits pass through `Do` to the actions controller, and after a change `Refresh`
 * validates the board and raises `OnRefresh`, on which the views update. Two copies are kept for
 * comparison: `_saved` tells whether there are unsaved changes, `_rated` whether the win rates
 * still fit the drawing. Questions are tasks that `Ask` opens and `Answer` completes, one at a
 * time. A board must be set before anything else runs, as most functions use `_board` without a
 * check.
 */
#include "Game/Editor/LevelEditor.h"

#include "Core/Screens/States/Transitions.h"
#include "Core/Services/Testers/TestersPanel.h"
#include "Engine/Application.h"
#include "Engine/Input/Input.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Editor/LevelsProvider.h"
#include "Game/Home/MetaState.h"

namespace Game {

DESCRIBE(LevelEditor) {
    is.A<IInitializable>();
    is.A<ITickable>();
    is.A<IDisposable>();
    is.A<IBackButtonListener>();
    is.Marked(Service{"editor"});
    is.Injected<&LevelEditor::_states, &LevelEditor::_windows, &LevelEditor::_storage, &LevelEditor::_loader>();
    is.On<&LevelEditor::OnMetadata>(LevelMetadataEvent::UPDATED);
    is.On<&LevelEditor::AllowLeaving>(GameStateEvent::START_CHANGE);
}

namespace {

constexpr int DefaultWidth = 10, DefaultHeight = 13;
constexpr const char *OldList = "The list of levels is outdated",
                     *OnlyOwnLevels = "Only the game's own levels are available";

}  // namespace

void LevelEditor::Initialize() {
    _backKey = Current<EventSystemContainer>().RegisterBackButtonListener(*this);
    Current<Application>().MayLeave = [this] { return MayLeave(); };
    // Must come before the refresh, whose event leads to `OnMetadata` and so to `Refresh`, which
    // needs a board.
    CreateDefaultFrame();
    RefreshMetadata().Forget();
}

void LevelEditor::Dispose() {
    // The callback set in `Initialize` refers to this object, so it has to be replaced before the
    // editor is gone.
    AllowLeaving();
    // Ends the wait of whoever still expects an answer.
    _answer.TryCancel();
}

/// Removes the question about unsaved changes. The designer has already been asked when a change of state begins.
void LevelEditor::AllowLeaving() {
    Current<Application>().MayLeave = [] { return Done(true); };
}

Task<> LevelEditor::Report(Task<> work, std::string failure) {
    std::optional<std::string> problem;
    try {
        co_await work;
    } catch (const Canceled&) { throw; } catch (const std::exception& error) {
        problem = error.what();
    }
    // `_failure` is set after `ShowMessage`, which clears it. As any newer message clears it too,
    // a later success hides only the message of its own failure and not one that has replaced it.
    if (problem) {
        ShowMessage(problem->empty() ? failure : failure + ": " + *problem, true);
        _failure = failure;
    } else if (_failure == failure) {
        ShowMessage("");
    }
}

Task<> LevelEditor::RefreshMetadata() {
    co_await NextFrame();                                         // panels listen only from the next frame on
    // Read before the refresh, as it decides what a failure means: either the known list is old,
    // or there is only the built-in one.
    const bool isServerListed = _loader->GroupsIds().size() > 1;  // by an earlier refresh
    co_await Report(_storage->Refresh(), isServerListed ? OldList : OnlyOwnLevels);
}

void LevelEditor::OnMetadata() {
    // Saving and other work also lead here without going through `RefreshMetadata`, so both texts
    // about the list are checked.
    if (_failure == OldList || _failure == OnlyOwnLevels) ShowMessage("");
    Refresh();  // the board may have been renamed
}

void LevelEditor::ShowMessage(const std::string& message, bool isWarning) {
    _failure.clear();
    OnMessage(message, isWarning);
}

void LevelEditor::Refresh() {
    // Validated first, so that views find the current findings when the signal reaches them.
    _findings = LevelValidator::Validate(*_board);
    OnRefresh();
}

// ---- The board -----------------------------------------------------------------------------------------------------

void LevelEditor::SetModel(SharedBoard board) {
    // Comes before any change, so that a board that is refused leaves the editor as it was.
    ThrowIfUnsupported(*board);
    // Has to happen while the old board is still `_board`, since only the open one is compared
    // with `_rated`.
    if (_board) ClearOutdatedWinrates(_board);  // built-in boards keep their changes, and may be opened again
    _board = std::move(board);
    // Copies, which later edits of the shared board don't touch.
    _saved = _rated = *_board;
    _actions.Reset();
    _selected.reset();
    _selectedDecor.reset();
    Refresh();
}

void LevelEditor::OnSaved(const SharedBoard& board, const BoardConfig& saved) {
    const bool wasOpen = board == _board;
    // Worked out before the names are changed below. For a built-in board saved to another group,
    // the new name goes to the copy. Otherwise `own` is the same object as `board`, and everybody
    // who shares it sees the new name.
    const bool isCopy = board->GroupID == AssetsLevelLoader::GROUP_ID && saved.GroupID != board->GroupID;
    const SharedBoard own = isCopy ? std::make_shared<BoardConfig>(*board) : board;
    own->GroupID = saved.GroupID;
    own->LevelID = saved.LevelID;
    own->Version = saved.Version;
    if (!wasOpen) return;
    _board = own;
    // Takes what was really written, not the current board, so that edits made during the saving
    // still count as unsaved.
    _saved = saved;
    Refresh();
}

// Only the rules count: moving a decor keeps the win rates valid, while a different hand size
// makes them outdated until the old size is back.
bool LevelEditor::AreWinratesOutdated() const { return !HaveEqualRules(_rated, *_board); }

void LevelEditor::ClearOutdatedWinrates(const SharedBoard& board) {
    if (board != _board || !AreWinratesOutdated()) return;
    for (SeedData& seed : _board->Seeds) seed.Winrate = Unrated;
    // From now on the present drawing is the reference, so rates that are added next count as
    // current.
    _rated = *_board;
}

Task<bool> LevelEditor::ConfirmDiscard(std::string question) {
    return HaveEqualContent(*_board, _saved) ? Done(true) : Ask(std::move(question));
}

/// Creates a board with walls at the left, at the right and at the top, where the designer has to open the exit first.
void LevelEditor::CreateDefaultFrame() {
    const auto board = std::make_shared<BoardConfig>(DefaultWidth, DefaultHeight);
    board->GroupID = DefaultGroup;
    // Cells taken out of `Layout` are walls. In the grid of 10 x 13, only cells with x from 1 to 8
    // and y from 0 to 11 stay open.
    std::erase_if(board->Layout, [](GridPoint cell) {
        return cell.x == 0 || cell.x == DefaultWidth - 1 || cell.y == DefaultHeight - 1;
    });
    SetModel(board);
}

void LevelEditor::Do(const std::function<void(BoardConfig&)>& edit) {
    _actions.Do(*_board, edit);
    Refresh();
}

void LevelEditor::Undo() { Step(&ActionsController::Undo); }
void LevelEditor::Redo() { Step(&ActionsController::Redo); }

/// Undoes or redoes one step. If that adds or removes a decor, the index of the selected one is no longer valid.
void LevelEditor::Step(void (ActionsController::*step)(BoardConfig&)) {
    const size_t decors = _board->Decors.size();
    (_actions.*step)(*_board);
    // Undoing a move or a new scale keeps the number of decors, and so the selection.
    if (_board->Decors.size() != decors) _selectedDecor.reset();
    Refresh();
}

void LevelEditor::ResizeLayout(int width, int height) {
    Do([=](BoardConfig& board) { Resize(board, width, height); });
}

void LevelEditor::Change(const std::function<void(BoardConfig&)>& change) {
    change(*_board);
    Refresh();
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

void LevelEditor::OnPointerDown(GridPoint cell, bool erases) {
    _lastCell = cell;
    _selected.reset();
    _selectedDecor.reset();
    const bool isWall = _board->HasWall(cell);
    switch (_mode) {
        case EditorSign::Walls: {
            const bool adds = Brush.AddsWalls && !erases;
            // `adds == isWall` means there is nothing to do: a wall is to be added where one
            // stands, or removed where none is. Here and below, `Refresh` is still needed, because
            // the selection was cleared above.
            if (adds == isWall || !IsOnGrid(*_board, cell)) return Refresh();
            return Do([=](BoardConfig& board) {
                if (adds)
                    AddWall(board, cell);
                else
                    RemoveWall(board, cell);
            });
        }
        case EditorSign::Blocks: {
            const BlockType type = erases ? BlockType::None : Brush.Block;
            if (isWall || _board->GetBlockType(cell) == type) return Refresh();
            return Do([=](BoardConfig& board) { PutBlock(board, cell, type); });
        }
        case EditorSign::Mechanics: {
            const MechanicType type = erases ? MechanicType::None : Brush.Mechanic;
            const MechanicConfig* old = MechanicAt(*_board, cell);
            // An empty cell counts as `None`. A mechanic of the brush's own type is left alone,
            // since `PutMechanic` would replace it with a new one and lose its settings.
            if ((old ? old->Type : MechanicType::None) == type) return Refresh();
            return Do([=](BoardConfig& board) { PutMechanic(board, cell, type); });
        }
        // Reached in the modes `Select` and `Decors`.
        default:
            if (IsOnGrid(*_board, cell)) _selected = cell;
            Refresh();
    }
}

const MechanicConfig* LevelEditor::SelectedMechanic() const {
    return _selected ? MechanicAt(*_board, *_selected) : nullptr;
}

void LevelEditor::ChangeSelected(const std::function<void(MechanicConfig&)>& change) {
    if (!SelectedMechanic()) return;
    // Searches again, because `SelectedMechanic` gives only a const pointer. The check above makes
    // sure that there is something to find.
    Do([&](BoardConfig& board) { change(*std::ranges::find(board.Mechanics, *_selected, &MechanicConfig::Position)); });
}

void LevelEditor::AddDecor(std::array<float, 3> position) {
    if (Brush.Decor == DecorType::None) return;
    // The index that the new decor is about to get: with three decors, it is 3. It is set before
    // `Do`, so that the refresh already shows the new decor as selected.
    _selectedDecor = _board->Decors.size();
    Do([&](BoardConfig& board) { board.Decors.push_back({.Type = Brush.Decor, .Position = position}); });
}

void LevelEditor::OnDecorClicked(size_t decor, bool erases) {
    if (erases || Brush.Decor == DecorType::None) {
        // Erasing moves the later decors down by one, so an old index could point to a different
        // decor.
        _selectedDecor.reset();
        // `decor` must be a valid index, as `erase` doesn't check it.
        Do([=](BoardConfig& board) { board.Decors.erase(board.Decors.begin() + static_cast<std::ptrdiff_t>(decor)); });
    } else {
        _selectedDecor = decor;
        Refresh();
    }
}

void LevelEditor::UpdateDecorPosition(size_t decor, std::array<float, 3> position) {
    Do([=](BoardConfig& board) { board.Decors.at(decor).Position = position; });
}

void LevelEditor::UpdateDecorScale(float scale) {
    if (_selectedDecor) Do([=, this](BoardConfig& board) { board.Decors.at(*_selectedDecor).Scale = scale; });
}

const DecorConfig* LevelEditor::SelectedDecor() const {
    return _selectedDecor ? &_board->Decors[*_selectedDecor] : nullptr;
}

// ---- Signs and pages -----------------------------------------------------------------------------------------------

void LevelEditor::Press(EditorSign sign) {
    switch (sign) {
        case EditorSign::New: return CreateNewFrame().Forget();
        case EditorSign::Exit: return Exit();
        case EditorSign::Select:
        case EditorSign::Walls:
        case EditorSign::Blocks:
        case EditorSign::Mechanics:
        case EditorSign::Decors:
            // Pressing the active mode goes back to `Select`, and pressing `Select` again changes
            // nothing, so there is always a mode.
            _mode = _mode == sign ? EditorSign::Select : sign;
            _selected.reset();
            _selectedDecor.reset();
            break;
        // The remaining signs open a page, or close it if it is already open.
        default: _page = _page == sign ? std::nullopt : std::optional(sign);
    }
    Refresh();
}

void LevelEditor::ClosePage() {
    // An open question goes first: the back button answers it with no, and only the next press
    // closes the page.
    if (!_question.empty()) return Answer(false);
    _page.reset();
    Refresh();
}

Task<bool> LevelEditor::Ask(std::string question) {
    _windows->Hide<TestersPanel>();  // it would cover the question
    // Must come before `_answer` is replaced, or the older question would never be answered.
    Answer(false);
    _answer = {};
    _question = std::move(question);
    // Taken before `Refresh`, whose listeners could ask or answer in turn.
    const Task<bool> answer = _answer.GetTask();
    Refresh();
    return answer;
}

void LevelEditor::Answer(bool yes) {
    if (_question.empty()) return;
    // Cleared first, so that a second answer to the same question does nothing.
    _question.clear();
    // A copy, because listeners or the code that was waiting may ask again, which replaces
    // `_answer`.
    const TaskSource<bool> answer = _answer;
    Refresh();
    answer.TrySet(yes);
}

Task<> LevelEditor::CreateNewFrame() {
    if (co_await Ask("Create a new frame?")) CreateDefaultFrame();
}

void LevelEditor::Exit() { _states->Enter<MetaState, DefaultTransition>().Forget(); }

/// Asks about unsaved changes. Ends the play mode first, as the question appears in the editor.
Task<bool> LevelEditor::MayLeave() {
    if (!HaveEqualContent(*_board, _saved)) _play.Cancel();
    return ConfirmDiscard("Leave without saving the frame?");
}

/// Handles keyboard shortcuts, except while the designer types text.
void LevelEditor::Tick() {
    using Key = Input::Key;
    const Input& input = Current<Input>();
    if (_isPlaying || input.KeyboardArea()) return;
    const bool isShifted = input.IsDown(Key::Shift);
    // Each stroke is one step, so holding Ctrl+Z keeps undoing; with Shift it redoes.
    for (const Input::Stroke& stroke : input.Strokes()) {  // these include repetitions of a held key
        if (stroke.key != Key::Z || !input.IsDown(Key::Control)) continue;
        if (isShifted)
            Redo();
        else
            Undo();
    }
    // The shortcuts below need Shift and use `WentDown`, so a held key doesn't repeat them. At
    // most one of them runs in a tick.
    if (!isShifted) return;
    if (input.WentDown(Key::N)) return Press(EditorSign::New);
    if (input.WentDown(Key::P)) return Play(false);
    if (input.WentDown(Key::S)) return Press(EditorSign::Save);
    if (input.WentDown(Key::L)) return Press(EditorSign::Load);
    if (input.WentDown(Key::Q)) return Exit();
}

// ---- Playing -------------------------------------------------------------------------------------------------------

void LevelEditor::PlayBoard(BoardConfig board, bool isBot) {
    // The board comes by value, so the game has its own copy and doesn't change the one being
    // edited.
    if (_isPlaying) return Log::Warning("[LevelEditor] game already in progress");
    if (Player) Report(Run(std::move(board), isBot), "Not played").Forget();
}

Task<> LevelEditor::Run(BoardConfig board, bool isBot) {
    _isPlaying = true;
    // A new source for each game, since one that was cancelled would end the next game too.
    _play = {};
    // Resets the flag however the game ends, also when it fails or is cancelled; otherwise no
    // other game could start.
    const Finally end([this] { _isPlaying = false; });
    const bool isWon = co_await Player(std::move(board), isBot, _play.Token());
    // This clears `_failure`, so `Report` doesn't hide the result when the work succeeds.
    ShowMessage(isWon ? "The board was won" : "The board was lost: the hand is full");
}

}  // namespace Game
