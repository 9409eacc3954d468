/*
 * Checks the collection helpers of Core: a dictionary that keeps the order of its entries, free
 * functions over vectors and maps, a grid, and containers borrowed from a pool. Expected results
 * are mostly literal lists, so order counts as much as content. Many expectations build on the
 * state that the lines before them left behind, above all when popping, merging and pooling, so
 * statements cannot be reordered freely.
 */
#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Collections/Grid.h"
#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Pool/PooledContainer.h"
#include "Support.h"

using namespace Core;

namespace {

using Parameters = OrderedDictionary<std::string, JsonTree>;

TEST(OrderedDictionaryTest, ChangedValueKeepsItsPosition) {
    Parameters parameters{{"a", 1}, {"b", 2}, {"c", 3}};
    parameters["b"] = 5;
    // Merge appends the unknown key and returns the dictionary, which allows Insert to be chained.
    // The order goes from a, b, c to a, b, c, d and then to first, a, b, c, d; writing b = 5
    // before did not move b.
    parameters.Merge("d", 4).Insert(0, "first", 0);
    EXPECT_EQ(parameters, (Parameters{{"first", 0}, {"a", 1}, {"b", 5}, {"c", 3}, {"d", 4}}));
    EXPECT_THROW(parameters.Add("b", 9), std::invalid_argument);
    // Five entries occupy the indexes 0 to 4, so 6 lies even beyond the place after the last one.
    EXPECT_THROW(parameters.Insert(6, "e", 9), std::out_of_range);

    EXPECT_TRUE(parameters.Remove("a"));
    EXPECT_FALSE(parameters.Remove("a"));
    EXPECT_EQ(parameters.Get("a", "none"), "none");
    // Sorts by value, largest first. With a removed, the values are first 0, b 5, c 3 and d 4,
    // which puts b at index 0.
    parameters.Sort([](const auto& a, const auto& b) { return a.second > b.second; });
    EXPECT_EQ(parameters.At(0).first, "b");
    EXPECT_EQ(parameters.Count(), 4u);
}

TEST(OrderedDictionaryTest, CanBeReadAndChangedByIndex) {
    Parameters parameters{{"a", 1}, {"b", nullptr}, {"c", 3}};
    EXPECT_THAT(parameters.Keys(), ElementsAre("a", "b", "c"));
    // Values leaves out the null of b although Keys still lists b, so the two lists need not have
    // the same length.
    EXPECT_THAT(parameters.Values(), ElementsAre(1, 3));
    EXPECT_EQ(parameters.IndexOfKey("c"), 2);
    EXPECT_EQ(parameters.IndexOfKey("d"), -1);
    parameters.SetAt(2, 5);
    parameters.RemoveAt(0);
    // With a second argument, Remove takes the entry out only if its value matches. SetAt has
    // changed c from 3 to 5, so 3 no longer matches, while the null of b does.
    EXPECT_FALSE(parameters.Remove("c", 3));
    EXPECT_TRUE(parameters.Remove("b", nullptr));
    EXPECT_EQ(parameters, (Parameters{{"c", 5}}));
    EXPECT_THROW(parameters.SetAt(1, 5), std::out_of_range);
    EXPECT_THROW(parameters.RemoveAt(1), std::out_of_range);
}

TEST(OrderedDictionaryTest, MergesWithOrWithoutNulls) {
    const Parameters more{{"b", nullptr}, {"e", 7}};
    Parameters parameters{{"a", 1}, {"b", 5}, {"c", 3}};
    // The flag makes Merge skip nulls: b keeps its 5 and only e is added. Without it, the next
    // call lets the null overwrite b in place, and Cleanup then drops that entry.
    EXPECT_EQ(parameters.Merge(more, true), (Parameters{{"a", 1}, {"b", 5}, {"c", 3}, {"e", 7}}));
    EXPECT_EQ(parameters.Merge(more), (Parameters{{"a", 1}, {"b", nullptr}, {"c", 3}, {"e", 7}}));
    EXPECT_EQ(parameters.Cleanup(), (Parameters{{"a", 1}, {"c", 3}, {"e", 7}}));
}

TEST(OrderedDictionaryTest, IsWrittenAsAnObjectInItsOrder) {
    using Floors = OrderedDictionary<int, std::string>;
    const Floors floors{{2, "roof"}, {-1, "cellar"}};
    const std::string text = Json::Serialize(floors);
    EXPECT_EQ(text, R"({"2":"roof","-1":"cellar"})");
    EXPECT_EQ(Json::Deserialize<Floors>(text), floors);
    // Keys are compared after conversion: "1" and "01" both become the integer 1, so the second is
    // a duplicate.
    EXPECT_THROW(Json::Deserialize<Floors>(R"({"1":"a","01":"b"})"), JsonException);
    EXPECT_THROW(Json::Deserialize<Floors>(R"({"one":"a"})"), JsonException);
}

TEST(CollectionsTest, PopsElementsAndFindsTheirIndex) {
    std::vector<std::string> list{"a", "b", "c"};
    EXPECT_EQ(Pop(list), "c");
    EXPECT_EQ(Pop(list, 0), "a");
    // Only "b" is left at this point, so index 1 is out of range.
    EXPECT_THROW(Pop(list, 1), std::out_of_range);
    EXPECT_EQ(IndexOf(list, [](const auto& text) { return text == "b"; }), 0);
    EXPECT_EQ(Pop(list), "b");
    EXPECT_EQ(IndexOf(list, [](const auto& text) { return text == "b"; }), -1);
    // Without an index, popping from an empty list returns a default value; only an explicit bad
    // index throws.
    EXPECT_EQ(Pop(list), "");
}

TEST(CollectionsTest, FiltersSplitsAndResizesLists) {
    const std::vector<int> numbers{2, 1, 2, 3, 1};
    EXPECT_THAT(Unique(numbers), ElementsAre(2, 1, 3));
    EXPECT_THAT(FindAllIndexes(numbers, [](int number) { return number == 1; }), ElementsAre(1, 4));
    EXPECT_THAT(ChunkBy(numbers, 2), ElementsAre(ElementsAre(2, 1), ElementsAre(2, 3), ElementsAre(1)));
    // A chunk size of 0 gives one chunk instead of an endless split or an error.
    EXPECT_EQ(ChunkBy(numbers, 0).size(), 1u);
    using Pair = std::pair<int, int>;
    EXPECT_THAT(GetUniquePairs(std::set{1, 2, 3}), ElementsAre(Pair(1, 2), Pair(1, 3), Pair(2, 3)));

    int made = 0;
    std::vector<int> list{7, 8, 9};
    // The factory runs once per added element: growing from 3 to 5 calls it twice, and shrinking
    // to 1 does not call it, so made stays at 2.
    Resize(list, 5, [&made] { return ++made; });
    EXPECT_THAT(list, ElementsAre(7, 8, 9, 1, 2));
    Resize(list, 1, [&made] { return ++made; });
    EXPECT_THAT(list, ElementsAre(7));
    EXPECT_EQ(made, 2);
}

TEST(CollectionsTest, MovesAnElementAndIgnoresImpossibleMoves) {
    // The element is taken out first and then put at index to: moving 0 to 2 turns abcd into bcd
    // and then bcad. A source of -1 or a target of 4 lies outside 0 to 3 and changes nothing.
    const struct {
        int from, to;
        const char* after;
    } moves[] = {{0, 2, "bcad"}, {3, 1, "adbc"}, {1, 4, "abcd"}, {-1, 2, "abcd"}, {2, 2, "abcd"}};
    for (const auto& [from, to, after] : moves) {
        std::vector<char> letters{'a', 'b', 'c', 'd'};
        Move(letters, from, to);
        EXPECT_EQ(std::string(letters.begin(), letters.end()), after) << from << " to " << to;
    }
}

TEST(CollectionsTest, ReturnsAFallbackForMissingElements) {
    const std::vector<std::string> names{"Ann"};
    EXPECT_EQ(Get(names, 0, "nobody"), "Ann");
    EXPECT_EQ(Get(names, 1u, "nobody"), "nobody");
    EXPECT_EQ(Get(names, -1), "");

    std::map<std::string, int> prices;
    const std::vector<std::string> dishes{"soup", "cake"};
    // The first function derives the key and the second the value, so both soup and cake are
    // stored with their length 4. Repeating the call throws because the keys exist already.
    AddMany(prices, dishes, std::identity(), &std::string::size);
    EXPECT_THROW(AddMany(prices, dishes, std::identity(), &std::string::size), std::invalid_argument);
    int asked = 0;
    const auto ask = [&asked] { return ++asked; };
    // The fallback is called only when the key is missing. Looking up soup leaves asked at 0, so
    // the first miss on fish returns 1.
    EXPECT_EQ(Get(prices, "soup", ask), 4);
    EXPECT_EQ(Get(prices, "fish", ask), 1);
    // Still a miss, now with the default value 0: the fallback of 1 was returned but not stored in
    // the map.
    EXPECT_EQ(Get(prices, "fish"), 0);

    const std::map<int, std::shared_ptr<std::exception>> errors{{1, std::make_shared<std::logic_error>("x")}, {2, {}}};
    EXPECT_TRUE(TryGetValueOfType<std::logic_error>(errors, 1));
    EXPECT_FALSE(TryGetValueOfType<std::runtime_error>(errors, 1));
    // A stored null pointer (key 2) and a missing key (key 3) give the same negative answer as a
    // value of the wrong type.
    for (const int key : {2, 3}) EXPECT_FALSE(TryGetValueOfType<std::logic_error>(errors, key));
}

TEST(CollectionsTest, ComparesByTheFirstKeyThatDiffers) {
    using Player = std::pair<int, std::string>;
    // The sizes are cast before subtracting because the difference of two unsigned sizes would
    // wrap around instead of becoming negative.
    const auto byLength = [](const Player& a, const Player& b) {
        return static_cast<int>(a.second.size()) - static_cast<int>(b.second.size());
    };
    const auto compare = [&](const Player& a, const Player& b) {
        // The criteria apply in this order: number, length, text. So (3, "b") comes before (3,
        // "aa") by its length, although "b" is greater as a text.
        return CompareTo(a, b, &Player::first, byLength, &Player::second);
    };
    EXPECT_TRUE(compare({7, "a"}, {3, "b"}) > 0);
    EXPECT_TRUE(compare({3, "b"}, {3, "aa"}) < 0);
    EXPECT_TRUE(compare({3, "b"}, {3, "a"}) > 0);
    EXPECT_TRUE(compare({3, "b"}, {3, "b"}) == 0);
}

TEST(GridTest, IsIteratedColumnByColumn) {
    Grid<int> grid(2, 3);
    // Numbers the cells in iteration order. With 2 columns of 3 cells, cell (x, y) gets 3x + y, so
    // row 1 holds 1 and 4, and cell (1, 2) holds 5.
    std::iota(grid.begin(), grid.end(), 0);
    EXPECT_THAT(grid.Where([](int, int, int y) { return y == 1; }), ElementsAre(1, 4));
    const Grid<std::string> words = grid.Select([](int number) { return std::to_string(number); });
    EXPECT_EQ(words.At(1, 2), "5");
}

// Counts its constructions for the whole program, so a reused bowl can be told from a new one.
struct Bowl {
    Bowl() { ++made; }
    void clear() {}
    static inline int made = 0;
};

TEST(PooledContainerTest, ReusedListIsEmptyButKeepsItsCapacity) {
    using List = std::vector<int>;
    const List* last = nullptr;
    {
        // Two handles alive at once must not share a list. Locals are destroyed in reverse order,
        // so the list of first goes back last and is the one expected to be handed out next.
        const PooledContainer<List> first, second;
        EXPECT_NE(&*first, &*second);
        first->assign(100, 1);
        last = &*first;
    }
    const PooledContainer<List> again;
    EXPECT_EQ(&*again, last);
    EXPECT_TRUE(again->empty());
    EXPECT_GE(again->capacity(), 100u);
    const PooledContainer<Parameters> parameters;
    parameters->Add("a", 1);
    // Each handle ends with its round of the loop, so one bowl has to serve all three rounds.
    for (int time = 0; time < 3; ++time) const PooledContainer<Bowl> bowl;
    EXPECT_EQ(Bowl::made, 1);
}

}  // namespace
