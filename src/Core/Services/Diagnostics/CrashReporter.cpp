/*
 * Writes errors, crashes and traces as JSON files into the data folder. Log lines drive it:
 * OnLogLine receives them, those of other threads wait for the end of the frame, and ProcessLine
 * reports errors and extends the trail. Trail and origin are kept as finished text, because the
 * crash handler can only copy them into a note, which the next start turns into a report. Reports
 * pass sampling and then BeforeSend before they are written. Apart from the locked queue, the
 * state belongs to the thread that created the reporter.
 */
#include "Core/Services/Diagnostics/CrashReporter.h"

#include <execinfo.h>
#include <fcntl.h>
#include <fmt/chrono.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <fstream>
#include <mutex>
#include <vector>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Services/Diagnostics/Secrets.h"
#include "Engine/Device/Device.h"
#include "Engine/Loop/Clock.h"

namespace Core {

namespace {

// The signal handler and the log listener have no object of their own and reach the reporter
// through this pointer. Scopes of traces test it to see whether their reporter still exists.
CrashReporter* reporter = nullptr;
thread_local bool isReporterThread = false;  // whether this is the reporter's thread

// Lines wait here because the trail and the list of recent errors have no lock.
struct {
    std::mutex Lock;
    std::vector<std::pair<Log::Level, std::string>> Lines;
} otherThreads;

// Before keeps the handler that was installed earlier, for OnCrash and the destructor to restore.
struct {
    const int Signal;
    struct sigaction Before = {};
} crashes[] = {{SIGSEGV}, {SIGABRT}, {SIGBUS}, {SIGFPE}, {SIGILL}};

constexpr size_t MaxFiles = 50;  // kept from earlier runs

std::string FormatTime() {
    // Dashes instead of colons suit file names, and the fixed order from year to second makes
    // alphabetical order the order of time.
    return fmt::format("{:%FT%H-%M-%S}", fmt::gmtime(TimeMachine::NowUnixSeconds(TimeMachine::OF_DEVICE)));
}

JsonTree ParseLine(const std::string& line) {
    try {
        return ParseJson(line);
    } catch (const JsonException&) { return nullptr; }  // the line was cut off
}

/// Also takes the names into account: in {"token", "abc"}, the value is a secret.
std::map<std::string, std::string> WithoutSecrets(const std::map<std::string, std::string>& values) {
    // In that example, "token=abc" is filtered, and then the first six characters are cut off
    // again. This needs the filter to leave the name and the equals sign in place.
    std::map<std::string, std::string> clean;
    for (const auto& [name, value] : values)
        clean[name] = Core::WithoutSecrets(name + "=" + value).substr(name.size() + 1);
    return clean;
}

}  // namespace

// ---- Start and end -------------------------------------------------------------------------------------------------

CrashReporter::CrashReporter(CrashReportOptions options)
    : _options(std::move(options)),
      _folder(Current<DataFolder>().Path()),
      _chance(Current<Chance>().Bits()),
      _everyFrame(Current<Loop>().Every(Phase::EndOfFrame, [this] { ProcessOtherThreads(); })),
      _crashFile(_folder / CRASH) {
    // The origin must be ready before the handlers are installed, because OnCrash writes it as it
    // stands. The old note must be read by then, too, because a new crash overwrites it. Old files
    // are deleted after that, so that a report made from the note counts among the newest.
    DescribeOrigin();
    ReportLastCrash();
    for (const char* folder : {REPORTS, TRACES}) KeepNewest(folder);
    // A further reporter takes over the pointer but does not install the handlers again: Before
    // would then hold OnCrash itself, and the earlier handlers would be lost.
    if (!reporter) {
        void* frame = nullptr;
        backtrace(&frame, 1);  // loads its library now, because that is impossible during a crash
        struct sigaction action = {};
        action.sa_handler = &OnCrash;
        for (auto& crash : crashes) sigaction(crash.Signal, &action, &crash.Before);
    }
    reporter = this;
    isReporterThread = true;
    Log::SetListener(&OnLogLine);
}

CrashReporter::~CrashReporter() {
    // A reporter that has been replaced leaves the listener and the handlers to its successor.
    if (reporter != this) return;
    Log::SetListener(nullptr);
    for (const auto& crash : crashes) sigaction(crash.Signal, &crash.Before, nullptr);
    reporter = nullptr;
    isReporterThread = false;
}

void CrashReporter::SetOptions(CrashReportOptions options) {
    _options = std::move(options);
    DescribeOrigin();
}

void CrashReporter::SetTags(const std::map<std::string, std::string>& tags) {
    for (auto& [tag, value] : WithoutSecrets(tags)) _tags[tag] = value;
    DescribeOrigin();
}

void CrashReporter::DescribeOrigin() {
    // The text must stay on one line, because the note of a crash is read line by line.
    _origin = FormatJson({{"Release", _options.Release},
                          {"Environment", _options.Environment},
                          {"User", _options.User},
                          {"Tags", _tags}});
}

// ---- The trail -----------------------------------------------------------------------------------------------------

void CrashReporter::AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type,
                                  const std::map<std::string, std::string>& data) {
    JsonTree crumb{{"Time", FormatTime()}, {"Category", category}, {"Message", WithoutSecrets(message)}};
    if (!type.empty()) crumb["Type"] = type;
    if (!data.empty()) crumb["Data"] = WithoutSecrets(data);
    // The oldest crumbs go first: with a limit of 3, a fourth one pushes out the first. A limit of
    // 0 or less keeps none.
    _trail.push_back(FormatJson(crumb));
    while (std::ssize(_trail) > std::max(_options.MaxBreadcrumbs, 0)) _trail.pop_front();
}

