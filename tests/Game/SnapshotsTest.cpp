/*
 * Drives the testers' page against a real server process and judges the outcome by log lines,
 * listed snapshots and files on disk. Begin has to come first, since it passes the server's
 * address, launches the game and builds the page on which buttons and fields are looked up.
 * Requests need real time, so a press is usually followed by AwaitLine. Some tests also change the
 * server's files directly, to play damage or other testers.
 */
#include <fstream>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Screens/States/Transitions.h"
#include "Engine/Application.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Editor/EditorState.h"
#include "Game/Editor/LevelEditor.h"
#include "Game/GameFixture.h"
#include "ServerProcess.h"
#include "TestersPage.h"

namespace {

/// Saves profiles as snapshots on the real local server for testers, and loads them again.
class SnapshotsTest : public GameFixture {
protected:
    void Begin() {
        // Has to be written before the launch, so that the game starts with the address of this
        // server.
        Persistence::Save("Args.txt", "SnapshotsServerURL=" + server.Address);
        Launch().Forget();
        RunFor(1);
        page = TestersPage("SNPS", *Current<RootContainer>().container);
    }

    /// Finds a button by its label or a field by its title, also within groups.
    template<class Item> static std::shared_ptr<Item> Find(const CheatItems& items, const std::string& name) {
        // Searches depth first and returns the first match, or null if there is none, so callers
        // must name an item that is on the page.
        for (const auto& item : items) {
            if (const auto group = std::dynamic_pointer_cast<CheatItem::Group>(item)) {
                if (const auto found = Find<Item>(group->Cheats, name)) return found;
            }
            const auto found = std::dynamic_pointer_cast<Item>(item);
            // Buttons have a Label and the other items a Title, so only the branch that fits the
            // type may be compiled.
            if constexpr (std::is_same_v<Item, CheatItem::Button>) {
                if (found && found->Label == name) return found;
            } else {
                if (found && found->Title == name) return found;
            }
        }
        return nullptr;
    }
    void Press(const char* button) const { Find<CheatItem::Button>(page, button)->Execute({}); }
    void Write(const char* field, std::string text) const { Find<CheatItem::Input>(page, field)->Execute(text); }
    // Refers to the options themselves, so each call shows the list as it is now.
    std::vector<std::string>& ListedSnapshots() const { return Find<CheatItem::Dropdown>(page, "")->Options; }

    /// Runs frames until the condition holds. Pauses between them, because the server needs real time to answer.
    template<class Condition> static void Await(Condition condition) {
        // Gives up after 5000 rounds, which is about 83 seconds of game time but only some 5
        // seconds of real pauses. The condition is evaluated once more afterwards, so it must not
        // have side effects.
        for (int i = 0; i < 5000 && !condition(); ++i) {
            RunFor(1.0 / 60);
            usleep(1000);
        }
        EXPECT_TRUE(condition());
    }
    static void AwaitLine(std::string_view text) {
        Await([&] {
            for (const auto* lines : {&LogLines::others, &LogLines::errors}) {
                for (const std::string& line : *lines) {
                    if (line.find(text) != std::string::npos) return true;
                }
            }
            return false;
        });
        // Otherwise the next wait could end at once on an old line. Errors are kept, so that a
        // test can still check that there were none.
        LogLines::others.clear();
    }
    void SaveSnapshot(int level, const char* name) {
        Levels().SetCurrentLevel(level);
        Write("Name", name);
        Press("Save");
        AwaitLine("Snapshot refreshed");
    }
    /// The file in which the server stores the only snapshot.
    static std::filesystem::path SnapshotFile() {
        return std::filesystem::directory_iterator(Folder() / "snapshots")->path();
    }
    static std::filesystem::path Folder() { return Current<DataFolder>().Path() / "server"; }
    static JsonTree SavedProfile() { return Json::Parse(Persistence::Load("Profile.json").value()); }

