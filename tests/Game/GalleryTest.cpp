/*
 * Walks through the game's levels, windows and events and saves pictures at chosen moments. A test
 * starts a level or enters the home screen, brings a service into the wanted state, lets time pass
 * with RunFor and calls Save. Without a folder for pictures, some tests skip themselves, while the
 * others still check that buttons can be tapped and that no errors are logged. The waiting times
 * are part of the result: many of them stop in the middle of an animation, so changing one changes
 * what the later pictures show.
 */
#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Rewards/RewardScreen.h"
#include "Core/Screens/UI/CameraStack.h"
#include "Core/Screens/UI/SafeArea.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Screens/Windows/TimeoutScreen.h"
#include "Core/Services/Testers/TestersPanel.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Device/Device.h"
#include "Engine/Interface/TextInput.h"
#include "Fakes.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/Bank/IBankManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/Board/Boards.h"
#include "Game/Duel/DuelManager.h"
#include "Game/Gallery.h"
#include "Game/GameFixture.h"
#include "Game/Home/MetaState.h"
#include "Game/Items/GameItems.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Level/OutOfSpaceConfig.h"
#include "Game/Lives/RefillLivesWindow.h"
#include "Game/Offers/OfferManager.h"
#include "Game/PlayerProfile/PlayerProfileWindow.h"
#include "Game/Settings/SettingsWindow.h"
#include "Game/Store/PracticeStore.h"
#include "Game/Store/PurchaseManager.h"
#include "Game/Tricks/TrickStock.h"
#include "Game/Tricks/TrickUnlockWindow.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

/// Opens every window of the game with real content.
class GalleryTest : public GameFixture {
protected:
    // Runs after each test, so a text without a translation fails the test whose windows asked for
    // it.
    void TearDown() override {
        EXPECT_THAT(LogLines::others, testing::Not(testing::Contains(testing::HasSubstr("no localization for key"))));
    }
    void Save(const std::string& name) { gallery.Save(name); }

    // Runs one window through its whole life: open, picture, hide. The given seconds must cover
    // the opening, and the half second afterwards the closing, or the checks of completion fail.
    // It leaves the screen free for the next window.
    void Show(const std::string& name, const std::shared_ptr<WindowModel>& model, double seconds = 0.7) {
        SCOPED_TRACE(name);
        auto& windows = Service<WindowManager>();
        windows.Show(model);
        RunFor(seconds);
        EXPECT_TRUE(model->ShowCompletion().HasSucceeded());
        Save(name);
        windows.Hide(*model);
        RunFor(0.5);
        EXPECT_TRUE(model->HideCompletion().HasSucceeded());
    }

    // Seven blocks, as many as a hand holds by default, with no type occurring three times.
    static HandModel FullHand() {
        HandModel hand;
        for (const int type : {0, 0, 1, 2, 2, 5, 8}) hand.AddBlock(static_cast<BlockType>(type));
        return hand;
    }

    /// Saves pictures of every location, halfway through each of its steps and completed.
    void SaveStreet() {
        if (!gallery.IsOpen()) return;
        auto& record = Service<LocationsManager>().LocationsRecord();
        const auto& street = Service<LocationsConfig>().Locations;
        for (const LocationConfig& location : street) {
            record.SetCurrentLocationId(location.Id);
            // Sums up the levels of the finished steps. With steps of 4 and 6 levels, the pictures
            // show a progress of 0 + 2 and then 4 + 3.
            int built = 0;
            for (int step = 0; step < location.StepsCount(); ++step) {
                const int levels = location.StepsRequiredLevels[step];
                record.AddOrReplace(location.Id, built + levels / 2, LocationState::InProgress);
                // The record was changed directly, so the screen has to be told to show the new
                // state.
                Service<EventDispatcher>().Dispatch(LocationEvent(LocationEvent::UPDATED));
                RunFor(0.7);
                Save(fmt::format("street-{}-step-{}", location.Index, step + 1));
                built += levels;
            }
            record.AddOrReplace(location.Id, built, LocationState::Completed);
        }
        ComeHome();
        CloseAll();
        // The pictures go from the last location back to the first, with a tap on "Previous"
        // before each.
        for (size_t number = street.size(); number > 0; --number) {
            TapButton("Previous");
            RunFor(1);
            Save(fmt::format("street-{}-complete", number));
        }
    }

    // Finds the body of the testers' panel on the overlay canvas. The panel has to be open.
    static SceneObject& Panel() {
        return *Service<IUIManager>().GetCanvas(UILayer::Overlay)->GetInChildren<TestersPanel>()->Owner().Find("Body");
    }

    Gallery gallery{{1080, 1920}};
    const LogLines log;
};

