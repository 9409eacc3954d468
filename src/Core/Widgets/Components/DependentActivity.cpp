#include "Core/Core.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Activates its targets while it is active itself or, if inverted, while it is not.
class DependentActivity final : public Component {
    DESCRIBED(DependentActivity)
public:
    void OnCreated() override { Apply(_invert); }  // it may be enabled only later
    void OnEnabled() override { Apply(!_invert); }
    void OnDisabled() override { Apply(_invert); }

private:
    void Apply(bool isActive) {
        const auto targets = _targets;
        for (const auto& target : targets) {
            if (target) target->SetActive(isActive);
        }
    }

    std::vector<Link<SceneObject>> _targets;
    bool _invert = false;
};
DESCRIBE(DependentActivity) {
    is.A<Component>();
    is.Stored<&DependentActivity::_targets>("Targets");
    is.Stored<&DependentActivity::_invert>("Invert");
}

}  // namespace Core
