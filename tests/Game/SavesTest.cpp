/*
 * Guards the form in which profiles are saved. Each test puts a file of version 1.0.0 in place
 * before anything loads it, lets the current code read it, and checks what is written back. The
 * first test uses only the profile manager and the loader, so that nothing else can touch the
 * data. The second launches the whole game, because the duel and the win streak must go on from
 * their old records.
 */
#include "Core/Basics/Constants.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Game/Duel/DuelManager.h"
#include "Game/GameFixture.h"
#include "Game/WinStreak/WinStreakManager.h"

using namespace Core;

namespace {

/// Players have files like this one. Every later version must be able to read them, and must write unchanged data in
/// the same form.
TEST(SavesTest, ProfileOfVersion1IsReadAndWrittenUnchanged) {
    // The comparison at the end is byte by byte, so the byte order mark, the order of the keys and
    // the form of the numbers all have to be kept.
    const std::string saved = Persistence::WithByteOrderMark(
        R"({"UserSeed":"-3338055907821531820","UserID":"69fc8e63-08e4-4a1a-9d14-ef487db81431","SaveID":0,)"
        R"("InstallVersion":"1.0.0","CurrentVersion":"1.0.0","Timestamp":1798007178,"Timespend":86403,"Timelapse":60,)"
        R"("Records":{"ItemProfile":{"__type":"ItemProfile","Consumables":[)"
        R"({"Reference":"174d1eed-3090-41ad-aaf8-79637e702bd3","Amount":50},)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Amount":4}],"Transient":[],"Unlimited":[)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Timestamp":1998007178}],)"
        R"("Permanent":[{"Reference":"0","Status":2}]},)"
        R"("RechargeableProfile":{"__type":"RechargeableProfile","Rechargeables":[)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Timestamp":1798007178,)"
        R"("Capacity":[{"Amount":2,"Expire":1998007178}],"Interval":[]}]},)"
        R"("RewardProfile":{"__type":"RewardProfile","Records":[{"Payload":"level-3","Reward":{"Items":[)"
        R"({"__type":"RewardItemExtended","Pack":{"__type":"ConsumablePack",)"
        R"("Reference":"174d1eed-3090-41ad-aaf8-79637e702bd3","Amount":5},"Hidden":true,"Special":false}],)"
        R"("State":"MetaState","Group":"a"},"Source":"test","Timestamp":1998007178}]},)"
        R"("AudioProfile":{"__type":"AudioProfile","Music":false,"Sound":true},)"
        R"("LivesRecord":{"__type":"LivesRecord","StartLevelTime":0},)"
        R"("LevelsRecord":{"__type":"LevelsRecord","CurrentLevel":50}}})");
    Persistence::SaveBytes(UserProfile::FILE_NAME, saved);
    const LogLines log;
    const auto container = Container::Create();
    container->Bind<ProfileManager>();
    container->Bind<ProfileLoader>();
    container->Build();
    EXPECT_TRUE(container->Resolve<ProfileLoader>().Setup().Result());
    // Nothing here saves directly. The quit signal has to cause the profile to be written.
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT));
    std::string now = saved;
    // The current version is the only part that may change. The search starts at "CurrentVersion"
    // because "InstallVersion" comes earlier with the same "1.0.0" and must keep it.
    now.replace(now.find("1.0.0", now.find("CurrentVersion")), 5, BuildConstants::Get().ApplicationVersion);
    EXPECT_EQ(Persistence::LoadBytes(UserProfile::FILE_NAME), now);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Version 1.0.0 had only one duel, and it stored the state of a win streak as a number.
