#pragma once

#include <map>
#include <memory>
#include <string>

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
    virtual std::unique_ptr<IScope> StartScope(const std::string& name, const std::string& operation, const std::string& description) = 0;
    virtual void SetTags(const std::map<std::string, std::string>& tags) = 0;
};

inline std::unique_ptr<IScope> StartChild(IScope* scope, const std::string& operation) { return scope ? scope->StartChild(operation) : nullptr; }

}  // namespace Core
