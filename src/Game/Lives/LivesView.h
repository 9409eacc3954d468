#pragma once

#include "Engine/Interface/Button.h"
#include "Game/Lives/LivesManager.h"

namespace Game {

/// The lives as hearts, with the time until the next one, and what a refill costs. Its button to play answers as soon
/// as there is a life.
class LivesView final : public Component {
    DESCRIBED(LivesView)
public:
    void OnUpdate() override;

private:
    std::vector<Link<Image>> _hearts;
    Link<Label> _countdown;
    Link<Label> _cost;
    Link<Button> _refill;
    Link<Button> _play;
    std::shared_ptr<const Sprite> _full;
    std::shared_ptr<const Sprite> _empty;
    LivesManager* _lives = nullptr;
};

}  // namespace Game
