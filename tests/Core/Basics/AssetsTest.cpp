#include "Core/Basics/AssetReference.h"

#include <regex>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Toolbox/AtlasedSpriteReference.h"
#include "Core/Toolbox/LoadAsset.h"
#include "Core/Toolbox/SpriteAtlasProvider.h"
#include "Engine/Device/Device.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

using namespace Core;

namespace {

class Spice;
using SpiceReference = AssetReference<Spice>;

class Spice final : public AddressableConfigAsset<SpiceReference> {
    DESCRIBED(Spice)
public:
    SpiceReference goesWith;
};
DESCRIBE(Spice) {
    is.A<DataAsset>();
    is.Stored<&Spice::goesWith>("GoesWith");
}

TEST(AssetReferenceTest, IsWrittenAsAGuidEvenIfReadFromAnAddress) {
    const auto folder = Current<DataFolder>().Path() / "assets";
    std::filesystem::create_directories(folder / "spices");
    WriteFileSafely(folder / "spices/salt.json", R"({"$type": "Spice", "$guid": "7f3a", "GoesWith": "spices/pepper"})");
    WriteFileSafely(folder / "spices/pepper.json", R"({"$type": "Spice", "$guid": "91c0", "GoesWith": "7f3a"})");
    Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));

    const auto salt = Current<Assets>().Load<const Spice>("spices/salt");
    const SpiceReference reference = *salt;
    EXPECT_EQ(reference, SpiceReference("7f3a"));
    EXPECT_EQ(reference.AssetName(), "salt");
    EXPECT_EQ(salt->goesWith, SpiceReference("91c0"));
    EXPECT_EQ(salt->goesWith.Load()->goesWith.Load(), salt);
    EXPECT_EQ(Json::Serialize(std::vector{reference, SpiceReference(), SpiceReference("")}), R"(["7f3a",null,""])");
    EXPECT_THROW(Json::Deserialize<SpiceReference>("12"), JsonException);
}

TEST(AssetReferenceTest, CanBeValidWithoutNamingAnExistingAsset) {
    const SpiceReference none, blank(" "), lost("lost"), other("settings/build");
    EXPECT_FALSE(IsReferenceValid(none) || IsReferenceValid(blank));
    EXPECT_TRUE(IsReferenceValid(lost) && !IsReferenceExist(lost));
    EXPECT_FALSE(IsReferenceExist(other)) << "An asset of another type should not count as existing";
    EXPECT_TRUE(IsReferenceExist(AssetReference<BuildConstants>("settings/build")));
    EXPECT_NE(none, SpiceReference(""));
}

TEST(AssetReferenceTest, AtlasedSpriteIsWrittenWithItsAtlas) {
    const auto reference = Json::Deserialize<AtlasedSpriteReference>("\"art/level:block-0\"");
    EXPECT_EQ(reference.Load(), Current<Assets>().Load<const Sprite>("art/level/block-0"));
    EXPECT_EQ(Json::Serialize(reference), "\"art/level:block-0\"");
    const LogLines log;
    for (const char* text : {"\"G\"", "\"G:S:X\""})
        EXPECT_EQ(Json::Deserialize<AtlasedSpriteReference>(text), AtlasedSpriteReference());
    EXPECT_EQ(log.errors.size(), 2u);
}

/// Many addresses are only looked up late in the game.
TEST(AssetReferenceTest, EveryAddressInTheAssetFilesExists) {
    const Assets& assets = Current<Assets>();
    const std::regex address("[a-z0-9-]+(/[A-Za-z0-9_.-]+)+");
    size_t count = 0;
    const auto check = [&](const auto& self, const JsonTree& node, const std::string& file) -> void {
        if (node.is_structured()) {
            for (const JsonTree& child : node) self(self, child, file);
        }
        const std::string text = node.is_string() ? node.get<std::string>() : "";
        if (!std::regex_match(text, address) || assets.Under(text.substr(0, text.find('/') + 1)).empty()) return;
        ++count;
        EXPECT_TRUE(assets.Has(text)) << file << " refers to a missing asset: " << text;
    };
    for (const Assets::Entry* entry : assets.Under("")) {
        if (entry->file.extension() == ".json")
            check(check, JsonTree::parse(ReadFile(entry->file).value(), nullptr, true, true), entry->address);
    }
    EXPECT_GT(count, 1000u);
}

TEST(LoadAssetTest, KeepsTheNewestSpriteEvenIfALaterLoadFails) {
    const AssetReference<Sprite> first("art/level/block-0"), second("art/level/block-1"), missing("art/nothing");
    auto& image = Current<Scene>().Create("Picture").Add<Image>();
    const Task<> older = LoadAsset(image, first), newer = LoadAsset(image, second), failing = LoadAsset(image, missing);
    auto& lost = Current<Scene>().Create("Lost").Add<SpriteRenderer>();
    const Task<> late = LoadAsset(lost, first);
    lost.Owner().Destroy();
    Current<Loop>().Step(0);
    EXPECT_TRUE(older.HasSucceeded() && newer.HasSucceeded() && late.HasSucceeded());
    EXPECT_EQ(image.sprite, second.Load());
    EXPECT_THROW(failing.Result(), std::runtime_error);
}

TEST(SpriteAtlasProviderTest, RequestsWaitUntilTheirAtlasIsRegistered) {
    SpriteAtlasProvider atlases;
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
