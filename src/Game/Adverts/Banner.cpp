/*
 * Keeps a banner on screen while its placement is ready, and a strip of the display reserved for
 * it. The configured triggers and the event CHANGED lead to TryShowBanner, which shows the banner,
 * leaves it or takes it down; START_CHANGE and End hide it. `_isVisible` guards both directions,
 * so BANNER_SHOWN and BANNER_HIDDEN alternate however often these calls come.
 */
#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Engine/Graphics/Display.h"
#include "Game/Adverts/AdvertPlacement.h"

namespace Game {

/// Settings of the banner, a strip that reserves its own part of the screen and covers nothing of the game.
class AdvertBannerPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(AdvertBannerPlacementConfig)
public:
    std::vector<TriggerData> Triggers;  ///< when to check again whether the banner can be shown
    AdvertType Type() const override { return AdvertType::Banner; }
    std::shared_ptr<AdvertPlacement> MakePlacement(Container& container, std::string segment,
                                                   AdUnit unit) const override;
};
DESCRIBE(AdvertBannerPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
    is.Stored<&AdvertBannerPlacementConfig::Triggers>("Triggers");
}

class AdvertBannerPlacement final : public AdvertPlacement {
    DESCRIBED(AdvertBannerPlacement)
public:
    using AdvertPlacement::AdvertPlacement;

    void Begin() override {
        for (const TriggerData& trigger : Triggers())
            _triggers->Bind(trigger.Trigger, *this, [this] { TryShowBanner(); });
    }
    void End() override {
        for (const TriggerData& trigger : Triggers()) _triggers->Unbind(trigger.Trigger, *this);
        // Follows the unbinding, so that no trigger can bring the banner back once it is hidden.
        Hide();
        AdvertPlacement::End();
    }

    /// Resizes the strip when the size of the window has changed.
    void OnTick() override {
        // ReserveStrip itself stores the new size, so one change of the window leads to one new
        // reservation and not to one in each tick.
        if (_isVisible && _windowSize != Current<Engine::Display>().WholeSize()) ReserveStrip();
    }

private:
    const std::vector<TriggerData>& Triggers() const {
        // The cast throws if the settings are of another type. MakePlacement below ensures that
        // they fit, as it passes its own config.
        return dynamic_cast<const AdvertBannerPlacementConfig&>(Config()).Triggers;
    }
    void TryShowBanner() {
        // Takes down a visible banner too, when the placement has stopped being ready.
        if (!IsReady()) return Hide();
        if (_isVisible) return;
        // Set before the calls below, so that a trigger fired in the course of them does not show
        // the banner a second time.
        _isVisible = true;
        Display();
        _provider->ShowBanner(Shared(*this));
        _dispatcher->Dispatch(AdvertBannerEvent(AdvertBannerEvent::BANNER_SHOWN));
        ReserveStrip();
    }
    void ReserveStrip() {
        auto& display = Current<Engine::Display>();
        _windowSize = display.WholeSize();
        const BannerRect banner = _provider->GetBannerRect(Unit());
        display.ReserveStrip(banner.Position, static_cast<float>(banner.Size));
    }
    void Hide() {
        if (!_isVisible) return;
        _isVisible = false;
        _provider->HideBanner(Unit());
        _dispatcher->Dispatch(AdvertBannerEvent(AdvertBannerEvent::BANNER_HIDDEN));
        // A strip of size 0 takes nothing from the game.
        Current<Engine::Display>().ReserveStrip(BannerRect::BannerPosition::Bottom, 0);
    }

    TriggerManager* _triggers = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    bool _isVisible = false;
    Vector2 _windowSize;  // when the strip was reserved
};
DESCRIBE(AdvertBannerPlacement) {
    is.A<AdvertPlacement>();
    is.MadeFrom<const AdvertPlacementConfig*, std::string, AdUnit>();
    is.Injected<&AdvertBannerPlacement::_triggers, &AdvertBannerPlacement::_dispatcher>();
    is.On<&AdvertBannerPlacement::Hide>(GameStateEvent::START_CHANGE);
    is.On<&AdvertBannerPlacement::TryShowBanner>(GameStateEvent::CHANGED);
}

std::shared_ptr<AdvertPlacement> AdvertBannerPlacementConfig::MakePlacement(Container& container, std::string segment,
                                                                            AdUnit unit) const {
    // The cast gives the argument the type that MadeFrom declares for the constructor.
    return container.Make<AdvertBannerPlacement>(static_cast<const AdvertPlacementConfig*>(this), std::move(segment),
                                                 std::move(unit));
}

}  // namespace Game
