/*
 * Checks how files in the data folder are saved, loaded, moved, listed and deleted. Persistence
 * takes names relative to that folder and reports failure by false or an empty optional, whereas
 * WriteFileSafely works on full paths and throws. LogLines collects what is logged meanwhile, so
 * an expected absence can be told from a real error.
 */
#include "Core/Basics/Persistence.h"

#include "Engine/Device/Files.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(FilesTest, FileIsReadAsItWasWritten) {
    // The folders Dir and Sub do not exist yet; saving creates them.
    EXPECT_TRUE(Persistence::Save("Dir/Sub/File.json", "one\r\ntwo\n\nthree"));
    EXPECT_EQ(Persistence::Load("Dir/Sub/File.json"), "one\r\ntwo\n\nthree");
    EXPECT_THAT(*Persistence::LoadLines("Dir/Sub/File.json"), ElementsAre("one", "two", "", "three"));
    // The stored file begins with three bytes that Load leaves out of the text.
    EXPECT_EQ(Persistence::LoadBytes("Dir/Sub/File.json")->substr(3), Persistence::Load("Dir/Sub/File.json"));
    EXPECT_FALSE(Persistence::Exists("Dir/Sub/File.json.tmp"));
    EXPECT_TRUE(Persistence::Save("Empty", ""));
    // An empty file loads as an empty text, while a missing one gives no value at all.
    EXPECT_EQ(Persistence::Load("Empty"), "");
    EXPECT_EQ(Persistence::LoadAsync("Empty").Result(), "");
    EXPECT_THAT(*Persistence::LoadLinesAsync("Dir/Sub/File.json").Result(), ElementsAre("one", "two", "", "three"));
    EXPECT_EQ(Persistence::LoadLinesAsync("missing").Result(), std::nullopt);
}

TEST(FilesTest, MissingFilesAndConflictsAreReportedByTheResult) {
    const LogLines log;
    Persistence::Save("a", "A");
    Persistence::Save("b", "B");
    EXPECT_EQ(Persistence::Load("missing"), std::nullopt);
    EXPECT_FALSE(Persistence::Move("a", "b", false));
    EXPECT_FALSE(Persistence::Copy("missing", "b", true));
    EXPECT_TRUE(Persistence::Copy("a", "b", true));
    EXPECT_EQ(Persistence::Load("b"), "A");
    // Deleting a missing file counts as success, because afterwards the file does not exist either
    // way.
    EXPECT_TRUE(Persistence::Delete("missing"));
    EXPECT_TRUE(Persistence::Delete("missing", true));
    EXPECT_TRUE(log.errors.empty());

    // A folder with content stands where the file should go, so saving, loading and deleting that
    // name all fail.
    std::filesystem::create_directories(Persistence::FullPath("folder/inner"));
    EXPECT_FALSE(Persistence::Save("folder", "x"));
    EXPECT_EQ(Persistence::Load("folder"), std::nullopt);
    EXPECT_FALSE(Persistence::Save("folder", "x"));
    EXPECT_EQ(log.errors.size(), 1u);  // each kind of error is logged only once
    EXPECT_FALSE(Persistence::Delete("folder"));
    EXPECT_EQ(log.errors.size(), 2u);
}

TEST(FilesTest, ListsAndDeletesFilesByFilter) {
    for (const char* name : {"Q/Queue.0.txt", "Q/Queue.1.txt", "Q/Other.json", "Q/Sub/Queue.2.txt"}) {
        Persistence::Save(name, "");
    }
    EXPECT_THAT(Persistence::EnumerateFiles("Q", "*.txt"), ElementsAre("Queue.0", "Queue.1"));
    // The filter sees only files directly in Q: Queue.2.txt in Sub has the same extension and
    // survives.
    Persistence::DeleteDirectoryContent("Q",
                                        [](const std::filesystem::path& path) { return path.extension() == ".txt"; });
    EXPECT_TRUE(Persistence::Exists("Q/Other.json") && Persistence::Exists("Q/Sub/Queue.2.txt") &&
                !Persistence::Exists("Q/Queue.0.txt"));
    // Without a filter everything goes, including subfolders.
    Persistence::DeleteDirectoryContent("");
    EXPECT_TRUE(std::filesystem::is_empty(Current<DataFolder>().Path()));
    Persistence::DeleteDirectoryContent("missing");
}

TEST(FilesTest, FailedWriteLeavesTheFileAndItsBackupUnchanged) {
    const std::filesystem::path file = Persistence::FullPath("File"), backup = Persistence::FullPath("Backup");
    // Each write first preserves the previous content, so after two writes the file holds 2 and
    // the backup 1.
    WriteFileSafely(file, "1", backup);
    WriteFileSafely(file, "2", backup);
    // Writing to /dev/full fails on Linux as if the disk were full. The link makes the temporary
    // file lead there, so the error occurs before the real file is touched.
    std::filesystem::create_symlink("/dev/full", Persistence::FullPath("File.tmp"));
    EXPECT_THROW(WriteFileSafely(file, "3", backup), std::system_error);
    EXPECT_EQ(ReadFile(file), "2");
    EXPECT_EQ(ReadFile(backup), "1");
    // Only the file and its backup remain; the temporary entry is removed after the failure.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 2);
}

}  // namespace