TEST_F(GalleryTest, ShowsBoardsOfManySizes) {
    if (!gallery.IsOpen()) GTEST_SKIP() << "Only saves pictures: set GALLERY to a folder to run this test";
    Start(24);
    for (const GridPoint size : {GridPoint{1, 1}, {3, 3}, {5, 20}, {20, 5}, {8, 9}, {10, 13}, {25, 25}, {50, 50}}) {
        BoardConfig board = FullBoard(size.x, size.y);
        // If a size leaves no room for blocks, the board gets one tray of its own instead.
        if (board.Blocks.empty()) board.Trays = {Tray({0})};
        // The widest board of the list is also used to show a hand with 12 places.
        board.HandSize = size.x == 20 ? 12 : 7;
        // Plays the board under the number 24 without changing the game's own level.
        Service<LevelStarter>().Play({.Index = 24, .Boards = {board}});
        RunFor(2);
        Finger finger;
        // Two served blocks, so the picture shows the hand in use as well.
        for (int taps = 0; taps < 2; ++taps) {
            finger.TapNextBlock();
            RunFor(0.25);
        }
        Save(fmt::format("board-{}x{}", size.x, size.y));
    }
}

TEST_F(GalleryTest, ShowsTheFirstLevels) {
    if (!gallery.IsOpen()) GTEST_SKIP() << "Only saves pictures: set GALLERY to a folder to run this test";
    for (int level = 1; level <= 13; ++level) {
        Start(level);
        Save(fmt::format("level-{}", level));
    }
}

