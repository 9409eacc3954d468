#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Game/Adverts/Adverts.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Shows an advert between the end of a level and the next screen.
class InterLevelAdvert final : public Object, public ILevelEndStep {
    DESCRIBED(InterLevelAdvert)
    Task<> AfterLevel(bool isWon) override {
        const std::string placement = isWon ? "AdInterLevelWin" : "AdInterLevelLoss";
        if (_adverts->Offer(placement)) co_await _adverts->Watch(placement);
    }
    IAdvertManager* _adverts = nullptr;
};
DESCRIBE(InterLevelAdvert) {
    is.A<ILevelEndStep>();
    is.Marked(Service{});
    is.Injected<&InterLevelAdvert::_adverts>();
}

}  // namespace Game
