#pragma once

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Rewards/Reward.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Core/Texts/LocalizationText.h"
#include "Game/Bank/IBankManager.h"

namespace Game {

/// The types of bank items. The bank's window has a section for each.
enum class BankItemType { Offer = 10, Bundle = 20, Advert = 25, Pack = 30, Moar = 100 };

/// The badges of a bank item. Flags.
enum class BankSale { None = 0, Best = 1, Popular = 2, Sale = 4, Moar = 8 };

}  // namespace Game

template<>
inline constexpr auto Engine::NamesOf<Game::BankItemType> = Engine::Names<Game::BankItemType>({
    {Game::BankItemType::Offer, "Offer"},
    {Game::BankItemType::Bundle, "Bundle"},
    {Game::BankItemType::Advert, "Advert"},
    {Game::BankItemType::Pack, "Pack"},
    {Game::BankItemType::Moar, "Moar"},
});
template<>
inline constexpr auto Engine::NamesOf<Game::BankSale> = Engine::Names<Game::BankSale>({
    {Game::BankSale::None, "None"},
    {Game::BankSale::Best, "Best"},
    {Game::BankSale::Popular, "Popular"},
    {Game::BankSale::Sale, "Sale"},
    {Game::BankSale::Moar, "Moar"},
});

namespace Game {

/// Whether two sets of flags have any flag in common.
template<class Bits> constexpr bool HasOption(Bits value, Bits option) {
    return (static_cast<int>(value) & static_cast<int>(option)) != 0;
}

/// Something that the bank sells. Each kind is sold by its own `IBankProcessor`.
class BankItem : public Object {
    DESCRIBED(BankItem)
public:
    BankItemType Type = BankItemType::Bundle;
    std::string ID;
    LocalizationText Title;
    std::string Icon;  ///< address of a picture
    std::string View;  ///< address of a template, if it looks different from others of its type
    BankSale Sale = BankSale::None;
    Requirements VisibilityRequirements;
};

/// A bank item that costs real money.
class BankItemProduct final : public BankItem {
    DESCRIBED(BankItemProduct)
public:
    std::string ProductID;
};

/// A bank item that costs items of the player.
class BankItemReward final : public BankItem {
    DESCRIBED(BankItemReward)
public:
    Pack Price;
    Core::Reward Reward;
};

/// The selection of bank items for a group of players.
struct BankSegment {
    DESCRIBED_STRUCT(BankSegment)
    std::string ID;                  ///< for analytics; if empty, it is derived from the requirements
    std::vector<std::string> Items;  ///< IDs of the bank items
    Core::Requirements Requirements;
};

class BankConfig final : public RemoteConfig<BankConfig> {
    DESCRIBED(BankConfig)
public:
    static constexpr const char* DEFAULT = "Default";
    bool Active = true;
    BankOption Options = BankOption::Undefined;
    std::string ID = DEFAULT;
    ItemReference Reference;  ///< the item that it sells; the bank opens for players who have too little of it
    std::vector<std::shared_ptr<BankItem>> Items;
    std::vector<BankSegment> Segments;
    Core::Requirements Requirements;
    std::string NameOf(const BankSegment& segment) const;
};

class BankSettings final : public RemoteConfigSettings<BankConfig> {
    DESCRIBED(BankSettings)
    void OnLoaded() override;
};

/// All banks. `Get` finds a bank by its ID or by the item that it sells. If several match, it returns the first one.
class BankRepository final : public DataAsset {
    DESCRIBED(BankRepository)
public:
    std::shared_ptr<const BankConfig> Get(const std::string& id) const;  ///< null if there is none
    std::shared_ptr<const BankConfig> Get(const ItemReference& reference) const { return Get(reference.Guid()); }

    void Register(std::shared_ptr<BankSettings> settings);
    void Unregister(const BankSettings& settings);
    void Update(IRemoteConfigRepository* repository) const;  ///< applies remote configurations

private:
    void OnLoaded() override;

    struct Bank {
        std::vector<std::string> Keys;
        std::shared_ptr<BankSettings> Settings;
    };
    std::vector<std::shared_ptr<BankSettings>> _settings;
    std::vector<Bank> _banks;
};

}  // namespace Game
