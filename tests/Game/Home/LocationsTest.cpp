/*
 * Checks the progress of the street below the screen: how won levels are divided into steps and
 * locations, how blocks pay for them, and how saved records are corrected or migrated. The first
 * tests use plain configurations and models without a game. The others start one, change the
 * record or the level directly, and then send the loading event or run a migration by hand. They
 * share the record of the running game, so steps within a test build on each other.
 */
#include <fstream>

#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Core/Screens/Anchors/Anchor.h"
#include "Game/FakeAnalytics.h"
#include "Game/GameFixture.h"
#include "Game/Home/LocationProgressWindow.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Levels/LevelTracker.h"
#include "TestersPage.h"

namespace {

// Sets only the id and the levels per step. Other fields, such as the level ranges of old
// configurations, keep their defaults.
LocationConfig Location(std::string id, std::vector<int> steps) {
    LocationConfig location;
    location.Id = std::move(id);
    location.StepsRequiredLevels = std::move(steps);
    return location;
}

TEST(LocationConfigTest, EveryWonLevelBelongsToAStep) {
    // The steps end after 3, 8 and 12 levels. A win that completes a step already belongs to the
    // next one: 3 wins are step 1 with 0 of 5, and 7 wins are step 1 with 7 - 3 = 4. The last step
    // has no successor, so 12 wins stay there with 4 of 4, and 13 give 5 of 4.
    const LocationConfig location = Location("A", {3, 5, 4});
    const struct {
        int won, step, inStep, required;
    } cases[] = {{0, 0, 0, 3}, {2, 0, 2, 3}, {3, 1, 0, 5}, {7, 1, 4, 5}, {8, 2, 0, 4}, {12, 2, 4, 4}, {13, 2, 5, 4}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.won);
        EXPECT_EQ(location.GetStepIndexByRelativeLevel(test.won), test.step);
        EXPECT_EQ(location.GetStepCompletedLevelsAmount(test.won), test.inStep);
        EXPECT_EQ(location.GetStepRequiredLevelsAmount(test.won), test.required);
    }
    LocationConfig old = Location("A", {3, 6});
    // Here the ranges count levels from the start of the game, and the first one begins at level
    // 1. At level 4, three levels are therefore completed, and at level 10 all 3 + 6 = 9.
    old.StepsLevelsRange = {{1, 4}, {4, 10}};
    EXPECT_EQ(old.GetCompletedLevelsAmount(2), 1);
    EXPECT_EQ(old.GetCompletedLevelsAmount(4), 3);
    EXPECT_EQ(old.GetCompletedLevelsAmount(10), 9);
}

/// Spends the blocks in chunks, as while the button is held. Each chunk has landed before the next one leaves.
TEST(LocationProgressTest, BlocksPayForOneStepAfterAnother) {
    // The first step costs 9 + 12 = 21 blocks and the second 15 + 18 + 21 = 54. Three won levels
    // supply 9 + 12 + 15 = 36 blocks to spend.
    LocationProgressWindowModel model({Location("A", {2, 3}), {9, 12, 15, 18, 21}, 0, 3});
    std::vector<int> chunks, remaining;
    while (model.CurrentBlocksAmountAvailableToSpend() > 0) {
        const int chunk = model.NextChunk();
        chunks.push_back(chunk);
        // Blocks count as spent when they leave and as progress of the step when they land. Here
        // both happen at once for each chunk.
        model.AddSpentCurrency(chunk);
        model.AddStepProgress(chunk);
        remaining.push_back(model.CurrentBlocksAmountAvailableToSpend());
        if (model.IsStepPaid()) model.ChangeStep();
    }
    // A chunk has at most 10 blocks and never goes beyond the current step. The first step of 21
    // takes 10, 10 and 1, and the remaining 15 blocks go into the second as 10 and 5.
    EXPECT_THAT(chunks, ElementsAre(10, 10, 1, 10, 5));
    EXPECT_THAT(remaining, ElementsAre(26, 16, 15, 5, 0));
    EXPECT_EQ(model.ApprovedStepSpentBlocksAmount(), 15);
    EXPECT_EQ(model.CurrentStepTotalCost(), 54);
    // All 36 spent blocks out of 21 + 54 = 75 for the whole location.
    EXPECT_FLOAT_EQ(model.LocationProgress(), 0.48f);
}

