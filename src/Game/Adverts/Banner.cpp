#include "Core/Flow/GameState/GameState.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Engine/Graphics/Display.h"
#include "Game/Adverts/AdvertPlacement.h"

namespace Game {

/// A strip that takes its room from the game, and covers nothing of it.
class AdvertBannerPlacementConfig final : public AdvertPlacementConfig {
    DESCRIBED(AdvertBannerPlacementConfig)
public:
    std::vector<TriggerData> Triggers;  ///< with which it looks again whether it may be there
    AdvertType Type() const override { return AdvertType::Banner; }
    std::shared_ptr<AdvertPlacement> MakePlacement(Container& container, std::string segment,
                                                   AdUnit unit) const override;
};
DESCRIBE(AdvertBannerPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
    is.Stored<&AdvertBannerPlacementConfig::Triggers>("Triggers");
}

class AdvertBannerEvent {
public:
    static constexpr std::string_view BANNER_SHOWN = "AdvertBannerEvent.BANNER_SHOWN";
    static constexpr std::string_view BANNER_HIDDEN = "AdvertBannerEvent.BANNER_HIDDEN";
};

class AdvertBannerPlacement final : public AdvertPlacement {
    DESCRIBED(AdvertBannerPlacement)
public:
    using AdvertPlacement::AdvertPlacement;

    void Begin() override {
        for (const TriggerData& trigger : Triggers())
            _triggers->Bind(trigger.trigger, *this, [this] { TryShowBanner(); });
    }
    void End() override {
        for (const TriggerData& trigger : Triggers()) _triggers->Unbind(trigger.trigger, *this);
        Hide();
        AdvertPlacement::End();
    }

private:
    const std::vector<TriggerData>& Triggers() const {
        return dynamic_cast<const AdvertBannerPlacementConfig&>(Config()).Triggers;
    }
    void TryShowBanner() {
        if (!IsReady()) return Hide();
        if (_isVisible) return;
        _isVisible = true;
        Display();
        _provider->ShowBanner(std::static_pointer_cast<AdvertPlacement>(shared_from_this()));
        _dispatcher->Dispatch(SignalEvent(AdvertBannerEvent::BANNER_SHOWN));
        Engine::Current<Engine::Display>().GiveAway(static_cast<float>(_provider->BannerHeight()));
    }
    void Hide() {
        if (!_isVisible) return;
        _isVisible = false;
        _provider->HideBanner(Unit());
        _dispatcher->Dispatch(SignalEvent(AdvertBannerEvent::BANNER_HIDDEN));
        Engine::Current<Engine::Display>().GiveAway(0);
    }

    TriggerManager* _triggers = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    bool _isVisible = false;
};
DESCRIBE(AdvertBannerPlacement) {
    is.A<AdvertPlacement>();
    is.MadeFrom<const AdvertPlacementConfig*, std::string, AdUnit>();
    is.Injected<&AdvertBannerPlacement::_triggers, &AdvertBannerPlacement::_dispatcher>();
    is.On<&AdvertBannerPlacement::TryShowBanner>(GameStateEvent::CHANGED);
}

std::shared_ptr<AdvertPlacement> AdvertBannerPlacementConfig::MakePlacement(Container& container, std::string segment,
                                                                            AdUnit unit) const {
    return container.Make<AdvertBannerPlacement>(static_cast<const AdvertPlacementConfig*>(this), std::move(segment),
                                                 std::move(unit));
}

}  // namespace Game
