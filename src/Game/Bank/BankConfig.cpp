/*
 * Describes how the banks are stored as JSON, checks them after loading and finds them by key.
 * BankRepository registers each BankSettings under the bank's ID and the GUID of the item it
 * sells, and Get searches these keys in the order of registration. Update looks up remote
 * configurations under the same keys and applies them to the registered settings.
 */
#include "Game/Bank/BankConfig.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Game/Store/Product.h"

namespace Game {

/// Stores flags as a list of names, such as "Best, Sale". Also reads numbers.
template<class Bits> struct BitsForm {
    static JsonTree Write(Bits value, const JsonMode&) {
        std::string text;
        for (const auto& [bit, name] : NamesOf<Bits>) {
            // A flag with the value 0 has no bit in common with anything, so it is never listed
            // here. BankSale 5 gives "Best, Sale"; 0 gives the name of the zero value, "None".
            if (HasOption(value, bit)) text.append(text.empty() ? "" : ", ").append(name);
        }
        return text.empty() ? EnumToText(Bits{}) : text;
    }
    static void Read(const JsonTree& json, Bits& value, const JsonMode& mode) {
        if (!json.is_string()) return JsonForm<Bits>::Read(json, value, mode);
        int bits = 0;
        std::istringstream names(json.get<std::string>());
        // Skips the spaces in front of each name and reads up to the next comma, so "Best, Sale"
        // gives 1 | 4 = 5. A space before a comma stays part of the name. An empty text sets no
        // flags.
        for (std::string name; std::getline(names >> std::ws, name, ',');) {
            Bits bit{};
            JsonForm<Bits>::Read(name, bit, mode);
            bits |= static_cast<int>(bit);
        }
        value = static_cast<Bits>(bits);
    }
};

DESCRIBE(BankItem) {
    is.Stored<&BankItem::Type>("Type");
    is.Stored<&BankItem::ID>("ID");
    is.Stored<&BankItem::Title>("Title");
    is.Stored<&BankItem::Icon, KnownAsset>("Icon");
    is.Stored<&BankItem::View, KnownAsset>("View");
    is.Stored<&BankItem::Sale, BitsForm<BankSale>>("Sale");
    is.Stored<&BankItem::VisibilityRequirements, PolymorphicList<IRequirement>>("VisibilityRequirements");
}
DESCRIBE(BankItemProduct) {
    is.A<BankItem>();
    is.Marked(Polymorph{});
    is.Stored<&BankItemProduct::ProductID, KnownName<&IsProduct>>("ProductID");
}
DESCRIBE(BankItemReward) {
    is.A<BankItem>();
    is.Marked(Polymorph{});
    is.Stored<&BankItemReward::Price>("Price");
    is.Stored<&BankItemReward::Reward>("Reward");
}
DESCRIBE(BankSegment) {
    is.Stored<&BankSegment::ID>("ID");
    is.Stored<&BankSegment::Items>("Items");
    is.Stored<&BankSegment::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(BankConfig) {
    is.A<RemoteConfig<BankConfig>>();
    is.Marked(Polymorph{});
    is.Stored<&BankConfig::Active>("Active");
    is.Stored<&BankConfig::Options, BitsForm<BankOption>>("Options");
    is.Stored<&BankConfig::ID>("ID");
    is.Stored<&BankConfig::Reference>("Reference");
    is.Stored<&BankConfig::Items, PolymorphicList<BankItem>>("Items");
    is.Stored<&BankConfig::Segments>("Segments");
    is.Stored<&BankConfig::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(BankSettings) { is.A<RemoteConfigSettings<BankConfig>>(); }
DESCRIBE(BankRepository) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/banks"});
    is.Stored<&BankRepository::_settings>("Banks");
}

void BankSettings::OnLoaded() {
    // Stops at the first ID that matches no item. Without this check, BankManager::MakeWindow
    // would silently leave the item out, because it only filters the existing ones.
    for (const BankSegment& segment : Config()->Segments) {
        for (const std::string& id : segment.Items) {
            if (std::ranges::none_of(Config()->Items, [&](const auto& item) { return item->ID == id; }))
                throw std::runtime_error(fmt::format("There is no item \"{}\" for the segment {}", id, segment.ID));
        }
    }
}

std::string BankConfig::NameOf(const BankSegment& segment) const {
    // An ID made of spaces counts as empty.
    if (segment.ID.find_first_not_of(' ') != std::string::npos) return segment.ID;
    // The index comes from the address, so the segment has to be an element of this config's own
    // Segments; a copy would give a meaningless index.
    const auto index = static_cast<size_t>(&segment - Segments.data());
    // The first segment has no neighbour before it and the last none after it; null stands for the
    // missing one.
    const auto* before = index > 0 ? &Segments[index - 1].Requirements : nullptr;
    const auto* after = index + 1 < Segments.size() ? &Segments[index + 1].Requirements : nullptr;
    return SegmentCalculator::Calculate(before, &segment.Requirements, after);
}

// ---- The list of banks ---------------------------------------------------------------------------------------------

void BankRepository::OnLoaded() {
    for (const auto& settings : _settings) Register(settings);
}

void BankRepository::Register(std::shared_ptr<BankSettings> settings) {
    const auto config = settings->Config();
    std::vector keys{config->ID, config->Reference.Guid()};
    // Blank keys are dropped, so a bank without an ID or a reference cannot be found by a blank
    // text. The keys are fixed here: a configuration applied later does not change them.
    std::erase_if(keys, [](const std::string& key) { return key.find_first_not_of(' ') == std::string::npos; });
    _banks.push_back({std::move(keys), std::move(settings)});
}

void BankRepository::Unregister(const BankSettings& settings) {
    // Compares addresses, not IDs, so another bank with the same ID stays registered.
    std::erase_if(_banks, [&](const Bank& bank) { return bank.Settings.get() == &settings; });
}

std::shared_ptr<const BankConfig> BankRepository::Get(const std::string& id) const {
    const auto bank = std::ranges::find_if(_banks, [&](const Bank& candidate) { return Contains(candidate.Keys, id); });
    return bank == _banks.end() ? nullptr : bank->Settings->Config();
}

/// The repository may contain a remote configuration of a bank under any of the bank's keys.
void BankRepository::Update(IRemoteConfigRepository* repository) const {
    if (!repository) return;
    for (const Bank& bank : _banks) {
        std::shared_ptr<const BankConfig> remote;
        // The first key with a remote configuration wins, and the ID comes before the GUID. If
        // there is none, Alter receives null.
        for (const std::string& key : bank.Keys) remote = remote ? remote : repository->Get<BankConfig>(key);
        if (bank.Settings->Alter(remote)) bank.Settings->Apply();
    }
}

}  // namespace Game
