#include "Engine/Device/Device.h"

#include <fstream>

#include "Engine/Native/Native.h"
#include "Support.h"

namespace {

TEST(DeviceTest, PreferencesOutlastTheProgramAndADamagedFile) {
    Preferences().Set("Language", "fr");
    Preferences().Set("Number", int64_t{1} << 40);
    EXPECT_EQ(Preferences().GetText("Language"), "fr");
    EXPECT_EQ(Preferences().GetNumber("Number"), int64_t{1} << 40);
    Preferences().Remove("Number");
    EXPECT_FALSE(Preferences().Has("Number"));

    std::ofstream(Current<DataFolder>().Path() / "Preferences.json") << "{\"Lang";
    const LogLines log;
    EXPECT_EQ(Preferences().GetText("Language", "en"), "en");
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST(DeviceTest, APreferenceThatCouldNotBeWrittenIsWrittenTheNextTime) {
    const LogLines log;
    const std::filesystem::path blocked = Current<DataFolder>().Path() / "Preferences.json.tmp";
    Preferences preferences;
    std::filesystem::create_directory(blocked);
    preferences.Set("Language", "fr");
    EXPECT_EQ(log.errors.size(), 1u);
    std::filesystem::remove(blocked);
    preferences.Set("Language", "fr");
    EXPECT_EQ(Preferences().GetText("Language"), "fr");
}

TEST(DeviceTest, AFileIsWrittenAlsoWhenTheOneBeforeCannotBeKeptAndThatIsToldOnce) {
    const std::filesystem::path folder = Current<DataFolder>().Path(), file = folder / "file", before = folder / "old";
    const LogLines log;
    WriteFileSafely(file, "1", before);
    WriteFileSafely(file, "2", before);
    EXPECT_EQ(ReadFile(before), "1");
    std::filesystem::remove(before);
    std::filesystem::create_directories(before / "full");
    EXPECT_TRUE(log.errors.empty());
    WriteFileSafely(file, "3", before);
    WriteFileSafely(file, "4", before);
    EXPECT_EQ(ReadFile(file), "4");
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST(DeviceTest, AGuidHasItsUsualForm) {
    EXPECT_THAT(Current<Chance>().NewGuid(),
                testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
}

TEST(DeviceTest, WithoutAWindowTheLastButtonIsPressedAndTheClipboardWorks) {
    const LogLines log;
    EXPECT_EQ(Current<Native>().Ask("Terms", "Read them?", {"View", "Ok"}).Result(), 1);
    Current<Native>().SetClipboard("soup");
    EXPECT_EQ(Current<Native>().Clipboard(), "soup");
}

TEST(DeviceTest, OnlyPagesAndMailAreOpened) {
    EXPECT_TRUE(IsOpenableAddress("HTTPS://example.org/a?b=c"));
    EXPECT_TRUE(IsOpenableAddress("mailto:cook@example.org"));
    for (const char* address : {"file:///etc/passwd", "/bin/sh", "https://a b", "", "javascript:alert(1)"})
        EXPECT_FALSE(IsOpenableAddress(address)) << address;
}

}  // namespace
