#include "Game/Items/GameItems.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Motion/Tween.h"

namespace Game {

DESCRIBE(GameItemConfig) {
    is.A<ItemConfig>();
    is.Marked(SettingsAsset{"settings/items"});
    is.Stored<&GameItemConfig::Soft>("Soft");
    is.Stored<&GameItemConfig::Hard>("Hard");
    is.Stored<&GameItemConfig::Lives>("Lives");
    is.Stored<&GameItemConfig::NoAds>("NoAds");
}

// ---- Tricks --------------------------------------------------------------------------------------------------------

DESCRIBE(TrickConfig) {
    is.Stored<&TrickConfig::Type, NamedForm<TrickType>>("Type");
    is.Stored<&TrickConfig::Item>("Item");
    is.Stored<&TrickConfig::Price>("Price");
    is.Stored<&TrickConfig::UnlockLevel>("UnlockLevel");
    is.Stored<&TrickConfig::UseSound>("UseSound");
}
DESCRIBE(TricksConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/tricks"});
    is.Stored<&TricksConfig::_tricks>("Tricks");
}

const TrickConfig& TricksConfig::Get(TrickType type) const {
    const auto found = std::ranges::find(_tricks, type, &TrickConfig::Type);
    if (found == _tricks.end()) throw std::logic_error(fmt::format("There is no trick {}", NameOf(type)));
    return *found;
}

const TrickConfig* TricksConfig::TryGet(const ItemReference& item) const {
    const auto found = std::ranges::find(_tricks, item, &TrickConfig::Item);
    return found == _tricks.end() ? nullptr : &*found;
}

const TrickConfig& TricksConfig::Get(const ItemReference& item) const {
    const TrickConfig* found = TryGet(item);
    if (!found) throw std::logic_error(fmt::format("There is no trick for the item \"{}\"", item.Guid()));
    return *found;
}

/// The tricks among the player's items.
class TrickStock final : public Object, public ITrickStock {
    DESCRIBED(TrickStock)
public:
    int Count(TrickType trick) const override { return static_cast<int>(_items->Amount(_config->Get(trick).Item)); }
    bool CanPay(TrickType trick) const override { return _items->Has(_config->Get(trick).Price); }
    void Add(TrickType trick, int amount, std::string source, std::string gameId) override {
        Apply(ConsumablePack(_config->Get(trick).Item, amount), source, gameId);
    }
    void Pay(TrickType trick, std::string source, std::string gameId) override {
        Apply(_config->Get(trick).Price.Negate(), source, gameId);
    }

    /// Until there is one, he only hears that it can't be paid.
    void ShowBank(std::string) override { PlayAudio("audio/buy-failed"); }
    void PlayUseSound(TrickType trick) override {
        if (_audio) _audio->PlaySound(_config->Get(trick).UseSound);
    }

private:
    void Apply(const Pack& pack, const std::string& source, const std::string& gameId) {
        _items->Apply({{pack}, source, gameId});
    }

    ItemManager* _items = nullptr;
    TricksConfig* _config = nullptr;
    IAudioManager* _audio = nullptr;
};
DESCRIBE(TrickStock) {
    is.A<ITrickStock>();
    is.Injected<&TrickStock::_items>();
    is.Injected<&TrickStock::_config>();
    is.Injected<&TrickStock::_audio>(Optional);
}

class TricksInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(TricksInstaller)
    void InstallBindings(Container& container) override { container.Bind<TrickStock>(); }
};
DESCRIBE(TricksInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Game
