/*
 * Looks up tricks in a settings asset and turns operations on them into changes of the player's
 * items. Counting, adding and paying first find the trick's config by its type, then use its item
 * or price with the item manager. Both kinds of change pass through one private method, which
 * attaches the source and the current game id.
 */
#include "Game/Tricks/TrickStock.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Game/Bank/IBankManager.h"
#include "Game/Levels/LevelTracker.h"

namespace Game {

DESCRIBE(TrickConfig) {
    is.Stored<&TrickConfig::Type>("Type");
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
    // Searches in list order and takes the first match, so a second config of the same type has no
    // effect here.
    const auto found = std::ranges::find(_tricks, type, &TrickConfig::Type);
    if (found == _tricks.end()) throw std::logic_error(fmt::format("There is no trick {}", EnumToText(type)));
    return *found;
}

// Null means that the item belongs to no trick. Otherwise the pointer leads into the config's own
// list and must not outlive it.
const TrickConfig* TricksConfig::TryGet(const ItemReference& item) const {
    const auto found = std::ranges::find(_tricks, item, &TrickConfig::Item);
    return found == _tricks.end() ? nullptr : &*found;
}

const TrickConfig& TricksConfig::Get(const ItemReference& item) const {
    const TrickConfig* found = TryGet(item);
    if (!found) throw std::logic_error(fmt::format("Trick config for item {} not found", item.Guid()));
    return *found;
}

/// Stores tricks as items of the player.
class TrickStock final : public Object, public ITrickStock {
    DESCRIBED(TrickStock)
public:
    int Count(TrickType trick) const override { return static_cast<int>(_items->Amount(_config->Get(trick).Item)); }
    // A trick without a config throws here instead of counting as too expensive.
    bool CanPay(TrickType trick) const override { return _items->Has(_config->Get(trick).Price); }
    void Add(TrickType trick, int amount, std::string source) override {
        Apply(ConsumablePack(_config->Get(trick).Item, amount), source);
    }
    // Neither asks CanPay nor gives the trick, which takes a separate Add.
    void Pay(TrickType trick, std::string source) override { Apply(_config->Get(trick).Price.Negate(), source); }

    /// Opens the bank. If there is none, only plays a sound for the failed purchase.
    void ShowBank(std::string source) override {
        if (_bank)
            _bank->Show(source).Forget();
        else
            PlayAudio("audio/buy-failed");
    }
    void PlayUseSound(TrickType trick) override { PlayAudio(_config->Get(trick).UseSound); }

private:
    void Apply(const Pack& pack, const std::string& source) { _items->Apply({{pack}, source, _tracker->GameId()}); }

    ItemManager* _items = nullptr;
    TricksConfig* _config = nullptr;
    LevelTracker* _tracker = nullptr;
    IBankManager* _bank = nullptr;
};
DESCRIBE(TrickStock) {
    is.A<ITrickStock>();
    is.Marked(Service{});
    is.Injected<&TrickStock::_items, &TrickStock::_config, &TrickStock::_tracker>();
    // The bank may be missing, which leaves the pointer null; ShowBank tests for that.
    is.Injected<&TrickStock::_bank>(Optional);
}

}  // namespace Game
