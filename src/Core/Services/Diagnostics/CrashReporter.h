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

#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Engine/Basics/Signal.h"

namespace Core {

/// What a report says beside its trail.
struct CrashReport {
    std::string Message;
    std::map<std::string, std::string> Tags;
};

struct CrashReportOptions {
    std::string Release;
    std::string Environment;
    std::string User;
    bool CaptureInEditor = false;
    std::optional<float> SampleRate;  ///< the share of mishaps that is reported; without one, nothing is
    double TracesSampleRate = 0;
    int MaxBreadcrumbs = 0;

    /// May add to a report, or refuse it.
    std::function<bool(CrashReport&)> BeforeSend;
};

/// Writes down what goes wrong on the player's machine: a file for each mishap, with the trail of what happened before,
/// and without secrets. Errors in the log are mishaps, its other lines are the trail. A crash leaves a note, and the
/// next start makes a report of it.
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

    /// The trace is written when the scope ends, with the children that have ended by then.
    std::unique_ptr<IScope> StartTransaction(std::string name, std::string operation, std::string description);

    /// Every line of the log, those of other threads at the end of the frame. What listeners write isn't told.
    Signal<Log::Level, const std::string&> OnLine;

private:
    struct Transaction;
    class SpanScope;
    class TransactionScope;

    static void Witness(Log::Level level, std::string_view line);
    static void OnCrash(int signal);
    bool IsNews(const std::string& error);
    void Hear(Log::Level level, std::string text);
    void HearOtherThreads();
    void ReportLastCrash();
    void DescribeOrigin();

    bool IsInShare(double rate);
    void Send(std::string message, JsonTree origin, JsonTree trail, JsonTree stack = nullptr);
    void Write(const char* folder, const JsonTree& content);
    void KeepNewest(const char* folder) const;

    CrashReportOptions _options;
    std::map<std::string, std::string> _tags;
    const std::filesystem::path _folder;
    std::minstd_rand _chance;
    std::map<std::string, double> _lastTimes;  // of errors that may still go on
    int _written = 0;
    bool _isSending = false;
    bool _isTelling = false;
    Handle _everyFrame;

    // As text, ready for the moment in which nothing else works any more.
    const std::string _crashFile;
    std::string _origin;
    std::deque<std::string> _trail;
};

}  // namespace Core
