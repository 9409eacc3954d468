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

/// Requests to the domain go to its mirrors.
struct DomainConfig {
    DESCRIBED_STRUCT(DomainConfig)
    std::string Domain;
    std::vector<std::string> Mirrors;
};

/// Where the game's servers are, "settings/servers". A preference chooses between the real ones and the test servers.
class ServerConfig final : public DataAsset, public IInitializable {
    DESCRIBED(ServerConfig)
public:
    static constexpr const char* KEY = "System.Environment";

    /// Empty when nobody has set up a server of this name.
    std::string Get(std::string_view server) const;

    /// Another address for this run. A server that nobody knows stays unknown.
    void Replace(std::string_view server, const std::string& address);

    void Set(Environment environment);
    void Unset();  ///< the real ones again

    void Initialize() override;

private:
    std::vector<URLConfig> _urls;
    std::vector<DomainConfig> _domains;
    Environment _environment = Environment::Production;
};

}  // namespace Core
