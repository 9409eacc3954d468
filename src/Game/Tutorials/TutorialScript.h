#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Core/Basics/ZUV.h"
#include "Game/Tutorials/TutorialUIController.h"

namespace Game {

class TutorialScript;

/// The settings of a tutorial. Saves refer to it by the GUID of its file.
class TutorialScriptConfig : public DataAsset {
    DESCRIBED(TutorialScriptConfig)
public:
    virtual std::shared_ptr<TutorialScript> MakeScript(Container& container) const = 0;
};

/// A tutorial, which each player completes once.
///
/// It consists of steps, one for each visit to its game state (a level or home). If the player leaves before a step is
/// completed, its coroutines end at their next wait, and the step runs again at the next visit. So no player can get
/// stuck in a tutorial, and a failed step only costs a hint.
///
/// Pop-ups can open during a step, unless it runs as a part of their queue; see `RunQueued`.
class TutorialScript : public Object {
    DESCRIBED(TutorialScript)
public:
    struct Step {
        std::string Key;  ///< stored in saves
        std::function<Task<>()> Method;
    };

    virtual std::string_view State() const = 0;  ///< the game state in which it runs
    virtual bool CanRun() const { return true; }
    virtual std::vector<Step> GetSteps() = 0;

    /// Ends the coroutines of the current step.
    void Leave();
    CancelToken LifeToken() const override { return _currentStep.Token(); }

protected:
    void TrackStep(const std::string& step) const;

    /// Waits until the player taps into the opening of the mask.
    Task<> MaskClick();

    TutorialUIController* _overlay = nullptr;

private:
    ZUV* _statistics = nullptr;
    CancelSource _currentStep;
};

}  // namespace Game
