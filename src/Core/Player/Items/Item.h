#pragma once

#include <string>
#include <vector>

#include "Core/Basics/AssetReference.h"
#include "Engine/Graphics/Sprite.h"

namespace Core {

class Item;

/// Identifies an item. Two references are equal if their GUIDs are.
using ItemReference = AssetReference<Item>;

/// An alternative picture of an item, found by its ID.
struct SpriteData {
    DESCRIBED_STRUCT(SpriteData)
    std::string ID;
    std::shared_ptr<const Sprite> Sprite;
    float Scale = 1;
    bool NativeSize = false;
};

/// Something that the player can own, such as a currency, lives or a trick.
class Item : public AddressableConfigAsset<ItemReference> {
    DESCRIBED(Item)
public:
    std::string Name;
    std::shared_ptr<const Sprite> Icon;

    /// Returns the alternative picture with this ID, or the main picture if there is none.
    SpriteData GetSpriteData(const std::string& id) const;

private:
    std::vector<SpriteData> _sprites;
};

/// An item with a picture for each of its states.
class VolatileItem final : public Item {
    DESCRIBED(VolatileItem)
public:
    std::shared_ptr<const Sprite> GetStateSprite(const std::string& stateId) const;

private:
    std::vector<SpriteData> _stateSprites;
};

/// Loads the main picture of an item, or the alternative one with this ID. Null if the item cannot be loaded.
Task<std::shared_ptr<const Sprite>> LoadItemIcon(ItemReference reference, std::string iconId = {},
                                                 CancelToken token = {});

}  // namespace Core
