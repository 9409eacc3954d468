#include "Game/Leagues/LeaguesController.h"

namespace Game {

/// A mark on the button of the leagues, visible while the result of a season is waiting there.
class LeaguesResultMark final : public Component {
    DESCRIBED(LeaguesResultMark)
    void OnCreated() override { OnUpdate(); }
    void OnUpdate() override { _mark->SetActive(_leagues->IsActive() && _leagues->IsSeasonCompleted()); }

    Link<SceneObject> _mark;
    LeaguesController* _leagues = nullptr;
};
DESCRIBE(LeaguesResultMark) {
    is.A<Component>();
    is.Injected<&LeaguesResultMark::_leagues>();
    is.Stored<&LeaguesResultMark::_mark>("Mark");
}

}  // namespace Game
