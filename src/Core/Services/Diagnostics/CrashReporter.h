#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <string_view>

#include "Core/Basics/Diagnostics.h"
#include "Engine/Basics/Signal.h"

namespace Core {

/// The parts of a report that `BeforeSend` can change.
struct CrashReport {
    std::string Message;
    std::map<std::string, std::string> Tags;
};

struct CrashReportOptions {
    std::string Release;
    std::string Environment;
    std::string User;
    bool CaptureInEditor = false;
    std::optional<float> SampleRate;  ///< the share of errors that are reported; if not set, none are
    double TracesSampleRate = 0;
    int MaxBreadcrumbs = 0;

    /// Can change a report, or return false to discard it.
    std::function<bool(CrashReport&)> BeforeSend;
};

/// Writes a report file for each error on the player's machine, with the trail of events that led to it, and without
/// secrets. Errors in the log cause reports, and every line of the log is part of the trail. A crash writes a note,
/// from which the next start creates a report.
class CrashReporter {
public:
    static constexpr const char* REPORTS = "Reports";
    static constexpr const char* TRACES = "Traces";
    static constexpr const char* CRASH = "Crash.txt";

    explicit CrashReporter(CrashReportOptions options);
    ~CrashReporter();
    CrashReporter(const CrashReporter&) = delete;
    CrashReporter& operator=(const CrashReporter&) = delete;

    void SetOptions(CrashReportOptions options);
    void SetTags(const std::map<std::string, std::string>& tags);
    void AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type,
                       const std::map<std::string, std::string>& data);

    /// Starts a trace, which is written when the returned scope is destroyed. Children still running have no duration.
    std::unique_ptr<IScope> StartTransaction(std::string name, std::string operation, std::string description);

    /// Raised for every line of the log; for lines of other threads, at the end of the frame. Not raised for lines that
    /// its own listeners write.
    Signal<Log::Level, const std::string&> OnLine;

private:
    struct Transaction;
    class SpanScope;
    class TransactionScope;

    static void OnLogLine(Log::Level level, std::string_view line);
    static void OnCrash(int signal);
    bool IsNewError(const std::string& error);
    void ProcessLine(Log::Level level, std::string text);
    void ProcessOtherThreads();
    void ReportLastCrash();
    void DescribeOrigin();

    bool IsSampled(double rate);
    void Send(std::string message, JsonTree origin, JsonTree trail, JsonTree stack = nullptr);
    void Write(const char* folder, const JsonTree& content);
    void KeepNewest(const char* folder) const;

    CrashReportOptions _options;
    std::map<std::string, std::string> _tags;
    const std::filesystem::path _folder;
    std::minstd_rand _chance;
    std::map<std::string, double> _recentErrors;  // with their times, so that repeated ones are skipped
    int _written = 0;                             // number of files, which makes their names unique
    bool _isSending = false;
    bool _isNotifying = false;
    Handle _everyFrame;

    // Kept as text, because nothing can be formatted during a crash.
    const std::string _crashFile;
    std::string _origin;
    std::deque<std::string> _trail;
};

}  // namespace Core
