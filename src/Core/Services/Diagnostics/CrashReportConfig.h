#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Services/Diagnostics/CrashReporter.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Engine/Basics/Names.h"

namespace Core {

enum class CrashReportEnvironment { Editor, Development, Production };

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::CrashReportEnvironment> = Engine::Names<Core::CrashReportEnvironment>({
    {Core::CrashReportEnvironment::Editor, "Editor"},
    {Core::CrashReportEnvironment::Development, "Development"},
    {Core::CrashReportEnvironment::Production, "Production"},
});

namespace Core {

/// How much is reported in one environment.
class CrashReportConfig final : public HashObject {
    DESCRIBED(CrashReportConfig)
public:
    CrashReportEnvironment Environment = CrashReportEnvironment::Editor;
    bool CaptureInEditor = false;
    float SampleRate = 0;        ///< the share of mishaps that is reported; below a tenth, the reporter's own counts
    float TracesSampleRate = 0;  ///< the share of measured work that is
    int MaxBreadcrumbs = 0;      ///< how long the trail in a report is
    int EventLimit = 0;          ///< fewer reports than this leave in one run

    /// "CrashReportConfig_Production"
    static std::string ID(CrashReportEnvironment environment);

    // ---- A remote one is kept for the next start ----

    static constexpr const char* KEY = "System.CrashReport.Configuration";
    static void Persist(const CrashReportConfig& config);
    static std::shared_ptr<const CrashReportConfig> CreatePersist(CrashReportEnvironment environment);
    static void DeletePersist();

    static std::shared_ptr<const CrashReportConfig> CreateDefault(CrashReportEnvironment environment);

    /// Puts its values on the clipboard, as a beginning for remote ones.
    void SerializeSettings() const;
};

/// Sets up the crash reports, "settings/diagnostics".
class CrashReportOptionsConfiguration final : public DataAsset {
    DESCRIBED(CrashReportOptionsConfiguration)
public:
    static CrashReportEnvironment Environment();
    static std::string ConfigID() { return CrashReportConfig::ID(Environment()); }

    /// Once, at the start.
    CrashReportOptions Configure();

    /// Takes a remote configuration, or the own one again for null. Nothing when it stays as it is.
    std::optional<CrashReportOptions> UpdateConfig(std::shared_ptr<const CrashReportConfig> config);

    /// Adds something to every report. The first one of an id stays.
    using Processor = std::function<void(CrashReport&)>;
    void AddProcessor(const std::string& id, Processor processor);
    void RemoveProcessor(const std::string& id);

private:
    std::shared_ptr<const CrashReportConfig> OwnConfig() const;
    CrashReportOptions ApplyConfig(std::shared_ptr<const CrashReportConfig> config);
    bool OnBeforeSend(CrashReport& report);

    std::vector<std::shared_ptr<CrashReportConfig>> _configs;
    std::shared_ptr<const CrashReportConfig> _config;
    OrderedDictionary<std::string, Processor> _processors;
    int _count = 0;
    int64_t _startupGametime = 0;
    int64_t _startupRealtime = 0;
};

}  // namespace Core
