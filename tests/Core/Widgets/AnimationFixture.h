/*
 * Builds a small animator controller from JSON and attaches it to a box, for tests that derive
 * from this fixture. OnLoaded has to run between reading the controller and handing it to the
 * animator.
 */
#pragma once

#include "Engine/Motion/Animator.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

/// A box whose animator opens it. Its state "Open" raises an event at its end, and when it is entered and left.
class AnimationFixture : public testing::Test {
protected:
    AnimationFixture() {
        auto controller = std::make_shared<AnimatorController>();
        Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(R"({
            "parameters": { "open": "trigger", "close": "trigger", "IsLit": false },
            "states": {
                "Idle": {},
                "Open": { "length": 0.5, "events": [[0.5, "end_open"]], "next": "Idle", "behaviours": {
                    "AnimationEnterStateEventDispatcher": { "EventName": "opening" }, "AnimationExitStateEventDispatcher": { "EventName": "opened" },
                    "DebugStateBehaviour": { "Marker": "lid" } } } },
            "when": { "open": "Open" } })"),
                              {.rejectsUnknownMembers = true});
        controller->OnLoaded();
        animator.SetController(controller);
    }
    // Four of these frames make up exactly the 0.5 seconds of Open.
    void Step(int frames = 1) {
        while (frames-- > 0) Current<Loop>().Step(0.125f);
    }

    const LogLines log;
    SceneObject& box = Current<Scene>().Create("Box");
    // Initialized after the box it is added to, and before the constructor body uses it.
    Animator& animator = box.Add<Animator>();
};
