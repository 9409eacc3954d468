#pragma once

#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/EditorControls.h"

namespace Game {

/// Base class of panels that access the stored levels. Runs one request at a time, and tells the designer if it fails.
/// The text field then gets the focus again.
class StoragePanel : public Component {
    DESCRIBED(StoragePanel)
protected:
    void Do(const std::function<Task<>()>& request, const std::string& failure, Link<TextInput> field = {});
    bool IsWaiting() const { return !_request.HasEnded(); }

    LevelEditor* Editor = nullptr;
    BoardStorage* Storage = nullptr;
    ILevelsLoader* Loader = nullptr;
    std::vector<Handle> Listening;

private:
    Task<> Run(Task<> request, std::string failure, Link<TextInput> field);
    Task<> _request = Done();
};

/// Selects a group of levels, or creates a new one.
class GroupPanel final : public StoragePanel {
    DESCRIBED(GroupPanel)
public:
    Signal<> OnChanged;  ///< raised when another group is selected, or the list of levels is refreshed

    std::string GroupID() const;
    bool IsFallback() const { return GroupID() != _chosen; }  ///< whether the chosen group does not exist
    void Choose(const std::string& groupId);

    void OnCreated() override;
    void OnUpdate() override;
    void OnDisabled() override { _slip->SetActive(false); }

private:
    void ShowGroup() { ShowName(*_groups->Caption, GroupID()); }
    void OnMetadata();
    void OpenSlip();
    void OnCreate();
    Task<> Create(std::string groupId);

    Link<Dropdown> _groups;
    Link<Button> _newButton;
    Link<SceneObject> _slip;  // asks for the name of a new group
    Link<TextInput> _inputField;
    Link<Button> _createButton;
    std::string _chosen;  // selected as soon as the server lists it
};

/// Opens or deletes stored levels.
class LoadLevelPanel final : public StoragePanel {
    DESCRIBED(LoadLevelPanel)
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;

private:
    void LoadLevels();
    std::string SelectedLevel() const;
    Task<> Load(std::string groupId, std::string levelId);
    Task<> Delete(std::string groupId, std::string levelId);

    ILevelsSaver* _saver = nullptr;
    Link<GroupPanel> _groups;
    Link<Button> _refreshButton;
    Link<TextInput> _levelFilter;
    Link<ToggleGroup> _levels;
    Link<Button> _loadButton;
    Link<Button> _removeButton;
};

/// Saves the open level under a name.
class SaveLevelPanel final : public StoragePanel {
    DESCRIBED(SaveLevelPanel)
public:
    void OnCreated() override;
    void OnEnabled() override { _board = nullptr; }
    void OnUpdate() override;

private:
    void ShowBoard();
    void OnSave();
    Task<> Save(std::string levelId);

    Link<GroupPanel> _groups;
    Link<TextInput> _inputField;
    Link<Button> _saveButton;
    SharedBoard _board;
};

}  // namespace Game
