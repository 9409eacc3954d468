/*
 * Looks up an advert placement by its id, accepting a missing manager, and plays a ready one
 * between screens without using the result of watching it.
 */
#include "Game/Levels/LevelServices.h"

namespace Game {

IAdvertPlacement* FindReadyAdvert(const IAdvertManager* adverts, std::string_view id) {
    IAdvertPlacement* advert = adverts ? adverts->FindPlacement(id) : nullptr;
    return advert && advert->IsReady() ? advert : nullptr;
}

Task<> TryPlayInterstitial(const IAdvertManager* adverts, std::string id) {
    IAdvertPlacement* advert = FindReadyAdvert(adverts, id);
    if (!advert) co_return;
    advert->Display();
    co_await advert->Watch();
}

}  // namespace Game
