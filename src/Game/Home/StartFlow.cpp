#include "Game/Home/StartFlow.h"

#include "Game/Lives/RefillLivesFlow.h"

namespace Game {

/// Starts the level. Players without a life are offered some instead, and then have to press the button again.
class StartFlow final : public Object, public IStartCoreFlow {
    DESCRIBED(StartFlow)
public:
    Task<> Do() override {
        if (!_lives->HasLives()) return _refill->Do("main_screen_meta");
        _starter->Play(_levels->GetCurrentLevelConfig());
        return Done();
    }

private:
    LivesManager* _lives = nullptr;
    LevelsManager* _levels = nullptr;
    ILevelStarter* _starter = nullptr;
    RefillLivesFlow* _refill = nullptr;
};
DESCRIBE(StartFlow) {
    is.A<IStartCoreFlow>();
    is.Marked(Service{"home"});
    is.Injected<&StartFlow::_lives, &StartFlow::_levels, &StartFlow::_starter, &StartFlow::_refill>();
}

}  // namespace Game
