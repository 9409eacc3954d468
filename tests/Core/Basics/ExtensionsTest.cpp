/*
 * Checks helpers that convert and compare texts, and helpers that work on objects of the current
 * scene. The text tests compare plain inputs with outputs. The scene tests build a small hierarchy
 * first, and an object is matched with the camera whose layer mask contains its layer. Scrolling
 * takes time, so that test drives it with RunFor and looks at the state in between.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Core/Basics/TextExtensions.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(TextExtensionsTest, ConvertsNamesNumbersAndTexts) {
    EXPECT_EQ(ToSentenceCase("levelEditorTool"), "level editor tool");
    EXPECT_EQ(ToSentenceCase("save"), "save");
    // Only the first capital of a run is split off and lowered; the B after it stays as it is.
    // Snake case below treats ABC alike but lowers the rest too, giving a_bc.
    EXPECT_EQ(ToSentenceCase("showAB"), "show aB");
    EXPECT_EQ(ToSnakeCase("BuyTrick"), "buy_trick");
    EXPECT_EQ(ToSnakeCase("ABC"), "a_bc");
    // The sign does not count as a digit: -999 gets no separator, while -1234 is split before its
    // last three digits.
    const std::map<int64_t, std::string> groups{
        {0, "0"}, {999, "999"}, {-999, "-999"}, {-1234, "-1 234"}, {1000000, "1 000 000"}};
    for (const auto& [number, text] : groups) EXPECT_EQ(ToNumberGroups(number), text);
    // Channels are scaled to 255 and rounded: 0.5 gives 127.5, then 128, which is 80 in
    // hexadecimal. Alpha comes last.
    EXPECT_EQ(ToHexString({1, 0.5f, 0, 1}), "#FF8000FF");
    EXPECT_EQ(ReplaceZWSP("a&zwsp;b&wj;c"),
              "a\u200Bb\u2060"
              "c");
    // A fraction is rounded to a whole number before grouping, here with the half going away from
    // zero.
    EXPECT_EQ(ToNumberGroups(-1234.5), "-1 235");
    EXPECT_EQ(DecodeNewLines("a\\nb"), "a\nb");
    // The pairs \r\n and \n\r count as one line break each, as do a lone \r and a lone \n, so four
    // escapes come out.
    EXPECT_EQ(EncodeNewLines("a\r\nb\n\rc\rd\n"), R"(a\nb\nc\nd\n)");
    EXPECT_EQ(FirstCharToUpper("ärger"), "Ärger");
    EXPECT_THROW(FirstCharToUpper(""), std::invalid_argument);
    // The limit counts characters, not bytes: ü takes two bytes in UTF-8, yet "sü" stays visible
    // and only ß is wrapped in a transparent colour.
    EXPECT_EQ(ToOpacity("süß", 2), "sü<color=#00000000>ß</color>");
    EXPECT_EQ(RemoveEmoji("Käse-Fondue 2! 🧀 (süß) 寿司龥"), "Käse-Fondue 2!  (süß) 寿司龥");
}

TEST(TextExtensionsTest, NaturalCompareOrdersNumbersByTheirValue) {
    // Strictly ascending, which lets the loops below check each pair in both directions. Digits
    // compare by value, so item2 precedes item10; with equal values the one without a leading zero
    // comes first, a1 before a01.
    const std::vector<std::string> sorted{" ", "3", "a1", "a01", "abc", "abd", "item2", "item2b", "item10", "item10 b"};
    for (size_t i = 0; i < sorted.size(); ++i) {
        EXPECT_EQ(NaturalCompare(sorted[i], sorted[i]), 0);
        for (size_t j = i + 1; j < sorted.size(); ++j) {
            EXPECT_LT(NaturalCompare(sorted[i], sorted[j]), 0) << sorted[i] << " should come before " << sorted[j];
            EXPECT_GT(NaturalCompare(sorted[j], sorted[i]), 0) << sorted[i] << " should come before " << sorted[j];
        }
    }
}

TEST(TextExtensionsTest, ReadsWholeNumbersOnly) {
    const std::pair<const char*, int> numbers[] = {{"7", 7}, {" +12\n", 12}, {"-3", -3}, {"NaN", 0}};
    for (const auto& [text, number] : numbers) EXPECT_EQ(GetInt(text), number) << text;
    // Fractions, trailing letters and double signs are refused, and so is a number too large for
    // an int. Surrounding blanks and one sign are accepted above.
    for (const char* text : {"", " ", "1.5", "7up", "+-1", "99999999999"})
        EXPECT_THROW(GetInt(text), std::invalid_argument) << text;
}

TEST(TextExtensionsTest, ComparesColoursWithinATolerance) {
    // The limit itself is excluded, so with a tolerance of 0 even equal colours do not match.
    EXPECT_FALSE(ColorTest({1, 1, 1}, {1, 1, 1}, 0));
    // The green channels differ by 0.06, which passes at 2.1 and fails at 1.9. Alpha differs
    // completely here and has no influence.
    EXPECT_TRUE(ColorTest({1, 1, 1, 1}, {1, 0.94f, 1, 0}, 2.1f));
    EXPECT_FALSE(ColorTest({1, 1, 1}, {1, 0.94f, 1}, 1.9f));
}

// Adds a camera that shows a single layer: the mask has just that bit set, so layer 5 gives 32.
Camera& AddCamera(int layer, float size, Vector2 position) {
    SceneObject& object = Current<Scene>().Create("Camera");
    object.GetTransform().SetPosition(position);
    auto& camera = object.Add<Camera>();
    camera.Layers = 1u << layer;
    camera.OrthographicSize = size;
    return camera;
}

TEST(SceneExtensionsTest, ConvertsPositionsBetweenCameras) {
    AddCamera(0, 10, {0, 0});
    Camera& interface = AddCamera(5, 960, {1000, 0});
    SceneObject& block = Current<Scene>().Create("Block");
    SceneObject& panel = Current<Scene>().Create("Panel");
    panel.Layer = 5;
    panel.GetTransform().UseRect();
    panel.GetTransform().SetPosition({1000, 480});
    // OrthographicSize is half the visible height. The point lies 5 of 10 units above the centre
    // of the first camera, so it maps to 480 of 960 above the centre of the second, which stands
    // at x = 1000. From the bottom that is 0.75 of the height.
    EXPECT_EQ(ConvertWorldPosition({0, 5}, block, panel), (Vector2{1000, 480}));
    EXPECT_EQ(GetViewportPosition(panel), (Vector2{0.5f, 0.75f}));
    EXPECT_TRUE(ContainsScreenPoint(panel, {540, 1440}));
    EXPECT_FALSE(ContainsScreenPoint(panel, {540, 1300}));

    // One unit of this camera equals one pixel on a screen 1080 wide, so the left edge lies at
    // 1000 - 540 = 460, and the middle of the screen at height 0.
    EXPECT_EQ(ScreenToWorldRect(interface, {{0, 960}, {1080, 960}}), (Rect{{460, 0}, {1080, 960}}));

    // The width decides here: half of 108 is 54, and 54 * 1920 / 1080 = 96, far more than the 10
    // that the height needs. The camera also moves to the centre of the rectangle.
    FitOrthographicCameraWithWorldRect(interface, {{0, 0}, {108, 20}});
    EXPECT_FLOAT_EQ(interface.OrthographicSize, 96);
    EXPECT_EQ(interface.GetTransform().Position(), (Vector2{54, 10}));
    panel.Layer = 9;
    // No camera shows layer 9, which is an error and not an empty result.
    EXPECT_THROW(GetCamera(panel), std::logic_error);
}

TEST(SceneExtensionsTest, CountsActiveChildren) {
    Scene& scene = Current<Scene>();
    SceneObject& root = scene.Create("Root");
    SceneObject& shown = scene.Create("Shown", &root);
    SceneObject& hidden = scene.Create("Hidden", &root);
    // Shown gets two children and Hidden gets one.
    for (SceneObject* parent : {&shown, &shown, &hidden}) scene.Create("Child", parent);
    hidden.SetActive(false);
    root.SetActive(false);
    // The object's own flag counts, not that of its parents, so Shown is counted under an inactive
    // root. The recursive count is Shown plus its two children; the child of Hidden is left out
    // because its parent is inactive.
    EXPECT_EQ(GetActiveChildCount(root), 1);
    EXPECT_EQ(GetActiveChildCount(root, true), 3);
}

TEST(SceneExtensionsTest, HorizontalProgressFillsPartOfTheWidth) {
    SceneObject& background = Current<Scene>().Create("Background");
    background.GetTransform().UseRect();
    background.GetTransform().SetSize({200, 20});
    SceneObject& bar = Current<Scene>().Create("Bar", &background);
    bar.GetTransform().Stretch();
    // The value is limited to the range 0 to 1 and multiplied by the parent's width of 200, so
    // 0.25 gives 50 and 1.5 gives 200.
    for (const auto& [value, width] : {std::pair(0.25f, 50.0f), std::pair(-0.5f, 0.0f), std::pair(1.5f, 200.0f)}) {
        SetHorizontalProgress(bar, value);
        EXPECT_EQ(bar.GetTransform().Size(), (Vector2{width, 20}));
    }
    EXPECT_THROW(SetHorizontalProgress(background, 1), std::logic_error);
}

TEST(SceneExtensionsTest, ScrollsAnItemToTheCentreIfTheContentAllows) {
    Scene& scene = Current<Scene>();
    SceneObject& object = scene.Create("View");
    object.GetTransform().UseRect();
    SceneObject& content = scene.Create("Content", &object);
    content.GetTransform().UseRect();
    content.GetTransform().SetSize({100, 500});
    std::vector<Link<SceneObject>> items;
    for (int i = 0; i < 5; ++i) {
        SceneObject& item = scene.Create("Item", &content);
        item.GetTransform().UseRect();
        // Places the items from top to bottom at 200, 100, 0, -100 and -200 within the content.
        item.GetTransform().SetLocalPosition({0, 200.0f - 100 * static_cast<float>(i)});
        items.push_back(&item);
    }
    auto& view = object.Add<ScrollView>();
    view.Content = &content;
    view.SetPosition({0, 1});

    // Runs for longer than 0.4 and at most 0.8 seconds, as the checks on both sides show. Position
    // 1 is the top, so scrolling down lowers y.
    const Task<> moving = CenterOnItemAsync(&view, items[3]);
    RunFor(0.4);
    EXPECT_FALSE(moving.HasEnded());
    EXPECT_LT(view.Position().y, 1);
    RunFor(0.4);
    EXPECT_TRUE(moving.HasSucceeded());
    EXPECT_NEAR(items[3]->GetTransform().Position().y, 0, 0.1);

    // The last item lies at the lower end, so the view ends at 0, the bottom of the content.
    CenterOnItemAsync(&view, items[4]).Forget();
    RunFor(0.8);
    EXPECT_NEAR(view.Position().y, 0, 0.001);

    // The second argument lists the children to keep; the other four are destroyed.
    DestroyChildren(content, {items[1].Get()});
    EXPECT_EQ(content.Children().size(), 1u);
}

}  // namespace
