#include "Game/Editor/SeedPanels.h"

#include <cstdlib>
#include <thread>

#include "Core/Screens/States/Transitions.h"
#include "Engine/Graphics/Renderer.h"
#include "Game/Editor/EditorState.h"
#include "Game/Editor/FakeDesk.h"
#include "Game/GameFixture.h"

namespace {

/// With the name of a folder in GALLERY it leaves pictures there.
class SeedPanelsTest : public GameFixture {
protected:
    SeedPanelsTest() {
        const auto kind = folder ? Display::Kind::Picture : Display::Kind::Nothing;
        Context::Get().Set(std::make_shared<Display>(kind, Vector2{1920, 1080}, ""));
        if (folder) renderer.emplace();
        Current<Display>().IsHidden = true;
        Launch().Forget();
        RunFor(2);
        Service<IGameStateManager>().Enter<LevelEditorGameState, DefaultTransition>().Forget();
        RunFor(2);
        editor = &ContainerContext::Get()->Resolve<LevelEditor>();
        seeds = &Service<SeedGenerationManager>();
        const auto board = Current<Assets>().Load<BoardConfigAsset>("levels/boards/029-1")->board;
        editor->SetModel(std::make_shared<BoardConfig>(board));
        editor->Press(EditorSign::Seeds);
        RunFor(0.5);
    }
    void Save(const std::string& name) const {
        if (!folder) return;
        Display& display = Current<Display>();
        display.IsHidden = false;
        Current<Loop>().Step(0);
        display.IsHidden = true;
        display.Save(std::filesystem::path(folder) / (name + ".png"));
    }
    static SceneObject& Page(const std::string& path) {
        for (const auto& root : Current<Scene>().Roots()) {
            const auto* panel = root->GetInChildren<SeedsPanel>(IncludeInactive);
            if (SceneObject* found = panel ? panel->Owner().Find(path) : nullptr) return *found;
        }
        throw std::logic_error("There is no " + path);
    }
    static void Tap(const std::string& path) {
        TapAt(Page(path));
        RunFor(0.3);
    }
    static std::vector<SeedPanelItem*> Rows(const std::string& list) {
        return Page(list + "/View/Rows").Get<ListView>()->ActiveInstances<SeedPanelItem>();
    }
    static bool Wait(const std::function<bool()>& condition) {
        for (int frame = 0; frame < 6000 && !condition(); ++frame) {
            Current<Loop>().Step(1.0f / 60);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }

    const char* folder = std::getenv("GALLERY");
    std::optional<Renderer> renderer;
    LevelEditor* editor = nullptr;
    SeedGenerationManager* seeds = nullptr;
};

TEST_F(SeedPanelsTest, StoredSeedsAreDeletedWhenOneIsSure) {
    const size_t count = editor->Model()->Seeds.size();
    ASSERT_GT(count, 1U);
    Save("seeds-stored");
    const int32_t first = editor->Model()->Seeds[0].Seed;
    TapAt(*Rows("Stored/List")[0]->Owner().Find("Move"));
    RunFor(0.3);
    EXPECT_EQ(editor->Question(), "Delete seed?");
    editor->Answer(false);
    EXPECT_EQ(editor->Model()->Seeds.size(), count);
    Tap("Stored/Asks");
    TapAt(*Rows("Stored/List")[0]->Owner().Find("Move"));
    RunFor(0.3);
    EXPECT_EQ(editor->Model()->Seeds.size(), count - 1);
    EXPECT_NE(editor->Model()->Seeds[0].Seed, first);
    Tap("Stored/DeleteAll");
    EXPECT_TRUE(editor->Model()->Seeds.empty());
}

TEST_F(SeedPanelsTest, ARateThatWasMeasuredAgainIsStored) {
    editor->Change([](BoardConfig& frame) { frame.Seeds = {{2, 0}, {8, 0}}; });
    RunFor(0.3);
    TapAt(*Rows("Stored/List")[1]->Owner().Find("Again"));
    EXPECT_TRUE(Wait([this] { return editor->Model()->Seeds[1].Winrate > 0; }));
    EXPECT_EQ(editor->Model()->Seeds[0].Winrate, 0);
}

TEST_F(SeedPanelsTest, ASearchGoesOnWhileOneDrawsAndGivesItsSeedsToTheLevel) {
    editor->Change([](BoardConfig& frame) { frame.Seeds.clear(); });
    Tap("Tabs/Bot");
    Save("seeds-bot");
    Tap("Tabs/Search");
    Page("Search/SimulationsCount/Field").Get<TextInput>()->Set("10");
    Page("Search/Threshold/Field").Get<TextInput>()->Set("15,5");
    Save("seeds-search");
    Tap("Search/Start");
    const auto search = seeds->Find(editor->Model());
    ASSERT_TRUE(search);
    EXPECT_FLOAT_EQ(search->Settings.Threshold, 0.155f);
    EXPECT_TRUE(Wait([&] { return search->ValidCount() >= 5; }));
    RunFor(0.5);
    Tap("Tabs/Found");
    Save("seeds-found");
    EXPECT_TRUE(search->IsBusy());
    Tap("Found/Found/Stop");
    EXPECT_FALSE(search->IsBusy());
    Tap("Found/Found/KeepValid");
    EXPECT_EQ(std::ssize(editor->Model()->Seeds), search->ValidCount());
    Save("seeds-kept");

    editor->Change([](BoardConfig& frame) { frame.Seeds.clear(); });
    std::string message;
    const Handle listening = editor->OnMessage.Listen([&](const std::string& text, bool) { message = text; });
    Tap("Searches/Found/KeepValid");
    EXPECT_TRUE(editor->Model()->Seeds.empty());  // there is no server to save them
    EXPECT_THAT(message, testing::StartsWith("Not saved: "));
    FakeDesk desk(Service<ServerConfig>());
    desk.groups["main"];
    Tap("Searches/Found/KeepValid");
    EXPECT_EQ(std::ssize(editor->Model()->Seeds), search->ValidCount());
    EXPECT_THAT(desk.log, ElementsAre(testing::StartsWith("POST /level/create main 029-1")));

    Tap("Searches/List/Rows/Search/Remove");
    EXPECT_EQ(seeds->Find(editor->Model()), nullptr);
    EXPECT_FALSE(Page("Searches").IsActive());
}

}  // namespace