    // Belongs to the fixture and not to a launch of the game, so its snapshots outlast every kill
    // within a test.
    ServerProcess server{Folder()};
    CheatItems page;
    const LogLines log;
};

TEST_F(SnapshotsTest, CanBeSavedFilteredReplacedAndDeleted) {
    Begin();
    SaveSnapshot(7, "seven_lives");
    SaveSnapshot(8, "Eight");
    ASSERT_EQ(ListedSnapshots().size(), 2u);
    // A name is followed by day, month, time and a hexadecimal ID, as in "Eight_05_Mar_14_30_1f".
    EXPECT_THAT(ListedSnapshots()[0],
                testing::MatchesRegex("Eight_[0-3][0-9]_[A-Z][a-z][a-z]_[0-2][0-9]_[0-5][0-9]_[0-9a-f]+"));
    Write("Filter", "lives");
    ASSERT_EQ(ListedSnapshots().size(), 1u);
    // The ID follows the last underscore, since names may contain underscores too. Finding it
    // again below proves that the entry was replaced and not added.
    const std::string id = ListedSnapshots()[0].substr(ListedSnapshots()[0].rfind('_'));
    // The new name also contains "lives", so the entry still passes the filter.
    Write("Name", "new lives");
    Press("Replace");
    AwaitLine("Snapshot refreshed");
    ASSERT_EQ(ListedSnapshots().size(), 1u);
    EXPECT_TRUE(ListedSnapshots()[0].starts_with("new lives_") && ListedSnapshots()[0].ends_with(id));
    Press("Delete");
    AwaitLine("Snapshot deleted");
    EXPECT_TRUE(ListedSnapshots().empty());
    Write("Filter", "");
    EXPECT_EQ(ListedSnapshots().size(), 1u);
    EXPECT_TRUE(log.errors.empty());
}

/// Whenever the game is killed while a snapshot replaces the profile, the saved file is one of the two, and complete.
TEST_F(SnapshotsTest, NextStartUsesTheLoadedSnapshot) {
    std::string id;
    for (int round = 0; round < 12; ++round) {
        const bool isLast = round == 11;
        // The first eleven rounds are killed after the first reported step, each a little later,
        // so that the kill can hit any stage of loading. The last round waits for the second step
        // and lets the loading finish.
        PlayUntilKilled(isLast ? 2 : 1, isLast ? 0 : round * 700, [&](const auto& reportStep) {
            Begin();
            if (round == 0) SaveSnapshot(7, "seven");
            Press("Refresh");
            AwaitLine("Snapshot refreshed");
            Levels().SetCurrentLevel(9);
            SaveProfile();
            reportStep();
            Press("Load");
            WaitForDisk();  // the snapshot is only loaded after a save in progress
            RunFor(1);
            Levels().SetCurrentLevel(11);  // has no effect, since the game is already quitting
            RunFor(4);
            reportStep();
            while (true) pause();
        });
        // A file cut off by the kill would not parse, so this also checks that it is complete.
        const JsonTree profile = SavedProfile();
        if (round == 0) {
            id = profile["UserID"];
            JsonTree snapshot = Json::Parse(ReadFile(SnapshotFile()).value());
            // From now on the snapshot belongs to another user. The profile must still keep its
            // own ID in every round, so loading takes over the progress but not the identity.
            snapshot["data"]["UserID"] = "somebody else";
            std::ofstream(SnapshotFile()) << snapshot;
        }
        EXPECT_EQ(profile["UserID"], id);
    }
    Begin();
    // The 7 comes from the snapshot, while the game itself had saved 9 and then tried to set 11.
    EXPECT_EQ(Levels().CurrentLevel(), 7);
    EXPECT_EQ(Service<ProfileManager>().UserID(), id);
}

TEST_F(SnapshotsTest, DamagedSnapshotsAreRejected) {
    Begin();
    SaveSnapshot(7, "seven");
    const JsonTree whole = Json::Parse(ReadFile(SnapshotFile()).value());
    int level = 98760;  // appears nowhere else in the profile
    for (const char* damage : {R"({})", R"([1])", R"({"CurrentVersion": "0.1"})",
                               R"({"CurrentVersion": "0.1", "Records": {"LevelsRecord": 5}})"}) {
        SCOPED_TRACE(damage);
        JsonTree snapshot = whole;
        // Only the data is damaged, on a fresh copy each time, so the server can still list the
        // snapshot.
        snapshot["data"] = Json::Parse(damage);
        std::ofstream(SnapshotFile()) << snapshot;
        Press("Refresh");
        AwaitLine("Snapshot refreshed");
        // AwaitLine keeps errors, so the failure of the previous round would end the next wait too
        // early.
        LogLines::errors.clear();
        Press("Load");
        AwaitLine("Failed to load");
        // After the rejected snapshot the game must still save its own progress, beginning with
        // level 98761.
        Levels().SetCurrentLevel(++level);
        SaveProfile();
        EXPECT_NE(Persistence::Load("Profile.json")->find(std::to_string(level)), std::string::npos);
    }
}

TEST_F(SnapshotsTest, GameContinuesIfTheProfileCantBeReplaced) {
    Begin();
    SaveSnapshot(7, "seven");
    SaveProfile();
    const auto blocker = Current<DataFolder>().Path() / "Profile.json.tmp";
    // A folder in place of the temporary file makes writing fail, and because it isn't empty, it
    // can't simply be removed like a file.
    std::filesystem::create_directories(blocker / "full");
    Press("Load");
    AwaitLine("can't be written");
    std::filesystem::remove_all(blocker);
    Levels().SetCurrentLevel(98712);
    SaveProfile();
    EXPECT_NE(SavedProfile().dump().find("98712"), std::string::npos);
}

/// If the level editor has unsaved changes, loading a snapshot asks first, and the player may cancel it.
TEST_F(SnapshotsTest, LoadingAsksBeforeDiscardingUnsavedLevels) {
    Begin();
    SaveSnapshot(7, "seven");
    Levels().SetCurrentLevel(9);
    Service<IGameStateManager>().Enter<LevelEditorGameState, DefaultTransition>().Forget();
    RunFor(2);
    auto& editor = ContainerContext::Get()->Resolve<LevelEditor>();
    editor.Do([](BoardConfig& board) { PutBlock(board, {3, 3}, BlockType::Block1); });
    // The refusal has to come first, because agreeing quits the game.
    for (const bool isSure : {false, true}) {
        Current<Input>().PressKey(Input::Key::Tab);
        Current<Input>().ReleaseKey(Input::Key::Tab);
        RunFor(0.5);
        Press("Load");
        RunFor(0.5);
        EXPECT_EQ(editor.Question(), "Leave without saving the frame?");
        EXPECT_FALSE(Service<WindowManager>().Find("TestersPanelModel"))
            << "The testers' panel should close, since it would cover the question";
        editor.Answer(isSure);
        RunFor(0.5);
        EXPECT_EQ(Current<Application>().IsQuitting(), isSure);
        if (!isSure) SaveProfile();  // the game continues
    }
}

TEST_F(SnapshotsTest, SnapshotsDeletedByOthersLeaveTheList) {
    Begin();
    SaveSnapshot(7, "seven");
    // The page still lists the snapshot at this point. It only learns of the loss when replacing
    // it fails.
    std::filesystem::remove(SnapshotFile());
    Press("Replace");
    AwaitLine("Failed to save");
    EXPECT_THAT(ListedSnapshots(), testing::IsEmpty());
}

TEST_F(SnapshotsTest, ReportsThatTheServerIsUnreachable) {
    Begin();
    server.Kill();
    Press("Save");
    AwaitLine("Failed to save");
    // This failure has a text of its own, so the error left over from saving can't end the wait.
    Press("Refresh");
    AwaitLine("Failed to load");
}

}  // namespace
