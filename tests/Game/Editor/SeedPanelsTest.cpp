/*
 * Works the seeds page of the level editor by tapping and typing, then compares the board, the
 * search manager and the fixture's server with what the page shows. The board is shared by the
 * test, the editor and the searches: a seed kept on the page appears in board->Seeds, and
 * seeds.Find uses the board to find its search. Direct changes to the seeds are followed by
 * editor->OnRefresh where the rows have to show them. Searches run on other threads, so their
 * results are awaited with Wait, while RunFor covers the delays of the page itself.
 */
#include "Game/Editor/SeedPanels.h"

#include <thread>

#include "Core/Basics/SceneExtensions.h"
#include "Engine/Assets/Assets.h"
#include "Game/Editor/EditorFixture.h"
#include "Game/Editor/LevelsProvider.h"

namespace {

class SeedPanelsTest : public EditorFixture {
protected:
    SeedPanelsTest() : seeds(Service<SeedGenerationManager>()) { OpenSeeds(); }

    void OpenSeeds() {
        Open();
        editor->SetModel(board);
        editor->Press(EditorSign::Seeds);
        RunFor(0.5);
    }
    static void Tap(const std::string& path) { Click("Right/SeedsPage/" + path); }
    static void TapRow(size_t row, const std::string& button) {
        const auto* list = Find("Right/SeedsPage/Stored/List/View/Rows").Get<ListView>();
        TapAt(*list->ActiveInstances<SeedPanelItem>().at(row)->Owner().Find(button));
        RunFor(0.5);
    }
    static bool Wait(const std::function<bool()>& condition) {
        // The pause of 1 ms per frame gives worker threads real time, so waiting lasts at least
        // 100 seconds before it gives up.
        for (int frame = 0; frame < 100'000 && !condition(); ++frame) {
            Current<Loop>().Step(1.0f / 60);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }

    // A copy, so that edits in a test do not reach the loaded asset.
    const SharedBoard board =
        std::make_shared<BoardConfig>(Current<Assets>().Load<BoardConfigAsset>("levels/boards/029-1")->Board);
    SeedGenerationManager& seeds;
};

TEST_F(SeedPanelsTest, StoredSeedsAreDeletedAfterConfirmation) {
    gallery.Save("seeds-stored");
    board->Seeds = {{2, 0}, {8, 0}, {9, 0}};
    editor->OnRefresh();
    RunFor(0.5);
    TapRow(0, "Move");
    EXPECT_EQ(editor->Question(), "Delete seed?");
    editor->Answer(false);
    EXPECT_EQ(board->Seeds.size(), 3U);
    // Switches the questions off, so the next tap deletes at once.
    Tap("Stored/Asks");
    TapRow(0, "Move");
    ASSERT_EQ(board->Seeds.size(), 2U);
    EXPECT_EQ(board->Seeds[0].Seed, 8);
    Tap("Stored/DeleteAll");
    EXPECT_TRUE(board->Seeds.empty());
    Tap("Stored/Asks");
    Tap("Stored/DeleteAll");
    EXPECT_EQ(editor->Question(), "") << "The editor should not ask if there are no seeds to delete";
}

TEST_F(SeedPanelsTest, NewlyMeasuredWinRateIsStored) {
    board->Seeds = {{2, 0}, {8, 0}};
    editor->OnRefresh();
    RunFor(0.5);
    TapRow(1, "Again");
    // The rate starts at 0, so a value above it shows that a new measurement has arrived. Seed 2
    // was not tapped and must keep its 0.
    EXPECT_TRUE(Wait([this] { return board->Seeds[1].Winrate > 0; }));
    EXPECT_EQ(board->Seeds[0].Winrate, 0);
}

/// The win rates stay unknown until the old board is restored, or until they are measured again.
TEST_F(SeedPanelsTest, WinRatesBecomeUnknownWhenTheBoardChanges) {
    const auto rates = [] {
        std::vector<std::string> shown;
        const auto* list = Find("Right/SeedsPage/Stored/List/View/Rows").Get<ListView>();
        for (const auto* row : list->ActiveInstances<SeedPanelItem>())
            shown.push_back(row->Owner().Find("Winrate")->Get<Label>()->Text);
        return shown;
    };
    const auto useHand = [this](int size) {
        // Goes through the editor, unlike a direct assignment, so that the editor learns of the
        // change.
        editor->Change([size](BoardConfig& drawn) { drawn.HandSize = size; });
        RunFor(0.5);
    };
    board->Seeds = {{2, 0.5f}, {8, 0}};
    useHand(8);
    EXPECT_THAT(rates(), ElementsAre("?", "?"));
    gallery.Save("seeds-old");
    useHand(7);
    // The old rates return with the old hand size, so they were hidden and not erased.
    EXPECT_THAT(rates(), ElementsAre("50.00%", "0.00%"));
    useHand(8);
    SaveAs("rain");
    // An unknown rate is saved as -1, which sets it apart from a measured rate of 0.
    EXPECT_EQ(server->groups["main"]["rain"]["Seeds"][0]["Winrate"], -1);
    editor->Press(EditorSign::Seeds);
    RunFor(0.5);
    Tap("Stored/RateOldOnes");
    EXPECT_TRUE(Wait([this] { return board->Seeds[0].Winrate > 0 && board->Seeds[1].Winrate > 0; }));
    RunFor(0.5);
    EXPECT_THAT(rates(), testing::Each(testing::EndsWith("%")));
    EXPECT_FALSE(Find("Right/SeedsPage/Stored/RateOldOnes").IsActive());
}

TEST_F(SeedPanelsTest, SeedsCanBeSearchedAndKept) {
    board->Seeds.clear();
    Tap("Tabs/Bot");
    Tap("Bot/Dumb");
    EXPECT_EQ(editor->BotSettings.MaxDepth, 1);
    Tap("Bot/Average");
    gallery.Save("seeds-bot");
    Tap("Tabs/Search");
    Write("Right/SeedsPage/Search/SimulationsCount/Field", "ten");
    Tap("Search/Start");
    // Neither "ten" nor, further down, a target of 101 percent may start a search.
    EXPECT_EQ(seeds.Find(board), nullptr);
    Write("Right/SeedsPage/Search/SimulationsCount/Field", "10");
    Write("Right/SeedsPage/Search/TargetWinrate/Field", "101");
    Tap("Search/Start");
    EXPECT_EQ(seeds.Find(board), nullptr);
    Write("Right/SeedsPage/Search/TargetWinrate/Field", "50");
    // A comma works as the decimal sign, and percent become a fraction: 15,5 is stored as 0.155.
    Write("Right/SeedsPage/Search/Threshold/Field", "15,5");
    gallery.Save("seeds-search");
    Tap("Search/Start");
    const auto search = seeds.Find(board);
    ASSERT_TRUE(search);
    EXPECT_FLOAT_EQ(search->Settings.Threshold, 0.155f);
    EXPECT_TRUE(Wait([&] { return search->ValidCount() >= 5; }));
    RunFor(0.5);
    Tap("Tabs/Found");
    gallery.Save("seeds-found");
    EXPECT_TRUE(search->IsBusy());
    // Stopping first fixes ValidCount, which could otherwise grow between keeping the seeds and
    // comparing.
    Tap("Found/Found/Stop");
    EXPECT_FALSE(search->IsBusy());
    Tap("Found/Found/KeepValid");
    EXPECT_EQ(std::ssize(board->Seeds), search->ValidCount());
    EXPECT_THAT(server->log, testing::IsEmpty());  // the open level is saved later, by the designer
    gallery.Save("seeds-kept");

    board->Seeds.clear();
    server->isDown = true;
    // For the same search, this page writes to the server at once. When that fails, the board must
    // not get the seeds either.
    Tap("Searches/Found/KeepValid");
    EXPECT_THAT(board->Seeds, testing::IsEmpty());
    server->isDown = false;
    Tap("Searches/Found/KeepValid");
    EXPECT_EQ(std::ssize(board->Seeds), search->ValidCount());
    EXPECT_THAT(server->log, ElementsAre("POST /level/create main 029-1 1"));

    // A reference into the server's data, so the assignment below acts as a change by somebody
    // else, and the answer No must leave it in place.
    JsonTree& kept = server->groups["main"]["029-1"];
    kept["HandSize"] = 5;
    board->Seeds.clear();
    Tap("Searches/Found/KeepValid");
    EXPECT_THAT(editor->Question(), testing::StartsWith("Somebody else has changed"));
    Click("Front/Slip/No");
    EXPECT_EQ(kept["HandSize"], 5);

    // For a level of this group, keeping seeds leads to the save page instead of writing at once.
    board->GroupID = AssetsLevelLoader::GROUP_ID;
    board->Seeds.clear();
    Tap("Searches/Found/KeepValid");
    EXPECT_TRUE(editor->IsInUse(EditorSign::Save)) << Message();
    editor->Press(EditorSign::Seeds);
    RunFor(0.5);

    board->GroupID = LevelEditor::DefaultGroup;
    board->Seeds.clear();
    board->LevelID.reset();
    Tap("Searches/Found/KeepValid");
    EXPECT_TRUE(editor->IsInUse(EditorSign::Save));
    EXPECT_THAT(Message(), testing::StartsWith("Enter a name"));
    gallery.Save("seeds-ask-for-name");
    // Saving under a name completes the pending keep: the board's seeds were cleared above, so
    // those stored can come from the search alone.
    SaveAs("rain");
    EXPECT_EQ(Message(), "");
    EXPECT_EQ(std::ssize(server->groups["main"]["rain"]["Seeds"]), search->ValidCount());

    board->GroupID = AssetsLevelLoader::GROUP_ID;
    board->Seeds.clear();
    SaveAs("copy");
    editor->Press(EditorSign::Seeds);
    RunFor(0.3);
    Tap("Searches/Found/KeepValid");
    EXPECT_EQ(std::ssize(server->groups["main"]["copy"]["Seeds"]), search->ValidCount()) << Message();

    Tap("Searches/List/Rows/Search/Remove");
    EXPECT_EQ(seeds.Find(board), nullptr);
    EXPECT_FALSE(Find("Right/SeedsPage/Searches").IsActive());
}

TEST_F(SeedPanelsTest, KeepingSeedsOfAClosedLevelChangesOnlyTheSeeds) {
    SaveAs("rain");
    editor->Press(EditorSign::Seeds);
    Tap("Tabs/Search");
    // A tolerance of 100 percent accepts any win rate, so the first rated seed is enough.
    Write("Right/SeedsPage/Search/Threshold/Field", "100");
    Tap("Search/Start");
    const auto search = seeds.Find(board);
    ASSERT_TRUE(Wait([&] { return search->ValidCount() > 0; }));
    search->Stop();
    // Opens another level, so "rain" is closed while its search still exists.
    editor->CreateDefaultFrame();
    JsonTree& kept = server->groups["main"]["rain"];
    // The stored level may already have seeds, so growth is checked instead of an exact number.
    const size_t before = kept["Seeds"].size();
    kept["HandSize"] = 5;
    Tap("Searches/Found/KeepValid");
    EXPECT_GT(kept["Seeds"].size(), before) << Message();
    EXPECT_EQ(kept["HandSize"], 5);
}

TEST_F(SeedPanelsTest, SearchCanBeFilledInWithTheKeyboardAlone) {
    Tap("Tabs/Search");
    Tap("Search/SeedsToGenerate/Field");
    // Each Tab moves on one field: "40" lands in TargetWinrate, "ten" in Threshold, "600" in
    // Timeout, and the fifth Tab returns to SeedsToGenerate.
    for (const char* number : {"3", "20", "40", "ten", "600"}) {
        Current<Input>().Type(number);
        RunFor(0.05);
        Press(Input::Key::Tab);
    }
    const auto at = [](const char* row) {
        return Find(std::string("Right/SeedsPage/Search/") + row + "/Field").Get<TextInput>();
    };
    EXPECT_TRUE(at("SeedsToGenerate")->IsEditing());
    EXPECT_EQ(at("TargetWinrate")->Value(), "40");
    EXPECT_EQ(at("Timeout")->Value(), "600");
    gallery.Save("seeds-writing");
    Tap("Search/Start");
    EXPECT_TRUE(at("Threshold")->IsEditing()) << "The search should not start, but edit the field without a number";
}

TEST_F(SeedPanelsTest, LongNamesDoNotOverlapTheProgressBar) {
    board->GroupID = "main";
    // Win rates end at 1, so a target of 2 keeps these searches running.
    seeds.SetSettings({.SimulationsCount = 5, .TargetWinrate = 2}, {});
    for (const char* name : {"Frozen Harbour", "l1", "Three guests who wait in the rain for soup"}) {
        // Each search needs a board of its own, because the manager refuses a second search for a
        // busy one.
        const SharedBoard other = std::make_shared<BoardConfig>(*board);
        other->LevelID = name;
        seeds.StartSeedGeneration(other);
        editor->SetModel(other);
    }
    RunFor(0.1);
    Click("Middle/Searches/Search");
    gallery.Save("seeds-names");
    for (const char* list : {"Middle/Searches", "Right/SeedsPage/Searches/List/Rows"}) {
        for (const auto* search : Find(list).GetAllInChildren<SeedGenerationWidget>()) {
            Label& name = *search->Owner().GetInChildren<Label>();
            const SceneObject& bar = search->Owner().GetInChildren<ProgressBar>()->Owner();
            // Both rectangles are expressed in the space of the row, since positions under
            // different parents cannot be compared.
            const Rect room = TransformBoundsTo(name.Owner(), search->Owner()),
                       taken = TransformBoundsTo(bar, search->Owner());
            EXPECT_TRUE(room.Max().x <= taken.min.x || room.min.y >= taken.Max().y) << name.Text;
            // The label may shrink down to MinScale: a preferred width of 300 at a MinScale of 0.5
            // needs 150.
            EXPECT_LE(name.PreferredSize().x * name.MinScale, room.size.x) << name.Text;
        }
    }
}

TEST_F(SeedPanelsTest, SearchContinuesAfterTheEditorClosesUntilTheGameEnds) {
    seeds.SetSettings({.SimulationsCount = 5, .TargetWinrate = 2}, {});
    const auto search = seeds.StartSeedGeneration(board);
    editor->Exit();
    RunFor(2);
    // Counting after two seconds without the editor ensures that the growth below happened while
    // it was closed.
    const size_t found = search->GeneratedSeeds().size();
    EXPECT_TRUE(Wait([&] { return search->GeneratedSeeds().size() > found; }));
    OpenSeeds();
    Click("Middle/Searches/Search");
    EXPECT_TRUE(Find("Right/SeedsPage/Searches").IsActive());
    EXPECT_TRUE(search->IsBusy());  // and the game ends in this state
}

}  // namespace
