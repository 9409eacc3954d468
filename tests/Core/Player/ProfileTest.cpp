/*
 * Checks that the player's progress survives restarts, damaged or unreadable files, failing
 * migrations, killed processes and full disks. A Session stands for one run of the game: it builds
 * a container, starts the setup of the profile and steps frames by hand. The sessions of a test
 * share the files in the data folder, so ending one and creating another acts as a restart, and
 * many tests write or damage those files in between. A changed record marks the profile as dirty,
 * and it is then saved by a frame about two seconds later, or directly when the quit signal is
 * sent. FirstStamp and StampsMigration take part in the setup and can be told to fail.
 */
#include "Core/Player/Profile/ProfileLoader.h"

#include <pthread.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <fstream>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Engine/Device/Device.h"
#include "Fakes.h"
#include "TestersPage.h"

using namespace Core;
using testing::HasSubstr;
using testing::Pair;

namespace {

struct Stamp {
    DESCRIBED_STRUCT(Stamp)
    std::string Motif;
};
DESCRIBE(Stamp) { is.Stored<&Stamp::Motif>("Motif"); }

// The count, the countries and the rare stamps are saved. The weight and the names are not
// described as stored, and serve to check which assignments mark the profile as dirty.
class StampsRecord final : public ProfileRecord {
    DESCRIBED(StampsRecord)
public:
    int Count() const { return _count; }
    // Set returns whether the value counts as new, and only then marks the profile as dirty.
    bool SetCount(int count) { return Set(_count, count); }
    bool SetNames(std::vector<std::string> names) { return Set(_names, std::move(names)); }
    bool SetWeight(float weight) { return Set(_weight, weight); }
    const std::map<std::string, int>& Countries() const { return _countries; }
    const std::vector<std::shared_ptr<Stamp>>& Rare() const { return _rare; }

private:
    int _count = 0;
    float _weight = 0;
    std::vector<std::string> _names;
    std::map<std::string, int> _countries;
    std::vector<std::shared_ptr<Stamp>> _rare;
};
DESCRIBE(StampsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&StampsRecord::_count>("Count");
    is.Stored<&StampsRecord::_countries>("Countries");
    is.Stored<&StampsRecord::_rare>("Rare");
}

class FragileRecord final : public ProfileRecord {
    DESCRIBED(FragileRecord)
    std::map<std::string, int> _parts;
};
DESCRIBE(FragileRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Marked(IgnoreJsonErrors{});
    is.Stored<&FragileRecord::_parts>("_parts");
}

class FirstStamp final : public Object, public IProfileInitializer {
    DESCRIBED(FirstStamp)
public:
    // Runs when a new profile is created, not when one is loaded. A count of 1 is therefore how
    // the tests recognize a new player.
    void Initialize() override {
        // The flag is cleared in the same step as it is read, so the failure happens once and a
        // second attempt at the setup succeeds.
        if (std::exchange(isBroken, false)) throw std::runtime_error("Simulated failure of a profile initializer");
        _manager->Get<StampsRecord>().SetCount(1);
    }
    bool isBroken = false;

private:
    ProfileManager* _manager = nullptr;
};
DESCRIBE(FirstStamp) {
    is.A<IProfileInitializer>();
    is.Injected<&FirstStamp::_manager>();
}

// Applies to profiles saved by a version before 0.1.5, in two stages. MigrateJson moves the old
// entry to its new place while the profile is still plain JSON, since no class could read it
// there. Migrate then works on the loaded records.
class StampsMigration final : public Object, public IDataMigration {
    DESCRIBED(StampsMigration)
public:
    Core::Version Version() const override { return Core::Version("0.1.5"); }
    void MigrateJson(JsonTree& json) override {
        JsonTree& records = json["Records"];
        if (records.contains("Postage")) {
            records["StampsRecord"] = {{"__type", "StampsRecord"}, {"Count", records["Postage"]}};
        }
        records.erase("Postage");
    }
    void Migrate(UserProfile& profile) override {
        if (breaks) throw std::runtime_error("Simulated failure of a migration");
        StampsRecord& stamps = profile.Get<StampsRecord>();
        // A negative count marks a profile that cannot be carried over. This exception makes the
        // setup start a new one instead of reporting a failed migration.
        if (stamps.Count() < 0) throw ForceWipeProgressException(Core::Version("0.1.5"));
        stamps.SetCount(stamps.Count() * 10);
    }
    // Static because the constructor of Session already starts the setup, before a test could
    // reach the object. The fixture resets it, so that it does not leak into the next test.
    static inline bool breaks = false;
};
DESCRIBE(StampsMigration) { is.A<IDataMigration>(); }

/// One run of the game, with only the services that the profile needs.
struct Session {
    std::shared_ptr<Container> container = Container::Create();
    ProfileManager* manager;
    Task<bool> setup;

