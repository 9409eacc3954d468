#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

/// A thing of the scene that other code finds by an id while it is there: what a reward flies to, what a hand points
/// at.
class BaseSceneAnchor : public Component {
    DESCRIBED(BaseSceneAnchor)
public:
    virtual std::vector<std::string> Ids() const = 0;  ///< without any it can't be found
    void OnEnabled() override;
    void OnDisabled() override;
};

/// Has its id from the template.
class Anchor final : public BaseSceneAnchor {
    DESCRIBED(Anchor)
public:
    std::vector<std::string> Ids() const override { return std::vector(_id.empty() ? 0 : 1, _id); }
    void SetId(std::string id);

private:
    std::string _id;
};

/// What a thing does when somebody who has found its anchor asks it to.
///
///     "Anchor": { "Id": "oven" }, "AnchorReaction": { "Event": ["#Door.Open"] }
class AnchorReaction final : public Component {
    DESCRIBED(AnchorReaction)
public:
    void Execute() { _event(); }

private:
    Signal<> _event;
};

/// Knows the anchors that are there: `Current<AnchorManager>().GetAnchor("leaderboard.button")`.
class AnchorManager final : public IGameStateContainer {
public:
    /// Of several with one id, the last to come; null when there is none.
    BaseSceneAnchor* GetAnchor(std::string_view id) const;
    bool HasAnchor(std::string_view id) const { return GetAnchor(id) != nullptr; }

    /// Waits for it to come. Nothing ever has an empty id, so that gives null at once.
    static Task<Link<BaseSceneAnchor>> GetAnchorAsync(std::string id, CancelToken token = {});

    /// Anchors do both themselves.
    void Register(BaseSceneAnchor& anchor);
    void Unregister(const BaseSceneAnchor& anchor);

    /// Forgets all, until they appear again.
    void Clear() override { _anchors.clear(); }

private:
    std::vector<std::pair<std::string, Link<BaseSceneAnchor>>> _anchors;
};

}  // namespace Core
