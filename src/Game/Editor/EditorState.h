#pragma once

#include "Core/Flow/GameState/GameState.h"
#include "Core/Sound/IAudioManager.h"
#include "Game/Game.h"

namespace Game {

/// The game state in which designers draw levels. It has no music.
class LevelEditorGameState final : public IGameState {
    DESCRIBED(LevelEditorGameState)
public:
    Task<> SwitchScene(IScope* scope) override;
    Task<> Enter(IScope* scope) override;
    Task<> Exit(IScope* scope) override;

private:
    IAudioManager* _audio = nullptr;
};

}  // namespace Game