    // Members are initialized in the order of their declaration: the container, the manager
    // through Bind, then the setup. The loader therefore starts when everything is bound and
    // built, so this order must stay.
    Session() : manager(Bind()), setup(container->Resolve<ProfileLoader>().Setup()) {}
    ProfileManager* Bind() {
        container->Bind<ProfileManager>();
        container->Bind<ProfileLoader>();
        container->Bind<FirstStamp>();
        container->Bind<StampsMigration>();
        container->Build();
        return &container->Resolve<ProfileManager>();
    }
    ProfileManager& Profile() { return *manager; }
    StampsRecord& Stamps() { return Profile().Get<StampsRecord>(); }
    void RunFor(double seconds) {
        // Game time passes in whole frames without waiting for real time: 0.1 seconds are 6
        // frames. The container gets its late tick by hand after each step of the loop.
        for (int frame = 0; frame < seconds * 60; ++frame) {
            Current<Loop>().Step(1.0f / 60);
            container->LateTick();
        }
    }
    // Sends the signal on which the profile is saved. The container lives on, so a test can change
    // values and quit again in the same session.
    void Quit() { container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT)); }

    /// Runs frames in real time until the condition holds. The profile is written on another thread, and the game
    /// notices in a later frame that this is complete.
    template<class Condition> void RunUntil(Condition condition) {
        // Gives up after 5000 rounds of at least a millisecond each, so a condition that is never
        // met fails the test instead of hanging it.
        for (int i = 0; i < 5000 && !condition(); ++i) {
            RunFor(1.0 / 60);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(condition());
    }
};

class ProfileTest : public testing::Test {
protected:
    ~ProfileTest() override { StampsMigration::breaks = false; }
    const LogLines log;
    // The temporary stream is closed at the end of the statement, so the text is in the file
    // before a session reads it.
    static void Write(const char* file, std::string_view text) { std::ofstream(Persistence::FullPath(file)) << text; }
    // Reads the count from the file and not from a session. A missing file and a missing record
    // both give -1, so this can be polled before the first save.
    static int SavedCount() {
        const auto text = Persistence::Load(UserProfile::FILE_NAME);
        if (!text) return -1;
        const JsonTree records = Json::Parse(*text)["Records"];
        return records.contains("StampsRecord") ? records["StampsRecord"]["Count"].get<int>() : -1;
    }
};

TEST_F(ProfileTest, ChangesAreLoadedAfterARestart) {
    std::string id, seed;
    {
        Session run;
        id = run.Profile().UserID();
        seed = run.Profile().UserSeed();
        EXPECT_EQ(run.Stamps().Count(), 1);
        run.Stamps().SetCount(7);
        // Long enough for the save that follows a change after two seconds. The time also counts
        // as play time, which the next run reads back as 3.
        run.RunFor(3);
        run.Quit();
    }
    Session run;
    EXPECT_EQ(run.Stamps().Count(), 7);
    EXPECT_EQ(run.Profile().UserID(), id);
    EXPECT_EQ(run.Profile().UserSeed(), seed);
    EXPECT_EQ(run.Profile().Timespend(), 3);
    EXPECT_TRUE(log.errors.empty());
}

