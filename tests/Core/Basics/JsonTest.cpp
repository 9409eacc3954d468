/*
 * Checks how described classes, enumerations, dictionaries and small value types become JSON and
 * are read back. The DESCRIBE blocks register the stored members, and the order of these calls is
 * the order of the written properties. House brings together members with different forms, so
 * several tests need only a short text for it. ErrorOf turns an exception into its message,
 * because wording, path and position are part of what is checked.
 */
#include "Core/Basics/Json/Json.h"

#include <iterator>
#include <set>
#include <sstream>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Json/MappedList.h"
#include "Core/Basics/Json/PolymorphicDictionary.h"
#include "Core/Basics/Json/Texts.h"
#include "Core/Basics/Time/Period.h"
#include "Core/Basics/Version.h"
#include "Support.h"

using namespace Core;

namespace {

class Animal : public Object {
    DESCRIBED(Animal)
public:
    std::string name = "nobody";
    float size = 0.1f;
    // Gives the dictionary key when names are read from a plain list, which holds no keys of its
    // own.
    const std::string& Key() const { return name; }
};
// Carries its own Polymorph mark, so it is written with a "__type" tag.
class Cat final : public Animal {
    DESCRIBED(Cat)
public:
    int lives = 9;
};
// Has no Polymorph mark of its own. The mark of Animal is not inherited, which the expected texts
// below depend on.
class Ghost final : public Animal {
    DESCRIBED(Ghost)
};
DESCRIBE(Animal) {
    is.Marked(Polymorph{});
    is.Stored<&Animal::name>("Name");
    is.Stored<&Animal::size>("Size");
}
DESCRIBE(Cat) {
    // Comes before the class's own members so that Name and Size are written ahead of Lives.
    is.A<Animal>();
    is.Marked(Polymorph{});
    is.Stored<&Cat::lives>("Lives");
}
DESCRIBE(Ghost) {
    // Replaces the name from the source. The part before the dot also appears after the comma in
    // the written tag "Zoo.Ghost, Zoo".
    is.Named("Zoo.Ghost");
    is.A<Animal>();
}

enum class Paint : int32_t { Red = 1, Blue = 2 };

// The second template argument of Stored selects a form for a member; without it, the form follows
// from the member's type. Owner and guest have the same type and differ only in this.
struct House {
    DESCRIBED_STRUCT(House)
    std::vector<std::shared_ptr<Animal>> animals;
    std::shared_ptr<Animal> owner;
    std::shared_ptr<Animal> guest;
    // Starts with an element so that reading can be seen to append instead of replace.
    std::vector<int> rooms{1};
    std::optional<std::string> street;
    OrderedDictionary<int, std::string> floors;
    OrderedDictionary<std::string, std::shared_ptr<Animal>> names;
    // This default shows through whenever an unreadable name leaves the member alone.
    Period rent = Period::D7;
};
DESCRIBE(House) {
    is.Stored<&House::animals, PolymorphicList<Animal>>("Animals");
    is.Stored<&House::owner, PolymorphicValue<Animal>>("Owner");
    is.Stored<&House::guest>("Guest");
    is.Stored<&House::rooms>("Rooms");
    is.Stored<&House::street>("Street");
    is.Stored<&House::floors>("Floors");
    is.Stored<&House::names, MappedList>("Names");
    is.Stored<&House::rent>("Rent");
}

}  // namespace

// A specialisation of a template from Engine must stand in Engine or a namespace around it, so the
// unnamed namespace is closed before it and opened again after it.
template<>
inline constexpr auto Engine::NamesOf<Paint> = Engine::Names<Paint>({{Paint::Red, "Red"}, {Paint::Blue, "Blue"}});

namespace {

// Runs the work and returns the message of its JsonException, or an empty text if nothing was
// thrown. Other exceptions pass through and fail the test.
std::string ErrorOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const JsonException& error) { return error.what(); }
    return "";
}

