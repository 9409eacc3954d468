#pragma once

#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/EditorControls.h"

namespace Game {

/// Does one thing at a time where levels are kept, and tells the designer when it fails. Then he can write on at once.
class StoragePanel : public Component {
    DESCRIBED(StoragePanel)
protected:
    void Do(const std::function<Task<>()>& request, const std::string& failure, Link<TextInput> line = {});
    bool IsWaiting() const { return !_request.HasEnded(); }

    LevelEditor* Editor = nullptr;
    FrameStorage* Storage = nullptr;
    ILevelsLoader* Loader = nullptr;
    std::vector<Handle> Listening;

private:
    Task<> Run(Task<> request, std::string failure, Link<TextInput> line);
    Task<> _request = Done();
};

/// One of the groups in which levels are kept, and a slip to name a new one.
class GroupPanel final : public StoragePanel {
    DESCRIBED(GroupPanel)
public:
    Signal<> OnChanged;  ///< another group is chosen, or there are other levels

    std::string GroupID() const;
    bool IsStandIn() const { return GroupID() != _wanted; }  ///< for one that isn't there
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
    Link<SceneObject> _slip;
    Link<TextInput> _inputField;
    Link<Button> _createButton;
    std::string _wanted;  // it may come with the next list of the server
};

/// Opens a level that is kept, or deletes it.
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

/// Keeps the level that is drawn, under a name.
class SaveLevelPanel final : public StoragePanel {
    DESCRIBED(SaveLevelPanel)
public:
    void OnCreated() override;
    void OnEnabled() override { _frame = nullptr; }
    void OnUpdate() override;

private:
    void ShowFrame();
    void OnSave();
    Task<> Save(std::string levelId);

    Link<GroupPanel> _groups;
    Link<TextInput> _inputField;
    Link<Button> _saveButton;
    Frame _frame;
};

}  // namespace Game
