#include "Support.h"

#include "Engine/Loop/Clock.h"

namespace {

/// Every test begins with a context of its own and a clock that stands still.
class FreshContext final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        _context = std::make_unique<Engine::Context>();
        _context->Set<Engine::Clock>(std::make_shared<Engine::ManualClock>());
    }
    void OnTestEnd(const testing::TestInfo&) override { _context.reset(); }

    std::unique_ptr<Engine::Context> _context;
};

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshContext);
    return RUN_ALL_TESTS();
}
