/*
 * Decides which limits the crash reporter works with, and adds figures about the run to its
 * reports. At the start, Configure takes the saved remote configuration if it fits the build's
 * environment, otherwise the entry from the settings, otherwise built-in defaults. UpdateConfig
 * switches later, and saves or deletes the remote one so that the next start makes the same
 * choice. Both go through ApplyConfig, which sets the configuration that OnBeforeSend and
 * UpdateConfig read, so Configure must run first.
 */
#include "Core/Services/Diagnostics/CrashReportConfig.h"

#include <fmt/format.h>
#include <malloc.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(CrashReportConfig) {
    is.A<HashObject>();
    is.Stored<&CrashReportConfig::Environment>("Environment");
    is.Stored<&CrashReportConfig::CaptureInEditor>("CaptureInEditor");
    is.Stored<&CrashReportConfig::SampleRate>("SampleRate");
    is.Stored<&CrashReportConfig::TracesSampleRate>("TracesSampleRate");
    is.Stored<&CrashReportConfig::MaxBreadcrumbs>("MaxBreadcrumbs");
    is.Stored<&CrashReportConfig::EventLimit>("EventLimit");
}
DESCRIBE(CrashReportOptionsConfiguration) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/diagnostics"});
    is.Stored<&CrashReportOptionsConfiguration::_configs>("Configs");
}

// ---- One environment -----------------------------------------------------------------------------------------------

std::string CrashReportConfig::ID(CrashReportEnvironment environment) {
    return "CrashReportConfig_" + EnumToText(environment);
}

void CrashReportConfig::Persist(const CrashReportConfig& config) {
    Current<Preferences>().Set(KEY, Json::Serialize(config));
}

std::shared_ptr<const CrashReportConfig> CrashReportConfig::CreatePersist(CrashReportEnvironment environment) {
    const std::string text = Current<Preferences>().GetText(KEY);
    if (IsBlank(text)) return nullptr;
    try {
        const auto config = std::make_shared<CrashReportConfig>();
        Json::Read(text, *config);
        if (config->Environment == environment) return config;
        // A text saved under another environment, such as Development when the build is now
        // Production, is deleted, because it does not fit this build.
        DeletePersist();
    } catch (const JsonException&) { Log::Exception(std::current_exception()); }
    return nullptr;
}

void CrashReportConfig::DeletePersist() { Current<Preferences>().Remove(KEY); }

std::shared_ptr<const CrashReportConfig> CrashReportConfig::CreateDefault(CrashReportEnvironment environment) {
    // Values not set here stay 0 or false. So no errors are reported, while about one trace in ten
    // is written in Production, each one in Development, and none in Editor, where CaptureInEditor
    // would have to be true.
    const auto config = std::make_shared<CrashReportConfig>();
    config->Environment = environment;
    config->TracesSampleRate = environment == CrashReportEnvironment::Production ? 0.1f : 1;
    return config;
}

void CrashReportConfig::SerializeSettings() const { SerializeToClipboard(*this, ID(Environment)); }

// ---- The current configuration -------------------------------------------------------------------------------------

CrashReportEnvironment CrashReportOptionsConfiguration::Environment() {
    const Constants& build = Current<Constants>();
    // Editor is tested first, so a build with both flags counts as Editor.
    return build.Editor  ? CrashReportEnvironment::Editor
           : build.Admin ? CrashReportEnvironment::Development
                         : CrashReportEnvironment::Production;
}

CrashReportOptions CrashReportOptionsConfiguration::Configure() {
    // OnBeforeSend subtracts these two values to tell how long the run has lasted on each clock.
    _startupGametime = TimeMachine::NowSeconds();
    _startupRealtime = TimeMachine::NowSeconds(TimeMachine::OF_DEVICE);
    const auto persisted = CrashReportConfig::CreatePersist(Environment());
    return ApplyConfig(persisted ? persisted : OwnConfig());
}

std::shared_ptr<const CrashReportConfig> CrashReportOptionsConfiguration::OwnConfig() const {
    const auto own = std::ranges::find(_configs, Environment(), &CrashReportConfig::Environment);
    return own != _configs.end() ? *own : CrashReportConfig::CreateDefault(Environment());
}

