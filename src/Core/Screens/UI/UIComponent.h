#pragma once

#include <memory>
#include <optional>

#include "Core/Basics/Pool/ReusableView.h"
#include "Core/Screens/UI/UIModel.h"
#include "Engine/Graphics/Canvas.h"

namespace Core {

/// A view that can be shown and hidden.
class IUIComponent {
public:
    virtual ~IUIComponent() = default;

    /// Both complete without an error, even if showing or hiding fails.
    virtual Task<> Show() = 0;
    virtual Task<> Hide() = 0;
};

/// Base of all views. Each has a canvas, which can be drawn above others, and a canvas group. Both are on the view's
/// object, unless its template names others.
class UIBase : public ReusableView {
    DESCRIBED(UIBase)
public:
    CanvasGroup& Group() const { return *_group; }
    void OnCreated() final;

protected:
    virtual void OnAwake() {}

    /// Ignores taps until the player has had time to notice the view. Earlier taps were meant for what it covers.
    Task<> IgnoreTapsUntilSeen(CancelToken token);

private:
    Link<Canvas> _canvas;
    Link<CanvasGroup> _group;
    Link<GraphicRaycaster> _raycaster;
};

/// The view of a model. It reports its milestones to the model, and destroys the model if an error occurs or if the
/// view is destroyed. Derive from `UIComponent<Model>`, and override the hooks.
///
/// A view shows one model after another. Its coroutines and handles end with the current model: see `ReusableView`.
/// Work that must outlive the screen belongs to the model, or to the code that opened the screen.
class UIView : public UIBase, public IUIComponent {
    DESCRIBED(UIView)
public:
    /// Binds the model that is shown next. If this fails or the model is destroyed meanwhile, the task is cancelled.
    Task<> Initialize(std::shared_ptr<UIModel> model);

    /// Calling `Hide` during `Show`, or `Show` during `Hide`, closes the screen at once. Calling the same function
    /// again returns the same task.
    Task<> Show() final { return Begin(true); }
    Task<> Hide() final { return Begin(false); }

protected:
    const std::shared_ptr<UIModel>& GetModel() const { return _model; }
    virtual bool CanShow(const UIModel& model) const = 0;

    /// Prepares the view for a new model. Base classes like `WindowView` override it as `final`, so that derived
    /// classes cannot forget to call it.
    virtual void Prepare() {}

    // ---- Hooks. The token is cancelled when the step is interrupted. ----

    virtual Task<> OnInitialize() { return Done(); }
    virtual Task<> ShowInitiation(CancelToken) { return Done(); }  ///< while the view is still inactive
    virtual Task<> ShowCompletion(CancelToken) { return Done(); }
    virtual Task<> HideInitiation(CancelToken) { return Done(); }
    virtual Task<> HideCompletion(CancelToken) { return Done(); }  ///< after the view was deactivated

private:
    struct Step {
        CancelSource Cancellation;
        TaskSource<> End;
    };
    void Forget();
    Task<> Begin(bool isShow);

    // Static, since member coroutines are cancelled together with the model, and these have to handle its end.
    static Task<> Run(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, bool isShow, Step step);
    static Task<> RunShow(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token);
    static Task<> RunHide(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token);

    std::shared_ptr<UIModel> _model;
    std::unique_ptr<CancelCallback> _endModel;  // destroys the model together with this view
    std::optional<Step> _showing;
    std::optional<Step> _hiding;
};

/// The view of one class of models:
///
///     class Alert final : public UIComponent<AlertModel> { ... Model()->Text ... };
///
/// A view without a model is a `UIComponent<>`.
template<class TModel = void, class TBase = UIView> class UIComponent : public TBase {
    DESCRIBED_HERE(UIComponent) { is.template A<TBase>(); }

public:
    /// Null while nothing is shown.
    TModel* Model() const { return static_cast<TModel*>(this->GetModel().get()); }

protected:
    bool CanShow(const UIModel& model) const final { return dynamic_cast<const TModel*>(&model); }
};

/// A view without a model. While hidden, it still receives events and can be shown again, until it is returned to the
/// `IUIManager`.
template<> class UIComponent<void, UIView> : public UIBase, public IUIComponent {
    DESCRIBED(UIComponent)
public:
    Task<> Show() final;
    Task<> Hide() final;

protected:
    virtual Task<> ShowInitiation() { return Done(); }
    virtual Task<> ShowCompletion() { return Done(); }
    virtual Task<> HideInitiation() { return Done(); }
    virtual Task<> HideCompletion() { return Done(); }

private:
    using Hook = Task<> (UIComponent::*)();
    Task<> Run(Hook before, bool isActive, Hook after);
};

}  // namespace Core
