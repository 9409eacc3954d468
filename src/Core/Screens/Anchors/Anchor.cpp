/*
 * Keeps a list of active anchors by ID, so that other code can find scene objects by name. Anchors
 * enter the list when enabled and leave it when disabled, and lookups search it from the newest
 * entry back. One anchor may hold several entries, one for each of its IDs.
 */
#include "Core/Screens/Anchors/Anchor.h"

#include <ranges>

#include "Core/Basics/Setup/ProjectInstaller.h"

namespace Core {

DESCRIBE(BaseSceneAnchor) { is.A<Component>(); }
DESCRIBE(Anchor) {
    is.A<BaseSceneAnchor>();
    is.Stored<&Anchor::_id>("Id");
}
DESCRIBE(AnchorReaction) {
    is.A<Component>();
    is.Stored<&AnchorReaction::_event>("Event");
    is.Callable<&AnchorReaction::Execute>("Execute");
}

void BaseSceneAnchor::OnEnabled() { Current<AnchorManager>().Register(*this); }

void BaseSceneAnchor::OnDisabled() { Current<AnchorManager>().Unregister(*this); }

void Anchor::SetId(std::string id) {
    _id = std::move(id);
    // An inactive anchor is not in the list and takes the new ID along when it is enabled. An
    // active one must register again, or it would still be found under the old ID.
    if (!IsActive()) return;
    OnDisabled();
    OnEnabled();
}

void AnchorManager::Register(BaseSceneAnchor& anchor) {
    // Prevents double entries when an anchor registers twice, and moves it to the end, where it
    // wins over others with the same ID.
    Unregister(anchor);
    for (std::string& id : anchor.Ids()) {
        if (id.empty())
            Log::Error("Anchor {} has invalid id!", anchor.Owner().Name);
        else
            _anchors.emplace_back(std::move(id), &anchor);
    }
}

void AnchorManager::Unregister(const BaseSceneAnchor& anchor) {
    std::erase_if(_anchors, [&](const auto& entry) { return entry.second == &anchor; });
}

BaseSceneAnchor* AnchorManager::GetAnchor(std::string_view id) const {
    for (const auto& [anchorId, anchor] : _anchors | std::views::reverse) {
        if (anchorId == id) return anchor.Get();
    }
    return nullptr;
}

Task<Link<BaseSceneAnchor>> AnchorManager::GetAnchorAsync(std::string id, CancelToken token) {
    if (id.empty()) co_return nullptr;
    // The lambda may refer to `id` because the coroutine holds its own copy for as long as it
    // waits.
    co_await WaitUntil([&] { return Current<AnchorManager>().HasAnchor(id); }, std::move(token));
    co_return Current<AnchorManager>().GetAnchor(id);
}

class AnchorsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(AnchorsInstaller)
    void InstallBindings(Container& container) override {
        container.BindExternal<IGameStateContainer>(Current<AnchorManager>());
    }
};
DESCRIBE(AnchorsInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
