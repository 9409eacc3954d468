/*
 * Checks conditions that are read from JSON, the reports of mistakes in settings, and the names of
 * segments between thresholds. The fixture sets up the project's services with a fresh profile;
 * tests read a list of conditions and let RequirementChecker evaluate it against the profile, the
 * items and the clock. A condition that cannot be evaluated does not hold, and negating it must
 * not make it hold. The settings test writes faulty assets to a file and compares the reported
 * position, then reads the same text as data from a server, which must be accepted.
 */
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Profile/GeneralRequirements.h"
#include "Core/Player/Rewards/Reward.h"
#include "Core/Sound/AudioAsset.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

using namespace Core;
using testing::AllOf, testing::HasSubstr;

namespace {

class RequirementsTest : public testing::Test {
protected:
    // The order matters: the bindings are installed, the container is built from them, and only
    // then can the profile manager be resolved and given its profile.
    static Container& CreateServices() {
        const LogLines log;  // the profile has no user ID, which is logged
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
    // Wraps a single condition in a list, as the checker works on lists.
    bool Holds(const std::string& text) { return checker.Check(Read("[" + text + "]")); }

    // Declared first because the two members below are initialised from it.
    Container& container = CreateServices();
    RequirementChecker& checker = container.Resolve<RequirementChecker>();
    // In seconds, whereas the clock is set in milliseconds; hence the factor of 1000 in the test
    // below.
    int64_t installed = container.Resolve<ProfileManager>().Timestamp();
};

TEST_F(RequirementsTest, ListHoldsIfAllItsConditionsHold) {
    const ItemReference coin = container.Resolve<ItemConfig>().Items.front();
    container.Resolve<ItemManager>().Apply({{ConsumablePack(coin, 60)}, "test"});
    static_cast<ManualClock&>(Current<Clock>()).now = (installed + 3 * 86400) * 1000;
    // The first condition holds since three days have passed and two are needed.
    // RequirementDISABLED never holds, so the OR depends on its item check: 60 coins cover the
    // pack of 50.
    const auto offer = Read(R"([{"__type":"RequirementDaysFromInstall","Operator":">=","Value":2},
        {"__type":"RequirementOR","OR":[{"__type":"RequirementDISABLED"},
            {"__type":"RequirementItemCheck","Operator":"==","Value":true,"Packs":[{"__type":"ConsumablePack","Reference":")" +
                            coin.Guid() + R"(","Amount":50}]}]}])");
    EXPECT_TRUE(checker.Check(offer));
    container.Resolve<ItemManager>().Apply({{ConsumablePack(coin, -11)}, "test"});
    // Now 49 coins are left, one too few. Test returns the condition that failed, here the OR at
    // index 1, and not the item check nested in it.
    EXPECT_EQ(checker.Test(offer), offer[1].get());
    // A null entry does not keep a list from holding.
    EXPECT_TRUE(checker.Check(Requirements{nullptr}));
}

TEST_F(RequirementsTest, InvalidConditionsNeverHoldEvenIfNegated) {
    static_cast<ManualClock&>(Current<Clock>()).now = 1'700'000'000'000;  // a Tuesday
    const LogLines log;
    // The rows separate false from invalid. NOT turns the plain false of RequirementDISABLED into
    // true, but a condition with the operator "=", an unknown type or a missing list stays false
    // under NOT, also when it is nested in an AND. An empty list is valid and holds, while an
    // absent one or null does not.
    const std::pair<const char*, bool> cases[] = {
        {R"({"__type":"RequirementDayOfWeek","Value":2})", true},
        {R"({"__type":"RequirementDayOfWeek","Operator":"!=","Value":0})", false},
        {R"({"__type":"RequirementDayOfWeek","Operator":"!=","Value":2})", true},
        {R"({"__type":"RequirementItemCheck","Operator":"==","Value":true,"Packs":[]})", true},
        {R"({"__type":"RequirementItemCheck","Operator":">=","Value":true,"Packs":[]})", false},  // bool, unordered
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDayOfWeek","Value":2}})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDISABLED"}})", true},
        {R"({"__type":"RequirementDayOfWeek","Operator":"=","Value":2})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementDayOfWeek","Operator":"=","Value":2}})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementAND","AND":[{"__type":"RequirementDayOfWeek","Operator":"=","Value":2}]}})",
         false},
        {R"({"__type":"RequirementOfANewerVersion","Value":2})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementOfANewerVersion"}})", false},
        {R"({"__type":"RequirementAND","AND":[]})", true},
        {R"({"__type":"RequirementAND"})", false},
        {R"({"__type":"RequirementNOT","NOT":{"__type":"RequirementOR","OR":null}})", false},
    };
    for (const auto& [text, holds] : cases) EXPECT_EQ(Holds(text), holds) << text;
    // A new row with an invalid condition changes this count, and the row with the null OR has to
    // remain the last one that logs, because its message is expected at the end.
    EXPECT_EQ(log.errors.size(), 9u);  // unknown types are also logged when they are read
    EXPECT_EQ(log.errors.back(), "[RequirementChecker] OR check failed: its list of conditions is missing");
}

