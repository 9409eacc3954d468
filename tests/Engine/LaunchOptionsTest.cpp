/*
 * Checks the command line parser through the small Parse helper: a full mix of options, the time
 * limit when none is given, and a table of faulty command lines.
 */
#include "Engine/LaunchOptions.h"

#include "Support.h"

namespace {

LaunchOptions Parse(const std::vector<const char*>& arguments) { return LaunchOptions::Parse(arguments); }

TEST(LaunchOptionsTest, ReadsAllOptionsInAnyOrder) {
    // The value after "--shot" contains "=" and must still belong to that option, while a bare
    // "name=value" becomes a switch. Switches keep their written order.
    const LaunchOptions options = Parse({"level=24", "--size", "540x960", "--shot", "a=b.png", "--headless", "--scene",
                                         "gallery/widgets", "--seconds", "2.5", "editor=true"});
    EXPECT_TRUE(options.isHeadless);
    EXPECT_EQ(options.seconds, 2.5);
    EXPECT_EQ(options.shot, "a=b.png");
    EXPECT_EQ(options.scene, "gallery/widgets");
    EXPECT_EQ(options.size, (Vector2{540, 960}));
    EXPECT_THAT(options.switches, ElementsAre("level=24", "editor=true"));
}

TEST(LaunchOptionsTest, LimitsTheTimeOnlyWithoutAWindow) {
    EXPECT_EQ(Parse({}).seconds, 0);
    EXPECT_EQ(Parse({"--headless"}).seconds, 1);
}

TEST(LaunchOptionsTest, RejectsMistakes) {
    // Each row is one whole command line. "--level=24" fails although "level=24" is a valid
    // switch.
    const std::vector<std::vector<const char*>> mistakes = {
        {"--fast"},
        {"level"},
        {"--level=24"},
        {"--shot"},
        {"--seconds", "0"},
        {"--seconds", "2s"},
        {"--size", "540"},
        {"--size", "0x960"},
        {"--size", "540x9600"},
        {"--size", "540x960x"},
    };
    for (const auto& arguments : mistakes) EXPECT_THROW(Parse(arguments), std::invalid_argument) << arguments.back();
}

}  // namespace
