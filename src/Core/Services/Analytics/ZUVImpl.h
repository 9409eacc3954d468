#pragma once

#include <deque>
#include <map>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Services/Analytics/ZUVService.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Device/Device.h"

namespace Core {

/// Takes everybody's calls from the first moment on. They wait until the player's consent and the server are known, and
/// count from then: what an event says beside its own properties is what holds at that time.
class ZUVImpl final : public Object, public ZUV, public ISetupable, public ICheatProvider {
    DESCRIBED(ZUVImpl)
public:
    static constexpr const char* KEY = "System.Analytics";
    static constexpr const char* SET_PROPS = "updateUserInfo";
    static constexpr const char* LOG_EVENT = "logEvent";

    Task<bool> Setup() override;
    bool Active() const override { return _isActive; }
    bool Switch() override;
    void SetProperties(const Values& properties) override;
    void SetParameter(const std::string& parameter, JsonTree value) override {
        _parameters[parameter] = std::move(value);
    }
    void LogEvent(const std::string& event, const Values& properties) override;
    std::vector<CheatList> Cheats() override;

    /// The player is another one from now on.
    void Reinit(std::string userID, std::string userSeed);

private:
    struct Call {
        std::optional<std::string> event;  ///< none for properties of the player
        Values values;
    };
    void Take(Call call);
    void Send(const Call& call);
    void SetUserProperties();
    void OnResume();
    void OnPause();
    void OnCleanup();
    Task<> Spam();

    ProfileManager* _profile = nullptr;
    ServerConfig* _servers = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    bool _isActive = Current<Constants>().Analytics || Current<Preferences>().GetText(KEY) == "True";
    bool _isSpamming = false;
    std::map<std::string, JsonTree> _parameters;
    std::deque<Call> _calls;  // made before there was a service
    std::shared_ptr<ZUVService> _service;
};

}  // namespace Core
