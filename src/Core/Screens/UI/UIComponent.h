#pragma once

#include <memory>
#include <optional>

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

/// What every view has: a canvas of its own that can be lifted above others, and a group.
class UIBase : public Component {
    DESCRIBED(UIBase)
public:
    CanvasGroup& Group() const { return *_group; }
    void OnCreated() final;

protected:
    virtual void OnAwake() {}

private:
    CanvasGroup* _group = nullptr;
};

/// The view of a model. It tells the model how far it has come, and ends it when anything goes wrong or the view is
/// destroyed. Derive from `UIComponent<Model>`, and override the hooks.
class UIView : public UIBase, public IUIComponent {
    DESCRIBED(UIView)
public:
    /// Binds the model that is shown next. When this fails, the model has ended.
    Task<> Initialize(std::shared_ptr<UIModel> model);

    /// To begin one while the other runs ends the screen; to begin the same one again gives the same task.
    Task<> Show() final { return Begin(true); }
    Task<> Hide() final { return Begin(false); }

protected:
    const std::shared_ptr<UIModel>& GetModel() const { return _model; }
    virtual bool Shows(const UIModel& model) const = 0;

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
    Task<> Begin(bool isShow);
    Task<> Run(bool isShow, Step step);
    Task<> RunShow(std::shared_ptr<UIModel> model, CancelToken token);
    Task<> RunHide(std::shared_ptr<UIModel> model, CancelToken token);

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
};

}  // namespace Core
