/*
 * Checks how remote values cover the local ones and how the local ones return. The first test
 * loads settings from a JSON file and updates them from a small repository, where Update tells
 * whether the values in effect changed. The second works on the configuration alone: Set stages
 * values and Apply makes them current.
 */
#include "Core/Services/RemoteConfig/RemoteConfig.h"

#include "Engine/Device/Device.h"
#include "Support.h"

using namespace Core;

namespace {

class MenuConfig final : public RemoteConfig<MenuConfig> {
    DESCRIBED(MenuConfig)
public:
    int price = 1;
    static std::shared_ptr<MenuConfig> WithPrice(int price) {
        const auto config = std::make_shared<MenuConfig>();
        config->price = price;
        return config;
    }
};
DESCRIBE(MenuConfig) {
    is.A<RemoteConfig<MenuConfig>>();
    is.Stored<&MenuConfig::price>("Price");
}

class MenuSettings final : public RemoteConfigSettings<MenuConfig> {
    DESCRIBED(MenuSettings)
};
DESCRIBE(MenuSettings) { is.A<RemoteConfigSettings<MenuConfig>>(); }

class Repository final : public IRemoteConfigRepository {
public:
    std::shared_ptr<MenuConfig> menu;

protected:
    std::shared_ptr<Object> Get(const std::string& key, const ClassInfo&) override {
        // A null menu stands for a server that has no such record.
        return key == "MenuConfig" ? menu : nullptr;
    }
};

TEST(RemoteConfigTest, RemoteValuesApplyUntilTheyAreRemoved) {
    // The price of 2 differs from the class default of 1, so a file that was not read would be
    // noticed.
    WriteFileSafely(Current<DataFolder>().Path() / "menu.json", R"({"$type": "MenuSettings", "Config": {"Price": 2}})");
    Context::Get().Set(std::make_shared<Assets>(std::vector{Current<DataFolder>().Path()}));
    const auto settings = Current<Assets>().Load<MenuSettings>("menu");
    Repository repository;
    EXPECT_FALSE(settings->Update(nullptr) || settings->Update(&repository));
    EXPECT_EQ(settings->Config()->price, 2);

    repository.menu = MenuConfig::WithPrice(3);
    EXPECT_TRUE(settings->Update(&repository));
    EXPECT_EQ(settings->Config()->price, 3);
    // A new object with an equal price: the comparison goes by content, not by pointer.
    repository.menu = MenuConfig::WithPrice(3);
    EXPECT_FALSE(settings->Update(&repository));  // the same content

    // Without a repository the remote price is dropped, which counts as a change from 3 back to 2.
    EXPECT_TRUE(settings->Update(nullptr));
    EXPECT_EQ(settings->Config()->price, 2);
    settings->SerializeSettings();
    EXPECT_EQ(Json::Parse(Current<Native>().Clipboard())["MenuConfig"]["Price"], 2);
}

TEST(RemoteConfigTest, StagedValuesStayWhenTheCurrentOnesAreSetAgain) {
    const auto config = std::make_shared<MenuConfig>();
    config->Set(MenuConfig::WithPrice(5));
    config->Apply();
    config->Set(MenuConfig::WithPrice(6));
    // Price 5 is already current, so setting it again does nothing and leaves the staged 6 for the
    // next Apply.
    config->Set(MenuConfig::WithPrice(5));
    EXPECT_TRUE(config->Pending());
    config->Apply();
    EXPECT_EQ(config->Get()->price, 6);
    EXPECT_EQ(config->Get()->Hash().size(), 32u);
}

}  // namespace
