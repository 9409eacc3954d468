#pragma once

#include "Core/Sound/AudioAsset.h"
#include "Engine/Text/Label.h"
#include "Game/Board/BoardModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

/// One thing that stands in the way, as it is seen. The board tells it what has become of it. Each kind has a template,
/// which says how it moves, how long that takes, and what one hears and sees of it then: "game/mechanics/tunnel".
class MechanicView : public Component {
    DESCRIBED(MechanicView)
public:
    /// Makes the view of all but rubber, which has bands between its blocks.
    static MechanicView& Create(const MechanicModel& model, SceneObject& parent);

protected:
    virtual void Initialize(const MechanicModel& model);

    /// It opens, cracks or flies: one hears this, and sees the effect of its template.
    void Answer(const AudioReference& sound) const;

    /// Ends with the event "end_open" of the animation "open", and so on.
    Task<> Play(const std::string& animation) const;

    Link<SpriteRenderer> _body;
    std::string _picture;
    AudioReference _sound;

private:
    std::string _effect;
};

/// A box, a scoop or a lock. It opens, and is gone then.
class OpeningMechanicView final : public MechanicView {
    DESCRIBED(OpeningMechanicView)
public:
    float SpawnBlockDelay = 0.1f;  ///< from its opening until one sees what was in it
    Task<> Open();
};

/// A tunnel, with the number of blocks in it. Its door opens for each.
class TunnelMechanicView final : public MechanicView {
    DESCRIBED(TunnelMechanicView)
public:
    float OpenDelay = 0.1f;    ///< until its door opens when the cell before it is free
    float SpawnDelay = 0.05f;  ///< from then on, until one sees the block
    Task<> OpenDoor();
    void SetSize(int blocksLeft) { _number->Text = std::to_string(blocksLeft); }

private:
    void Initialize(const MechanicModel& model) override;
    Link<SpriteRenderer> _door;
    Link<Label> _number;
};

/// Ice cracks, and breaks at 0.
class IceMechanicView final : public MechanicView {
    DESCRIBED(IceMechanicView)
public:
    void SetDurability(int durability);

private:
    void Initialize(const MechanicModel& model) override;
    AudioReference _breakSound;
    int _durability = 0;
};

/// A key flies to its lock, or fades when there is none for it.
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
