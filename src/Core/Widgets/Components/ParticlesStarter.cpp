#include "Core/Core.h"
#include "Engine/Graphics/ParticleSystem.h"

namespace Core {

/// Restarts its particle systems whenever it is enabled, and removes their old particles.
class ParticlesStarter final : public Component {
    DESCRIBED(ParticlesStarter)
    void OnEnabled() override {
        for (const auto& particles : _particleSystems) {
            if (!particles) continue;
            particles->Stop();
            particles->Clear();
            particles->Play();
        }
    }
    std::vector<Link<ParticleSystem>> _particleSystems;
};
DESCRIBE(ParticlesStarter) {
    is.A<Component>();
    is.Stored<&ParticlesStarter::_particleSystems>("ParticleSystems");
}

}  // namespace Core