void CrashReporter::OnLogLine(Log::Level level, std::string_view line) {
    // Lines of the reporter's own thread are processed at once, so that a report shows the trail
    // as it was when the error occurred.
    if (isReporterThread) return reporter->ProcessLine(level, std::string(line));
    const std::lock_guard lock(otherThreads.Lock);
    otherThreads.Lines.emplace_back(level, line);
}

void CrashReporter::ProcessOtherThreads() {
    std::vector<std::pair<Log::Level, std::string>> lines;
    {
        const std::lock_guard lock(otherThreads.Lock);
        // Only the swap needs the lock. Other threads can go on logging while reports are written
        // below.
        lines.swap(otherThreads.Lines);
    }
    for (auto& [level, line] : lines) ProcessLine(level, std::move(line));
}

/// Whether this error has not occurred within the last second. Errors that occur in every frame are reported once.
bool CrashReporter::IsNewError(const std::string& error) {
    constexpr double Pause = 1;
    const double now = Current<Clock>().Stopwatch();
    std::erase_if(_recentErrors, [=](const auto& entry) { return entry.second < now - Pause; });
    const bool isNew = !_recentErrors.contains(error);
    // Each repetition renews the time. An error at 0, 0.6 and 1.2 seconds is new only at 0,
    // because the entry is never older than a second. If it returns at 2.5, the entry has been
    // erased and it is new again.
    _recentErrors[error] = now;
    return isNew;
}

void CrashReporter::ProcessLine(Log::Level level, std::string text) {
    // Comes before the line joins the trail, so that the trail holds only what led up to the
    // error. Errors logged during Send, such as by a function in BeforeSend, join the trail but
    // start no further report.
    if (level == Log::Level::Error && !_isSending && IsNewError(text)) {
        JsonTree trail = JsonTree::array();
        for (const std::string& crumb : _trail) trail.push_back(ParseLine(crumb));
        Send(text, ParseLine(_origin), std::move(trail));
    }
    // The level's number is the index, so the order must match Log::Level. The empty text leaves
    // the type out of the crumb.
    constexpr const char* Types[] = {"", "warning", "error"};
    AddBreadcrumb(text, "log", Types[static_cast<size_t>(level)], {});
    // If OnLine logs something itself, that line ends here, after it has joined the trail. Without
    // the flag, the two would call each other without end.
    if (std::exchange(_isNotifying, true)) return;
    OnLine(level, text);
    _isNotifying = false;
}

// ---- Reports -------------------------------------------------------------------------------------------------------

bool CrashReporter::IsSampled(double rate) {
    if (Current<Constants>().Editor && !_options.CaptureInEditor) return false;
    // The random number is at least 0 and below 1, so a rate of 1 always passes and 0 never does.
    return std::uniform_real_distribution()(_chance) < rate;
}

