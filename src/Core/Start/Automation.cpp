/*
 * Collects testers' switches from the command line, a JSON file and a text file into one table of
 * strings, and answers typed queries from it. `Initialize` asks the sources in turn, keeps the
 * first value of a key and offers it to the server configuration as well. The getters parse the
 * stored text on each call and return the caller's fallback if the switch is missing or
 * unreadable. Nothing is bound unless the `Admin` constant is set.
 */
#include "Core/Start/Automation.h"

#include <limits>

#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Engine/Basics/Strings.h"
#include "Engine/LaunchOptions.h"

namespace Core {

DESCRIBE(AutomationEnvironmentParameterizerArguments) { is.A<IAutomationEnvironmentParameterizer>(); }
DESCRIBE(AutomationEnvironmentParameterizerJson) { is.A<IAutomationEnvironmentParameterizer>(); }
DESCRIBE(AutomationEnvironmentParameterizerText) { is.A<IAutomationEnvironmentParameterizer>(); }
DESCRIBE(AutomationEnvironment) {
    is.A<IAutomationEnvironment>();
    is.A<IInitializable>();
    is.Injected<&AutomationEnvironment::_parameterizers>();
    is.Injected<&AutomationEnvironment::_servers>(Optional);
    // `Initialize` runs again on a restart. The table is not emptied before that, so values from
    // the first run stay and only new keys are added.
    is.On<&AutomationEnvironment::Initialize>(ApplicationEventSignal::RESTART, std::numeric_limits<int>::max());
}

class AutomationInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(AutomationInstaller)
    void InstallBindings(Container& container) override {
        if (!Current<Constants>().Admin) return;
        container.BindAll<IAutomationEnvironmentParameterizer>();
        // Bound eagerly because the environment has an effect of its own, the replaced server
        // addresses, even if no class injects it.
        container.Bind<AutomationEnvironment>().AsInterfaces().Eagerly();
    }
};
DESCRIBE(AutomationInstaller) { is.A<IProjectInstaller>(); }

namespace {

// Booleans become words that `GetBool` accepts, since it ignores case. Strings are returned
// without their JSON quotes.
std::string ToText(const JsonTree& value) {
    if (value.is_boolean()) return value.get<bool>() ? "True" : "False";
    return value.is_string() ? value.get<std::string>() : FormatJson(value);
}

/// Reads lines like "no_ads=true". Ignores lines without an equals sign or with more than one.
OrderedDictionary<std::string, std::string> ReadSwitches(const std::vector<std::string>& lines) {
    OrderedDictionary<std::string, std::string> parameters;
    for (const std::string& line : lines) {
        const size_t sign = line.find('=');
        // Both searches find the same position only if there is exactly one sign: "a=b=c" gives 1
        // and 3 and is skipped. "no_ads=" is accepted with an empty value. Blanks are kept here,
        // and `GetBool` and `GetInt` trim them from the value.
        if (sign != std::string::npos && sign == line.rfind('='))
            parameters.Merge(line.substr(0, sign), line.substr(sign + 1));
    }
    return parameters;
}

}  // namespace

OrderedDictionary<std::string, std::string> AutomationEnvironmentParameterizerArguments::GetParameters() const {
    return ReadSwitches(Current<LaunchOptions>().switches);
}

OrderedDictionary<std::string, std::string> AutomationEnvironmentParameterizerJson::GetParameters() const {
    OrderedDictionary<std::string, std::string> parameters;
    const auto text = Persistence::Load(FILE_PATH);
    if (!text) return parameters;
    try {
        const JsonTree json = Json::Parse(*text);
        // An array such as [1] is valid JSON but has no keys, so it is reported like a syntax
        // error. The source then returns no switches, and the other sources still count.
        if (!json.is_object()) throw JsonException("Expected an object");
        for (const auto& [key, value] : json.items()) parameters.Merge(key, ToText(value));
    } catch (const JsonException& error) { Log::Warning("[Environment] {}: {}", FILE_PATH, error.what()); }
    return parameters;
}

OrderedDictionary<std::string, std::string> AutomationEnvironmentParameterizerText::GetParameters() const {
    return ReadSwitches(Persistence::LoadLines(FILE_PATH).value_or(std::vector<std::string>()));
}

void AutomationEnvironment::Initialize() {
    for (const IAutomationEnvironmentParameterizer* parameterizer : _parameterizers) {
        for (const auto& [key, value] : parameterizer->GetParameters()) {
            // If the command line says no_ads=true and "Args.txt" says no_ads=false, the command
            // line is read first and the later value is dropped. It reaches neither the log nor
            // the servers.
            if (_parameters.Contains(key)) continue;
            _parameters.Add(key, value);
            Log::Info("[Environment] {}: {}", key, value);
            if (_servers) _servers->Replace(key, value);
        }
    }
}

std::string AutomationEnvironment::GetString(const std::string& key, const std::string& fallback) const {
    return _parameters.Get(key, fallback);
}

// Only "true" and "false" count, in any case and with blanks around them. Other text, such as "1",
// gives the fallback just like a missing switch.
bool AutomationEnvironment::GetBool(const std::string& key, bool fallback) const {
    const std::string text = GetString(key, "");
    if (EqualsIgnoringCase(TrimBlanks(text), "true")) return true;
    return EqualsIgnoringCase(TrimBlanks(text), "false") ? false : fallback;
}

int AutomationEnvironment::GetInt(const std::string& key, int fallback) const {
    const std::string text = GetString(key, "");
    // The view points into `text`, which must therefore stay a named variable. " +5" is trimmed to
    // "+5" and then read as 5.
    std::string_view digits = TrimBlanks(text);
    if (digits.starts_with('+')) digits.remove_prefix(1);
    return ToNumber<int>(digits).value_or(fallback);
}

}  // namespace Core
