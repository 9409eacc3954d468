#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Basics/Description.h"
#include "Engine/Basics/Names.h"
#include "Engine/Basics/Task.h"

namespace Core {

/// The canvases of a scene. The values are object layers, which determine the camera that draws them.
enum class UILayer {
    None = -1,  ///< at the root of the scene, with its own canvas; injected from the root container
    Gameplay = 3,
    UI = 5,
    Overlay = 10
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::UILayer> = Engine::Names<Core::UILayer>({
    {Core::UILayer::None, "None"},
    {Core::UILayer::Gameplay, "Gameplay"},
    {Core::UILayer::UI, "UI"},
    {Core::UILayer::Overlay, "Overlay"},
});

namespace Core {

/// The milestones of a screen. Code that opens a screen can await them, most often the last one. If the screen is
/// destroyed early, the milestones that it has not reached are cancelled.
class IUILifecycle {
public:
    virtual ~IUILifecycle() = default;
    virtual Task<> ShowInitiation() const = 0;  ///< it begins to appear
    virtual Task<> ShowCompletion() const = 0;  ///< it is fully visible, after its animation
    virtual Task<> HideInitiation() const = 0;
    virtual Task<> HideCompletion() const = 0;
};

/// The model of a screen: a window, a tooltip or an alert. It contains the address of its view, and can be shown only
/// once.
class UIModel : public Object, public IUILifecycle {
    DESCRIBED(UIModel)
public:
    explicit UIModel(std::string assetKey) : AssetKey(std::move(assetKey)) {}

    const std::string AssetKey;
    UILayer Layer = UILayer::UI;

    Task<> ShowInitiation() const override { return ShowInitiationSource.GetTask(); }
    Task<> ShowCompletion() const override { return ShowCompletionSource.GetTask(); }
    Task<> HideInitiation() const override { return HideInitiationSource.GetTask(); }
    Task<> HideCompletion() const override { return HideCompletionSource.GetTask(); }

    /// Cancelled when the screen has closed. For all work that is done only for this screen.
    CancelToken CancellationToken() const { return _cancellation.Token(); }

    /// Closes the screen at once and without an animation, whatever milestone it has reached.
    void Destroy();

    // ---- Set by its view ----

    const TaskSource<> ShowInitiationSource;
    const TaskSource<> ShowCompletionSource;
    const TaskSource<> HideInitiationSource;
    const TaskSource<> HideCompletionSource;

protected:
    virtual void OnDispose() {}  ///< called when the screen has closed

private:
    const CancelSource _cancellation;
};

}  // namespace Core
