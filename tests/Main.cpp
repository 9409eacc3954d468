#include <unistd.h>

#include "Engine/Device/Device.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"

namespace {

/// Gives every test a new context with a clock that stands still, a fixed random seed, an empty data folder, and
/// background work that runs immediately.
class FreshContext final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        std::filesystem::remove_all(_data);  // left by a killed process with the same id
        _context = std::make_unique<Engine::Context>();
        _context->Set<Engine::Clock>(std::make_shared<Engine::ManualClock>());
        _context->Set<Engine::DataFolder>(std::make_shared<Engine::DataFolder>(_data));
        _context->Set<Core::Background>(std::make_shared<FakeBackground>());
        _context->Of<Engine::Chance>().generator.seed(1);
    }
    void OnTestEnd(const testing::TestInfo&) override {
        _context.reset();
        EXPECT_TRUE(leakCheck.expired())
            << "An object that should end with the test still exists: something holds a reference to it";
        std::filesystem::remove_all(_data);
    }

    const std::filesystem::path _data =
        std::filesystem::temp_directory_path() / ("street-kitchen-test-" + std::to_string(getpid()));
    std::unique_ptr<Engine::Context> _context;
};

}  // namespace

/// Stores only the last 5 calls with each allocation, which saves an eighth of the time. If a report does not show
/// enough, repeat the test with ASAN_OPTIONS=malloc_context_size=30.
extern "C" const char* __asan_default_options() { return "malloc_context_size=5"; }

/// Ignores memory that libdbus, which the window library uses, never frees.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshContext);
    return RUN_ALL_TESTS();
}
