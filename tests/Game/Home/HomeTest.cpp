/*
 * Plays the whole game with simulated input and time and checks how the home screen reacts:
 * building the street, scrolling it, starting levels, queued windows, widgets and flying items. A
 * typical test launches the game, sets levels and street progress through services, enters home,
 * then taps or drags and lets time run before it looks at the result. Input and running time
 * belong together, since a tap or a drag shows its effect only after some frames. The scene is
 * read through the names of visible buttons, the locations shown by the street controller and the
 * collected log lines.
 */
#include "Core/Basics/Time/Time.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlyItem.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Screens/Tooltips/Tooltip.h"
#include "Game/Bank/BankManager.h"
#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/Home/LocationProgressWindow.h"
#include "Game/Home/MetaState.h"
#include "Game/Home/WidgetFace.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

/// Tests the home screen with the taps and drags of a player.
class HomeTest : public GameFixture {
protected:
    HomeTest() { DisableEvents(); }

    static LocationsManager& Locations() { return Service<LocationsManager>(); }
    // Returns the first active button of that name in any scene root, or null. A button that
    // exists but is inactive counts as missing, so tests can use a null result to check that
    // something is hidden. Callers that dereference the result at once rely on the button being
    // visible at that moment.
    static SceneObject* FindVisible(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Selectable* button : root->GetAllInChildren<Selectable>()) {
                if (button->Owner().Name == name && button->IsActive()) return &button->Owner();
            }
        }
        return nullptr;
    }
    // Gives the text of the first tooltip found in the scene, or an empty text while none is
    // there. It relies on each tooltip having a label below it.
    static std::string Hint() {
        for (const auto& root : Current<Scene>().Roots()) {
            if (const auto* bubble = root->GetInChildren<Tooltip>())
                return bubble->Owner().GetInChildren<Label>()->Text;
        }
        return "";
    }
    // Moves the finger sideways in ten equal steps of 0.02 seconds and lifts it without a rest, so
    // it still has speed at the end. Drag(-600) moves 60 units per step, from x = 540 to -60,
    // which brings the next location into view. The last second lets the street settle before the
    // caller checks it.
    void Drag(float distance) {
        const Vector2 from{540, 900};
        Current<Input>().Press(from);
        for (int step = 1; step <= 10; ++step)
            Current<Input>().Move(from + Vector2{distance * step / 10, 0}), RunFor(0.02);
        Current<Input>().Lift(from + Vector2{distance, 0});
        RunFor(1);
    }
    // Uses the camera of the object's own layer, so the result is comparable with touch positions
    // both for interface elements and for things in the street.
    static Vector2 OnScreen(const SceneObject& object) {
        return Camera::Of(object.Layer)->WorldToScreen(object.GetTransform().Position());
    }
    const LogLines log;
};

TEST_F(HomeTest, PlayerBuildsAfterTheThirdLevelAndThenPlaysOn) {
    Start(1);
    // After the first two wins, Next must lead straight to another board, which the assertion at
    // the top of the following pass checks. After the third win it must lead home instead, so no
    // board is expected behind the loop.
    for (int level = 1; level <= 3; ++level) {
        ASSERT_TRUE(CurrentBoard()) << level;
        Win();
        RunFor(1.5);
        ASSERT_TRUE(TapButton("Next"));
        RunFor(3);
    }
    ASSERT_FALSE(CurrentBoard());
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 3);
    EXPECT_FALSE(FindVisible("Play")) << "The button Play should be hidden while there is something to build";
    ASSERT_TRUE(FindVisible("Build"));
    auto& street = ContainerContext::Get()->Resolve<LocationController>();
    // Taken before the drag, because the upgrade target moves on the screen along with the street.
    // The comparison below is exact: even a small shift would mean that the street scrolled.
    const Vector2 position = OnScreen(*street.LocationUpgradeTarget());
    Drag(-600);
    EXPECT_EQ(OnScreen(*street.LocationUpgradeTarget()).x, position.x)
        << "The street should not scroll while there is something to build";
    Build();
    RunFor(1);
    EXPECT_EQ(Locations().CurrentLocationStepIndex(), 1);
    ASSERT_TRUE(TapButton("Play"));
    RunFor(2);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_EQ(Levels().CurrentLevel(), 4);
    EXPECT_THAT(log.errors, testing::IsEmpty());
    // Warnings do not make the check of the errors fail, so these two are searched for by a part
    // of their text.
    for (const char* warning : {"race condition", "CANCELLED"})
        EXPECT_THAT(log.warnings, testing::Not(testing::Contains(testing::HasSubstr(warning))));
}

