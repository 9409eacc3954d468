#include "Core/Basics/Extensions/SceneExtensions.h"
#include "Core/Basics/Extensions/TextExtensions.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(TextExtensionsTest, ChangesTheFormOfNamesAndNumbers) {
    EXPECT_EQ(ToSentenceCase("levelEditorTool"), "level editor tool");
    EXPECT_EQ(ToSentenceCase("save"), "save");
    EXPECT_EQ(ToSnakeCase("BuyTrick"), "buy_trick");
    EXPECT_EQ(ToSnakeCase("ABC"), "a_bc");
    const std::map<int64_t, std::string> groups{
        {0, "0"}, {999, "999"}, {-999, "-999"}, {-1234, "-1 234"}, {1000000, "1 000 000"}};
    for (const auto& [number, text] : groups) EXPECT_EQ(ToNumberGroups(number), text);
    EXPECT_EQ(ToHexString({1, 0.5f, 0, 1}), "#FF8000FF");
    EXPECT_EQ(ReplaceZWSP("a&zwsp;b&wj;c"),
              "a\u200Bb\u2060"
              "c");
    EXPECT_EQ(DecodeNewLines("a\\nb"), "a\nb");
}

Camera& AddCamera(int layer, float size, Vector2 position) {
    SceneObject& object = Current<Scene>().Create("Camera");
    object.GetTransform().SetPosition(position);
    auto& camera = object.Add<Camera>();
    camera.Layers = 1u << layer;
    camera.OrthographicSize = size;
    return camera;
}

TEST(SceneExtensionsTest, CarriesPlacesFromOneCameraToAnother) {
    AddCamera(0, 10, {0, 0});
    Camera& interface = AddCamera(5, 960, {1000, 0});
    SceneObject& block = Current<Scene>().Create("Block");
    SceneObject& panel = Current<Scene>().Create("Panel");
    panel.Layer = 5;
    panel.GetTransform().UseRect();
    panel.GetTransform().SetPosition({1000, 480});
    EXPECT_EQ(ConvertWorldPosition({0, 5}, block, panel), (Vector2{1000, 480}));
    EXPECT_EQ(GetViewportPosition(panel), (Vector2{0.5f, 0.75f}));
    EXPECT_TRUE(ContainsScreenPoint(panel, {540, 1440}));
    EXPECT_FALSE(ContainsScreenPoint(panel, {540, 1300}));

    FitOrthographicCameraWithWorldRect(interface, {{0, 0}, {108, 20}});
    EXPECT_FLOAT_EQ(interface.OrthographicSize, 96);
    EXPECT_EQ(interface.GetTransform().Position(), (Vector2{54, 10}));
    panel.Layer = 9;
    EXPECT_THROW(GetCamera(panel), std::logic_error);
}

TEST(SceneExtensionsTest, ScrollsAnItemToTheMiddleAsFarAsTheContentGoes) {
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
        item.GetTransform().SetLocalPosition({0, 200.0f - 100 * static_cast<float>(i)});
        items.push_back(&item);
    }
    auto& view = object.Add<ScrollView>();
    view.Content = &content;
    view.SetPosition({0, 1});

    const Task<> moving = CenterOnItemAsync(&view, items[3]);
    RunFor(0.4);
    EXPECT_FALSE(moving.HasEnded());
    EXPECT_LT(view.Position().y, 1);
    RunFor(0.4);
    EXPECT_TRUE(moving.HasSucceeded());
    EXPECT_NEAR(items[3]->GetTransform().Position().y, 0, 0.1);

    CenterOnItemAsync(&view, items[4]).Forget();
    RunFor(0.8);
    EXPECT_NEAR(view.Position().y, 0, 0.001);

    DestroyChildren(content, {items[1].Get()});
    EXPECT_EQ(content.Children().size(), 1u);
}

}  // namespace
