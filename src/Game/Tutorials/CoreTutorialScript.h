#pragma once

#include "Game/Play/BoardsManager.h"
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

/// Base of tutorials that run in a level.
class CoreTutorialScript : public TutorialScript {
    DESCRIBED(CoreTutorialScript)
public:
    std::string_view State() const override { return "CoreState"; }

protected:
    /// Waits for the next `BoardEvent` of this type, from any board or a certain one. Lost boards do not count, since
    /// the player may continue them.
    Task<> Next(std::string_view event, int board = Any);

    LevelsManager* _levels = nullptr;

private:
    static constexpr int Any = -1;
    struct Wait {
        std::string_view Event;
        int Board;
        TaskSource<> End;
    };
    void OnBoardEvent(const BoardEvent& event);
    std::vector<Wait> _waits;
};

}  // namespace Game
