/*
 * Holds the random generator to exact numbers, so that a seed gives the same draws, shuffles and
 * picks everywhere. Fixed lists cover ordinary seeds, while a second implementation in 64-bit
 * integers is run beside the generator for very large ones. The lists also fix how many draws a
 * helper takes and in which order, so a change to either breaks them even if the results are just
 * as random. The range test at the end covers rounding, limits and overlap.
 */
#include "Core/Random/SeededRandom.h"

#include "Core/Random/Range.h"
#include "Support.h"

using namespace Core;

namespace {

struct Sequence {
    int32_t seed;
    std::vector<int32_t> steps;
};

TEST(SeededRandomTest, RepeatsItsSequencesAlsoWhereDifferencesWrap) {
    const Sequence sequences[] = {{0, {1559595546, 1755192844, 1649316166, 1198642031}},
                                  {42, {1434747710, 302596119, 269548474, 1122627734}},
                                  {-42, {1434747710, 302596119, 269548474, 1122627734}},
                                  {12345, {143337951, 150666398, 1663795458, 1097663221}}};
    for (const auto& [seed, steps] : sequences) {
        SeededRandom random(seed);
        for (const int32_t step : steps) EXPECT_EQ(random.Next(), step) << seed;
    }
    SeededRandom draws(42);
    std::vector<int32_t> numbers;
    for (int i = 0; i < 10; ++i) numbers.push_back(draws.Next(0, 100));
    // These are the draws above scaled to the range: 1434747710 / 2147483647 is about 0.668, which
    // gives 66, and 302596119 gives 14.
    EXPECT_THAT(numbers, ElementsAre(66, 14, 12, 52, 16, 26, 72, 51, 17, 76));
}

/// The same rules in wide integers that wrap by hand, for seeds so large that they matter.
TEST(SeededRandomTest, WrapsLikeThirtyTwoBitNumbers) {
    // Keeps the low 32 bits and reads them as signed, so 2147483648 becomes -2147483648.
    // Calculating in 64 bits first avoids signed overflow, which is undefined.
    const auto wrap = [](int64_t value) { return static_cast<int64_t>(static_cast<int32_t>(static_cast<uint64_t>(value))); };
    constexpr int64_t Modulus = 2147483647;
    for (const int32_t seed : {2147483647, std::numeric_limits<int32_t>::min(), 1999999999, -1712345678, 161803399}) {
        std::array<int64_t, 56> entries{};
        // The absolute value is taken in 64 bits because the smallest int32_t has no positive
        // counterpart. It is then capped, so that seed starts like 2147483647, with -1985680249.
        int64_t last = wrap(161803398 - std::min<int64_t>(std::abs(static_cast<int64_t>(seed)), Modulus)), next = 1;
        entries[55] = last;
        for (size_t i = 1; i < 55; ++i) {
            // 21 and 55 share no factor, so the places 21, 42, 8 and so on reach each of 1 to 54
            // once. Entry 55 is set beforehand and entry 0 stays unused.
            const size_t place = 21 * i % 55;
            entries[place] = next;
            next = wrap(last - next);
            if (next < 0) next = wrap(next + Modulus);
            last = entries[place];
        }
        for (int pass = 0; pass < 4; ++pass) {
            for (size_t i = 1; i < 56; ++i) {
                // Works in place: entry 1 subtracts the old entry 32, but entry 25 subtracts entry
                // 1 as already changed in this pass. The order of i therefore matters.
                entries[i] = wrap(entries[i] - entries[1 + (i + 30) % 55]);
                if (entries[i] < 0) entries[i] = wrap(entries[i] + Modulus);
            }
        }
        SeededRandom random(seed);
        size_t a = 0, b = 21;
        for (int step = 0; step < 200; ++step) {
            // Both places run from 1 to 55 and skip 0; the first draw uses entries 1 and 22.
            a = a % 55 + 1;
            b = b % 55 + 1;
            int64_t value = wrap(entries[a] - entries[b]);
            // Has to come before the negative case, and makes 2147483646 the largest possible
            // draw.
            if (value == Modulus) --value;
            if (value < 0) value = wrap(value + Modulus);
            entries[a] = value;
            ASSERT_EQ(random.Next(), value) << seed << " at " << step;
        }
    }
}

TEST(SeededRandomTest, ShufflesExactlyAndDrawsNothingForNothing) {
    std::vector<int> numbers(10);
    std::iota(numbers.begin(), numbers.end(), 0);
    std::vector<int> other = numbers;
    SeededRandom zero(0), answer(42);
    Shuffle(numbers, zero);
    Shuffle(other, answer);
    EXPECT_THAT(numbers, ElementsAre(7, 8, 1, 6, 5, 0, 9, 2, 3, 4));
    EXPECT_THAT(other, ElementsAre(6, 2, 3, 0, 5, 1, 8, 4, 7, 9));

    // Two generators with the same seed show whether a call drew anything. An empty list and a
    // shuffle of one element must not; picking from one element draws once, which fresh.Next()
    // makes up for.
    SeededRandom used(7), fresh(7);
    std::vector<int> empty, one{3};
    EXPECT_EQ(Random(empty, used), 0);
    Shuffle(one, used);
    EXPECT_EQ(used.Next(), fresh.Next());
    EXPECT_EQ(Random(one, used), 3);
    fresh.Next();
    EXPECT_EQ(used.Next(), fresh.Next());
}

TEST(SeededRandomTest, AWeightedPickLeavesOutWhatWeighsNothing) {
    const std::vector<std::pair<float, std::string>> dishes{{0, "none"}, {1, "soup"}, {2, "fish"}};
    const auto weight = [](const auto& dish) { return dish.first; };
    // The last argument is a point along the summed weights: soup covers 0 up to but not including
    // 1, fish the rest. The total, 3, still gives the last dish.
    EXPECT_EQ(WeightedRandom(dishes, weight, 0).second, "soup");
    EXPECT_EQ(WeightedRandom(dishes, weight, 1).second, "fish");
    EXPECT_EQ(WeightedRandom(dishes, weight, 3).second, "fish");
}

TEST(RangeTest, InterpolatesAndIntersects) {
    const RangeInt range{0, 10};
    // Halves go to the even number: 2.5 becomes 2 and 7.5 becomes 8. Past 1 the integer range goes
    // on to 15, while the float range stops at 10.
    EXPECT_EQ(range.Lerp(0.25f), 2);
    EXPECT_EQ(range.Lerp(0.75f), 8);
    EXPECT_EQ(range.Lerp(1.5f), 15);
    EXPECT_EQ((RangeFloat{0, 10}.Lerp(1.5f)), 10);
    EXPECT_EQ((RangeInt{3, 3}.Random()), 3);
    // Adding one to an inclusive upper limit would overflow here.
    EXPECT_EQ((RangeInt{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()}.Random()), std::numeric_limits<int>::max());
    // Ranges that merely touch in one number do not count as overlapping.
    EXPECT_EQ((RangeInt{0, 5}.Intersect({5, 9})), std::nullopt);
    EXPECT_EQ((RangeInt{0, 5}.Intersect({4, 9})), (RangeInt{4, 5}));
}

}  // namespace
