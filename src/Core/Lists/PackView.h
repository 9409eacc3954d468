#pragma once

#include "Core/Items/Pack.h"
#include "Core/Lists/ListView.h"
#include "Engine/Interface/Image.h"
#include "Engine/Text/Label.h"

namespace Core {

/// One pack in a list: the item's picture, and how much of it.
class PackView : public ListViewComponent<Pack> {
    DESCRIBED(PackView)
    Task<> OnInitialize(CancelToken token) override;
    Link<Image> _image;
    Link<Label> _label;
};

}  // namespace Core