TEST(LocationProgressTest, SurplusBlocksCountForTheNextStep) {
    LocationProgressWindowModel model({Location("A", {1, 1}), {25, 75}, 0, 2});
    // The chunks are 10, 10 and 5, which pays for the first step of 25. It counts as paid by what
    // has been spent, even before anything has landed.
    for (int i = 0; i < 3; ++i) model.AddSpentCurrency(model.NextChunk());  // no chunk has landed yet
    EXPECT_TRUE(model.IsStepPaid());
    EXPECT_FALSE(model.LocationFinished());
    // Five blocks more than the step costs. Its progress stops at 1, and the surplus moves on with
    // ChangeStep, leaving 75 - 5 = 70 to pay.
    model.AddStepProgress(30);
    EXPECT_FLOAT_EQ(model.StepProgress(), 1);
    model.ChangeStep();
    EXPECT_EQ(model.ApprovedStepSpentBlocksAmount(), 5);
    EXPECT_EQ(model.StepRemainingCost(), 70);
}

class LocationsTest : public GameFixture {
protected:
    // Binds the fake before a test body starts the game, so that the game reports to it and tests
    // can read the parameters.
    LocationsTest() { Current<RootContainer>().container->BindExternal<ZUV>(analytics); }
    static LocationsManager& Locations() { return Service<LocationsManager>(); }
    static LocationsRecord& Record() { return Locations().LocationsRecord(); }
    // Repeats the event of a loaded profile, so a test can change the record and have it checked
    // again without a restart.
    static void Load() { Service<EventDispatcher>().Dispatch(SignalEvent(ProfileEventSignal::LOADED)); }
    FakeAnalytics analytics;
    const LogLines log;
};

TEST_F(LocationsTest, ProgressIsSavedForTheFirstLocation) {
    Start(1);
    Locations().AddProgress(5);
    // Compares the whole text, because saved profiles depend on these names and on the state being
    // stored as a number. A renamed field would no longer find its old value.
    EXPECT_EQ(Json::Serialize(Record()), R"({"_locations":{"L_001BW":{"ID":"L_001BW","State":0,"CompletedLevels":5}},)"
                                         R"("CurrentLocationId":"L_001BW","AppliedLevelsAmount":0})");
}

TEST_F(LocationsTest, WinningALevelUsesTheSuppliesOfEarlierOnes) {
    Start(4);
    const auto supplies = [] { return Service<ItemManager>().Amount(Service<GameItemConfig>().Soft); };
    EXPECT_EQ(supplies(), 100);
    // The win takes all 100 supplies and leaves one level to be processed. The completed levels of
    // the location stay at 0.
    Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 3));
    EXPECT_EQ(supplies(), 0);
    EXPECT_EQ(Locations().NotProcessedLevels(), 1);
    EXPECT_EQ(Locations().CurrentLocationCompletedLevelsAmount(), 0);
}

TEST_F(LocationsTest, SurplusLevelsCountForTheNextLocation) {
    Start(15);
    // Two levels more than the 12 of the first location. The upgrade offers only those 12, and the
    // other two move to the next location when this one is completed.
    Locations().AddProgress(14);
    EXPECT_EQ(Locations().GetLocationUpgradeInfo().LevelsForUpgrade, 12);
    Locations().CompleteLocation();
    EXPECT_EQ(Record().CurrentLocationId(), "L_002CK");
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 2);
    EXPECT_EQ(Locations().NotProcessedLevels(), 2);
    EXPECT_TRUE(Service<RewardManager>().Has("location_complete.L_001BW"));

    while (!Locations().IsCurrentLocationLastOne()) Locations().CompleteLocation();
    // Completes the last location as well. With nothing left to build, further progress must
    // change nothing instead of running past the end.
    Locations().CompleteLocation();
    EXPECT_FALSE(Locations().HasLocationForUpgrade());
    const int before = Locations().CurrentLocationRecord().CompletedLevels();
    Locations().AddProgress(1);
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), before);
}

