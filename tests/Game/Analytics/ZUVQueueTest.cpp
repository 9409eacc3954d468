/*
 * Checks that the queue of analytics lines survives failed writes and kills without losing what
 * was saved. Lines go in through Add, reach the disk with Save, come out joined in TakeBatch and
 * are removed by ConfirmBatch. Most checks use consecutive numbers as lines, so that a gap shows,
 * and a second queue opened on the same folder sees only what is on disk.
 */
#include "Core/Services/Analytics/ZUVQueue.h"

#include <fmt/format.h>

#include <fstream>
#include <set>

#include "Engine/Device/Files.h"
#include "Game/GameFixture.h"

namespace {

class ZUVQueueTest : public GameFixture {
protected:
    /// Returns `count` consecutive numbers as lines, beginning with `from`.
    static std::vector<std::string> Lines(int from, int count) {
        std::vector<std::string> lines;
        for (int line = from; line < from + count; ++line) lines.push_back(std::to_string(line));
        return lines;
    }
    /// Returns the number of lines in each existing file of the queue.
    std::map<int, int> Files() const {
        std::map<int, int> counts;
        for (int number = 0; number < 9; ++number) {
            if (const auto text = ReadFile(folder / fmt::format("Queue.{}.txt", number)))
                counts[number] = static_cast<int>(std::ranges::count(*text, '\n'));
        }
        return counts;
    }
    static std::vector<int> NumbersOf(std::string batch) {
        std::vector<int> numbers;
        // stoi reads the number up to the separator; erase then drops it together with the
        // separator's four characters.
        for (size_t end = 0; !batch.empty() && end != std::string::npos; batch.erase(0, end + 4)) {
            numbers.push_back(std::stoi(batch));
            end = batch.find(ZUVQueue::SEPARATOR);
            if (end == std::string::npos) break;
        }
        return numbers;
    }
    const std::filesystem::path folder = Current<DataFolder>().Path();
};

using Counts = std::map<int, int>;

TEST_F(ZUVQueueTest, RotatesFullFilesAndDropsTheOldest) {
    ZUVQueue queue(folder);
    auto add = [&, next = 0](int count) mutable {
        const bool isComplete = queue.Add(Lines(next, count));
        queue.Save();
        next += count;
        return isComplete;
    };
    // A file moves on as soon as it holds 2000 lines: 2001 lines give a full file 1 and one line
    // in file 0. The 10000th line fills a fifth file, so the oldest 2000 are dropped, Add returns
    // false and 8000 remain.
    EXPECT_TRUE(add(1999));
    EXPECT_EQ(Files(), (Counts{{0, 1999}}));
    EXPECT_TRUE(add(2));
    EXPECT_EQ(Files(), (Counts{{0, 1}, {1, 2000}}));
    EXPECT_TRUE(add(7998));
    EXPECT_EQ(Files(), (Counts{{0, 1999}, {1, 2000}, {2, 2000}, {3, 2000}, {4, 2000}}));
    EXPECT_FALSE(add(1));
    EXPECT_EQ(Files(), (Counts{{0, 0}, {1, 2000}, {2, 2000}, {3, 2000}, {4, 2000}}));
    const std::vector<int> kept = NumbersOf(ZUVQueue(folder).TakeBatch());
    EXPECT_EQ(kept.size(), 8000u);
    EXPECT_EQ(kept.front(), 2000);
    EXPECT_EQ(kept.back(), 9999);
}

TEST_F(ZUVQueueTest, KeepsABatchUntilItIsConfirmed) {
    ZUVQueue queue(folder);
    queue.Add(Lines(0, 4500));
    queue.Save();
    EXPECT_EQ(NumbersOf(queue.TakeBatch()).size(), 4500u);
    EXPECT_EQ(NumbersOf(queue.TakeBatch()).size(), 4500u);
    // These lines arrive after the batch was taken, so confirming it must not remove them. The
    // second confirmation has no batch to confirm and changes nothing.
    queue.Add(Lines(4500, 3));
    queue.Save();
    queue.ConfirmBatch();
    EXPECT_EQ(Files(), (Counts{{0, 3}}));
    queue.ConfirmBatch();
    EXPECT_THAT(NumbersOf(ZUVQueue(folder).TakeBatch()), ElementsAre(4500, 4501, 4502));
}

TEST_F(ZUVQueueTest, LimitsTheSizeOfBatchesAndLines) {
    constexpr size_t Quarter = ZUVQueue::SLICE_LIMIT_BYTES / 4 - 4;
    ZUVQueue queue(folder);
    queue.Add(std::vector<std::string>(5, std::string(Quarter, 'x')));
    // Four lines and three separators of four bytes stay just below the limit, so the fifth line
    // has to wait for the next batch.
    EXPECT_EQ(queue.TakeBatch().size(), Quarter * 4 + 3 * 4);
    queue.ConfirmBatch();
    EXPECT_EQ(queue.TakeBatch().size(), Quarter);
    EXPECT_TRUE(ZUVQueue::Fits(std::string(ZUVQueue::SLICE_LIMIT_BYTES - 4, 'x')));
    EXPECT_FALSE(ZUVQueue::Fits(std::string(ZUVQueue::SLICE_LIMIT_BYTES - 3, 'x')));
}

TEST_F(ZUVQueueTest, SavesAllLinesAfterAFailedWrite) {
    ZUVQueue queue(folder);
    // A folder with content in place of the file makes the write fail. The 2100 lines must stay in
    // memory, as the later save has to write them all.
    std::filesystem::create_directories(folder / "Queue.0.txt/in the way");
    queue.Add(Lines(0, 2100));
    EXPECT_THROW(queue.Save(), std::exception);
    std::filesystem::remove_all(folder / "Queue.0.txt");
    queue.Add(Lines(2100, 1));
    queue.Save();
    EXPECT_EQ(NumbersOf(ZUVQueue(folder).TakeBatch()).size(), 2101u);
}

/// Whenever the game is killed, every saved line is on disk or has reached the server.
TEST_F(ZUVQueueTest, KillingTheGameLosesNoSavedLine) {
    const std::filesystem::path server = folder / "server";
    const std::filesystem::path counts = folder / "counts";  // numbers of lines saved so far
    int next = 0;
    for (int round = 0; round < 24; ++round) {
        PlayUntilKilled(2 + round % 7, round * 1977 % 9000, [&](const auto& reportStep) {
            ZUVQueue queue(folder);
            std::ofstream received(server, std::ios::app), savedCounts(counts, std::ios::app);
            for (int turn = 0, line = next;; ++turn, line += 700) {
                queue.Add(Lines(line, 700));
                queue.Save();
                // Follows Save, so the count never includes lines that are not yet saved.
                savedCounts << line + 700 << std::endl;
                if (turn % 3 == 2) {
                    // The batch reaches the server before it is confirmed. A kill in between
                    // leaves its lines in both places, which the set below tolerates; the other
                    // order could lose them.
                    received << '\n' + queue.TakeBatch() << std::flush;
                    queue.ConfirmBatch();
                }
                reportStep();
            }
        });
        std::set<int> kept;
        std::ifstream received(server);
        for (std::string batch; std::getline(received, batch);) {
            for (const int line : NumbersOf(batch)) kept.insert(line);
        }
        for (const int line : NumbersOf(ZUVQueue(folder).TakeBatch())) kept.insert(line);
        int count = 0;
        std::ifstream savedCounts(counts);
        for (std::string line; std::getline(savedCounts, line);) count = std::stoi(line);
        for (int line = 0; line < count; ++line)
            ASSERT_TRUE(kept.contains(line))
                << line << " is the number of a saved line that was lost in round " << round;
        // Lines saved just before the kill may be missing from the counts. Going on after the
        // highest number found avoids using one twice.
        next = *kept.rbegin() + 1;
    }
}

}  // namespace
