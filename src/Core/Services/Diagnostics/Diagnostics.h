#pragma once

#include "Core/Services/Diagnostics/CrashReportConfig.h"

namespace Core {

/// Writes crash reports and traces into the player's folder, as far as the settings allow.
class Diagnostics final : public Object, public IDiagnostics {
    DESCRIBED(Diagnostics)
public:
    std::unique_ptr<IScope> StartScope(const std::string& name, const std::string& operation,
                                       const std::string& description) override;
    void SetTags(const std::map<std::string, std::string>& tags) override;
    void AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type,
                       const std::map<std::string, std::string>& data) override;

    auto& OnLine() { return _reporter->OnLine; }  ///< see `CrashReporter`

private:
    void Initialize();
    void OnRemoteConfigUpdate();

    CrashReportOptionsConfiguration* _configuration = nullptr;
    IRemoteConfigRepository* _remoteConfigs = nullptr;
    std::unique_ptr<CrashReporter> _reporter;
};

}  // namespace Core
