/*
 * Tests references to assets, which can be written as a GUID or as an address, and checks that the
 * addresses in the game's own files lead somewhere. The first test sets up two small assets that
 * refer to each other; the others use the assets that the test environment provides.
 */
#include "Core/Basics/AssetReference.h"

#include <regex>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Engine/Device/Device.h"
#include "Support.h"

using namespace Core;

namespace {

// Declared in advance because the base class of Spice already needs the reference type.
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
    // Salt names pepper by its address and pepper names salt by its GUID, so both forms are read.
    WriteFileSafely(folder / "spices/salt.json", R"({"$type": "Spice", "$guid": "7f3a", "GoesWith": "spices/pepper"})");
    WriteFileSafely(folder / "spices/pepper.json", R"({"$type": "Spice", "$guid": "91c0", "GoesWith": "7f3a"})");
    Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));

    const auto salt = Current<Assets>().Load<const Spice>("spices/salt");
    const SpiceReference reference = *salt;
    EXPECT_EQ(reference, SpiceReference("7f3a"));
    EXPECT_EQ(reference.AssetName(), "salt");
    EXPECT_EQ(salt->goesWith, SpiceReference("91c0"));
    // Going from salt to pepper and back has to end at the same object, not at a second copy.
    EXPECT_EQ(salt->goesWith.Load()->goesWith.Load(), salt);
    EXPECT_EQ(Json::Serialize(std::vector{reference, SpiceReference(), SpiceReference("")}), R"(["7f3a",null,""])");
    EXPECT_THROW(Json::Deserialize<SpiceReference>("12"), JsonException);
}

TEST(AssetReferenceTest, CanBeValidWithoutNamingAnExistingAsset) {
    const SpiceReference none, blank(" "), lost("lost"), other("settings/build");
    EXPECT_FALSE(IsReferenceValid(none) || IsReferenceValid(blank));
    // Validity only concerns the text of the reference; whether there is such an asset is a
    // separate question.
    EXPECT_TRUE(IsReferenceValid(lost) && !IsReferenceExist(lost));
    EXPECT_FALSE(IsReferenceExist(other)) << "An asset of another type should not count as existing";
    EXPECT_TRUE(IsReferenceExist(AssetReference<BuildConstants>("settings/build")));
    EXPECT_NE(none, SpiceReference(""));
}

/// Many addresses are only looked up late in the game.
TEST(AssetReferenceTest, EveryAddressInTheAssetFilesExists) {
    const Assets& assets = Current<Assets>();
    // Needs at least one slash: "streak/window" matches, "Timer" does not.
    const std::regex address("[a-z0-9-]+(/[A-Za-z0-9_.-]+)+");
    size_t count = 0;
    // The lambda gets itself as a parameter, as it cannot refer to its own name while it is being
    // defined.
    const auto check = [&](const auto& self, const JsonTree& node, const std::string& file) -> void {
        if (node.is_structured()) {
            for (const JsonTree& child : node) self(self, child, file);
        }
        const std::string text = node.is_string() ? node.get<std::string>() : "";
        // Text that merely looks like an address is skipped if no asset lies under its first
        // folder. The match comes first, so a slash is certain to be found.
        if (!std::regex_match(text, address) || assets.Under(text.substr(0, text.find('/') + 1)).empty()) return;
        ++count;
        EXPECT_TRUE(assets.Has(text)) << file << " refers to a missing asset: " << text;
    };
    for (const Assets::Entry* entry : assets.Under("")) {
        if (entry->file.extension() == ".json")
            check(check, JsonTree::parse(ReadFile(entry->file).value(), nullptr, true, true), entry->address);
    }
    // Without this the test would also pass if no files or addresses were found.
    EXPECT_GT(count, 1000u);
}

}  // namespace
