/*
 * Looks up server addresses for the environment in use, production or staging. Initialize restores
 * the saved environment and passes the mirrors on to Request, so it has to run before addresses
 * are read or requests are sent. Set and Unset change the preference and the field together, so
 * the choice applies at once and after a restart.
 */
#include "Core/Services/Web/ServerConfig.h"

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Web/Request.h"
#include "Engine/Device/Device.h"

namespace Core {

DESCRIBE(URLConfig) {
    is.Stored<&URLConfig::Server>("Server");
    is.Stored<&URLConfig::Production>("Production");
    is.Stored<&URLConfig::Staging>("Staging");
}
DESCRIBE(DomainConfig) {
    is.Stored<&DomainConfig::Domain>("Domain");
    is.Stored<&DomainConfig::Mirrors>("Mirrors");
}
DESCRIBE(ServerConfig) {
    is.A<DataAsset>();
    is.A<IInitializable>();
    is.Marked(SettingsAsset{"settings/servers"});
    is.Stored<&ServerConfig::_urls>("Servers");
    is.Stored<&ServerConfig::_domains>("Domains");
}

std::string ServerConfig::Get(std::string_view server) const {
    for (const URLConfig& url : _urls) {
        const std::string& address = _environment == Environment::Staging ? url.Staging : url.Production;
        // An entry without an address for this environment is skipped; the address of the other
        // environment is not used instead.
        if (url.Server == server && !address.empty()) return address;
    }
    return "";
}

void ServerConfig::Replace(std::string_view server, const std::string& address) {
    for (URLConfig& url : _urls) {
        // Both are replaced, so that the new address stays in effect if the environment changes.
        if (url.Server == server) url.Production = url.Staging = address;
    }
}

void ServerConfig::Set(Environment environment) {
    Current<Preferences>().Set(KEY, environment == Environment::Staging ? "Staging" : "Production");
    _environment = environment;
}

void ServerConfig::Unset() {
    Current<Preferences>().Remove(KEY);
    _environment = Environment::Production;
}

void ServerConfig::Initialize() {
    // Any text other than "Staging" means production.
    _environment = Current<Preferences>().GetText(KEY) == "Staging" ? Environment::Staging : Environment::Production;
    for (const DomainConfig& domain : _domains) Request::Setup(domain.Domain, domain.Mirrors);
}

}  // namespace Core
