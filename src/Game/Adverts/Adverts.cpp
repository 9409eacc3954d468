/*
 * Finds adverts that can play now and shows one after a level, chosen by win or loss.
 */
#include "Game/Adverts/Adverts.h"

#include "Game/Levels/LevelFeatures.h"

namespace Game {

// Returns null if there is no manager or no such placement, or if the placement is not ready.
IAdvertPlacement* FindReadyAdvert(const IAdvertManager* adverts, std::string_view id) {
    IAdvertPlacement* advert = adverts ? adverts->FindPlacement(id) : nullptr;
    return advert && advert->IsReady() ? advert : nullptr;
}

/// An advert between a level and what follows.
class InterLevelAdvert final : public Object, public ILevelEndStep {
    DESCRIBED(InterLevelAdvert)
    Task<> AfterLevel(bool isWon) override {
        IAdvertPlacement* advert = FindReadyAdvert(_adverts, isWon ? "AdInterLevelWin" : "AdInterLevelLoss");
        if (!advert) co_return;
        // Display keeps the advert ready for Watch, although recording the offer may violate its
        // requirements.
        advert->Display();
        co_await advert->Watch();
    }
    IAdvertManager* _adverts = nullptr;
};
DESCRIBE(InterLevelAdvert) {
    is.A<ILevelEndStep>();
    is.Marked(Service{});
    is.Injected<&InterLevelAdvert::_adverts>(Optional);
}

}  // namespace Game
