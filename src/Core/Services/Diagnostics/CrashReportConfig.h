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

/// How much is reported in an environment.
class CrashReportConfig final : public HashObject {
    DESCRIBED(CrashReportConfig)
public:
    CrashReportEnvironment Environment = CrashReportEnvironment::Editor;
    bool CaptureInEditor = false;
    float SampleRate = 0;        ///< the share of errors that are reported; below 0.1, none are
    float TracesSampleRate = 0;  ///< the share of traces that are written
    int MaxBreadcrumbs = 0;      ///< maximum length of the trail in a report
    int EventLimit = 0;          ///< a run writes fewer reports than this

    /// Returns the key of a remote configuration, such as "CrashReportConfig_Production".
    static std::string ID(CrashReportEnvironment environment);

    // ---- A remote configuration is saved for the next start ----

    static constexpr const char* KEY = "System.CrashReport.Configuration";
    static void Persist(const CrashReportConfig& config);
    static void DeletePersist();

    /// Returns the saved configuration, or null if there is none for this environment.
    static std::shared_ptr<const CrashReportConfig> CreatePersist(CrashReportEnvironment environment);

    static std::shared_ptr<const CrashReportConfig> CreateDefault(CrashReportEnvironment environment);

    /// Copies the values to the clipboard, as a starting point for a remote configuration.
    void SerializeSettings() const;
};

/// Creates the options of the crash reports from "settings/diagnostics".
class CrashReportOptionsConfiguration final : public DataAsset {
    DESCRIBED(CrashReportOptionsConfiguration)
public:
    static CrashReportEnvironment Environment();
    static std::string ConfigID() { return CrashReportConfig::ID(Environment()); }

    /// Returns the initial options. Called once, at the start.
    CrashReportOptions Configure();

    /// Switches to a remote configuration, or with null, to the game's own one. Returns nothing if that is already in
    /// use, or meant for another environment.
    std::optional<CrashReportOptions> UpdateConfig(std::shared_ptr<const CrashReportConfig> config);

    /// Registers a function that can change every report. If the ID is already in use, the call has no effect.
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
