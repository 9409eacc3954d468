#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Profile/GeneralRequirements.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

using namespace Core;

namespace {

class RequirementsTest : public testing::Test {
protected:
    static Container& Open() {
        const LogLines log;  // a profile without a name
        Container& container = *Current<RootContainer>().container;
        InstallProject(container);
        container.Build();
        container.Resolve<ProfileManager>().Initialize(std::make_shared<UserProfile>());
        return container;
    }
    static Requirements Read(const std::string& text) {
        Requirements requirements;
        PolymorphicList<IRequirement>::Read(Json::Parse(text), requirements, {});
        return requirements;
    }
    bool Holds(const std::string& text) { return checker.Check(Read("[" + text + "]")); }

    Container& container = Open();
    RequirementChecker& checker = container.Resolve<RequirementChecker>();
    int64_t installed = container.Resolve<ProfileManager>().Timestamp();
};

TEST_F(RequirementsTest, AListHoldsWhenEveryConditionDoes) {
    const ItemReference coin = container.Resolve<ItemConfig>().Items.front();
    container.Resolve<ItemManager>().Apply({{ConsumablePack(coin, 60)}, "test"});
    static_cast<ManualClock&>(Current<Clock>()).now = (installed + 3 * 86400) * 1000;
    const auto offer = Read(R"([{"__type":"RequirementDaysFromInstall","Operator":">=","Value":2},
        {"__type":"RequirementOR","OR":[{"__type":"RequirementDISABLED"},
            {"__type":"RequirementItemCheck","Operator":"==","Value":true,"Packs":[{"__type":"ConsumablePack","Reference":")" +
                            coin.Guid() + R"(","Amount":50}]}]}])");
    EXPECT_TRUE(checker.Check(offer));
    container.Resolve<ItemManager>().Apply({{ConsumablePack(coin, -11)}, "test"});
    EXPECT_EQ(checker.Test(offer), offer[1].get());
    EXPECT_TRUE(checker.Check(Requirements{nullptr}));
}

TEST_F(RequirementsTest, WhatCannotBeAnsweredNeverHoldsNorDoesItsOpposite) {
    static_cast<ManualClock&>(Current<Clock>()).now = 1'700'000'000'000;  // a Tuesday
    const LogLines log;
    const std::pair<const char*, bool> cases[] = {
        {R"({"__type":"RequirementDayOfWeek","Value":2})", true},
        {R"({"__type":"RequirementDayOfWeek","Operator":"!=","Value":0})", true},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDayOfWeek","Value":2}})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDISABLED"}})", true},
        {R"({"__type":"RequirementDayOfWeek","Operator":"=","Value":2})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDayOfWeek","Operator":"=","Value":2}})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementAND","AND":[{"__type":"RequirementDayOfWeek","Operator":"=","Value":2}]}})",
         false},
        {R"({"__type":"RequirementOfANewerVersion","Value":2})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementOfANewerVersion"}})", false},
    };
    for (const auto& [text, holds] : cases) EXPECT_EQ(Holds(text), holds) << text;
    EXPECT_EQ(log.errors.size(), 7u);  // the unknown ones when they are read, too
}

TEST(SegmentTest, NamesTellTheIntervalOfAThreshold) {
    const auto below = [](const char* how, int value) {
        Requirements list;
        PolymorphicList<IRequirement>::Read(
            Json::Parse(fmt::format(
                R"([{{"__type":"RequirementDISABLED"}},{{"__type":"RequirementDaysFromInstall","Operator":"{}","Value":{}}}])",
                how, value)),
            list, {});
        return list;
    };
    const Requirements none;
    const auto name = [](const Requirements* previous, const Requirements* current, const Requirements* next) {
        return SegmentCalculator::Calculate(previous, current, next);
    };
    const Requirements lt1 = below("<", 1), lt5 = below("<", 5), le1 = below("<=", 1), le5 = below("<=", 5),
                       ge10 = below(">=", 10), ge5 = below(">=", 5), gt10 = below(">", 10), gt5 = below(">", 5),
                       eq3 = below("==", 3), ne3 = below("!=", 3);
    EXPECT_EQ(name(nullptr, &lt1, &lt5), "DaysFromInstall_[Infinity;1)");
    EXPECT_EQ(name(&lt1, &lt5, &none), "DaysFromInstall_[1;5)");
    EXPECT_EQ(name(&le1, &le5, &none), "DaysFromInstall_(1;5]");
    EXPECT_EQ(name(&lt5, nullptr, nullptr), "DaysFromInstall_[5;Infinity)");
    EXPECT_EQ(name(nullptr, &ge10, &ge5), "DaysFromInstall_[10;Infinity]");
    EXPECT_EQ(name(&ge10, &ge5, &none), "DaysFromInstall_[5;10)");
    EXPECT_EQ(name(&gt10, &gt5, &none), "DaysFromInstall_(5;10]");
    EXPECT_EQ(name(&ge5, nullptr, nullptr), "DaysFromInstall_(Infinity;5)");
    EXPECT_EQ(name(&lt1, &eq3, nullptr), "DaysFromInstall_[3;3]");
    EXPECT_EQ(name(&lt1, &ne3, nullptr), "DaysFromInstall_]3;3[");
    EXPECT_EQ(name(nullptr, nullptr, &lt5), "_[Infinity;Infinity)");
    EXPECT_EQ(name(nullptr, &lt5, nullptr), "None");
}

}  // namespace
