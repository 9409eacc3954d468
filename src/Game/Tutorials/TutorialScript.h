#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Core/Basics/Analytics/ZUV.h"
#include "Game/Tutorials/TutorialUIController.h"

namespace Game {

class TutorialScript;

/// What designers say about a tutorial. Saves know it by the address of its file.
class TutorialScriptConfig : public DataAsset {
    DESCRIBED(TutorialScriptConfig)
public:
    virtual std::shared_ptr<TutorialScript> MakeScript(Container& container) const = 0;
};

/// Something that the player learns once in his life, by doing it.
///
/// It consists of steps, each for an occasion of its own: one visit to a level, or to the street. When he leaves before
/// a step is over, its coroutines end at their next wait, and the step comes again with the next occasion. So nobody is
/// ever stuck in one; and a step that fails costs him a hint.
class TutorialScript : public Object {
    DESCRIBED(TutorialScript)
public:
    struct Step {
        std::string Key;  ///< as it is saved
        std::function<Task<>()> Method;
    };

    virtual std::string_view State() const = 0;  ///< the game state in which it teaches
    virtual bool CanRun() const { return true; }
    virtual std::vector<Step> GetSteps() = 0;

    /// The occasion is over.
    void Leave();
    CancelToken LifeToken() const override { return _occasion.Token(); }

protected:
    void TrackStep(const std::string& step) const;

    /// Waits until the player taps what the mask leaves free.
    Task<> MaskClick();

    TutorialUIController* _overlay = nullptr;

private:
    ZUV* _statistics = nullptr;
    CancelSource _occasion;
};

}  // namespace Game
