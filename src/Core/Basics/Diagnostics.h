#pragma once

#include <map>
#include <memory>
#include <string>

#include "Core/Core.h"

namespace Core {

/// A traced operation. Its duration is measured until this object is destroyed, and stored with the traces.
class IScope {
public:
    virtual ~IScope() = default;
    virtual std::unique_ptr<IScope> StartChild(const std::string& operation) = 0;
};

/// Crash reports and traces. Inject it as `Optional`, because everything must also work without it.
class IDiagnostics {
public:
    virtual ~IDiagnostics() = default;
    virtual std::unique_ptr<IScope> StartScope(const std::string& name, const std::string& operation,
                                               const std::string& description) = 0;

    /// Adds tags to all later reports, to describe the game's state.
    virtual void SetTags(const std::map<std::string, std::string>& tags) = 0;
    void SetTag(const std::string& tag, const std::string& value) { SetTags({{tag, value}}); }

    /// Adds an entry to the trail of events that a report contains. Log lines are added automatically.
    virtual void AddBreadcrumb(const std::string& message, const std::string& category, const std::string& type = {},
                               const std::map<std::string, std::string>& data = {}) = 0;
};

inline std::unique_ptr<IScope> StartChild(IScope* scope, const std::string& operation) {
    return scope ? scope->StartChild(operation) : nullptr;
}

/// Runs a step of an operation in a child scope. The step receives that scope, or null if `scope` is null.
template<class Step> Task<> Trace(IScope* scope, std::string operation, Step step) {
    const auto child = StartChild(scope, operation);
    co_await step(child.get());
}

}  // namespace Core