TEST_F(LocationsTest, BoardsOfALocationAreReadOnlyOnce) {
    // Reads the first entry of this Linux file, the number of bytes the process has read so far,
    // including those from the cache.
    const auto bytesRead = [] {
        std::ifstream file("/proc/self/io");
        std::string name;
        int64_t bytes = 0;
        file >> name >> bytes;
        return bytes;
    };
    Start(200);
    const std::vector<int> blocks = Locations().GetLocationUpgradeInfo().BlocksPerStep;
    const int64_t before = bytesRead();
    EXPECT_EQ(Locations().GetLocationUpgradeInfo().BlocksPerStep, blocks);
    // Reading the counter costs some bytes itself, hence a limit instead of zero. Reading the
    // boards again would go far beyond it.
    EXPECT_LT(bytesRead() - before, 10000);
}

TEST_F(LocationsTest, LoadingCorrectsAnInvalidOrFinishedLocation) {
    Start(20);
    // With the first location completed, a current id that is not in the street must lead to the
    // second one, the first that is unfinished.
    Record().AddOrReplace("L_001BW", 12, LocationState::Completed);
    for (const char* id : {"", "L_000OLD"}) {
        Record().SetCurrentLocationId(id);
        Load();
        EXPECT_EQ(Record().CurrentLocationId(), "L_002CK");
    }
    const int all = Service<LocationsConfig>().GetLocation("L_002CK").TotalRequiredLevelsAmount();
    // The game ended before the player had seen the last step.
    Record().AddOrReplace("L_002CK", all, LocationState::InProgress);
    // All levels are there but the state is still InProgress. Loading has to complete the
    // location, move on to the next and keep the reward for the player.
    Load();
    EXPECT_EQ(Record().CurrentLocationId(), "L_003HG");
    EXPECT_TRUE(Service<RewardManager>().Has("location_complete.L_002CK"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(LocationsTest, FinishedStreetContinuesWhenNewLocationsAreAdded) {
    Start(20);
    // A reference to the live configuration, so removing and restoring the last location changes
    // the street that the game sees.
    auto& street = Service<LocationsConfig>().Locations;
    const std::vector<LocationConfig> grown = street;
    street.pop_back();
    while (Locations().HasLocationForUpgrade()) Locations().CompleteLocation(false);
    Load();
    EXPECT_EQ(Record().CurrentLocationId(), street.back().Id)
        << "The last location should stay the current one once all are finished";
    street = grown;
    Load();
    EXPECT_EQ(Record().CurrentLocationId(), grown.back().Id);
    Locations().AddProgress(2);
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 2);

    Record().SetCurrentLocationId(grown.front().Id);  // in between, another version had a shorter street
    // Loading must skip every completed location, not just the one that is set, to get back to the
    // newest one.
    Load();
    EXPECT_EQ(Record().CurrentLocationId(), grown.back().Id);
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 2)
        << "Progress in the newest location should be kept";
}

TEST_F(LocationsTest, MigrationOfOldProfilesBuildsAsFarAsTheirLevel) {
    Start(1);
    const auto made = Current<RootContainer>().container->Make(*Classes::Find("LocationDataMigration015"));
    auto& migration = dynamic_cast<IDataMigration&>(*made);
    // At level 20, 19 levels are won: 12 fill the first location and 7 remain for the second. At
    // level 5, 4 are won, all in the first. The order matters, since the second case must leave
    // the 7 levels of the later location alone.
    for (const auto& [level, id, won] : {std::tuple{20, "L_002CK", 7}, {5, "L_001BW", 4}}) {
        Levels().SetCurrentLevel(level);
        migration.Migrate(Service<ProfileManager>().Profile());
        EXPECT_EQ(Record().CurrentLocationId(), id);
        EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), won);
    }
    EXPECT_EQ(Record().Get("L_002CK").CompletedLevels(), 7)
        << "The migration should keep the progress of a later location";
}

/// All migrations run for such a profile, but only the first one may convert its progress.
TEST_F(LocationsTest, ProfileFromBeforeBothMigrationsIsConvertedOnce) {
    Persistence::Save(UserProfile::FILE_NAME, R"({"CurrentVersion": "0.1.4", "Records": {
        "LevelsRecord": {"__type": "LevelsRecord", "CurrentLevel": 130},
        "LocationsRecord": {"__type": "LocationsRecord", "CurrentLocationId": "L_001BW"}}})");
    Launch().Forget();
    RunFor(2);
    EXPECT_EQ(Record().CurrentLocationId(), "L_003HG");
    // Level 130 means 129 won levels, of which the first two locations take 50. If the second
    // migration converted the result again, it would no longer be 79.
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 79);
    EXPECT_FALSE(Locations().HasRewards());
}

