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

/// Crash reports and traces. Whoever uses it works without it too.
class IDiagnostics {
public:
    virtual ~IDiagnostics() = default;
    virtual std::unique_ptr<IScope> StartScope(const std::string& name, const std::string& operation,
                                               const std::string& description) = 0;
    virtual void SetTags(const std::map<std::string, std::string>& tags) = 0;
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
