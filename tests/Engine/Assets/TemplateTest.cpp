/*
 * Checks how JSON templates become scene objects: stored values, links, injection, placement,
 * signals, container bindings and nested templates. The small components declared here describe
 * their members, which the JSON then refers to by name. Make instantiates a text directly, while
 * NestedTemplateTest first writes template files to a temporary folder and installs an Assets
 * object for it. Mistakes are checked through their messages, which carry the path of the faulty
 * entry.
 */
#include "Engine/Assets/Template.h"

#include <unistd.h>

#include <fstream>

#include "Engine/Assets/Assets.h"
#include "Engine/Container/ComponentBinding.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

class Sign final : public Component {
    DESCRIBED(Sign)
public:
    std::string text;
    int size = 10;
    Link<Sign> next;
    std::vector<Link<SceneObject>> lamps;
    // Stays null when the container has no int, which is allowed because the injection is declared
    // Optional.
    int* clock = nullptr;
    std::string seenWhenCreated;
    void OnCreated() override {
        // Records what was ready at this moment: a link not yet resolved or a clock not yet
        // injected would leave its part out of the text.
        seenWhenCreated = text + (next ? " before " + next->text : "") + (clock ? " with clock" : "");
    }
};
DESCRIBE(Sign) {
    is.A<Component>();
    is.Stored<&Sign::text>("Text");
    is.Stored<&Sign::size>("Size");
    is.Stored<&Sign::next>("Next");
    is.Stored<&Sign::lamps>("Lamps");
    is.Injected<&Sign::clock>(Optional);
}

// Without a parent the object becomes a root of the scene. The Template is a temporary, so the
// returned object has to outlive it.
SceneObject& Make(const char* json, Container* container = nullptr) {
    return Template(JsonTree::parse(json)).Instantiate(nullptr, container);
}

TEST(TemplateTest, ResolvesLinksAndInjectsBeforeOnCreated) {
    const auto container = Container::Create();
    int clock = 0;
    container->BindExternal(clock);
    SceneObject& kitchen = Make(R"({
        "name": "Kitchen", "components": { "Sign": { "Text": "open", "Next": "#Door/Sign", "Lamps": ["#Door", "#"] } },
        "children": [ { "name": "Door", "children": [ { "name": "Sign", "components": { "Sign": { "Text": "pull" } } } ] } ]
    })",
                                container.get());
    const Sign& sign = *kitchen.Get<Sign>();
    // The text of Door/Sign is already there although that object is a descendant listed later, so
    // stored values and links of the whole tree come before the first OnCreated.
    EXPECT_EQ(sign.seenWhenCreated, "open before pull with clock");
    EXPECT_EQ(sign.lamps[1], &kitchen);
}

// Requires a float that the test's container does not bind. Since the injection is not Optional,
// instantiation fails before OnCreated.
class Lantern final : public Component {
    DESCRIBED(Lantern)
public:
    float* oil = nullptr;
};
DESCRIBE(Lantern) {
    is.A<Component>();
    is.Injected<&Lantern::oil>();
}

// Fails one stage later than Lantern, when the object has already been filled and injected.
class Candle final : public Component {
    DESCRIBED(Candle)
    void OnCreated() override { throw std::logic_error("Simulated failure in OnCreated"); }
};
DESCRIBE(Candle) { is.A<Component>(); }

TEST(TemplateTest, FailedInstantiationLeavesNothingBehind) {
    const auto container = Container::Create();
    // Compared with the count afterwards, so a half-built root left by either failure would show.
    const size_t before = Current<Scene>().Roots().size();
    for (const char* json : {R"({ "components": { "Lantern": {} } })", R"({ "components": { "Candle": {} } })"})
        EXPECT_THROW(Make(json, container.get()), std::logic_error);
    EXPECT_EQ(Current<Scene>().Roots().size(), before);
}

