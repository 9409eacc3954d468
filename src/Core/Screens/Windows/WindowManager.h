#pragma once

#include <memory>

#include "Core/Flow/ActionQueue/QueueAction.h"
#include "Core/Screens/HUD/WidgetController.h"
#include "Core/Screens/UI/UIController.h"
#include "Core/Screens/Windows/Window.h"

namespace Core {

/// Raised when a window reaches a milestone.
class WindowEvent final : public Event {
public:
    static constexpr std::string_view SHOW_INITIATION = "WindowEvent.SHOW_INITIATION";
    static constexpr std::string_view SHOW_COMPLETION = "WindowEvent.SHOW_COMPLETION";
    static constexpr std::string_view HIDE_INITIATION = "WindowEvent.HIDE_INITIATION";
    static constexpr std::string_view HIDE_COMPLETION = "WindowEvent.HIDE_COMPLETION";
    WindowEvent(std::string_view type, const ClassInfo& window, UIModel& model)
        : Event(type), Window(&window), Model(&model) {}
    const ClassInfo* const Window;  ///< the class of its view
    UIModel* const Model;
};

/// Opens windows one after another. If several are waiting, the latest request comes first. A window requested while
/// another pop-up is open appears on top of it at once.
///
///     const auto window = _windows->Show(std::make_shared<SettingsWindowModel>());
///     co_await window->HideCompletion();
class WindowManager final : public UIController {
    DESCRIBED(WindowManager)
public:
    template<class T> std::shared_ptr<T> Show(std::shared_ptr<T> model) {
        Enqueue(model);
        return model;
    }

    /// Shows a question, waits for the answer, and closes the window. If the token is cancelled, the window closes as
    /// well.
    ///
    ///     if (co_await _windows->Ask(std::make_shared<SellModel>(price))) Sell();
    template<class T> Task<typename T::Answer> Ask(std::shared_ptr<T> question, CancelToken token = {}) {
        Show(question);
        const Finally close([&] {
            if (question->ShowInitiation().HasEnded())
                Hide(*question);
            else
                question->Destroy();  // it is not visible yet
        });
        co_return co_await question->Wait(std::move(token));
    }

    /// Shows a window at once, without the pop-up queue.
    template<class T> std::shared_ptr<T> ShowInstant(std::shared_ptr<T> model) {
        Begin(model);
        return model;
    }

private:
    void Enqueue(std::shared_ptr<WindowModel> model);
    Task<> BlockThisFrame(std::string_view context);
    Task<> ShowInternal(std::shared_ptr<UIModel> model) override;
    void DispatchEvent(std::string_view event, UIModel& model, UIView& view);
    void ObserveInitiation(UIModel& model, UIView& view) override;
    void ShowInitiation(UIModel& model, UIView& view) override;
    void ShowCompletion(UIModel& model, UIView& view) override;
    void HideInitiation(UIModel& model, UIView& view) override;
    void HideCompletion(UIModel& model, UIView& view) override;
    void ObserveCompletion(UIModel& model, UIView& view) override;

    EventDispatcher* _dispatcher = nullptr;
    WidgetController* _widgets = nullptr;
    IActionQueue* _queue = nullptr;
};

/// The pop-up queue's action for a window. Completes when the window has closed.
class WindowDisplayAction final : public QueueAction {
    DESCRIBED(WindowDisplayAction)
public:
    explicit WindowDisplayAction(std::shared_ptr<WindowModel> model) : _model(std::move(model)) {}
    void Terminate() override;

private:
    Task<> Execute(CancelToken token) override;
    const std::shared_ptr<WindowModel> _model;
    WindowManager* _windows = nullptr;
};

}  // namespace Core
