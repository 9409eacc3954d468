#pragma once

#include <memory>
#include <string>

#include "Core/Basics/Pool/ReusableView.h"

namespace Core {

/// Asks for a module: a small view in a named slot of a screen. Derived requests bring what their modules show.
class UIModuleInjection : public Object {
    DESCRIBED(UIModuleInjection)
public:
    UIModuleInjection(std::string key, std::string rootID, std::string instanceID, int order = 0)
        : Key(std::move(key)), RootID(std::move(rootID)), InstanceID(std::move(instanceID)), Order(order) {}

    const std::string Key;         ///< the module's template, by address or GUID
    const std::string RootID;      ///< the slot
    const std::string InstanceID;  ///< the module's name in its slot
    const int Order;               ///< smaller ones come first

    /// What derived requests bring does not count.
    bool operator==(const UIModuleInjection& other) const;
};

/// A module as its slot knows it. Modules derive from `UIModule<Request>`.
class ModuleView : public ReusableView {
    DESCRIBED(ModuleView)
public:
    std::string InstanceID;
    int Order = 0;

protected:
    /// Shows what the request brings. A new module is seen once this has ended. The token is cancelled when the module
    /// leaves its slot or gets another request; its own coroutines end then by themselves.
    virtual Task<> OnInitialize(CancelToken) { return Done(); }

    const std::shared_ptr<UIModuleInjection>& GetInjection() const { return _injection; }
    virtual bool Shows(const UIModuleInjection& injection) const = 0;

private:
    friend class UIModuleInjector;
    Task<> Initialize(std::shared_ptr<UIModuleInjection> injection, CancelToken token);
    const std::string& RuntimeKey() const;

    std::string _assetKey;  // of one that a screen's template has placed already
    std::shared_ptr<UIModuleInjection> _injection;
    std::shared_ptr<const void> _request;  // the newest that has claimed it
    CancelSource _work;
};

///     class OfferWidget final : public UIModule<OfferWidgetModel> {
///         DESCRIBED(OfferWidget)
///         Task<> OnInitialize(CancelToken) override {
///             _timer->Countdown([this] { return Injection()->Offer->SecondsLeft(); });
///             Keep(Injection()->Offer->OnGift.Listen([this] { ShowBadge(); }));
///             _button->OnClick = [this] { _windows->Show(std::make_shared<OfferModel>(Injection()->Offer)); };
///             return Done();
///         }
///         ...
///     };
template<class T = UIModuleInjection> class UIModule : public ModuleView {
    DESCRIBED_HERE(UIModule) { is.template A<ModuleView>(); }

public:
    /// The last request that it was made for.
    T* Injection() const { return static_cast<T*>(GetInjection().get()); }

protected:
    bool Shows(const UIModuleInjection& injection) const final { return dynamic_cast<const T*>(&injection); }
};

}  // namespace Core
