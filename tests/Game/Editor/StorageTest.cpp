/*
 * Tests how boards are stored, without the editor's pages: saving and loading through a fake
 * server, sorting the metadata, copying and emptying groups, and writing level files. The fixture
 * builds the project's container, creates the fake server from its ServerConfig and resolves the
 * storage and the loader from it. Save answers a question about replacing at once and keeps its
 * text, so tests can take the result directly. The tests of the metadata and of the file saver
 * need no container and stand outside the fixture.
 */
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Device/Device.h"
#include "FakeLevelServer.h"
#include "Game/Editor/BoardStorage.h"
#include "Game/Editor/LevelsProvider.h"

using namespace Game;

namespace {

// Counts the updates of the level metadata. The handler is bound in the DESCRIBE block below, and
// the fixture has the container make the object.
class Listener final : public Object {
    DESCRIBED(Listener)
public:
    int updates = 0;

private:
    void OnUpdate() { ++updates; }
};
DESCRIBE(Listener) { is.On<&Listener::OnUpdate>(LevelMetadataEvent::UPDATED); }

class StorageTest : public testing::Test {
protected:
    // The container must be built before anything is resolved from it. Naming "main" creates that
    // group empty, so that tests can save into it.
    StorageTest() {
        InstallProject(*container);
        container->Build();
        server.emplace(container->Resolve<ServerConfig>());
        server->groups["main"];
        storage = &container->Resolve<BoardStorage>();
        loader = &container->Resolve<ILevelsLoader>();
        listener = container->Make<Listener>();
    }
    // The server is declared after the container and would be destroyed first. Disposing here ends
    // the container's services while the server still exists.
    ~StorageTest() override { container->Dispose(); }

    // The callback runs only if the storage has something to ask, so `question` stays empty after
    // a save without a conflict. It captures mayReplace by value because it may run after this
    // method has returned.
    Task<bool> Save(const SharedBoard& board, const std::string& level, bool mayReplace = false) {
        return storage->Save(board, "main", level, [this, mayReplace](const std::string& text) {
            question = text;
            return Done(mayReplace);
        });
    }
    SharedBoard Load(const std::string& group, const std::string& level) {
        return loader->LoadLevel(group, level).Result();
    }
    static SharedBoard NewBoard() { return std::make_shared<BoardConfig>(2, 2); }

