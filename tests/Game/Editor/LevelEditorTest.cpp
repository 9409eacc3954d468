#include <cstdlib>

#include "Core/Screens/States/Transitions.h"
#include "Engine/Graphics/Renderer.h"
#include "Game/Editor/EditorState.h"
#include "Game/Editor/LevelEditor.h"
#include "Game/GameFixture.h"

namespace {

class LevelEditorTest : public GameFixture {
protected:
    LevelEditorTest() {
        const char* folder = std::getenv("GALLERY");
        Context::Get().Set(std::make_shared<Display>(folder ? Display::Kind::Picture : Display::Kind::Nothing,
                                                     Vector2{1920, 1080}, ""));
        if (folder) renderer.emplace();
        Current<Display>().IsHidden = true;
        Launch().Forget();
        RunFor(2);
        Service<IGameStateManager>().Enter<LevelEditorGameState, DefaultTransition>().Forget();
        RunFor(2);
        editor = &ContainerContext::Get()->Resolve<LevelEditor>();
    }
    void Save(const std::string& name) {
        const char* folder = std::getenv("GALLERY");
        if (!folder) return;
        Display& display = Current<Display>();
        display.IsHidden = false;
        Current<Loop>().Step(0);
        display.IsHidden = true;
        display.Save(std::filesystem::path(folder) / (name + ".png"));
    }

    /// Where a cell lies on the screen, as long as there are ten by thirteen.
    static Vector2 PlaceOf(GridPoint cell) {
        return {580 + 72 * static_cast<float>(cell.x), 1080 - 980 + 72 * static_cast<float>(cell.y)};
    }
    static void Tap(GridPoint cell) {
        Current<Input>().Tap(PlaceOf(cell), Input::Mouse);
        RunFor(0.05);
    }
    static void Press(Input::Key key, std::vector<Input::Key> held = {}) {
        Input& input = Current<Input>();
        for (const Input::Key one : held) input.PressKey(one);
        input.PressKey(key);
        RunFor(0.05);
        input.ReleaseKey(key);
        for (const Input::Key one : held) input.ReleaseKey(one);
        RunFor(0.05);
    }
    const BoardConfig& Frame() const { return *editor->Model(); }

    std::optional<Renderer> renderer;
    LevelEditor* editor = nullptr;
};

using Key = Input::Key;

TEST_F(LevelEditorTest, PenDrawsEveryCellOnItsWay) {
    EXPECT_FALSE(editor->UndoAvailable());
    Input& input = Current<Input>();
    input.Press(PlaceOf({2, 3}), Input::Mouse);
    RunFor(0.05);
    input.Move(PlaceOf({5, 3}), Input::Mouse);
    RunFor(0.05);
    input.Lift(PlaceOf({5, 3}), Input::Mouse);
    RunFor(0.05);
    EXPECT_EQ(Frame().Blocks.size(), 4U);
    Press(Key::Z, {Key::Control});
    EXPECT_EQ(Frame().Blocks.size(), 3U);
    Press(Key::Z, {Key::Control, Key::Shift});
    EXPECT_EQ(Frame().Blocks.size(), 4U);

    input.Move(PlaceOf({3, 3}), Input::Mouse);
    Press(Key::RightButton);
    EXPECT_EQ(Frame().GetBlockType({3, 3}), BlockType::None);
    Save("editor-blocks");
}

TEST_F(LevelEditorTest, EverythingStandsOnTheBoard) {
    editor->Brush.Mechanic = MechanicType::Box;
    const std::vector<MechanicType> types{MechanicType::TunnelDown, MechanicType::Box,    MechanicType::Lock,
                                          MechanicType::Key,        MechanicType::Rubber, MechanicType::Ice,
                                          MechanicType::ScoopLeft};
    Tap({2, 2});
    Tap({5, 2});
    Tap({6, 2});
    editor->Press(EditorSign::Mechanics);
    for (size_t i = 0; i < types.size(); ++i) {
        editor->Brush.Mechanic = types[i];
        Tap({static_cast<int>(i) % 5 + 1 + (i == 6 ? 2 : 0), 2 + static_cast<int>(i) / 5});
    }
    EXPECT_EQ(Frame().Mechanics.size(), 9U);
    editor->Press(EditorSign::Decors);
    editor->Brush.Decor = DecorType::Decor07;
    Tap({3, 8});
    Save("editor-decors");
    editor->Press(EditorSign::Select);
    Tap({1, 2});
    ASSERT_TRUE(editor->SelectedMechanic());
    Save("editor-select");
    Press(Key::N, {Key::Shift});
    RunFor(0.3);
    Save("editor-question");
    EXPECT_EQ(editor->Question(), "Create a new frame?");
    TapButton("Yes");
    RunFor(0.1);
    EXPECT_TRUE(Frame().Mechanics.empty());
}

}  // namespace
