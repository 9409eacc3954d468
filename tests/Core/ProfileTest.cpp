/*
 * Drives the player profile through saving, restarting and damage, with real files on disk. A
 * Session stands for one run of the program: its constructor loads the profile, a test then
 * changes the record, lets simulated frames pass or sends the quit signal, and destroying it ends
 * the run. What survived is judged by a second Session or by parsing the saved JSON directly. The
 * inner braces in the tests matter, because they end one run before the next begins or the file is
 * read.
 */
#include "Core/Profile/ProfileManager.h"

#include <fstream>

#include "Core/Files/Persistence.h"
#include "Core/Json/Json.h"
#include "Core/Startup/ApplicationEventSignal.h"
#include "Engine/Device/Device.h"
#include "Support.h"

using namespace Core;

namespace {

class StampsRecord final : public ProfileRecord {
    DESCRIBED(StampsRecord)
public:
    int Count() const { return _count; }
    // Goes through Set instead of assigning, because the timed-save tests call nothing but this
    // and Frames: the change itself has to make the profile ask for a save.
    void SetCount(int count) { Set(_count, count); }

private:
    int _count = 0;
};
DESCRIBE(StampsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    // SavedCount and the hand-written JSON below look up this key and the type name as plain text,
    // so renaming either must be done there too.
    is.Stored<&StampsRecord::_count>("Count");
}

/// One run of the program, with nothing but the profile.
struct Session {
    std::shared_ptr<Container> container = Container::Create();
    ProfileManager* manager;

    // Setup's result is awaited here, so tests can use Profile() at once. A fatal assertion cannot
    // be used in a constructor; a failed load is therefore reported while the test goes on.
    Session() {
        container->Bind<ProfileManager>();
        container->Bind<ProfileLoader>();
        container->Build();
        manager = &container->Resolve<ProfileManager>();
        EXPECT_TRUE(container->Resolve<ProfileLoader>().Setup().Result());
    }
    IProfileManager& Profile() { return *manager; }
    StampsRecord& Stamps() { return Profile().Get<StampsRecord>(); }
    // Time is simulated: 0.5 seconds are 30 steps of 1/60 s, however long they really take.
    void Frames(double seconds) {
        for (int frame = 0; frame < seconds * 60; ++frame) {
            Current<Loop>().Step(1.0f / 60);
            container->LateTick();
        }
    }
    // Merely sends the signal; the session stays usable, and several tests go on changing the
    // profile afterwards.
    void Quit() { container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT)); }
};

class ProfileTest : public testing::Test {
protected:
    const LogLines log;
    // Replaces the whole file without going through Persistence::Save. The temporary stream closes
    // at the end of the statement, so the text is on disk before the next line runs.
    static void Damage(const char* file, const char* text) { std::ofstream(Persistence::FullPath(file)) << text; }
    // Returns -2 if there is no file and -1 if the record or its count is missing, so a failed
    // test tells these cases apart.
    static int SavedCount() {
        const auto text = Persistence::Load(UserProfile::FILE_NAME);
        return text ? Json::Parse(*text)["Records"].value("StampsRecord", JsonTree{{"Count", -1}}).value("Count", -1) : -2;
    }
};

TEST_F(ProfileTest, WhatWasChangedIsThereAfterARestart) {
    std::string id;
    {
        Session run;
        id = run.Profile().UserID();
        run.Stamps().SetCount(7);
        run.Quit();
    }
    Session run;
    EXPECT_EQ(run.Stamps().Count(), 7);
    EXPECT_EQ(run.Profile().UserID(), id);
    EXPECT_TRUE(log.errors.empty());
}

TEST_F(ProfileTest, AChangeIsSavedTwoSecondsLaterThoughMoreFollow) {
    {
        Session run;
        // A save still due from the session's start would fall at 2.0 s, when the count is 2, so
        // the quit comes before the clock runs.
        run.Quit();
        run.Frames(0.5);
        // The counts are set at 0.5, 1.4 and 2.3 s and the frames end at 3.2 s. Two seconds after
        // the first change is 2.5 s, when the count is 3. Were the delay restarted by each change,
        // the save would fall at 4.3 s and never happen here.
        for (int count = 1; count <= 3; ++count) {
            run.Stamps().SetCount(count);
            run.Frames(0.9);
        }
        // No frame and no quit follows, so this value must not reach the file.
        run.Stamps().SetCount(4);
    }
    EXPECT_EQ(SavedCount(), 3);
}

