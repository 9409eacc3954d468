/*
 * Checks that components keyed by state names change their objects when a StateViewContainer or
 * StateButton changes state. Tests build a small scene from JSON with the fixture's Add, switch
 * the state, and read the result back from the scene objects. Several cases return to an earlier
 * state, because a view must also give up what it applied when the new state has no entry.
 */
#include "Core/Widgets/Components/StateButton.h"
#include "Engine/Interface/ScreenFixture.h"
#include "Engine/Motion/Character.h"
#include "Engine/Text/Label.h"

namespace Core {
namespace {

class StateViewsTest : public ScreenFixture {
protected:
    // Writes the colour in its JSON form, so results compare directly with the strings used in the
    // templates. The object must exist and carry a Visual, since neither lookup is checked.
    static std::string ColourOf(const SceneObject& root, const char* path) {
        return JsonForm<Colour>::Write(root.Find(path)->Get<Visual>()->colour, {});
    }
};

TEST_F(StateViewsTest, ViewsApplyTheValuesOfTheCurrentState) {
    // Title has no Default, so a state without an entry must bring back the Label's own colour,
    // while Bar must then take its Default. Lock starts inactive, so its view has to work on an
    // object that is not active.
    SceneObject& root = Add(R"({
        "components": { "StateViewContainer": { "States": ["locked", "open", "done"], "State": "open" } },
        "children": [
            { "name": "Lock", "active": false, "components": { "StateViewActivity": { "Data": { "locked": true } } } },
            { "name": "Title", "components": {
                "StateViewTextColor": { "Data": { "locked, done": "#888888", "done": "#112233" } },
                "Label": { "Colour": "#47204F" } } },
            { "name": "Bar", "components": {
                "StateViewImageColor": { "Data": { "locked": "#000000" }, "Default": "#FFFFFF" }, "Image": {},
                "StateViewRectTransform": { "Data": { "done": { "Scale": [2, 2] }, "locked": { "Rotation": 5 } } } } }
        ] })");
    StateViewContainer& container = *root.Get<StateViewContainer>();
    // The rows share one scene, so their order matters: each later row also checks that the
    // previous one left nothing behind. After "done" has set the scale to 2, "locked" expects 1
    // again, as its entry sets just the rotation.
    const struct {
        const char* state;
        bool isLocked;
        const char *title, *bar;
        float scale, rotation;
    } cases[] = {
        {"open", false, "#47204F", "#FFFFFF", 1, 0},  // the initial state
        {"done", false, "#888888", "#FFFFFF", 2, 0},  // the first of two matching colours
        {"locked", true, "#888888", "#000000", 1, 5},
        {"unknown", false, "#47204F", "#FFFFFF", 1, 0},
    };
    for (const auto& [state, isLocked, title, bar, scale, rotation] : cases) {
        SCOPED_TRACE(state);
        // Skipped for the first row, which would otherwise not show that the template's own state
        // is applied on creation.
        if (container.State() != state) container.SetState(state);
        EXPECT_EQ(root.Find("Lock")->IsActive(), isLocked);
        EXPECT_EQ(ColourOf(root, "Title"), title);
        EXPECT_EQ(ColourOf(root, "Bar"), bar);
        EXPECT_EQ(root.Find("Bar")->GetTransform().LocalScale().x, scale);
        EXPECT_EQ(root.Find("Bar")->GetTransform().LocalRotation(), rotation);
    }
}

TEST_F(StateViewsTest, PropertiesThatNoStateSetsStayUnchanged) {
    SceneObject& window = Add(R"({ "size": [100, 100], "components": {
        "StateViewContainer": { "States": ["ready", "disabled"], "State": "ready" },
        "StateViewRectTransform": { "Data": { "disabled": { "SizeDelta": [100, 80] } } } } })");
    // Moves the window after its view exists. A view that put back a whole remembered rectangle
    // would lose this 200, so it may restore only the properties its Data mentions, here the
    // height.
    window.GetTransform().SetAnchoredPosition({0, 200});
    for (const auto& [state, height] : {std::pair("disabled", 80), std::pair("ready", 100)}) {
        window.Get<StateViewContainer>()->SetState(state);
        EXPECT_EQ(window.GetTransform().SizeDelta().y, height);
        EXPECT_EQ(window.GetTransform().AnchoredPosition().y, 200);
    }
}

TEST_F(StateViewsTest, ViewFollowsItsNearestContainerEvenIfAddedLater) {
    SceneObject& root = Add(R"({
        "components": { "StateViewContainer": { "State": "on" } },
        "children": [ { "name": "Inner", "components": { "StateViewContainer": { "State": "off" } } } ] })");
    // Light is active by default, yet must be dark in state "off": for this view, a state without
    // an entry means inactive rather than unchanged.
    const Template lamp(JsonTree::parse(R"({ "name": "Lamp", "children": [ { "name": "Light", "components": {
        "StateViewActivity": { "Data": { "on": true } } } } ] })"));
    lamp.Instantiate(&root);
    lamp.Instantiate(root.Find("Inner"));
    const auto isLit = [&](const char* path) { return root.Find(path)->IsActive(); };
    EXPECT_TRUE(isLit("Lamp/Light"));
    EXPECT_FALSE(isLit("Inner/Lamp/Light"));

    // The two containers now swap states, one at a time, so a lamp listening to the wrong
    // container would show at one of these checks.
    root.Get<StateViewContainer>()->SetState("off");
    EXPECT_FALSE(isLit("Lamp/Light"));
    root.Find("Inner")->Get<StateViewContainer>()->SetState("on");
    EXPECT_FALSE(isLit("Lamp/Light"));
    EXPECT_TRUE(isLit("Inner/Lamp/Light"));
}

