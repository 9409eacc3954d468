#pragma once

#include "Core/Screens/UIModules/UIModule.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// A module that a present brings: the box that opens, or what else the rewards come out of.
class IRewardIconView {
public:
    virtual ~IRewardIconView() = default;
    virtual Task<> Show(CancelToken token) = 0;
    virtual Task<> Open(CancelToken token) = 0;
    virtual Task<> Hide(CancelToken token) = 0;  ///< the rewards are out
};

/// Its animator has the states "Show", "Open" and "Hide".
class RewardIconView final : public UIModule<>, public IRewardIconView {
    DESCRIBED(RewardIconView)
public:
    Task<> Show(CancelToken token) override;
    Task<> Open(CancelToken token) override;
    Task<> Hide(CancelToken token) override;

private:
    Link<Animator> _animator;
};

}  // namespace Core