TEST_F(RequirementsTest, MistypedOperatorStaysInvalidWhenSavedAndLoaded) {
    const LogLines log;
    const Requirements mistyped = Read(R"([{"__type":"RequirementDayOfWeek","Operator":"=>","Value":2}])");
    // Writing must not replace the unknown operator by a valid one, or the condition could hold
    // after a round trip.
    const std::string written = PolymorphicList<IRequirement>::Write(mistyped, {}).dump();
    EXPECT_FALSE(checker.Check(Read(written))) << written;
}

/// A service of a scene that evaluates a condition until it is disposed.
class SceneService final : public Object, public IDisposable {
    DESCRIBED(SceneService)
public:
    // Removes the answers registered under this owner. Without it the checker would keep a
    // callback of a service that is gone.
    void Dispose() override { _checker->Uninstall(*this); }

private:
    void AnswerConditions() {
        // Passing this as the owner is what lets Dispose find the answer again. The method uses
        // _checker, so it may only run after that field has been injected.
        _checker->Answer<RequirementDaysFromInstall>([](auto&) { return 100; }, this);
    }
    RequirementChecker* _checker = nullptr;
};
DESCRIBE(SceneService) {
    is.A<IDisposable>();
    is.Injected<&SceneService::_checker>();
    is.InjectedBy<&SceneService::AnswerConditions>();
}

TEST_F(RequirementsTest, DisposedServiceNoLongerEvaluatesItsConditions) {
    const char* late = R"({"__type":"RequirementDaysFromInstall","Value":100})";
    // A child of the project's container, so the service gets the same checker that the test asks.
    const auto scene = Container::Create(container.shared_from_this());
    // Nothing resolves the service, so it has to be created by Build in order to register its
    // answer.
    scene->Bind<SceneService>().Eagerly();
    scene->Build();
    EXPECT_TRUE(Holds(late));
    scene->Dispose();
    // Starts here to catch only what is logged after the disposal.
    const LogLines log;
    EXPECT_FALSE(Holds(late));
    // Once the scene's answer is removed no other one takes over, so the condition is reported and
    // does not hold.
    EXPECT_THAT(log.errors, ElementsAre("[RequirementChecker] DaysFromInstall check failed: Checker not found!"));
}

/// An asset like those of the game's settings, with a price, a reward, conditions and names.
class Stall final : public DataAsset {
    DESCRIBED(Stall)
public:
    Pack Price;
    // The type is qualified because the member has the same name.
    Core::Reward Reward;
    Requirements Conditions;
    AudioReference Sound;
    std::string Picture;
    TriggerData When;
};
DESCRIBE(Stall) {
    is.A<DataAsset>();
    is.Stored<&Stall::Price>("Price");
    is.Stored<&Stall::Reward>("Reward");
    // The list holds conditions of different classes, so it needs the converter that picks the
    // class by "__type".
    is.Stored<&Stall::Conditions, PolymorphicList<IRequirement>>("Conditions");
    is.Stored<&Stall::Sound>("Sound");
    // The field is a plain string; KnownAsset adds the check that makes a misspelt path an error.
    is.Stored<&Stall::Picture, KnownAsset>("Picture");
    is.Stored<&Stall::When>("When");
}

