/*
 * Checks that keyframe curves and easings can be read from JSON, evaluated and written back. Read
 * turns JSON text into a curve of the wanted value type, which the tests then query with At for
 * blended values or Before for stepwise ones. Parse errors leave Read as exceptions, which the
 * rejection test relies on.
 */
#include "Engine/Basics/Curve.h"

#include "Engine/Basics/GeometryForms.h"
#include "Support.h"

namespace {

template<class T> Keyframes<T> Read(const char* json) {
    Keyframes<T> curve;
    JsonForm<Keyframes<T>>::Read(JsonTree::parse(json), curve, {.rejectsUnknownMembers = true});
    return curve;
}

TEST(CurveTest, EveryEasingRunsSmoothlyFromZeroToOne) {
    // The loop relies on InOutBounce having the highest number, so an easing numbered above it
    // would go untested.
    for (int number = 0; number <= static_cast<int>(Ease::InOutBounce); ++number) {
        const auto ease = static_cast<Ease>(number);
        EXPECT_NEAR(Evaluate(ease, 0), 0, 1e-5f) << number;
        EXPECT_NEAR(Evaluate(ease, 1), 1, 1e-5f) << number;
        for (float t = 0; t < 1; t += 0.01f)
            EXPECT_NEAR(Evaluate(ease, t), Evaluate(ease, t + 0.002f), 0.1f)
                << number << " is the number of an easing that jumps at " << t;
        Ease read{};
        JsonForm<Ease>::Read(JsonForm<Ease>::Write(ease, {}), read, {});
        EXPECT_EQ(read, ease);
    }
    EXPECT_GT(Evaluate(Ease::OutBack, 0.6f), 1.05f);
    EXPECT_LT(Evaluate(Ease::InCubic, 0.5f), Evaluate(Ease::InQuad, 0.5f));
}

struct Sample {
    const char* json;
    float time;
    float value;
};

TEST(CurveTest, ReadsItsShortForms) {
    // Without an easing or slopes a segment starts and ends flat: a quarter of the way from 1 to 3
    // gives 1 + 2 * 0.15625 = 1.3125. Keys may come unsorted, and of two keys at the same time the
    // later one counts.
    const Sample samples[] = {
        {"0.5", 7, 0.5f},
        {"\"outQuad\"", 0.5f, 0.75f},
        {"[[0, 1], [2, 3]]", -5, 1},
        {"[[0, 1], [2, 3]]", 9, 3},
        {"[[0, 1], [2, 3]]", 0.5f, 1.3125f},
        {"[[2, 3, \"linear\"], [0, 1]]", 0.5f, 1.5f},
        {"[[0, 0], [1, 1, \"in\"]]", 0.5f, 0.25f},
        {"[[0, 0, 1], [2, 2, 1]]", 0.5f, 0.5f},
        {"[[0, 0, 0, 4], [1, 0, -4, 0]]", 0.5f, 1},
        {"[[0, 5], [0, 1], [1, 1]]", 0, 1},
    };
    for (const auto& [json, time, value] : samples) EXPECT_NEAR(Read<float>(json).At(time), value, 1e-5f) << json;

    const auto curve = Read<float>("[[0, 0, 1, 2], [1, 5, \"outBack\"]]");
    EXPECT_EQ(Read<float>(JsonForm<Curve>::Write(curve, {}).dump().c_str()), curve);
}

TEST(CurveTest, SupportsVectorsColoursAndTexts) {
    EXPECT_EQ(Read<Vector2>("[3, 4]").At(1), (Vector2{3, 4}));
    EXPECT_EQ(Read<Vector2>("[[0, [0, 0]], [1, [2, 4], \"linear\"]]").At(0.5f), (Vector2{1, 2}));
    EXPECT_EQ(Read<Colour>("[[0, \"#000000\"], [1, \"#FFFFFF\"]]").At(0.5f), (Colour{0.5f, 0.5f, 0.5f}));
    const auto texts = Read<std::string>("[[0, \"open\"], [1, \"closed\"]]");
    // A time before the first key still yields that key, and a key counts from its exact time on.
    EXPECT_EQ(texts.Before(-1).value, "open");
    EXPECT_EQ(texts.Before(0.99f).value, "open");
    EXPECT_EQ(texts.Before(1).value, "closed");
}

TEST(CurveTest, RejectsInvalidCurves) {
    for (const char* json : {"[]", "[[0]]", "[[0, 1, \"outBcak\"]]", "[[0, 0], [1, true]]", "{}"})
        EXPECT_THROW(Read<float>(json), JsonException) << json;
}

}  // namespace