TEST_F(ProfileTest, OnlyANewValueMarksTheProfileAsDirty) {
    Session run;
    StampsRecord& stamps = run.Stamps();
    // NAN is not equal to itself, so a plain comparison would take each assignment of it as a
    // change and keep saving the profile. Reset then clears the mark left by this first
    // assignment.
    stamps.SetWeight(NAN);
    ProfileRecord::Reset();
    EXPECT_FALSE(stamps.SetCount(stamps.Count()) || stamps.SetWeight(NAN) || ProfileRecord::Dirty());
    EXPECT_TRUE(stamps.SetNames({}));  // a list always counts as new, even with the same contents
    EXPECT_TRUE(ProfileRecord::Dirty());
}

TEST_F(ProfileTest, ChangesAreSavedTwoSecondsAfterTheFirstOfThem) {
    Session run;
    // Saves what the setup has changed, so that the waiting time below begins with the first
    // change made by the test.
    run.Quit();
    run.RunFor(0.1);
    const auto changeFor = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.1) {
            run.Stamps().SetCount(run.Stamps().Count() + 1);
            run.RunFor(0.1);
        }
    };
    changeFor(1.9);
    EXPECT_TRUE(ProfileRecord::Dirty());
    // Now 1.9 + 0.2 = 2.1 seconds have passed since the first change, but just 0.3 since the last.
    // If each change restarted the wait, a player who keeps changing things would not get a save.
    run.RunFor(0.2);
    EXPECT_FALSE(ProfileRecord::Dirty());
    changeFor(1.9);  // changes after a save wait for two seconds of their own
    EXPECT_TRUE(ProfileRecord::Dirty());
}

TEST_F(ProfileTest, SlowFrameCountsFullyTowardsSavingAndPlayTime) {
    Session run;
    run.Quit();
    run.Stamps().SetCount(7);
    run.RunFor(0.1);
    // One single frame that took 60 seconds. If long frames were cut short, the two seconds before
    // saving would not be over yet, and the play time would stay close to 0.
    Current<Loop>().StepAfter(60);
    run.container->LateTick();
    run.RunUntil([] { return SavedCount() == 7; });
    EXPECT_EQ(run.Profile().Timespend(), 60);
}

TEST_F(ProfileTest, DamagedFileIsSetAsideAndTheBackupIsLoaded) {
    int number = 0;
    // A text that breaks off, an empty file, zero bytes, JSON of the wrong kind, and an object
    // whose records are null. The zero bytes need an explicit length, since the view would
    // otherwise end before the first of them.
    for (const std::string_view damage :
         {std::string_view("{\"UserSeed\": \"1\", \"Rec"), std::string_view(), std::string_view("\0\0\0", 3),
          std::string_view("[]"), std::string_view(R"({"CurrentVersion": "1.0.0", "Records": null})")}) {
        {
            Session run;
            // The save with 6 turns the earlier one with 5 into the backup. Finding 5 in the next
            // run thus proves that the backup was read.
            run.Stamps().SetCount(5);
            run.Quit();
            run.Stamps().SetCount(6);
            run.Quit();
        }
        Write(UserProfile::FILE_NAME, damage);
        LogLines::errors.clear();
        {
            Session run;
            EXPECT_EQ(run.Stamps().Count(), 5) << damage;
        }
        // The number grows with each round, so a file set aside earlier is not overwritten. The
        // damaged bytes have to be kept exactly as they were.
        EXPECT_EQ(ReadFile(Persistence::FullPath(ProfileLoader::BrokenName(++number))), damage);
        EXPECT_EQ(log.errors.size(), 1u);
    }
}