/// The player taps quickly with two thumbs. The button Play appears under them, either because the loading screen
/// closes or because there is nothing left to build.
TEST_F(HomeTest, PlayButtonIgnoresTapsUntilThePlayerCanHaveSeenIt) {
    // Taps every 0.15 seconds until Play has been seen four times, for at most 200 taps or 30
    // seconds. The count rises after a tap, so the first counted one may have come before the
    // button. The three that follow come within 0.3 seconds of the first sight of Play and must
    // all be ignored.
    const auto tapUntilPlayAppears = [this] {
        int lateTaps = 0;
        for (int tap = 0; lateTaps < 4 && tap < 200; ++tap) {
            // Even taps land at x = 610 and odd ones at x = 470, which is 70 units to either side
            // of the middle at 540.
            Current<Input>().Tap({tap % 2 ? 470.0f : 610.0f, 320});
            RunFor(0.15);
            // Play may already be visible while input is still blocked. Such taps prove nothing
            // about the button and are not counted.
            if (FindVisible("Play") && Current<Input>().IsInterfaceEnabled()) ++lateTaps;
        }
        EXPECT_EQ(lateTaps, 4);
        // Gives a level that one of the taps had started the time to show its board, so that the
        // next check can notice it.
        RunFor(1);
        EXPECT_FALSE(CurrentBoard()) << "No level should start";
        EXPECT_TRUE(TapButton("Play"));
        RunFor(2);
        EXPECT_TRUE(CurrentBoard()) << "The level should start once the player has had time to see the button";
    };
    Start(5);
    // Leaves the board of level 5 for home, so Play appears when the loading screen closes. The
    // second half of the test covers the other case, in which the taps first have to finish the
    // building.
    Service<IHomeScreen>().Enter();
    tapUntilPlayAppears();
    Win();
    RunFor(1.5);
    ASSERT_TRUE(TapButton("Next"));
    RunFor(3);
    ASSERT_TRUE(FindVisible("Build"));
    tapUntilPlayAppears();
}

/// The player taps on one spot all the time, for example to build, and Play appears there.
TEST_F(HomeTest, PlayStartsALevelSoonAfterItAppearsEvenIfThePlayerNeverStopsTapping) {
    Start(5);
    Service<IHomeScreen>().Enter();
    int ignoredTaps = 0;
    // At one tap every 0.4 seconds, the loop gives up after 40 seconds. If Play never reacted, the
    // count would grow far beyond the allowed three.
    for (int tap = 0; tap < 100; ++tap) {
        Current<Input>().Tap({540, 320});
        RunFor(0.4);
        const bool isWaiting = FindVisible("Play") && Current<Input>().IsInterfaceEnabled();
        // Once Play has been seen, its absence or blocked input means that a tap has worked. With
        // the limit of three ignored taps, the tap 0.8 seconds after the first sight of Play must
        // start the level at the latest.
        if (ignoredTaps > 0 && !isWaiting) break;  // the level starts
        ignoredTaps += isWaiting;
    }
    EXPECT_THAT(ignoredTaps, testing::AllOf(testing::Ge(1), testing::Le(3)));
    RunFor(2);
    EXPECT_TRUE(CurrentBoard());
}

