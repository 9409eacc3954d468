#pragma once

#include <array>
#include <random>
#include <span>
#include <vector>

#include "Engine/Basics/Curve.h"
#include "Engine/Graphics/Visual.h"

namespace Engine {

/// From and to; each particle takes its own value between them.
using Range = std::array<float, 2>;

struct Particle {
    Vector2 position;  ///< as the system's object sees it, or in the world when `StaysBehind`
    Vector2 velocity;
    float rotation;
    float spin;
    Vector2 tilt;
    Vector2 tumble;
    float startSize;
    float size;     ///< the width it has now
    Colour colour;  ///< the colour it has now
    float age;
    float lifetime;
    size_t picture;  ///< which of `Sprites`
};

/// A film of which each particle shows the whole, or one row, again and again while it lives.
struct ParticleSheet {
    DESCRIBED_STRUCT(ParticleSheet)
    float Cycles = 1;
    int Columns = 0;  ///< pictures in a row; 0 is the whole sheet
    int Row = 0;
    Curve Frame;  ///< which part of the film is seen when, both from 0 to 1; by default evenly
};

/// Many small pictures that fly: sparks, crumbs, confetti.
///
/// Lengths are pixels of a 1080 x 1920 screen, in the interface as in the world; angles are degrees, counterclockwise
/// from the right.
class ParticleSystem final : public Visual {
    DESCRIBED(ParticleSystem)
public:
    ParticleSystem();

    struct Burst {
        DESCRIBED_STRUCT(Burst)
        float Time = 0;
        Range Count{10, 10};
    };

    std::vector<std::shared_ptr<const Sprite>> Sprites;  ///< each particle is one of them,
    std::optional<ParticleSheet> SheetOverLife;          ///< or shows one after another

    // ---- When they come ----

    bool PlaysAtOnce = true;  ///< whenever it is enabled
    bool IsLooping = false;
    float Duration = 1;  ///< in seconds; then no more particles come, or all begins again
    float Rate = 0;      ///< particles a second
    std::vector<Burst> Bursts;
    int Most = 1000;  ///< at the same time, and never above 14000

    // ---- How they begin ----

    Vector2 Area;  ///< anywhere in a rectangle of this size around the object's place
    Range Lifetime{1, 1};
    Range Size{40, 40};  ///< the width
    Range Direction{0, 360};
    Range Speed{0, 0};  ///< a second
    Range Rotation{0, 0};
    Range Spin{0, 0};    ///< a second
    Range Tilt{0, 0};    ///< out of the plane of the screen, round both of its axes
    Range Tumble{0, 0};  ///< how fast they tilt, a second

    // ---- What becomes of them ----

    Vector2 Gravity;     ///< added to their speed in every second
    float Drag = 0;      ///< how fast they lose their speed; 1 leaves a third of it after a second
    Curve SizeOverLife;  ///< factors, from 0 to 1 of the life
    Curve AlphaOverLife;
    std::vector<Colour> ColourOverLife;  ///< from one to the next, evenly
    bool StaysBehind = false;            ///< they don't follow the object when it moves
    std::optional<float> Stretch;        ///< turns them to where they fly, with a tail of so many widths
    Blend blend = Blend::Normal;

    /// These also reach the systems on the object's children. Playing begins anew; what flies already goes on.
    void Play();
    void Stop();   ///< no new particles
    void Clear();  ///< and none of the old ones

    bool IsPlaying() const { return _isPlaying; }  ///< new particles may come

    /// Moves on by so many seconds. Happens by itself while it is enabled.
    void Simulate(float seconds);

    std::span<const Particle> Particles() const { return _particles; }

    void OnEnabled() override;
    void OnUpdate() override;
    void Draw(Painter& painter, Colour tint) override;

private:
    void Emit(int count);
    void Move(float seconds);
    void Dress(Particle& particle) const;
    size_t PictureAt(float part) const;
    float Pick(Range range);
    template<class Function> void ForAllBeneath(const Function& function);

    std::vector<Particle> _particles;
    std::minstd_rand _random;
    bool _isPlaying = false;
    float _time = 0;
    float _due = 0;  // the part of a particle that has come so far
};

}  // namespace Engine
