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

/// A figure that plays the animations of its rig, and is drawn as one thing. An `IAnimationEventListener` on the same
/// object hears their events.
///
/// In the world its field lies around its place, `PixelsPerUnit` pixels to a unit; in the interface it is as large as
/// the rectangle allows, and stands on its lower edge.
class Character final : public Visual, public INaturalSize {
    DESCRIBED(Character)
public:
    const std::shared_ptr<const Rig>& GetRig() const { return _rig; }
    void SetRig(std::shared_ptr<const Rig> rig);

    // ---- Looks ----

    std::vector<std::string> Skins() const;  ///< as the rig lists them
    const std::string& Skin() const { return _skin; }
    void SetSkin(const std::string& name);  ///< empty for the rig's own look

    // ---- What it does ----

    /// In place of all that it did and was to do. It loops as the rig says, unless told otherwise. From what was broken
    /// off, everything glides over.
    void Play(std::string_view animation, std::optional<bool> isLooping = {});

    /// When all before it is over; a loop is left at the end of its round.
    void Queue(std::string_view animation, std::optional<bool> isLooping = {});

    bool Has(std::string_view animation) const;
    const std::string& Playing() const { return _turn.name; }  ///< or what it played last
    bool IsOver() const { return _playhead.IsOver(); }
    float Length() const { return Length(_turn.name); }  ///< of what it plays, in seconds
    float Length(std::string_view animation) const;
    float Position() const { return _playhead.Time(); }
    void SetPosition(float seconds);
    float TimeScale = 1;  ///< of what it plays; 1 again with the next `Play`

    /// Goes on by so many seconds now.
    void Evaluate(float seconds);

    /// Where a part's pivot is in the world, for things that hold on to it.
    Matrix PlaceOf(std::string_view part) const;

    Rect LocalBounds() const override;
    Vector2 NaturalSize() const override;
    void Draw(Painter& painter, Colour tint) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }

private:
    struct Turn {
        std::string name;
        std::optional<bool> isLooping;
    };
    const Rig::Skin* FindSkin() const;
    const Rig::Animation* Find(std::string_view name) const;
    void Dress();
    void Begin(Turn turn);
    void Pose();
    Matrix Field() const;

    std::shared_ptr<const Rig> _rig;
    std::shared_ptr<const Rig> _body;  // that of the skin, if it has one
    std::string _skin;
    std::string _first;
    Turn _turn;
    std::deque<Turn> _queue;
    Playhead _playhead;
    float _glide = 0;  // seconds until nothing is left of the old pose

    // Of each part.
    std::vector<Rig::Values> _values;
    std::vector<Rig::Values> _oldValues;
    std::vector<int> _shown;
    std::vector<Matrix> _places;  // in the field, with y up
    std::vector<float> _alphas;

    std::vector<std::shared_ptr<const Sprite>> _pictures;  // those of the body, loaded when it is drawn first
    Handle _everyFrame;
};

}  // namespace Engine
