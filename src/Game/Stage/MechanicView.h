#pragma once

#include "Core/Sound/AudioAsset.h"
#include "Engine/Text/Label.h"
#include "Game/Board/BoardModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

/// The view of a mechanic, which `BoardView` controls. Each kind has a template with its animations, durations, sounds
/// and effects, such as "game/mechanics/tunnel".
class MechanicView : public Component {
    DESCRIBED(MechanicView)
public:
    /// Creates the view of a mechanic. Throws for rubber, which is shown as bands between its blocks.
    static MechanicView& Create(const MechanicModel& model, SceneObject& parent);

protected:
    virtual void Initialize(const MechanicModel& model);

    /// Plays this sound and the effect of the template. Called when the mechanic opens, cracks or flies.
    void PlaySoundAndEffect(const AudioReference& sound) const;

    /// Plays an animation. Completes with its event, which is "end_open" for the animation "open".
    Task<> Play(const std::string& animation) const;

    Link<SpriteRenderer> _body;
    std::string _picture;
    AudioReference _sound;

private:
    std::string _effect;
};

/// A box, a scoop or a lock, which is destroyed after it has opened.
class OpeningMechanicView final : public MechanicView {
    DESCRIBED(OpeningMechanicView)
public:
    float SpawnBlockDelay = 0.1f;  ///< seconds until the block inside becomes visible
    Task<> Open();
};

/// A tunnel with the number of blocks in it. Its door opens for each block.
class TunnelMechanicView final : public MechanicView {
    DESCRIBED(TunnelMechanicView)
public:
    float OpenDelay = 0.1f;    ///< seconds until the door opens after its front cell became free
    float SpawnDelay = 0.05f;  ///< seconds from then until the block appears
    Task<> OpenDoor();
    void SetSize(int blocksLeft) { _number->Text = std::to_string(blocksLeft); }

private:
    void Initialize(const MechanicModel& model) override;
    Link<SpriteRenderer> _door;
    Link<Label> _number;
};

/// Ice, which cracks when it is hit, and breaks at durability 0.
class IceMechanicView final : public MechanicView {
    DESCRIBED(IceMechanicView)
public:
    void SetDurability(int durability);

private:
    void Initialize(const MechanicModel& model) override;
    AudioReference _breakSound;
    int _durability = 0;
};

/// A key, which flies to its lock, or fades out if there is none for it.
class KeyMechanicView final : public MechanicView {
    DESCRIBED(KeyMechanicView)
public:
    Task<> Fly(Vector2 keyHole);
    Task<> Fade();

private:
    Curve _flyCurve = Ease::InOutCubic;
    float _flyDuration = 0.8f;
    float _fadeDuration = 0.3f;
};

/// A rubber band between two blocks. It stretches with them, and snaps when one of them leaves.
class RubberConnectionView final : public Component {
    DESCRIBED(RubberConnectionView)
public:
    void Initialize(BlockView& origin, BlockView& destination, bool isRed);
    bool Holds(const BlockView& block) const { return _origin == &block || _destination == &block; }
    void Remove();
    void OnLateUpdate() override;

private:
    Link<BlockView> _origin;
    Link<BlockView> _destination;
    Link<SpriteRenderer> _band;
    AudioReference _sound;
    std::string _picture;
    bool _isSnapped = false;
};

}  // namespace Game
