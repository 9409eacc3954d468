#include "Game/Levels/LevelTracker.h"

#include "Engine/Device/Device.h"

namespace Game {

DESCRIBE(LevelTrackerRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&LevelTrackerRecord::_levelAttempts>("LevelAttempts");
}
DESCRIBE(LevelTracker) {
    is.Marked(Service{});
    is.Injected<&LevelTracker::_profile, &LevelTracker::_dispatcher>();
}

void LevelTracker::TrackStart(int level) {
    _level = level;
    _gameId = Current<Chance>().NewGuid();
    Record().SetLevelAttempts(LevelAttempts() + 1);
}

void LevelTracker::TrackWin() {
    End(LevelEvent::WIN);
    Record().SetLevelAttempts(0);
}

void LevelTracker::TrackLose() { End(LevelEvent::LOSE); }

void LevelTracker::TrackExit() { End(LevelEvent::EXIT); }

void LevelTracker::End(std::string_view event) {
    if (_gameId) _dispatcher->Dispatch(LevelEvent(event, _level));
    _gameId.reset();
}

}  // namespace Game
