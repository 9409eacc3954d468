/*
 * Plays small controllers written as JSON on a box with a child named "Lid" and checks states,
 * parameters, events and the values written to the objects. Read turns the text into a controller,
 * Animate attaches it to the box, and Step advances the loop in frames of 0.125 seconds. The frame
 * that enters a state shows it at time 0, so a clip of 0.25 seconds ends two frames later. Events
 * arrive at a recorder on the box, and behaviours write to the shared list "reports".
 */
#include "Engine/Motion/Animator.h"

#include "Engine/Graphics/Canvas.h"
#include "Engine/Interface/Image.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

// Keeps the event names in order of arrival. The name is stored before onEvent runs, so an event
// is counted even if the callback changes the state or destroys the object.
class AnimationEventRecorder final : public Component, public IAnimationEventListener {
    DESCRIBED(AnimationEventRecorder)
public:
    void OnAnimationEvent(const std::string& name) override {
        events.push_back(name);
        if (onEvent) onEvent();
    }
    std::vector<std::string> events;
    std::function<void()> onEvent;
};
DESCRIBE(AnimationEventRecorder) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
}

// Shared by the Reporter objects, which a controller creates from JSON and a test therefore cannot
// reach directly. The fixture clears it before each test.
std::vector<std::string> reports;

class Reporter final : public StateBehaviour {
    DESCRIBED(Reporter)
public:
    std::string mark;
    void OnEnter(Animator& animator, const AnimatorState& state) const override {
        // Adds "?" if the animator does not yet name the new state while the behaviour is being
        // told about it.
        reports.push_back(mark + "+" + state.name + (animator.StateName() == state.name ? "" : "?"));
    }
    void OnExit(Animator&, const AnimatorState& state) const override { reports.push_back(mark + "-" + state.name); }
};
DESCRIBE(Reporter) {
    is.A<StateBehaviour>();
    is.Stored<&Reporter::mark>("Mark");
}

std::shared_ptr<AnimatorController> Read(const char* json) {
    auto controller = std::make_shared<AnimatorController>();
    // Unknown members are rejected so that a misspelt name in a test's JSON throws instead of
    // being ignored.
    Detail::ReadDescribed(AnimatorController::Class(), controller.get(), JsonTree::parse(json),
                          {.rejectsUnknownMembers = true});
    controller->OnLoaded();
    return controller;
}

class AnimatorTest : public testing::Test {
protected:
    // The list is global and would otherwise carry entries over from an earlier test.
    AnimatorTest() { reports.clear(); }

    Animator& Animate(const char* json) {
        auto& animator = box.Add<Animator>();
        animator.SetController(Read(json));
        return animator;
    }
    // 0.125 and its multiples are exact in binary, which lets the tests compare times and
    // positions with EXPECT_EQ.
    void Step(int frames = 1) {
        while (frames-- > 0) Current<Loop>().Step(0.125f);
    }

    SceneObject& box = Current<Scene>().Create("Box");
    // Must be declared after box, its parent, since members are initialised in the order of their
    // declaration. The JSON addresses this object by its name.
    SceneObject& lid = Current<Scene>().Create("Lid", &box);
    Transform& transform = lid.GetTransform();
    AnimationEventRecorder& recorder = box.Add<AnimationEventRecorder>();
};

TEST_F(AnimatorTest, TriggeredClipRestoresAllValuesWhenItEnds) {
    transform.SetLocalPosition({5, 5});
    transform.SetLocalScale(2);
    Animator& animator = Animate(R"({
        "parameters": { "open": "trigger" },
        "states": {
            "Idle": {},
            "Open": { "events": [[0, "start"], [0.25, "end_open"]], "next": "Idle",
                      "parts": { "Lid": { "x": [[0, 0], [0.25, 8, "linear"]], "scale": 1.5, "angle": 90, "active": false } } } },
        "when": { "open": "Open" } })");
    Step();
    EXPECT_EQ(animator.StateName(), "Idle");
    animator.SetTrigger("open");
    // The trigger stays set until a frame uses it for a transition, and that frame clears it.
    EXPECT_TRUE(animator.GetBool("open"));
    Step();
    EXPECT_FALSE(animator.GetBool("open"));
    EXPECT_EQ(animator.StateName(), "Open");
    // The clip's x is added to the object's own position: 5 + 0 at the first key. Scale is
    // multiplied instead, 2 * 1.5 = 3.
    EXPECT_EQ(transform.LocalPosition(), (Vector2{5, 5}));
    EXPECT_EQ(transform.LocalScale(), (Vector2{3, 3}));
    EXPECT_FALSE(lid.IsActive());
    Step();
    // After 0.125 of 0.25 seconds the linear key has reached 4, so x is 5 + 4 = 9.
    EXPECT_EQ(transform.LocalPosition(), (Vector2{9, 5}));
    EXPECT_EQ(animator.NormalizedTime(), 0.5f);
    EXPECT_THAT(recorder.events, ElementsAre("start"));
    Step();
    // The third frame reaches 0.25: it still delivers the event at the very end, then enters Idle
    // and gives the lid its former values back.
    EXPECT_EQ(animator.StateName(), "Idle");
    EXPECT_THAT(recorder.events, ElementsAre("start", "end_open"));
    EXPECT_EQ(transform.LocalPosition(), (Vector2{5, 5}));
    EXPECT_EQ(transform.LocalScale(), (Vector2{2, 2}));
    EXPECT_EQ(transform.LocalRotation(), 0);
    EXPECT_TRUE(lid.IsActive());

    transform.SetLocalPosition({1, 1});  // code may move the object between two clips
    animator.SetTrigger(Animator::Hash("open"));
    Step();
    // The second run starts from the values it finds now. Values kept from the first run would put
    // the lid back at (5, 5).
    EXPECT_EQ(transform.LocalPosition(), (Vector2{1, 1}));
}