TEST(TemplateTest, PlacesRectanglesInPixelsFromTheTopLeft) {
    SceneObject& window = Make(R"({
        "name": "Window", "size": [1000, 800], "children": [
            { "name": "Centred", "at": [500, 100], "size": [200, 40], "pivot": [0, 0] },
            { "name": "Corner", "from": [10, 20], "size": [100, 50] },
            { "name": "Foot", "anchor": [0.5, 0], "at": [0, -30], "size": [10, 10] },
            { "name": "Full", "stretch": [1, 2, 3, 4] } ]
    })");
    // Corner 0 is the lower left one, in world units with y pointing up and the origin at the
    // window's centre. The window's top left corner is therefore at (-500, 400).
    const auto lowerLeft = [&](const char* name) { return window.Find(name)->GetTransform().WorldCorners()[0]; };
    // "at" places the centre whatever the pivot is: (500 - 500, 400 - 100) is (0, 300), less half
    // the size (100, 20).
    EXPECT_EQ(lowerLeft("Centred"), (Vector2{-100, 280}));
    // "from" places the top left corner: x is -500 + 10, and y is 400 - 20 - 50 = 330.
    EXPECT_EQ(lowerLeft("Corner"), (Vector2{-490, 330}));
    // The anchor is the middle of the bottom edge, at y -400. "at" counts downwards, so -30 raises
    // the centre to -370, and half the height leads to -375.
    EXPECT_EQ(lowerLeft("Foot"), (Vector2{-5, -375}));
    // The first two stretch values are the left and bottom margins: -500 + 1 and -400 + 2.
    EXPECT_EQ(lowerLeft("Full"), (Vector2{-499, -398}));
}

/// Raises a signal, and records what its methods receive.
class Bell final : public Component {
    DESCRIBED(Bell)
public:
    Signal<int> onRung;
    std::vector<std::string> heard;
    void Ring() { onRung(1); }
    void Hear(const std::string& sound) { heard.push_back(sound); }
    // Takes three kinds of argument, so a JSON list must be converted item by item, including a
    // link. It also shows that a method returning a task can be called from a signal.
    Task<> HearAll(const std::string& sound, int times, Link<Bell> from) {
        for (int time = 0; time < times; ++time) Hear(sound + " from " + from->Owner().Name);
        return Done();
    }
};
DESCRIBE(Bell) {
    is.A<Component>();
    // Storing a signal lets the template fill it with a list of calls, each naming an object and
    // one of its Callable methods.
    is.Stored<&Bell::onRung>("OnRung");
    is.Callable<&Bell::Ring>("Ring");
    is.Callable<&Bell::Hear>("Hear");
    is.Callable<&Bell::HearAll>("HearAll");
}

TEST(TemplateTest, SignalsCallTheMethodsListedInTheTemplate) {
    SceneObject& house = Make(R"({ "name": "House", "components": { "Sign": {}, "Bell": { "OnRung": [
            "#Gone.Ring", "#Hall.Ring", { "#Hall.SetActive": false }, { "#Hall.Hear": "ding" } ] } },
        "children": [ { "name": "Gone", "components": { "Bell": { "OnRung": [ { "#Hall.Hear": "nothing" } ] } } },
                      { "name": "Hall", "components": { "Bell": { "OnRung": [ { "#Hall.HearAll": ["dong", 2, "#"] } ] } } } ] })");
    // House still lists "#Gone.Ring". The call must be skipped, or Hall would hear "nothing".
    house.Find("Gone")->Destroy();
    int heardByCode = 0;
    const Handle listening = house.Get<Bell>()->onRung.Listen([&](int times) { heardByCode += times; });
    house.Get<Bell>()->Ring();
    const SceneObject& hall = *house.Find("Hall");
    // Hall.Ring leads to HearAll, which runs twice. Its "#" means the root of the template even
    // though it is written on Hall, hence "from House". "ding" arrives last, although the call
    // before it has deactivated Hall.
    EXPECT_THAT(hall.Get<Bell>()->heard, ElementsAre("dong from House", "dong from House", "ding"));
    EXPECT_FALSE(hall.IsActive());
    EXPECT_EQ(heardByCode, 1);
}

