/*
 * Checks how sprites are found by reference, loaded into components and requested by atlas. The
 * tests compare results with sprites loaded directly from Assets. Unfinished tasks matter here:
 * several are started before the loop steps or an atlas is registered, and only then are their
 * results read.
 */
#include "Core/Basics/Json/Json.h"
#include "Core/Toolbox/AtlasedSpriteReference.h"
#include "Core/Toolbox/LoadAsset.h"
#include "Core/Toolbox/SpriteAtlasProvider.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(AtlasedSpriteReferenceTest, IsWrittenWithItsAtlas) {
    const auto reference = Json::Deserialize<AtlasedSpriteReference>("\"art/level:block-0\"");
    EXPECT_EQ(reference.Load(), Current<Assets>().Load<const Sprite>("art/level/block-0"));
    EXPECT_EQ(Json::Serialize(reference), "\"art/level:block-0\"");
    const LogLines log;
    // Text without a colon, or with two, gives an empty reference and logs one error instead of
    // throwing.
    for (const char* text : {"\"G\"", "\"G:S:X\""})
        EXPECT_EQ(Json::Deserialize<AtlasedSpriteReference>(text), AtlasedSpriteReference());
    EXPECT_EQ(log.errors.size(), 2u);
}

TEST(LoadAssetTest, KeepsTheNewestSpriteEvenIfALaterLoadFails) {
    const AssetReference<Sprite> first("art/level/block-0"), second("art/level/block-1"), missing("art/nothing");
    auto& image = Current<Scene>().Create("Picture").Add<Image>();
    // All three loads overlap on one image. The second must win over the first, and the failing
    // third must not clear it.
    const Task<> older = LoadAsset(image, first), newer = LoadAsset(image, second), failing = LoadAsset(image, missing);
    auto& lost = Current<Scene>().Create("Lost").Add<SpriteRenderer>();
    const Task<> late = LoadAsset(lost, first);
    // The target disappears while its load is pending; the task still has to succeed.
    lost.Owner().Destroy();
    Current<Loop>().Step(0);
    EXPECT_TRUE(older.HasSucceeded() && newer.HasSucceeded() && late.HasSucceeded());
    EXPECT_EQ(image.sprite, second.Load());
    EXPECT_THROW(failing.Result(), std::runtime_error);
}

TEST(SpriteAtlasProviderTest, RequestsWaitUntilTheirAtlasIsRegistered) {
    SpriteAtlasProvider atlases;
    // An atlas is matched by the whole last part of its path: "level" fits "art/level", but "evel"
    // does not, although the path ends in it.
    const Task<SpriteAtlas> early = atlases.Request("level"), part = atlases.Request("evel");
    atlases.Register(std::make_shared<AtlasProvider>("home", std::vector<std::string>{"art/home"}));
    EXPECT_FALSE(early.HasEnded());
    atlases.Register(std::make_shared<AtlasProvider>("board", std::vector<std::string>{"art/level"}));
    EXPECT_EQ(early.Result().at("block-0"), Current<Assets>().Load<const Sprite>("art/level/block-0"));
    EXPECT_FALSE(part.HasEnded());
    atlases.Unregister("board");
    EXPECT_FALSE(atlases.Request("level").HasEnded());
}

}  // namespace