TEST_F(StateViewsTest, MistypedStateIsLoggedWithItsPath) {
    // Must exist before Add, because the mistake is reported while the scene is being built.
    const LogLines log;
    Add(R"({ "name": "Door", "components": { "StateViewContainer": { "States": ["open", "shut"] } }, "children": [
        { "name": "Lock", "components": { "StateViewActivity": { "Data": { "shut": true, "opne": false } } } } ] })");
    EXPECT_THAT(log.errors,
                ElementsAre("There is no state \"opne\" among open, shut. Path 'Canvas/Door/Lock.StateViewActivity'"));
}

TEST_F(StateViewsTest, StateButtonChangesWhatAnotherButtonDoes) {
    SceneObject& root = Add(R"({ "components": { "StateButton": { "Changed": ["#Changed.OnClick"] } }, "children": [
        { "name": "Buy", "size": [300, 300], "components": { "Image": {}, "Button": { "OnClick": ["#Bought.OnClick"] },
            "StateViewButton": { "OnClick": { "On": ["#Asked.OnClick"] } } } },
        { "name": "Bought", "components": { "StateButton": {} } },
        { "name": "Asked", "components": { "StateButton": {} } },
        { "name": "Changed", "components": { "StateButton": {} } } ] })");
    // The StateButtons of Bought, Asked and Changed serve as detectors: a call of OnClick turns
    // one on, and reading it turns it off again for the next round. Two calls between reads would
    // cancel out and go unnoticed.
    const auto turns = [&](const char* name) {
        const bool isOn = root.Find(name)->Get<StateButton>()->State();
        root.Find(name)->Get<StateButton>()->SetState(false, true);
        return isOn;
    };
    int heardByCode = 0;
    const Handle listening = root.Find("Buy")->Get<Button>()->OnClick.Listen([&] { ++heardByCode; });
    StateButton& state = *root.Get<StateButton>();
    // isOn is the state of the root before the tap. Off, the tap must reach Bought; on, the "On"
    // list replaces the button's own and reaches Asked instead.
    for (const bool isOn : {false, true, false}) {
        Step();
        Tap(540, 960);
        EXPECT_EQ(turns("Bought"), !isOn);
        EXPECT_EQ(turns("Asked"), isOn);
        state.OnClick();
        EXPECT_EQ(state.State(), !isOn);
        EXPECT_TRUE(turns("Changed"));
    }
    // Three taps, but the one made in the On state bypasses listeners added in code as well, which
    // leaves two.
    EXPECT_EQ(heardByCode, 2);
    // The loop ends with the state on, so this is a real change; the false second argument keeps
    // it from calling the Changed list.
    state.SetState(false, false);
    EXPECT_FALSE(turns("Changed"));
}

TEST_F(StateViewsTest, CharacterPlaysTheAnimationOfItsStateOrTheOriginal) {
    const LogLines log;
    // The scene starts in "glad", so "happy" plays from the beginning, and the view must still
    // know the character's own "idle" for "calm".
    SceneObject& root = Add(R"({
        "components": { "StateViewContainer": { "States": ["calm", "glad"], "State": "glad" },
                        "StateViewSkeletonAnimation": { "Target": "#Guest", "Data": { "glad": "happy" } } },
        "children": [ { "name": "Guest", "components": {
            "Character": { "Rig": "art/guests/rosa/rig", "Animation": "idle" } } } ] })");
    const Character& guest = *root.Find("Guest")->Get<Character>();
    EXPECT_EQ(guest.Playing(), "happy");
    for (const auto& [state, animation] : {std::pair("calm", "idle"), {"glad", "happy"}, {"calm", "idle"}}) {
        root.Get<StateViewContainer>()->SetState(state);
        EXPECT_EQ(guest.Playing(), animation);
    }
    EXPECT_THAT(log.others, testing::IsEmpty());
}

TEST_F(StateViewsTest, RandomContainerSelectsAStateWheneverActivated) {
    // "none" is not among the States and must not turn up in the result, so the first choice has
    // to be made before the first read.
    SceneObject& root = Add(R"({ "components": { "StateViewContainer": {
        "States": ["a", "b", "c"], "State": "none", "Randomize": true } } })");
    std::set<std::string> seen;
    // With equally likely states, the chance that 50 draws miss one of the three is about 3 *
    // (2/3)^50, or 5 in a billion.
    for (int i = 0; i < 50; ++i) {
        seen.insert(root.Get<StateViewContainer>()->State());
        root.SetActive(false);
        root.SetActive(true);
    }
    EXPECT_THAT(seen, ElementsAre("a", "b", "c"));
}

}  // namespace
}  // namespace Core
