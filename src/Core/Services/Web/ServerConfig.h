#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Container/Container.h"

namespace Core {

enum class Environment { Production, Staging };

struct URLConfig {
    DESCRIBED_STRUCT(URLConfig)
    std::string Server;
    std::string Production;
    std::string Staging;
};

/// A domain whose requests are sent to its mirrors.
struct DomainConfig {
    DESCRIBED_STRUCT(DomainConfig)
    std::string Domain;
    std::vector<std::string> Mirrors;
};

/// The addresses of the game's servers, from "settings/servers". A preference selects production or staging servers.
class ServerConfig final : public DataAsset, public IInitializable {
    DESCRIBED(ServerConfig)
public:
    static constexpr const char* KEY = "System.Environment";

    /// Returns the address of a server, or an empty text if none is configured.
    std::string Get(std::string_view server) const;

    /// Replaces the address of a server for this run. Has no effect on servers that are not listed in the settings.
    void Replace(std::string_view server, const std::string& address);

    void Set(Environment environment);
    void Unset();  ///< returns to the production servers

    void Initialize() override;

private:
    std::vector<URLConfig> _urls;
    std::vector<DomainConfig> _domains;
    Environment _environment = Environment::Production;
};

}  // namespace Core
