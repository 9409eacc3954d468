#pragma once

#include "Core/Player/Rewards/Reward.h"
#include "Game/GameFixture.h"

// For games that are killed. The worst moment is the one in which a gift is stored: what the game would only do in the
// next frame is lost.

/// For 30 ms the game does nothing, while the disk writes what the last frame has saved.
inline void StandStill(const std::function<void()>& goOn) {
    goOn();
    usleep(30'000);
}

/// Does what may bring a gift, and stands still in the frame in which one is stored.
inline void StoreGift(const std::function<void()>& act, const std::function<void()>& goOn) {
    auto& profile = Current<RootContainer>().container->Resolve<ProfileManager>();
    const auto gifts = [&] { return profile.Get<RewardProfile>().Records().size(); };
    const size_t before = gifts();
    act();
    for (int frame = 0; frame == 0 || (frame < 30 && gifts() <= before); ++frame) RunFor(0.01);
    if (gifts() > before) StandStill(goOn);
}
