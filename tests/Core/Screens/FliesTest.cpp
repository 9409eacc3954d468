#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Screens/Flies/UIFlyManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

class FliesTest : public testing::Test {
protected:
    FliesTest() {
        const Template scene(ParseJson(R"({
            "name": "Scene", "components": { "SceneContext": {} },
            "children": [ { "template": "interface/cameras" }, { "template": "interface/canvases" } ] })"));
        scene.Instantiate();
        RunFor(0.1);
        fly.SwarmConfig = swarm;
        still->Time = 100;
    }
    Vector2 PlaceOfFirst() { return flies.Sky()->Children().front()->GetTransform().Position(); }

    static Container& Install() {
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        return container;
    }
    Container& container = Install();
    FlySystem& flies = container.Resolve<FlySystem>();
    const std::shared_ptr<SwarmConfig> swarm = std::make_shared<SwarmConfig>();
    const std::shared_ptr<LerpAnimation> still = std::make_shared<LerpAnimation>();
    AnimationData fly{.Projectile = "flies/item", .Source = Vector2{100, 0}, .Target = Vector2{200, 0}};
};

TEST_F(FliesTest, EveryStepBeginsWhereTheLastOneEnded) {
    const float cell = CellLength(flies.Sky());
    const auto way = std::make_shared<LerpAnimation>();
    way->Time = 0.1f;
    using Goal = SwarmStep::Goal;
    const std::pair<SwarmStep, Vector2> steps[] = {
        {{.To = Goal::Around, .X = {1, 1}, .Y = {2, 2}}, {cell, 2 * cell}},
        {{.To = Goal::Center, .Length = {0.5f, 0.5f}}, {-cell / 2, 0}},
        {{.To = Goal::Aside, .Length = {1, 1}, .Angle = {180, 180}}, {-cell, 0}},
        {{.To = Goal::Aside, .Length = {1, 1}, .Angle = {90, 90}}, {0, cell}},
        {{.To = Goal::Target}, {100, 0}},
    };
    for (const auto& [step, moved] : steps) {
        SCOPED_TRACE(EnumToText(step.To));
        swarm->Animations = {step, SwarmStep{.Animation = still}};
        swarm->Animations.front().Animation = way;
        const Task<> flight = flies.Play(fly);
        RunFor(0.15);
        EXPECT_LT((PlaceOfFirst() - Vector2{100, 0} - moved).Length(), 0.1f);
        flies.Clear();
        EXPECT_TRUE(flight.HasSucceeded());
    }
}

TEST_F(FliesTest, TheySetOffOneAfterAnother) {
    const auto way = std::make_shared<LerpAnimation>();
    way->Time = 0.5f;
    swarm->Animations = {{.Animation = way, .Delay = 0.1f}};
    std::vector<Task<>> flights;
    for (fly.Index = 0; fly.Index < 3; ++fly.Index) flights.push_back(flies.Play(fly));
    RunFor(0.65);
    EXPECT_TRUE(flights[1].HasEnded());
    EXPECT_FALSE(flights[2].HasEnded());
    RunFor(0.1);
    EXPECT_TRUE(flights[2].HasEnded());
}

TEST_F(FliesTest, TheLimitsTellHowManyFly) {
    const FlyItem& item = container.Resolve<SwarmsConfig>().GetItem(ItemReference("anything"));
    for (const auto& [amount, flies] :
         std::map<int64_t, int>{{1, 1}, {2, 2}, {4, 2}, {5, 5}, {19, 5}, {20, 8}, {9999, 8}})
        EXPECT_EQ(item.GetLimit(amount), flies) << amount;
}

}  // namespace