void CrashReporter::Send(std::string message, JsonTree origin, JsonTree trail, JsonTree stack) {
    // Sampling comes before BeforeSend, so that reports that are left out do not use up the event
    // limit.
    if (!IsSampled(_options.SampleRate.value_or(0))) return;
    _isSending = true;
    // Resets the flag on each way out, including an exception. Otherwise no later error would be
    // reported.
    const Finally end([this] { _isSending = false; });
    // The tags come from the origin and not from the member, because after a crash they are those
    // of the earlier run.
    CrashReport report{std::move(message), origin.value("Tags", std::map<std::string, std::string>())};
    if (_options.BeforeSend && !_options.BeforeSend(report)) return;
    JsonTree content{{"Message", WithoutSecrets(std::move(report.Message))}, {"Time", FormatTime()}};
    content.update(origin);
    // Replaces the tags that the origin brought along, because BeforeSend may have added to them.
    content["Tags"] = report.Tags;
    content["Trail"] = std::move(trail);
    if (!stack.is_null()) content["Stack"] = std::move(stack);
    Write(REPORTS, content);
}

/// Ignores failures, because they cannot be reported. A file that was cut off by a full disk is removed: it is useless,
/// and would replace a complete one when old files are deleted.
void CrashReporter::Write(const char* folder, const JsonTree& content) {
    std::error_code failure;
    std::filesystem::create_directories(_folder / folder, failure);
    std::filesystem::path file;
    // An earlier run may have used the same second and number, so the number rises until the name
    // is free.
    do {
        file = _folder / folder / fmt::format("{}-{:03}.json", FormatTime(), ++_written);
    } while (std::filesystem::exists(file, failure));
    std::ofstream text(file);
    text << FormatJson(content, true) << '\n';
    // Part of the text may still be buffered, so a full disk may only show once the file is
    // closed. The test must come after this.
    text.close();
    if (!text) std::filesystem::remove(file, failure);
}

void CrashReporter::KeepNewest(const char* folder) const {
    std::error_code failure;
    std::vector<std::filesystem::path> files;
    // If the folder does not exist yet, the error code makes this loop end at once.
    for (const auto& entry : std::filesystem::directory_iterator(_folder / folder, failure))
        files.push_back(entry.path());
    std::ranges::sort(files, std::greater());  // names begin with the time
    // The newest come first. Of 53 files, those at 50, 51 and 52 are removed, which are the oldest
    // three.
    for (size_t i = MaxFiles; i < files.size(); ++i) std::filesystem::remove(files[i], failure);
}

// ---- Crashes -------------------------------------------------------------------------------------------------------

namespace {

void WriteLine(int file, std::string_view line) {
    // Two writes instead of one joined text, because joining would allocate memory.
    for (const std::string_view part : {line, std::string_view("\n")})
        if (write(file, part.data(), part.size()) < 0) return;
}

}  // namespace

/// Must not allocate memory. When it returns, the error occurs again and ends the game as usual, because the previous
/// signal handlers are restored.
void CrashReporter::OnCrash(int signal) {
    // Restored first, so that an error in this function ends the game instead of calling it again.
    for (const auto& crash : crashes) sigaction(crash.Signal, &crash.Before, nullptr);
    const int file = open(reporter->_crashFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0) return;
    // Two digits without any formatting function: 11 becomes "11", and 6 becomes "06".
    const char number[] = {static_cast<char>('0' + signal / 10), static_cast<char>('0' + signal % 10)};
    WriteLine(file, {number, 2});
    // ReportLastCrash relies on this order: signal, origin, crumbs, stack. It tells the last two
    // apart by the brace that crumbs begin with.
    WriteLine(file, reporter->_origin);
    for (const std::string& crumb : reporter->_trail) WriteLine(file, crumb);
    void* frames[64];
    // Writes straight to the file, because the variant that returns texts allocates memory.
    backtrace_symbols_fd(frames, backtrace(frames, 64), file);
    close(file);
}