TEST_F(ProfileTest, OnlyDamagedValuesAreLostIfTheBackupIsDamagedToo) {
    // Written as both the profile and its backup, so there is no intact copy. The country with a
    // text for a number and the null stamp are dropped, and their neighbours stay. The key "a.b"
    // contains the dot that also separates the steps of an error's path, so it must not be taken
    // for "b" inside "a". FutureRecord has no class here, but has to be written back.
    constexpr const char* Broken =
        R"({"UserID": "ann", "UserSeed": 7, "InstallVersion": "", "CurrentVersion": "", "Records": {
            "FragileRecord": {"__type": "FragileRecord", "_parts": 5},
            "StampsRecord": {"__type": "StampsRecord", "Count": 9, "Countries": {"a": 1, "a.b": "two", "c": 3},
                             "Rare": [{"Motif": "cat"}, null]},
            "FutureRecord": {"__type": "FutureRecord", "Gold": 5}}})";
    Write(UserProfile::FILE_NAME, Broken);
    Write(ProfileManager::BACKUP_NAME, Broken);
    for (int start = 0; start < 2; ++start) {  // the first run ends without saving
        Session run;
        EXPECT_EQ(run.Profile().UserID(), "ann");
        EXPECT_EQ(run.Stamps().Count(), 9);
        EXPECT_THAT(run.Stamps().Countries(), ElementsAre(Pair("a", 1), Pair("c", 3)));
        EXPECT_THAT(run.Stamps().Rare(), ElementsAre(testing::Pointee(testing::Field(&Stamp::Motif, "cat"))));
        if (start == 1) run.Quit();
    }
    EXPECT_EQ(Json::Parse(*Persistence::Load(UserProfile::FILE_NAME))["Records"]["FutureRecord"]["Gold"], 5);
}

TEST_F(ProfileTest, EmptyProfileCreatesANewPlayer) {
    Write(UserProfile::FILE_NAME, "{}");
    // The file parses well but holds no player, so the initializer runs and sets the count to 1.
    EXPECT_EQ(Session().Stamps().Count(), 1);
}

/// Whenever the process is killed, the old profile must still exist for the version that can migrate it.
TEST_F(ProfileTest, AfterAFailedMigrationTheNextVersionRestoresTheProfile) {
    Write(UserProfile::FILE_NAME,
          R"({"UserID": "ann", "CurrentVersion": "0.1.4", "Timespend": 900, "Records": {"Postage": 50}})");
    // The backup gets the old profile too, so that no copy has been migrated when the failures
    // begin.
    std::filesystem::copy_file(Persistence::FullPath(UserProfile::FILE_NAME),
                               Persistence::FullPath(ProfileManager::BACKUP_NAME));
    // Set before the fork, so that the child processes inherit it.
    StampsMigration::breaks = true;
    for (int round = 0; round < 10; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (;;) {
                Session run;
                run.Stamps().SetCount(run.Stamps().Count() + 1);
                run.Quit();
            }
        }
        // The delay grows from 0 to 9 * 731 = 6579 microseconds, so the kills hit different
        // moments of setting the old profile aside and saving the new one.
        usleep(static_cast<useconds_t>(round) * 731);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
    {
        Session run;
        // While the migration fails, the player continues with a new profile. The old one must be
        // kept for the runs below.
        EXPECT_NE(run.Profile().UserID(), "ann");
        run.Quit();
    }
    StampsMigration::breaks = false;
    // The restored count is 50 * 10 = 500. The second run finds 500 again, because the first did
    // not save, and the third finds the 501 that the second has saved.
    for (int start = 0; start < 3; ++start) {
        Session run;
        EXPECT_EQ(run.Profile().UserID(), "ann");
        EXPECT_EQ(run.Stamps().Count(), 500 + std::max(start - 1, 0));  // the first run ends without saving
        if (start == 0) continue;
        run.Stamps().SetCount(run.Stamps().Count() + 1);
        run.Quit();
    }
}

TEST_F(ProfileTest, RecordThatIgnoresErrorsLosesValuesOnlyWithoutABackup) {
    // The first record names an unknown class, and "tail" has a text where a number is needed. If
    // there is a backup, it is loaded as a whole, with 6 stamps and a wing of 2. Without one, the
    // 7 stamps and the wing of 1 are kept, and "tail" is lost.
    constexpr const char* Broken = R"({"UserID": "ann", "CurrentVersion": "1.0.0", "Records": {
        "A": {"__type": "Nope"},
        "StampsRecord": {"__type": "StampsRecord", "Count": 7},
        "FragileRecord": {"__type": "FragileRecord", "_parts": {"tail": "short", "wing": 1}}}})";
    Write(UserProfile::FILE_NAME, Broken);
    Write(ProfileManager::BACKUP_NAME, R"({"UserID": "ann", "CurrentVersion": "1.0.0", "Records": {
        "StampsRecord": {"__type": "StampsRecord", "Count": 6},
        "FragileRecord": {"__type": "FragileRecord", "_parts": {"wing": 2}}}})");
    {
        Session run;
        run.Quit();
        EXPECT_EQ(run.Stamps().Count(), 6);
    }
    const auto parts = [] {
        return Json::Parse(*Persistence::Load(UserProfile::FILE_NAME))["Records"]["FragileRecord"]["_parts"].dump();
    };
    EXPECT_EQ(parts(), R"({"wing":2})");

    // Also removes the backup and the file that was set aside, so the next run has nothing to fall
    // back on.
    Persistence::DeleteDirectoryContent("");
    Write(UserProfile::FILE_NAME, Broken);
    {
        Session run;
        run.Quit();
        EXPECT_EQ(run.Stamps().Count(), 7);
    }
    EXPECT_EQ(parts(), R"({"wing":1})");
    EXPECT_THAT(log.errors, ElementsAre(HasSubstr("Profile.json is damaged"), HasSubstr("Profile.json is damaged"),
                                        "JSON: FragileRecord parsing exception!"));
}