TEST(SettingsTest, TyposAreReportedWithTheirPosition) {
    // Each row has a line of JSON, a part of the expected message, and the path of the faulty
    // value. The mark stands before the value and not before its name, even where the name is what
    // was mistyped.
    const std::tuple<std::string, const char*, const char*> cases[] = {
        // ^ marks the expected position
        {R"("Price": {"__type": "ConsumablePack", "Reference": "items/coin", "Amuont": ^20})",
         "ConsumablePack has no member of this name", "Price.Amuont"},
        {R"("Price": {"__type": "UnlimitedPack", "Reference": "items/life", "Amount": ^20})",
         "UnlimitedPack has no member of this name", "Price.Amount"},
        {R"("Price": ^{"__type": "ConsumablePack", "Reference": "items/coin"})",
         "ConsumablePack needs \"Reference\" and \"Amount\"", "Price"},
        {R"("Price": ^{"__type": "ConsumablePack", "Amount": 20})", "needs \"Reference\"", "Price"},
        {R"("Price": {"__type": "ConsumablePack", "Reference": ^"items/coins", "Amount": 20})",
         "There is no Item \"items/coins\"", "Price.Reference"},
        {R"("Reward": {"Items": [{"Pack": {"__type": "ConsumablePack", "Reference": "items/coin", "Amount": 1}, "Hiden": ^true}]})",
         "RewardItem has no member of this name", "Reward.Items[0].Hiden"},
        {R"("Reward": {"Items": [{"Pack": {"__type": "PermanentPack", "Reference": ^"items/advert"}}]})",
         "There is no Item \"items/advert\"", "Reward.Items[0].Pack.Reference"},
        {R"("Conditions": [{"__type": "RequirementDaysFromInstall", "Operator": ^"=>", "Value": 2}])",
         "Expected ==, !=, <, <=, >, >= or MOD, found \"=>\"", "Conditions[0].Operator"},
        {R"("Conditions": [{"__type": "RequirementOR", "OR": [^{"__type": "RequirementDaysOfWeek", "Value": 2}]}])",
         "Expected an object with a known \"__type\"", "Conditions[0].OR[0]"},
        {R"("Conditions": [{"__type": "RequirementNOT", "NOT": ^{"__type": "RequirementDISABELD"}}])",
         "Expected a condition with a known \"__type\"", "Conditions[0].NOT"},
        {R"("Conditions": [{"__type": "RequirementGameStateCheck", "GameState": ^"Innitstate"}])",
         "Unknown name \"Innitstate\"", "Conditions[0].GameState"},
        {R"("Reward": {"State": ^"Innitstate"})", "Unknown name \"Innitstate\"", "Reward.State"},
        {R"("When": {"Trigger": ^"ItemChangedTriger"})", "Unknown name \"ItemChangedTriger\"", "When.Trigger"},
        {R"("Sound": ^"audio/windoe-open")", "There is no AudioAsset \"audio/windoe-open\"", "Sound"},
        {R"("Sound": ^"items/coin")", "There is no AudioAsset", "Sound"},
        {R"("Picture": ^"art/icons/coin-1")", "Unknown name \"art/icons/coin-1\"", "Picture"},
    };
    const LogLines log;
    // Copies the row, because the mark is cut out of the line.
    for (auto [line, message, path] : cases) {
        const size_t marker = line.find('^');
        line.erase(marker, 1);
        const std::string text = "{ \"$type\": \"Stall\",\n" + line + " }";
        const auto folder = Current<DataFolder>().Path();
        // Every case writes to the same file name, so the folder is added to the assets again
        // after each change.
        WriteFileSafely(folder / "stall.json", text);
        Current<Assets>().Add(folder);
        try {
            Current<Assets>().Load<Stall>("stall");
            // Reached only if loading did not throw.
            ADD_FAILURE() << "This mistake in the settings was not reported: " << line;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), AllOf(HasSubstr("stall.json: "), HasSubstr(message)));
            EXPECT_THAT(error.what(), HasSubstr(fmt::format("Path '{}', line 2, position {}.", path, marker + 1)));
        }
        // Settings of the game are read strictly, data from a server leniently, so a name that
        // this build does not know is no error there.
        EXPECT_NO_THROW(ReadObject(Stall::Class(), ParseJson(text), {}))
            << "The same settings from a server should be accepted: " << line;
    }
}

