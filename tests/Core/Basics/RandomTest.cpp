/*
 * Checks a seeded number generator, the picks and shuffles built on it, and number ranges. Exact
 * results are pinned for fixed seeds, so a change to the algorithm shows up as a failure. Several
 * tests start two generators from the same seed: one goes through the function under test, the
 * other repeats the expected draws by hand, and an equal next number shows that both consumed the
 * same amount. Where chance has to be removed, FixedShare supplies a chosen fraction.
 */
#include "Core/Basics/Random/Random.h"

#include "Core/Basics/Random/Range.h"
#include "Support.h"

using namespace Core;

namespace {

// Each element equals its index, so a shuffled list shows which position every value came from.
std::vector<int> Numbers(int count) {
    std::vector<int> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

/// A generator that always draws the fraction that the test has chosen.
struct FixedShare {
    double share;
    int Next(int min, int) const { return min; }
    double NextDouble() const { return share; }
};

// ---- The seeded generator ----

TEST(SeededRandomTest, AlwaysProducesTheSameSequenceForASeed) {
    struct Sequence {
        int32_t seed;
        std::vector<int32_t> steps;
    };
    // Seeds 42 and -42 share one sequence because the sign of the seed does not count.
    const Sequence sequences[] = {{0, {1559595546, 1755192844, 1649316166, 1198642031}},
                                  {42, {1434747710, 302596119, 269548474, 1122627734}},
                                  {-42, {1434747710, 302596119, 269548474, 1122627734}},
                                  {12345, {143337951, 150666398, 1663795458, 1097663221}}};
    for (const auto& [seed, steps] : sequences) {
        SeededRandom random(seed);
        for (const int32_t step : steps) EXPECT_EQ(random.Next(), step) << seed;
    }
}

/// Compares with the same algorithm in 64-bit integers that are wrapped explicitly, for seeds that cause overflows.
TEST(SeededRandomTest, OverflowsLike32BitIntegers) {
    // Keeps the low 32 bits and reads them as a signed number: 2147483648 becomes -2147483648.
    const auto wrap = [](int64_t value) {
        return static_cast<int64_t>(static_cast<int32_t>(static_cast<uint64_t>(value)));
    };
    constexpr int64_t Modulus = 2147483647;
    for (const int32_t seed : {2147483647, std::numeric_limits<int32_t>::min(), 1999999999, -1712345678, 161803399}) {
        std::array<int64_t, 56> entries{};
        // The seed is widened before std::abs because the lowest 32-bit seed has no positive
        // counterpart in 32 bits. Its size, 2147483648, is then capped at 2147483647, so it starts
        // like the highest seed. Seed 161803399 starts at -1.
        int64_t last = wrap(161803398 - std::min<int64_t>(std::abs(static_cast<int64_t>(seed)), Modulus)), next = 1;
        entries[55] = last;
        for (size_t i = 1; i < 55; ++i) {
            // Steps of 21 modulo 55 reach each index from 1 to 54 once (21, 42, 8 and so on),
            // because 21 and 55 have no common factor. Index 0 stays unused.
            const size_t index = 21 * i % 55;
            entries[index] = next;
            next = wrap(last - next);
            if (next < 0) next = wrap(next + Modulus);
            last = entries[index];
        }
        for (int pass = 0; pass < 4; ++pass) {
            for (size_t i = 1; i < 56; ++i) {
                // The partner lies 31 places ahead on the ring from 1 to 55: entry 1 uses 32,
                // entry 25 uses 1. As the pass works in place, entries from 25 on see partners
                // that this pass has already changed, so the loop order matters.
                entries[i] = wrap(entries[i] - entries[1 + (i + 30) % 55]);
                if (entries[i] < 0) entries[i] = wrap(entries[i] + Modulus);
            }
        }
        SeededRandom random(seed);
        // Both indices advance before they are used, so the first step reads entries 1 and 22.
        // Index b returns to 1 at the 35th step.
        size_t a = 0, b = 21;
        for (int step = 0; step < 200; ++step) {
            a = a % 55 + 1;
            b = b % 55 + 1;
            int64_t value = wrap(entries[a] - entries[b]);
            if (value == Modulus) --value;
            if (value < 0) value = wrap(value + Modulus);
            entries[a] = value;
            // Stops at the first difference: each result is fed back into the entries, so later
            // steps would differ as a consequence.
            ASSERT_EQ(random.Next(), value) << seed << " is the seed of the wrong number at step " << step;
        }
    }
}

TEST(SeededRandomTest, DrawsFromRanges) {
    SeededRandom random(42);
    std::vector<int> numbers;
    for (int i = 0; i < 10; ++i) numbers.push_back(random.Next(0, 100));
    // Each number is the step divided by 2147483647, times 100, rounded down: 1434747710 gives
    // 66.8 and so 66, 302596119 gives 14.09 and so 14.
    EXPECT_THAT(numbers, ElementsAre(66, 14, 12, 52, 16, 26, 72, 51, 17, 76));
    EXPECT_EQ(random.Next(7, 7), 7);
    EXPECT_THROW(random.Next(8, 7), std::invalid_argument);
    EXPECT_THROW(random.Next(-1), std::invalid_argument);

    constexpr int32_t Min = std::numeric_limits<int32_t>::min(), Max = std::numeric_limits<int32_t>::max();
    SeededRandom wide(42);  // a wide range takes two steps; if the second is even, it negates the first
    // The four steps for seed 42 are used in pairs: 302596119 is odd and keeps the first one
    // positive, 1122627734 is even and turns 269548474 negative.
    for (const double first : {1434747710.0, -269548474.0}) {
        // Moves the signed step into 0 to 4294967292, divides by one more than that to get a
        // fraction below 1, and scales it to the distance between Min and Max, which needs 64
        // bits.
        const auto distance = static_cast<int64_t>((first + 2147483646) / 4294967293 * 4294967295);
        EXPECT_EQ(wide.Next(Min, Max), Min + distance);
    }

    std::array<uint8_t, 2> bytes{};
    SeededRandom(42).Fill(bytes);
    // Each byte costs one step and keeps its low 8 bits, here 62 and 23.
    EXPECT_THAT(bytes, ElementsAre(1434747710 & 255, 302596119 & 255));
}

// ---- Picks and shuffles ----

TEST(RandomTest, SameSeedGivesTheSameShuffle) {
    std::vector<int> numbers = Numbers(10), others = Numbers(10);
    SeededRandom zero(0), answer(42);
    Shuffle(numbers, zero);
    Shuffle(others, answer);
    EXPECT_THAT(numbers, ElementsAre(7, 8, 1, 6, 5, 0, 9, 2, 3, 4));
    EXPECT_THAT(others, ElementsAre(6, 2, 3, 0, 5, 1, 8, 4, 7, 9));
}

TEST(RandomTest, ShufflingARangeDrawsFromTheWholeRangeEachTime) {
    std::vector<int> numbers = Numbers(8), expected = numbers;
    SeededRandom random(42), draws(42);
    Shuffle(numbers, 2, 4, random);
    // The range is a start and a count: four elements from index 2 end at index 5. Each swap draws
    // from all four places, where a Fisher-Yates shuffle would narrow the choice, and the last
    // element gets no draw of its own.
    for (size_t i : {2, 3, 4}) std::swap(expected[i], expected[static_cast<size_t>(draws.Next(2, 6))]);
    EXPECT_EQ(numbers, expected);
    EXPECT_EQ(random.Next(), draws.Next());
    EXPECT_THROW(Shuffle(numbers, 6, 3, random), std::out_of_range);
}

TEST(RandomTest, DrawsOncePerPickAndNeverForAnEmptyList) {
    const std::vector<int> empty, three{3};
    const auto weight = [](int) { return 0.0f; };
    SeededRandom used(7), fresh(7);
    EXPECT_EQ(Random(empty, used), 0);
    EXPECT_EQ(Random(empty, weight, used), 0);
    std::vector<int> single = three;
    Shuffle(single, used);
    // The generators are still in step only if the empty picks and the shuffle of a single element
    // consumed nothing.
    EXPECT_EQ(used.Next(), fresh.Next());

    EXPECT_EQ(Random(three, used), 3);
    EXPECT_EQ(Random(three, weight, used), 3);
    // These two draws make up for the two picks above: even a list of one element costs a draw,
    // with or without weights.
    fresh.Next();
    fresh.Next();
    EXPECT_EQ(used.Next(), fresh.Next());
}

TEST(RandomTest, PicksByWeight) {
    struct Dish {
        std::string name;
        float weight;
    };
    const std::vector<Dish> dishes{{"air", 0}, {"soup", 1}, {"fish", 1}, {"cake", 2}};
    const std::pair<double, const char*> picks[] = {
        {0, "soup"}, {0.24, "soup"}, {0.25, "fish"}, {0.5, "cake"}, {1, "cake"}};
    // With a total weight of 4, soup covers shares below 0.25, fish those below 0.5, and cake the
    // rest including 1. A share on a boundary belongs to the next dish: 0.25 * 4 = 1 is fish. A
    // weight of 0 is passed over even at share 0.
    for (const auto& [share, name] : picks) {
        EXPECT_EQ(Random(dishes, &Dish::weight, FixedShare{share}).name, name) << share;
    }
    EXPECT_EQ(Random(Numbers(4), [](int) { return 0.0f; }), 3)
        << "The last element should be picked if all weights are 0";
}

TEST(RandomTest, PicksFromSetsAndReturnsTheIndex) {
    const std::set<std::string> dishes{"cake", "fish", "soup"};
    SeededRandom random(42), draws(42);
    // Starts outside the three valid positions, so a pick that fails to write the index is
    // noticed.
    int index = 7;
    for (int i = 0; i < 5; ++i) {
        const std::string dish = Random(dishes, index, random);
        EXPECT_EQ(index, draws.Next(0, 3));
        EXPECT_EQ(dish, *std::next(dishes.begin(), index));
    }
    EXPECT_EQ(Random(std::vector<int>{}, index), 0);
    EXPECT_EQ(index, -1);

    for (int i = 0; i < 20; ++i) EXPECT_EQ(Random(dishes, [](const auto& dish) { return dish == "fish"; }), "fish");
    // A set falls back to its first element here, whereas the vector in PicksByWeight falls back
    // to its last.
    EXPECT_EQ(Random(dishes, [](const auto&) { return 0; }), "cake")
        << "The first element should be picked if all weights are 0";
    EXPECT_EQ(Random(std::set<std::string>{}, [](const auto&) { return 1; }), "");
}

TEST(RandomTest, DoesNotPickExcludedElements) {
    const std::vector<int> numbers{1, 2, 2, 3};
    SeededRandom random(1);
    for (int i = 0; i < 20; ++i) EXPECT_EQ(Random(numbers, std::vector{1, 3}, random), 2);
    // If every element is excluded, the result is the default value, as for an empty list.
    EXPECT_EQ(Random(numbers, numbers), 0);
}

TEST(RandomTest, DrawsIncludeBothEndsAndCanBeRepeatedWithASeed) {
    std::set<int> seen;
    for (int i = 0; i < 200; ++i) seen.insert(RangeInt{1, 3}.Random());
    EXPECT_THAT(seen, ElementsAre(1, 2, 3));
    EXPECT_EQ(UnseededRandom().Next(5, 5), 5);

    const auto draw = [] {
        // Restarts the generator that Shuffle uses when none is passed; otherwise the second
        // shuffle would continue the sequence of the first.
        Current<Chance>().generator.seed(5);
        std::vector<int> numbers = Numbers(20);
        Shuffle(numbers);
        return numbers;
    };
    EXPECT_EQ(draw(), draw());
}

// ---- Ranges ----

TEST(RangeTest, InterpolatesAndIntersects) {
    const RangeInt range{0, 10};
    // Halves are rounded to the even neighbour.
    const std::pair<float, int> ratios[] = {{-1, 0}, {0.25f, 2}, {0.35f, 3}, {0.75f, 8}, {1.5f, 15}};
    // A ratio below 0 is clamped but one above 1 is not. The float 0.35f lies just below 0.35, so
    // the product is about 3.49999999 and gives 3; in float precision it would become 3.5 and
    // round to 4.
    for (const auto& [ratio, value] : ratios) EXPECT_EQ(range.Lerp(ratio), value) << ratio;
    EXPECT_EQ((RangeFloat{0, 10}.Lerp(1.5f)), 10);
    EXPECT_EQ((RangeFloat{0, 10}.Ratio(12)), 1);
    // A range without width has the ratio 0 instead of a division by zero.
    EXPECT_EQ((RangeInt{3, 3}.Ratio(3)), 0);
    EXPECT_FALSE((RangeInt{3, 5}.Contains(5.5)));
    // The middle, -1.5, is cut towards zero.
    EXPECT_EQ((RangeInt{-3, 0}.Center()), -1);

    // Sharing a single end point does not count as an intersection.
    EXPECT_EQ((RangeInt{0, 5}.Intersect({5, 9})), std::nullopt);
    // These numbers need exact integers: floats near 100000000 are 8 apart and would merge
    // neighbouring bounds.
    EXPECT_EQ((RangeLong{100000001, 100000009}.Intersect({100000005, 100000020})), (RangeLong{100000005, 100000009}));
}

TEST(RangeTest, IsIteratedInAscendingOrder) {
    std::vector<int> numbers;
    for (const int number : RangeInt{5, 2}) numbers.push_back(number);
    constexpr int Max = std::numeric_limits<int>::max();
    // The loop has to end at the highest int without stepping past it, which would overflow.
    for (const int number : RangeInt{Max, Max}) numbers.push_back(number);
    EXPECT_THAT(numbers, ElementsAre(2, 3, 4, 5, Max));
}

TEST(RangeTest, DrawsUpToTheLimitsOfIntegers) {
    constexpr int Min = std::numeric_limits<int>::min(), Max = std::numeric_limits<int>::max();
    EXPECT_EQ((RangeInt{Max, Max}.Random()), Max);
    const RangeInt all{Min, Max};
    EXPECT_TRUE(all.Contains(all.Random()));
    EXPECT_EQ(all.Center(), 0);
    // Multiples of the step are counted from the lower end, so 10 is out of reach.
    for (int i = 0; i < 50; ++i) EXPECT_THAT((RangeInt{0, 10}.GetRandom(3)), testing::AnyOf(0, 3, 6, 9));

    SeededRandom random(42), draws(42);
    EXPECT_EQ((RangeInt{1, 6}.Random(random)), draws.Next(1, 7));
    // Through a passed generator the upper end becomes an exclusive bound, as with 7 for a die,
    // and the highest int has no successor.
    EXPECT_THROW(all.Random(random), std::invalid_argument);
}

}  // namespace
