#pragma once

#include "Game/Play/BoardsManager.h"
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

/// Teaches in a level.
class CoreTutorialScript : public TutorialScript {
    DESCRIBED(CoreTutorialScript)
public:
    std::string_view State() const override { return "CoreState"; }

protected:
    /// Waits for the next of these `BoardEvent`s, of any board or of one. A board or a level that is lost doesn't
    /// count: he may go on.
    Task<> Next(std::string_view event, int board = Any);

    LevelsManager* _levels = nullptr;

private:
    static constexpr int Any = -1;
    struct Wait {
        std::string_view event;
        int board;
        TaskSource<> end;
    };
    void OnBoardEvent(const BoardEvent& event);
    std::vector<Wait> _waits;
};

}  // namespace Game