    // Declared first, so it is there before the container is built and outlives it.
    const LogLines log;
    const std::shared_ptr<Container> container = Container::Create();
    std::optional<FakeLevelServer> server;
    BoardStorage* storage = nullptr;
    ILevelsLoader* loader = nullptr;
    std::string question;
    std::shared_ptr<Listener> listener;
};

// ---- The server ----------------------------------------------------------------------------------------------------

TEST_F(StorageTest, SendsBoardsInTheServersFormat) {
    const SharedBoard board = NewBoard();
    board->Seeds = {{7, 0.54f}};
    ASSERT_TRUE(Save(board, "l1").Result());
    // The same board under the same name: the first save creates the level, the second one updates
    // it without a question.
    ASSERT_TRUE(Save(board, "l1").Result());
    EXPECT_THAT(server->log, ElementsAre("POST /level/create main l1 1", "POST /level/save main l1 1"));
    const auto& requests = server->web.requests;
    // Finds the request that created the level, skipping those of other methods.
    const auto sent = std::ranges::find(requests, "POST", &WebRequest::method);
    // Drops the opening brace so that "$type" can be put in front of the board's own fields:
    // {"a":1} turns into {"$type":...,"a":1}.
    const std::string content = board->ToText().substr(1);
    EXPECT_EQ(sent->body.Get(),
              R"({"data":{"$type":"Game.Core.Configs.BoardConfig, Game",)" + content + R"(,"meta":{}})");
    // Widened to double, 0.54f would be written as about 0.54000002. The short form has to be
    // sent.
    EXPECT_THAT(sent->body.Get(), testing::HasSubstr(R"("Winrate":0.54})"));
    EXPECT_EQ(Load("main", "l1")->ToText(), board->ToText());
    server->groups["main"]["l1"] = board->ToText();  // stored as text
    EXPECT_EQ(Load("main", "l1")->ToText(), board->ToText());
}

TEST(MetadataTest, SortsNumbersInNamesByTheirValue) {
    // Compared as text, "g_10" would come before "g_9" and "a_10" before "a_2". Here 9 < 10 and 1
    // < 2 < 10 decide, and a name comes before its own extension, as "x" before "x_1".
    Metadata metadata{{{"g_10", {{"x_1"}, {"x"}, {"b_0"}, {"a_1x"}, {"a_10"}, {"a_2"}}}, {"g_9", {}}}};
    metadata.Sort();
    EXPECT_EQ(metadata.Data[0].GroupID, "g_9");
    std::string levels;
    for (const LevelMetadata& level : metadata.Data[1].Levels) levels += level.LevelID + " ";
    EXPECT_EQ(levels, "a_1x a_2 a_10 b_0 x x_1 ");
    // The two numbers of "a" differ and those of "b" agree, which gives "[1/2]" for the group. The
    // level with 4 and 3 adds "*4".
    metadata.Data[0].Levels = {{"a", 4, 3}, {"b", 3, 3}};
    EXPECT_EQ(metadata.Data[0].BuildMeta() + metadata.Data[0].Levels[0].BuildMeta(), "[1/2]*4");
}

// ---- Saving --------------------------------------------------------------------------------------------------------

TEST_F(StorageTest, ReplacesAnotherBoardOnlyAfterConfirmation) {
    const SharedBoard first = NewBoard(), second = NewBoard();
    second->HandSize = 5;
    ASSERT_TRUE(Save(first, "l1").Result());
    EXPECT_EQ(question, "");
    // A refusal is a result of false, not an exception. It leaves the board without a LevelID and
    // the stored one with its hand of 7.
    EXPECT_FALSE(Save(second, "l1", false).Result());
    EXPECT_EQ(question, "Frame \"l1\" in \"main\" already exist. \n Overwrite?");
    EXPECT_FALSE(second->LevelID);
    EXPECT_EQ(Load("main", "l1")->HandSize, 7);
    EXPECT_TRUE(Save(second, "l1", true).Result());
    EXPECT_EQ(Load("main", "l1")->HandSize, 5);
}

/// The files of built-in boards name the group "main" as well.
TEST_F(StorageTest, AsksBeforeABuiltInBoardReplacesAStoredLevel) {
    server->groups["main"]["001-1"] = Json::Parse(NewBoard()->ToText());
    // Group and name agree with the target, yet this board did not come from the server, so that
    // must not count as saving the same level again.
    EXPECT_FALSE(Save(Load("Asset", "001-1"), "001-1", false).Result());
    EXPECT_NE(question, "");
}

TEST_F(StorageTest, BoardCountsAsSavedOnlyIfTheServerHasIt) {
    const SharedBoard board = NewBoard();
    server->isDown = true;
    EXPECT_THROW(Save(board, "l1").Result(), std::runtime_error);
    server->isDown = false;
    // "Asset" is the group of the built-in boards and takes no saves, even while the server is
    // available.
    EXPECT_THROW(storage->Save(board, "Asset", "l1", nullptr).Result(), std::runtime_error);
    EXPECT_THROW(Save(board, " ").Result(), std::invalid_argument);
    EXPECT_FALSE(board->LevelID);
    EXPECT_TRUE(server->groups["main"].empty());

    storage->CreateGroup("new").Forget();
    // Creating the group may have raised updates too; from here on, those of the save are counted.
    listener->updates = 0;
    EXPECT_TRUE(storage->Save(board, "new", "l1", nullptr, "x").Result());
    EXPECT_GT(listener->updates, 0);
    // "new", "l1" and version 1, joined without spaces.
    EXPECT_EQ(*board->GroupID + *board->LevelID + std::to_string(board->Version), "newl11");
}

TEST_F(StorageTest, SavesNoObjectsOutsideTheBoard) {
    const SharedBoard board = NewBoard();
    // The 2 by 2 board already has this cell, so it is a duplicate and 4 cells are saved. Of the
    // blocks, only {1, 1} lies within 0 to 1 on both axes; the mechanic at {0, 2} lies outside as
    // well.
    board->Layout.push_back({0, 0});
    board->Blocks = {{BlockType::Block0, {2, 0}}, {BlockType::Block1, {1, 1}}, {BlockType::Block0, {0, -1}}};
    board->Mechanics = {{.Type = MechanicType::Ice, .Position = {0, 2}}};
    ASSERT_TRUE(Save(board, "l1").Result());
    const SharedBoard saved = Load("main", "l1");
    EXPECT_EQ(saved->Layout.size(), 4u);
    EXPECT_EQ(saved->Blocks.size(), 1u);
    EXPECT_TRUE(saved->Mechanics.empty());
    EXPECT_EQ(board->Blocks.size(), 3u)
        << "Saving should not change the open board, since undo refers to indices in this list";
}

// ---- Built-in boards -----------------------------------------------------------------------------------------------

TEST_F(StorageTest, BuiltInBoardsCanBeEditedWithoutAServer) {
    server->isDown = true;
    EXPECT_THROW(storage->Refresh().Result(), std::runtime_error);
    EXPECT_THAT(loader->GroupsIds(), ElementsAre("Asset"));
    EXPECT_THAT(loader->GetLevelsIds("Asset"), testing::Contains("002-2"));
    // Changes the very object that the game plays: "002-2" is the second board of level 2, hence
    // Boards[1] below.
    Load("Asset", "002-2")->HandSize = 9;
    EXPECT_EQ(container->Resolve<LevelsManager>().GetLevelConfig(2).Boards[1].HandSize, 9);
}

// ---- Groups --------------------------------------------------------------------------------------------------------

TEST_F(StorageTest, GroupsCanBeCopiedAndEmptied) {
    for (const char* level : {"a", "b", "c"}) ASSERT_TRUE(Save(NewBoard(), level).Result());
    server->groups["main"]["b"] = "broken";
    server->groups["other"]["a"] = nullptr;
    // The server's groups were edited directly, so the storage has to read them again before it
    // copies.
    storage->Refresh().Forget();
    EXPECT_THROW(storage->CopyFrames("main", "other").Result(), std::exception);  // because of b; the others are copied
    EXPECT_THAT(loader->GetLevelsIds("other"), ElementsAre("a", "c"));
    // "a" already exists in the target and keeps its null content: copying fills gaps but replaces
    // nothing.
    EXPECT_TRUE(server->groups["other"]["a"].is_null());
    EXPECT_EQ(Load("other", "c")->GroupID, "other");
    storage->RemoveFrames("main").Forget();
    EXPECT_TRUE(loader->GetLevelsIds("main").empty());
}

// ---- Files ---------------------------------------------------------------------------------------------------------

TEST(AssetsLevelSaverTest, WritesFilesIntoItsOwnFolderOnly) {
    const std::filesystem::path folder = Current<DataFolder>().Path() / "levels";
    AssetsLevelSaver saver(folder);
    const BoardConfig board(1, 1);
    EXPECT_TRUE(saver.SaveLevel("main", "level_7", board).Result());
    const std::string text = Persistence::LoadBytes("levels/main/level_7.level").value();
    // The file begins with the three bytes of the UTF-8 byte order mark, which is why the next
    // check skips 3 characters.
    EXPECT_EQ(text, "\xEF\xBB\xBF" + board.ToText(true));
    EXPECT_TRUE(text.substr(3).starts_with("{\n  \"groupID\": null,\n"));
    // Empty names, the parent folder and names with separators are refused, both as a group and as
    // a level, since each could lead out of the level's own folder.
    for (const char* name : {"", "..", "a/b", "a\\b", "/tmp/x"}) {
        EXPECT_THROW(saver.SaveLevel(name, "l", board).Result(), std::invalid_argument);
        EXPECT_THROW(saver.SaveLevel("main", name, board).Result(), std::invalid_argument);
    }
}

}  // namespace
