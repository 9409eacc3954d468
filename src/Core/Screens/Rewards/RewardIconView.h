#pragma once

#include "Core/Screens/UIModules/UIModule.h"
#include "Engine/Motion/Animator.h"

namespace Core {

/// The module from which the rewards appear, such as a gift box that opens.
class IRewardIconView {
public:
    virtual ~IRewardIconView() = default;
    virtual Task<> Show(CancelToken token) = 0;
    virtual Task<> Open(CancelToken token) = 0;
    virtual Task<> Hide(CancelToken token) = 0;  ///< plays while the rewards appear
};

/// Plays the states "Show", "Open" and "Hide" of its animator.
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
