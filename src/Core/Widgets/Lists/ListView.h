#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Pool/ReusableView.h"

namespace Engine {
class Template;
}

namespace Core {

/// Base of the views in a list. Derive from `ListViewComponent<Model>` instead.
class ListElement : public ReusableView {
    DESCRIBED(ListElement)
protected:
    /// Shows the model. The token is cancelled when the list shows other models; the view's own coroutines are
    /// cancelled automatically.
    virtual Task<> OnInitialize(CancelToken token) = 0;

    /// Stores the model for `OnInitialize`. Returns false if this view cannot show it.
    virtual bool Take(const std::any& model) = 0;

private:
    friend class ListView;
    std::string _assetKey;  // its template; stored in views that are part of a screen's template
};

/// Models that derive from `Object` are shared with the views. All others are copied.
template<class T>
concept SharedModel = std::derived_from<T, Object> && !std::is_const_v<T>;

/// A view for models of one class:
///
///     class SeedPanelItem : public ListViewComponent<SeedRow> { ... Model.Seed ... };
///     class BankItemView : public ListViewComponent<BankItemModel> { ... Model->Price ... };  // a shared_ptr
template<class T> class ListViewComponent : public ListElement {
    DESCRIBED_HERE(ListViewComponent) { is.template A<ListElement>(); }

public:
    std::conditional_t<SharedModel<T>, std::shared_ptr<T>, T> Model{};

protected:
    bool Take(const std::any& model) final {
        if constexpr (SharedModel<T>) {
            const auto* object = std::any_cast<std::shared_ptr<Object>>(&model);
            Model = object ? std::dynamic_pointer_cast<T>(*object) : nullptr;
            return Model != nullptr;
        } else {
            const T* value = std::any_cast<T>(&model);
            if (value) Model = *value;
            return value;
        }
    }
};

/// Shows one view for each model, in the same order, as the last children of its object. Views are reused for other
/// models, and surplus ones are hidden. For long lists that scroll, use `LongListView`.
///
///     co_await _rewards->Spawn(packs, token);
///     co_await _lines->Spawn(lines, token, [](const auto& line) { return line->View; });
class ListView : public Component {
    DESCRIBED(ListView)
public:
    std::string Element;  ///< address or GUID of the template of its views

    /// Shows the models. Completes when all views show their models, or when another call has replaced them.
    /// `templateOf` selects the template for each model (by default, `ElementFor`). Models without a template get no
    /// view.
    template<class T>
    Task<> Spawn(const std::vector<T>& models, CancelToken token = {},
                 const std::type_identity_t<std::function<std::string(const T&)>>& templateOf = nullptr) {
        std::vector<Item> items;
        for (const T& model : models) {
            std::any anyModel = ToAny(model);
            std::string element = templateOf ? templateOf(model) : ElementFor(anyModel);
            items.push_back({std::move(element), std::move(anyModel)});
        }
        return Show(std::move(items), std::move(token));
    }

    /// Returns the visible views in the order of their models.
    template<class T = ListElement> std::vector<T*> ActiveInstances() const {
        std::vector<T*> active;
        for (const auto& view : _instances) {
            if (view && view->Owner().IsActiveSelf()) active.push_back(&dynamic_cast<T&>(*view));
        }
        return active;
    }

    /// Lets the current views appear one after another. The first view appears after `delay` seconds, and each further
    /// view `interval` seconds later. Until then, they are invisible.
    void AppearOneByOne(float delay = 0, float interval = 0.06f);

    /// Returns the object at the position of the view with this index, for scrolling there, or null if there are fewer
    /// views. The view itself may not exist yet.
    virtual SceneObject* SlotOf(size_t index) const;

    /// Destroys all views, and cancels a call of `Spawn` that is in progress.
    virtual void Clear();

    void OnCreated() override;

protected:
    struct Item {
        std::string AssetKey;
        std::any Model;
    };
    virtual Task<> ShowAll(std::vector<Item> items, CancelToken token);

    /// Returns the template of the view for a model.
    virtual std::string ElementFor(const std::any&) const { return Element; }

    ListElement& CreateView(const std::string& assetKey, const Template& source);
    static Task<> FillView(Link<ListElement> view, const std::any& model, const CancelToken& token);
    static void HideView(const Link<ListElement>& view);
    static const std::string& TemplateOf(const ListElement& view) { return view._assetKey; }

    std::vector<Link<ListElement>> _instances;  // visible ones first

private:
    template<class T> static std::any ToAny(const T& model) { return model; }
    template<SharedModel T> static std::any ToAny(const std::shared_ptr<T>& model) {
        return std::static_pointer_cast<Object>(model);
    }
    Task<> Show(std::vector<Item> items, CancelToken token);
    Task<> CreateMissingViews(const std::vector<Item>& items, const CancelToken& token);
    Task<> CreateViews(std::string assetKey, int count, CancelToken token);
    Task<> FillViews(const std::vector<Item>& items, const CancelToken& token);

    CancelSource _showing;
};

}  // namespace Core