/// Gives up root privileges while it exists, so that file permissions also apply if root runs this test.
class UnprivilegedScope {
public:
    UnprivilegedScope() {
        // Done before the switch, while the process still has its rights. The other user has to
        // create and rename files in this folder.
        std::filesystem::permissions(Current<DataFolder>().Path(), std::filesystem::perms::all);
        EXPECT_TRUE(_user != 0 || seteuid(65534) == 0);
    }
    // Only the effective user was changed, so the process may switch back to the one it started
    // with.
    ~UnprivilegedScope() { EXPECT_EQ(seteuid(_user), 0); }
    // The destructor of a copy would switch the user back too early.
    UnprivilegedScope(const UnprivilegedScope&) = delete;
    UnprivilegedScope& operator=(const UnprivilegedScope&) = delete;

private:
    const uid_t _user = geteuid();
};

TEST_F(ProfileTest, UnreadableFileDoesNotCreateANewPlayer) {
    const auto allow = [](const char* name, bool isAllowed) {
        // 0 takes all rights away. 0666 lets every user read and write, which matters because the
        // sessions below run as another user.
        std::filesystem::permissions(Persistence::FullPath(name),
                                     static_cast<std::filesystem::perms>(isAllowed ? 0666 : 0));
    };
    {
        Session run;
        run.Stamps().SetCount(5);
        run.Quit();
        run.RunFor(100);  // the last save holds more play time
        run.Stamps().SetCount(6);
        run.Quit();
    }
    allow(UserProfile::FILE_NAME, false);
    allow(ProfileManager::BACKUP_NAME, false);
    {
        const UnprivilegedScope scope;
        // If neither file can be read, the setup must fail. Starting a new player here would put
        // an empty profile in the place of progress that still exists.
        EXPECT_THROW(Session().setup.Result(), std::system_error);
    }
    allow(ProfileManager::BACKUP_NAME, true);
    {
        const UnprivilegedScope scope;
        Session run;
        // The backup holds the first save, so the count is 5 and not 6.
        EXPECT_EQ(run.Stamps().Count(), 5);
        run.Stamps().SetCount(9);
        run.Quit();
    }
    // The unreadable profile was moved to this name. It can be read again now and has more play
    // time than the run that reached 9, but it must not replace the newer progress.
    allow(ProfileLoader::UNREADABLE_NAME, true);
    EXPECT_EQ(Session().Stamps().Count(), 9) << "Progress made while the file was unreadable should be kept";
}

TEST_F(ProfileTest, RecordsOfANewerVersionSurvive) {
    // This version knows neither "Season" and "Album" nor the class FutureRecord.
    Write(UserProfile::FILE_NAME, R"({"UserID": "ann", "CurrentVersion": "9.0", "InstallVersion": "1.0",
        "Season": 4,
        "Records": {"FutureRecord": {"__type": "FutureRecord", "Gold": 5},
                    "StampsRecord": {"__type": "StampsRecord", "Album": ["red"], "Count": 3}}})");
    {
        Session run;
        EXPECT_EQ(run.Stamps().Count(), 3);
        run.Stamps().SetCount(4);
        run.Quit();
    }
    // Unknown fields are written behind the known ones, and an unknown record is passed on with
    // its contents. The version stays at 9.0 and is not lowered to the one that is running.
    const JsonTree saved = Json::Parse(*Persistence::Load(UserProfile::FILE_NAME));
    EXPECT_EQ(saved["Season"], 4);
    EXPECT_EQ(saved["Records"]["StampsRecord"].dump(),
              R"({"__type":"StampsRecord","Count":4,"Countries":{},"Rare":[],"Album":["red"]})");
    EXPECT_EQ(saved["Records"]["FutureRecord"]["Gold"], 5);
    EXPECT_EQ(saved["CurrentVersion"], "9.0");
}

