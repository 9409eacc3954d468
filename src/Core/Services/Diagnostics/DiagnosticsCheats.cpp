/*
 * Adds a "Debug" list of cheat buttons that set the loop's time scale or fail on purpose in
 * different ways: a logged error, an abort, an exception thrown in the button's action, and one
 * thrown from a task.
 */
#include <cstdlib>

#include "Core/Basics/CheatList.h"
#include "Core/Core.h"

namespace Core {

/// Lets testers change the speed of time, and cause errors and crashes.
class DiagnosticsCheats final : public Object, public ICheatProvider {
    DESCRIBED(DiagnosticsCheats)
    std::vector<CheatList> Cheats() override {
        const auto speed = [](std::string label, float scale) {
            return CheatButton(std::move(label), [scale] { Current<Loop>().TimeScale = scale; }, CheatAction::Hide);
        };
        const auto fail = [](const char* message) { throw std::runtime_error(message); };
        return {{"Debug",
                 {speed("Time x0.1", 0.1f), speed("Time x0.5", 0.5f), speed("Time x1", 1), speed("Time x5", 5),
                  CheatButton(
                      "Error", [] { Log::Error("Test error"); }, CheatAction::Hide),
                  CheatButton("Crash", [] { std::abort(); }), CheatButton("Exception", [=] { fail("TestException"); }),
                  CheatButton("Sync Exception", [=] { fail("SyncException"); }),
                  CheatButton("Async Exception", [] { FailLater().Forget(); })}}};
    }
    // The delay suspends the task, so the exception is thrown after the button's action has
    // returned and belongs to the forgotten task, not to the caller.
    static Task<> FailLater() {
        co_await Delay(0.1);
        throw std::runtime_error("AsyncException");
    }
};
DESCRIBE(DiagnosticsCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
}

}  // namespace Core
