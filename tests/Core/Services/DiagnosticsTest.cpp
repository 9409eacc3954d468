/*
 * Checks crash reporting by its output: errors, breadcrumbs and spans go into a CrashReporter,
 * which writes JSON files below the current DataFolder, and the tests parse those files and
 * compare their fields. The second half feeds configuration records into
 * CrashReportOptionsConfiguration and checks the options, limits and stored remote values that
 * come out. Data folder, clock, loop and constants are reached through Current, so they are shared
 * with the code under test. The tests therefore depend on the order in which they log, advance
 * time, step the loop and read the files.
 */
#include "Core/Services/Diagnostics/Diagnostics.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <thread>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Diagnostics/Secrets.h"
#include "Engine/Device/Files.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

using namespace Core;

namespace {

// Directory iteration has no defined order, so the paths are sorted. Tests that use an index as
// the age of a report rely on file names that sort in the order of writing.
std::vector<JsonTree> FilesIn(const char* folder) {
    std::vector<std::filesystem::path> files;
    // With an error code the iterator doesn't throw for a folder that doesn't exist but equals the
    // end, so a reporter that wrote nothing yields an empty list.
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(Current<DataFolder>().Path() / folder, missing))
        files.push_back(entry.path());
    std::ranges::sort(files);
    std::vector<JsonTree> contents;
    for (const auto& file : files) contents.push_back(ParseJson(*ReadFile(file)));
    return contents;
}
std::vector<JsonTree> Reports() { return FilesIn(CrashReporter::REPORTS); }

TEST(SecretsTest, CredentialsAndHomeFoldersAreRemoved) {
    // The expected "~" depends on HOME, so the test sets it itself; the last argument replaces a
    // value that is already there.
    setenv("HOME", "/home/anna", 1);
    // In the first row the user and password vanish and the whole query becomes "...", while the
    // text after the address stays. The last row must come back unchanged, because ordinary prose
    // with a colon is not a credential.
    const std::pair<const char*, const char*> cases[] = {
        {"Can't open https://anna:pw@store.example/buy?card=1234&to=x now",
         "Can't open https://store.example/buy?... now"},
        {R"({"receipt": "abc=", "level": 7})", R"({"receipt": "...", "level": 7})"},
        {"AuthToken=abc;Authorization: Bearer xyz", "AuthToken=...;Authorization: Bearer ..."},
        {"/home/anna/.local/share", "~/.local/share"},
        {"Signature is missing: level 7", "Signature is missing: level 7"},
    };
    for (const auto& [text, clean] : cases) EXPECT_EQ(WithoutSecrets(text), clean);
}

class CrashReporterTest : public testing::Test {
protected:
    // Both rates are 1, so no error or trace is left to chance. Two breadcrumbs are few enough for
    // a short test to push the oldest one out.
    static CrashReportOptions Options() {
        return {.Release = "Game@1+2",
                .Environment = "Test",
                .User = "u",
                .SampleRate = 1,
                .TracesSampleRate = 1,
                .MaxBreadcrumbs = 2};
    }
    const LogLines log;
};

TEST_F(CrashReporterTest, ReportsErrorsWithTagsAndBreadcrumbs) {
    CrashReporter reporter(Options());
    reporter.SetTags({{"Level", "6"}, {"Token", "abc"}});
    // Tags are merged, not replaced as a set: Level changes from 6 to 7 and Token remains, though
    // its value is written as "...".
    reporter.SetTags({{"Level", "7"}});
    Log::Info("one");
    Log::Warning("two");
    // This is the third breadcrumb with room for two, so "one" is dropped and the trail of the
    // next error holds "two" and "tap".
    reporter.AddBreadcrumb("tap", "input", "user", {{"x", "5"}});
    Log::Error("[Board] It fell down");
    // An error from another thread is not written at once. The thread is joined first, so the
    // count of 1 below shows a report waiting for the loop, not a thread that hasn't run yet.
    std::thread([] { Log::Error("from afar"); }).join();
    EXPECT_EQ(Reports().size(), 1u);
    // The step on the main thread writes the waiting report, which makes the count 2.
    Current<Loop>().Step(0);

    const std::vector<JsonTree> reports = Reports();
    ASSERT_EQ(reports.size(), 2u);
    const JsonTree& report = reports[0];
    EXPECT_EQ(report["Message"], "[Board] It fell down");
    EXPECT_EQ(report["Release"], "Game@1+2");
    EXPECT_EQ(report["Tags"], (JsonTree{{"Level", "7"}, {"Token", "..."}}));
    ASSERT_EQ(report["Trail"].size(), 2u);
    EXPECT_EQ(report["Trail"][0]["Message"], "two");
    EXPECT_EQ(report["Trail"][1]["Data"]["x"], "5");
    EXPECT_EQ(reports[1]["Message"], "from afar");
}

