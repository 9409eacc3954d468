/*
 * Checks that logging survives a full disk and an argument that cannot be formatted.
 */
#include <fcntl.h>
#include <unistd.h>

#include "Support.h"

namespace {

TEST(LogTest, WritingToAFullDiskDoesNotThrow) {
    const int before = dup(STDERR_FILENO), full = open("/dev/full", O_WRONLY);
    // Writes to this device fail as if no space were left.
    dup2(full, STDERR_FILENO);
    EXPECT_NO_THROW(Log::Info("[Test] Nobody can read this"));
    dup2(before, STDERR_FILENO);
    close(full);
    close(before);
}

TEST(LogTest, LogsALineEvenIfItCannotBeFormatted) {
    static std::string logged;
    const Log::Sink before = Log::SetSink([](Log::Level, std::string_view line) { logged = line; });
    // The null string makes formatting fail, so the unformatted text is logged.
    EXPECT_NO_THROW(Log::Info("[Test] {} is missing", static_cast<const char*>(nullptr)));
    Log::SetSink(before);
    EXPECT_THAT(logged, testing::StartsWith("[Test] {} is missing"));
}

}  // namespace