TEST_F(GalleryTest, ShowsThePagesOfTheGallery) {
    if (!gallery.IsOpen()) GTEST_SKIP() << "Only saves pictures: set GALLERY to a folder to run this test";
    Start(5);
    CameraStack::Instance()->Owner().Destroy();  // each page has its own cameras
    for (const Assets::Entry* sheet : Current<Assets>().Under("gallery/")) {
        if (!sheet->address.ends_with('s')) continue;  // the others are parts of pages
        LoadScene(sheet->address);
        RunFor(2.5);
        // The picture is named after the last part of the address: "gallery/buttons" gives
        // "sheet-buttons".
        Save("sheet-" + sheet->address.substr(sheet->address.rfind('/') + 1));
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheFirstStart) {
    // Must be set before the launch, which leads to the window for consent in this test.
    Current<DeviceFacts>().country = "DE";
    Launch().Forget();
    // Short enough to catch the loading screen before the window covers it.
    RunFor(0.05);
    Save("loading");
    RunFor(1.5);
    Save("consent");
    EXPECT_TRUE(TapButton("Accept"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsALevelUntilItIsWon) {
    Start(21);
    Save("level-hard");
    Start(5);
    Finger finger;
    // Winning moves the current level on from 5 and ends the loop. The limit of 200 taps keeps a
    // level that cannot be won from running forever.
    for (int taps = 0; taps < 200 && Levels().CurrentLevel() == 5; ++taps) {
        finger.TapNextBlock();
        RunFor(0.2);
        // The count starts at 0, so this is after the sixth tap.
        if (taps == 5) Save("level-served");
    }
    while (!CurrentBoard()->IsStabilized()) RunFor(0.1);
    for (const char* moment : {"level-won", "won-arrives", "won-counts"}) {
        // The pictures are taken 0.3, 0.6 and 0.9 seconds after the board has come to rest.
        RunFor(0.3);
        Save(moment);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheTricks) {
    Start(24);
    // A reference to the hand in play, so its count follows the taps below.
    const HandModel& hand = CurrentBoard()->Model().Hand;
    Finger finger;
    // Serves blocks until the hand holds four, which gives the tricks something to work on.
    // Matches may empty it again, hence the limit.
    for (int taps = 0; taps < 30 && hand.Count() < 4; ++taps) {
        finger.TapNextBlock();
        RunFor(0.6);
    }
    for (const char* trick : {"UpShelf", "Magnet", "Reshuffle"}) {
        EXPECT_TRUE(TapButton(trick));
        // Catches the trick halfway. The two seconds after the picture let it end before the next
        // button is tapped.
        RunFor(0.35);
        Save(std::string("trick-") + trick);
        RunFor(2);
    }
    EXPECT_TRUE(TapButton("Reshuffle"));
    RunFor(2);
    Save("trick-none-left");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheWindowsOfLevelsAndHome) {
    Start(24);
    Save("level");
    const auto& items = Service<GameItemConfig>();
    const Packs rewards{ConsumablePack(items.Soft, 36), ConsumablePack(items.Hard, 4)};
    Show("won", std::make_shared<WinWindowModel>(24, rewards));
    Show("won-without-advert", std::make_shared<WinWindowModel>(24, rewards, false));

    const HandModel hand = FullHand();
    const Pack price = ConsumablePack(items.Hard, Service<OutOfSpaceConfig>().Cost(2));
    Show("out-of-space", std::make_shared<OutOfSpaceWindowModel>(true, false, price, hand));
    Show("out-of-space-without-advert", std::make_shared<OutOfSpaceWindowModel>(false, false, price, hand));
    Show("try-again", std::make_shared<TryAgainWindowModel>(24, true));
    Show("try-again-free", std::make_shared<TryAgainWindowModel>(24, false));

    // The three states of lives build on each other: full, three fewer, then unlimited. Another
    // order would show other windows.
    Show("lives-full", std::make_shared<RefillLivesWindowModel>("gallery"));
    Service<LivesManager>().RemoveLives(3, "gallery");
    Show("lives", std::make_shared<RefillLivesWindowModel>("gallery"));
    // The time is in seconds: 5000 are 1 hour, 23 minutes and 20 seconds.
    Service<LivesManager>().AddUnlimitedLives(5000, "gallery");
    Show("lives-unlimited", std::make_shared<RefillLivesWindowModel>("gallery"));
    Show("settings", std::make_shared<SettingsWindowModel>(true));
    Show("settings-level", std::make_shared<SettingsWindowModel>(false));
    const ItemReference magnet = Service<TricksConfig>().Get(TrickType::Magnet).Item;
    Show("trick-unlock", std::make_shared<TrickUnlockWindowModel>(magnet, 2));
    Show("blank-window", std::make_shared<WindowModel>("interface/blank-window"));
    Show("player-profile", std::make_shared<PlayerProfileModel>("gallery"));
    // Show has hidden the window again, but typing needs an open one, so the profile is shown a
    // second time and hidden by hand.
    const auto profile = Service<WindowManager>().ShowInstant(std::make_shared<PlayerProfileModel>("gallery"));
    RunFor(0.5);
    const auto& name = *Service<IUIManager>().GetCanvas(profile->Layer)->GetInChildren<TextInput>();
    TapAt(name.Owner());
    RunFor(0.1);
    // Puts the caret behind the last letter, so that 15 backspaces clear a name of up to 15
    // characters.
    Current<Input>().PressKey(Input::Key::End);
    for (int letter = 0; letter < 15; ++letter) Current<Input>().PressKey(Input::Key::Backspace);
    Current<Input>().Type("Stinker7");
    RunFor(0.3);
    Save("player-profile-typing");
    Service<WindowManager>().Hide(*profile);
    RunFor(0.5);
    // Two rewards, so the screen needs "Take" twice: the first tap turns to the second reward, the
    // next one ends the screen.
    std::vector gifts{
        Reward({ConsumablePack(items.Hard, 20), ConsumablePack(magnet, 1), UnlimitedPack(items.Lives, 3600)}),
        Reward({ConsumablePack(items.Soft, 30)})};
    gifts[0].Group = "first";
    gifts[0].Items.push_back({.Pack = PermanentPack(items.NoAds, Acquired), .Special = true});
    const auto rewardScreen = std::make_shared<RewardScreenModel>(gifts, PurchaseTexts());
    Service<WindowManager>().Show(rewardScreen);
    for (const char* moment : {"reward-appears", "reward-opens", "reward-flies"}) {
        // string_view compares the characters; two plain pointers would compare addresses. The
        // pictures are taken after 0.3, 0.65 and 1 second.
        RunFor(moment == std::string_view("reward-appears") ? 0.3 : 0.35);
        Save(moment);
    }
    RunFor(1);
    Save("reward");
    EXPECT_TRUE(TapButton("Take"));
    RunFor(0.2);
    Save("reward-turns");
    RunFor(2);
    Save("reward-last");
    EXPECT_TRUE(TapButton("Take"));
    RunFor(1);
    Show("timeout", std::make_shared<TimeoutScreenModel>(0));

    // The no-break space keeps the amount on one line.
    const auto sheet = std::make_shared<PracticeStoreModel>(LocalizationText("bank.coins", {"30\u00a0000"}), "$99.99");
    Service<WindowManager>().ShowInstant(sheet);
    for (const char* state : {"offer", "waiting", "failed"}) {
        // Sets the states directly, so all three looks can be shown without making a purchase.
        sheet->OnState(state);
        RunFor(0.5);
        Save(std::string("store-") + state);
    }
    Service<WindowManager>().Hide(*sheet);
    RunFor(0.5);

    const auto alert = [&](const std::string& name, const std::shared_ptr<AlertModel>& model) {
        // Does not wait for the alert to end, since the picture has to be taken while it is
        // visible.
        Service<AlertManager>().ShowAlert(model).Forget();
        RunFor(1.9);
        Save(name);
    };
    alert("alert", std::make_shared<AlertModel>("ads.error.internet"));
    alert("alert-big", std::make_shared<BigAlertModel>("settings.id.copied"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheBank) {
    Start(5);
    Service<IBankManager>().Show("gallery").Forget();
    RunFor(2);
    Save("bank-in-level");
    const Product coins = *Service<PurchasingSettings>().Config()->Get("streetkitchen.coins.2");
    // Started without waiting for the result: the practice store first asks the player, and
    // "Later" below is the answer.
    Service<PurchaseManager>().Purchase("bank", coins, {.Category = "bank", .Item = "coins.2"}).Forget();
    RunFor(1);
    Save("bank-purchase");
    EXPECT_TRUE(TapButton("Later"));
    RunFor(1);
    EXPECT_TRUE(TapButton("Close"));
    RunFor(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    EXPECT_TRUE(TapButton("Bank"));
    RunFor(2);
    Save("bank");
    // A swipe to the left: ten moves of 90 pixels take the finger from x = 900 to x = 90 within
    // 0.2 seconds, where it is lifted.
    Current<Input>().Press({900, 900});
    for (int step = 0; step < 10; ++step) {
        Current<Input>().Move({900.0f - static_cast<float>(step) * 90, 900});
        RunFor(0.02);
    }
    Current<Input>().Lift({90, 900});
    RunFor(1);
    Save("bank-coins");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheHelpAfterLosingAHardLevel) {
    Start(20);
    // Searches upwards from 20 for the first hard level, so the test does not depend on where the
    // hard ones are.
    int hard = 20;
    while (Levels().GetLevelConfig(hard).Type != LevelType::Hard) ++hard;
    Play(hard);
    const Handle help = Service<ILossHelp>().Offer();
    EXPECT_TRUE(help);
    const Pack price = ConsumablePack(Service<GameItemConfig>().Hard, Service<OutOfSpaceConfig>().Cost(0));
    Show("out-of-space-hard", std::make_shared<OutOfSpaceWindowModel>(true, true, price, FullHand()));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsAdverts) {
    DisableEvents();
    Start(48);
    Save("advert-banner");
    // The notch is simulated for the whole program, so it is switched off again right after the
    // picture.
    SafeArea::SetSim(SimDevice::iPhoneX);
    RunFor(0.1);
    Save("advert-banner-notch");
    SafeArea::SetSim(SimDevice::None);
    Service<IAdvertManager>().Watch("AdRefillLives").Forget();
    // The advert keeps running between the pictures, which come 1, 4.5, 6.7 and 8.7 seconds after
    // it was requested.
    for (const double seconds : {1.0, 3.5, 2.2, 2.0}) {
        RunFor(seconds);
        // The name holds the loop's time in whole seconds, including the time before the advert.
        // Changing an earlier wait therefore renames these files.
        Save("advert-" + std::to_string(std::lround(Current<Loop>().UnscaledTime())));
    }
    // Long enough for the advert to end before the home screen is entered.
    RunFor(60);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    for (int offers = 0; offers < 2; ++offers) {
        // Not checked, since there may be fewer than two windows to close.
        TapButton("Close");
        RunFor(1.7);
    }
    Save("advert-before");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheWinStreak) {
    // Keeps the other events from opening their windows in between. The streak is then launched by
    // hand.
    DisableEvents();
    Start(10);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    WinStreak& streak = Service<WinStreakManager>().Streak();
    streak.Launch(TimeMachine::NowUnixSeconds());
    RunFor(1.9);
    Save("streak-arrives");
    RunFor(3);
    Save("streak-start");
    EXPECT_TRUE(TapButton("Close"));
    RunFor(1);
    Save("streak-widget");
    streak.RegisterInEvent();
    const auto earn = [&](int tokens) {
        // Grants tokens through the ItemManager, as a reward would, so the event has to notice
        // them by itself.
        Service<ItemManager>().Apply({{ConsumablePack(streak.Config().Token, tokens)}, "gallery"});
    };
    earn(4);
    streak.ShowWindow();
    // Two seconds show the progress still moving, five more show where it stops.
    RunFor(2);
    Save("streak-drives");
    RunFor(5);
    Save("streak");
    EXPECT_TRUE(TapButton("Info"));
    RunFor(1);
    Save("streak-info");
    EXPECT_TRUE(TapButton("Understood"));
    RunFor(1);
    EXPECT_TRUE(TapButton("Take"));
    RunFor(3);
    Save("streak-gift");
    // With the 4 tokens from before, this makes 24. The long wait that follows lets the window go
    // through everything gained at once.
    earn(20);
    streak.ShowWindow();
    RunFor(14);
    Save("streak-end");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheDuel) {
    DisableEvents();
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    CloseAll();
    PlayersDuel& duel = Service<PlayersDuelManager>().Duel();
    duel.Start();
    RunFor(2);
    Save("duel-start");
    EXPECT_TRUE(TapButton("Go"));
    // Early enough to see the search; three seconds later, an opponent has been found.
    RunFor(1.2);
    Save("duel-search");
    RunFor(3);
    Save("duel-found");
    EXPECT_TRUE(TapButton("Info"));
    RunFor(1);
    Save("duel-info");
    EXPECT_TRUE(TapButton("Understood"));
    RunFor(1);
    EXPECT_TRUE(TapButton("Close"));
    RunFor(1);
    // The player's score is 9 from here on, which decides the results below.
    for (int win = 0; win < 9; ++win) duel.IncreaseScore();
    duel.OpponentScoreForTesters = 6;
    duel.ShowWindow("gallery");
    RunFor(4);
    Save("duel");
    TapButton("Close");
    RunFor(1);
    Save("duel-widget");
    // Against the player's 9, an opponent with 8 loses, one with 14 wins and one with 9 draws.
    for (const auto& [name, score] : {std::pair{"duel-win", 8}, {"duel-lose", 14}, {"duel-draw", 9}}) {
        duel.OpponentScoreForTesters = score;
        // Moves the clock forward by exactly the time that is left, so the duel ends now.
        TimeMachine::SetTimelapse(TimeMachine::Timelapse() + duel.DuelCountdown());
        RunFor(5);
        Save(name);
        EXPECT_TRUE(TapButton("Go"));
        RunFor(2);
        // A reward does not follow each result, so a missing button is no failure here.
        if (TapButton("Take")) RunFor(2);
        // Prepares the next round with a fresh duel and the same 9 points.
        duel.StartDuel();
        for (int win = 0; win < 9; ++win) duel.IncreaseScore();
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheOffers) {
    DisableEvents();
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    Save("offer-special");
    TapButton("Close");
    RunFor(1);
    Save("offer-widget");
    // Shows an offer by the name of its configuration. The ASSERT inside leaves just this lambda,
    // so after a missing offer the test goes on with the next one.
    const auto show = [&](const std::string& name, const std::string& picture) {
        const auto offer =
            Service<OfferManager>().TryGet(Current<Assets>().Load<OfferConfig>("offers/" + name)->Reference());
        ASSERT_TRUE(offer) << name;
        offer->Display("gallery");
        RunFor(1);
        Save("offer-" + picture);
        TapButton("Close");
        RunFor(1);
    };
    // Reports wins without playing. The piggy bank is pictured after 13 of them and again, full,
    // after 26.
    for (int win = 0; win < 13; ++win) Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 20));
    show("piggy", "piggy");
    for (int win = 0; win < 13; ++win) Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 20));
    show("piggy", "piggy-full");
    Save("offer-widgets");
    for (const auto& controller : Service<OfferManager>().Controllers()) {
        const std::string name = controller->Config->Name();
        // Makes these three offers available at once, instead of waiting until their own
        // conditions are met.
        if (name == "dishes" || name == "film" || name == "quiet") controller->Produce("gallery");
    }
    show("dishes", "dishes");
    // `show` has closed the offer, so it is displayed again to open its present and to buy it.
    Service<OfferManager>()
        .TryGet(Current<Assets>().Load<OfferConfig>("offers/dishes")->Reference())
        ->Display("gallery");
    RunFor(1);
    EXPECT_TRUE(TapButton("Present"));
    RunFor(1);
    Save("offer-dishes-gift");
    RunFor(3);
    // From here on, purchases go through without the store's question.
    Service<PracticeStore>().AsksPlayer = false;
    EXPECT_TRUE(TapButton("Buy"));
    RunFor(2);
    EXPECT_TRUE(TapButton("Take"));
    // Eight pictures in two seconds follow the change to the next stage of the offer.
    for (int moment = 1; moment <= 8; ++moment) {
        RunFor(0.25);
        Save("offer-dishes-next-" + std::to_string(moment));
    }
    TapButton("Close");
    RunFor(1);
    const auto film = Service<OfferManager>().TryGet(Current<Assets>().Load<OfferConfig>("offers/film")->Reference());
    ASSERT_TRUE(film);
    film->Display("gallery");
    RunFor(1);
    Save("offer-film");
    EXPECT_TRUE(TapButton("Help"));
    RunFor(1);
    Save("offer-film-info");
    TapButton("Close");
    RunFor(1);
    // Adverts are no longer played, so each tap on "Watch" leads on to the reward within three
    // seconds.
    Service<PracticeAdverts>().ShowsAdverts = false;
    for (int count = 0; count < 3; ++count) {
        EXPECT_TRUE(TapButton("Watch"));
        RunFor(3);
        if (TapButton("Take")) RunFor(2);
    }
    Save("offer-film-continued");
    TapButton("Close");
    RunFor(1);
    show("quiet", "quiet");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsHomeWithAllEventsAndTheStreet) {
    Start(30);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    CloseAll();
    // Answers the window of one event and then closes whatever else has opened, so the next event
    // starts from a free home screen.
    const auto accept = [&](const char* button) {
        RunFor(3);
        EXPECT_TRUE(TapButton(button)) << button;
        RunFor(5);
        CloseAll();
    };
    WinStreak& streak = Service<WinStreakManager>().Streak();
    streak.Launch(TimeMachine::NowUnixSeconds());
    accept("Close");
    // Follows after the window is closed: launching offers the streak, and this call joins it.
    streak.RegisterInEvent();
    Service<PlayersDuelManager>().Duel().ShowWindow("gallery");
    accept("Go");
    Service<AngryGuestManager>().AngryGuests().front()->Start();
    accept("Accept");
    Save("home-full");
    TapButton("Settings");
    // Early enough to show the home screen behind a window that is still opening.
    RunFor(0.2);
    Save("home-full-behind");
    CloseAll();
    // Comes last because it overwrites the records of the locations and leaves each of them
    // completed.
    SaveStreet();
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheBattlePass) {
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    const auto pass = Service<BattlePassManager>().ActiveBattlePasses().front();
    // Grants tokens as a reward, so the pass and its widget are updated in the usual way.
    const auto earn = [&](int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(pass->Config().TokenItem, tokens)}, "gallery"});
    };
    // Waits for the window, saves it and closes it with the given button. The tap is checked,
    // since a window left open would cover the next picture.
    const auto save = [&](const std::string& name, const char* close = "Close") {
        RunFor(3);
        Save(name);
        EXPECT_TRUE(TapButton(close));
        RunFor(1);
    };
    save("pass-begins");
    // Windows of other events open after it.
    CloseAll();
    // The purchase screen is shown twice: here before any tokens are earned, and later with 12 of
    // them.
    pass->ShowPurchaseScreen("gallery");
    save("pass-ticket-early");
    earn(12);
    RunFor(0.1);
    Save("pass-widget");
    pass->ShowBattlePassScreen("gallery");
    // One opening gives two pictures: after 1.5 seconds while the progress moves, and after 4.5
    // seconds when `save` has waited 3 more.
    RunFor(1.5);
    Save("pass-drives");
    save("pass");
    pass->ShowPurchaseScreen("gallery");
    save("pass-ticket");
    pass->ShowInfoScreen();
    save("pass-info", "Go");
    Service<IBankManager>().Show("gallery").Forget();
    save("pass-bank");
    // Lets the purchase below succeed without a question, which opens the golden lane for the
    // pictures after it.
    Service<PracticeStore>().AsksPlayer = false;
    pass->Purchase("gallery").Forget();
    save("pass-bought", "Take");
    pass->Collect(0, BattlePassLane::Free).Forget();
    save("pass-treat", "Take");
    pass->ShowBattlePassScreen("gallery");
    RunFor(0.9);
    Save("pass-golden-opens");
    save("pass-golden");
    // Makes 212 tokens in all, for the picture of a full pass.
    earn(200);
    pass->ShowBattlePassScreen("gallery");
    save("pass-full");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheAngryGuest) {
    DisableEvents();
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    TapButton("Close");
    RunFor(1);
    const auto guest = Service<AngryGuestManager>().AngryGuests().front();
    guest->Start();
    // Like the helper for the battle pass, but the closing button has to be named, as the guest's
    // windows end with different ones.
    const auto save = [&](const std::string& name, const char* close) {
        RunFor(3);
        Save(name);
        EXPECT_TRUE(TapButton(close));
        RunFor(1.5);
    };
    const auto earn = [&](int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(guest->Config().TokenItem, tokens)}, "gallery"});
    };
    save("guest-orders", "Accept");
    save("guest-waits-furious", "Close");
    // One token is enough to change the guest's mood, so the same window is shown twice.
    earn(1);
    guest->ShowStage("gallery");
    save("guest-waits", "Close");
    // An hour later the time for the order is over, and the same call shows the lost challenge.
    TimeMachine::SetTimelapse(TimeMachine::Timelapse() + 3600);
    guest->ShowStage("gallery");
    save("guest-lost", "Close");
    Save("guest-widget");
    // Takes up the challenge again after the defeat, so that it can also be won.
    guest->AcceptChallenge();
    RunFor(1);
    TapButton("Close");
    RunFor(1);
    earn(5);
    guest->ShowStage("gallery");
    // Winning leads through two windows: the guest's thanks, then the tip.
    save("guest-won", "Thanks");
    save("guest-tip", "Take");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsLongNumbers) {
    if (!gallery.IsOpen()) GTEST_SKIP() << "Only saves pictures: set GALLERY to a folder to run this test";
    // Numbers with many digits show whether the texts still fit. Day is in seconds.
    constexpr int Level = 2468, Coins = 1234567, Day = 24 * 3600;
    Start(Level);
    const auto& items = Service<GameItemConfig>();
    const ItemReference magnet = Service<TricksConfig>().Get(TrickType::Magnet).Item;
    Packs riches{ConsumablePack(items.Hard, Coins), ConsumablePack(items.Soft, 12345), ConsumablePack(magnet, 125)};
    Service<ItemManager>().Apply({riches, "gallery"});
    RunFor(1);
    Save("long-level");
    // Added after the items were granted, so the player gets no unlimited lives from it; it
    // appears just in the windows.
    riches.push_back(UnlimitedPack(items.Lives, 30 * Day));
    Show("long-won", std::make_shared<WinWindowModel>(Level, riches));
    // Uses the first of the riches as a price, to get a cost of 1234567.
    Show("long-out-of-space", std::make_shared<OutOfSpaceWindowModel>(true, false, riches[0], FullHand()));
    Service<LivesManager>().AddUnlimitedLives(3 * Day, "gallery");
    Show("long-lives", std::make_shared<RefillLivesWindowModel>("gallery"));
    // Needs more time than the other windows before its opening is complete.
    Show("long-reward", std::make_shared<RewardScreenModel>(std::vector{Reward(riches)}, PurchaseTexts()), 3);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    CloseAll();
    Save("long-home");
    Service<LeaguesController>().SubmitScore(12345);
    EXPECT_TRUE(TapButton("Leagues"));
    RunFor(2);
    Save("long-leagues");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheWidgetsOfAllEvents) {
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    Service<WinStreakManager>().Streak().Launch(TimeMachine::NowUnixSeconds());
    Service<AngryGuestManager>().AngryGuests().front()->Start();
    Service<PlayersDuelManager>().Duel().Start();
    // Closing one window lets the next one open, so the loop clears the screen several times
    // before the picture.
    for (int window = 0; window < 8; ++window) {
        RunFor(2);
        CloseAll();
    }
    Save("events-call");
    // The first picture shows the widgets while the events invite the player. Joining all three
    // changes them for the second one.
    Service<WinStreakManager>().Streak().RegisterInEvent();
    Service<PlayersDuelManager>().Duel().StartDuel();
    Service<AngryGuestManager>().AngryGuests().front()->AcceptChallenge();
    RunFor(2);
    CloseAll();
    Save("events-run");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheLeagues) {
    DisableEvents();
    // At this level the leagues are still closed, so the button leads to the locked view. The
    // level is raised to 20 further down.
    Start(5);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    EXPECT_TRUE(TapButton("Leagues"));
    RunFor(0.5);
    Save("leagues-closed");
    EXPECT_TRUE(TapButton("Next"));
    RunFor(1);
    EXPECT_TRUE(TapButton("Barrier"));
    RunFor(0.5);
    Save("home-closed");
    Levels().SetCurrentLevel(20);
    auto& leagues = Service<LeaguesController>();
    const DateTime now = TimeMachine::Now();
    // The distance from now to five days after the season's start, so the pictures do not depend
    // on today's date. If it began two days ago, the clock moves three days forward; if six days
    // ago, one day back.
    const auto days = Service<LeaguesConfig>().GetSeasonStart(now) + std::chrono::days(5) - now;
    TimeMachine::SetTimelapse(TimeMachine::Timelapse() + days.count());
    leagues.StartFirstSeason().Forget();
    // Puts the player into a middle league through the server. The refresh afterwards is needed
    // for the controller to learn of it.
    Service<ILeaguesServer>().CheatChangeLeague(LeagueType::Silver1, leagues.GetSeason().EndDate);
    leagues.Refresh().Forget();
    // Borrows the score of the player at index 7, so the own row is not at the top in the first
    // picture. The 100 points added after it are for the second.
    leagues.SubmitScore(leagues.GetSeason().Players[7].Score);
    const ItemReference& token = Service<LeaguesConfig>().GetLeagueConfig(LeagueType::Silver1).Token;
    // Enters with rewards, so the picture after 1.2 seconds shows them arriving.
    Service<IHomeScreen>().Enter({ConsumablePack(token, 1), ConsumablePack(Service<GameItemConfig>().Hard, 4)});
    RunFor(1.2);
    Save("leagues-token");
    RunFor(3);
    CloseAll();
    for (const char* picture : {"leagues-own", "leagues-top"}) {
        EXPECT_TRUE(TapButton("Leagues"));
        RunFor(2);
        Save(picture);
        EXPECT_TRUE(TapButton("Close"));
        RunFor(1);
        leagues.SubmitScore(100);
    }
    Show("leagues-info", std::make_shared<WindowModel>("leagues/info"));
    const LeagueConfig& gold = Service<LeaguesConfig>().GetLeagueConfig(LeagueType::Gold1);
    Show("leagues-cup-1", std::make_shared<LeaguesRewardsWindowModel>(gold.FirstPositionReward, "position_1"));
    Show("leagues-cup-2", std::make_shared<LeaguesRewardsWindowModel>(gold.SecondPositionReward, "position_2"));
    Show("leagues-cup-3", std::make_shared<LeaguesRewardsWindowModel>(gold.ThirdPositionReward, "position_3"));
    // Shows the end of a season. The result selects both the window and the name of the picture;
    // without rewards, as in the last two calls, the window has to look right as well.
    const auto end = [&](const char* look, const Packs& rewards, const std::string& result) {
        Show("leagues-" + result,
             std::make_shared<LeaguesRewardsWindowModel>(rewards, look, "leagues/season-" + result, 12));
    };
    end("Silver2", gold.EnterLeagueReward, "upgrade");
    end("Silver1", {}, "stay");
    end("Bronze2", {}, "downgrade");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheTutorials) {
    Launch().Forget();
    RunFor(2);
    // Otherwise, an advert would play before the leagues are shown.
    const ItemReference& noAdverts = Service<GameItemConfig>().NoAds;
    Service<ItemManager>().Apply({{PermanentPack(noAdverts, Acquired)}, "gallery"});
    Finger finger;
    // The first two levels are played to the end, with a picture before the taps 0, 8, 16 and so
    // on, to follow each step of the tutorial.
    for (const int level : {1, 2}) {
        Play(level);
        RunFor(1);
        // Ends as soon as the level is won and the current level has moved on, or after 200 taps.
        for (int taps = 0; taps < 200 && Levels().CurrentLevel() == level; ++taps) {
            if (taps % 8 == 0) Save(fmt::format("tutorial-{}-tap-{}", level, taps));
            finger.TapNextBlock();
            RunFor(0.5);
        }
        RunFor(3.4);
        Save(fmt::format("tutorial-{}-won", level));
    }
    // These levels get a single picture, one second after their start.
    for (const int level : {4, 5, 6, 8, 9, 10, 13, 18, 24, 30}) {
        Play(level);
        RunFor(1);
        Save("tutorial-" + std::to_string(level));
    }
    Service<LocationsManager>().AddProgress(3);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    Save("tutorial-home");
    // Drops the progress that has not been built yet, so that building does not occupy the home
    // screen when the leagues are to be introduced.
    Service<LocationsManager>().ClearNotProcessedLevels();
    Levels().SetCurrentLevel(20);
    Service<IHomeScreen>().Enter();
    RunFor(4);
    CloseAll();
    RunFor(2);
    Save("tutorial-leagues");
    EXPECT_TRUE(TapButton("Leagues"));
    RunFor(2);
    Save("tutorial-leagues-info");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsHowTheStreetIsBuilt) {
    Start(4);
    auto& locations = Service<LocationsManager>();
    locations.AddProgress(3);
    Service<IHomeScreen>().Enter({ConsumablePack(Service<GameItemConfig>().Hard, 4)});
    RunFor(3);
    Save("home-build");
    // Finds the button through the anchor that the tutorial uses. Its position on the screen is
    // worked out once and used for the later presses too.
    const auto* button = Current<AnchorManager>().GetAnchor("location_progress.build_button.tutorial_target");
    ASSERT_TRUE(button);
    const Vector2 position = Camera::Of(button->Owner().Layer)->WorldToScreen(button->GetTransform().Position());
    // Building goes on while the finger is down, so it is not lifted until three pictures are
    // taken, after 0.35, 0.85 and 1.45 seconds.
    Current<Input>().Press(position);
    RunFor(0.35);
    Save("home-build-held");
    RunFor(0.5);
    Save("home-build-arrives");
    RunFor(0.6);
    Save("home-step");
    Current<Input>().Lift(position);
    RunFor(1.6);
    Save("home-coins");
    RunFor(2);
    Save("home");
    // Adds what is still missing after the 3 from the beginning. For a location with 10 levels, 3
    // + 7 completes it.
    locations.AddProgress(locations.CurrentLocationConfig().TotalRequiredLevelsAmount() - 3);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    Current<Input>().Press(position);
    // Holds the button long enough for all remaining steps to be built in one go.
    RunFor(11);
    Save("location-complete");
    Current<Input>().Lift(position);
    RunFor(0.1);
    Current<Input>().Tap(position);
    RunFor(1.5);
    Save("location-unlocked");
    RunFor(1.3);
    Save("location-reward");
    RunFor(1);
    for (const LocationConfig& location : Service<LocationsConfig>().Locations) {
        // One level short of completion, so each location is pictured almost finished. After the
        // picture, levels + 1 is the full number again.
        const int levels = location.TotalRequiredLevelsAmount() - 1;
        locations.LocationsRecord().AddOrReplace(location.Id, levels, LocationState::InProgress);
        locations.LocationsRecord().SetCurrentLocationId(location.Id);
        Service<IHomeScreen>().Enter();
        RunFor(3);
        Save("home-" + location.Id);
        locations.LocationsRecord().AddOrReplace(location.Id, levels + 1, LocationState::Completed);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheTestersPanel) {
    Start(24);
    const auto panel = Service<WindowManager>().ShowInstant(std::make_shared<TestersPanelModel>());
    RunFor(0.6);
    Save("testers");
    const SceneObject& choice = Panel().GetInChildren<Dropdown>()->Owner();
    // Scrolls the list of choices into view, since a tap can only reach what is on the screen.
    choice.GetInParents<ScrollView>()->Show(choice);
    RunFor(0.2);
    TapAt(choice);
    RunFor(0.2);
    Save("testers-list");
    Service<EventDispatcher>().Dispatch(CheatEvent(CheatEvent::SHOW_INFO, "Ready: no\n\nShown today: 3 of 8"));
    RunFor(0.2);
    Save("testers-message");
    // Hides the message again before the last row is tapped, as it would cover the panel.
    Service<EventDispatcher>().Dispatch(CheatEvent(CheatEvent::HIDE_INFO, ""));
    const SceneObject& last = *Panel().Find("Names/Rows")->Children().back();
    last.GetInParents<ScrollView>()->Show(last);
    RunFor(0.2);
    TapAt(last);
    RunFor(0.2);
    Save("testers-log");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GalleryTest, ShowsTheTestersSnapshots) {
    const auto snapshot = [](const char* name, const char* id) {
        return JsonTree{{"id", id}, {"name", name}, {"version", "1.0.0"}, {"environment", "QA"}, {"data", "{}"}};
    };
    // Two objects in braces become a JSON array, which is what the panel expects as the list of
    // snapshots.
    const std::string list =
        JsonTree{snapshot("before_the_feast_05_Mar_14_30", "e1aeece8"), snapshot("all_tricks_04_Mar_09_12", "47138fdf")}
            .dump();
    // Installed before the game starts, so the services use it from the beginning. Reading returns
    // the list; requests of other methods get an empty object.
    Install<Web, FakeWeb>().answer = [list](const WebRequest& request) {
        return WebResponse{.status = 200, .body = request.method == "GET" ? list : "{}"};
    };
    Start(24);
    Service<ServerConfig>().Replace("SnapshotsServerURL", "http://server");
    Service<WindowManager>().ShowInstant(std::make_shared<TestersPanelModel>());
    RunFor(0.6);
    // Looks for a label with exactly this text. It throws instead of returning nothing, so a
    // failure names the missing text, and it searches anew at each call because the panel may have
    // rebuilt its rows.
    const auto find = [](std::string_view text) -> const SceneObject& {
        for (const Label* label : Panel().GetAllInChildren<Label>()) {
            if (label->Text == text) return label->Owner();
        }
        throw std::runtime_error("The testers' panel has no text " + std::string(text));
    };
    find("Replace in").GetInParents<ScrollView>()->Show(find("Replace in"));
    RunFor(0.2);
    TapAt(find("Refresh"));
    RunFor(0.2);
    Save("testers-snapshots");
    // Sends a snapshot to the fake web, whose empty object has to be enough for the panel to
    // report success without an error.
    TapAt(find("Save"));
    RunFor(0.6);
    Save("testers-snapshot-saved");
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
