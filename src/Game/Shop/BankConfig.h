#pragma once

#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Rewards/Reward.h"
#include "Core/Services/RemoteConfig/RemoteConfig.h"
#include "Core/Texts/LocalizationText.h"
#include "Game/Shop/IBankManager.h"

namespace Game {

/// The bank's window has a section for each kind of line.
enum class BankItemType { Offer = 10, Bundle = 20, Advert = 25, Pack = 30, Moar = 100 };

/// What a line is praised for. Bits.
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

/// Whether two sets of bits have one in common.
template<class Bits> constexpr bool HasOption(Bits value, Bits option) {
    return (static_cast<int>(value) & static_cast<int>(option)) != 0;
}

/// One line of the bank. Each kind is sold by its own `IBankProcessor`.
class BankItem : public Object {
    DESCRIBED(BankItem)
public:
    BankItemType Type = BankItemType::Bundle;
    std::string ID;
    LocalizationText Title;
    std::string Icon;  ///< a picture
    std::string View;  ///< a template, where it doesn't look like the others of its kind
    BankSale Sale = BankSale::None;
    Requirements VisibilityRequirements;
};

/// For real money.
class BankItemProduct final : public BankItem {
    DESCRIBED(BankItemProduct)
public:
    std::string ProductID;
};

/// For the player's own items.
class BankItemReward final : public BankItem {
    DESCRIBED(BankItemReward)
public:
    Pack Price;
    Core::Reward Reward;
};

/// What one kind of player finds in the bank.
struct BankSegment {
    DESCRIBED_STRUCT(BankSegment)
    std::string ID;                  ///< for statistics; one without gets it from its conditions
    std::vector<std::string> Items;  ///< of the bank's lines
    Core::Requirements Requirements;
};

class BankConfig final : public RemoteConfig<BankConfig> {
    DESCRIBED(BankConfig)
public:
    static constexpr const char* DEFAULT = "Default";
    bool Active = true;
    BankOption Options = BankOption::Undefined;
    std::string ID = DEFAULT;
    ItemReference Reference;  ///< what it sells: who has too little of this comes here
    std::vector<std::shared_ptr<BankItem>> Items;
    std::vector<BankSegment> Segments;
    Core::Requirements Requirements;
    std::string NameOf(const BankSegment& segment) const;
};

class BankSettings final : public RemoteConfigSettings<BankConfig> {
    DESCRIBED(BankSettings)
    void OnLoaded() override;
};

/// All banks. Each is found by its ID and by the item that it sells; of two with the same, the first.
class BankRepository final : public DataAsset {
    DESCRIBED(BankRepository)
public:
    std::shared_ptr<const BankConfig> Get(const std::string& id) const;  ///< null when there is none
    std::shared_ptr<const BankConfig> Get(const ItemReference& reference) const { return Get(reference.Guid()); }

    void Register(std::shared_ptr<BankSettings> settings);
    void Unregister(const BankSettings& settings);
    void Update(IRemoteConfigRepository* repository) const;

private:
    void OnLoaded() override;

    struct Bank {
        std::vector<std::string> keys;
        std::shared_ptr<BankSettings> settings;
    };
    std::vector<std::shared_ptr<BankSettings>> _settings;
    std::vector<Bank> _banks;
};

}  // namespace Game
