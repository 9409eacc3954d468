/*
 * Drives the level editor as a user would, with mouse, keyboard and buttons, on a fake server. The
 * fixture opens the editor before each test, so the tests begin with an empty board on the page
 * that draws blocks. Input takes effect when time advances, so the RunFor calls between events
 * decide which of them fall into the same frame. Results are read from the board, the open
 * question, the message or the server's levels.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Engine/Application.h"
#include "Game/Editor/EditorFixture.h"
#include "TestersPage.h"

namespace {

class LevelEditorTest : public EditorFixture {
protected:
    LevelEditorTest() { Open(); }

    // Compares the question before the click, since answering closes it. The button is given by
    // its object name, "Yes" or "No".
    void AnswerTo(const std::string& question, const char* button) {
        EXPECT_EQ(editor->Question(), question);
        Click(std::string("Front/Slip/") + button);
    }
    // Hides the Press of the base class to allow modifiers. They go down before the key and up
    // after it, and time runs while all are down, so that the editor sees the combination.
    static void Press(Input::Key key, const std::vector<Input::Key>& held = {}) {
        Input& input = Current<Input>();
        for (const Input::Key heldKey : held) input.PressKey(heldKey);
        input.PressKey(key);
        RunFor(0.05);
        input.ReleaseKey(key);
        for (const Input::Key heldKey : held) input.ReleaseKey(heldKey);
        RunFor(0.05);
    }
    // Loading puts another board in place, so call this anew instead of keeping the reference.
    const BoardConfig& Board() const { return *editor->Model(); }
};

using Key = Input::Key;

TEST_F(LevelEditorTest, DraggingDrawsEveryCellOnTheWay) {
    EXPECT_FALSE(editor->UndoAvailable());
    Input& input = Current<Input>();
    input.Press(PositionOf({2, 3}), Input::Mouse);
    RunFor(0.05);
    // The pointer jumps from column 2 to column 5 in one move, so columns 3 and 4 must be filled
    // in between to reach four blocks.
    input.Move(PositionOf({5, 3}), Input::Mouse);
    RunFor(0.05);
    input.Lift(PositionOf({5, 3}), Input::Mouse);
    RunFor(0.05);
    EXPECT_EQ(Board().Blocks.size(), 4U);
    // One undo takes back a single cell and not the whole drag.
    Press(Key::Z, {Key::Control});
    EXPECT_EQ(Board().Blocks.size(), 3U);
    Press(Key::Z, {Key::Control, Key::Shift});
    EXPECT_EQ(Board().Blocks.size(), 4U);

    input.PressKey(Key::Control);
    // The key goes down three times without a release, as when a held key repeats. All three fall
    // into one frame and must still count, which leaves 4 - 3 = 1 block.
    for (int repeats = 0; repeats < 3; ++repeats) input.PressKey(Key::Z);
    RunFor(0.05);
    for (const Key key : {Key::Z, Key::Control}) input.ReleaseKey(key);
    EXPECT_EQ(Board().Blocks.size(), 1U) << "Each repetition of the held key should undo one step";
    // Brings back the block at {3, 3}, which is erased next.
    for (int step = 0; step < 3; ++step) editor->Redo();

    input.Move(PositionOf({3, 3}), Input::Mouse);
    Press(Key::RightButton);
    EXPECT_EQ(Board().GetBlockType({3, 3}), BlockType::None);
}

TEST_F(LevelEditorTest, AllKindsOfObjectsCanBePlaced) {
    // The page for blocks is still open, so the next three taps must draw blocks in spite of this
    // brush. A box at {6, 2} would raise the count below to 10.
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
        // The first five types go to x = 1 to 5 in row 2 and the sixth to {1, 3}. The scoop has i
        // = 6, which gives x = 1 + 1 + 2 = 4 in row 3. It takes three cells, so the total is 6 + 3
        // = 9.
        Tap({static_cast<int>(i) % 5 + 1 + (i == 6 ? 2 : 0), 2 + static_cast<int>(i) / 5});
    }
    EXPECT_EQ(Board().Mechanics.size(), 9U);
    editor->Press(EditorSign::Decors);
    editor->Brush.Decor = DecorType::Decor07;
    Tap({3, 8});
    editor->Press(EditorSign::Select);
    Tap({1, 2});
    ASSERT_TRUE(editor->SelectedMechanic());
    Press(Key::N, {Key::Shift});
    RunFor(0.3);
    EXPECT_EQ(editor->Question(), "Create a new frame?");
    TapButton("Yes");
    RunFor(0.1);
    EXPECT_TRUE(Board().Mechanics.empty());
}

TEST_F(LevelEditorTest, TypedNumberAppliesToThePreviouslySelectedObject) {
    Click("Left/Mechanics");
    Take(MechanicType::TunnelDown);
    for (const int x : {3, 6, 8}) Tap({x, 5});
    Click("Left/Select");
    Tap({3, 5});
    Write("Left/SelectPage/Tunnel/Value/Value", "12");
    // No Enter was pressed, so selecting another tunnel has to apply the 12 to the tunnel at {3,
    // 5} first.
    Tap({6, 5});
    Write("Left/SelectPage/Tunnel/Value/Value", "15");
    // An empty cell: the 15 must reach the tunnel at {6, 5} although no other object is selected.
    Tap({5, 8});
    Tap({3, 5});
    // The field now has the focus and shows the value of the tunnel at {3, 5}, but nothing is
    // typed. Moving on to {8, 5} must not carry the 12 over, so that tunnel keeps its 9.
    Click("Left/SelectPage/Tunnel/Value/Value");
    Tap({8, 5});
    std::vector<int> sizes;
    for (const MechanicConfig& tunnel : Board().Mechanics) sizes.push_back(tunnel.Size);
    EXPECT_EQ(sizes, (std::vector{12, 15, 9}));
}

TEST_F(LevelEditorTest, EveryObstacleCanBeErasedAndTheLevelSaved) {
    constexpr GridPoint Cell{5, 6};
    Click("Left/Mechanics");
    // The first pass erases with the right button while the mechanic is still in the brush, the
    // second with the eraser from the palette.
    for (const bool isRightClick : {true, false}) {
        for (const MechanicType type : AllMechanics()) {
            Take(type);
            Tap(Cell);
            EXPECT_FALSE(Board().Mechanics.empty()) << KindOf(type);
            if (isRightClick) {
                Erase(Cell);
            } else {
                Take(MechanicType::None);
                Tap(Cell);
            }
            EXPECT_TRUE(Board().Mechanics.empty()) << KindOf(type);
        }
    }
    SaveAs("l1");
    EXPECT_TRUE(server->groups["main"].contains("l1")) << Message();
}

TEST_F(LevelEditorTest, AsksBeforeDiscardingUnsavedChanges) {
    // The level is put on the server behind the editor's back, so the list must be refreshed
    // before Load can find its row.
    server->groups["main"]["old"] = Json::Parse(BoardConfig(3, 3).ToText());
    editor->RefreshMetadata().Forget();
    const auto leave = [] { LevelEditorTest::Press(Key::Q, {Key::Shift}); };
    const auto resetProfile = [] {
        const CheatItems page = TestersPage("GNRL");
        const auto isProfile = [](const auto& item) { return item->Title == "Profile"; };
        // Runs the last cheat of the "Profile" group directly, without opening the testers' panel.
        dynamic_cast<CheatItem::Group&>(**std::ranges::find_if(page, isProfile)).Cheats.back()->Execute({});
    };
    // A single block makes the board unsaved. It also shows after each "No" that the board is
    // still the same.
    Tap({5, 6});
    for (const auto& [leaveOrReplace, question] : std::vector<std::pair<std::function<void()>, const char*>>{
             {leave, "Leave without saving the frame?"},
             {[] { Click("Right/Exit"); }, "Leave without saving the frame?"},
             {[this] { Load("old"); }, "Load another frame without saving this one?"},
             {[] { UseCheat("Open Editor"); }, "Leave without saving the frame?"},
             {resetProfile, "Leave without saving the frame?"},
             {[] { Current<Application>().Close().Forget(); }, "Leave without saving the frame?"},
             {[] { Click("Right/New"); }, "Create a new frame?"}}) {
        leaveOrReplace();
        gallery.Save("editor-unsaved");
        AnswerTo(question, "No");
        // Leaves time for a departure that ignored the answer to happen before the board is
        // checked.
        RunFor(1);
        ASSERT_EQ(Board().Blocks.size(), 1U) << question;
    }
    EXPECT_FALSE(Current<Application>().IsQuitting());
    // Once the board is saved, the same ways to load and leave must not ask.
    SaveAs("mine");
    Load("old");
    EXPECT_EQ(editor->Question(), "");
    EXPECT_EQ(Board().LevelID, "old");
    leave();
    EXPECT_EQ(editor->Question(), "");
    RunFor(2);
    // The editor is gone with its state, so the pointer `editor` must not be used from here on.
    EXPECT_FALSE(ContainerContext::Get()->TryResolve<LevelEditor>());
}

TEST_F(LevelEditorTest, ClosingTheWindowTwiceQuits) {
    Tap({5, 6});
    // The first attempt only opens the question. The second quits although the question has not
    // been answered.
    for (const bool isSecond : {false, true}) {
        Current<Application>().Close().Forget();
        EXPECT_EQ(Current<Application>().IsQuitting(), isSecond);
    }
}

TEST_F(LevelEditorTest, DoesNotAskAgainOnceLeavingIsConfirmed) {
    Tap({5, 6});
    Click("Right/Exit");
    Click("Front/Slip/Yes");
    // Comes while the editor is still being left, so the board is unsaved but the decision is
    // already made.
    Current<Application>().Close().Forget();
    EXPECT_TRUE(Current<Application>().IsQuitting());
}

/// No object of the game may be left afterwards, which is checked at the end of every test.
TEST_F(LevelEditorTest, GameCanEndWhileAQuestionIsOpen) {
    server->groups["main"]["old"] = Json::Parse(BoardConfig(3, 3).ToText());
    editor->RefreshMetadata().Forget();
    Tap({5, 6});
    Load("old");
    EXPECT_EQ(editor->Question(), "Load another frame without saving this one?");
}

TEST_F(LevelEditorTest, TypingReplacesTheOldNumber) {
    Click("Right/LevelPage/Columns/Value");
    // Two separate inputs: the first must replace the 10 of the field and the second must add to
    // it, which gives 12 and not 2.
    Current<Input>().Type("1");
    Current<Input>().Type("2");
    RunFor(0.1);
    Press(Key::Enter);
    EXPECT_EQ(Board().LayoutSize.x, 12);
    Click("Right/LevelPage/Columns/Value");
    // End drops the selection, so Backspace removes just the last digit: "12" becomes "1", and the
    // 1 typed next makes it "11".
    for (const Key key : {Key::End, Key::Backspace}) Press(key);
    Current<Input>().Type("1");
    RunFor(0.1);
    Press(Key::Enter);
    EXPECT_EQ(Board().LayoutSize.x, 11)
        << "After the End key, typing should edit the old number instead of replacing it";
}

TEST_F(LevelEditorTest, LevelsThatCantBeLoadedLeaveTheBoardUnchanged) {
    BoardConfig strange(10, 13);
    strange.LevelBlocks.push_back(static_cast<BlockType>(15));
    server->groups["main"]["colour"] = Json::Parse(strange.ToText());
    // Takes the odd block out again, so that this level is refused for its decor alone.
    strange.LevelBlocks.pop_back();
    strange.Decors = {{.Type = static_cast<DecorType>(44)}};
    server->groups["main"]["decor"] = Json::Parse(strange.ToText());
    server->groups["main"]["nothing"] = JsonTree::object();
    strange = BoardConfig(10, 13);
    // Only the size is changed, after construction, so the test itself doesn't build a huge board.
    // The editor must refuse it before doing work for each cell.
    strange.LayoutSize = {1'000'000, 1'000'000};
    server->groups["main"]["huge"] = Json::Parse(strange.ToText());
    editor->RefreshMetadata().Forget();
    RunFor(0.1);
    for (const char* level : {"colour", "decor", "nothing", "huge"}) {
        Load(level);
        EXPECT_THAT(Message(), testing::StartsWith("Not loaded: ")) << level;
        Click("Left/Blocks");
        Click("Left/Blocks");
        // The board on the desk never had an ID, so a value here would mean that a refused level
        // had replaced it.
        EXPECT_FALSE(Board().LevelID);
    }
    Tap({5, 6});
    EXPECT_EQ(Board().Blocks.size(), 1U);
}

TEST_F(LevelEditorTest, HandlesQuickDragsAndUndoDuringADrag) {
    Input& input = Current<Input>();
    // Press, move and lift arrive without any time between them, yet columns 2 to 4 must all be
    // drawn.
    input.Press(PositionOf({2, 3}), Input::Mouse);
    input.Move(PositionOf({4, 3}), Input::Mouse);
    input.Lift(PositionOf({4, 3}), Input::Mouse);
    RunFor(0.05);
    EXPECT_EQ(Board().Blocks.size(), 3U);

    editor->Press(EditorSign::Decors);
    Tap({5, 8});
    // Pressing on the decor just placed starts to drag it.
    input.Press(PositionOf({5, 8}), Input::Mouse);
    RunFor(0.05);
    Press(Key::Z, {Key::Control});  // while the decor is being dragged
    // The dragged decor no longer exists, so this move must neither bring it back nor touch
    // another object. The three blocks show that the undo took back one step.
    input.Move(PositionOf({7, 8}), Input::Mouse);
    RunFor(0.05);
    input.Lift(PositionOf({7, 8}), Input::Mouse);
    RunFor(0.05);
    EXPECT_TRUE(Board().Decors.empty());
    EXPECT_EQ(Board().Blocks.size(), 3U);
}

TEST_F(LevelEditorTest, UndoDoesNotSelectAnotherDecor) {
    editor->Press(EditorSign::Decors);
    for (const int x : {2, 4, 6}) Tap({x, 8});
    Erase({2, 8});
    // After the erasure the decors at x = 4 and 6 have the indices 0 and 1, so this selects index
    // 1. Undo puts the first decor back, and index 1 then means the one at x = 4, whose scale must
    // stay 1.
    Tap({6, 8});
    editor->Undo();
    editor->UpdateDecorScale(2);
    EXPECT_EQ(Board().Decors.at(1).Scale, 1);
}

TEST_F(LevelEditorTest, HintsStayInTheWindow) {
    for (const char* sign : {"New", "Exit"}) {
        const SceneObject& object = Find(std::string("Right/") + sign);
        const Vector2 middle = object.GetTransform().ToWorld(object.GetTransform().LocalRect().Center());
        // The pointer needs a position on the screen, so the middle of the button goes from its
        // own space to the world and then through the camera of its layer.
        Current<Input>().Move(Camera::Of(object.Layer)->WorldToScreen(middle), Input::Mouse);
        // The hint appears only after the pointer has rested for a while.
        RunFor(0.7);
        const SceneObject* canvas = Find("Right").Parent();
        const SceneObject* hint = canvas->Find("Hint");
        ASSERT_TRUE(hint);
        // Both rectangles are in the space of the canvas, so they can be compared directly.
        const Rect window = canvas->GetTransform().LocalRect(), area = TransformBoundsTo(*hint, *canvas);
        EXPECT_TRUE(window.Contains(area.min) && area.Max().x <= window.Max().x) << sign;
        gallery.Save(std::string("editor-hint-") + sign);
    }
}

TEST_F(LevelEditorTest, BoardsCanBePlayedInTheEditor) {
    const auto desk = Link(&Find("Middle"));
    Press(Key::P, {Key::Shift});
    EXPECT_FALSE(editor->IsPlaying()) << "A board without blocks should not be playable";
    // Fills 8 x 9 = 72 cells, one tap each, up to row 11.
    for (int x = 1; x < 9; ++x) {
        for (int y = 3; y < 12; ++y) Tap({x, y});
    }
    editor->Press(EditorSign::Walls);
    // With this brush the taps in row 12 take walls away, next to the last row of blocks. After
    // that the editor has no findings about the board.
    editor->Brush.AddsWalls = false;
    for (int x = 1; x < 9; ++x) Tap({x, 12});
    EXPECT_THAT(editor->Findings(), testing::IsEmpty());
    // Kept to show later that playing doesn't change the drawn board.
    const std::string drawn = Board().ToText();
    editor->Play(true);
    Current<Application>().Close().Forget();
    EXPECT_TRUE(desk->IsActive()) << "The editor should be visible again, since it shows the question";
    Click("Front/Slip/No");
    editor->Play(true);
    EXPECT_TRUE(editor->IsPlaying());
    EXPECT_FALSE(desk->IsActive());
    RunFor(6);
    gallery.Save("editor-play");
    // Back ends the game and returns to the desk, without leaving the editor.
    Press(Key::Back);
    EXPECT_FALSE(editor->IsPlaying());
    EXPECT_TRUE(desk->IsActive());
    EXPECT_EQ(Board().ToText(), drawn);
    gallery.Save("editor-after-play");

    // A copy, so the larger hand doesn't get into the edited board.
    BoardConfig easy = Board();
    easy.HandSize = 50;
    editor->BotSettings.TurnPeriod = 0.05;
    editor->PlayBoard(easy, true);
    // Waits in steps of one second and stops when the game is over. The limit of 60 makes a game
    // that never ends fail at the message below instead of running forever.
    for (int second = 0; second < 60 && editor->IsPlaying(); ++second) RunFor(1);
    EXPECT_EQ(Message(), "The board was won");
    gallery.Save("editor-won");
}

}  // namespace