TEST(SegmentTest, NamesContainTheIntervalBetweenThresholds) {
    // Builds a list whose first condition is RequirementDISABLED. It does not appear in the
    // expected names, so the calculator has to find the threshold behind it.
    const auto threshold = [](const char* comparison, int value) {
        Requirements list;
        // Braces are doubled because fmt would take single ones as placeholders.
        PolymorphicList<IRequirement>::Read(
            Json::Parse(fmt::format(
                R"([{{"__type":"RequirementDISABLED"}},{{"__type":"RequirementDaysFromInstall","Operator":"{}","Value":{}}}])",
                comparison, value)),
            list, {});
        return list;
    };
    // An empty list stands for a segment without conditions, unlike nullptr, which means that
    // there is no neighbour.
    const Requirements none;
    const auto name = [](const Requirements* previous, const Requirements* current, const Requirements* next) {
        return SegmentCalculator::Calculate(previous, current, next);
    };
    const Requirements lt1 = threshold("<", 1), lt5 = threshold("<", 5), le1 = threshold("<=", 1),
                       le5 = threshold("<=", 5), ge10 = threshold(">=", 10), ge5 = threshold(">=", 5),
                       gt10 = threshold(">", 10), gt5 = threshold(">", 5), eq3 = threshold("==", 3),
                       ne3 = threshold("!=", 3);
    // The bounds come from the segment and its neighbour. After "< 1", the segment "< 5" starts at
    // 1 itself, hence [1;5); after "<= 1" the 1 is already taken, hence (1;5].
    EXPECT_EQ(name(nullptr, &lt1, &lt5), "DaysFromInstall_[Infinity;1)");
    EXPECT_EQ(name(&lt1, &lt5, &none), "DaysFromInstall_[1;5)");
    EXPECT_EQ(name(&le1, &le5, &none), "DaysFromInstall_(1;5]");
    // A segment without its own threshold gets what the previous one leaves over: after "< 5" that
    // is everything from 5 up.
    EXPECT_EQ(name(&lt5, nullptr, nullptr), "DaysFromInstall_[5;Infinity)");
    // Thresholds with ">=" or ">" run downwards, so here the previous segment gives the upper
    // bound: ">= 5" after ">= 10" covers 5 up to, but not including, 10.
    EXPECT_EQ(name(nullptr, &ge10, &ge5), "DaysFromInstall_[10;Infinity]");
    EXPECT_EQ(name(&ge10, &ge5, &none), "DaysFromInstall_[5;10)");
    EXPECT_EQ(name(&gt10, &gt5, &none), "DaysFromInstall_(5;10]");
    EXPECT_EQ(name(&ge5, nullptr, nullptr), "DaysFromInstall_(Infinity;5)");
    // An equality names a single point whatever comes before it, and "!=" turns the brackets
    // outwards.
    EXPECT_EQ(name(&lt1, &eq3, nullptr), "DaysFromInstall_[3;3]");
    EXPECT_EQ(name(&lt1, &ne3, nullptr), "DaysFromInstall_]3;3[");
    EXPECT_EQ(name(nullptr, nullptr, &lt5), "_[Infinity;Infinity)");
    // With no neighbour on either side there is no interval to name.
    EXPECT_EQ(name(nullptr, &lt5, nullptr), "None");
}

}  // namespace
