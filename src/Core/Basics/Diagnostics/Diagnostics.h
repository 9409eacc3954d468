#pragma once

#include <map>
#include <memory>
#include <string>

#include "Core/Core.h"

namespace Core {

/// A stretch of work whose duration crash reports show. It ends with this object.
class IScope {
public:
    virtual ~IScope() = default;
    virtual std::unique_ptr<IScope> StartChild(const std::string& operation) = 0;
};

/// Crash reports and traces. Whoever uses it works without it too, so it is injected as `Optional`.
class IDiagnostics {
public:
    virtual ~IDiagnostics() = default;
    virtual std::unique_ptr<IScope> StartScope(const std::string& name, const std::string& operation,
                                               const std::string& description) = 0;

    /// What every later report says of the game's state.
    virtual void SetTags(const std::map<std::string, std::string>& tags) = 0;
    void SetTag(const std::string& tag, const std::string& value) { SetTags({{tag, value}}); }

    /// A step on the trail that leads to what goes wrong. Lines of the log are on it by themselves.
    virtual void AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type = {},
                               const std::map<std::string, std::string>& data = {}) = 0;
};

inline std::unique_ptr<IScope> StartChild(IScope* scope, const std::string& operation) {
    return scope ? scope->StartChild(operation) : nullptr;
}

/// Runs a step of some work as a stretch of its own. The step gets its scope, or null when there is none.
template<class Step> Task<> Trace(IScope* scope, std::string operation, Step step) {
    const auto child = StartChild(scope, operation);
    co_await step(child.get());
}

}  // namespace Core
