/*
 * Checks how described types are written as JSON and read back, with type tags for polymorphic
 * objects, defaults for absent values, enum names and error messages that carry a path. House
 * combines these kinds of storage in one type, which the tests serialize, read from imperfect
 * text, and read from wrong text.
 */
#include "Core/Json/Json.h"

#include "Core/Collections/OrderedDictionary.h"
#include "Core/Json/EnumName.h"
#include "Core/Json/Polymorph.h"
#include "Core/Time/TimeMachine.h"
#include "Support.h"

using namespace Core;

namespace {

class Animal : public Object {
    DESCRIBED(Animal)
public:
    std::string name = "nobody";
    float size = 0.1f;
};
class Cat final : public Animal {
    DESCRIBED(Cat)
public:
    int lives = 9;
};
class Ghost final : public Animal {
    DESCRIBED(Ghost)
};
DESCRIBE(Animal) {
    is.Marked(Polymorph{});
    is.Stored<&Animal::name>("Name");
    is.Stored<&Animal::size>("Size");
}
DESCRIBE(Cat) {
    is.A<Animal>();
    is.Marked(Polymorph{});
    is.Stored<&Cat::lives>("Lives");
}
// This class lacks the Polymorph mark, so a Ghost is written with the fields of Animal and without
// a tag.
DESCRIBE(Ghost) { is.A<Animal>(); }

struct House {
    DESCRIBED_STRUCT(House)
    std::vector<std::shared_ptr<Animal>> animals;
    std::shared_ptr<Animal> owner;
    // The default element reveals that reading appends to a list instead of replacing it: [2, 3]
    // results in 1, 2, 3.
    std::vector<int> rooms{1};
    std::optional<std::string> street;
    OrderedDictionary<int, std::string> floors;
    Period rent = Period::D7;
};
DESCRIBE(House) {
    is.Stored<&House::animals, PolymorphicList<Animal>>("Animals");
    is.Stored<&House::owner, PolymorphicValue<Animal>>("Owner");
    is.Stored<&House::rooms>("Rooms");
    is.Stored<&House::street>("Street");
    is.Stored<&House::floors>("Floors");
    is.Stored<&House::rent, EnumName<Period>>("Rent");
}

TEST(JsonTest, WritesTagsFirstAndLeavesOutNulls) {
    House house;
    house.animals = {std::make_shared<Cat>(), std::make_shared<Ghost>()};
    // The keys are added out of numeric order to show that the output keeps the order of
    // insertion, 2 before -1.
    house.floors[2] = "roof";
    house.floors[-1] = "cellar";
    EXPECT_EQ(Json::Serialize(house),
              R"({"Animals":[{"__type":"Cat","Name":"nobody","Size":0.1,"Lives":9},{"Name":"nobody","Size":0.1}],"Rooms":[1],"Floors":{"2":"roof","-1":"cellar"},"Rent":"D7"})");
}

TEST(JsonTest, ReadingFillsWhatIsThereAndForgivesWhatItDoesNotKnow) {
    // The text starts with a UTF-8 byte order mark and spells "animals" in lower case, and both
    // are accepted. In the list, an unknown class and an object without a tag are dropped, while
    // the owner is read without a tag.
    const auto house = Json::Deserialize<House>("\xEF\xBB\xBF" R"({"animals": [{"__type": "Cat", "Lives": 3}, {"__type": "Dragon"}, {}], "Owner": {"Name": "Ann"},
        "Rooms": [2, 3], "Street": null, "New": 1, "Rent": "D1"})");
    ASSERT_EQ(house.animals.size(), 1u);
    EXPECT_EQ(static_cast<const Cat&>(*house.animals[0]).lives, 3);
    EXPECT_EQ(house.owner->name, "Ann");
    EXPECT_THAT(house.rooms, ElementsAre(1, 2, 3));
    EXPECT_EQ(house.rent, Period::D1);
    // An unknown name leaves the default in place, while digits are taken as the number behind the
    // enum.
    EXPECT_EQ(Json::Deserialize<House>(R"({"Rent": "D99"})").rent, Period::D7);
    EXPECT_EQ(Json::Deserialize<House>(R"({"Rent": "5400"})").rent, static_cast<Period>(5400));
}

TEST(JsonTest, AnErrorNamesItsPlace) {
    const auto message = [](const char* text) -> std::string {
        try {
            Json::Deserialize<House>(text);
        } catch (const JsonException& error) {
            return error.what();
        }
        // Reached if nothing was thrown, so a missing error fails the comparison.
        return "";
    };
    EXPECT_EQ(message(R"({"Animals": [{"__type": "Cat", "Lives": "many"}]})"), "Expected a whole number in range, found \"many\" at Animals[0].Lives");
    EXPECT_EQ(message(R"({"Floors": {"x": "roof"}})"), "The key is no whole number at Floors.x");
    EXPECT_THAT(message("{"), testing::HasSubstr("line 1"));
}

}  // namespace