TEST_F(AnimatorTest, AnimatesMembersOfComponents) {
    auto& image = lid.Add<Image>();
    auto& group = lid.Add<CanvasGroup>();
    group.Alpha = 0.5f;
    Animator& animator = Animate(R"({ "states": { "Look": { "parts": { "Lid": {
        "alpha": 0.5, "colour": [[0, "#FF0000"], [1, "#0000FF"]], "Image.FillAmount": [[0, 0], [1, 1]], "CanvasGroup.IsInteractable": [[0, true], [1, false]]
    } } } } })");
    animator.Evaluate(1);
    // The clip's alpha multiplies the group's own value: 0.5 * 0.5 = 0.25.
    EXPECT_EQ(group.Alpha, 0.25f);
    EXPECT_EQ(image.colour, (Colour{0, 0, 1}));
    EXPECT_EQ(image.FillAmount, 1);
    EXPECT_FALSE(group.IsInteractable);
    // Rebind takes the animated values back, including the bool that the last key had switched
    // off.
    animator.Rebind();
    EXPECT_EQ(group.Alpha, 0.5f);
    EXPECT_EQ(image.colour, Colour{});
    EXPECT_TRUE(group.IsInteractable);
}

// One row of the table: set changes parameters on a freshly rebound animator, then one frame is
// run for each entry of states.
struct TransitionCase {
    const char* name;
    std::function<void(Animator&)> set;
    std::vector<std::string> states;  // after each frame
};

TEST_F(AnimatorTest, TransitionsFollowTheParameters) {
    const char* json = R"({
        "parameters": { "IsFull": false, "Count": 3, "Pace": 1.0, "tap": "trigger" },
        "states": {
            "Idle": { "when": { "IsFull & Count >= 5": "Many", "IsFull": "Few" } },
            "Few": { "length": 0.25, "speed": "Pace", "when": { "!IsFull": "Idle", "time >= 0.5 & Count == 4": "Many" } },
            "Many": { "when": { "!IsFull": "Idle" } },
            "Tapped": { "length": 0.25, "next": "Idle" } },
        "when": { "tap": "Tapped", "Pace > 8": "Many" } })";
    const TransitionCase cases[] = {
        {"no change", [](Animator&) {}, {"Idle", "Idle"}},
        {"a bool parameter", [](Animator& animator) { animator.SetBool("IsFull", true); }, {"Few", "Few"}},
        {"the first matching condition",
         [](Animator& animator) {
             // Both conditions of Idle hold with these values, and the one written first wins.
             animator.SetBool("IsFull", true);
             animator.SetInteger("Count", 5);
         },
         {"Many"}},
        {"a condition on time and a parameter",
         [](Animator& animator) {
             // Few is entered at time 0. The next frame brings it to 0.125 / 0.25 = 0.5, just
             // enough for "time >= 0.5".
             animator.SetBool("IsFull", true);
             animator.SetInteger("Count", 4);
         },
         {"Few", "Many"}},
        {"a state at half speed",
         [](Animator& animator) {
             // At half speed the second frame only reaches 0.0625 / 0.25 = 0.25, so the change to
             // Many comes one frame later.
             animator.SetBool("IsFull", true);
             animator.SetInteger("Count", 4);
             animator.SetFloat("Pace", 0.5f);
         },
         {"Few", "Few", "Many"}},
        {"the end of a state", [](Animator& animator) { animator.SetTrigger("tap"); }, {"Tapped", "Tapped", "Idle"}},
        {"a transition from any state except its target",
         [](Animator& animator) {
             // Count is still 3, so Idle's own conditions would lead to Few, but the condition
             // outside the states leads to Many within the first frame.
             animator.SetBool("IsFull", true);
             animator.SetFloat("Pace", 9);
         },
         {"Many", "Many"}},
    };
    Animator& animator = Animate(json);
    for (const auto& [name, set, states] : cases) {
        // Restores the first state and the parameters' starting values, so that the rows can share
        // one animator without affecting each other.
        animator.Rebind();
        EXPECT_EQ(animator.GetInteger("Count"), 3);
        set(animator);
        for (const std::string& state : states) {
            Step();
            EXPECT_EQ(animator.StateName(), state) << name;
        }
    }
}