/// The child process saves increasing numbers and reports each one after it is saved, until the parent kills it.
TEST_F(ProfileTest, SavedChangesSurviveAKilledProcess) {
    int saved = 0;
    for (int round = 0; round < 10; ++round) {
        int pipeEnds[2];
        ASSERT_EQ(pipe(pipeEnds), 0);
        const pid_t child = fork();
        if (child == 0) {
            Session run;
            for (int count = run.Stamps().Count() + 1;; ++count) {
                run.Stamps().SetCount(count);
                run.Quit();
                // _exit ends the child without running the exit handlers that it inherited from
                // the test process.
                if (write(pipeEnds[1], &count, sizeof count) != sizeof count) _exit(1);
            }
        }
        // The parent has to close its own copy of the writing end. Otherwise the loop that empties
        // the pipe would wait forever, as the pipe would not end with the child.
        close(pipeEnds[1]);
        // Waits for 3 to 12 reports, depending on the round, so the child is surely saving when it
        // is killed.
        for (int i = 0; i < 3 + round; ++i) {
            ASSERT_EQ(read(pipeEnds[0], &saved, sizeof saved), static_cast<ssize_t>(sizeof saved));
        }
        usleep(static_cast<useconds_t>(round) * 137);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // Reads what the child reported before it died, so that the variable holds the last
        // number. The read at the end of the pipe returns 0 and leaves it unchanged.
        while (read(pipeEnds[0], &saved, sizeof saved) > 0) {}
        close(pipeEnds[0]);
        Session run;
        // The child may die after saving a number and before reporting it. If 12 was the last
        // report, the file may hold 12 or 13, but not less.
        EXPECT_GE(run.Stamps().Count(), saved);
        EXPECT_LE(run.Stamps().Count(), saved + 1);
    }
    EXPECT_TRUE(log.errors.empty());
}

TEST_F(ProfileTest, FullDiskIsReportedOnceAndTheSaveIsRetried) {
    FakeNative& native = Install<Native, FakeNative>();
    const auto fillDisk = [] {
        // A save first writes to this temporary file. The link leads it to a device on which
        // writing fails as if the disk were full.
        std::filesystem::create_symlink("/dev/full", Persistence::FullPath("Profile.json.tmp"));
    };
    Session run;
    run.Quit();
    // The disk is full twice, but the player is asked once and one error is logged. Each round
    // waits until the link is gone, and then until the repeated save has arrived in the profile.
    for (int time = 0; time < 2; ++time) {
        fillDisk();
        run.Stamps().SetCount(4 + time);
        run.RunUntil([] { return !std::filesystem::exists(Persistence::FullPath("Profile.json.tmp")); });
        run.RunUntil([&] { return SavedCount() == 4 + time; });
    }
    EXPECT_THAT(native.questions, ElementsAre(HasSubstr("There is no room left on this device")));
    EXPECT_EQ(log.errors.size(), 1u);
}

