#include "Game/Leagues/LeaguesController.h"

namespace Game {

/// On the way into the leagues: says that a season's result waits there.
class LeaguesMark final : public Component {
    DESCRIBED(LeaguesMark)
    void OnCreated() override { OnUpdate(); }
    void OnUpdate() override { _mark->SetActive(_leagues->IsActive() && _leagues->IsSeasonCompleted()); }

    Link<SceneObject> _mark;
    LeaguesController* _leagues = nullptr;
};
DESCRIBE(LeaguesMark) {
    is.A<Component>();
    is.Injected<&LeaguesMark::_leagues>();
    is.Stored<&LeaguesMark::_mark>("Mark");
}

}  // namespace Game
