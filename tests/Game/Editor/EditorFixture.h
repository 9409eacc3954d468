#pragma once

#include "Core/Screens/States/Transitions.h"
#include "Engine/Interface/TextInput.h"
#include "Game/Editor/EditorState.h"
#include "Game/Editor/FakeDesk.h"
#include "Game/Editor/LevelEditor.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"

/// A designer before his large screen, with one hand on the mouse and one on the keys. GALLERY shows what he sees.
class EditorFixture : public GameFixture {
protected:
    EditorFixture() {
        Launch().Forget();
        RunFor(2);
        desk.emplace(Service<ServerConfig>());
        desk->groups["main"];
    }

    void Open() {
        Service<IGameStateManager>().Enter<LevelEditorGameState, DefaultTransition>().Forget();
        RunFor(2);
        editor = &ContainerContext::Get()->Resolve<LevelEditor>();
    }

    /// By its path on the desk: "Right/LevelPage/Columns/Plus".
    static SceneObject& Find(const std::string& path) {
        for (const auto& root : Current<Scene>().Roots()) {
            if (SceneObject* found = root->Find("Desk/" + path)) return *found;
        }
        throw std::invalid_argument("There is no " + path);
    }
    static void Click(const std::string& path) {
        TapAt(Find(path));
        RunFor(0.1);
    }
    static void Press(Input::Key key) {
        Current<Input>().PressKey(key);
        Current<Input>().ReleaseKey(key);
        RunFor(0.1);
    }

    /// In place of what the field has.
    static void Write(const std::string& path, const std::string& text) {
        Click(path);
        Find(path).Get<TextInput>()->Set("");
        Current<Input>().Type(text);
        RunFor(0.1);
    }

    Gallery gallery{{1920, 1080}};
    std::optional<FakeDesk> desk;
    LevelEditor* editor = nullptr;
    const LogLines log;
};