TEST(TemplateTest, BindsComponentsInTheContainerOfTheScene) {
    SceneObject& kitchen = Make(R"({
        "name": "Kitchen", "children": [ { "name": "Door", "components": { "Sign": { "Text": "pull" } } } ],
        "components": { "SceneContext": {}, "Sign": { "Text": "open" },
                        "ComponentBinding": { "Components": ["#Door.Sign", "#.Sign"], "BindType": "AllInterfaces" },
                        "ComponentBinding#2": { "Components": ["#Door.Sign"], "Identifier": " " },
                        "ComponentBinding#3": { "Components": ["#.Sign"], "Identifier": "front" } }
    })");
    Container& container = *ContainerContext::Get();
    // Both Signs are bound, but the identifier "front" keeps Kitchen's apart from the one found
    // without an identifier.
    EXPECT_EQ(container.Resolve<Sign>().text, "pull");
    EXPECT_EQ(container.Resolve<Sign>("front").text, "open");
    // AllInterfaces must not offer the Signs under their base class Component.
    EXPECT_FALSE(container.TryResolve<Component>());
    for (ComponentBinding* binding : kitchen.GetAll<ComponentBinding>()) binding->Bind(container);
    EXPECT_EQ(container.Resolve<Sign>().text, "pull")
        << "Binding the components of a reused view again should change nothing";

    const LogLines log;
    kitchen.Find("Door")->Destroy();
    // Destroying Door takes its binding away. Kitchen's Sign is still bound as "front", but a
    // lookup without an identifier does not fall back to it.
    EXPECT_FALSE(container.TryResolve<Sign>());
    // This binding still lists the destroyed Sign. That gives one log line and no exception,
    // unlike the next case, where the object had no Sign from the start.
    kitchen.GetAll<ComponentBinding>()[0]->Bind(*Container::Create());
    EXPECT_EQ(log.others.size(), 1u);
    EXPECT_THROW(Make(R"({"components": { "ComponentBinding": { "Components": ["#.Sign"] } } })"), std::runtime_error);
}

TEST(TemplateTest, ReportsMistakesWithTheirPath) {
    // In a path, slashes join object names, and dots lead on to the component and its member, with
    // list positions in brackets. An object whose own name is invalid has none to show, so its
    // path is just 'name'.
    const struct {
        const char* json;
        const char* message;
    } mistakes[] = {
        {R"({"name": "A", "children": [{"name": "B", "components": {"Sign": {"Txt": "x"}}}]})",
         "Sign has no member of this name. Path 'A/B.Sign.Txt'."},
        {R"({"name": "A", "components": {"Sign": {"Lamps": ["#", "#C"]}}})",
         "There is no SceneObject at \"#C\". Path 'A.Sign.Lamps[1]'."},
        {R"({"name": "A", "components": {"Sing": {}}})", "There is no component Sing. Path 'A'."},
        {R"({"name": "A", "components": {"Bell": {"OnRung": ["#.Ring", "#.Rang"]}}})",
         "There is no method Rang at \"#\". Path 'A.Bell.OnRung[1]'."},
        {R"({"name": "A", "components": {"Bell": {"OnRung": ["#B.Ring"]}}})",
         "There is no method Ring at \"#B\". Path 'A.Bell.OnRung[0]'."},
        {R"({"name": "A", "components": {"Bell": {"OnRung": [{"#.Hear": 3}]}}})",
         "Expected a string, found 3. Path 'A.Bell.OnRung[0].#.Hear'."},
        {R"({"name": "A", "components": {"Bell": {"OnRung": [{"#.Ring": 3}]}}})",
         "Expected no value, found 3. Path 'A.Bell.OnRung[0].#.Ring'."},
        {R"({"name": "A", "components": {"Bell": {"OnRung": [{"#.HearAll": ["x", "y", "#"]}]}}})",
         "Expected a whole number in range, found \"y\". Path 'A.Bell.OnRung[0].#.HearAll[1]'."},
        {R"({"name": "A", "active": 5})", "Expected true or false, found 5. Path 'A.active'."},
        {R"({"name": "A", "children": [{"name": "B", "scale": "x"}]})",
         "Expected a number, found \"x\". Path 'A/B.scale'."},
        {R"({"name": 5})", "Expected a string, found 5. Path 'name'."},
        {R"({"name": "A", "template": "nowhere"})", "There is no template \"nowhere\". Path 'A'."},
    };
    for (const auto& [json, message] : mistakes) {
        // Compares the complete message, so a changed wording or path fails too.
        EXPECT_THAT([&] { Make(json); }, testing::ThrowsMessage<std::runtime_error>(message));
    }
    // Each mistake must also have removed the objects created before it was found.
    EXPECT_TRUE(Current<Scene>().Roots().empty());
}

class NestedTemplateTest : public testing::Test {
protected:
    NestedTemplateTest() {
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "button.json") << R"({
            "name": "Button", "size": [300, 100], "components": { "Sign": { "Text": "button", "Size": 20, "Next": "#Label" } },
            "children": [ { "name": "Label", "components": { "Sign": { "Text": "press" } } }, { "name": "Icon" } ] })";
        // Replaces the Assets of the context once the file exists. Tests that write further files
        // install a new one again, since this one was made before them.
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    }
    ~NestedTemplateTest() override { std::filesystem::remove_all(folder); }
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("templates-" + std::to_string(getpid()));
};

