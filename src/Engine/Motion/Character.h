#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Visual.h"

namespace Engine {

class Rig;

/// A jointed figure that plays the animations of its rig, and is drawn as one thing.
///
/// In the world its field lies around its place, `PixelsPerUnit` pixels to a unit; in the interface it fills the
/// rectangle. What its rig tells, an `IAnimationEventListener` on the same object hears.
class Character final : public Visual, public INaturalSize {
    DESCRIBED(Character)
public:
    /// The folder that holds "rig.json" and the pictures: "art/guests/rosa".
    void SetRig(const std::string& folder);
    bool HasAnimation(std::string_view name) const;

    // ---- Looks ----

    std::span<const std::string> Skins() const;  ///< as the rig lists them
    const std::string& Skin() const { return _skin; }
    void SetSkin(const std::string& skin);

    // ---- What it does ----

    /// In place of all that it did and was to do. Loops as the rig says, unless told otherwise. What was broken off
    /// glides over to the new pose.
    void Play(std::string_view animation, std::optional<bool> isLooping = {});

    /// When everything before it is over; a loop is left at the end of a round.
    void Queue(std::string_view animation, std::optional<bool> isLooping = {});

    const std::string& Animation() const;  ///< the one that plays, or the last one
    float Length() const;                  ///< of that one, in seconds
    float Length(std::string_view animation) const;
    float Position() const;                ///< seconds from its start
    void SetPosition(float seconds);
    float TimeScale = 1;                   ///< of that one: 1 again with the next `Play`
    bool IsPlaying() const;                ///< false when the last one is over

    /// Goes on by so many seconds now.
    void Evaluate(float seconds);

    void Draw(Painter& painter, Colour tint) override;
    Vector2 NaturalSize() const override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string _skin;
};

}  // namespace Engine
