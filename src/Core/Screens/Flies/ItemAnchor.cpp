#include "Core/Screens/Flies/ItemAnchor.h"

#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

DESCRIBE(ItemAnchor) {
    is.A<BaseSceneAnchor>();
    is.Stored<&ItemAnchor::_item>("Item");
    is.On<&ItemAnchor::OnFly>(FlyEvent::COMPLETE);
}
DESCRIBE(PackAnchor) { is.A<BaseSceneAnchor>(); }

std::string ItemAnchor::Id() const {
    const auto* view = _item.IsNull() ? Owner().GetInParents<ItemView>() : nullptr;
    return view ? view->Item().Guid() : _item.Guid();
}

void ItemAnchor::OnFly(const FlyEvent& event) {
    auto* animator = Owner().Get<Animator>();
    if (IsActive() && animator && event.ItemReference.Guid() == Id()) animator->SetTrigger("React");
}

/// The name that an `AnchorContext` gives it.
std::string PackAnchor::Id() const {
    const auto* view = Owner().Get<ItemPackView>();
    return view && IsReferenceValid(view->Model.Reference) ? "pack_" + view->Model.Reference.Guid() : "";
}

}  // namespace Core
