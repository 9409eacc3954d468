#pragma once

#include <deque>
#include <map>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Services/Analytics/ZUVService.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Device/Device.h"

namespace Core {

/// Accepts calls from the start of the game, and queues them until the player has consented and the server is known.
/// Timestamps and common parameters are only added when a call leaves this queue.
class ZUVImpl final : public Object, public ZUV, public ISetupable {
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

    /// Switches to another player.
    void Reinit(std::string userID, std::string userSeed);

private:
    struct Call {
        std::optional<std::string> Event;  ///< not set for properties of the player
        Values Values;
    };
    void SendOrQueue(Call call);
    void Send(const Call& call);
    void SetUserProperties();
    void OnResume();
    void OnPause();
    void OnCleanup();

    ProfileManager* _profile = nullptr;
    ServerConfig* _servers = nullptr;
    IDiagnostics* _diagnostics = nullptr;
    bool _isActive = Current<Constants>().Analytics || Current<Preferences>().GetText(KEY) == "True";
    std::map<std::string, JsonTree> _parameters;
    std::deque<Call> _calls;  // made before the service was created
    std::shared_ptr<ZUVService> _service;
};

}  // namespace Core
