#pragma once

#include <string>

#include "Core/Core.h"
#include "Engine/Basics/Description.h"
#include "Engine/Basics/Names.h"
#include "Engine/Basics/Task.h"

namespace Core {

/// The canvases of a scene. The number is that of the layer which the camera sees.
enum class UILayer {
    None = -1,  ///< at the root of the scene, with a canvas of its own, and only the services of the whole run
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

/// How far a screen has come. Who asks for one awaits what he cares about, mostly its end. A screen that ends before
/// its time cancels what has not been reached.
class IUILifecycle {
public:
    virtual ~IUILifecycle() = default;
    virtual Task<> ShowInitiation() const = 0;  ///< it begins to show
    virtual Task<> ShowCompletion() const = 0;  ///< it is there, with its animation over
    virtual Task<> HideInitiation() const = 0;
    virtual Task<> HideCompletion() const = 0;
};

/// What a screen shows: a window, a tooltip, an alert. It names its view by address, and lives from its request until
/// it has gone; it is shown once.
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

    /// For all work that is done for this screen only.
    CancelToken CancellationToken() const { return _cancellation.Token(); }

    /// Ends the screen, wherever it is. It disappears at once.
    void Destroy();

    // ---- For its view ----

    const TaskSource<> ShowInitiationSource;
    const TaskSource<> ShowCompletionSource;
    const TaskSource<> HideInitiationSource;
    const TaskSource<> HideCompletionSource;

protected:
    virtual void OnDispose() {}  ///< it has ended

private:
    const CancelSource _cancellation;
};

}  // namespace Core
