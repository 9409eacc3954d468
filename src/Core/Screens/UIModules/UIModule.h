#pragma once

#include <memory>
#include <string>

#include "Core/Basics/Pool/ReusableView.h"

namespace Core {

/// A request to show a module, which is a small view in a named slot of a screen. Derived classes contain the data that
/// their modules show.
class UIModuleInjection : public Object {
    DESCRIBED(UIModuleInjection)
public:
    UIModuleInjection(std::string key, std::string rootID, std::string instanceID, int order = 0)
        : Key(std::move(key)), RootID(std::move(rootID)), InstanceID(std::move(instanceID)), Order(order) {}

    const std::string Key;         ///< address or GUID of the module's template
    const std::string RootID;      ///< ID of the slot
    const std::string InstanceID;  ///< the module's name in its slot
    const int Order;               ///< modules with smaller numbers come first

    /// Compares only the members above, and not those of derived classes.
    bool operator==(const UIModuleInjection& other) const;
};

/// Base of all modules. Derive from `UIModule<Request>` instead.
class ModuleView : public ReusableView {
    DESCRIBED(ModuleView)
public:
    std::string InstanceID;
    int Order = 0;

protected:
    /// Shows the data of the request. A new module becomes visible when this task has completed. The token is cancelled
    /// when the module is removed or gets another request; the module's own coroutines are cancelled automatically.
    virtual Task<> OnInitialize(CancelToken) { return Done(); }

    const std::shared_ptr<UIModuleInjection>& GetInjection() const { return _injection; }
    virtual bool CanShow(const UIModuleInjection& injection) const = 0;

private:
    friend class UIModuleInjector;
    Task<> Initialize(std::shared_ptr<UIModuleInjection> injection, CancelToken token);
    const std::string& RuntimeKey() const;

    std::string _assetKey;  // template of a module that is already part of a screen's template
    std::shared_ptr<UIModuleInjection> _injection;
    std::shared_ptr<const void> _request;  // the newest request for this module
    CancelSource _work;
};

/// A module for requests of one class. `tests/Core/Screens/FeatureTest.cpp` contains all of this example:
///
///     class ContestWidget final : public UIModule<ContestWidgetModel> {
///         DESCRIBED(ContestWidget)
///         Task<> OnInitialize(CancelToken) override {
///             _timer->Countdown([this] { return Injection()->Contest->secondsLeft; });
///             Keep(Injection()->Contest->OnGifts.Listen([this](int gifts) { ShowGifts(gifts); }));
///             _button->OnClick = [this] { return Leave(); };
///             return Done();
///         }
///         ...
///     };
template<class T = UIModuleInjection> class UIModule : public ModuleView {
    DESCRIBED_HERE(UIModule) { is.template A<ModuleView>(); }

public:
    /// The latest request.
    T* Injection() const { return static_cast<T*>(GetInjection().get()); }

protected:
    bool CanShow(const UIModuleInjection& injection) const final { return dynamic_cast<const T*>(&injection); }
};

}  // namespace Core
