/*
 * Finds an item's pictures by ID and loads items on demand to get at them. `LoadItemIcon` waits
 * for the item, then takes its main picture or asks `GetSpriteData`, which falls back to the main
 * one.
 */
#include "Core/Player/Items/Item.h"

#include <algorithm>

#include "Core/Basics/AssetsToolkit.h"

namespace Core {

DESCRIBE(SpriteData) {
    is.Stored<&SpriteData::ID>("ID");
    is.Stored<&SpriteData::Sprite>("Sprite");
    is.Stored<&SpriteData::Scale>("Scale");
    is.Stored<&SpriteData::NativeSize>("NativeSize");
}
DESCRIBE(Item) {
    is.A<DataAsset>();
    is.Stored<&Item::Name>("Name");
    is.Stored<&Item::Icon>("Sprite");
    is.Stored<&Item::_sprites>("Sprites");
}
DESCRIBE(VolatileItem) {
    is.A<Item>();
    is.Stored<&VolatileItem::_stateSprites>("StateSprites");
}

SpriteData Item::GetSpriteData(const std::string& id) const {
    const auto found = std::ranges::find(_sprites, id, &SpriteData::ID);
    // This is a copy, so the fallback below leaves the stored list alone. An entry without a
    // sprite keeps its own scale; an unknown ID gets the default scale of 1.
    SpriteData data = found == _sprites.end() ? SpriteData() : *found;
    if (!data.Sprite) data.Sprite = Icon;
    return data;
}

// There is no fallback to `Icon` here: an unknown state gives null.
std::shared_ptr<const Sprite> VolatileItem::GetStateSprite(const std::string& stateId) const {
    const auto found = std::ranges::find(_stateSprites, stateId, &SpriteData::ID);
    return found == _stateSprites.end() ? nullptr : found->Sprite;
}

Task<std::shared_ptr<const Sprite>> LoadItemIcon(ItemReference reference, std::string iconId, CancelToken token) {
    if (!IsReferenceExist(reference)) {
        TraceResourceLocators("LoadItemIcon", reference.Guid());
        co_return nullptr;
    }
    // Errors that aren't `std::runtime_error` go on to whoever awaits the task.
    try {
        const std::shared_ptr<const Item> item = co_await reference.LoadLater(token);
        co_return iconId.empty() ? item->Icon : item->GetSpriteData(iconId).Sprite;
    } catch (const std::runtime_error& error) { Log::Error("{}", error.what()); }
    co_return nullptr;
}

}  // namespace Core