TEST_F(CrashReporterTest, ErrorInEveryFrameIsReportedOnce) {
    const CrashReporter reporter(Options());
    // The cast is unchecked, so the current clock must be a ManualClock. Its time is moved by
    // Advance, which makes the intervals below exact.
    auto& clock = static_cast<ManualClock&>(Current<Clock>());
    // 300 frames of 0.017 seconds are 5.1 seconds and 600 errors. The two messages alternate, so
    // comparing each error with only the one before it would not recognise the repeats.
    for (int frame = 0; frame < 300; ++frame) {
        Log::Error("A lamp is missing");
        Log::Error("So is a chair");
        clock.Advance(0.017);
    }
    EXPECT_EQ(Reports().size(), 2u);
    // After the further two seconds the same message is reported again: repeats are held back for
    // a time, not for good.
    clock.Advance(2);
    Log::Error("A lamp is missing");
    EXPECT_EQ(Reports().size(), 3u);
}

TEST_F(CrashReporterTest, LogListenerMayLogOrFail) {
    CrashReporter reporter(Options());
    std::vector<std::string> lines;
    // The listener does the two things that could break logging. Its own Info call must not reach
    // it again, or it would call itself without end, and its exception must not escape from
    // Log::Info.
    reporter.OnLine.ListenForever([&](Log::Level, const std::string& line) {
        lines.push_back(line);
        Log::Info("Received {}", line);
        throw std::runtime_error("Simulated failure of a listener");
    });
    Log::Info("one");
    Log::Info("two");
    EXPECT_THAT(lines, ElementsAre("one", "two"));
    // One failure for each line shows that a listener which throws stays subscribed. The logged
    // failures are not passed to it either, since lines holds just "one" and "two".
    EXPECT_THAT(log.errors, ElementsAre("Simulated failure of a listener", "Simulated failure of a listener"));
}

TEST_F(CrashReporterTest, ReportsOnlyTheConfiguredShareOfErrors) {
    const auto countOf = [](std::optional<float> share) {
        // Each call starts with an empty folder, so it counts the reports of its own reporter
        // alone.
        std::filesystem::remove_all(Current<DataFolder>().Path() / CrashReporter::REPORTS);
        CrashReportOptions options = Options();
        options.SampleRate = share;
        const CrashReporter reporter(options);
        // Every message is different, because equal ones would be held back as repeats and distort
        // the share.
        for (int i = 0; i < 400; ++i) Log::Error("{}", i);
        return Reports().size();
    };
    // An absent rate means no reports at all, not a default share.
    EXPECT_EQ(countOf({}), 0u);
    // A quarter of 400 is 100. The standard deviation is the root of 400 * 0.25 * 0.75, about 8.7,
    // so a tolerance of 30 makes a chance failure rare.
    EXPECT_NEAR(static_cast<double>(countOf(0.25f)), 100, 30);
}

TEST_F(CrashReporterTest, FullDiskLeavesNoIncompleteReports) {
    const CrashReporter reporter(Options());
    // A write beyond the file size limit raises SIGXFSZ, which ends the process by default. Once
    // it is ignored, the write fails with an error that the reporter can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    // Twenty bytes are too few for a report, so the first pass fails midway. The second raises the
    // soft limit to the hard one, which needs no privileges and also frees later tests from the
    // small limit.
    for (const rlim_t room : {rlim_t{20}, limit.rlim_max}) {
        limit.rlim_cur = room;
        setrlimit(RLIMIT_FSIZE, &limit);
        Log::Error("{}", room);
    }
    const std::vector<JsonTree> reports = Reports();
    ASSERT_EQ(reports.size(), 1u);
    // The one file belongs to the second pass; a remnant of the first would have raised the count
    // or failed to parse.
    EXPECT_EQ(reports[0]["Message"], std::to_string(limit.rlim_max));
}

