/*
 * Drives the editor's save and load pages by clicks, typing and key presses, and compares what
 * they show with the groups kept by a fake server. A test usually opens the editor, saves through
 * the page, and then reads the question, the message, the listed rows or the server's content. The
 * server is held back in two ways: isDown makes requests fail, while a task put into web.pause
 * keeps a request waiting until the test completes it. Groups that the editor should know from the
 * start have to be set before Open.
 */
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Editor/EditorFixture.h"
#include "Game/Editor/LevelsProvider.h"

namespace {

class StoragePanelsTest : public EditorFixture {
protected:
    // Takes the names in the order of the rows, so comparing the result also checks how the list
    // is sorted and filtered. They are the names of the scene objects, not the texts of the
    // labels.
    static std::vector<std::string> Listed() {
        std::vector<std::string> names;
        for (const auto& row : Find("Right/LoadPage/Levels/View/Rows").Children()) names.push_back(row->Name);
        return names;
    }
};

TEST_F(StoragePanelsTest, LevelsCanBeSavedLoadedAndDeleted) {
    Open();
    // Shares the board instead of copying it, so the LevelID that saving sets shows up here as
    // well. The comparison after loading has to allow for that.
    const SharedBoard first = editor->Model();
    // The names are saved out of alphabetical order, so the sorted list expected below cannot
    // simply be the order of saving.
    for (const char* name : {"level_2", "level_1", "rain"}) {
        SaveAs(name);
        EXPECT_FALSE(editor->IsInUse(EditorSign::Save)) << name;
    }
    EXPECT_EQ(Find("Middle/Name").Get<Label>()->Text, "main / rain");

    // A new frame has no tie to the stored "rain", so saving it under that name has to ask. Its
    // hand of 5 tells it apart from the stored board, which has 7.
    editor->CreateDefaultFrame();
    editor->Change([](BoardConfig& board) { board.HandSize = 5; });
    // Looks the value up again at each call; a value read once would not show the overwriting.
    const auto savedHand = [&] { return server->groups["main"]["rain"]["HandSize"]; };
    SaveAs("rain");
    gallery.Save("editor-save-over");
    EXPECT_EQ(editor->Question(), "Frame \"rain\" in \"main\" already exist. \n Overwrite?");
    Click("Front/Slip/No");
    EXPECT_TRUE(editor->IsInUse(EditorSign::Save));
    EXPECT_EQ(savedHand(), 7);
    SaveAs("rain");
    Click("Front/Slip/Yes");
    EXPECT_FALSE(editor->IsInUse(EditorSign::Save));
    EXPECT_EQ(savedHand(), 5);

    Click("Right/Load");
    EXPECT_THAT(Listed(), ElementsAre("level_1", "level_2", "rain"));
    // The filter matches inside a name: "l_2" is the end of "level_2" but does not occur in
    // "level_1" or "rain".
    Write("Right/LoadPage/Filter", "l_2");
    EXPECT_THAT(Listed(), ElementsAre("level_2"));
    // Being the sole match does not select a row. It has to be clicked before it can be loaded.
    EXPECT_FALSE(Find("Right/LoadPage/Load").Get<Button>()->IsUsable());
    Click("Right/LoadPage/Levels/View/Rows/level_2");
    gallery.Save("editor-load");
    Click("Right/LoadPage/Load");
    EXPECT_FALSE(editor->IsInUse(EditorSign::Load));
    // The board in `first` was last saved as "rain", so its LevelID is set back to the name under
    // which the loaded copy was stored.
    EXPECT_EQ(editor->Model()->ToText(), [&] {
        first->LevelID = "level_2";
        return first->ToText();
    }());

    Click("Right/Load");
    Click("Right/LoadPage/Levels/View/Rows/level_2");
    Click("Right/LoadPage/Delete");
    EXPECT_EQ(editor->Question(), "DELETE frame level_2?");
    // The level must survive until the question is answered, not just until Delete is clicked.
    EXPECT_TRUE(server->groups["main"].contains("level_2"));
    Click("Front/Slip/Yes");
    EXPECT_FALSE(server->groups["main"].contains("level_2"));
    // "level_1" and "rain" are still stored, but the filter "l_2" typed before is still in force
    // and matches neither.
    EXPECT_THAT(Listed(), ElementsAre());
    EXPECT_THAT(log.errors, ElementsAre());
}

// Saving the same frame again and again must not ask, whichever mechanic it contains: the editor
// has to recognise the stored level as its own last save. One value changed directly on the server
// must then be enough to make it ask.
TEST_F(StoragePanelsTest, AsksBeforeOverwritingTheChangesOfAnotherDesigner) {
    Open();
    const auto draw = [this](MechanicType type) {
        editor->Do([type](BoardConfig& board) { PutMechanic(board, {3, 4}, type); });
        SaveAs("rain");
        RunFor(0.3);
    };
    // A third has no exact binary or decimal form, so this position would reveal a number that
    // differs after its way to the server and back.
    editor->Do([](BoardConfig& board) { board.Decors = {{.Position = {1.0f / 3, 2, 0}}}; });  // as set with the mouse
    for (const MechanicType type : AllMechanics()) {
        draw(type);
        ASSERT_EQ(editor->Question(), "") << KindOf(type);
    }
    // A reference, so that the edit reaches the server and the checks below read what the editor
    // has stored since.
    JsonTree& kept = server->groups["main"]["rain"];
    kept["HandSize"] = 5;
    draw(MechanicType::Box);
    EXPECT_EQ(editor->Question(), "Somebody else has changed \"rain\" in \"main\". \n Overwrite?");
    Click("Front/Slip/No");
    EXPECT_EQ(kept["HandSize"], 5);
    SaveAs("rain");
    Click("Front/Slip/Yes");
    EXPECT_EQ(kept["HandSize"], 7);
}

TEST_F(StoragePanelsTest, NewGroupCanBeUsedAtOnce) {
    server->groups["main"]["rain"] = nullptr;
    Open();
    Click("Right/Save");
    Click("Right/SavePage/Groups/New");
    // Types without clicking a field first, which works only if opening the slip has given its
    // name field the focus.
    Current<Input>().Type("summer");
    RunFor(0.1);
    gallery.Save("editor-new-group");
    Click("Right/SavePage/Groups/Slip/Create");
    EXPECT_FALSE(Find("Right/SavePage/Groups/Slip").IsActive());
    gallery.Save("editor-save");
    Current<Input>().Type("beach");  // the field that is still empty has the focus
    Press(Input::Key::Enter);
    // The group was not chosen by hand: creating it must have selected it for saving, and the load
    // page must follow.
    EXPECT_TRUE(server->groups["summer"].contains("beach"));
    Click("Right/Load");
    EXPECT_THAT(Listed(), ElementsAre("beach"));

    Click("Right/LoadPage/Groups/Group");
    gallery.Save("editor-groups");
    const auto groups = Find("List/View/Rows").Children();
    // The rows are "main" and "summer", so index 1 is the new group. Tapping index 0 goes back to
    // "main", whose one level is "rain".
    EXPECT_TRUE(groups[1]->Get<Toggle>()->IsOn());
    TapAt(*groups[0]);
    RunFor(0.1);
    EXPECT_THAT(Listed(), ElementsAre("rain"));
}

TEST_F(StoragePanelsTest, SavesOnlyOnceWhileTheServerIsBusy) {
    Open();
    const TaskSource<> response;
    // Requests wait for this task until TrySet, which leaves time for a second Enter while the
    // first save is under way.
    server->web.pause = response.GetTask();
    SaveAs("l1");
    Press(Input::Key::Enter);
    EXPECT_FALSE(Find("Right/SavePage/Save").Get<Button>()->IsUsable());
    EXPECT_TRUE(editor->IsInUse(EditorSign::Save));
    // The board gets its LevelID after the server has answered, not when the request is sent.
    EXPECT_FALSE(editor->Model()->LevelID);
    response.TrySet();
    RunFor(0.1);
    EXPECT_FALSE(editor->IsInUse(EditorSign::Save));
    // A single line proves that the second Enter has sent nothing.
    EXPECT_THAT(server->log, ElementsAre("POST /level/create main l1 1"));
}

TEST_F(StoragePanelsTest, AsksBeforeDiscardingChangesMadeWhileLoading) {
    Open();
    SaveAs("l1");
    const TaskSource<> response;
    server->web.pause = response.GetTask();
    Load("l1");
    // Draws a block while the answer is held back, so the board has unsaved changes by the time
    // the level arrives. After "No", that one block must still be there.
    Tap({3, 3});
    response.TrySet();
    RunFor(0.1);
    EXPECT_EQ(editor->Question(), "Load another frame without saving this one?");
    Click("Front/Slip/No");
    EXPECT_EQ(editor->Model()->Blocks.size(), 1u);
}

TEST_F(StoragePanelsTest, OverwritesNothingOnceTheEditorIsClosed) {
    server->groups["main"]["l1"] = "of somebody else";
    Open();
    const TaskSource<> response;
    server->web.pause = response.GetTask();
    SaveAs("l1");
    editor->Exit();
    // Gives the editor time to close before the answer arrives. The late answer must neither
    // replace the level nor log an error.
    RunFor(3);
    response.TrySet();
    RunFor(0.1);
    EXPECT_EQ(server->groups["main"]["l1"], "of somebody else");
    EXPECT_THAT(log.errors, ElementsAre());
}

TEST_F(StoragePanelsTest, LongNamesFitIntoTheirFields) {
    // Naming a key is enough to create its entry, so these levels exist without content.
    for (const char* name : {"1", "two guests in the rain", "three guests in the rain"}) server->groups["main"][name];
    Open();
    Click("Right/Load");
    const SceneObject& list = Find("Right/LoadPage/Levels/View/Rows");
    for (const auto& row : list.Children()) {
        Label& name = *row->GetInChildren<Label>();
        // Names of levels must fit without being shrunk, whereas the caption of the group further
        // down may shrink as far as MinScale.
        EXPECT_EQ(name.ShownSize(), name.Size) << row->Name;
        EXPECT_LT(name.PreferredSize().x, row->GetTransform().Size().x);
    }
    gallery.Save("editor-load-long");

    const std::string group = "A group with a name that is as long as it can be";
    // Removes "main" as well, so the refreshed page has to move on to the one group that is left.
    server->groups = {{group, {}}};
    Click("Right/LoadPage/Refresh");
    Label& caption = *Find("Right/LoadPage/Groups/Group/Caption").Get<Label>();
    // Compares 20 characters at most, since the end of a long name may be cut off.
    EXPECT_THAT(group, testing::StartsWith(caption.Text.substr(0, 20)));
    EXPECT_LE(caption.PreferredSize().x * caption.MinScale, caption.GetTransform().Size().x);
    gallery.Save("editor-load-group");
}

TEST_F(StoragePanelsTest, BuiltInLevelsAreAvailableWithoutTheServer) {
    server->isDown = true;
    Open();
    EXPECT_EQ(Message(), "Only the game's own levels are available: Could not connect");
    SaveAs("l1");
    EXPECT_EQ(Message(), "Not saved: Could not connect");
    gallery.Save("editor-not-saved");
    EXPECT_TRUE(editor->IsInUse(EditorSign::Save));
    EXPECT_FALSE(editor->Model()->LevelID);

    Click("Right/Load");
    Write("Right/LoadPage/Filter", "-1");
    Click("Right/LoadPage/Levels/View/Rows/047-1");
    gallery.Save("editor-load-built-in");
    // A built-in level can be loaded but not deleted.
    EXPECT_FALSE(Find("Right/LoadPage/Delete").Get<Button>()->IsUsable());
    Click("Right/LoadPage/Load");
    EXPECT_EQ(editor->Model()->LevelID, "047-1");

    server->isDown = false;
    SaveAs("047-1");
    // The attempt to save "l1" while the server was down has left no line, so the built-in level's
    // creation in "main" is the whole log.
    EXPECT_THAT(server->log, ElementsAre("POST /level/create main 047-1 1")) << Message();
}

/// Also checks that capital letters are not taken for shortcuts.
TEST_F(StoragePanelsTest, FieldKeepsTheFocusAfterAFailure) {
    server->groups["main"]["rain"] = nullptr;
    Open();
    Click("Right/Save");
    // The text for `when` is evaluated before the wait, so a failed check reports the message that
    // was visible at the time of the call.
    const auto expectWriting = [](const char* field, const std::string& when) {
        RunFor(0.1);
        EXPECT_TRUE(Find(std::string("Right/SavePage/") + field).Get<TextInput>()->IsEditing()) << when;
    };
    Press(Input::Key::Enter);
    expectWriting("Level", Message());
    Write("Right/SavePage/Level", "rain");
    Press(Input::Key::Enter);
    Click("Front/Slip/No");
    expectWriting("Level", "after the designer has refused to overwrite the level");
    server->isDown = true;
    Press(Input::Key::Enter);
    expectWriting("Level", Message());
    Click("Right/SavePage/Save");
    expectWriting("Level", Message());
    Click("Right/SavePage/Groups/New");
    Press(Input::Key::Enter);
    expectWriting("Groups/Slip/Name", "after confirming an empty name");
    Current<Input>().Type("N");
    Press(Input::Key::Enter);
    EXPECT_EQ(Message(), "No new group: Could not connect");
    expectWriting("Groups/Slip/Name", Message());
    server->isDown = false;
    // Nothing is typed again: the name must have survived the failed attempt.
    Press(Input::Key::Enter);
    EXPECT_EQ(Message(), "") << "Creating the group should succeed";
}

TEST_F(StoragePanelsTest, FilterNeverHidesTheLevelThatWasJustSaved) {
    server->groups = {{"main", {{"rain", nullptr}, {"sun", nullptr}}}, {"summer", {{"beach", nullptr}}}};
    Open();
    const auto filter = [] {
        Click("Right/Load");
        Write("Right/LoadPage/Filter", "rain");
    };
    const auto expectListed = [](const std::vector<std::string>& names) {
        Click("Right/Load");
        EXPECT_EQ(Listed(), names);
    };
    filter();
    // "rain2" matches the filter "rain", which therefore stays and keeps "sun" hidden. "snow" does
    // not match, so saving it must lift the filter and bring back the full list.
    SaveAs("rain2");
    expectListed({"rain", "rain2"});
    SaveAs("snow");
    expectListed({"rain", "rain2", "snow", "sun"});
    filter();
    Click("Right/Save");
    Click("Right/SavePage/Groups/Group");
    // Index 1 is "summer". The filter set in "main" no longer applies there, as "beach" is listed
    // beside the new "rain".
    TapAt(*Find("List/View/Rows").Children()[1]);
    RunFor(0.1);
    SaveAs("rain");
    expectListed({"beach", "rain"});
}

TEST_F(StoragePanelsTest, SaysIfTheListIsIncompleteOrOutdated) {
    server->groups["main"]["rain"] = nullptr;
    server->isDown = true;
    Open();
    // No list has ever arrived at this point. After one successful refresh, a failure leaves an
    // old list to show, hence the different message at the end.
    EXPECT_EQ(Message(), "Only the game's own levels are available: Could not connect");
    server->isDown = false;
    Click("Right/Load");
    const auto refresh = [] {
        Click("Right/LoadPage/Refresh");
        return Message();
    };
    EXPECT_EQ(refresh(), "");
    server->isDown = true;
    EXPECT_EQ(refresh(), "The list of levels is outdated: Could not connect");
}

TEST_F(StoragePanelsTest, ShowsFailuresWithoutAReason) {
    Open();
    // The error text is present but empty, so the message has to fall back on the status and the
    // raw body.
    server->web.answer = [](const WebRequest&) { return WebResponse{.status = 503, .body = R"({"error":""})"}; };
    SaveAs("l1");
    EXPECT_EQ(Message(), R"(Not saved: 503 {"error":""})");
}

TEST_F(StoragePanelsTest, SavesAsSoonAsTheServerIsAvailable) {
    server->isDown = true;
    Open();
    Click("Right/Save");
    server->isDown = false;
    SaveAs("l1");
    EXPECT_THAT(server->log, ElementsAre("POST /level/create main l1 1")) << Message();

    // The group used so far disappears. The first attempt to save "l2" reports that a group is
    // missing; the second, with the same input, ends up in "summer".
    server->groups = {{"summer", {}}};
    editor->CreateDefaultFrame();
    SaveAs("l2");
    EXPECT_EQ(Message(), "Not saved: choose one of the groups first");
    SaveAs("l2");
    EXPECT_TRUE(server->groups["summer"].contains("l2"));
}

TEST_F(StoragePanelsTest, EditingACopyLeavesTheBuiltInLevelUnchanged) {
    Open();
    // Holds the game's own board, to see whether editing the copy reaches it. Saving as "mine"
    // must separate the two before the layout is cut to 3 by 3.
    const auto own = Current<Assets>().Load<BoardConfigAsset>("levels/boards/047-1");
    editor->SetModel(Service<LevelsProvider>().LoadLevel(AssetsLevelLoader::GROUP_ID, "047-1").Result());
    SaveAs("mine");
    ASSERT_EQ(editor->Model()->LevelID, "mine") << Message();
    editor->ResizeLayout(3, 3);
    EXPECT_EQ(own->Board.LevelID, "047-1");
    EXPECT_GT(own->Board.LayoutSize.x, 3);
    EXPECT_TRUE(editor->UndoAvailable());
}

}  // namespace