CrashReportOptions CrashReportOptionsConfiguration::ApplyConfig(std::shared_ptr<const CrashReportConfig> config) {
    // A rate of exactly 0.1 still counts. 0.05 becomes no rate at all, which the reporter reads as
    // 0.
    constexpr float MinSampleRate = 0.1f;
    // The move empties the parameter, so the options below are read from the member. BeforeSend
    // captures this object, which must therefore outlive the options.
    _config = std::move(config);
    return {.Release = fmt::format("{}@{}+{}", BuildConstants::Get().Title, Device::Version(), Device::VersionCode()),
            .Environment = EnumToText(Environment()),
            .User = Device::UserID(),
            .CaptureInEditor = _config->CaptureInEditor,
            .SampleRate = _config->SampleRate >= MinSampleRate ? std::optional(_config->SampleRate) : std::nullopt,
            .TracesSampleRate = _config->TracesSampleRate,
            .MaxBreadcrumbs = _config->MaxBreadcrumbs,
            .BeforeSend = [this](CrashReport& report) { return OnBeforeSend(report); }};
}

std::optional<CrashReportOptions> CrashReportOptionsConfiguration::UpdateConfig(
    std::shared_ptr<const CrashReportConfig> config) {
    if (config) {
        // An equal hash counts as the same configuration, so nothing is saved or rebuilt for it.
        if (config->Environment != Environment() || config->Hash() == _config->Hash()) return {};
        // Must come before the next line, which moves the pointer away.
        CrashReportConfig::Persist(*config);
        return ApplyConfig(std::move(config));
    }
    // From here on there is no remote configuration. If the one in use comes from the settings,
    // there is nothing to undo.
    if (Contains(_configs, _config)) return {};
    CrashReportConfig::DeletePersist();
    return ApplyConfig(OwnConfig());
}

void CrashReportOptionsConfiguration::AddProcessor(const std::string& id, Processor processor) {
    if (!_processors.Contains(id)) _processors.Add(id, std::move(processor));
}

void CrashReportOptionsConfiguration::RemoveProcessor(const std::string& id) { _processors.Remove(id); }

bool CrashReportOptionsConfiguration::OnBeforeSend(CrashReport& report) {
    // The counter goes on across a change of configuration. With a limit of 3, the first two
    // reports pass and the third is refused.
    if (++_count >= _config->EventLimit) {
        Log::Warning("[CrashReport] Log limit is reached!");
        return false;
    }
    // Rounds down, so 1.9 megabytes become "1".
    const auto megabytes = [](size_t bytes) { return std::to_string(bytes / (1024 * 1024)); };
    const struct mallinfo2 memory = mallinfo2();
    // The heap and the blocks that are mapped separately. With 80 and 20 megabytes, of which 10
    // are free in the heap, 100 are reserved and 90 allocated.
    const size_t reserved = memory.arena + memory.hblkhd;
    report.Tags["Game.Startup.Gametime"] = std::to_string(TimeMachine::NowSeconds() - _startupGametime);
    report.Tags["Game.Startup.Realtime"] =
        std::to_string(TimeMachine::NowSeconds(TimeMachine::OF_DEVICE) - _startupRealtime);
    report.Tags["Game.Memory.TotalAllocated"] = megabytes(reserved - memory.fordblks);
    report.Tags["Game.Memory.Reserved"] = megabytes(reserved);
    report.Tags["Game.Memory.ReservedUnused"] = megabytes(memory.fordblks);
    report.Tags["Game.Memory.ManagedHeapSize"] = megabytes(memory.arena);
    report.Tags["Game.Memory.ManagedUsedSize"] = megabytes(memory.uordblks);
    for (const auto& [id, process] : _processors) {
        // Each function has its own try, so that one that throws costs neither the others nor the
        // report.
        try {
            if (process) process(report);
        } catch (...) { Log::Exception(std::current_exception()); }
    }
    return true;
}

}  // namespace Core