TEST_F(HomeTest, PlayerCanLookAroundAndFinishALocation) {
    Launch().Forget();
    RunFor(1);
    Levels().SetCurrentLevel(11);
    const auto& all = Service<LocationsConfig>().Locations;
    // Leaves the first location one level short of its end, so that a single further level
    // finishes it later in the test.
    Locations().AddProgress(all[0].TotalRequiredLevelsAmount() - 1);
    // Levels that are not processed yet would give the player something to build, and then the
    // street would not scroll.
    Locations().ClearNotProcessedLevels();
    Service<IHomeScreen>().Enter();
    RunFor(3);
    // Resolves the controller at each use instead of keeping a reference, because the test enters
    // home a second time below.
    const auto street = []() -> LocationController& { return ContainerContext::Get()->Resolve<LocationController>(); };
    EXPECT_EQ(street().ShownLocation(), &all[0]);
    EXPECT_FALSE(FindVisible("Previous"));
    EXPECT_FALSE(FindVisible("Barrier"));
    ASSERT_TRUE(TapButton("Next"));
    RunFor(1);
    EXPECT_EQ(street().ShownLocation(), &all[1]);
    ASSERT_TRUE(TapButton("Barrier"));
    RunFor(1);
    EXPECT_EQ(Hint(), "This place opens at level 12.");
    RunFor(3);  // until the hint has disappeared
    // Each drag must move the street by exactly one location. The loop starts at index 2, since
    // the button Next has already led to index 1.
    for (size_t next = 2; next < all.size(); ++next) {
        Drag(-600);
        EXPECT_EQ(street().ShownLocation(), &all[next]);
    }
    Drag(-600);
    EXPECT_FALSE(street().ShownLocation())
        << "After the last location, the street should show the view \"coming soon\"";
    EXPECT_FALSE(FindVisible("Next"));
    // The first drag pushes against the end of the street, and the second one goes back by only
    // 100 units. The view after the last location, for which the shown location is null, must stay
    // after both.
    Drag(-600);
    Drag(100);
    EXPECT_FALSE(street().ShownLocation())
        << "Neither a drag beyond the end of the street nor a short one should scroll to another location";

    // Adds the missing level, so there is something to build again. Home must then open at the
    // first location, although the player had scrolled to the end of the street before.
    Locations().AddProgress(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    EXPECT_EQ(street().ShownLocation(), &all[0]);
    Build();
    RunFor(2);
    // Closes the celebration of the finished location. Only then does the street move on to the
    // second one.
    ASSERT_TRUE(TapButton("Panel"));
    RunFor(4);
    EXPECT_EQ(street().ShownLocation(), &all[1]);
    EXPECT_TRUE(FindVisible("Play"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// A mouse may send many moves in one frame, and a resting finger sends none.
TEST_F(HomeTest, StreetKeepsTheSpeedOfTheDrag) {
    Start(10);
    ComeHome();
    CloseAll();
    const auto& street = ContainerContext::Get()->Resolve<LocationController>();
    const auto& all = Service<LocationsConfig>().Locations;
    // The rows depend on each other, since each drag starts at the location where the last one
    // ended. The first two scroll from index 0 to 1 and from 1 to 2. The third rests for half a
    // second before the finger is lifted, so it has lost its speed and stays at 2.
    constexpr struct {
        int movesInAFrame;
        double pause;
        size_t shown;
    } drags[] = {{1, 0, 1}, {10, 0, 2}, {1, 0.5, 2}};
    for (const auto& [movesInAFrame, pause, shown] : drags) {
        Vector2 finger{800, 900};
        Current<Input>().Press(finger);
        for (int frame = 0; frame < 8; ++frame) {
            // The finger travels 50 units in each frame, either in one move or in ten moves of 5
            // units. Both must scroll alike, so the speed has to come from the whole frame: the
            // last move alone would give a tenth of it.
            for (int move = 0; move < movesInAFrame; ++move)
                Current<Input>().Move(finger -= Vector2{50.0f / static_cast<float>(movesInAFrame), 0});
            // Steps single frames, so that the number of moves in each frame is exactly the one
            // from the table.
            Current<Loop>().Step(1.0f / 60);
        }
        RunFor(pause);
        Current<Input>().Lift(finger);
        RunFor(1);
        EXPECT_EQ(street.ShownLocation(), &all[shown]);
    }
}

/// The game has ended before the player could close the celebration.
TEST_F(HomeTest, MissedCelebrationIsShownAtTheFinishedLocation) {
    Launch().Forget();
    RunFor(1);
    Levels().SetCurrentLevel(14);
    const auto& all = Service<LocationsConfig>().Locations;
    // One level more than the first location needs. CompleteLocation then makes the second
    // location the current one, while the celebration of the first has not been shown yet.
    Locations().AddProgress(all[0].TotalRequiredLevelsAmount() + 1);
    Locations().CompleteLocation();
    Locations().ClearNotProcessedLevels();
    ComeHome();
    const auto& street = ContainerContext::Get()->Resolve<LocationController>();
    // Home must open at the finished location because its celebration is still due, even though
    // the progress already belongs to the next one.
    EXPECT_EQ(street.ShownLocation(), &all[0]);
    ASSERT_TRUE(TapButton("Panel"));
    RunFor(4);
    EXPECT_EQ(street.ShownLocation(), &all[1]);
    EXPECT_TRUE(FindVisible("Play"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(HomeTest, AutomaticWindowsWaitUntilTheCoinsHaveLanded) {
    Start(10);
    ComeHome();
    CloseAll();
    const auto isFlying = [] { return Service<FlySystem>().FlightCanvas()->GetInChildren<UIFlyItem>() != nullptr; };
    // Grants 50 coins that fly in from the given anchor, and runs a few frames so that they are in
    // the air. Without the assertion, the checks below could pass simply because nothing was
    // flying.
    const auto begin = [&] {
        Service<ItemManager>().Apply(
            {{ConsumablePack(Service<GameItemConfig>().Hard, 50)}, "test", {}, FlyFrom("fly.item.spawn")});
        RunFor(0.1);
        ASSERT_TRUE(isFlying());
    };
    begin();
    const auto news = std::make_shared<WindowModel>("interface/blank-window");
    Service<IActionQueue>().Enqueue("PlayersDuelShowAction", std::make_shared<WindowDisplayAction>(news));
    // Looks before each step of 0.05 seconds, so the window must stay closed from the moment it is
    // queued until the last coin has landed. It then has half a second to open.
    for (; isFlying(); RunFor(0.05)) ASSERT_FALSE(Service<WindowManager>().IsShowing());
    RunFor(0.5);
    ASSERT_TRUE(Service<WindowManager>().IsShowing());
    // The first window has to be gone before the second half, which taps a button of the home
    // screen.
    Service<WindowManager>().Hide(*news);
    RunFor(1);

    begin();
    Service<IActionQueue>().Enqueue("RestoreRewards", std::make_shared<WindowDisplayAction>(
                                                          std::make_shared<WindowModel>("interface/blank-window")));
    // Another automatic window is now waiting in the queue. The settings must open within 0.1
    // seconds all the same, and the coins must still be in the air then, or the check would say
    // nothing about waiting.
    ASSERT_TRUE(TapButton("Settings"));
    RunFor(0.1);
    EXPECT_TRUE(Service<WindowManager>().Find("SettingsWindowModel") && isFlying())
        << "A window that the player opens should not wait for flying coins";
}

TEST_F(HomeTest, WidgetsThatAskForAttentionShowTheTimeLeft) {
    Start(20);
    ComeHome();
    PlayersDuel& duel = Service<PlayersDuelManager>().Duel();
    WinStreak& streak = Service<WinStreakManager>().Streak();
    duel.Start();
    streak.Launch(TimeMachine::NowUnixSeconds());
    RunFor(3);
    CloseAll();
    std::vector<std::string> shown;
    for (const auto& root : Current<Scene>().Roots()) {
        for (const WidgetFace* face : root->GetAllInChildren<WidgetFace>()) {
            // Only widgets in the state "calls" ask for attention. Inactive labels in their chip
            // are left out below, since the player does not see them.
            if (face->Owner().Get<StateViewContainer>()->State() != "calls") continue;
            for (const Label* label : face->Owner().Find("Chip")->GetAllInChildren<Label>())
                if (label->IsActive()) shown.push_back(label->Text);
        }
    }
    // No time passes between collecting the texts and reading the countdowns, so both sides show
    // the same second. The order is left open because it depends on the scene, but a third calling
    // widget would fail the test.
    EXPECT_THAT(shown, testing::UnorderedElementsAre(Time::WidgetFormat(duel.DuelCountdown()),
                                                     Time::WidgetFormat(streak.Countdown())));
}

TEST_F(HomeTest, WidgetsReturnToTheirPositionsWithTheHUD) {
    Launch().Forget();
    RunFor(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    const auto positions = [] {
        std::vector<float> all;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const UIModuleRoot* slot : root->GetAllInChildren<UIModuleRoot>())
                all.push_back(OnScreen(slot->Owner()).x);
        }
        return all;
    };
    const std::vector<float> before = positions();
    ASSERT_EQ(before.size(), 3u) << "There should be slots for events, for offers, and for widgets above all screens";
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::HIDE));
    RunFor(1);
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::SHOW));
    RunFor(1);
    // The comparison is exact and covers every slot in scene order, so a slot that came back only
    // nearly to its place would fail.
    EXPECT_EQ(positions(), before);
}

TEST_F(HomeTest, CounterOpensOtherScreensOrSaysWhyTheyAreClosed) {
    Launch().Forget();
    RunFor(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    const auto& bank = Service<BankManager>();
    const auto go = [&](const char* to) {
        EXPECT_TRUE(TapButton(to)) << to;
        RunFor(1);
    };
    go("Bank");
    EXPECT_TRUE(bank.IsCurrent());
    EXPECT_FALSE(FindVisible("Play"));
    go("Leagues");
    EXPECT_EQ(Hint(), "The leagues open at level 15.") << "A closed screen should show when it opens";
    EXPECT_TRUE(bank.IsCurrent()) << "The player should stay in the bank if the other screen is closed";
    // The hint from the tap on Leagues is only a second old and still on the screen, so this tap
    // also checks that the bubble lets input through.
    go("Home");
    EXPECT_FALSE(bank.IsCurrent()) << "The hint should not block the way home";
    // The coin counter is a second way into the bank and must lead to the same screen as the
    // button.
    go("Coins");
    EXPECT_TRUE(bank.IsCurrent());
    go("Home");
    EXPECT_FALSE(bank.IsCurrent());
    EXPECT_TRUE(FindVisible("Play"));
}

TEST_F(HomeTest, ItemsHaveATargetToFlyToOnEveryScreen) {
    Start(24);
    ComeHome();
    // Gives the name of the object that is registered as the target for the item, or "nowhere" if
    // there is no anchor for its id.
    const auto flyTo = [](const ItemReference& item) {
        const BaseSceneAnchor* target = Current<AnchorManager>().GetAnchor(item.Guid());
        return target ? target->Owner().Name : "nowhere";
    };
    const auto& items = Service<GameItemConfig>();
    for (const ItemReference& item : Service<LeaguesItemProvider>().Items()) EXPECT_NE(flyTo(item), "nowhere");
    for (const ItemReference& item : items.Items) {
        if (item != items.NoAds) EXPECT_NE(flyTo(item), "nowhere") << item.AssetName();
    }
    const auto magnet = ItemReference(Current<Assets>().Find("items/magnet")->guid);
    EXPECT_EQ(flyTo(magnet), "Play");
    ASSERT_TRUE(TapButton("Bank"));
    RunFor(1);
    // Play is not there in the bank, so the magnet needs another target, at the horizontal
    // position of the button Home with a tolerance of 9 units. Back at home, the target must be
    // Play again.
    EXPECT_NEAR(OnScreen(Current<AnchorManager>().GetAnchor(magnet.Guid())->Owner()).x,
                OnScreen(*FindVisible("Home")).x, 9);
    ASSERT_TRUE(TapButton("Home"));
    RunFor(1);
    EXPECT_EQ(flyTo(magnet), "Play");
}

/// Records which windows open, and which of them open on top of another.
class WindowRecorder final : public Object {
    DESCRIBED(WindowRecorder)
public:
    // Class names of the windows in the order in which they opened, with repeats, so that a test
    // can count them.
    std::vector<std::string> opened;
    // Entries such as "B over A", where A is the window opened last among those still open. It
    // stays empty as long as each window waits for the one before it.
    std::vector<std::string> overOthers;

private:
    // Looks at the open windows before it adds the new one, since otherwise each window would seem
    // to lie on top of itself.
    void OnShow(const WindowEvent& event) {
        const std::string name(event.Model->ClassName());
        if (!_open.empty()) overOthers.push_back(name + " over " + _open.back());
        opened.push_back(name);
        _open.push_back(name);
    }
    void OnHide(const WindowEvent& event) { std::erase(_open, std::string(event.Model->ClassName())); }
    std::vector<std::string> _open;
};
// Both handlers listen to the start of showing and hiding, not to the end. A window may therefore
// open while the previous one is still closing without counting as on top of it.
DESCRIBE(WindowRecorder) {
    is.On<&WindowRecorder::OnShow>(WindowEvent::SHOW_INITIATION);
    is.On<&WindowRecorder::OnHide>(WindowEvent::HIDE_INITIATION);
}

/// A location is finished, a break with an advert is due, and so are several offers.
TEST_F(HomeTest, AutomaticWindowsOpenOneAfterAnother) {
    Start(30);
    RunFor(60);
    Locations().AddProgress(Service<LocationsConfig>().Locations[0].TotalRequiredLevelsAmount() - 1);
    Locations().ClearNotProcessedLevels();
    Win();
    // Waits up to 20 seconds for Next. The result of the tap on Leave is ignored, because an
    // advert may or may not come up here.
    for (int wait = 0; wait < 20 && !FindVisible("Next"); ++wait) {
        RunFor(1);
        TapButton("Leave");  // an advert between two levels
    }
    MoveClock(2000);
    // Made only after the level has ended, so an advert that was left on the way to Next does not
    // count. The numbers below cover what opens from home on.
    const auto recorder = Current<RootContainer>().container->Make<WindowRecorder>();
    ASSERT_TRUE(TapButton("Next"));
    RunFor(3);
    // Plays the part of the player for a minute: holds Build whenever it is visible and closes
    // whatever window has come up, so that the next one in the queue gets its turn.
    for (int second = 0; second < 60; ++second) {
        if (const SceneObject* build = FindVisible("Build")) Current<Input>().Press(OnScreen(*build));
        RunFor(1);
        for (const char* button : {"Panel", "Leave", "Take", "Close"}) {
            if (FindVisible(button)) TapButton(button);
        }
    }
    Current<Input>().Lift({});
    EXPECT_THAT(recorder->overOthers, ElementsAre());
    const auto count = [&](const char* window) { return std::ranges::count(recorder->opened, window); };
    EXPECT_EQ(count("InterstitialScreenModel"), 1);
    EXPECT_EQ(count("OfferWindowModel"), 1) << testing::PrintToString(recorder->opened);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(HomeTest, CoinCounterWaitsForTheCoinsThatFlyToIt) {
    // Reads the amount shown for the coins, which may differ from the amount the player owns. It
    // is empty if no such counter is in the scene.
    const auto counter = [] {
        for (const auto& root : Current<Scene>().Roots()) {
            for (const auto* view : root->GetAllInChildren<ItemAmountView>()) {
                if (view->Item() == Service<GameItemConfig>().Hard)
                    return view->Owner().Find("Label")->Get<Label>()->Text;
            }
        }
        return std::string();
    };
    Start(5);
    Win();
    RunFor(1.5);
    ASSERT_TRUE(TapButton("Next"));
    RunFor(3);
    Current<Input>().Press(OnScreen(*FindVisible("Build")));
    // The finger slides away from the button but stays down, and building must go on until Play
    // appears.
    Current<Input>().Move({});
    for (int wait = 0; wait < 100 && !FindVisible("Play"); ++wait) RunFor(0.1);
    Current<Input>().Lift({});
    // The player already owns the 4 coins of the won level, 50 + 4 = 54, while the counter still
    // shows 50 until they arrive.
    EXPECT_EQ(Coins(), 54);
    EXPECT_EQ(counter(), "50");
    const auto flying = [] { return Service<FlySystem>().FlightCanvas()->GetAllInChildren<UIFlyItem>().size(); };
    for (int wait = 0; wait < 50 && flying() == 0; ++wait) RunFor(0.02);
    EXPECT_EQ(flying(), 2u) << "Only two coins should fly, since the supplies are already used for building";
    RunFor(3);
    EXPECT_EQ(counter(), "54");
}

/// Whenever the game is killed, every won level counts once for the street, and the reward of each location is paid
/// once.
TEST_F(HomeTest, KillingTheGameNeitherLosesNorDuplicatesProgress) {
    const int first = 10;
    int64_t coins = 50;
    for (int round = 0; round < 12; ++round) {
        // The first argument grows from 5 to 247 over the twelve rounds, so the game is stopped at
        // different points. Each round launches it again and goes on with what the earlier ones
        // have saved.
        PlayUntilKilled(5 + 22 * round, round * 1731, [&](const auto& reportStep) {
            // Splits the time into steps of 0.1 seconds and reports each one, so that the game can
            // be killed in the middle of a win, a build or a celebration.
            const auto play = [&](double seconds) {
                for (double time = 0; time < seconds; time += 0.1) RunFor(0.1), reportStep();
            };
            Launch().Forget();
            RunFor(2);
            if (Levels().CurrentLevel() < first) Levels().SetCurrentLevel(first);  // until this level has been saved
            // Has no exit of its own and runs until the game is killed. The results of the taps
            // are ignored, because after a kill the game may resume in a state without these
            // buttons.
            while (true) {
                Service<LevelStarter>().Play(Levels().GetCurrentLevelConfig());
                play(1.5);
                Win();
                play(1.5);
                TapButton("Next");
                play(2);
                if (const SceneObject* build = FindVisible("Build")) Current<Input>().Press(OnScreen(*build));
                play(6);
                Current<Input>().Lift({});
                TapButton("Panel");
                play(2);
            }
        });
    }
    // Starts the game once more without a kill and closes a celebration that may still be due, so
    // that its reward is paid before the coins are counted.
    Launch().Forget();
    RunFor(4);
    TapButton("Panel");
    RunFor(3);
    const int won = Levels().CurrentLevel() - first;
    int built = 0;
    for (const LocationConfig& location : Service<LocationsConfig>().Locations) {
        const LocationRecord* record = Locations().LocationsRecord().TryGet(location.Id);
        if (!record) continue;
        built += record->CompletedLevels();
        if (record->State() == LocationState::Completed) coins += location.Reward[0].Value;
    }
    EXPECT_GT(won, 0);
    // A smaller sum would mean that a won level was lost for the street, a larger one that it was
    // counted twice.
    EXPECT_EQ(built, won);
    EXPECT_FALSE(Locations().HasRewards());
    // The coins are the 50 from the start, 4 for each win and the reward of each completed
    // location. With 3 wins and no completed location, that makes 62.
    EXPECT_EQ(Service<ItemManager>().Amount(Service<GameItemConfig>().Hard), coins + 4 * won);
}

}  // namespace
