#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Motion/AnimationEvents.h"
#include "Engine/Motion/Rig.h"

namespace Engine {

/// A figure that plays the animations of its rig, and is drawn as one visual. An `IAnimationEventListener` on the same
/// object is notified of their events.
///
/// In the world, it is centred on its object, with `PixelsPerUnit` pixels per unit. In the interface, it is as large as
/// the rectangle allows, and stands on the lower edge.
class Character final : public Visual, public INaturalSize {
    DESCRIBED(Character)
public:
    const std::shared_ptr<const Rig>& GetRig() const { return _rig; }
    void SetRig(std::shared_ptr<const Rig> rig);

    // ---- Looks ----

    std::vector<std::string> Skins() const;  ///< in the order of the rig
    const std::string& Skin() const { return _skin; }
    void SetSkin(const std::string& name);  ///< empty for the rig's own look

    // ---- Animations ----

    /// Plays an animation in place of the current one and all queued ones. By default, the rig decides whether it
    /// loops. The pose of an interrupted animation blends into the new one.
    void Play(std::string_view animation, std::optional<bool> isLooping = {});

    /// Plays an animation after the current one and all queued ones. A loop ends with its current round.
    void Queue(std::string_view animation, std::optional<bool> isLooping = {});

    bool Has(std::string_view animation) const;
    const std::string& Playing() const { return _current.name; }  ///< the current animation, even if it is over
    bool IsOver() const { return _playhead.IsOver(); }
    float Length() const { return Length(_current.name); }  ///< of the current animation, in seconds
    float Length(std::string_view animation) const;
    float Position() const { return _playhead.Time(); }
    void SetPosition(float seconds);
    float TimeScale = 1;  ///< of the current animation; reset to 1 by `Play`

    /// Immediately advances by this many seconds.
    void Evaluate(float seconds);

    /// The transform of a part's pivot in the world, for objects that are attached to it.
    Matrix TransformOf(std::string_view part) const;

    Rect LocalBounds() const override;
    Vector2 NaturalSize() const override;
    void Draw(Painter& painter, Colour tint) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }

private:
    struct QueuedAnimation {
        std::string name;
        std::optional<bool> isLooping;
    };
    const Rig::Skin* FindSkin() const;
    const Rig::Animation* Find(std::string_view name) const;
    void ApplySkin();
    void Begin(QueuedAnimation next);
    void Pose();
    Matrix AreaToWorld() const;

    std::shared_ptr<const Rig> _rig;
    std::shared_ptr<const Rig> _body;  // rig of the skin, or `_rig` if the skin has none
    std::string _skin;
    std::string _initialAnimation;
    QueuedAnimation _current;
    std::deque<QueuedAnimation> _queue;
    Playhead _playhead;
    float _blendTime = 0;  // seconds until the old pose has been blended out

    // One entry for each part:
    std::vector<Rig::Values> _values;
    std::vector<Rig::Values> _oldValues;
    std::vector<int> _shownPictures;  // indices in `_pictures`, or -1
    std::vector<Matrix> _transforms;  // relative to the top left of the figure's area, with y up
    std::vector<float> _alphas;

    std::vector<std::shared_ptr<const Sprite>> _pictures;  // pictures of `_body`, loaded when they are first drawn
    Handle _everyFrame;
};

}  // namespace Engine