/// Purchases are finished as soon as this task completes, so the profile must be on the disk by then.
TEST_F(ProfileTest, SaveSafelyCompletesOnlyAfterTheFileIsWritten) {
    FakeNative& native = Install<Native, FakeNative>();
    const auto obstacle = Persistence::FullPath("Profile.json.tmp");
    pthread_attr_t usual, impossible;
    pthread_getattr_default_np(&usual);
    pthread_getattr_default_np(&impossible);
    // 1 << 47 bytes are 128 TiB, more than the system can reserve for a stack. With this default
    // no thread can be started, and the profile has to be saved without one.
    pthread_attr_setstacksize(&impossible, size_t{1} << 47);
    for (const bool hasThreads : {true, false}) {
        native.questions.clear();
        Session run;
        run.Quit();
        // A directory in the place of the temporary file makes writing fail until the test removes
        // it.
        std::filesystem::create_directory(obstacle);
        if (!hasThreads) pthread_setattr_default_np(&impossible);
        // 8 in the first round and 7 in the second, so a file left from the round before cannot
        // satisfy the check.
        run.Stamps().SetCount(7 + hasThreads);
        const Task<> saving = run.Profile().SaveSafely();
        run.RunUntil([&] { return !native.questions.empty(); });
        // Leaves ample time for further attempts. The task has to stay open through all of them,
        // because nothing has reached the disk.
        run.RunFor(20);
        EXPECT_FALSE(saving.HasEnded()) << hasThreads;
        std::filesystem::remove(obstacle);
        run.RunUntil([&] { return saving.HasEnded(); });
        EXPECT_EQ(SavedCount(), 7 + hasThreads);
        // The default applies to the whole process, so it is restored before other code starts a
        // thread.
        pthread_setattr_default_np(&usual);
    }
}

TEST_F(ProfileTest, PlayerIsWarnedIfTheFolderIsNotWritable) {
    FakeNative& native = Install<Native, FakeNative>();
    // The session needs no change and no quit signal for the warning, since a new profile alone
    // leads to an attempt to write.
    std::filesystem::create_directory(Persistence::FullPath("Profile.json.tmp"));
    Session run;
    run.RunUntil([&] { return !native.questions.empty(); });
    EXPECT_THAT(native.questions, ElementsAre(HasSubstr("can’t write")));
}

TEST_F(ProfileTest, DeletedDataFolderIsRecreatedWithItsLock) {
    DataFolder& folder = Current<DataFolder>();
    ASSERT_TRUE(folder.Claim());
    Session run;
    // Saves through the quit signal and reads the file right away, so -1 tells that no profile was
    // written.
    const auto saveAnew = [&](int count) {
        run.Stamps().SetCount(count);
        run.Quit();
        return SavedCount();
    };
    std::filesystem::remove_all(folder.Path());
    EXPECT_EQ(saveAnew(7), 7);
    EXPECT_FALSE(DataFolder(folder.Path()).Claim()) << "A second game should not be able to claim the recreated folder";

    std::filesystem::remove_all(folder.Path());
    // This time another owner creates and claims the folder before the session saves. The claim
    // made at the start of the test is worth nothing in the new folder.
    DataFolder other(folder.Path());
    ASSERT_TRUE(other.Claim());
    EXPECT_EQ(saveAnew(8), -1) << "The game should not save to a folder that another game has claimed";
}

TEST_F(ProfileTest, WorksWithoutAVersionNumber) {
    const auto folder = Current<DataFolder>().Path();
    std::filesystem::create_directory(folder / "settings");
    // The constants name no application version, which counts as 0.0. The second run also has to
    // load a profile that was saved with it.
    std::ofstream(folder / "settings/build.json") << R"({"$type": "BuildConstants"})";
    Current<Assets>().Add(folder);
    for (int start = 0; start < 2; ++start) {
        Session run;
        EXPECT_EQ(run.Profile().CurrentVersion(), Version("0.0"));
        run.Quit();
    }
    BuildConstants mistyped;
    // The text has a letter O in place of the zero. A wrong version is an error, unlike an absent
    // one.
    EXPECT_THROW(Json::Read(R"({"ApplicationVersion": "1.O"})", mistyped), JsonException);
}

TEST_F(ProfileTest, QuittingBeforeTheProfileIsLoadedWritesNothing) {
    const auto container = Container::Create();
    container->Bind<ProfileManager>();
    container->Build();
    // The manager exists, but has no profile yet. Saving at this moment could replace the player's
    // file with an empty one.
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT));
    EXPECT_FALSE(Persistence::Exists(UserProfile::FILE_NAME));
    EXPECT_THROW(container->Resolve<ProfileManager>().UserID(), std::logic_error);
}

