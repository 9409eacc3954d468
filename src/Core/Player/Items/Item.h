#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Assets/AssetReference.h"
#include "Engine/Graphics/Sprite.h"

namespace Core {

class Item;

/// Names an item everywhere; two are the same when their GUIDs are.
using ItemReference = AssetReference<Item>;

/// One picture of several, by its name.
struct SpriteData {
    DESCRIBED_STRUCT(SpriteData)
    std::string ID;
    std::shared_ptr<const Sprite> sprite;
    float Scale = 1;
    bool NativeSize = false;
};

/// Something that the player can own: a currency, lives, a trick.
class Item : public AddressableConfigAsset<ItemReference> {
    DESCRIBED(Item)
public:
    std::string Name;
    std::shared_ptr<const Sprite> sprite;

    /// An alternative picture; the main one when there is none of this name.
    SpriteData GetSpriteData(const std::string& id) const;

private:
    std::vector<SpriteData> _sprites;
};

/// An item that looks different from state to state.
class VolatileItem final : public Item {
    DESCRIBED(VolatileItem)
public:
    std::shared_ptr<const Sprite> GetStateSprite(const std::string& stateId) const;

private:
    std::vector<SpriteData> _stateSprites;
};

/// The picture of an item; none when the item can't be loaded.
Task<std::shared_ptr<const Sprite>> LoadItemIcon(ItemReference reference, std::string iconId = {},
                                                 CancelToken token = {});

}  // namespace Core