TEST(JsonTest, WritesTypeTagsFirstAndOmitsNulls) {
    House house;
    // The null is left out of the written list. The ghost appears there without a tag as its class
    // is unmarked, while the same class as guest gets a "$type".
    house.animals = {std::make_shared<Cat>(), nullptr, std::make_shared<Ghost>()};
    house.guest = std::make_shared<Ghost>();
    // The last byte starts a UTF-8 sequence that never ends. Writing replaces it with the
    // replacement character instead of failing.
    house.guest->name = "cut \xC3";
    house.floors[2] = "roof";
    house.floors[-1] = "cellar";
    // The key x is lost on purpose of the form: a MappedList writes the values only.
    house.names["x"] = std::make_shared<Animal>();
    EXPECT_EQ(Json::Serialize(house),
              R"({"Animals":[{"__type":"Cat","Name":"nobody","Size":0.1,"Lives":9},{"Name":"nobody","Size":0.1}],)"
              R"("Guest":{"$type":"Zoo.Ghost, Zoo","Name":"cut �","Size":0.1},)"
              R"("Rooms":[1],"Floors":{"2":"roof","-1":"cellar"},"Names":[{"Name":"nobody","Size":0.1}],"Rent":"D7"})");
}

TEST(JsonTest, ReadingKeepsExistingValuesAndIgnoresUnknownOnes) {
    // Property names match regardless of case, as "animals" shows. In the list, the entries with
    // an unknown tag and without a tag are dropped, so only the cat remains.
    const auto house = Json::Deserialize<House>(R"({
        "animals": [{"__type": "Cat", "Lives": 3}, {"__type": "Dragon"}, {}],
        "Owner": {"__type": "Dragon", "Name": "Ann"}, "Guest": {"$type": "Other.Place.Cat, Elsewhere", "Lives": 1},
        "Rooms": [2, 3], "Street": null, "New": 1, "Rent": "D1"})");
    ASSERT_EQ(house.animals.size(), 1u);
    EXPECT_EQ(static_cast<const Cat&>(*house.animals[0]).lives, 3);
    // Unlike in the list, an unknown tag on a single value still yields an animal with the
    // properties that were read.
    EXPECT_EQ(house.owner->name, "Ann");
    // Only the class name Cat in the "$type" counts; the namespace and the part after the comma
    // are ignored.
    EXPECT_EQ(dynamic_cast<const Cat&>(*house.guest).lives, 1);
    EXPECT_THAT(house.rooms, ElementsAre(1, 2, 3));
    EXPECT_EQ(house.rent, Period::D1);
}

TEST(JsonTest, KeepsTheFirstOfTwoEntriesWithTheSameKey) {
    const LogLines log;
    const auto house = Json::Deserialize<House>(
        R"({"Names": [{"Name": "Ann", "Size": 1}, null, {"Name": "Ann", "Size": 2}, {"Name": "Bo"}]})");
    // Ann and Bo remain. The second Ann is skipped with one logged error, and the null is skipped
    // silently.
    EXPECT_EQ(house.names.Count(), 2u);
    EXPECT_EQ((*house.names.Find("Ann"))->size, 1);
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST(JsonTest, ErrorsNameThePathAndPosition) {
    const std::pair<const char*, const char*> mistakes[] = {
        {"{\n  \"Rent\": \"D1\",\n"
         R"(  "Animals": [{}, {"Name": "]\"", "__type": "Cat", "Lives": "many"}]})",
         "Expected a whole number in range, found \"many\". Path 'Animals[1].Lives', line 3, position 61."},
        {"// \"No\" [\n{ \"Street\": \"http://x\", // {\n\"Rooms\": 7 }",
         "Expected a list, found 7. Path 'Rooms', line 3, position 10."},
        {R"({"Floors": {"x": "roof"}})", "The key is not a whole number. Path 'Floors.x', line 1, position 18."},
        {R"({"Floors": []})", "Expected an object, found []. Path 'Floors', line 1, position 12."},
        {R"({"Animals": [7]})", "Expected an object, found 7. Path 'Animals[0]', line 1, position 14."},
        {R"({"Rent": {}})", "Unexpected token StartObject when parsing enum. Path 'Rent', line 1, position 10."},
    };
    for (const auto& [text, message] : mistakes) EXPECT_EQ(ErrorOf([&] { Json::Deserialize<House>(text); }), message);
    // Errors of syntax have an empty path, since no tree exists yet, but still a line and a
    // position.
    EXPECT_THAT(ErrorOf([] { Json::Parse("{\n\"a\": }"); }), testing::EndsWith("Path '', line 2, position 6."));
    EXPECT_EQ(ErrorOf([] { Json::Parse("{\n\"a\": [1, 1e999]}"); }),
              "The number is too large. Path '', line 2, position 10.");
    // Trailing blanks are cut and a full stop is added before the path.
    EXPECT_EQ(ErrorOf([] { throw JsonException("Bad value  ", "A"); }), "Bad value. Path 'A'.");
    int small = 0;
    const JsonTree large = int64_t{1} << 40;  // not parsed from a text, so it has no position
    // 2 to the power of 40 does not fit into an int; reading refuses it instead of cutting off
    // bits.
    EXPECT_EQ(ErrorOf([&] { JsonForm<int>::Read(large, small, {}); }),
              "Expected a whole number in range, found 1099511627776");
}