TEST_F(AnimatorTest, PlayEntersAStateAtOnceAndEvaluateShowsIt) {
    Animator& animator = Animate(R"({ "parameters": { "slow": 0.5 }, "states": {
        "Idle": {}, "Up": { "speed": "slow", "loop": true, "parts": { "Lid": { "y": [[0, 2], [0.25, 4, "linear"]] } }, "events": [[0.25, "round"]] } } })");
    animator.Play("Up");
    EXPECT_EQ(animator.StateName(), "Up");
    // The clip is 0.25 seconds long and runs at speed 0.5, which makes the state last 0.5 seconds.
    EXPECT_EQ(animator.StateLength(), 0.5f);
    animator.Evaluate(0);
    EXPECT_EQ(transform.LocalPosition().y, 2);
    Step(9);
    // Nine frames are 1.125 seconds, or 0.5625 in the clip at half speed. That is 2.25 rounds, so
    // y is a quarter of the way from 2 to 4, and the event at the end of a round has come twice.
    EXPECT_EQ(transform.LocalPosition().y, 2.5f);
    EXPECT_EQ(animator.NormalizedTime(), 2.25f);
    EXPECT_THAT(recorder.events, ElementsAre("round", "round"));
    const LogLines log;
    animator.Play("Down");
    // Idle exists, so it is the second argument that makes this call fail. Each of the three calls
    // logs one line and leaves the state alone.
    animator.Play("Idle", 1);
    animator.SetTrigger("none");
    EXPECT_EQ(LogLines::others.size(), 3u);
    EXPECT_EQ(animator.StateName(), "Up");
}

TEST_F(AnimatorTest, BehavioursAreNotifiedWhenTheirStateBeginsOrEnds) {
    // The "#2" lets one state hold two behaviours of the same class under different keys.
    Animator& animator = Animate(R"({ "parameters": { "go": "trigger" }, "states": {
        "A": { "behaviours": { "Reporter": { "Mark": "1" }, "Reporter#2": { "Mark": "2" } }, "when": { "go": "B" } },
        "B": { "behaviours": { "Reporter": { "Mark": "3" } } } } })");
    Step();
    animator.SetTrigger("go");
    Step();
    // Every behaviour of the old state hears of its exit before the new state is entered.
    EXPECT_THAT(reports, ElementsAre("1+A", "2+A", "1-A", "2-A", "3+B"));
}

TEST_F(AnimatorTest, EventListenerMayChangeTheStateOrDestroyTheObject) {
    Animator& animator = Animate(R"({ "states": {
        "A": { "events": [[0.125, "one"], [0.125, "two"]], "parts": { "Lid": { "x": 5 } }, "next": "B" }, "B": {}, "C": { "parts": { "Lid": { "x": 7 } } } } })");
    // Changes the state from inside the delivery of A's events, while a second event is due at the
    // same time.
    recorder.onEvent = [&] { animator.Play("C"); };
    Step(2);
    EXPECT_EQ(animator.StateName(), "C");
    // This is C's 7 on a base of 0. If A's 5 were left behind as the base, x would be 12.
    EXPECT_EQ(transform.LocalPosition().x, 7);

    // Keeps the recorder alive after its object is destroyed, because its events are read
    // afterwards.
    const auto alive = recorder.shared_from_this();
    animator.Play("A");
    recorder.onEvent = [&] { box.Destroy(); };
    Step(2);
    EXPECT_EQ(recorder.events.size(), 3u);
}

// A faulty controller and the complete text of the exception it must cause.
struct Mistake {
    const char* json;
    const char* message;
};

TEST_F(AnimatorTest, ReportsMistakesWithTheirPath) {
    // The path leads to the faulty entry. For "next" it ends in "time >= 1", the condition under
    // which that transition is taken.
    const Mistake mistakes[] = {
        {R"({})", "An animator needs at least one state"},
        {R"({ "states": { "A": { "next": "B" } } })", "There is no state \"B\". Path 'states.A.next.time >= 1'."},
        {R"({ "states": { "A": {} }, "when": { "go & time > 1": "A" } })",
         "There is no parameter \"go\". Path 'when.go & time > 1'."},
        {R"({ "states": { "A": { "parts": { "Lid": { "x": [[0, 0], [1, "far"]] } } } } })",
         "Expected a number, found \"far\". Path 'states.A.parts.Lid.x[1]'."},
        {R"({ "states": { "A": { "lenght": 1 } } })", "A clip has no member of this name. Path 'states.A.lenght'."},
        {R"({ "states": { "A": { "behaviours": { "Sleep": {} } } } })",
         "There is no such behaviour. Path 'states.A.behaviours.Sleep'."},
    };
    for (const auto& [json, message] : mistakes) {
        EXPECT_THAT([&] { Read(json); }, testing::ThrowsMessage<std::runtime_error>(message));
    }
}

}  // namespace