class OldSavesTest : public GameFixture {};
TEST_F(OldSavesTest, DuelAndWinStreakOfVersion1Continue) {
    const int64_t start = TimeMachine::NowUnixSeconds(false);
    // BEGAN and ENDS are placeholders without quotes, so that they become JSON numbers once they
    // are filled in.
    std::string saved =
        R"({"UserSeed":"-3338055907821531820","UserID":"69fc8e63-08e4-4a1a-9d14-ef487db81431","SaveID":0,)"
        R"("InstallVersion":"1.0.0","CurrentVersion":"1.0.0","Timestamp":BEGAN,"Timespend":86403,"Timelapse":0,)"
        R"("Records":{"LevelsRecord":{"__type":"LevelsRecord","CurrentLevel":50},)"
        R"("PlayersDuelRecord":{"__type":"PlayersDuelRecord","ActivatedTimestamp":BEGAN,"StopTimestamp":ENDS,)"
        R"("FirstShow":false,"Items":{"Consumables":[],"Transient":[],"Unlimited":[],"Permanent":[]},)"
        R"("PlayersDuelEventStateType":5,"PlayersDuelCompetitionStateType":5,"DuelStopTimestamp":ENDS,)"
        R"("CompletionShown":false,"Attempts":2,"Reward":[],"PlayerScore":8,"LastSeenScore":3,)"
        R"("OpponentPlayer":{"Name":"Tofu611ca5","Avatar":"art/icons/avatar-pineapple","Seed":1399727097},)"
        R"("LaunchCount":3},"WinStreakRecord":{"__type":"WinStreakRecord","ActivatedTimestamp":BEGAN,)"
        R"("StopTimestamp":ENDS,"FirstShow":false,"Items":{"Consumables":[{"Reference":)"
        R"("744762bc-cae5-4189-913b-694cf8292dd8","Amount":4}],"Transient":[],"Unlimited":[],"Permanent":[]},)"
        R"("State":5,"IsRegistered":true,"ClaimedMilestones":[0],"LastLevelLoosed":23,"MilestoneUnlockShown":0}}})";
    // Searches from the beginning again after each replacement. This ends because the digits put
    // in never contain the name.
    const auto fill = [&saved](const std::string& name, int64_t time) {
        for (size_t at; (at = saved.find(name)) != std::string::npos;)
            saved.replace(at, name.size(), std::to_string(time));
    };
    // The times are relative to now, since fixed ones would be over some day. Both events began an
    // hour ago and have an hour left, so they must still be running after the launch.
    fill("BEGAN", start - 3600);
    fill("ENDS", start + 3600);
    Persistence::SaveBytes(UserProfile::FILE_NAME, Persistence::WithByteOrderMark(saved));
    Launch().Forget();
    RunFor(2);
    const PlayersDuel& duel = Service<PlayersDuelManager>().Duel();
    EXPECT_TRUE(duel.IsActive());
    EXPECT_EQ(duel.State(), PlayersDuelState::Started);
    EXPECT_EQ(duel.Record().PlayerScore(), 8);
    EXPECT_EQ(duel.Record().Opponent().Name, "Tofu611ca5");
    // The old record of the single duel has to turn up in the new record of several duels under
    // the key "players_duel", with its launch count.
    EXPECT_EQ(Service<ProfileManager>().Get<PlayersDuelsRecord>().GetLaunchCount("players_duel"), 3);
    const WinStreak& streak = Service<WinStreakManager>().Streak();
    // The file holds this state as the number 5.
    EXPECT_EQ(streak.CurrentState(), WinStreak::State::Active);
    // The tokens are the 4 consumables stored in the items of the old record.
    EXPECT_EQ(streak.CurrentTokens(), 4);
    EXPECT_TRUE(streak.Record().IsClaimed(0));
    // The tolerance of 10 seconds covers the time that passes between filling in the file and this
    // check.
    EXPECT_NEAR(streak.Countdown(), 3600, 10);

    SaveProfile();
    const JsonTree now = ParseJson(Persistence::LoadBytes(UserProfile::FILE_NAME).value_or(""));
    // If the old record stayed in the file, the next start would find the duel in both forms.
    EXPECT_FALSE(now["Records"].contains("PlayersDuelRecord"));
    EXPECT_EQ(now["Records"]["PlayersDuelsRecord"]["_records"]["players_duel"]["OpponentPlayer"]["__type"],
              "BotPlayer");
    // The single number is now saved as two flags: the streak has begun but is not finished.
    EXPECT_EQ(now["Records"]["WinStreakRecord"]["IsBegan"], true);
    EXPECT_EQ(now["Records"]["WinStreakRecord"]["IsFinished"], false);
    // Reads the new file into an empty profile without any manager, which shows that the file
    // alone carries the whole state.
    UserProfile again;
    JsonForm<UserProfile>::Read(now, again, {});
    EXPECT_EQ(again.Get<WinStreakRecord>().State(), TimedEventState::Active);
    EXPECT_EQ(again.Get<WinStreakRecord>().StopTimestamp(), streak.Record().StopTimestamp());
    EXPECT_EQ(again.Get<PlayersDuelsRecord>().Get("players_duel").PlayerScore(), 8);
    EXPECT_EQ(again.Get<PlayersDuelsRecord>().Get("players_duel").Opponent().Name, "Tofu611ca5");
}

}  // namespace
