/*
 * Serves callers that expect an attribution service, without contacting one. Questions are
 * answered at once, with nothing or with an ID made here, so code that waits for a callback can go
 * on. The installer binds it with IfMissing, so that it gives way to a platform's own service.
 */
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Attribution/Attribution.h"
#include "Engine/Device/Device.h"

namespace Core {

/// Replaces the service where the platform has none. Writes events to the log, and knows no campaigns.
class PracticeAttribution final : public Object, public IAttributionService {
    DESCRIBED(PracticeAttribution)
public:
    void Start(Settings settings, Listener listener) override {
        Log::Info("[Attribution] Started for {}", settings.AppToken);
        // The session is reported before Start returns, so the listener must be ready when it is
        // passed in.
        listener.OnSession(true, "practice");
    }
    void Track(const Event& event) override { Log::Info("[Attribution] Event {}", event.Token); }
    void TrackAdRevenue(const AdRevenue&) override {}
    std::string DeviceID() const override {
        constexpr const char* Key = "System.Attribution.ID";
        Preferences& preferences = Current<Preferences>();
        // The first call creates the ID and saves it, so later calls and later starts return the
        // same one.
        if (!preferences.Has(Key)) preferences.Set(Key, Current<Chance>().NewGuid());
        return preferences.GetText(Key);
    }
    std::optional<Attribution> GetAttribution() const override { return {}; }
    void RequestAdvertID(std::function<void(std::string)> answer) override { answer(""); }
};
DESCRIBE(PracticeAttribution) { is.A<IAttributionService>(); }

class AttributionInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(AttributionInstaller)
    void InstallBindings(Container& container) override { container.Bind<PracticeAttribution>().IfMissing(); }
};
DESCRIBE(AttributionInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
