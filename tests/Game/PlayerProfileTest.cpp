/*
 * Tests the player's nickname and avatar by driving the game with simulated taps and key presses,
 * then reading the profile record and the reported analytics events. Some tests call the validator
 * or generator directly, and others go through the profile window or a save file. After an input
 * the tests run frames for a moment, because screens and fields need them to catch up before
 * anything is checked.
 */
#include <fstream>

#include "Core/Player/Profile/UserProfile.h"
#include "Engine/Basics/Strings.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/PlayerProfile/PlayerProfileWindow.h"

namespace {

class PlayerProfileTest : public GameFixture {
protected:
    // The constructor body runs after the members are initialised, so analytics already exists
    // here, and before a test can call Start.
    PlayerProfileTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    static PlayerProfileRecord& Record() { return Service<ProfileManager>().Get<PlayerProfileRecord>(); }

    SceneObject& Open() {
        Start(1);
        // Drops the events of the start, so that a test can compare the whole list with what the
        // window caused.
        analytics.events.clear();
        Service<WindowManager>().Show(std::make_shared<PlayerProfileModel>("test"));
        RunFor(0.6);
        return Service<IUIManager>().GetCanvas(UILayer::UI)->GetInChildren<PlayerProfileWindow>()->Owner();
    }
    void Write(const SceneObject& field, const std::string& text) {
        TapAt(field);
        RunFor(0.1);
        // Names have at most 15 characters, so 15 backspaces from the end empty the field whatever
        // it held.
        Current<Input>().PressKey(Input::Key::End);
        for (int i = 0; i < 15; ++i) Current<Input>().PressKey(Input::Key::Backspace);
        Current<Input>().Type(text);
        RunFor(0.1);
    }
    void PressEnter() {
        Current<Input>().PressKey(Input::Key::Enter);
        RunFor(0.1);
    }
    const LogLines log;
    FakeAnalytics analytics;
};

TEST_F(PlayerProfileTest, NameFieldIgnoresForbiddenCharactersAndLimitsTheLength) {
    Start(1);
    // Feeds the validator one character at a time, as typing would. Working on whole characters
    // instead of bytes lets "É" count as one, and the caret is kept within the text.
    const auto type = [](std::string text, size_t caret, const std::string& typed) {
        std::u32string characters = ToCharacters(text);
        for (const char32_t added : ToCharacters(typed)) {
            Service<NicknameValidator>().Validate(characters, caret, added);
            caret = std::min(caret, characters.size());
        }
        return ToUtf8(characters);
    };
    EXPECT_EQ(type("", 0, "a-b c/9"), "abc/9");
    EXPECT_EQ(type("", 0, "É٣直_😀½"), "É٣直½");
    EXPECT_EQ(type("123456789012345", 15, "6"), "123456789012345");
    // At the end a full name takes nothing more, but typing further left pushes characters out:
    // "a" and "b" after the "1" make 17 characters, so the final "45" is cut off.
    EXPECT_EQ(type("123456789012345", 1, "ab"), "1ab234567890123");
}

TEST_F(PlayerProfileTest, GeneratedNamesEndWithAHashOfTheUser) {
    Start(1);
    for (int i = 0; i < 20; ++i) {
        const std::string name = Service<NicknameGenerator>().GenerateName("42");
        EXPECT_THAT(name, testing::EndsWith("a1d0c6"));
        EXPECT_LE(name.size(), 15u);
        EXPECT_FALSE(Service<NicknameValidator>().IsBadName(name)) << name;
    }
    const auto folder = Current<DataFolder>().Path() / "assets";
    std::filesystem::create_directories(folder);
    // Nine letters and the six of the hash make exactly 15 characters but 24 bytes, so a limit
    // counted in bytes would fail here.
    WriteFileSafely(folder / "names.json", R"({ "$type": "NicknameGenerator", "Names": ["Вареничек"] })");
    Current<Assets>().Add(folder);
    EXPECT_EQ(Current<Assets>().Load<NicknameGenerator>("names")->GenerateName("42"), "Вареничекa1d0c6");
}

TEST_F(PlayerProfileTest, OlderSavesGetANameAndAnAvatar) {
    std::filesystem::create_directories(Current<DataFolder>().Path());
    // The temporary stream closes at the end of this statement, so the file is complete before
    // Start reads it.
    std::ofstream(Current<DataFolder>().Path() / UserProfile::FILE_NAME)
        << R"({"UserID": "42", "CurrentVersion": "1.0.0", "Records": {}})";
    Start(1);
    EXPECT_THAT(Record().Nickname(), testing::EndsWith("a1d0c6"));
    EXPECT_FALSE(Service<AvatarsProvider>().Get(Record().Avatar()).IsNull());
}

TEST_F(PlayerProfileTest, AvatarOpensTheProfileAtHomeAndInTheLeaderboard) {
    Start(24);
    ComeHome();
    CloseAll();
    // A failed ASSERT leaves only this lambda, and the test goes on with the next screen.
    const auto openFrom = [&](const SceneObject& screen) {
        const PlayerProfileWidget* avatar = screen.GetInChildren<PlayerProfileWidget>();
        ASSERT_TRUE(avatar);
        TapAt(avatar->Owner());
        RunFor(1);
        EXPECT_TRUE(Service<WindowManager>().Find("PlayerProfileModel"));
        Service<WindowManager>().Hide<PlayerProfileWindow>();
        RunFor(1);
    };
    const SceneObject& canvas = *Service<IUIManager>().GetCanvas(UILayer::UI);
    openFrom(canvas.GetInChildren<MetaHUD>()->Owner());
    Service<LeaguesController>().StartFirstSeason().Forget();
    Service<WindowManager>().Show(std::make_shared<LeaderboardWindowModel>("test"));
    RunFor(2);
    openFrom(canvas.GetInChildren<LeaderboardWindow>()->Owner());
}

TEST_F(PlayerProfileTest, PlayerCanChangeAvatarAndName) {
    SceneObject& window = Open();
    const auto* last = window.GetAllInChildren<AvatarListViewItem>()[11];
    TapAt(last->Owner());
    RunFor(0.1);
    EXPECT_EQ(Record().Avatar(), "art/icons/avatar-broccoli");
    EXPECT_TRUE(last->Owner().Find("Check")->IsActive());

    const SceneObject& field = *window.Find("Name");
    const auto state = [&] { return field.Get<StateViewContainer>()->State(); };
    // A reference, so each later check reads the current text, while the old nickname is copied
    // because the record changes below.
    const std::string& reason = window.Find("Reason")->Get<Label>()->Text;
    const std::string before = Record().Nickname();
    Write(field, "");
    EXPECT_EQ(state() + ": " + reason, "Invalid: Every cook needs a name.");
    Current<Input>().Type("Stinker7");
    RunFor(0.1);
    EXPECT_EQ(state() + ": " + reason, "Invalid: Not on the menu. Try another name.");
    PressEnter();
    EXPECT_EQ(field.Get<TextInput>()->Value(), before);
    EXPECT_EQ(reason, "Not on the menu. Try another name.");  // stays, since the player may still be reading it
    Write(field, "Zoé");
    EXPECT_EQ(state() + ": " + reason, "Valid: ");
    PressEnter();
    EXPECT_EQ(Record().Nickname(), "Zoé");
    // Neither the empty name nor "Stinker7" appears, so rejected names are not reported.
    EXPECT_THAT(analytics.events,
                ElementsAre("profile_show test", "profile_update art/icons/avatar-broccoli", "profile_update Zoé"));
}

}  // namespace
