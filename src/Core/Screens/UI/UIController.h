#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/UI/IUIManager.h"

namespace Core {

/// Base of services that show screens of one kind, like windows or tooltips. Callers receive the model of the screen,
/// and can await its milestones.
class UIController : public Object, public IGameStateContainer {
    DESCRIBED(UIController)
public:
    /// Hides a screen. Both functions do nothing if the screen has no view yet or has closed.
    void Hide(const UIModel& model);
    template<class View> void Hide() {  ///< the newest view of exactly this class
        Hide(View::Class());
    }

    bool IsShowing() const { return !_screens.empty(); }

    /// Returns the model of the first open screen whose model has this class name, or null.
    std::shared_ptr<UIModel> Find(std::string_view model) const;

    // ---- Whether an open screen whose view has this class name has reached a milestone ----

    bool IsShowInitiated(std::string_view view) const { return HasReached(view, &UIModel::ShowInitiation); }
    bool IsShowCompleted(std::string_view view) const { return HasReached(view, &UIModel::ShowCompletion); }
    bool IsHideInitiated(std::string_view view) const { return HasReached(view, &UIModel::HideInitiation); }
    bool IsHideCompleted(std::string_view view) const { return HasReached(view, &UIModel::HideCompletion); }

    void Clear() override { _screens.clear(); }

protected:
    /// Injects the model and shows it.
    void Begin(const std::shared_ptr<UIModel>& model);

    /// Creates the view and shows it. Completes when the view is fully visible.
    virtual Task<> ShowInternal(std::shared_ptr<UIModel> model);

    // ---- Called when the screen reaches a milestone, before its view takes the next step ----

    virtual void ObserveInitiation(UIModel&, UIView&) {}
    virtual void ShowInitiation(UIModel&, UIView&) {}
    virtual void ShowCompletion(UIModel&, UIView&) {}
    virtual void HideInitiation(UIModel&, UIView&) {}
    virtual void HideCompletion(UIModel&, UIView&) {}
    virtual void ObserveCompletion(UIModel&, UIView&) {}  ///< called when the screen has ended, also after errors

private:
    struct Screen {
        std::shared_ptr<UIModel> Model;
        Link<UIView> View;
    };
    void Hide(const ClassInfo& view);
    bool HasReached(std::string_view view, Task<> (UIModel::*milestone)() const) const;
    Task<> Observe(std::shared_ptr<UIModel> model, std::shared_ptr<UIView> view);

    IUIManager* _uiManager = nullptr;
    std::vector<Screen> _screens;  // in the order in which they were opened
};

}  // namespace Core