TEST_F(NestedTemplateTest, CanBeExtendedAndOverridden) {
    // Components merge member by member, so Size becomes 30 while Text stays "button". Children
    // merge by name: Label is changed, Icon is kept and Glow is new, which makes three.
    SceneObject& panel = Make(R"({ "name": "Panel", "children": [ { "template": "button", "name": "Ok",
        "components": { "Sign": { "Size": 30 } },
        "children": [ { "name": "Label", "components": { "Sign": { "Text": "fine", "Next": "#" , "Lamps": ["#Ok/Icon"] } } }, { "name": "Glow" } ] } ] })");
    const Sign& button = *panel.Find("Ok")->Get<Sign>();
    EXPECT_EQ(button.text, "button");
    EXPECT_EQ(button.size, 30);
    // "#Label" was written in button.json and still starts at the button, although that is now a
    // child of Panel.
    EXPECT_EQ(button.next->text, "fine");
    // Links written in the outer template start at Panel instead, so this one needs the "Ok/" in
    // front.
    EXPECT_EQ(button.next->lamps[0], panel.Find("Ok/Icon"));
    EXPECT_EQ(panel.Find("Ok")->Children().size(), 3u);
}

TEST_F(NestedTemplateTest, DescendantsCanBeOverriddenByPath) {
    std::ofstream(folder / "row.json")
        << R"({ "name": "Row", "children": [ { "template": "button", "name": "Ok" } ] })";
    Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    // "Ok/Label" reaches through row.json into the button nested there. It changes the existing
    // object, so Row keeps its single child.
    const SceneObject& row = Make(
        R"({ "template": "row", "children": [ { "name": "Ok/Label", "components": { "Sign": { "Text": "pull" } } } ] })");
    EXPECT_EQ(row.Find("Ok/Label")->Get<Sign>()->text, "pull");
    EXPECT_EQ(row.Children().size(), 1u);
    // A plain name without a match adds a child, as Glow does above, but a path without a match is
    // an error.
    EXPECT_THAT([] { Make(R"({ "template": "row", "children": [ { "name": "Ok/Labe" } ] })"); },
                testing::ThrowsMessage<std::runtime_error>("The template has no child at this path. Path 'Ok/Labe'."));
}

TEST_F(NestedTemplateTest, MistakesAreReportedWithTheirFile) {
    std::ofstream(folder / "broken.json") << "{ \"name\": ";
    std::ofstream(folder / "circle.json") << R"({ "children": [ { "template": "circle" } ] })";
    Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
    // Checks only the file name at the start and one telling part, leaving the rest of the wording
    // open.
    const auto throwsWith = [](const char* beginning, const char* part) {
        return testing::ThrowsMessage<std::runtime_error>(
            testing::AllOf(testing::StartsWith(beginning), testing::HasSubstr(part)));
    };
    EXPECT_THAT([] { Make(R"({ "template": "broken" })"); }, throwsWith("broken.json: ", "line 1"));
    EXPECT_THAT([] { Make(R"({ "template": "circle" })"); }, throwsWith("circle.json: ", "include each other"));
}

}  // namespace
