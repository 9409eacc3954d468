#include "Core/Basics/Collections/BitMatrix.h"
#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Collections/SerializableDictionary.h"
#include "Core/Basics/Json/Json.h"
#include "Support.h"

using namespace Core;

namespace {

using Parameters = OrderedDictionary<std::string, JsonTree>;

TEST(OrderedDictionaryTest, AKeyKeepsItsPlace) {
    Parameters parameters{{"a", 1}, {"b", 2}, {"c", 3}};
    parameters["b"] = 5;
    parameters.Merge("d", 4).Insert(0, "first", 0);
    EXPECT_EQ(parameters, (Parameters{{"first", 0}, {"a", 1}, {"b", 5}, {"c", 3}, {"d", 4}}));
    EXPECT_THROW(parameters.Add("b", 9), std::invalid_argument);
    EXPECT_THROW(parameters.Insert(6, "e", 9), std::out_of_range);

    EXPECT_TRUE(parameters.Remove("a"));
    EXPECT_FALSE(parameters.Remove("a"));
    EXPECT_EQ(parameters.Get("a", "none"), "none");
    parameters.Sort([](const auto& one, const auto& other) { return one.second > other.second; });
    EXPECT_EQ(parameters.At(0).first, "b");
    EXPECT_EQ(parameters.Count(), 4u);
}

TEST(OrderedDictionaryTest, MergesWithNullsOrWithoutThem) {
    const Parameters more{{"b", nullptr}, {"e", 7}};
    Parameters parameters{{"a", 1}, {"b", 5}, {"c", 3}};
    EXPECT_EQ(parameters.Merge(more, true), (Parameters{{"a", 1}, {"b", 5}, {"c", 3}, {"e", 7}}));
    EXPECT_EQ(parameters.Merge(more), (Parameters{{"a", 1}, {"b", nullptr}, {"c", 3}, {"e", 7}}));
    EXPECT_EQ(parameters.Cleanup(), (Parameters{{"a", 1}, {"c", 3}, {"e", 7}}));
}

TEST(OrderedDictionaryTest, IsAnObjectInItsOrder) {
    using Floors = OrderedDictionary<int, std::string>;
    const Floors floors{{2, "roof"}, {-1, "cellar"}};
    const std::string text = Json::Serialize(floors);
    EXPECT_EQ(text, R"({"2":"roof","-1":"cellar"})");
    EXPECT_EQ(Json::Deserialize<Floors>(text), floors);
    EXPECT_THROW(Json::Deserialize<Floors>(R"({"1":"a","01":"b"})"), JsonException);
    EXPECT_THROW(Json::Deserialize<Floors>(R"({"one":"a"})"), JsonException);
}

TEST(SerializableDictionaryTest, IsAListOfEntriesOfWhichTheLastOfAKeyCounts) {
    using Moods = SerializableDictionary<float, std::string>;
    const auto moods = Json::Deserialize<Moods>(
        R"({"_entries": [{"_key": 1, "_value": "x"}, {"_key": 0.5, "_value": "sad"}, {"_key": 1, "_value": "happy"}]})");
    EXPECT_EQ(Json::Serialize(moods), R"({"_entries":[{"_key":1.0,"_value":"happy"},{"_key":0.5,"_value":"sad"}]})");
    try {
        Json::Deserialize<Moods>(R"({"_entries": [{"_key": 1, "_value": 3}]})");
        FAIL();
    } catch (const JsonException& error) { EXPECT_EQ(error.Path(), "_entries[0]._value"); }
}

TEST(CollectionsTest, ListsGiveTheirLastElementAndFindPlaces) {
    std::vector<std::string> list{"a", "b", "c"};
    EXPECT_EQ(Pop(list), "c");
    EXPECT_EQ(Pop(list, 0), "a");
    EXPECT_THROW(Pop(list, 1), std::out_of_range);
    EXPECT_EQ(IndexOf(list, [](const auto& text) { return text == "b"; }), 0);
    EXPECT_EQ(Pop(list), "b");
    EXPECT_EQ(IndexOf(list, [](const auto& text) { return text == "b"; }), -1);
    EXPECT_EQ(Pop(list), "");
}

TEST(BitMatrixTest, PutsInAndCutsOutShapes) {
    BitMatrix board(3), shape(2);
    shape.Set(0, 0);
    shape.Set(0, 1);
    shape.Set(1, 1);
    board.Add(2, 1, shape);
    EXPECT_EQ(board.GetLine(1), 0b0100u);
    EXPECT_EQ(board.GetLine(2), 0b1100u);
    board.Clear(2, 1);
    board.Subtract(3, 1, shape);
    EXPECT_EQ(board.GetLine(2), 0b0100u);
    EXPECT_TRUE(board.IsSet(34, 2));
    EXPECT_THROW(board.Add(0, 2, shape), std::out_of_range);
}

TEST(BitMatrixTest, GrowsFullOrEmpty) {
    struct Case {
        uint32_t before;
        int width, previousWidth;
        bool fill;
        uint32_t after, newRow;
    };
    const Case cases[] = {{0b0001, 3, 1, true, 0b111, 0b111},
                          {0b1111, 2, 4, false, 0b11, 0},
                          {0b1001, 32, 4, false, 0b1001, 0},
                          {0b1001, 32, 32, true, 0b1001, ~0u}};
    for (const Case& one : cases) {
        BitMatrix matrix(1);
        for (int column = 0; column < 4; ++column) {
            if (one.before >> column & 1) matrix.Set(column, 0);
        }
        matrix.Resize(2, one.width, one.previousWidth, one.fill);
        EXPECT_EQ(matrix.GetLine(0), one.after) << one.width;
        EXPECT_EQ(matrix.GetLine(1), one.newRow) << one.width;
    }
}

}  // namespace
