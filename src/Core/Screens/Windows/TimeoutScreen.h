#pragma once

#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/Windows/Window.h"

namespace Core {

/// Covers the screen while the game waits for something that it cannot control, such as a purchase. After some time,
/// the player can close it to stop waiting.
///
///     const auto wait = _windows->Show(std::make_shared<TimeoutScreenModel>(30));
///     const Finally end([&] { wait->EndWait(); });
///     co_await purchase.Until(wait->CloseToken());
class TimeoutScreenModel final : public WindowModel {
    DESCRIBED(TimeoutScreenModel)
public:
    explicit TimeoutScreenModel(int timeout) : WindowModel("interface/timeout-screen"), Timeout(timeout) {}
    const int Timeout;  ///< seconds until it can be closed

    void EndWait() { _completion.TrySet(); }
    Task<> Completion() const { return _completion.GetTask(); }

    /// Cancelled when the player closes it.
    CancelToken CloseToken() const { return _cancellation.Token(); }
    void Cancel() const { _cancellation.Cancel(); }

private:
    const TaskSource<> _completion;
    const CancelSource _cancellation;
};

class TimeoutScreen final : public Window<TimeoutScreenModel>, public IWidgetVisibilityController {
    DESCRIBED(TimeoutScreen)
public:
    WidgetState GetWidgetVisibility(const std::string&) const override { return WidgetState::Veil; }
    void OnBackButton() override;

private:
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    std::string_view ShowAnimationName() const override { return {}; }  ///< no animation: it has to block taps at once
    void OnVeilClick() override;
    void OnCloseClick() override;
    Task<> HideWhenDone(std::shared_ptr<UIModel> model);
    Task<> AllowClosing(CancelToken token);
    bool TryCancel();  ///< stops waiting if the player may already close the screen; returns whether they may

    Link<SceneObject> _text;
    Link<SceneObject> _textTimeout;
    bool _closable = false;
};

}  // namespace Core
