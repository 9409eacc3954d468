#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "Core/Flow/GameState/GameState.h"
#include "Core/Screens/UI/IUIManager.h"

namespace Core {

/// Shows screens of one kind: windows, tooltips. Whoever asks for one gets its model back, and awaits what he wants to
/// know of it.
class UIController : public Object, public IGameStateContainer {
    DESCRIBED(UIController)
public:
    /// Both do nothing when there is no view of it yet, or any more.
    void Hide(const UIModel& model);
    template<class View> void Hide() {  ///< the newest view of exactly this class
        Hide(View::Class());
    }

    bool IsShowing() const { return !_screens.empty(); }

    /// The first screen on show whose model is of this class, or null.
    std::shared_ptr<UIModel> Find(std::string_view model) const;

    // ---- Whether a screen on show, with a view of this class, has come so far ----

    bool IsShowInitiated(std::string_view view) const { return HasReached(view, &UIModel::ShowInitiation); }
    bool IsShowCompleted(std::string_view view) const { return HasReached(view, &UIModel::ShowCompletion); }
    bool IsHideInitiated(std::string_view view) const { return HasReached(view, &UIModel::HideInitiation); }
    bool IsHideCompleted(std::string_view view) const { return HasReached(view, &UIModel::HideCompletion); }

    void Clear() override { _screens.clear(); }

protected:
    /// Gives the model its services and shows it.
    void Begin(const std::shared_ptr<UIModel>& model);

    /// Makes the view and shows it. Ends when it is there.
    virtual Task<> ShowInternal(std::shared_ptr<UIModel> model);

    // ---- Told as the screen reaches each point, before its view takes the next step ----

    virtual void ObserveInitiation(UIModel&, UIView&) {}
    virtual void ShowInitiation(UIModel&, UIView&) {}
    virtual void ShowCompletion(UIModel&, UIView&) {}
    virtual void HideInitiation(UIModel&, UIView&) {}
    virtual void HideCompletion(UIModel&, UIView&) {}
    virtual void ObserveCompletion(UIModel&, UIView&) {}  ///< however it ended

private:
    struct Screen {
        std::shared_ptr<UIModel> model;
        Link<UIView> view;
    };
    void Hide(const ClassInfo& view);
    bool HasReached(std::string_view view, Task<> (UIModel::*milestone)() const) const;
    Task<> Observe(std::shared_ptr<UIModel> model, std::shared_ptr<UIView> view);

    IUIManager* _uiManager = nullptr;
    std::vector<Screen> _screens;  // in the order in which they came
};

}  // namespace Core
