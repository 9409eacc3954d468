#pragma once

#include <concepts>
#include <functional>
#include <memory>

#include "Core/Basics/EventSystemContainer.h"
#include "Engine/Interface/Button.h"

namespace Core {

/// The action of a button. If it is a coroutine, further clicks are ignored until it has completed.
///
///     _copy->OnClick = [this] { Copy(); };
///     _buy->OnClick = [this] { return Buy(); };  // a Task<>
class ClickAction {
public:
    ClickAction() = default;
    ClickAction(std::nullptr_t) {}
    ClickAction(std::function<void()> function) {
        if (function) _begin = [function = std::move(function)] { return function(), Done(); };
    }
    template<std::invocable Function> ClickAction(Function function) {
        if constexpr (std::same_as<std::invoke_result_t<Function>, Task<>>)
            _begin = std::move(function);
        else
            *this = std::function<void()>(std::move(function));
    }

    void operator()();

private:
    std::function<Task<>()> _begin;
    std::weak_ptr<const void> _running;  // expires when the action has completed
};

/// Calls `OnClick` when the button on the same object is clicked. Unlike `Button::OnClick`, this needs no handle. If it
/// is registered as a listener of the back key, that key does the same.
class ClickHandler final : public Component, public IBackButtonListener {
    DESCRIBED(ClickHandler)
public:
    ClickAction OnClick;

    void OnCreated() override;
    void OnBackButton() override { OnClick(); }

private:
    Handle _click;
};

}  // namespace Core
