#pragma once

#include <string>

#include "Game/Game.h"

namespace Game {

enum class AdvertType { Rewarded, Interstitial, Banner };

/// The outcome of a request to watch an advert, or the reason why none is available.
enum class AdvertResult {
    Unknown,
    Disabled,     ///< no ad unit is configured for this type of advert
    NotReady,     ///< no advert is loaded, or the placement does not exist
    Progress,     ///< an advert is already playing there
    Success,      ///< watched to its end
    Failure,      ///< the advert could not be played, or the placement's conditions do not hold
    Dismiss,      ///< the player closed the advert early
    NetworkError  ///< there is no connection to the internet
};

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::AdvertType> = Engine::Names<Game::AdvertType>({
    {Game::AdvertType::Rewarded, "Rewarded"},
    {Game::AdvertType::Interstitial, "Interstitial"},
    {Game::AdvertType::Banner, "Banner"},
});
template<>
inline constexpr auto Engine::NamesOf<Game::AdvertResult> = Engine::Names<Game::AdvertResult>({
    {Game::AdvertResult::Unknown, "Unknown"},
    {Game::AdvertResult::Disabled, "Disabled"},
    {Game::AdvertResult::NotReady, "NotReady"},
    {Game::AdvertResult::Progress, "Progress"},
    {Game::AdvertResult::Success, "Success"},
    {Game::AdvertResult::Failure, "Failure"},
    {Game::AdvertResult::Dismiss, "Dismiss"},
    {Game::AdvertResult::NetworkError, "NetworkError"},
});

namespace Game {

/// Raised at each step of an advert, from loading to its end. Events about loading have no placement.
class AdvertEvent final : public Event {
public:
    static constexpr std::string_view LOADING = "AdvertEvent.LOADING";
    static constexpr std::string_view LOADING_SUCCESS = "AdvertEvent.LOADING_SUCCESS";
    static constexpr std::string_view LOADING_FAILURE = "AdvertEvent.LOADING_FAILURE";
    static constexpr std::string_view DISPLAY = "AdvertEvent.DISPLAY";
    static constexpr std::string_view DISPLAY_SUCCESS = "AdvertEvent.DISPLAY_SUCCESS";
    static constexpr std::string_view DISPLAY_FAILURE = "AdvertEvent.DISPLAY_FAILURE";
    static constexpr std::string_view DISMISS = "AdvertEvent.DISMISS";
    static constexpr std::string_view SUCCESS = "AdvertEvent.SUCCESS";
    AdvertEvent(std::string_view type, Game::AdvertType advertType, std::string placement = {})
        : Event(type), AdvertType(advertType), AdvertPlacement(std::move(placement)) {}
    const Game::AdvertType AdvertType;
    const std::string AdvertPlacement;
};

/// Raised when a banner appears or disappears. While it is visible, the game has a smaller part of the screen.
class AdvertBannerEvent final : public Event {
public:
    static constexpr std::string_view BANNER_SHOWN = "AdvertBannerEvent.BANNER_SHOWN";
    static constexpr std::string_view BANNER_HIDDEN = "AdvertBannerEvent.BANNER_HIDDEN";
    using Event::Event;
    const Game::AdvertType AdvertType = Game::AdvertType::Banner;
};

/// Plays adverts at placements: points in the game that designers configure and the code knows by ID. A placement that
/// does not exist at the moment is not ready.
///
///     const bool hasAdvert = _adverts->Offer("AdRefillLives");
///     ...
///     if (co_await _adverts->Watch("AdRefillLives") == AdvertResult::Success) _lives->GiveLife("watch_ads");
class IAdvertManager {
public:
    virtual ~IAdvertManager() = default;
    virtual bool IsReady(const std::string& placement) const = 0;

    /// Returns whether an advert is ready, and if so, records that the player is offered it. Earlier offers count
    /// towards the placement's display requirements.
    virtual bool Offer(const std::string& placement) = 0;

    /// Records an offer that the player sees even while no advert is ready.
    virtual void RecordOffer(const std::string& placement) = 0;

    /// Plays an advert. A caller that gives a reward for it must store the reward as soon as this completes, before it
    /// waits for anything else.
    virtual Task<AdvertResult> Watch(std::string placement) = 0;

    /// While the handle lives, an advert that the player has been offered there stays on offer until they have watched
    /// it, even if the conditions of the placement no longer hold.
    [[nodiscard]] virtual Handle KeepOffer(const std::string& placement) = 0;
};

}  // namespace Game
