#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "Core/Basics/Pool/ReusableView.h"

namespace Engine {
class Template;
}

namespace Core {

/// A view in a list, as the list knows it. Views derive from `ListViewComponent<Model>`.
class ListElement : public ReusableView {
    DESCRIBED(ListElement)
protected:
    /// Shows the model. The token is cancelled when the list shows something else; its own coroutines end then by
    /// themselves.
    virtual Task<> OnInitialize(CancelToken token) = 0;
    virtual bool Take(const std::any& model) = 0;

private:
    friend class ListView;
    std::string _assetKey;  // its template; said by those that a screen brings along
};

/// What is an `Object` is shared by those who show it; everything else is a value.
template<class T>
concept SharedModel = std::derived_from<T, Object> && !std::is_const_v<T>;

///     class PackView : public ListViewComponent<Pack> { ... Model.Value ... };
///     class LineView : public ListViewComponent<BankLine> { ... Model->Price ... };     // a shared_ptr<BankLine>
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

/// Shows one view for each model, in their order, as the last children of its object. Views are used again for other
/// models; those that are too many are hidden. A long list that scrolls is a `LongListView`.
///
///     co_await _rewards->Spawn(packs, token);
///     co_await _lines->Spawn(lines, token, [](const auto& line) { return line->View; });
class ListView : public Component {
    DESCRIBED(ListView)
public:
    std::string Element;  ///< the template of its views, by address or GUID

    /// Ends when all views show their models, or when a newer list has taken their place. Without a function every
    /// model gets the list's own view for it; one for which the function names no template gets none.
    template<class T>
    Task<> Spawn(const std::vector<T>& models, CancelToken token = {},
                 const std::type_identity_t<std::function<std::string(const T&)>>& templateOf = nullptr) {
        std::vector<Item> items;
        for (const T& model : models) {
            std::any erased = Erase(model);
            std::string element = templateOf ? templateOf(model) : ElementFor(erased);
            items.push_back({std::move(element), std::move(erased)});
        }
        return Show(std::move(items), std::move(token));
    }

    /// The views on show, in the order of their models.
    template<class T = ListElement> std::vector<T*> ActiveInstances() const {
        std::vector<T*> active;
        for (const auto& view : _instances) {
            if (view && view->Owner().IsActiveSelf()) active.push_back(&dynamic_cast<T&>(*view));
        }
        return active;
    }

    /// Lets the views on show come in one after another, the first after so many seconds. Until then none is seen.
    void ComeIn(float after = 0, float interval = 0.06f);

    /// Where the view with this number is, or would be if it were seen: to scroll there. Null when there are fewer.
    virtual SceneObject* PlaceOf(size_t index) const;

    /// Destroys all views.
    virtual void Clear();

    void OnCreated() override;

protected:
    struct Item {
        std::string assetKey;
        std::any model;
    };
    virtual Task<> ShowAll(std::vector<Item> items, CancelToken token);

    /// The template of the view for a model.
    virtual std::string ElementFor(const std::any&) const { return Element; }

    ListElement& Make(const std::string& assetKey, const Template& source);
    static Task<> Fill(Link<ListElement> view, const std::any& model, const CancelToken& token);
    static void Empty(const Link<ListElement>& view);
    static const std::string& TemplateOf(const ListElement& view) { return view._assetKey; }

    std::vector<Link<ListElement>> _instances;  // those on show come first

private:
    template<class T> static std::any Erase(const T& model) { return model; }
    template<SharedModel T> static std::any Erase(const std::shared_ptr<T>& model) {
        return std::static_pointer_cast<Object>(model);
    }
    Task<> Show(std::vector<Item> items, CancelToken token);
    Task<> Prepare(const std::vector<Item>& items, const CancelToken& token);
    Task<> Make(std::string assetKey, int count, CancelToken token);
    Task<> Place(const std::vector<Item>& items, const CancelToken& token);

    CancelSource _showing;
};

}  // namespace Core
