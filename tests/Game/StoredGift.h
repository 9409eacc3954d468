#pragma once

#include "Core/Player/Rewards/Reward.h"
#include "Game/GameFixture.h"

// Helpers for tests that kill the game. The worst moment is right after a gift is stored: anything that the game
// postpones to the next frame is lost.

/// Calls `reportStep`, then blocks the game until the disk has written what the last frame has saved, and for another
/// 30 ms.
inline void PauseForDisk(const std::function<void()>& reportStep) {
    reportStep();
    WaitForDisk();
    usleep(30'000);
}

/// Calls `act` and runs up to 30 frames. If a gift is stored in one of them, blocks the game right after that frame.
inline void PauseAfterGift(const std::function<void()>& act, const std::function<void()>& reportStep) {
    auto& profile = Current<RootContainer>().container->Resolve<ProfileManager>();
    const auto gifts = [&] { return profile.Get<RewardProfile>().Records().size(); };
    const size_t before = gifts();
    WaitForDisk();  // otherwise the gift is only saved after an earlier save
    act();
    for (int frame = 0; frame == 0 || (frame < 30 && gifts() <= before); ++frame) RunFor(0.01);
    if (gifts() > before) PauseForDisk(reportStep);
}