TEST_F(CrashReporterTest, OnlyTheNewestReportsAreKept) {
    // The second start logs nothing and is there to trim the folder: 60 reports become 50, so 1 to
    // 10 go and "11" is the oldest left. One reporter alone may exceed 50, as the test of the
    // configured share shows with about 100.
    for (int start = 0; start < 2; ++start) {
        const CrashReporter reporter(Options());
        if (start == 0)
            for (int i = 1; i <= 60; ++i) Log::Error("{}", i);
    }
    const std::vector<JsonTree> reports = Reports();
    ASSERT_EQ(reports.size(), 50u);
    EXPECT_EQ(reports[0]["Message"], "11");
}

TEST_F(CrashReporterTest, ReportsACrashAtTheNextStart) {
    // The crash has to end a real process, so it happens in a child. The parent shares no memory
    // with it afterwards and can learn of the crash only through the files and the exit status.
    const pid_t child = fork();
    if (child == 0) {
        const CrashReporter reporter(Options());
        Log::Info("on the edge");
        // abort raises SIGABRT and runs no destructors, so what the parent finds was written by
        // the time the child died.
        std::abort();
    }
    int status = 0;
    waitpid(child, &status, 0);
    // The child must still die of the signal, so handling the crash may not turn it into a normal
    // exit.
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGABRT);
    EXPECT_TRUE(Reports().empty());

    // Each pass creates and destroys a reporter. The first turns the saved crash into a report;
    // the second must find nothing left, or there would be two.
    for (int start = 0; start < 2; ++start) const CrashReporter next(Options());
    const std::vector<JsonTree> reports = Reports();
    ASSERT_EQ(reports.size(), 1u);
    // SIGABRT is signal 6, written with two digits.
    EXPECT_EQ(reports[0]["Message"], "The last run crashed with signal 06");
    EXPECT_EQ(reports[0]["Trail"][0]["Message"], "on the edge");
    EXPECT_GT(reports[0]["Stack"].size(), 3u);
}

TEST_F(CrashReporterTest, DamagedCrashFileIsReadOnlyOnce) {
    const auto note = Current<DataFolder>().Path() / CrashReporter::CRASH;
    // No reporter has run in this test yet, and ofstream doesn't create folders.
    std::filesystem::create_directories(note.parent_path());
    // The notes hold a signal number alone, valid JSON whose Tags has the wrong type, and JSON
    // that is cut off. None may make the constructor throw, and each file must be gone afterwards,
    // or every later start would read it again.
    for (const char* text : {"11", "11\n{\"Tags\": 5}\n", "11\n{\"Ta"}) {
        // The temporary stream is closed at the end of this statement, so the text is in the file
        // before the reporter looks for it.
        std::ofstream(note) << text;
        const CrashReporter reporter(Options());
        EXPECT_FALSE(std::filesystem::exists(note));
    }
}

TEST_F(CrashReporterTest, TraceContainsItsNestedSpans) {
    CrashReporter reporter(Options());
    auto& clock = static_cast<ManualClock&>(Current<Clock>());
    auto whole = reporter.StartTransaction("Start", "Run", "all of it");
    clock.Advance(1);
    auto part = whole->StartChild("Load");
    // This span is held until the end of the test, so it is still open when the trace is written
    // and has no Seconds.
    const auto endless = part->StartChild("Wait");
    clock.Advance(2);
    // Releasing the pointer ends the span. Load began after 1 second and ends at 3, which gives
    // Begin 1 and Seconds 2; the whole lasts 3.
    part.reset();
    whole.reset();
    const JsonTree trace = FilesIn(CrashReporter::TRACES).at(0);
    EXPECT_EQ(trace["Name"], "Start");
    EXPECT_EQ(trace["Spans"][0]["Seconds"], 3.0);
    // Parent is the index of the enclosing span in Spans, here the transaction itself at 0.
    EXPECT_EQ(trace["Spans"][1], (JsonTree{{"Operation", "Load"}, {"Parent", 0}, {"Begin", 1.0}, {"Seconds", 2.0}}));
    EXPECT_FALSE(trace["Spans"][2].contains("Seconds"));
}

