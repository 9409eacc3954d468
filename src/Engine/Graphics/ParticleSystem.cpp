/*
 * Moves, emits and draws small pictures. Each frame `OnUpdate` hands the elapsed time to
 * `Simulate`, which cuts it into short steps; a step first moves and removes old particles, then
 * adds new ones while the system is playing. `UpdateLook` derives size, colour and picture from
 * the age, both after a move and at birth, so `Draw` only reads finished values. With
 * `StaysBehind`, particles are stored in world coordinates: `Emit` converts them once, and `Draw`
 * must then leave out the object's matrix.
 */
#include "Engine/Graphics/ParticleSystem.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Engine/Loop/Loop.h"

namespace Engine {

DESCRIBE(ParticleSystem::Burst) {
    is.Stored<&Burst::time>("Time");
    is.Stored<&Burst::count>("Count");
}

DESCRIBE(ParticleSheet) {
    is.Stored<&ParticleSheet::cycles>("Cycles");
    is.Stored<&ParticleSheet::columns>("Columns");
    is.Stored<&ParticleSheet::row>("Row");
    is.Stored<&ParticleSheet::progress>("Frame");
}

DESCRIBE(ParticleSystem) {
    is.A<Visual>();
    is.Callable<&ParticleSystem::Play>("Play");
    is.Callable<&ParticleSystem::Stop>("Stop");
    is.Callable<&ParticleSystem::Clear>("Clear");
    is.Stored<&ParticleSystem::Sprites>("Sprites");
    is.Stored<&ParticleSystem::SheetOverLife>("SheetOverLife");
    is.Stored<&ParticleSystem::PlaysAtOnce>("PlaysAtOnce");
    is.Stored<&ParticleSystem::IsLooping>("IsLooping");
    is.Stored<&ParticleSystem::Duration>("Duration");
    is.Stored<&ParticleSystem::Rate>("Rate");
    is.Stored<&ParticleSystem::Bursts>("Bursts");
    is.Stored<&ParticleSystem::MaxCount>("MaxCount");
    is.Stored<&ParticleSystem::Area>("Area");
    is.Stored<&ParticleSystem::Lifetime>("Lifetime");
    is.Stored<&ParticleSystem::Size>("Size");
    is.Stored<&ParticleSystem::Direction>("Direction");
    is.Stored<&ParticleSystem::Speed>("Speed");
    is.Stored<&ParticleSystem::Rotation>("Rotation");
    is.Stored<&ParticleSystem::Spin>("Spin");
    is.Stored<&ParticleSystem::Tilt>("Tilt");
    is.Stored<&ParticleSystem::Tumble>("Tumble");
    is.Stored<&ParticleSystem::Gravity>("Gravity");
    is.Stored<&ParticleSystem::Drag>("Drag");
    is.Stored<&ParticleSystem::SizeOverLife>("SizeOverLife");
    is.Stored<&ParticleSystem::AlphaOverLife>("AlphaOverLife");
    is.Stored<&ParticleSystem::ColourOverLife>("ColourOverLife");
    is.Stored<&ParticleSystem::StaysBehind>("StaysBehind");
    is.Stored<&ParticleSystem::Stretch>("Stretch");
    is.Stored<&ParticleSystem::blend>("Blend");
}

namespace {

/// Seeds for the random numbers. They differ between systems, but are the same in every run of the game.
struct Seeds {
    unsigned next = 1;
};

// Returns a unit vector; 0 degrees gives (1, 0) and 90 degrees gives (0, 1).
Vector2 ToDirection(float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    return {std::cos(angle), std::sin(angle)};
}

/// The projection of a picture that is tilted around both axes of the screen.
Matrix TiltedAt(Vector2 position, Vector2 tilt) {
    if (tilt == Vector2{}) return {.origin = position};
    // Each tilt shortens one axis by its cosine. A tilt of (60, 0) gives the axes (1, 0) and (0,
    // 0.5), so the picture keeps its width and has half its height. Beyond 90 degrees the cosine
    // is negative and the picture appears mirrored.
    const Vector2 x = ToDirection(tilt.x), y = ToDirection(tilt.y);
    return {{y.x, 0}, {x.y * y.y, x.x}, position};
}

// A curve equal to the default one counts as unset and leaves the value unchanged.
float FactorAt(const Curve& curve, float progress) { return curve == Curve{} ? 1 : curve.At(progress); }

}  // namespace

ParticleSystem::ParticleSystem() : _random(Current<Seeds>().next++) {}

// ---- Commands ------------------------------------------------------------------------------------------------------

template<class Function> void ParticleSystem::ForEachBelow(const Function& function) {
    // Inactive systems are included, so `Play` also marks them as playing.
    for (ParticleSystem* system : Owner().GetAllInChildren<ParticleSystem>(IncludeInactive)) function(*system);
}

void ParticleSystem::Play() {
    ForEachBelow([](ParticleSystem& system) {
        system._isPlaying = true;
        // With the time at 0, bursts at the start fire again; clearing `_due` drops the fraction
        // left from the previous run.
        system._time = system._due = 0;
    });
}

void ParticleSystem::Stop() {
    ForEachBelow([](ParticleSystem& system) { system._isPlaying = false; });
}

void ParticleSystem::Clear() {
    ForEachBelow([](ParticleSystem& system) { system._particles.clear(); });
}

void ParticleSystem::OnEnabled() {
    // Without `PlaysAtOnce`, the playing state and the time stay as they were. Unlike `Play`, this
    // method affects this system alone.
    if (!PlaysAtOnce) return;
    _isPlaying = true;
    _time = _due = 0;
}

void ParticleSystem::OnUpdate() { Simulate(Current<Loop>().DeltaTime()); }

// ---- Simulation ----------------------------------------------------------------------------------------------------

float ParticleSystem::Pick(Range range) {
    // The distribution excludes its upper bound, so the bound is raised to the next float. This
    // makes the maximum reachable and keeps the interval from being empty for {1, 1}. A reversed
    // range such as {5, 2} counts as {5, 5}.
    return std::uniform_real_distribution(range[0], std::nextafter(std::max(range[0], range[1]), INFINITY))(_random);
}

void ParticleSystem::Simulate(float seconds) {
    constexpr float MaxStep = 1.0f / 30;
    // A frame of 0.05 seconds becomes steps of about 0.033 and 0.017, so a slow frame does not
    // emit everything at one moment. Zero or negative time does nothing.
    for (; seconds > 0; seconds -= MaxStep) {
        const float step = std::min(seconds, MaxStep);
        Move(step);
        if (!_isPlaying) continue;
        for (const Burst& burst : Bursts) {
            // The window includes its start but not its end, so neighbouring steps do not fire the
            // same burst twice. It must be tested before `_time` advances.
            if (burst.time >= _time && burst.time < _time + step)
                Emit(static_cast<int>(std::lround(Pick(burst.count))));
        }
        // With a rate of 50 and a step of 1/30, 1.67 particles are due: one is emitted and 0.67
        // carried over. The next step has 2.33 due and emits two.
        _due += Rate * step;
        Emit(static_cast<int>(_due));
        _due -= std::floor(_due);
        _time += step;
        if (_time < Duration) continue;
        _isPlaying = IsLooping;
        // The time beyond `Duration` is dropped. If it were kept, the next window would start
        // after 0 and miss a burst at 0.
        _time = 0;
    }
}

void ParticleSystem::Move(float seconds) {
    const float scale = StaysBehind ? GetTransform().ToWorld().up.Length() : 1;  // of the particles' coordinates
    // Converts pixels to the units of the particles, but does not turn the vector: with
    // `StaysBehind`, gravity follows the axes of the world, otherwise those of the object.
    const Vector2 fall = Gravity * PixelLength() * scale * seconds;
    for (Particle& particle : _particles) {
        particle.age += seconds;
        // Exponential decay gives the same total loss however the time is divided into steps.
        particle.velocity = (particle.velocity + fall) * std::exp(-Drag * seconds);
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
        particle.tilt += particle.tumble * seconds;
    }
    // Must come before `UpdateLook`, so that the progress of the remaining particles stays below
    // 1.
    std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    for (Particle& particle : _particles) UpdateLook(particle);
}

void ParticleSystem::UpdateLook(Particle& particle) const {
    const float progress = particle.age / particle.lifetime;
    // Starts from `startSize`, as factors applied to `size` would multiply from step to step.
    particle.size = particle.startSize * FactorAt(SizeOverLife, progress);
    particle.colour = ColourAt(ColourOverLife, progress);
    particle.colour.a *= FactorAt(AlphaOverLife, progress);
    if (SheetOverLife && !Sprites.empty()) particle.picture = PictureAt(progress);
}

// Needs `SheetOverLife` to be set and `Sprites` not to be empty, which `UpdateLook` checks; the
// modulo would otherwise divide by zero.
size_t ParticleSystem::PictureAt(float progress) const {
    const ParticleSheet& sheet = *SheetOverLife;
    const float cycles = (sheet.progress == Curve{} ? progress : sheet.progress.At(progress)) * sheet.cycles;
    // With two cycles, a progress of 0.75 gives 1.5 cycles and thus 0.5 here.
    const float inCycle = cycles > 0 ? cycles - std::ceil(cycles) + 1 : 0;  // 1 after the last cycle, not 0
    const auto columns = static_cast<size_t>(sheet.columns > 0 ? sheet.columns : std::ssize(Sprites));
    // With four columns, 0.6 gives column 2; exactly 1 would give column 4 and is limited to 3.
    const size_t column = std::min(static_cast<size_t>(inCycle * static_cast<float>(columns)), columns - 1);
    return (column + static_cast<size_t>(sheet.row) * columns) % Sprites.size();
}

void ParticleSystem::Emit(int count) {
    const Matrix toParticles = StaysBehind ? GetTransform().ToWorld() : Matrix{};  // from local coordinates
    const float unit = PixelLength(), scale = toParticles.up.Length();
    constexpr int MaxParticles = 14000;
    // Particles beyond the limit are dropped, not emitted later.
    for (; count > 0 && std::ssize(_particles) < std::min(MaxCount, MaxParticles); --count) {
        Particle& particle = _particles.emplace_back();
        particle.position = toParticles * (Vector2{Pick({-0.5f, 0.5f}), Pick({-0.5f, 0.5f})} * Area * unit);
        particle.velocity = toParticles.Turn(ToDirection(Pick(Direction)) * Pick(Speed) * unit);
        particle.rotation = Pick(Rotation);
        particle.spin = Pick(Spin);
        particle.tilt = {Pick(Tilt), Pick(Tilt)};
        particle.tumble = {Pick(Tumble), Pick(Tumble)};
        particle.startSize = Pick(Size) * unit * scale;
        // Keeps `UpdateLook` from dividing by zero.
        particle.lifetime = std::max(Pick(Lifetime), 0.001f);
        particle.picture = Sprites.empty() ? 0 : _random() % Sprites.size();
        // The particle may be drawn before its first move, so it needs its look now, at age 0.
        UpdateLook(particle);
    }
}

void ParticleSystem::Draw(Painter& painter, Colour tint) {
    const Matrix toWorld = StaysBehind ? Matrix{} : GetTransform().ToWorld();
    for (const Particle& particle : _particles) {
        // `Sprites` can have changed since the index was chosen, and its entries may be null.
        if (particle.picture >= Sprites.size() || !Sprites[particle.picture]) continue;
        const Sprite& sprite = *Sprites[particle.picture];
        // The particle's size is the width, and the height keeps the sprite's proportions: a 200 x
        // 100 sprite at size 40 becomes 40 x 20.
        const Vector2 size = sprite.size * (particle.size / sprite.size.x);
        Rect area{size / -2, size};
        float rotation = particle.rotation;
        if (Stretch) {
            rotation = std::atan2(particle.velocity.y, particle.velocity.x) * 180 / std::numbers::pi_v<float>;
            // Only the left edge moves, so the front stays in place: with a width of 40 and a
            // stretch of 1.5, the area runs from -80 to 20 instead of from -20 to 20.
            area.min.x -= size.x * *Stretch;
            area.size.x += size.x * *Stretch;
        }
        // The matrices apply from right to left: the picture is rotated in its own plane, then
        // tilted and placed, then taken to the world.
        painter.Draw(sprite, toWorld * TiltedAt(particle.position, particle.tilt) * Matrix::Of({}, rotation, {1, 1}),
                     area, colour * particle.colour * tint, {.blend = blend});
    }
}

}  // namespace Engine
