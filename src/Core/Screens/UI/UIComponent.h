#pragma once

#include <memory>
#include <optional>

#include "Core/Basics/Pool/ReusableView.h"
#include "Core/Screens/UI/UIModel.h"
#include "Engine/Graphics/Canvas.h"

namespace Core {

/// A view that comes and goes.
class IUIComponent {
public:
    virtual ~IUIComponent() = default;

    /// Both end without an error, whatever happened.
    virtual Task<> Show() = 0;
    virtual Task<> Hide() = 0;
};

/// What every view has: a canvas of its own that can be lifted above others, and a group. They are on its object,
/// unless its template says where.
class UIBase : public ReusableView {
    DESCRIBED(UIBase)
public:
    CanvasGroup& Group() const { return *_group; }
    void OnCreated() final;

protected:
    virtual void OnAwake() {}

private:
    Link<Canvas> _canvas;
    Link<CanvasGroup> _group;
    Link<GraphicRaycaster> _raycaster;
};

/// The view of a model. It tells the model how far it has come, and ends it when anything goes wrong or the view is
/// destroyed. Derive from `UIComponent<Model>`, and override the hooks.
///
/// It shows one model after another, and what it does for one ends with it: see `ReusableView`. Work that shall outlast
/// the screen belongs to the model, or to who asked for it.
class UIView : public UIBase, public IUIComponent {
    DESCRIBED(UIView)
public:
    /// Binds the model that is shown next. When this fails, or the model ends meanwhile, it will not be shown.
    Task<> Initialize(std::shared_ptr<UIModel> model);

    /// To begin one while the other runs ends the screen; to begin the same one again gives the same task.
    Task<> Show() final { return Begin(true); }
    Task<> Hide() final { return Begin(false); }

protected:
    const std::shared_ptr<UIModel>& GetModel() const { return _model; }
    virtual bool Shows(const UIModel& model) const = 0;

    /// What a family of views does for each model, so that nobody can forget it.
    virtual void Prepare() {}

    // ---- Hooks. The token is cancelled when the step is broken off. ----

    virtual Task<> OnInitialize() { return Done(); }
    virtual Task<> ShowInitiation(CancelToken) { return Done(); }  ///< before it is active
    virtual Task<> ShowCompletion(CancelToken) { return Done(); }
    virtual Task<> HideInitiation(CancelToken) { return Done(); }
    virtual Task<> HideCompletion(CancelToken) { return Done(); }  ///< when it is not active any more

private:
    struct Step {
        CancelSource cancellation;
        TaskSource<> end;
    };
    void Forget();
    Task<> Begin(bool isShow);

    // These must see the end of the model, so they are not the view's own.
    static Task<> Run(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, bool isShow, Step step);
    static Task<> RunShow(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token);
    static Task<> RunHide(std::shared_ptr<UIView> view, std::shared_ptr<UIModel> model, CancelToken token);

    std::shared_ptr<UIModel> _model;
    std::unique_ptr<CancelCallback> _endModel;  // with this view
    std::optional<Step> _showing;
    std::optional<Step> _hiding;
};

/// The view of one kind of model:
///
///     class Alert final : public UIComponent<AlertModel> { ... Model()->Text ... };
///
/// A view without a model is a `UIComponent<>`.
template<class TModel = void, class TBase = UIView> class UIComponent : public TBase {
    DESCRIBED_HERE(UIComponent) { is.template A<TBase>(); }

public:
    /// Null when it shows nothing.
    TModel* Model() const { return static_cast<TModel*>(this->GetModel().get()); }

protected:
    bool Shows(const UIModel& model) const final { return dynamic_cast<const TModel*>(&model); }
};

/// Without a model. Hidden, it still hears events and may come back, until it is given back to the `IUIManager`.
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