TEST(JsonTest, RejectsNullElementsAndExcessiveNesting) {
    using Animals = std::vector<std::shared_ptr<Animal>>;
    using Names = OrderedDictionary<std::string, std::shared_ptr<Animal>>;
    // A plain list of pointers refuses null, whereas the MappedList above skips it.
    EXPECT_EQ(ErrorOf([] { Json::Deserialize<Animals>("[{}, null]"); }),
              "Expected an object, found null. Path '[1]', line 1, position 6.");
    EXPECT_EQ(ErrorOf([] { Json::Deserialize<Names>(R"({"Ann": null})"); }),
              "Expected an object, found null. Path 'Ann', line 1, position 9.");
    std::string deep;
    // Each round opens one more object that is never closed. The key contains a bracket and an
    // escaped quote, so the depth can be counted correctly only if strings are skipped. The limit
    // has to apply before recursion exhausts the stack.
    for (int i = 0; i < 100'000; ++i) deep += R"({"]\"}":)";
    EXPECT_THAT(ErrorOf([&] { Json::Parse(deep); }), testing::StartsWith("The JSON is nested too deeply"));
    // Brackets within a string are no nesting, so a thousand of them are accepted.
    EXPECT_EQ(Json::Parse("\"" + std::string(1000, '[') + "\"").get<std::string>().size(), 1000u);
}

TEST(JsonTest, EnumerationsAreReadByNameOrNumber) {
    const auto rent = [](const std::string& text) { return Json::Deserialize<House>("{\"Rent\": " + text + "}").rent; };
    // The name, the number as text and the plain number all mean D1, whose value is 86400.
    for (const char* text : {"\"D1\"", "\"86400\"", "86400"}) EXPECT_EQ(rent(text), Period::D1) << text;
    // Names are case-sensitive here. Whatever is not recognised, and null, leaves the default D7
    // in place without an error.
    for (const char* text : {"\"d1\"", "\"\"", "null"}) EXPECT_EQ(rent(text), Period::D7) << text;
    // A value without a name is written as its number, but still in quotes.
    EXPECT_EQ(Json::Serialize(static_cast<Period>(5400)), "\"5400\"");
    // A list element has no earlier value to keep, so null is an error here.
    EXPECT_EQ(ErrorOf([] { Json::Deserialize<std::vector<Period>>("[null]"); }),
              "Cannot convert null value to Core.Period. Path '[0]', line 1, position 2.");

    Paint colour{};
    // NumberForm accepts a name when reading but writes the number, so Blue comes back as 2.
    NumberForm<Paint>::Read("Blue", colour, {});
    EXPECT_EQ(NumberForm<Paint>::Write(colour, {}), 2);
    EXPECT_EQ(ErrorOf([&] { NumberForm<Paint>::Read("blue", colour, {}); }),
              "Error converting value blue to type '" + QualifiedName(TypeOf<Paint>()) + "'.");

    using Paints = OrderedDictionary<Paint, int>;
    const LogLines log;
    // As dictionary keys, names match in any case and numbers are accepted too. Pink is skipped
    // with a logged error and the remaining entries are still read.
    EXPECT_EQ(Json::Deserialize<Paints>(R"({"RED": 1, "Pink": 2, "2": 3})"),
              (Paints{{Paint::Red, 1}, {Paint::Blue, 3}}));
    EXPECT_THAT(log.errors, ElementsAre("[JsonConverterEnumDictionary] Unable to parse enum value Pink of type " +
                                        QualifiedName(TypeOf<Paint>())));
    // Both spellings become the same key, which is a duplicate and not an overwrite.
    EXPECT_THROW(Json::Deserialize<Paints>(R"({"Red": 1, "red": 2})"), JsonException);
}

TEST(JsonTest, VectorsDurationsAndVersionsAreWrittenAsText) {
    using Vector3 = std::array<float, 3>;
    Vector3 vector{};
    // Blanks around a number are tolerated, and parts beyond the third are ignored.
    VectorText::Read("1.5 ;2;3;4", vector, {});
    EXPECT_EQ(vector, (Vector3{1.5f, 2, 3}));
    // At most three decimals are written, without trailing zeros. 0.0625 lies exactly between two
    // results and goes to the even digit, 0.062.
    EXPECT_EQ(VectorText::Write(Vector3{0.0625f, 1, -2.5f}, {}), "0.062;1;-2.5");
    for (const char* text : {"1;2", "", "1;x;3"}) {
        EXPECT_THROW(VectorText::Read(text, vector, {}), JsonException) << text;
    }

    // The layout is an optional sign and days with a dot, then hours, minutes and seconds, with
    // seven decimals if there is a fraction. The second text means minus 1 day, 2 hours, 3 minutes
    // and 4.5 seconds.
    for (const char* text : {"01:30:00", "-1.02:03:04.5000000", "00:00:00"}) {
        EXPECT_EQ(TimeSpanToText(TimeSpanFromText(text)), text);
    }
    // A single number means days, two parts mean hours and minutes.
    EXPECT_EQ(TimeSpanFromText("2"), std::chrono::hours(48));
    EXPECT_EQ(TimeSpanFromText("01:30"), std::chrono::minutes(90));
    // Hours end at 23 and minutes at 59, and days must be separated by a dot, not by a further
    // colon.
    for (const char* text : {"", "24:00", "1:60", "x", "1:2:3:4"}) {
        EXPECT_THROW(TimeSpanFromText(text), std::invalid_argument) << text;
    }

    EXPECT_EQ(Json::Serialize(Json::Deserialize<Version>("\"1.4.2\"")), "\"1.4.2\"");
    EXPECT_EQ(ErrorOf([] { Json::Deserialize<Version>("\"1\""); }),
              "Error parsing Core.Version string: 1. Path '', line 1, position 1.");
    EXPECT_EQ(ErrorOf([] { Json::Deserialize<Version>("1.5"); }),
              "Error parsing Core.Version object: 1.5. Path '', line 1, position 1.");
}

TEST(JsonTest, PolymorphicDictionaryStoresTheClassesOfItsValues) {
    using Animals = OrderedDictionary<int, std::shared_ptr<Animal>>;
    // Key 3 is put in before 1, so the written order shows that the keys are not sorted.
    Animals animals{{3, std::make_shared<Cat>()}, {1, std::make_shared<Ghost>()}};
    const JsonTree json = PolymorphicDictionary::Write(animals, {});
    // The unmarked ghost gets a "$type" here, whereas the PolymorphicList wrote it without a tag.
    EXPECT_EQ(Json::ToText(json), R"({"3":{"__type":"Cat","Name":"nobody","Size":0.1,"Lives":9},)"
                                  R"("1":{"$type":"Zoo.Ghost, Zoo","Name":"nobody","Size":0.1}})");
    PolymorphicDictionary::Unknown unknown;
    // Reading replaces the old content: the keys 3 and 1 disappear. Entries whose class cannot be
    // determined, by an unknown tag or a missing one, end up in unknown under the text of their
    // key.
    PolymorphicDictionary::Read(Json::Parse(R"({"4": {"__type": "Cat"}, "5": {"__type": "Dragon"}, "6": {}})"), animals,
                                {}, &unknown);
    EXPECT_THAT(animals.Keys(), ElementsAre(4));
    EXPECT_THAT(unknown.Keys(), ElementsAre("5", "6"));
    EXPECT_THROW(PolymorphicDictionary::Read(Json::Parse(R"({"4": 7})"), animals, {}), JsonException);
}

/// Players' files contain these names. When a class becomes polymorphic, add it to the list. Never remove a name.
TEST(JsonTest, PolymorphicClassesKeepTheirSavedNames) {
    std::istringstream list(R"(
        AdsStreakOfferData AdvertBannerPlacementConfig AdvertRewardedPlacementConfig AnalyticsRecord
        AngryGuestRecord AngryGuestesRecord AttributionProfile AudioProfile BankConfig BankItemBattlePass
        BankItemProduct BankItemReward BankPlacementConfig BattlePassLevelRecord BattlePassPurchasedRequirement
        BattlePassRecord BattlePassRequirement BattlePassesRecord BotPlayer ClockRecord
        ConsumablePack ContextOfferSettings DurationOfferTiming FeedbackProfile GDPRProfile InterstitialPlacementConfig ItemProfile LeaguesRecord LevelTrackerRecord LevelsRecord
        LiveOpsRecord LivesRecord LocalLeaguesServerRecord LocationRecord LocationsRecord OfferData
        OfferPlacementConfig OfferProductAdvert OfferProductBonus OfferProductIAP OfferProductPack OfferProfile
        PaymentProfile PermanentPack PiggyBankOfferData Player PlayerProfileRecord PlayersDuelRecord
        PlayersDuelsRecord PluralProductOfferSegment ProductConfig RechargeableProfile RequirementAND
        RequirementAdvertDisplayCount RequirementAdvertDisplayInterval RequirementAdvertWatchCount
        RequirementAdvertWatchInterval RequirementDISABLED RequirementDayOfWeek RequirementDaysFromInstall
        RequirementGameStateCheck RequirementHardLevelCheck RequirementItemCheck RequirementLevelAttemptCheck
        RequirementLevelCheck RequirementNOT RequirementOR RequirementOfferActive RequirementOfferCount
        RequirementOfferCountdown RequirementOfferDisplayInSession RequirementOfferDisplayTimeout
        RequirementOfferFailureCount RequirementOfferFailureTimeout RequirementOfferFulfillOtherDay
        RequirementOfferFulfillTimeout RequirementOfferProduceTimeout RequirementOfferResult
        RequirementOfferSuccessCount RequirementOfferSuccessTimeout RequirementPaymentAVG RequirementPaymentCNT
        RequirementPaymentLST RequirementPaymentMAX RequirementPaymentRealTime RequirementPaymentSUM
        RequirementPlacementReady RewardItem RewardItemExtended RewardProfile SegmentationOfferBalance
        SimpleOfferVisual SingleProductOfferSegment TimeOfDayOfferTiming TransientPack TriggerOfferSettings
        TutorialProfile TutorialScriptRecord TutorialScriptsRecord UnlimitedPack WinStreakRecord)");
    // Splits the text at blanks and line breaks. A set drops repeated names, so a name listed
    // twice would show in the count below.
    const std::set<std::string, std::less<>> names(std::istream_iterator<std::string>(list), {});
    // Goes through all registered classes, so a new polymorphic class fails here until its name is
    // in the list.
    for (const ClassInfo* info : Classes::All()) {
        // Classes that exist only for tests never occur in saved files and are left out.
        const bool isOfATest = info->qualifiedName.starts_with("(anonymous namespace)") || info->name == "BooksRecord";
        if (!info->make || !info->FindMark<Polymorph>() || isOfATest) continue;
        EXPECT_TRUE(names.contains(info->name)) << info->qualifiedName;
        // The name must lead back to the same class; two classes sharing a name would fail here.
        EXPECT_EQ(JsonPolymorph::GetClass(info->name), info);
    }
    // This number has to grow with the list. It also notices a name that was removed by mistake.
    EXPECT_EQ(names.size(), 101u);
    EXPECT_EQ(JsonPolymorph::GetTarget(Ghost::Class()), "");
}

}  // namespace
