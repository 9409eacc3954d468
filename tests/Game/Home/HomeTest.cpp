#include "Core/Screens/Anchors/Anchor.h"
#include "Core/Screens/Flies/FlyItem.h"
#include "Core/Screens/Flies/FlySystem.h"
#include "Core/Screens/Tooltips/Tooltip.h"
#include "Game/GameFixture.h"
#include "Game/Home/LocationProgressWindow.h"
#include "Game/Home/MetaState.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/Shop/BankManager.h"

namespace {

/// The way home after a won level, as a player goes it.
class HomeTest : public GameFixture {
protected:
    HomeTest() { SkipEvents(); }

    static LocationsManager& Locations() { return Service<LocationsManager>(); }
    static SceneObject* Seen(const std::string& name) {
        for (const auto& root : Current<Scene>().Roots()) {
            for (Selectable* one : root->GetAllInChildren<Selectable>()) {
                if (one->Owner().Name == name && one->IsActive()) return &one->Owner();
            }
        }
        return nullptr;
    }
    static std::string Hint() {
        for (const auto& root : Current<Scene>().Roots()) {
            if (const auto* bubble = root->GetInChildren<Tooltip>())
                return bubble->Owner().GetInChildren<Label>()->Text;
        }
        return "";
    }
    void Drag(float way) {
        const Vector2 from{540, 900};
        Current<Input>().Press(from);
        for (int step = 1; step <= 10; ++step) Current<Input>().Move(from + Vector2{way * step / 10, 0}), RunFor(0.02);
        Current<Input>().Lift(from + Vector2{way, 0});
        RunFor(1);
    }
    static Vector2 OnScreen(const SceneObject& object) {
        return Camera::Of(object.Layer)->WorldToScreen(object.GetTransform().Position());
    }
    const LogLines log;
};

TEST_F(HomeTest, AfterTheThirdLevelHeBuildsAndIsInvitedOn) {
    Start(1);
    for (int level = 1; level <= 3; ++level) {
        ASSERT_TRUE(CurrentBoard()) << level;
        Win();
        RunFor(1.5);
        ASSERT_TRUE(TapButton("Next"));
        RunFor(3);
    }
    ASSERT_FALSE(CurrentBoard());
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 3);
    EXPECT_FALSE(Seen("Play")) << "first he builds";
    ASSERT_TRUE(Seen("Build"));
    auto& street = ContainerContext::Get()->Resolve<LocationController>();
    const Vector2 place = OnScreen(*street.LocationUpgradeTarget());
    Drag(-600);
    EXPECT_EQ(OnScreen(*street.LocationUpgradeTarget()).x, place.x) << "it stays before him while he builds";
    Build();
    RunFor(1);
    EXPECT_EQ(Locations().CurrentLocationStepIndex(), 1);
    ASSERT_TRUE(TapButton("Play"));
    RunFor(2);
    ASSERT_TRUE(CurrentBoard());
    EXPECT_EQ(Levels().CurrentLevel(), 4);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(HomeTest, HeLooksAroundAndIsLedOnWhenAPlaceIsFinished) {
    Launch().Forget();
    RunFor(1);
    Levels().SetCurrentLevel(11);
    const auto& all = Service<LocationsConfig>().Locations;
    Locations().AddProgress(all[0].TotalRequiredLevelsAmount() - 1);
    Locations().ClearNotProcessedLevels();
    Service<IHomeScreen>().Enter();
    RunFor(3);
    const auto street = []() -> LocationController& { return ContainerContext::Get()->Resolve<LocationController>(); };
    EXPECT_EQ(street().ShownLocation(), &all[0]);
    EXPECT_FALSE(Seen("Previous"));
    EXPECT_FALSE(Seen("Barrier"));
    ASSERT_TRUE(TapButton("Next"));
    RunFor(1);
    EXPECT_EQ(street().ShownLocation(), &all[1]);
    ASSERT_TRUE(TapButton("Barrier"));
    RunFor(1);
    EXPECT_EQ(Hint(), "This place opens at level 12.");
    RunFor(3);  // then it has gone
    for (size_t next = 2; next < all.size(); ++next) {
        Drag(-600);
        EXPECT_EQ(street().ShownLocation(), &all[next]);
    }
    Drag(-600);
    EXPECT_FALSE(street().ShownLocation()) << "something is being prepared there";
    EXPECT_FALSE(Seen("Next"));
    Drag(-600);
    Drag(100);
    EXPECT_FALSE(street().ShownLocation()) << "the street ends there, and a small move changes nothing";

    Locations().AddProgress(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    EXPECT_EQ(street().ShownLocation(), &all[0]);
    Build();
    RunFor(2);
    ASSERT_TRUE(TapButton("Panel"));
    RunFor(4);
    EXPECT_EQ(street().ShownLocation(), &all[1]);
    EXPECT_TRUE(Seen("Play"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// A mouse tells of many moves in one frame, and a finger that rests of none.
TEST_F(HomeTest, TheStreetGlidesOnAsFastAsItWasPulled) {
    Start(10);
    ComeHome();
    CloseAll();
    const auto& street = ContainerContext::Get()->Resolve<LocationController>();
    const auto& all = Service<LocationsConfig>().Locations;
    constexpr struct {
        int movesInAFrame;
        double rest;
        size_t shown;
    } pulls[] = {{1, 0, 1}, {10, 0, 2}, {1, 0.5, 2}};
    for (const auto& [movesInAFrame, rest, shown] : pulls) {
        Vector2 finger{800, 900};
        Current<Input>().Press(finger);
        for (int frame = 0; frame < 8; ++frame) {
            for (int move = 0; move < movesInAFrame; ++move)
                Current<Input>().Move(finger -= Vector2{50.0f / static_cast<float>(movesInAFrame), 0});
            Current<Loop>().Step(1.0f / 60);
        }
        RunFor(rest);
        Current<Input>().Lift(finger);
        RunFor(1);
        EXPECT_EQ(street.ShownLocation(), &all[shown]);
    }
}

/// The game had ended while he was looking at it.
TEST_F(HomeTest, AFinishedPlaceIsCelebratedWhereItStands) {
    Launch().Forget();
    RunFor(1);
    Levels().SetCurrentLevel(14);
    const auto& all = Service<LocationsConfig>().Locations;
    Locations().AddProgress(all[0].TotalRequiredLevelsAmount() + 1);
    Locations().CompleteLocation();
    Locations().ClearNotProcessedLevels();
    ComeHome();
    const auto& street = ContainerContext::Get()->Resolve<LocationController>();
    EXPECT_EQ(street.ShownLocation(), &all[0]);
    ASSERT_TRUE(TapButton("Panel"));
    RunFor(4);
    EXPECT_EQ(street.ShownLocation(), &all[1]);
    EXPECT_TRUE(Seen("Play"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(HomeTest, WhatOpensByItselfWaitsUntilHisCoinsHaveLanded) {
    Start(10);
    ComeHome();
    CloseAll();
    const auto isFlying = [] { return Service<FlySystem>().Sky()->GetInChildren<UIFlyItem>() != nullptr; };
    const auto begin = [&] {
        Service<ItemManager>().Apply(
            {{ConsumablePack(Service<GameItemConfig>().Hard, 50)}, "test", {}, FlyFrom("fly.item.spawn")});
        RunFor(0.1);
        ASSERT_TRUE(isFlying());
    };
    begin();
    const auto news = std::make_shared<WindowModel>("interface/blank-window");
    Service<IActionQueue>().Enqueue("PlayersDuelShowAction", std::make_shared<WindowDisplayAction>(news));
    for (; isFlying(); RunFor(0.05)) ASSERT_FALSE(Service<WindowManager>().IsShowing());
    RunFor(0.5);
    ASSERT_TRUE(Service<WindowManager>().IsShowing());
    Service<WindowManager>().Hide(*news);
    RunFor(1);

    begin();
    Service<IActionQueue>().Enqueue("RestoreRewards", std::make_shared<WindowDisplayAction>(
                                                          std::make_shared<WindowModel>("interface/blank-window")));
    ASSERT_TRUE(TapButton("Settings"));
    RunFor(0.1);
    EXPECT_TRUE(Service<WindowManager>().Find("SettingsWindowModel") && isFlying()) << "what he asks for comes at once";
}

TEST_F(HomeTest, WidgetsComeBackWithTheHUD) {
    Launch().Forget();
    RunFor(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    const auto places = [] {
        std::vector<float> all;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const UIModuleRoot* slot : root->GetAllInChildren<UIModuleRoot>())
                all.push_back(OnScreen(slot->Owner()).x);
        }
        return all;
    };
    const std::vector<float> before = places();
    ASSERT_EQ(before.size(), 3u) << "events, offers, and what lies over every screen";
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::HIDE));
    RunFor(1);
    Service<EventDispatcher>().Dispatch(Event(HUDEvent::SHOW));
    RunFor(1);
    EXPECT_EQ(places(), before);
}

TEST_F(HomeTest, TheCounterLeadsToTheOtherPlacesThatThereAre) {
    Launch().Forget();
    RunFor(1);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    const auto& shop = Service<BankManager>();
    const auto go = [&](const char* to) {
        EXPECT_TRUE(TapButton(to)) << to;
        RunFor(1);
    };
    go("Shop");
    EXPECT_TRUE(shop.IsHere());
    EXPECT_FALSE(Seen("Play"));
    go("Leagues");
    EXPECT_EQ(Hint(), "The leagues open at level 15.") << "closed ones say why";
    EXPECT_TRUE(shop.IsHere()) << "and leave him where he is";
    go("Home");
    EXPECT_FALSE(shop.IsHere()) << "what they say isn't in his way";
    go("Coins");
    EXPECT_TRUE(shop.IsHere());
    go("Home");
    EXPECT_FALSE(shop.IsHere());
    EXPECT_TRUE(Seen("Play"));
}

TEST_F(HomeTest, WhatHeGetsHasAPlaceWhereverHeIs) {
    Start(24);
    ComeHome();
    const auto flyTo = [](const ItemReference& item) {
        const BaseSceneAnchor* place = Current<AnchorManager>().GetAnchor(item.Guid());
        return place ? place->Owner().Name : "nowhere";
    };
    const auto& items = Service<GameItemConfig>();
    for (const ItemReference& item : Service<LeaguesItemProvider>().Items()) EXPECT_NE(flyTo(item), "nowhere");
    for (const ItemReference& item : items.Items) {
        if (item != items.NoAds) EXPECT_NE(flyTo(item), "nowhere") << item.AssetName();
    }
    const auto magnet = ItemReference(Current<Assets>().Find("items/magnet")->guid);
    EXPECT_EQ(flyTo(magnet), "Play");
    ASSERT_TRUE(TapButton("Shop"));
    RunFor(1);
    EXPECT_NEAR(OnScreen(Current<AnchorManager>().GetAnchor(magnet.Guid())->Owner()).x, OnScreen(*Seen("Home")).x, 9);
    ASSERT_TRUE(TapButton("Home"));
    RunFor(1);
    EXPECT_EQ(flyTo(magnet), "Play");
}

/// Notes which windows come, and which come over another.
class Doorman final : public Object {
    DESCRIBED(Doorman)
public:
    std::vector<std::string> seen;
    std::vector<std::string> overOthers;

private:
    void OnShow(const WindowEvent& event) {
        const std::string name(event.Model->ClassName());
        if (!_open.empty()) overOthers.push_back(name + " over " + _open.back());
        seen.push_back(name);
        _open.push_back(name);
    }
    void OnHide(const WindowEvent& event) { std::erase(_open, std::string(event.Model->ClassName())); }
    std::vector<std::string> _open;
};
DESCRIBE(Doorman) {
    is.On<&Doorman::OnShow>(WindowEvent::SHOW_INITIATION);
    is.On<&Doorman::OnHide>(WindowEvent::HIDE_INITIATION);
}

/// A place is finished, a break is due, and so are several offers.
TEST_F(HomeTest, WhatComesByItselfInTheEveningComesOneAfterAnother) {
    Start(30);
    RunFor(60);
    Locations().AddProgress(Service<LocationsConfig>().Locations[0].TotalRequiredLevelsAmount() - 1);
    Locations().ClearNotProcessedLevels();
    Win();
    for (int wait = 0; wait < 20 && !Seen("Next"); ++wait) {
        RunFor(1);
        TapButton("Leave");  // an advert between two levels
    }
    After(2000);
    const auto doorman = Current<RootContainer>().container->Make<Doorman>();
    ASSERT_TRUE(TapButton("Next"));
    RunFor(3);
    for (int second = 0; second < 60; ++second) {
        if (const SceneObject* build = Seen("Build")) Current<Input>().Press(OnScreen(*build));
        RunFor(1);
        for (const char* button : {"Panel", "Leave", "Take", "Close"}) {
            if (Seen(button)) TapButton(button);
        }
    }
    Current<Input>().Lift({});
    EXPECT_THAT(doorman->overOthers, ElementsAre());
    const auto count = [&](const char* window) { return std::ranges::count(doorman->seen, window); };
    EXPECT_EQ(count("InterstitialScreenModel"), 1);
    EXPECT_EQ(count("OfferWindowModel"), 1) << testing::PrintToString(doorman->seen);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(HomeTest, TheCounterWaitsForTheCoinsThatFlyToIt) {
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
    Current<Input>().Press(OnScreen(*Seen("Build")));
    Current<Input>().Move({});
    for (int wait = 0; wait < 100 && !Seen("Play"); ++wait) RunFor(0.1);
    Current<Input>().Lift({});
    EXPECT_EQ(Coins(), 54);
    EXPECT_EQ(counter(), "50");
    const auto flying = [] { return Service<FlySystem>().Sky()->GetAllInChildren<UIFlyItem>().size(); };
    for (int wait = 0; wait < 50 && flying() == 0; ++wait) RunFor(0.02);
    EXPECT_EQ(flying(), 2u) << "coins alone: the supplies are in the building";
    RunFor(3);
    EXPECT_EQ(counter(), "54");
}

/// Whenever the game is killed, every level that was won is built once, and the place is paid for once.
TEST_F(HomeTest, NoSuddenEndTakesOrDoublesWhatIsBuilt) {
    const int first = 10;
    int64_t coins = 50;
    for (int round = 0; round < 12; ++round) {
        PlayUntilKilled(5 + 22 * round, round * 1731, [&](const auto& goOn) {
            const auto play = [&](double seconds) {
                for (double time = 0; time < seconds; time += 0.1) RunFor(0.1), goOn();
            };
            Launch().Forget();
            RunFor(2);
            if (Levels().CurrentLevel() < first) Levels().SetCurrentLevel(first);  // until it is saved
            while (true) {
                Service<LevelStarter>().Play(Levels().GetCurrentLevelConfig());
                play(1.5);
                Win();
                play(1.5);
                TapButton("Next");
                play(2);
                if (const SceneObject* build = Seen("Build")) Current<Input>().Press(OnScreen(*build));
                play(6);
                Current<Input>().Lift({});
                TapButton("Panel");
                play(2);
            }
        });
    }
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
    EXPECT_EQ(built, won);
    EXPECT_FALSE(Locations().HasRewards());
    EXPECT_EQ(Service<ItemManager>().Amount(Service<GameItemConfig>().Hard), coins + 4 * won);
}

}  // namespace