TEST_F(ProfileTest, IncompleteProfileIsNeverSaved) {
    Session run;
    run.container->Resolve<FirstStamp>().isBroken = true;
    // The session has completed a setup already. Without its files, the next setup has to create a
    // new player and so runs the initializer, which now fails.
    Persistence::DeleteDirectoryContent("");
    EXPECT_THROW(run.container->Resolve<ProfileLoader>().Setup().Result(), std::runtime_error);
    // Longer than the two seconds before a save. Neither the waiting time nor the quit signal may
    // write the half-finished profile.
    run.RunFor(3);
    run.Quit();
    EXPECT_FALSE(Persistence::Exists(UserProfile::FILE_NAME));
    EXPECT_TRUE(run.container->Resolve<ProfileLoader>().Setup().Result());  // a second attempt
    EXPECT_EQ(run.Stamps().Count(), 1);
}

TEST_F(ProfileTest, OlderProfilesAreMigratedToThisVersion) {
    // The entry of 3 first becomes a count of 3 in the JSON, and then 3 * 10 = 30 in the loaded
    // record.
    Write(UserProfile::FILE_NAME, R"({"CurrentVersion": "0.1.4", "Records": {"Postage": 3}})");
    {
        Session run;
        EXPECT_EQ(run.Stamps().Count(), 30);
        EXPECT_EQ(run.Profile().CurrentVersion(), Version(BuildConstants::Get().ApplicationVersion));
        run.Quit();
    }
    // The saved profile carries the new version, so the migration does not run again and turn 30
    // into 300.
    EXPECT_EQ(Session().Stamps().Count(), 30);

    // The negative count makes the migration throw, so a new player starts with 1. The version
    // named by the exception becomes the install version.
    Write(UserProfile::FILE_NAME, R"({"CurrentVersion": "0.1.4", "Records": {"Postage": -1}})");
    Session run;
    EXPECT_EQ(run.Stamps().Count(), 1);
    EXPECT_EQ(run.Profile().InstallVersion(), Version("0.1.5"));
}

TEST_F(ProfileTest, TestersCanCopyAndDeleteTheProfile) {
    Session run;
    // Saves the profile first, so that there are files to delete.
    run.Quit();
    run.container->Bind(*Classes::Find("ProfileCheats"));
    const CheatItems page = TestersPage("GNRL", *run.container);
    const auto& group = dynamic_cast<const CheatItem::GroupH&>(*page.at(0));
    group.Cheats.at(0)->Execute({});
    EXPECT_EQ(Json::Parse(Current<Native>().Clipboard())["UserID"], run.Profile().UserID());
    group.Cheats.at(1)->Execute({});
    // After the deletion, neither a change nor quitting may bring the files back.
    run.Stamps().SetCount(9);
    run.Quit();
    EXPECT_TRUE(std::filesystem::is_empty(Current<DataFolder>().Path()));
    EXPECT_FALSE(run.manager->LockCheats().Result());
}

TEST_F(ProfileTest, RecordOfTheWrongClassIsIgnored) {
    // The user ID is blank and the tag names a class that does not belong under this key. The ID
    // is replaced by that of the device, and the record starts empty. Its count is 0 and not 1,
    // since the profile counts as loaded and the initializer does not run.
    Write(UserProfile::FILE_NAME,
          R"({"UserID": " ", "CurrentVersion": "1.0.0", "Records": {"StampsRecord": {"__type": "FragileRecord"}}})");
    Session run;
    EXPECT_EQ(run.Stamps().Count(), 0);
    EXPECT_EQ(run.Profile().UserID(), Current<Preferences>().GetText("System.Device.ID"));
    EXPECT_EQ(log.errors.size(), 2u);
}

TEST(VersionTest, ComparesPartByPart) {
    // A missing part ranks below a zero. Parts are compared as numbers, because 1.10 would come
    // before 1.9 as text.
    EXPECT_LT(Version("1.4"), Version("1.4.0"));
    EXPECT_LT(Version("1.9"), Version("1.10"));
    for (const char* text : {"1", "", "1.", "1.x", "1.2.3.4.5", "-1.2"}) {
        EXPECT_THROW(Version{text}, std::invalid_argument) << text;
    }
}

}  // namespace
