/*
 * Lets the designer choose or create groups, and load, delete and save levels. The buttons and
 * text fields start coroutines through StoragePanel::Do, which runs one at a time for each panel
 * and hands it to the editor for reporting. The load and save panels each use a GroupPanel, read
 * the group from GroupID, and listen to its OnChanged. As the designer can go on working during a
 * request, the coroutines check after their waits whether the panel, the group or the board is
 * still the one they began with.
 */
#include "Game/Editor/StoragePanels.h"

#include "Core/Basics/SceneExtensions.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Graphics/Layout.h"
#include "Engine/Input/Input.h"
#include "Game/Editor/LevelsProvider.h"

namespace Game {

DESCRIBE(StoragePanel) {
    is.A<Component>();
    is.Injected<&StoragePanel::Editor, &StoragePanel::Storage, &StoragePanel::Loader>();
}
DESCRIBE(GroupPanel) {
    is.A<StoragePanel>();
    is.Stored<&GroupPanel::_groups>("Groups");
    is.Stored<&GroupPanel::_newButton>("New");
    is.Stored<&GroupPanel::_slip>("Slip");
    is.Stored<&GroupPanel::_inputField>("Name");
    is.Stored<&GroupPanel::_createButton>("Create");
    is.On<&GroupPanel::OnMetadata>(LevelMetadataEvent::UPDATED);
}
DESCRIBE(LoadLevelPanel) {
    is.A<StoragePanel>();
    is.Injected<&LoadLevelPanel::_saver>();
    is.Stored<&LoadLevelPanel::_groups>("Groups");
    is.Stored<&LoadLevelPanel::_refreshButton>("Refresh");
    is.Stored<&LoadLevelPanel::_levelFilter>("Filter");
    is.Stored<&LoadLevelPanel::_levels>("Levels");
    is.Stored<&LoadLevelPanel::_loadButton>("Load");
    is.Stored<&LoadLevelPanel::_removeButton>("Delete");
}
DESCRIBE(SaveLevelPanel) {
    is.A<StoragePanel>();
    is.Stored<&SaveLevelPanel::_groups>("Groups");
    is.Stored<&SaveLevelPanel::_inputField>("Name");
    is.Stored<&SaveLevelPanel::_saveButton>("Save");
}

// Takes a function instead of a task, so that nothing is started while another request is running.
// A second click is simply dropped.
void StoragePanel::Do(const std::function<Task<>()>& request, const std::string& failure, Link<TextInput> field) {
    if (!IsWaiting()) _request = Run(request(), failure, std::move(field));
}

/// Runs a request, and then returns the focus to the text field, unless the field was hidden after a success.
Task<> StoragePanel::Run(Task<> request, std::string failure, Link<TextInput> field) {
    co_await Editor->Report(std::move(request), std::move(failure));
    co_await NextFrame();  // enter, which starts the request, ends editing in the same frame
    // The focus is left alone if something else has taken the keyboard meanwhile.
    if (field && !Current<Input>().KeyboardArea()) field->BeginEdit();
}

// ---- Groups --------------------------------------------------------------------------------------------------------

void GroupPanel::OnCreated() {
    // A choice by hand replaces the wanted group, so IsFallback is false afterwards.
    Listening.push_back(_groups->OnChanged.Listen([this](int) {
        _chosen = GroupID();
        ShowGroup();
        OnChanged();
    }));
    Listening.push_back(_newButton->OnClick.Listen([this] { OpenSlip(); }));
    Listening.push_back(_createButton->OnClick.Listen([this] { OnCreate(); }));
    Listening.push_back(_inputField->OnSubmit.Listen([this](const std::string&) { OnCreate(); }));
}

std::string GroupPanel::GroupID() const {
    return _groups->Options.empty() ? "" : _groups->Options[static_cast<size_t>(_groups->Value())];
}

/// Selects a group, or the first one if it does not exist.
void GroupPanel::Choose(const std::string& groupId) {
    // The wanted group is kept even if it is not listed. Choosing "b" from "a" and "c" selects "a"
    // and makes IsFallback true; when OnMetadata calls this again with "b" in the list, "b" is
    // selected.
    _chosen = groupId;
    const std::vector<std::string> ids = Loader->GroupsIds();
    const auto group = std::ranges::find(ids, groupId);
    _groups->Close();
    _groups->SetOptions(ids, group == ids.end() ? 0 : static_cast<int>(group - ids.begin()));
    ShowGroup();
}

// Raises OnChanged even if the same group stays selected, as its levels may be different now. A
// hidden panel is skipped, because the panels that use it call Choose when they are shown with an
// open board.
void GroupPanel::OnMetadata() {
    if (!IsActive()) return;
    Choose(_chosen);
    OnChanged();
}

void GroupPanel::OpenSlip() {
    _slip->SetActive(!_slip->IsActive());
    if (!_slip->IsActive()) return;
    _inputField->SetSilently("");
    _inputField->BeginEdit();
}

void GroupPanel::OnUpdate() {
    _createButton->IsInteractable = !IsWaiting() && !IsBlank(_inputField->Value());
    Input& input = Current<Input>();
    // The button is left out, as a press on it would close the slip and the click would then open
    // it again.
    if (input.WasPressedOutside(*_slip) && input.WasPressedOutside(_newButton->Owner())) _slip->SetActive(false);
}

void GroupPanel::OnCreate() {
    Do([this] { return Create(_inputField->Value()); }, "No new group", _inputField);
}

Task<> GroupPanel::Create(std::string groupId) {
    // The enter key gets here even while the button is disabled.
    if (IsBlank(groupId)) co_return;
    co_await Storage->CreateGroup(groupId);
    _slip->SetActive(false);
    Choose(groupId);
    OnChanged();
}

// ---- Loading -------------------------------------------------------------------------------------------------------

void LoadLevelPanel::OnCreated() {
    Listening.push_back(_groups->OnChanged.Listen([this] { LoadLevels(); }));
    Listening.push_back(_levelFilter->OnChanged.Listen([this](const std::string&) { LoadLevels(); }));
    Listening.push_back(_refreshButton->OnClick.Listen([this] { Editor->RefreshMetadata().Forget(); }));
    // Do calls the inner function at once, so the group and level are those selected at the moment
    // of the click.
    Listening.push_back(_loadButton->OnClick.Listen(
        [this] { Do([this] { return Load(_groups->GroupID(), SelectedLevel()); }, "Not loaded"); }));
    Listening.push_back(_removeButton->OnClick.Listen(
        [this] { Do([this] { return Delete(_groups->GroupID(), SelectedLevel()); }, "Not deleted"); }));
}

/// Selects the group of the open level. Clears the filter if the group has changed, or if it would hide that level,
/// which may just have been saved.
void LoadLevelPanel::OnEnabled() {
    if (!Editor->Model()) return;
    // Both values are read before Choose, which may select another group.
    const std::string before = _groups->GroupID(), filter = _levelFilter->Value();
    _groups->Choose(Editor->Model()->GroupID.value_or(""));
    // A board without a name is compared as the filter itself, which contains itself, so it does
    // not clear the filter. With the filter "boss", an open level "intro" does.
    const bool hidesLevel = Editor->Model()->LevelID.value_or(filter).find(filter) == std::string::npos;
    if (hidesLevel || _groups->GroupID() != before) _levelFilter->SetSilently("");
    LoadLevels();
}

/// Lists the levels of the group that match the filter. Long names reduce the number of columns.
void LoadLevelPanel::LoadLevels() {
    constexpr float Margins = 12;
    constexpr int MaxColumns = 3;
    DestroyChildren(_levels->Owner());
    float longest = 1;
    for (const std::string& id : Loader->GetLevelsIds(_groups->GroupID())) {
        if (id.find(_levelFilter->Value()) == std::string::npos) continue;
        SceneObject& row = Instantiate("editor/row", &_levels->Owner());
        // SelectedLevel reads the level back from this name.
        row.Name = id;
        row.Get<Toggle>()->Group = _levels;
        for (Label* label : row.GetAllInChildren<Label>(IncludeInactive)) {
            label->Text = id;
            longest = std::max(longest, label->PreferredSize().x + Margins);
        }
    }
    auto& grid = *_levels->Owner().Get<GridLayout>();
    // One spacing is added because the last column has none after it; each column then takes its
    // width plus one spacing.
    const float room = grid.GetTransform().Size().x - grid.Padding[0] - grid.Padding[2] + grid.Spacing.x;
    // With a room of 610, a spacing of 10 and a longest name of 290, 610 / 300 gives 2 columns of
    // 295 each. A name wider than the room would give 0, so the lower limit also protects the
    // division below.
    grid.Columns = std::clamp(static_cast<int>(room / (longest + grid.Spacing.x)), 1, MaxColumns);
    grid.CellSize.x = room / static_cast<float>(grid.Columns) - grid.Spacing.x;
}

std::string LoadLevelPanel::SelectedLevel() const { return _levels->Chosen() ? _levels->Chosen()->Owner().Name : ""; }

/// Updates the buttons. Built-in levels cannot be deleted.
void LoadLevelPanel::OnUpdate() {
    _loadButton->IsInteractable = _levels->Chosen() && !IsWaiting();
    _removeButton->IsInteractable = _loadButton->IsInteractable && _saver->ContainsGroup(_groups->GroupID());
}

/// Loads a level. Asks about unsaved changes only after the server has responded, as the designer may draw until then.
Task<> LoadLevelPanel::Load(std::string groupId, std::string levelId) {
    const SharedBoard board = co_await Loader->LoadLevel(std::move(groupId), std::move(levelId));
    if (!co_await Editor->ConfirmDiscard("Load another frame without saving this one?")) co_return;
    Editor->SetModel(board);
    // The panel may have been closed during the waits, and then the sign is not pressed.
    if (IsActive()) Editor->Press(EditorSign::Load);
}

Task<> LoadLevelPanel::Delete(std::string groupId, std::string levelId) {
    if (co_await Editor->Ask("DELETE frame " + levelId + "?"))
        co_await Storage->Delete(std::move(groupId), std::move(levelId));
}

// ---- Saving --------------------------------------------------------------------------------------------------------

void SaveLevelPanel::OnCreated() {
    Listening.push_back(_saveButton->OnClick.Listen([this] { OnSave(); }));
    Listening.push_back(_inputField->OnSubmit.Listen([this](const std::string&) { OnSave(); }));
    Listening.push_back(_groups->OnChanged.Listen([this] {
        if (IsBlank(_inputField->Value())) _inputField->BeginEdit();  // the name is still missing
    }));
}

/// Shows the group and name of the open board. Copies of built-in levels go to the default group.
void SaveLevelPanel::ShowBoard() {
    // Remembering the board keeps OnUpdate from calling this again and overwriting what the
    // designer types.
    _board = Editor->Model();
    const std::string groupId = _board->GroupID.value_or("");
    _groups->Choose(groupId == AssetsLevelLoader::GROUP_ID ? LevelEditor::DefaultGroup : groupId);
    _inputField->SetSilently(_board->LevelID.value_or(""));
    _inputField->BeginEdit();
}

void SaveLevelPanel::OnUpdate() {
    // Compares pointers. They differ after another board was opened, and after OnEnabled has reset
    // _board.
    if (_board != Editor->Model()) ShowBoard();
    _saveButton->IsInteractable = !IsWaiting() && !IsBlank(_inputField->Value());
}

void SaveLevelPanel::OnSave() {
    Do([this] { return Save(_inputField->Value()); }, "Not saved", _inputField);
}

Task<> SaveLevelPanel::Save(std::string levelId) {
    if (IsBlank(levelId)) co_return Editor->ShowMessage("Enter a name for the level");
    const std::string shown = _groups->GroupID();
    co_await Storage->Refresh();  // the list of groups may be outdated
    const std::string groupId = _groups->GroupID();
    // If the group on screen has vanished, the list falls back to its first entry, and the level
    // must not go there unnoticed. If "b" was shown and "a" is now, this throws; if "a" was
    // already shown as the fallback, the designer has seen it, and saving goes on.
    if (groupId != shown && _groups->IsFallback()) throw std::runtime_error("choose one of the groups first");
    // The question may come after the panel is gone. It then counts as declined.
    const auto ask = [self = Link(this)](std::string question) {
        return self ? self->Editor->Ask(std::move(question)) : Done(false);
    };
    // Done before the copy is made, so that the stored level has no outdated win rates either.
    Editor->ClearOutdatedWinrates(_board);
    // Kept locally, as OnUpdate may set _board to another board during the save.
    const SharedBoard board = _board;
    const SharedBoard saved = std::make_shared<BoardConfig>(*board);  // a copy, as the board may be edited meanwhile
    if (!co_await Storage->Save(saved, groupId, std::move(levelId), ask, "1", Editor->Saved())) co_return;
    // The copy tells the editor what was stored, since the board itself may have been edited by
    // now.
    Editor->OnSaved(board, *saved);
    Editor->ShowMessage("");  // hides the question for the name
    if (IsActive()) Editor->Press(EditorSign::Save);
}

}  // namespace Game
