/*
 * These tests cover preferences, file writing, GUIDs, dialogs, the clipboard and the opening of
 * files and addresses. Failures are provoked with real obstacles: a truncated file, a directory
 * where a file should go, or a PATH that holds only a fake program. LogLines then shows how many
 * errors were reported. A new Preferences object is used to see what has reached the disk, as
 * opposed to what an existing object remembers.
 */
#include "Engine/Device/Device.h"

#include <unistd.h>
#include <cstdlib>
#include <fstream>

#include "Engine/Native/Native.h"
#include "Support.h"

namespace {

TEST(DeviceTest, PreferencesAreSavedAndADamagedFileCountsAsEmpty) {
    Preferences().Set("Language", "fr");
    // This number does not fit into 32 bits, so a narrower type anywhere on the way would change
    // it.
    Preferences().Set("Number", int64_t{1} << 40);
    EXPECT_EQ(Preferences().GetText("Language"), "fr");
    EXPECT_EQ(Preferences().GetNumber("Number"), int64_t{1} << 40);
    Preferences().Remove("Number");
    EXPECT_FALSE(Preferences().Has("Number"));

    // The temporary stream closes at the end of the statement, so the broken text is on disk
    // before it is read. The next lookup falls back to its default and logs one error.
    std::ofstream(Current<DataFolder>().Path() / "Preferences.json") << "{\"Lang";
    const LogLines log;
    EXPECT_EQ(Preferences().GetText("Language", "en"), "en");
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST(DeviceTest, FailedWriteIsRepeatedWhenAPreferenceIsSetAgain) {
    const LogLines log;
    const std::filesystem::path blocked = Current<DataFolder>().Path() / "Preferences.json.tmp";
    Preferences preferences;
    // A directory that has the name of the temporary file makes the write fail until it is
    // removed.
    std::filesystem::create_directory(blocked);
    preferences.Set("Language", "fr");
    EXPECT_EQ(log.errors.size(), 1u);
    std::filesystem::remove(blocked);
    // The value equals the one set before, but it never reached the disk, so it must not be
    // skipped as unchanged. The same holds for the second Remove below.
    preferences.Set("Language", "fr");
    EXPECT_EQ(Preferences().GetText("Language"), "fr");

    std::filesystem::create_directory(blocked);
    preferences.Remove("Language");
    std::filesystem::remove(blocked);
    preferences.Remove("Language");
    EXPECT_EQ(Preferences().GetText("Language"), "");
}

TEST(DeviceTest, FileIsWrittenEvenIfItsBackupFails) {
    const std::filesystem::path folder = Current<DataFolder>().Path(), file = folder / "file", backup = folder / "old";
    const LogLines log;
    WriteFileSafely(file, "1", backup);
    WriteFileSafely(file, "2", backup);
    EXPECT_EQ(ReadFile(backup), "1");
    std::filesystem::remove(backup);
    // A directory with content cannot simply be overwritten by a file, so making the backup fails.
    // The two writes that follow must still succeed and log one error between them.
    std::filesystem::create_directories(backup / "content");
    EXPECT_TRUE(log.errors.empty());
    WriteFileSafely(file, "3", backup);
    WriteFileSafely(file, "4", backup);
    EXPECT_EQ(ReadFile(file), "4");
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST(DeviceTest, NewGuidsHaveTheStandardForm) {
    // The fixed 4 is the version digit of a random GUID, and the digit from 8 to b holds its
    // variant bits.
    EXPECT_THAT(Current<Chance>().NewGuid(),
                testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
}

TEST(DeviceTest, WithoutAWindowDialogsReturnTheirLastButtonAndTheClipboardWorks) {
    const LogLines log;
    EXPECT_EQ(Current<Native>().Ask("Terms", "Read them?", {"View", "Ok"}).Result(), 1);
    Current<Native>().SetClipboard("soup");
    EXPECT_EQ(Current<Native>().Clipboard(), "soup");
}

TEST(DeviceTest, OpenFileReturnsWhetherAProgramOpenedIt) {
    // Copied into a string because setenv may invalidate the pointer that getenv returned.
    const std::string path = std::getenv("PATH");
    const std::filesystem::path folder = Current<DataFolder>().Path() / "programs";
    std::filesystem::create_directory(folder);
    // The search path now has just this empty folder, so xdg-open is missing until the loop below
    // writes a script there.
    setenv("PATH", folder.c_str(), 1);
    const auto opens = [] {
        const Task<bool> opening = Current<Native>().OpenFile("page.html");
        while (!opening.HasEnded()) {
            RunFor(0.01);
            usleep(10'000);  // the other program needs real time
        }
        return opening.Result();
    };
    EXPECT_FALSE(opens()) << "Without xdg-open, no file can be opened";
    for (const char* result : {"0", "3"}) {
        const auto program = folder / "xdg-open";
        // The script ends with the given status only if its argument is page.html. With another
        // argument the comparison fails and the status is 1, so the case "0" would fail too.
        std::ofstream(program) << "#!/bin/sh\n[ \"$1\" = page.html ] && exit " << result;
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        EXPECT_EQ(opens(), result == std::string("0"));
    }
    setenv("PATH", path.c_str(), 1);
}

TEST(DeviceTest, OnlyWebPagesAndMailAddressesCanBeOpened) {
    // The scheme is accepted in capitals as well. Among the refused addresses below, one has an
    // allowed scheme but contains a space.
    EXPECT_TRUE(IsOpenableAddress("HTTPS://example.org/a?b=c"));
    EXPECT_TRUE(IsOpenableAddress("mailto:cook@example.org"));
    for (const char* address : {"file:///etc/passwd", "/bin/sh", "https://a b", "", "javascript:alert(1)"})
        EXPECT_FALSE(IsOpenableAddress(address)) << address;
}

}  // namespace
