#include "Game/Home/StartFlow.h"

#include "Game/Lives/RefillLivesFlow.h"

namespace Game {

/// The play button. Who has no life is offered some, and presses it again.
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
