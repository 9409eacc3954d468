/*
 * Checks where automation switches come from and who gets them. The tests write argument files and
 * launch options, run the installer on a new container, and read the values through
 * IAutomationEnvironment. The sources must be in place before StartWithSwitches, which installs
 * and builds in one go.
 */
#include "Core/Start/Automation.h"

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Polymorph.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/LaunchOptions.h"
#include "Support.h"

using namespace Core;

namespace {

const ClassInfo& Installer() { return *Classes::Find("AutomationInstaller"); }

std::shared_ptr<Container> StartWithSwitches() {
    const auto container = Container::Create();
    const auto installer = container->Make(Installer());
    CastShared<IProjectInstaller>(installer)->InstallBindings(*container);
    container->Build();
    return container;
}

TEST(AutomationTest, FirstSourceOfASwitchTakesPrecedence) {
    Persistence::Save("Args.json", R"({"no_ads": true, "speed": 5, "odd": " FALSE ", "half": 0.5})");
    // Two lines give no usable switch: a=b=c has a second equals sign, and the blank before the
    // equals sign keeps bare from being found as a key. Blanks around a value do no harm, as seed
    // shows.
    Persistence::Save("Args.txt", "no_ads=false\na=b=c\n bare = 7\nlives=\nseed= -5 ");
    const char* arguments[] = {"level=24", "--headless", "speed=12"};
    Context::Get().Set(std::make_shared<LaunchOptions>(LaunchOptions::Parse(arguments)));
    const LogLines log;
    const auto container = StartWithSwitches();
    const auto& switches = container->Resolve<IAutomationEnvironment>();
    EXPECT_EQ(switches.GetInt("level", 1), 24);
    EXPECT_TRUE(switches.GetBool(AutomationParameters::NO_ADS, false));
    EXPECT_FALSE(switches.GetBool("odd", true));
    // The value 12 is no boolean, so the fallback comes back.
    EXPECT_TRUE(switches.GetBool("speed", true));
    EXPECT_EQ(switches.GetInt("speed", 5), 12);
    EXPECT_EQ(switches.GetInt("seed", 5), -5);
    for (const char* key : {"half", "lives", "bare", "missing"}) EXPECT_EQ(switches.GetInt(key, 5), 5) << key;
    EXPECT_EQ(switches.GetString("a", "none"), "none");
    EXPECT_EQ(switches.GetString("no_ads", ""), "True");
    EXPECT_THAT(log.others, testing::Contains("[Environment] speed: 12"));
}

TEST(AutomationTest, PlayersHaveNoSwitchesAndADamagedFileIsIgnored) {
    Persistence::Save("Args.json", "[1]");
    const LogLines log;
    EXPECT_NE(StartWithSwitches()->TryResolve<IAutomationEnvironment>(), nullptr);
    // Without Admin the interface stays unbound, while the damaged file above, an array instead of
    // an object, still left it bound.
    Current<Constants>().Admin = false;
    EXPECT_EQ(StartWithSwitches()->TryResolve<IAutomationEnvironment>(), nullptr);
}

}  // namespace