/// Creates a report from the note of the last crash. The note is deleted before it is parsed, so that a damaged one
/// cannot affect later starts.
void CrashReporter::ReportLastCrash() try {
    std::ifstream file(_crashFile);
    std::string signal, origin;
    // Without a note, the last run did not crash, or could not write one.
    if (!std::getline(file, signal)) return;
    std::error_code failure;
    std::filesystem::remove(_crashFile, failure);
    std::getline(file, origin);
    JsonTree trail = JsonTree::array(), stack = JsonTree::array();
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with('{'))
            trail.push_back(ParseLine(line));
        else
            stack.push_back(WithoutSecrets(line));
    }
    // The origin is that of the crashed run, so the report names its release, while sampling
    // follows the current options. If the origin is damaged, ParseJson throws and there is no
    // report, whereas a damaged crumb only leaves a null in the trail.
    Send("The last run crashed with signal " + signal, ParseJson(origin), std::move(trail), std::move(stack));
} catch (...) { Log::Exception(std::current_exception()); }

// ---- Traces --------------------------------------------------------------------------------------------------------

struct CrashReporter::Transaction {
    struct Span {
        std::string Operation;
        double Begin;
        std::optional<double> End;
        // An index into Spans. The first span names itself, with 0.
        size_t Parent;
    };
    std::string Name;
    std::string Description;
    std::vector<Span> Spans;  // the first one is the whole transaction
};

class CrashReporter::SpanScope : public IScope {
public:
    SpanScope(std::shared_ptr<Transaction> transaction, std::string operation, size_t parent)
        : _transaction(std::move(transaction)), _number(_transaction->Spans.size()) {
        // The number was taken before this, so it is the index of the new span. Scopes keep the
        // index and not a reference, because the vector moves its spans as it grows.
        _transaction->Spans.push_back({std::move(operation), Current<Clock>().Stopwatch(), {}, parent});
    }
    ~SpanScope() override { End(); }
    std::unique_ptr<IScope> StartChild(const std::string& operation) override {
        return std::make_unique<SpanScope>(_transaction, operation, _number);
    }

protected:
    void End() {
        auto& end = _transaction->Spans[_number].End;
        // Only the first call sets the time, as the destructors of a transaction call this twice.
        // Once there is no reporter, the span stays open.
        if (!end && reporter) end = Current<Clock>().Stopwatch();
    }
    // Shared, so that a child can still set its end after the transaction's own scope has gone.
    const std::shared_ptr<Transaction> _transaction;

private:
    const size_t _number;
};

class CrashReporter::TransactionScope final : public SpanScope {
public:
    TransactionScope(CrashReporter& owner, std::string name, std::string operation, std::string description)
        : SpanScope(std::make_shared<Transaction>(Transaction{std::move(name), std::move(description), {}}),
                    std::move(operation), 0),
          _owner(owner) {}
    ~TransactionScope() override {
        // The base class would end the span only after the file is written, and the whole would
        // lack its duration.
        End();
        // The pointers are compared first, because the owner may no longer exist and must not be
        // touched then. Sampling is decided only here, so spans are recorded for traces that are
        // not written, too.
        if (reporter != &_owner || !_owner.IsSampled(_owner._options.TracesSampleRate)) return;
        JsonTree spans = JsonTree::array();
        const double begin = _transaction->Spans[0].Begin;
        for (const auto& span : _transaction->Spans) {
            // Times count from the start of the transaction. If that is 12.0, a span from 12.5 to
            // 13.25 gets 0.5 as Begin and 0.75 as Seconds. A span that is still open gets no
            // Seconds.
            JsonTree json{{"Operation", span.Operation}, {"Parent", span.Parent}, {"Begin", span.Begin - begin}};
            if (span.End) json["Seconds"] = *span.End - span.Begin;
            spans.push_back(std::move(json));
        }
        _owner.Write(TRACES, {{"Name", _transaction->Name},
                              {"Description", WithoutSecrets(_transaction->Description)},
                              {"Spans", std::move(spans)}});
    }

private:
    CrashReporter& _owner;
};

std::unique_ptr<IScope> CrashReporter::StartTransaction(std::string name, std::string operation,
                                                        std::string description) {
    return std::make_unique<TransactionScope>(*this, std::move(name), std::move(operation), std::move(description));
}

}  // namespace Core
