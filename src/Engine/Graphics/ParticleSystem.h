#pragma once

#include <array>
#include <random>
#include <span>
#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Graphics/Visual.h"

namespace Engine {

/// Minimum and maximum. Each particle gets a random value between them.
using Range = std::array<float, 2>;

struct Particle {
    Vector2 position;  ///< in local coordinates, or in those of the world if `StaysBehind`
    Vector2 velocity;
    float rotation;
    float spin;
    Vector2 tilt;
    Vector2 tumble;
    float startSize;
    float size;     ///< current width
    Colour colour;  ///< current colour
    float age;
    float lifetime;
    size_t picture;  ///< index in `Sprites`
};

/// Lets each particle play the sprites, or one row of them, as an animation.
struct ParticleSheet {
    DESCRIBED_STRUCT(ParticleSheet)
    float cycles = 1;
    int columns = 0;  ///< sprites per row; with 0, all sprites are one row
    int row = 0;
    Curve progress;  ///< of the animation over the particle's life, both from 0 to 1; linear by default
};

/// Emits small moving pictures, such as sparks, crumbs or confetti.
///
/// Lengths are in pixels of a 1080 x 1920 screen, in the interface as well as in the world. Angles are in degrees,
/// counterclockwise from the right.
class ParticleSystem final : public Visual {
    DESCRIBED(ParticleSystem)
public:
    ParticleSystem();

    struct Burst {
        DESCRIBED_STRUCT(Burst)
        float time = 0;
        Range count{10, 10};
    };

    std::vector<std::shared_ptr<const Sprite>> Sprites;  ///< each particle shows a random one
    std::optional<ParticleSheet> SheetOverLife;          ///< if set, each particle plays them as an animation

    // ---- Emission ----

    bool PlaysAtOnce = true;  ///< starts whenever it is enabled
    bool IsLooping = false;
    float Duration = 1;  ///< in seconds; afterwards the emission ends or, if looping, starts again
    float Rate = 0;      ///< particles per second
    std::vector<Burst> Bursts;
    int MaxCount = 1000;  ///< maximum number at the same time; values above 14000 have no effect

    // ---- Initial values of each particle ----

    Vector2 Area;  ///< size of the rectangle around the object in which particles appear
    Range Lifetime{1, 1};
    Range Size{40, 40};  ///< width
    Range Direction{0, 360};
    Range Speed{0, 0};  ///< per second
    Range Rotation{0, 0};
    Range Spin{0, 0};    ///< per second
    Range Tilt{0, 0};    ///< rotation out of the plane of the screen, around both of its axes
    Range Tumble{0, 0};  ///< change of the tilt per second

    // ---- Changes during the life of a particle ----

    Vector2 Gravity;     ///< added to the velocity per second
    float Drag = 0;      ///< slows particles down; with 1, about a third of the speed is left after a second
    Curve SizeOverLife;  ///< factor; the time runs from 0 to 1
    Curve AlphaOverLife;
    std::vector<Colour> ColourOverLife;  ///< spread evenly over the life
    bool StaysBehind = false;            ///< particles do not follow the object when it moves
    std::optional<float> Stretch;        ///< points particles in their direction, and adds a tail of this many widths
    Blend blend = Blend::Normal;

    /// Starts the emission from the beginning; existing particles continue. Like `Stop` and `Clear`, it also applies to
    /// particle systems below this object.
    void Play();
    void Stop();   ///< ends the emission; existing particles continue
    void Clear();  ///< removes all existing particles

    bool IsPlaying() const { return _isPlaying; }  ///< whether it emits particles

    /// Advances the simulation by this many seconds. Called in every frame while the component is enabled.
    void Simulate(float seconds);

    std::span<const Particle> Particles() const { return _particles; }

    void OnEnabled() override;
    void OnUpdate() override;
    void Draw(Painter& painter, Colour tint) override;

private:
    void Emit(int count);
    void Move(float seconds);
    void UpdateLook(Particle& particle) const;
    size_t PictureAt(float progress) const;
    float Pick(Range range);
    template<class Function> void ForEachBelow(const Function& function);

    std::vector<Particle> _particles;
    std::minstd_rand _random;
    bool _isPlaying = false;
    float _time = 0;
    float _due = 0;  // fraction of the next particle that is already due
};

}  // namespace Engine
