#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Services/Web/ServerConfig.h"
#include "Engine/Container/Container.h"

namespace Core {

class AutomationParameters {
public:
    static constexpr const char* NO_ADS = "no_ads";
};

/// Switches with which testers control the game. They only exist in testers' builds, so inject it as `Optional`.
class IAutomationEnvironment {
public:
    virtual ~IAutomationEnvironment() = default;
    virtual std::string GetString(const std::string& key, const std::string& fallback) const = 0;
    virtual bool GetBool(const std::string& key, bool fallback) const = 0;
    virtual int GetInt(const std::string& key, int fallback) const = 0;
};

/// A source of switches. All classes that implement it are used, in alphabetical order of their names.
class IAutomationEnvironmentParameterizer {
public:
    virtual ~IAutomationEnvironmentParameterizer() = default;
    virtual OrderedDictionary<std::string, std::string> GetParameters() const = 0;
};

/// The switches on the command line: ./play no_ads=true
class AutomationEnvironmentParameterizerArguments final : public Object, public IAutomationEnvironmentParameterizer {
    DESCRIBED(AutomationEnvironmentParameterizerArguments)
public:
    OrderedDictionary<std::string, std::string> GetParameters() const override;
};

/// The switches in "Args.json" beside the profile: {"no_ads": true}
class AutomationEnvironmentParameterizerJson final : public Object, public IAutomationEnvironmentParameterizer {
    DESCRIBED(AutomationEnvironmentParameterizerJson)
public:
    static constexpr const char* FILE_PATH = "Args.json";
    OrderedDictionary<std::string, std::string> GetParameters() const override;
};

/// The switches in "Args.txt" beside the profile, with lines like "no_ads=true".
class AutomationEnvironmentParameterizerText final : public Object, public IAutomationEnvironmentParameterizer {
    DESCRIBED(AutomationEnvironmentParameterizerText)
public:
    static constexpr const char* FILE_PATH = "Args.txt";
    OrderedDictionary<std::string, std::string> GetParameters() const override;
};

/// The switches of all sources. The first value found for a switch is used. A switch with the name of a server sets the
/// address of that server.
class AutomationEnvironment final : public Object, public IAutomationEnvironment, public IInitializable {
    DESCRIBED(AutomationEnvironment)
public:
    void Initialize() override;
    std::string GetString(const std::string& key, const std::string& fallback) const override;
    bool GetBool(const std::string& key, bool fallback) const override;
    int GetInt(const std::string& key, int fallback) const override;

private:
    std::vector<IAutomationEnvironmentParameterizer*> _parameterizers;
    ServerConfig* _servers = nullptr;
    OrderedDictionary<std::string, std::string> _parameters;
};

}  // namespace Core