TEST_F(ProfileTest, ADamagedFileIsKeptAsideAndTheBackupCounts) {
    {
        Session run;
        run.Stamps().SetCount(1);
        run.Quit();
        // The second save turns the file holding 1 into the backup, which is why 1 and not 2 is
        // expected after the damage.
        run.Stamps().SetCount(2);
        run.Quit();
    }
    Damage(UserProfile::FILE_NAME, "{\"UserSeed\": \"1\", \"Rec");
    {
        Session run;
        EXPECT_EQ(run.Stamps().Count(), 1);
    }
    EXPECT_TRUE(Persistence::Exists(ProfileLoader::DAMAGED_NAME));
    EXPECT_FALSE(log.errors.empty());
}

TEST_F(ProfileTest, AnInterruptedSaveLeavesTheOldFile) {
    {
        Session run;
        run.Stamps().SetCount(5);
        run.Quit();
    }
    // Stands for a save cut off while writing its temporary file; loading has to ignore it and
    // read the finished one.
    Damage("Profile.json.tmp", "{\"UserSe");
    Session run;
    EXPECT_EQ(run.Stamps().Count(), 5);
}

TEST_F(ProfileTest, AFailedSaveIsTriedAgain) {
    const auto obstacle = Persistence::FullPath("Profile.json.tmp");
    {
        Session run;
        run.Quit();
        std::filesystem::create_directories(obstacle);  // nothing can be written there
        run.Stamps().SetCount(4);
        // The sleep gives real time to work that simulated frames do not drive. The loop ends at
        // the first logged error, so exactly one failure is counted.
        for (int i = 0; i < 1000 && log.errors.empty(); ++i) {
            run.Frames(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_EQ(log.errors.size(), 1u);
        std::filesystem::remove(obstacle);
        // Nothing is changed and no quit is sent after the obstacle is gone, so the retry has to
        // come by itself.
        run.Frames(6);
    }
    EXPECT_EQ(SavedCount(), 4);
}

TEST_F(ProfileTest, RecordsOfANewerVersionSurvive) {
    // FutureRecord has no type in this program, yet its data must be written back, and the higher
    // version number must not be lowered.
    Persistence::Save(UserProfile::FILE_NAME, R"({"UserID": "ann", "CurrentVersion": "9.0", "InstallVersion": "1.0",
        "Records": {"FutureRecord": {"__type": "FutureRecord", "Gold": 5}, "StampsRecord": {"__type": "StampsRecord", "Count": 3}}})");
    {
        Session run;
        EXPECT_EQ(run.Stamps().Count(), 3);
        run.Quit();
    }
    const JsonTree saved = Json::Parse(*Persistence::Load(UserProfile::FILE_NAME));
    EXPECT_EQ(saved["Records"]["FutureRecord"]["Gold"], 5);
    EXPECT_EQ(saved["CurrentVersion"], "9.0");
}

// Without a loader no profile is ever read, and a save at this point could replace a stored
// profile with an empty one.
TEST_F(ProfileTest, QuittingBeforeTheProfileIsThereChangesNothing) {
    const auto container = Container::Create();
    container->Bind<ProfileManager>();
    container->Build();
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT));
    EXPECT_FALSE(Persistence::Exists(UserProfile::FILE_NAME));
}

TEST(VersionTest, ComparesPartByPart) {
    // A missing part ranks below a zero. Parts compare as numbers, since as text "1.10" would come
    // before "1.9".
    EXPECT_LT(Version("1.4"), Version("1.4.0"));
    EXPECT_LT(Version("1.9"), Version("1.10"));
    EXPECT_EQ(Version("1.4.2").ToString(), "1.4.2");
    for (const char* text : {"1", "", "1.", "1.x", "1.2.3.4.5", "-1.2"}) EXPECT_THROW(Version{text}, JsonException) << text;
}

}  // namespace
