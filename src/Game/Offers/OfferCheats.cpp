/*
 * Builds a cheat panel with one column per offer controller. Cheats decides from the presence of a
 * model whether a column offers to produce the offer or to control the running one, for which
 * MakeCheats adds the buttons. That choice is made when the list is built, while the buttons act
 * later on whatever state they then find.
 */
#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Offers/PiggyBank.h"

namespace Game {

class OfferCheats final : public Object, public ICheatProvider {
    DESCRIBED(OfferCheats)
    std::vector<CheatList> Cheats() override;
    CheatItems MakeCheats(const std::shared_ptr<OfferModel>& offer) const;

    OfferManager* _offers = nullptr;
    PurchaseManager* _purchases = nullptr;
};
DESCRIBE(OfferCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&OfferCheats::_offers, &OfferCheats::_purchases>();
}

std::vector<CheatList> OfferCheats::Cheats() {
    CheatItems offers;
    for (const auto& controller : _offers->Controllers()) {
        CheatItems cheats;
        // Keeps the reference and looks the controller up on the click, since it may have been
        // replaced or removed by then.
        const auto produce = [this, reference = controller->Config->Reference()] {
            if (const auto current = _offers->Find(reference)) current->Produce("Admin");
        };
        const auto cleanUp = [this, reference = controller->Config->Reference()] {
            if (const auto current = _offers->Find(reference)) current->Cleanup();
        };
        if (controller->Model()) {
            cheats = MakeCheats(controller->Model());
            cheats.push_back(CheatButton("Cleanup", cleanUp, CheatAction::Hide));
        } else {
            cheats.push_back(CheatButton("Produce", produce, CheatAction::Hide));
        }
        offers.push_back(CheatColumn(controller->Config->Name(), std::move(cheats)));
    }
    return {{"Offers", std::move(offers), 1400}};
}

/// Returns the cheats of a running offer. They keep it alive, since it may end while the panel still shows them.
CheatItems OfferCheats::MakeCheats(const std::shared_ptr<OfferModel>& offer) const {
    const auto end = [offer](OfferStatus status) {
        return CheatButton(
            "Fulfill " + EnumToText(status), [offer, status] { offer->Fulfill(status, "Admin"); }, CheatAction::Hide);
    };
    CheatItems cheats{CheatRow("", {end(OfferStatus::Applied), end(OfferStatus::Timeout)}),
                      CheatRow("", {end(OfferStatus::Success), end(OfferStatus::Failure)}),
                      std::make_shared<CheatItem::Text>("Active Segment: " + offer->SegmentID())};
    for (const auto& product : offer->AvailableProducts()) {
        if (!product->ForMoney()) continue;
        // Copies the store's product ID, which can differ from the offer's own product ID on the
        // label.
        const auto deliver = [this, id = product->ForMoney()->ID] { _purchases->TestInventoryPurchase(id); };
        cheats.push_back(CheatButton("Inventory Purchase " + product->ID, deliver, CheatAction::Hide));
    }
    // The cast gives null for other kinds of offers, which get no coin field.
    if (const auto* piggy = dynamic_cast<const PiggyBankOfferConfig*>(&offer->Config())) {
        auto& data = offer->Record().GetData<PiggyBankOfferData>();
        // The reference to data points into the offer's record, so offer is captured along with
        // it. The maximum is copied now.
        const auto change = [offer, &data, max = piggy->MaxPiggyBankAmount](int coins) {
            // With a maximum of 1000, an input of 1200 becomes 1000 and -50 becomes 0.
            data.SetCollectedCoins(std::clamp(coins, 0, max));
        };
        cheats.push_back(CheatNumber("Coins", [offer, &data] { return data.CollectedCoins(); }, {50, 500}, change));
    }
    return cheats;
}

}  // namespace Game