/// The first migration derives the progress from the level. It leaves out profiles with an unknown location or a level
/// beyond the last location, so the second one must convert them.
TEST_F(LocationsTest, ProfileThatTheFirstMigrationLeavesOutKeepsItsFinishedSteps) {
    Start(1);
    UserProfile& profile = Service<ProfileManager>().Profile();
    profile.SetCurrentVersion(Core::Version("0.1.4"));
    // Level 1000 lies beyond the last location, and L_000OLD is not in the street. In both cases
    // the first migration must leave the progress for the second.
    for (const auto& [level, current] : {std::pair{1000, "L_003HG"}, {130, "L_000OLD"}}) {
        Levels().SetCurrentLevel(level);
        Record().SetCurrentLocationId(current);
        // Three finished steps in their old sizes. They are set again in each pass, because the
        // migrations of the pass before have already turned them into the new 14 + 16 + 18 levels.
        Record().AddOrReplace("L_003HG", 6 + 6 + 7, LocationState::InProgress);
        for (const char* name : {"LocationDataMigration015", "LocationDataMigration101"}) {
            const auto migration = Current<RootContainer>().container->Make(*Classes::Find(name));
            dynamic_cast<IDataMigration&>(*migration).Migrate(profile);
        }
        EXPECT_EQ(Record().Get("L_003HG").CompletedLevels(), 14 + 16 + 18) << "at level " << level;
    }
}

TEST_F(LocationsTest, MigrationKeepsFinishedStepsThatNeedMoreLevelsNow) {
    Start(20);
    const auto made = Current<RootContainer>().container->Make(*Classes::Find("LocationDataMigration101"));
    const LocationConfig& location = Service<LocationsConfig>().GetLocation("L_002CK");
    // A finished step stays finished in its new size, and levels of an unfinished one are
    // converted as well. With 5 levels the first step is done, so exactly its new size is
    // expected. With 4 it is not, and they become 6 levels of that step.
    const struct {
        int before, steps, ofNext;
    } cases[] = {{0, 0, 0}, {4, 0, 6}, {5, 1, 0}, {12, 2, 3}, {22, 4, 0}, {25, 4, 3}};
    for (const auto& [before, steps, ofNext] : cases) {
        Record().AddOrReplace(location.Id, before, LocationState::InProgress);
        dynamic_cast<IDataMigration&>(*made).Migrate(Service<ProfileManager>().Profile());
        int now = ofNext;
        for (int step = 0; step < steps; ++step) now += location.StepsRequiredLevels[static_cast<size_t>(step)];
        EXPECT_EQ(Record().Get(location.Id).CompletedLevels(), now) << before;
    }
}

TEST_F(LocationsTest, TestersCanAddLevelsAndChooseTheLocation) {
    Start(20);
    Service<IHomeScreen>().Enter();
    RunFor(3);
    // Enters the data into the first control of a row, if there is any, and then presses the
    // chosen control, which works with that input.
    const auto use = [](size_t row, size_t control, const std::any& data) {
        const auto controls = dynamic_cast<CheatItem::GroupH&>(*TestersPage("LCTNs")[row]).Cheats;
        if (data.has_value()) controls[0]->Execute(data);
        controls[control]->Execute({});
    };
    use(0, 2, std::string("11"));
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 11);
    EXPECT_EQ(Locations().NotProcessedLevels(), 0);
    // Together with the 11 levels from before, this fills the 12 of the first location. The street
    // moves on, but no reward may be left for the tester.
    use(0, 2, std::string("1"));
    EXPECT_EQ(Record().CurrentLocationId(), "L_002CK");
    EXPECT_FALSE(Locations().HasRewards());
    // Chooses the location by its index in the street. The locations before it count as completed.
    use(1, 2, 2);
    EXPECT_EQ(Record().CurrentLocationId(), "L_003HG");
    EXPECT_EQ(Record().Get("L_001BW").State(), LocationState::Completed);
    EXPECT_EQ(analytics.parameters["global_location"], "L_003HG");
    use(0, 1, std::string("abc"));
    RunFor(1);
    EXPECT_EQ(Locations().CurrentLocationRecord().CompletedLevels(), 1);
    // The build button must be there, since this control leaves the level for the player to build,
    // unlike the one used first.
    EXPECT_TRUE(Current<AnchorManager>().HasAnchor("location_progress.build_button.tutorial_target"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
