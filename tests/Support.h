#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <mutex>
#include <string>
#include <vector>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Log.h"
#include "Engine/Loop/Loop.h"

using namespace Engine;
using testing::ElementsAre;

/// Runs frames of 1/60 second for the given number of seconds.
inline void RunFor(double seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) Current<Loop>().Step(1.0f / 60);
}

/// An object that must be destroyed together with the test's context. Checked after each test.
inline std::weak_ptr<void> leakCheck;

/// Collects all log lines for as long as it exists, and keeps them out of the test's output.
class LogLines {
public:
    LogLines()
        : _before(Log::SetSink([](Log::Level level, std::string_view line) {
              static std::mutex oneAtATime;  // sprites are loaded on other threads, which also log
              const std::lock_guard lock(oneAtATime);
              if (level == Log::Level::Warning) warnings.emplace_back(line);
              (level == Log::Level::Error ? errors : others).emplace_back(line);
          })) {
        errors.clear();
        warnings.clear();
        others.clear();
    }
    ~LogLines() { Log::SetSink(_before); }

    static inline std::vector<std::string> errors;
    static inline std::vector<std::string> warnings;
    static inline std::vector<std::string> others;  // including the warnings

private:
    Log::Sink _before;
};
