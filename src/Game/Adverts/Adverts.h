#pragma once

#include <string>

#include "Game/Game.h"

namespace Game {

enum class AdvertType { Rewarded, Interstitial, Banner };

/// How a wish to see an advert has ended, or why there is none now.
enum class AdvertResult {
    Unknown,
    Disabled,
    NotReady,
    Progress,  ///< one is playing there already
    Success,   ///< seen to its end
    Failure,
    Dismiss,
    NetworkError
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

/// Tells everybody what becomes of adverts. Those about loading belong to no placement.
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

/// The banner takes room from the game, or gives it back.
class AdvertBannerEvent final : public Event {
public:
    static constexpr std::string_view BANNER_SHOWN = "AdvertBannerEvent.BANNER_SHOWN";
    static constexpr std::string_view BANNER_HIDDEN = "AdvertBannerEvent.BANNER_HIDDEN";
    using Event::Event;
    const Game::AdvertType AdvertType = Game::AdvertType::Banner;
};

/// Adverts for the rest of the game. Where they can play are placements, which designers configure and the game knows
/// by their names. A placement may be missing at any time, and is not ready then.
///
///     const bool hasAdvert = _adverts->Offer("AdRefillLives");
///     ...
///     if (co_await _adverts->Watch("AdRefillLives") == AdvertResult::Success) _lives->GiveLife("watch_ads");
class IAdvertManager {
public:
    virtual ~IAdvertManager() = default;
    virtual bool IsReady(const std::string& placement) const = 0;

    /// The player sees that he can watch one there.
    virtual void Display(const std::string& placement) = 0;

    /// Whoever rewards him stores the reward in the moment in which this ends.
    virtual Task<AdvertResult> Watch(std::string placement) = 0;

    /// Tells whether one is ready, and that he is offered it then. Earlier offers count.
    virtual bool Offer(const std::string& placement) = 0;
};

}  // namespace Game
