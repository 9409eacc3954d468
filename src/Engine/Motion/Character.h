#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Motion/Clip.h"
#include "Engine/Signal.h"
#include "Engine/Tasks/Task.h"

namespace Engine {

/// A figure of many pictures that hang on each other, with its animations: a `rig.json` beside the pictures.
struct Rig {
    struct Part {
        std::string name;
        int parent = -1;
        Vector2 at;         ///< of its pivot, from the parent's; y runs down, as in the pictures
        Vector2 pivot;      ///< in the part's picture, from the top left
        int order = 0;
        std::string shown;  ///< the picture; none for parts that only carry others
    };
    Vector2 size;
    std::vector<Part> parts;      ///< parents before children
    std::vector<size_t> drawing;  ///< from back to front
    std::map<std::string, Clip> animations;
    std::string folder;           ///< the address of its pictures

    static std::shared_ptr<Rig> LoadAsset(const std::filesystem::path& file);
};

/// Plays a rig. In the interface a pixel of the rig is one of the canvas; in the world, 80 of them are a unit.
class Character final : public Visual, public INaturalSize {
    DESCRIBED(Character)
public:
    std::shared_ptr<const Rig> rig;
    std::string Skin;        ///< the address of another folder with pictures of the same names
    std::string Animation;   ///< what it begins with
    float TimeScale = 1;
    bool IsMirrored = false;

    Signal<const std::string&> OnEvent;  ///< raised by the animation
    Signal<const std::string&> OnEnd;    ///< an animation that does not loop has come to its end

    /// Begins an animation now; what was played is broken off and glides over. A loop says so itself, unless told.
    void Play(const std::string& animation, std::optional<bool> isLoop = {});

    /// The same after the one that is playing, at the end of its round.
    void Queue(const std::string& animation, std::optional<bool> isLoop = {});

    /// Plays it once, and ends with it or when something else is played.
    Task<> PlayOnce(std::string animation);

    bool Has(const std::string& animation) const { return rig && rig->animations.contains(animation); }
    const std::string& Playing() const { return _playing.name; }
    float Time() const { return _playing.time; }
    void SetTime(float seconds) { _playing.time = seconds; }
    float LengthOf(const std::string& animation) const;

    Vector2 NaturalSize() const override { return rig ? rig->size : Vector2{}; }
    Rect LocalBounds() const override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { _everyFrame.Release(); }
    void Draw(Painter& painter, Colour tint) override;

private:
    struct Run {
        std::string name;
        const Clip* clip = nullptr;
        bool isLoop = false;
        float time = 0;
    };
    struct Pose {
        Vector2 offset;
        float angle = 0;
        Vector2 scale{1, 1};
        float alpha = 1;
        const std::string* shown = nullptr;
    };
    Run Begin(const std::string& animation, std::optional<bool> isLoop) const;
    void Advance(float seconds);
    void ComputePose(std::vector<Pose>& pose) const;
    const Sprite* PictureOf(const std::string& name);

    Run _playing;
    std::vector<Run> _queue;
    std::vector<Pose> _pose;
    std::vector<Matrix> _places;
    std::vector<Pose> _left;  // the pose that was broken off
    float _glide = 0;         // what is left of the way from it
    std::map<std::string, std::shared_ptr<const Sprite>> _pictures;
    std::string _picturesOf;
    TaskSource<> _ended;
    Handle _everyFrame;
};

}  // namespace Engine
