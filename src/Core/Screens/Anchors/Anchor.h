#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// Lets other code find this component's object by an ID while it is active, for example as the target of a flying
/// reward or of the tutorial's hand.
class BaseSceneAnchor : public Component {
    DESCRIBED(BaseSceneAnchor)
public:
    virtual std::vector<std::string> Ids() const = 0;  ///< if empty, the object cannot be found
    void OnEnabled() override;
    void OnDisabled() override;
};

/// An anchor with one ID, which is usually set in its template.
class Anchor final : public BaseSceneAnchor {
    DESCRIBED(Anchor)
public:
    std::vector<std::string> Ids() const override {
        return _id.empty() ? std::vector<std::string>{} : std::vector{_id};
    }
    void SetId(std::string id);

private:
    std::string _id;
};

/// An action that other code can trigger after finding the object by its anchor.
///
///     "Anchor": { "Id": "oven" }, "AnchorReaction": { "Event": ["#Door.Open"] }
class AnchorReaction final : public Component {
    DESCRIBED(AnchorReaction)
public:
    void Execute() { _event(); }

private:
    Signal<> _event;
};

/// Finds active anchors by their ID: `Current<AnchorManager>().GetAnchor("leaderboard.button")`.
class AnchorManager final : public IGameStateContainer {
public:
    /// Returns the anchor with this ID, or null. If there are several, returns the one that was registered last.
    BaseSceneAnchor* GetAnchor(std::string_view id) const;
    bool HasAnchor(std::string_view id) const { return GetAnchor(id) != nullptr; }

    /// Waits until there is an anchor with this ID. Returns null at once if the ID is empty.
    static Task<Link<BaseSceneAnchor>> GetAnchorAsync(std::string id, CancelToken token = {});

    /// Called by the anchors themselves.
    void Register(BaseSceneAnchor& anchor);
    void Unregister(const BaseSceneAnchor& anchor);

    /// Removes all anchors. They register again when they are next enabled.
    void Clear() override { _anchors.clear(); }

private:
    std::vector<std::pair<std::string, Link<BaseSceneAnchor>>> _anchors;
};

}  // namespace Core
