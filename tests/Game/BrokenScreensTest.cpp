/*
 * Plays through the same stretch of the game once for each damaged screen template. The fixture
 * writes a copy of the template without one reference into the data folder and registers that
 * folder before the game starts. The test then wins a level, completes a location, loses the last
 * life and starts again, tapping whichever known button is there. It checks that the player always
 * gets on, that no coins are lost and that the damage is logged, but not endlessly.
 */
#include "Engine/Device/Files.h"
#include "Game/GameFixture.h"
#include "Game/Home/LocationsManager.h"

namespace {

// Names the template, the component in it and the member to erase. GoogleTest uses `PrintTo` to
// show the case in its messages.
struct MissingLink {
    const char* address;
    const char* component;
    const char* member;
    friend void PrintTo(const MissingLink& link, std::ostream* out) { *out << link.address << " " << link.member; }
};

/// Removes one reference from the template of a screen. The player must still be able to continue.
class BrokenScreenTest : public GameFixture, public testing::WithParamInterface<MissingLink> {
protected:
    // Expects that exactly one member is erased. Otherwise a renamed member would leave the screen
    // intact, and the test would pass without testing anything. The copy keeps its relative path:
    // "home/hud" becomes assets/home/hud.json in the data folder.
    BrokenScreenTest() {
        DisableEvents();
        const auto [address, component, member] = GetParam();
        JsonTree screen = ParseJson(ReadFile(Current<Assets>().Find(address)->file).value());
        EXPECT_EQ(screen["components"][component].erase(member), 1u);
        const auto folder = Current<DataFolder>().Path() / "assets";
        const auto file = folder / (std::string(address) + ".json");
        std::filesystem::create_directories(file.parent_path());
        WriteFileSafely(file, screen.dump());
        Current<Assets>().Add(folder);
    }

    /// Taps the buttons that lead on, one after another, until `hasArrived` returns true. Returns false if it never
    /// does.
    static bool TapUntil(const std::function<bool()>& hasArrived) {
        // Limits the search to 20 rounds. With a tap on all seven buttons a round takes 7 * 1.5 +
        // 0.5 = 11 seconds, so at most 220 seconds of game time pass.
        for (int round = 0; round < 20; ++round) {
            for (const char* name : {"GiveUp", "Next", "Build", "Panel", "Take", "Close", "Play"}) {
                // Asked before each button and not once per round, because a further tap could
                // lead away again: on the home screen, "Play" would start the next level.
                if (hasArrived()) return true;
                const SceneObject* button = FindButton(name);
                if (!button) continue;
                Build();
                TapAt(*button);
                RunFor(1.5);
            }
            RunFor(0.5);
        }
        return false;
    }
    // A missing board is not enough, since there may be none between two screens either. The
    // button shows that home can be used.
    static bool IsHome() { return !CurrentBoard() && FindButton("Play"); }
    static bool IsPlaying() { return CurrentBoard() && CurrentBoard()->IsActive(); }
    const LogLines log;
};

INSTANTIATE_TEST_SUITE_P(, BrokenScreenTest,
                         testing::Values(MissingLink{"home/sign", "LocationSign", "State"},
                                         MissingLink{"home/hud", "MetaHUD", "Level"},
                                         MissingLink{"home/counter", "HomeCounter", "Home"},
                                         MissingLink{"home/cart", "LocationView", "Layout"},
                                         MissingLink{"home/kitchen", "LocationView", "Layout"},
                                         MissingLink{"home/location-progress", "LocationProgressWindow", "FlySource"},
                                         MissingLink{"home/location-complete", "LocationCompleteWindow", "Panel"},
                                         MissingLink{"interface/reward-screen", "RewardScreen", "Take"},
                                         MissingLink{"game/windows/won", "WinWindow", "Header"},
                                         MissingLink{"game/windows/settings", "SettingsWindow", "Music"},
                                         MissingLink{"game/windows/out-of-space", "OutOfSpaceWindow", "Price"},
                                         MissingLink{"game/windows/try-again", "TryAgainWindow", "TryAgain"},
                                         MissingLink{"game/windows/lives", "RefillLivesWindow", "Refill"}));

TEST_P(BrokenScreenTest, LeavesTheGamePlayable) {
    Start(5);
    auto& locations = Service<LocationsManager>();
    const LocationConfig& location = locations.CurrentLocationConfig();
    // Leaves one level to go, so that the win below completes the location and opens its windows.
    locations.AddProgress(location.TotalRequiredLevelsAmount() - 1);
    Service<RewardManager>().Store(MakeReward({ConsumablePack(Service<GameItemConfig>().Hard, 7)}, "test"));
    // Has to be computed before the win, while `Coins()` is still the old amount. The last 7 are
    // the reward stored just above.
    const int64_t earned = Coins() + 4 + CoinsIn(location.Reward) + 7;
    Win();
    ASSERT_TRUE(TapUntil(IsHome));
    ASSERT_TRUE(TapUntil(IsPlaying));
    MoveClock(3600);  // the unlimited lives from the completed location have expired

    TapButton("Settings");
    RunFor(1);
    TapButton("Close");
    RunFor(1);
    auto& lives = Service<LivesManager>();
    // Leaves exactly one life, so that the defeat reported next uses up the last one.
    lives.RemoveLives(lives.LivesAmount() - 1, "test");
    CurrentBoard()->OnGameFinished(CurrentBoard()->Index, false);
    RunFor(1);
    for (const char* button : {"GiveUp", "Again"}) TapButton(button), RunFor(1);
    ASSERT_TRUE(TapUntil(IsHome));
    EXPECT_EQ(lives.LivesAmount(), 0);
    EXPECT_EQ(Coins(), earned);

    Play(5);
    RunFor(3);
    // The level was requested with 0 lives. The new life arrives only afterwards, and from there
    // the player must find the way back into a level.
    lives.AddLives(1, "test");
    ComeHome();
    EXPECT_TRUE(TapUntil(IsPlaying));
    // At least one error proves that the missing reference was noticed. The upper limit of 19
    // catches an error that is repeated in every frame.
    EXPECT_THAT(log.errors, testing::SizeIs(testing::AllOf(testing::Gt(0u), testing::Lt(20u))));
}

}  // namespace