// ---- Configuration -------------------------------------------------------------------------------------------------

class CrashReportConfigTest : public testing::Test {
protected:
    // Constants are shared state, so the value is set before each test instead of relying on what
    // was there.
    CrashReportConfigTest() { Current<Constants>().Admin = false; }

    /// Returns the configuration of a new run, whose settings contain this record.
    static std::shared_ptr<CrashReportOptionsConfiguration> Run(const char* record) {
        const auto configuration = std::make_shared<CrashReportOptionsConfiguration>();
        // Doubled braces are literal ones for fmt, and the single pair takes the record, giving
        // {"Configs": [record]}.
        Json::Read(fmt::format(R"({{"Configs": [{}]}})", record), *configuration);
        return configuration;
    }
    static std::shared_ptr<CrashReportConfig> Remote(CrashReportEnvironment environment, float share) {
        const auto config = std::make_shared<CrashReportConfig>();
        config->Environment = environment;
        config->SampleRate = share;
        config->EventLimit = 9;
        return config;
    }
    static constexpr const char* Own = R"({"Environment": "Production", "SampleRate": 0.1, "EventLimit": 5})";
    const LogLines log;
};

TEST_F(CrashReportConfigTest, SendsFewerReportsThanTheLimit) {
    const auto configuration = Run(Own);
    const CrashReportOptions options = configuration->Configure();
    EXPECT_EQ(options.SampleRate, 0.1f);
    // Processors are added after Configure has returned, yet BeforeSend runs them. The one that
    // throws must not keep the next from setting its tag.
    configuration->AddProcessor("broken", [](CrashReport&) { throw std::runtime_error("Simulated failure"); });
    configuration->AddProcessor("level", [](CrashReport& report) { report.Tags["Level"] = "7"; });
    CrashReport report;
    int sent = 0;
    for (int i = 0; i < 7; ++i) sent += options.BeforeSend(report);
    // With an EventLimit of 5 the fifth report is already refused: 4 of 7 pass, and the other 3
    // each log the message checked below.
    EXPECT_EQ(sent, 4);
    EXPECT_EQ(report.Tags["Level"], "7");
    EXPECT_EQ(report.Tags["Game.Startup.Realtime"], "0");
    EXPECT_THAT(log.others, testing::Contains("[CrashReport] Log limit is reached!").Times(3));
}

TEST_F(CrashReportConfigTest, KeepsRemoteRecordsOfItsEnvironmentForTheNextStart) {
    const auto configuration = Run(Own);
    configuration->Configure();
    // Without a stored remote record there is nothing to drop, so null changes nothing. The
    // Development record is refused too, because Own is for Production.
    EXPECT_FALSE(configuration->UpdateConfig(nullptr));
    EXPECT_FALSE(configuration->UpdateConfig(Remote(CrashReportEnvironment::Development, 1)));
    const auto remote = configuration->UpdateConfig(Remote(CrashReportEnvironment::Production, 0.05f));
    ASSERT_TRUE(remote);
    EXPECT_FALSE(remote->SampleRate);  // shares below 0.1 are not passed on to the reporter
    // An equal record is no change, even though it is a new object.
    EXPECT_FALSE(configuration->UpdateConfig(Remote(CrashReportEnvironment::Production, 0.05f)));

    // A new configuration object stands for the next start and must find the stored share of 0.05,
    // which again gives no SampleRate.
    const auto next = Run(Own);
    EXPECT_FALSE(next->Configure().SampleRate);
    // Null now removes the stored record and returns the built-in one, so the start after this is
    // back at 0.1.
    EXPECT_EQ(next->UpdateConfig(nullptr)->SampleRate, 0.1f);
    EXPECT_EQ(Run(Own)->Configure().SampleRate, 0.1f);
}

TEST_F(CrashReportConfigTest, GameReportsTheEnvironmentOfItsBuild) {
    Container& container = *Current<RootContainer>().container;
    InstallProject(container);
    // Resolved for its effect alone: the service has to exist before the error is logged, or no
    // report would be written.
    container.Resolve<IDiagnostics>();
    Log::Error("It fell down");
    const JsonTree report = Reports().at(0);
    EXPECT_EQ(report["Environment"], "Production");
    EXPECT_EQ(report["Tags"]["Game.BuildType"], "Production");
}

}  // namespace
