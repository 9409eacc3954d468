/*
 * The tests step a particle system by hand with Simulate, or together with the whole engine with
 * RunFor, and inspect the living particles. They set up bursts, rates and curves whose outcome can
 * be worked out on paper, then compare count, position, size, colour and picture. Settings are
 * made before the first step, and Clear followed by Play restarts a system between cases.
 */
#include "Engine/Graphics/ParticleSystem.h"

#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

class ParticleSystemTest : public testing::Test {
protected:
    ParticleSystemTest() { system.GetTransform().UseRect(); }
    size_t Count() const { return system.Particles().size(); }

    // The scene creates this component, and the fixture only refers to it. It is initialized
    // before the constructor body, which already uses it.
    ParticleSystem& system = Current<Scene>().Create("Sparks").Add<ParticleSystem>();
};

TEST_F(ParticleSystemTest, EmitsBurstsOnTimeAndRemovesParticlesAfterTheirLifetime) {
    system.Bursts = {{.time = 0, .count = {3, 3}}, {.time = 0.5f, .count = {2, 2}}};
    system.Lifetime = {0.75f, 0.75f};
    // The steps add up to 0.1, 0.6, 0.85 and 2.85 seconds. The second burst starts at 0.5, which
    // gives 3 + 2 particles at 0.6. At 0.85 the first three have outlived their 0.75 seconds, and
    // at 2.85 none are left. Play then starts again with the first burst.
    system.Simulate(0.1f);
    EXPECT_EQ(Count(), 3u);
    system.Simulate(0.5f);
    EXPECT_EQ(Count(), 5u);
    system.Simulate(0.25f);
    EXPECT_EQ(Count(), 2u);
    system.Simulate(2);
    EXPECT_EQ(Count(), 0u);
    EXPECT_FALSE(system.IsPlaying());
    system.Play();
    system.Simulate(0.1f);
    EXPECT_EQ(Count(), 3u);
}

TEST_F(ParticleSystemTest, StopAlsoStopsChildrenAndKeepsLivingParticles) {
    auto& child = Current<Scene>().Create("Smoke", &system.Owner()).Add<ParticleSystem>();
    for (ParticleSystem* emitter : {&system, &child}) {
        emitter->Rate = 30;
        emitter->IsLooping = true;
        emitter->Lifetime = {2, 2};
    }
    system.MaxCount = 20;
    RunFor(0.5);
    // 30 particles per second for half a second make 15; one more or less depends on where the
    // frames fall.
    EXPECT_NEAR(static_cast<double>(child.Particles().size()), 15, 1);
    RunFor(0.5);
    // One second at this rate would give 30, and none has died yet because each lives for 2
    // seconds, so the limit is what holds the count at 20.
    EXPECT_EQ(Count(), 20u) << "There should never be more particles than MaxCount allows";
    system.Stop();
    const size_t count = child.Particles().size();
    RunFor(0.5);
    // At 1.5 seconds no particle has reached its lifetime of 2, so an equal count means that none
    // was added or removed.
    EXPECT_EQ(child.Particles().size(), count);
    system.Clear();
    EXPECT_TRUE(child.Particles().empty());
}

TEST_F(ParticleSystemTest, ParticlesChangeOverTheirLife) {
    system.Bursts = {{.count = {1, 1}}};
    system.Direction = {90, 90};
    system.Speed = {100, 100};
    system.Size = {50, 50};
    system.Gravity = {0, -100};
    system.SizeOverLife = {{0, 0}, {1, 2, Ease::Linear}};
    system.AlphaOverLife = {{0, 1}, {1, 0, Ease::Linear}};
    system.ColourOverLife = {{1, 0, 0, 1}, {0, 0, 1, 1}};
    // This short step emits the particle, and the next one brings it to about the middle of its
    // life.
    system.Simulate(1.0f / 30);
    system.Simulate(0.5f);
    const Particle& particle = system.Particles()[0];
    EXPECT_NEAR(particle.position.x, 0, 0.01f);
    // Moving straight up at 100 for half a second gives 50, and gravity takes away 100 * 0.5² / 2
    // = 12.5, which leaves about 37.5.
    EXPECT_NEAR(particle.position.y, 37, 2);
    // The curve rises from 0 to 2, so it is 1 at half of the life and the size equals the 50 set
    // above.
    EXPECT_NEAR(particle.size, 50, 0.5f);
    EXPECT_NEAR(particle.colour.a, 0.5f, 0.01f);
    EXPECT_NEAR(particle.colour.b, 0.5f, 0.01f);
}

TEST_F(ParticleSystemTest, ParticlesAnimateTheirSpriteSheet) {
    // At 0.51 of its life, a particle with 8 sprites shows 0.51 * 8, so 4. With 1.5 cycles it is
    // at 0.765 of the sheet, so 6. Row 1 of 4 columns starts at 4 and adds 2. A fixed progress of
    // 0.25 gives 2, and 1.0 must stop at the last index, 7, instead of reaching 8.
    const struct {
        ParticleSheet sheet;
        size_t picture;  // index of the sprite halfway through its life
    } cases[] = {{{}, 4},
                 {{.cycles = 3}, 4},
                 {{.cycles = 1.5f}, 6},
                 {{.columns = 4, .row = 1}, 6},
                 {{.progress = 0.25f}, 2},
                 {{.progress = 1.0f}, 7}};
    // Null sprites are enough, since the test reads only the chosen index.
    system.Sprites.assign(8, nullptr);
    for (const auto& [sheet, picture] : cases) {
        system.Clear();
        system.SheetOverLife = sheet;
        system.Bursts = {{.count = {1, 1}}};
        system.Lifetime = {1, 1};
        system.Play();
        system.Simulate(1.0f / 30);
        system.Simulate(0.51f);
        EXPECT_EQ(system.Particles()[0].picture, picture);
    }
}

TEST_F(ParticleSystemTest, ParticlesThatStayBehindKeepTheirWorldPosition) {
    system.Bursts = {{.count = {1, 1}}};
    system.StaysBehind = true;
    system.GetTransform().SetPosition({10, 20});
    system.Simulate(0.01f);
    system.GetTransform().SetPosition({500, 500});
    EXPECT_EQ(system.Particles()[0].position, (Vector2{10, 20}));
}

/// Uses a small scale as in the interface, where a pixel is a small fraction of a world unit.
TEST_F(ParticleSystemTest, ParticlesThatStayBehindFallAtTheSameSpeed) {
    system.Bursts = {{.count = {1, 1}}};
    system.Gravity = {0, -100};
    system.GetTransform().SetLocalScale(0.01f);
    const auto height = [&](bool staysBehind) {
        system.StaysBehind = staysBehind;
        system.Clear();
        system.Play();
        system.Simulate(0.5f);
        const Vector2 position = system.Particles()[0].position;
        // Particles that stay behind already have world positions; the others are local and must
        // be converted. At a scale of 0.01, a local fall of 12.5 is 0.125 in the world, so gravity
        // has to be scaled for the first kind as well.
        return staysBehind ? position.y : system.GetTransform().ToWorld(position).y;
    };
    EXPECT_NEAR(height(true), height(false), 0.001f);
}

}  // namespace
