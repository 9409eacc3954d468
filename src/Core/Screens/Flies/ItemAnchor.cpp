#include "Core/Screens/Flies/ItemAnchor.h"

#include "Core/Widgets/ItemViews/ItemViews.h"

namespace Core {

DESCRIBE(ItemAnchor) {
    is.A<BaseSceneAnchor>();
    is.Stored<&ItemAnchor::_item>("Item");
    is.Stored<&ItemAnchor::Places>("Places");
    is.On<&ItemAnchor::OnFly>(FlyEvent::COMPLETE);
}
DESCRIBE(PackAnchor) { is.A<BaseSceneAnchor>(); }

std::string ItemAnchor::Id() const {
    const auto* view = _item.IsNull() ? Owner().GetInParents<ItemView>() : nullptr;
    return view ? view->Item().Guid() : _item.Guid();
}

const SceneObject& ItemAnchor::PlaceOf(int fly) const {
    const size_t place = FirstFree + static_cast<size_t>(fly);
    return place < Places.size() ? *Places[place] : Owner();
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
