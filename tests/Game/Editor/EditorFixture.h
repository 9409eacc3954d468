#pragma once

#include "Core/Screens/States/Transitions.h"
#include "Core/Services/Testers/CheatViews.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextInput.h"
#include "Game/Editor/BoardPanels.h"
#include "Game/Editor/EditorState.h"
#include "Game/Editor/FakeLevelServer.h"
#include "Game/Editor/LevelEditor.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"

/// Base class of tests of the level editor on a large screen, with mouse and keyboard. Saves pictures if GALLERY names
/// a folder.
class EditorFixture : public GameFixture {
protected:
    EditorFixture() {
        Launch().Forget();
        RunFor(2);
        server.emplace(Service<ServerConfig>());
        server->groups["main"];
    }

    void Open() {
        Service<IGameStateManager>().Enter<LevelEditorGameState, DefaultTransition>().Forget();
        RunFor(2);
        editor = &ContainerContext::Get()->Resolve<LevelEditor>();
    }

    /// Finds an object by its path below "Desk", the root of the editor, e.g. "Right/LevelPage/Columns/Plus".
    static SceneObject& Find(const std::string& path) {
        for (const auto& root : Current<Scene>().Roots()) {
            if (SceneObject* found = root->Find("Desk/" + path)) return *found;
        }
        throw std::invalid_argument("The editor has no object Desk/" + path);
    }
    static void Click(const std::string& path) {
        TapAt(Find(path));
        RunFor(0.1);
    }
    /// Returns the position of a cell on the screen, for boards of 10 x 13 cells.
    static Vector2 PositionOf(GridPoint cell) {
        return {580 + 72 * static_cast<float>(cell.x), 1080 - 980 + 72 * static_cast<float>(cell.y)};
    }
    static void Tap(GridPoint cell) {
        Current<Input>().Tap(PositionOf(cell), Input::Mouse);
        RunFor(0.05);
    }
    static void Erase(GridPoint cell) {
        Current<Input>().Move(PositionOf(cell), Input::Mouse);
        Press(Input::Key::RightButton);
    }

    /// Chooses a mechanic from the palette, which must be open. `None` is the eraser.
    static void Take(MechanicType type) {
        const auto picture = Current<Assets>().Load<const Sprite>(PaletteSprite(type));
        for (const auto& pick : Find("Left/MechanicsPage/Palette").Children()) {
            const SceneObject* shown = pick->Find("Picture");
            if (!shown || shown->Get<Image>()->sprite != picture) continue;
            TapAt(*pick);
            return RunFor(0.1);
        }
        FAIL() << "The palette has no " << PaletteSprite(type);
    }
    void SaveAs(const std::string& name) {
        if (!editor->IsInUse(EditorSign::Save)) Click("Right/Save");
        Write("Right/SavePage/Level", name);
        Click("Right/SavePage/Save");
    }
    void Load(const std::string& name) {
        if (!editor->IsInUse(EditorSign::Load)) Click("Right/Load");
        Click("Right/LoadPage/Levels/View/Rows/" + name);
        Click("Right/LoadPage/Load");
    }
    /// Opens the testers' panel and presses a button there.
    static void UseCheat(const std::string& name) {
        Press(Input::Key::Tab);
        RunFor(1);
        for (const auto* button :
             Service<IUIManager>().GetCanvas(UILayer::Overlay)->GetAllInChildren<CheatButtonView>()) {
            const SceneObject& object = button->Owner();
            if (object.GetInChildren<Label>()->Text != name) continue;
            object.GetInParents<ScrollView>()->Show(object);
            RunFor(0.1);
            TapAt(object);
            return RunFor(0.5);
        }
        FAIL() << "The testers' panel has no button " << name;
    }
    static std::string Message() {
        const SceneObject& message = Find("Front/Message");
        return message.IsActive() ? message.Find("Text")->Get<Label>()->Text : "";
    }

    static void Press(Input::Key key) {
        Current<Input>().PressKey(key);
        Current<Input>().ReleaseKey(key);
        RunFor(0.1);
    }

    /// Replaces the text of a field.
    static void Write(const std::string& path, const std::string& text) {
        Click(path);
        Find(path).Get<TextInput>()->Set("");
        Current<Input>().Type(text);
        RunFor(0.1);
    }

    Gallery gallery{{1920, 1080}};
    std::optional<FakeLevelServer> server;
    LevelEditor* editor = nullptr;
    const LogLines log;
};
