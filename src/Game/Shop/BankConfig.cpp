/*
 * Ties the bank's configuration to its field names in the stored data, checks it and names its
 * segments. A line is stored as one of two kinds, for a product or for the player's own items, and
 * segments refer to lines by ID. BankManager uses the name of a segment for its statistics and
 * purchases.
 */
#include "Game/Shop/BankConfig.h"

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Game/Store/Product.h"

namespace Game {

DESCRIBE(BankItem) {
    is.Stored<&BankItem::Type>("Type");
    is.Stored<&BankItem::ID>("ID");
    is.Stored<&BankItem::Title>("Title");
    is.Stored<&BankItem::Icon>("Icon");
    is.Stored<&BankItem::View>("View");
    is.Stored<&BankItem::Sale>("Sale");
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
    is.Stored<&BankConfig::ID>("ID");
    is.Stored<&BankConfig::Items, PolymorphicList<BankItem>>("Items");
    is.Stored<&BankConfig::Segments>("Segments");
    is.Stored<&BankConfig::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(BankSettings) {
    is.A<RemoteConfigSettings<BankConfig>>();
    is.Marked(SettingsAsset{"settings/bank"});
}

void BankSettings::OnLoaded() {
    for (const BankSegment& segment : Config()->Segments) {
        for (const std::string& id : segment.Items) {
            // Stops at the first ID without a line. BankManager only filters lines by these IDs,
            // so a misspelt one would otherwise just be absent from the bank.
            if (std::ranges::none_of(Config()->Items, [&](const auto& item) { return item->ID == id; }))
                throw std::runtime_error(fmt::format("There is no \"{}\" for the segment {}", id, segment.ID));
        }
    }
}

std::string BankConfig::NameOf(const BankSegment& segment) const {
    // An ID of nothing but spaces counts as none.
    if (segment.ID.find_first_not_of(' ') != std::string::npos) return segment.ID;
    // The place comes from the address, so the segment must be an element of Segments itself, not
    // a copy. The first has no neighbour before it and the last none after it, which is passed on
    // as null.
    const auto place = static_cast<size_t>(&segment - Segments.data());
    const auto* before = place > 0 ? &Segments[place - 1].Requirements : nullptr;
    const auto* after = place + 1 < Segments.size() ? &Segments[place + 1].Requirements : nullptr;
    return SegmentCalculator::Calculate(before, &segment.Requirements, after);
}

}  // namespace Game
