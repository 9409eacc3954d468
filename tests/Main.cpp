#include <unistd.h>

#include "Engine/Device/Device.h"
#include "Engine/Loop/Clock.h"
#include "Fakes.h"

namespace {

/// Every test begins with a context of its own, a clock that stands still, the same chance, an empty folder for the
/// player's data, and work in the background that is done at once.
class FreshContext final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        std::filesystem::remove_all(_data);  // of a process with this number that was killed
        _context = std::make_unique<Engine::Context>();
        _context->Set<Engine::Clock>(std::make_shared<Engine::ManualClock>());
        _context->Set<Engine::DataFolder>(std::make_shared<Engine::DataFolder>(_data));
        _context->Set<Core::Background>(std::make_shared<FakeBackground>());
        _context->Of<Engine::Chance>().generator.seed(1);
    }
    void OnTestEnd(const testing::TestInfo&) override {
        _context.reset();
        EXPECT_TRUE(mustBeGone.expired()) << "Something keeps the game alive after its end";
        std::filesystem::remove_all(_data);
    }

    const std::filesystem::path _data =
        std::filesystem::temp_directory_path() / ("street-kitchen-test-" + std::to_string(getpid()));
    std::unique_ptr<Engine::Context> _context;
};

}  // namespace

/// What the system's message bus keeps for the window's library is no leak of ours.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshContext);
    return RUN_ALL_TESTS();
}
