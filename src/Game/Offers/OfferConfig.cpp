/*
 * Describes how offer configurations are stored, and implements the rules that work on them.
 * OnLoaded rejects incomplete assets, which lets the getters and Update use the four parts without
 * null checks. Update then feeds remote values into these parts. The timing classes compute when
 * an offer ends, and NameOf gives a segment a readable name.
 */
#include "Game/Offers/OfferConfig.h"

#include <algorithm>
#include <set>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Game/Offers/OfferModel.h"

namespace Game {

// The abstract bases, such as this one, carry no Polymorph mark; the concrete kinds derived from
// them do.
DESCRIBE(OfferProduct) {
    is.Stored<&OfferProduct::ID>("ID");
    is.Stored<&OfferProduct::Limit>("Limit");
}
DESCRIBE(OfferProductIAP) {
    is.A<OfferProduct>();
    is.Marked(Polymorph{});
    is.Stored<&OfferProductIAP::Product>("Product");
}
DESCRIBE(OfferProductPack) {
    is.A<OfferProduct>();
    is.Marked(Polymorph{});
    is.Stored<&OfferProductPack::Price>("Price");
    is.Stored<&OfferProductPack::_reward>("Reward");
}
DESCRIBE(OfferPlacementConfig) {
    is.A<AdvertPlacementConfig>();
    is.Marked(Polymorph{});
    is.Stored<&OfferPlacementConfig::Reward>("Reward");
}
DESCRIBE(OfferProductAdvert) {
    is.A<OfferProduct>();
    is.Marked(Polymorph{});
    is.Stored<&OfferProductAdvert::_placement>("Placement");
}
// Adds no fields to OfferProductPack, but needs its own mark to be a separate kind in a product
// list.
DESCRIBE(OfferProductBonus) {
    is.A<OfferProductPack>();
    is.Marked(Polymorph{});
}
DESCRIBE(OfferSegment) {
    is.Stored<&OfferSegment::ID>("ID");
    is.Stored<&OfferSegment::GUID>("GUID");
    is.Stored<&OfferSegment::Limit>("Limit");
    is.Stored<&OfferSegment::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(SingleProductOfferSegment) {
    is.A<OfferSegment>();
    is.Marked(Polymorph{});
    is.Stored<&SingleProductOfferSegment::_product, PolymorphicValue<OfferProduct>>("Product");
}
DESCRIBE(PluralProductOfferSegment) {
    is.A<OfferSegment>();
    is.Marked(Polymorph{});
    is.Stored<&PluralProductOfferSegment::_products, PolymorphicList<OfferProduct>>("Products");
}
DESCRIBE(OfferTiming) { is.A<RemoteConfig<OfferTiming>>(); }
DESCRIBE(DurationOfferTiming) {
    is.A<OfferTiming>();
    is.Marked(Polymorph{});
    is.Stored<&DurationOfferTiming::Duration>("Duration");
}
DESCRIBE(TimeOfDayOfferTiming) {
    is.A<OfferTiming>();
    is.Marked(Polymorph{});
    is.Stored<&TimeOfDayOfferTiming::Hour>("Hour");
    is.Stored<&TimeOfDayOfferTiming::Minute>("Minute");
}
DESCRIBE(OfferSettings) {
    is.A<RemoteConfig<OfferSettings>>();
    is.Stored<&OfferSettings::Priority>("Priority");
}
DESCRIBE(SegmentationOfferBalance) {
    is.A<RemoteConfig<SegmentationOfferBalance>>();
    is.Marked(Polymorph{});
    is.Stored<&SegmentationOfferBalance::Segmentation, PolymorphicList<OfferSegment>>("Segmentation");
}
DESCRIBE(SimpleOfferVisual) {
    is.A<RemoteConfig<SimpleOfferVisual>>();
    is.Marked(Polymorph{});
    is.Stored<&SimpleOfferVisual::Priority>("Priority");
    is.Stored<&SimpleOfferVisual::Widget, KnownAsset>("Widget");
    is.Stored<&SimpleOfferVisual::Window, KnownAsset>("Window");
    is.Stored<&SimpleOfferVisual::RootID>("RootID");
    is.Stored<&SimpleOfferVisual::ShowInCore>("ShowInCore");
    is.Stored<&SimpleOfferVisual::Requirements, PolymorphicList<IRequirement>>("Requirements");
}
DESCRIBE(OfferConfig) {
    is.A<DataAsset>();
    is.Stored<&OfferConfig::Retention>("Retention");
    is.Stored<&OfferConfig::_timing, PolymorphicValue<OfferTiming>>("Timing");
    is.Stored<&OfferConfig::_settings, PolymorphicValue<OfferSettings>>("Settings");
    is.Stored<&OfferConfig::_balance, PolymorphicValue<SegmentationOfferBalance>>("Balance");
    is.Stored<&OfferConfig::_visual, PolymorphicValue<SimpleOfferVisual>>("Visual");
}
DESCRIBE(OfferCatalog) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/offers"});
    is.Stored<&OfferCatalog::Offers>("Offers");
}

// ---- Timing --------------------------------------------------------------------------------------------------------

std::optional<int64_t> DurationOfferTiming::EndOf(int64_t produced, int64_t) const {
    // Counts from the production, so closing the game does not prolong the offer: produced at 1000
    // with a duration of 3600, it ends at 4600. A duration of 0 or less means no end.
    return Duration > 0 ? std::optional(produced + Duration) : std::nullopt;
}

// Ignores the time of production and finds the next occurrence of the hour and minute, counted
// from the moment of resuming.
std::optional<int64_t> TimeOfDayOfferTiming::EndOf(int64_t, int64_t resumedAt) const {
    const DateTime begin = TimeMachine::ToLocal(resumedAt);
    const auto day = std::chrono::floor<std::chrono::days>(begin);
    const auto time = std::chrono::hours(Hour) + std::chrono::minutes(Minute);
    // With 20:00 configured, resuming at 18:00 gives today and resuming at 21:30 gives tomorrow.
    // Exactly 20:00 still counts as today, so the end is then reached immediately.
    const DateTime end = day + time >= begin ? day + time : day + std::chrono::days(1) + time;
    return TimeMachine::TotalUnixSeconds(end);
}

// ---- Configuration -------------------------------------------------------------------------------------------------

/// Checks that all parts are present, and that each segment has its own GUID, which identifies it in saved profiles.
void OfferConfig::OnLoaded() {
    if (!_timing || !_settings || !_balance || !_visual)
        throw std::runtime_error("An offer needs \"Timing\", \"Settings\", \"Balance\" and \"Visual\"");
    std::set<std::string> guids;
    for (const auto& segment : _balance->Segmentation) {
        // The insertion reports false for a GUID that is already in the set. The test for an empty
        // one comes first, so it is not inserted.
        if (segment->GUID.empty() || !guids.insert(segment->GUID).second)
            throw std::runtime_error(fmt::format("The GUID of the segment \"{}\" is empty or not unique", segment->ID));
    }
}

std::string SegmentationOfferBalance::NameOf(const OfferSegment& segment) const {
    // An ID made of spaces counts as empty.
    if (segment.ID.find_first_not_of(' ') != std::string::npos) return segment.ID;
    // Compares addresses, so the segment must be the very object from this list; an equal copy
    // yields "None".
    const auto own = std::ranges::find(Segmentation, &segment, [](const auto& one) { return one.get(); });
    if (own == Segmentation.end()) return "None";
    // The neighbours' requirements go into the name as well. The first segment has none before it
    // and the last none after it, which is passed as null.
    const auto* before = own == Segmentation.begin() ? nullptr : &(*std::prev(own))->Requirements;
    const auto* after = std::next(own) == Segmentation.end() ? nullptr : &(*std::next(own))->Requirements;
    return SegmentCalculator::Calculate(before, &segment.Requirements, after);
}

// Without a repository the parts stay as they are. The method is const although it changes the
// parts, because it leaves the pointers themselves alone.
bool OfferConfig::Update(IRemoteConfigRepository* repository) const {
    if (!repository) return false;
    bool hasChanged = false;
    const auto update = [&]<class Part>(const std::shared_ptr<Part>& part, const char* name) {
        // The key joins the offer's name and the part's suffix: "offer_special_timing" for the
        // offer "special".
        part->Set(repository->Get<Part>("offer_" + Name() + name));
        // Asked between Set and Apply, while the new value is still pending. Earlier parts'
        // changes are kept, so one changed part is enough for true.
        hasChanged = part->Pending() || hasChanged;
        part->Apply();
    };
    update(_timing, "_timing");
    update(_settings, "_settings");
    update(_balance, "_balance");
    update(_visual, "_visual");
    return hasChanged;
}

std::shared_ptr<OfferModel> OfferConfig::MakeModel(Container& container, std::shared_ptr<OfferRecord> record,
                                                   std::shared_ptr<const OfferParams> params) const {
    // The model gets this configuration as a plain pointer, so the configuration has to outlive
    // it.
    return container.Make<OfferModel>(this, std::move(record), std::move(params));
}

}  // namespace Game
