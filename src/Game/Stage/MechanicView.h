#pragma once

#include "Engine/Text/Label.h"
#include "Game/Board/BoardModel.h"
#include "Game/Stage/BlockView.h"

namespace Game {

/// One thing that stands in the way, as it is seen. The board tells it what has become of it.
class MechanicView final : public Component {
    DESCRIBED(MechanicView)
public:
    void Initialize(const MechanicModel& model);

    /// A box, a scoop or a lock opens, and is gone then.
    Task<> Open();

    /// A tunnel lets its next block out.
    Task<> OpenDoor();
    void SetSize(int blocksLeft);

    /// Ice cracks, and breaks at 0.
    void SetDurability(int durability);

    /// A key flies to its lock, or fades when there is none for it.
    Task<> Fly(Vector2 keyhole);
    Task<> Fade();

private:
    Task<> PlayOpen();
    Task<> PlayFly(Vector2 keyhole);

    MechanicType _type = MechanicType::None;
    std::string _picture;
    Link<SpriteRenderer> _body;
    Link<SceneObject> _door;
    Link<Label> _number;
    int _durability = 0;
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
    std::string _picture;
    bool _isSnapped = false;
};

}  // namespace Game
