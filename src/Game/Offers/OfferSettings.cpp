/*
 * Decides when an offer begins, opens its window and ends. Each kind of settings makes its own
 * controller, which keeps hold of those settings while it lives. The trigger controller binds the
 * triggers that begin an offer when it is installed, and those that display or end it only while
 * an offer is running. The context controller binds nothing and acts when the game calls
 * `TryProduce`. The triggers at the end turn game events into triggers that settings can refer to.
 */
#include <algorithm>

#include "Core/Basics/Json/KnownName.h"
#include "Core/Flow/Triggers/Trigger.h"
#include "Game/Home/MetaHUD.h"
#include "Game/Offers/OfferManager.h"

namespace Game {

// ---- Offers with triggers ------------------------------------------------------------------------------------------

/// Produces and displays an offer, and ends it with success or failure, when triggers fire and the conditions are met.
class TriggerOfferSettings final : public OfferSettings {
    DESCRIBED(TriggerOfferSettings)
public:
    using Triggers = std::vector<TriggerData>;
    bool AutoProduce = true;  ///< begins when the game registers it, if `ProduceRequirements` hold
    bool AutoDisplay = true;  ///< opens its window when it begins, if `DisplayRequirements` hold

    // When one of the triggers fires while all of the requirements hold, the offer begins (`Produce`), opens its window
    // by itself (`Display`), or ends (`Failure`, `Success`). The player can open the window even if
    // `DisplayRequirements` do not hold.
    Triggers ProduceTriggers, DisplayTriggers, FailureTriggers, SuccessTriggers;
    // These apply to a whole step. They are checked in addition to the requirements of the single
    // trigger entry, and both must hold.
    Requirements ProduceRequirements, DisplayRequirements, FailureRequirements, SuccessRequirements;
    std::shared_ptr<OfferController> MakeController(Container& container, const OfferConfig& config,
                                                    std::shared_ptr<const OfferParams> params) const override;
};
DESCRIBE(TriggerOfferSettings) {
    is.A<OfferSettings>();
    is.Marked(Polymorph{});
    is.Stored<&TriggerOfferSettings::AutoProduce>("AutoProduce");
    is.Stored<&TriggerOfferSettings::AutoDisplay>("AutoDisplay");
    is.Stored<&TriggerOfferSettings::ProduceTriggers>("ProduceTriggers");
    is.Stored<&TriggerOfferSettings::DisplayTriggers>("DisplayTriggers");
    is.Stored<&TriggerOfferSettings::FailureTriggers>("FailureTriggers");
    is.Stored<&TriggerOfferSettings::SuccessTriggers>("SuccessTriggers");
    using Conditions = PolymorphicList<IRequirement>;
    // The lists hold conditions of different classes behind `IRequirement`, so they are stored
    // with an explicit list type.
    is.Stored<&TriggerOfferSettings::ProduceRequirements, Conditions>("ProduceRequirements");
    is.Stored<&TriggerOfferSettings::DisplayRequirements, Conditions>("DisplayRequirements");
    is.Stored<&TriggerOfferSettings::FailureRequirements, Conditions>("FailureRequirements");
    is.Stored<&TriggerOfferSettings::SuccessRequirements, Conditions>("SuccessRequirements");
}

// Uses two binding targets with different lifetimes. The triggers that begin an offer are bound to
// the controller itself, from `OnInstall` to `OnDispose`. Those that display or end it are bound
// to the model, from `OnProcessStart` to `OnProcessFinal`.
class TriggerOfferController final : public OfferController {
    DESCRIBED(TriggerOfferController)
public:
    using OfferController::OfferController;

    // The general rules of the base class come first; the requirements are checked only if those
    // allow the offer.
    bool CanProduce() const override {
        return OfferController::CanProduce() && _checker->Check(Settings().ProduceRequirements);
    }
    bool CanDisplay() const override {
        return OfferController::CanDisplay() && _checker->Check(Settings().DisplayRequirements);
    }
    bool TryProduce(const std::string& context) override;

private:
    // The cast throws `std::bad_cast` for settings of another kind.
    // `TriggerOfferSettings::MakeController` is what pairs this controller with the right ones.
    const TriggerOfferSettings& Settings() const { return dynamic_cast<const TriggerOfferSettings&>(*_settings); }
    void OnInstall() override;
    void OnProduce(const std::string& source, bool isNew) override;
    void OnProcessStart() override;
    void OnProcessFinal() override;
    // Only these triggers are bound to the controller; the others are released in
    // `OnProcessFinal`.
    void OnDispose() override { Unbind(Settings().ProduceTriggers, *this); }

    using Triggers = TriggerOfferSettings::Triggers;
    // `triggers` and `conditions` must belong to `_settings`, because the bound functions keep
    // references to them.
    void Bind(const Triggers& triggers, const Requirements& conditions, const Object& target,
              const std::function<void(const std::string&)>& act);
    void Unbind(const Triggers& triggers, const Object& target);

    /// Offers that are triggered by a change of state wait in the queue, behind other pop-ups of that change.
    static QueueMode QueueModeFor(const std::string& source) {
        const bool isChange = source == "ApplicationStartedTrigger" || source == "GameStateChangedTrigger";
        return isChange ? QueueMode::Queued : QueueMode::AtOnce;
    }

    // Holding the pointer keeps the entries alive that bound functions refer to, and lets `Unbind`
    // walk the same lists as `Bind` even if the configuration gets other settings meanwhile.
    const std::shared_ptr<const OfferSettings> _settings = Config->Settings();  // those whose triggers are bound
    TriggerManager* _triggers = nullptr;
    RequirementChecker* _checker = nullptr;
};
DESCRIBE(TriggerOfferController) {
    is.A<OfferController>();
    is.MadeFrom<const OfferConfig*, std::shared_ptr<const OfferParams>>();
    is.Injected<&TriggerOfferController::_triggers, &TriggerOfferController::_checker>();
}

// The container makes the controller so that its injected fields are filled. The controller
// receives a plain pointer to `config`, which must therefore outlive it.
std::shared_ptr<OfferController> TriggerOfferSettings::MakeController(Container& container, const OfferConfig& config,
                                                                      std::shared_ptr<const OfferParams> params) const {
    return container.Make<TriggerOfferController>(&config, std::move(params));
}

void TriggerOfferController::Bind(const Triggers& triggers, const Requirements& conditions, const Object& target,
                                  const std::function<void(const std::string&)>& act) {
    for (const TriggerData& entry : triggers) {
        // `act` is copied, but `entry` and `conditions` are captured by reference. The
        // requirements are checked when the trigger fires, not when it is bound, so that the
        // current state decides.
        _triggers->Bind(entry.Trigger, target, [this, &entry, &conditions, act] {
            if (_checker->Check(entry.Requirements) && _checker->Check(conditions)) act(entry.Trigger);
        });
    }
}

// Needs the same list and target that were given to `Bind`; otherwise bindings stay behind.
void TriggerOfferController::Unbind(const Triggers& triggers, const Object& target) {
    for (const TriggerData& entry : triggers) _triggers->Unbind(entry.Trigger, target);
}

void TriggerOfferController::OnInstall() {
    const auto isRunning = [](const OfferRecord& record) { return !record.IsFulfill(); };
    // A record that has not ended, for example from before a restart, prevents a second offer from
    // being begun beside it.
    if (Settings().AutoProduce && !Profile().Get(Config->Reference(), isRunning) && CanProduce())
        ProduceLater("AutoProduce", QueueMode::AtOnce);
    // Bound whether or not the offer has just been begun automatically, so that triggers can begin
    // it later.
    Bind(Settings().ProduceTriggers, Settings().ProduceRequirements, *this,
         [this](const std::string& trigger) { ProduceLater(trigger, QueueModeFor(trigger)); });
}

void TriggerOfferController::OnProduce(const std::string& source, bool isNew) {
    // A resumed offer (`isNew` is false) does not open its window by itself here; a display
    // trigger can still do that.
    if (isNew && Settings().AutoDisplay) DisplayLater(source, QueueMode::Queued);  // not requested by the player
}

// Requires a model, since it serves as the target of the bindings.
void TriggerOfferController::OnProcessStart() {
    const auto end = [this](OfferStatus status) {
        return [this, status](const std::string& trigger) {
            // The model is looked up when the trigger fires, as the offer may have ended by then.
            if (Model()) Model()->Fulfill(status, trigger);
        };
    };
    Bind(Settings().DisplayTriggers, Settings().DisplayRequirements, *Model(),
         [this](const std::string& trigger) { DisplayLater(trigger, QueueMode::Queued); });
    Bind(Settings().SuccessTriggers, Settings().SuccessRequirements, *Model(), end(OfferStatus::Success));
    Bind(Settings().FailureTriggers, Settings().FailureRequirements, *Model(), end(OfferStatus::Failure));
}

// Must run while the model still exists, because the bindings are found by it. The triggers in
// `ProduceTriggers` stay bound, so the offer can begin again.
void TriggerOfferController::OnProcessFinal() {
    for (const auto* triggers : {&Settings().DisplayTriggers, &Settings().SuccessTriggers, &Settings().FailureTriggers})
        Unbind(*triggers, *Model());
}

// Here `context` is the name of a trigger. It is looked up among the display triggers if an offer
// is running, else among those that begin one.
bool TriggerOfferController::TryProduce(const std::string& context) {
    const Triggers& triggers = Model() ? Settings().DisplayTriggers : Settings().ProduceTriggers;
    // Finds the first entry with this name; further entries of the same name are not tried in this
    // call.
    const auto entry = std::ranges::find(triggers, context, &TriggerData::Trigger);
    if (entry == triggers.end() || !_checker->Check(entry->Requirements)) return false;
    // `CanDisplay` and `CanProduce` include the requirements of the step, while those of the entry
    // were checked above.
    if (Model() ? !CanDisplay() : !CanProduce()) return false;
    if (Model())
        DisplayLater(context, QueueModeFor(context));
    else
        ProduceLater(context, QueueModeFor(context));
    // True means that the step has been requested, not that it has been carried out.
    return true;
}

// ---- Offers for an occasion ----------------------------------------------------------------------------------------

/// Produces an offer when the game requests one for an occasion, and displays it at once. It is not resumed after a
/// restart.
class ContextOfferSettings final : public OfferSettings {
    DESCRIBED(ContextOfferSettings)
public:
    std::string Context;
    // The type is qualified because the member has the same name, which would otherwise hide it.
    Core::Requirements Requirements;
    std::shared_ptr<OfferController> MakeController(Container& container, const OfferConfig& config,
                                                    std::shared_ptr<const OfferParams> params) const override;
};
DESCRIBE(ContextOfferSettings) {
    is.A<OfferSettings>();
    is.Marked(Polymorph{});
    is.Stored<&ContextOfferSettings::Context, KnownName<&OfferContext::Exists>>("Context");
    is.Stored<&ContextOfferSettings::Requirements, PolymorphicList<IRequirement>>("Requirements");
}

// Has no bindings to set up or release: an offer begins only through `TryProduce`, and it begins
// within that call instead of later.
class ContextOfferController final : public OfferController {
    DESCRIBED(ContextOfferController)
public:
    using OfferController::OfferController;
    bool TryProduce(const std::string& context) override {
        const auto& settings = dynamic_cast<const ContextOfferSettings&>(*_settings);
        // The name is compared first, so requirements are not checked for requests about other
        // occasions.
        if (settings.Context != context || !_checker->Check(settings.Requirements)) return false;
        return Produce(context) != nullptr;  // if it has no products for this player, others are tried
    }

private:
    void OnProduce(const std::string& source, bool isNew) override {
        // The occasion of a resumed offer has passed, so it is ended as a failure instead of being
        // displayed.
        if (!isNew && Model())
            Model()->Fulfill(OfferStatus::Failure, source);
        else
            DisplayLater(source, QueueMode::AtOnce);
    }
    const std::shared_ptr<const OfferSettings> _settings = Config->Settings();  // changes apply to the next controller
    RequirementChecker* _checker = nullptr;
};
DESCRIBE(ContextOfferController) {
    is.A<OfferController>();
    is.MadeFrom<const OfferConfig*, std::shared_ptr<const OfferParams>>();
    is.Injected<&ContextOfferController::_checker>();
}

std::shared_ptr<OfferController> ContextOfferSettings::MakeController(Container& container, const OfferConfig& config,
                                                                      std::shared_ptr<const OfferParams> params) const {
    return container.Make<ContextOfferController>(&config, std::move(params));
}

// ---- Triggers of this game -----------------------------------------------------------------------------------------

class MetaHUDShownTrigger final : public Trigger {
    DESCRIBED(MetaHUDShownTrigger)
    void OnEvent() { Fire(); }
};
DESCRIBE(MetaHUDShownTrigger) {
    is.A<Trigger>();
    is.Marked(Service{});
    // The event calls `OnEvent`, which fires the trigger and so reaches the functions bound to it.
    is.On<&MetaHUDShownTrigger::OnEvent>(MetaHUD::META_HUD_SHOWN);
}
// Lets the end of one offer begin or display another. The trigger carries no data, so settings
// cannot tell which offer has ended.
class OfferFulfillTrigger final : public Trigger {
    DESCRIBED(OfferFulfillTrigger)
    void OnEvent() { Fire(); }
};
DESCRIBE(OfferFulfillTrigger) {
    is.A<Trigger>();
    is.Marked(Service{});
    is.On<&OfferFulfillTrigger::OnEvent>(OfferEvent::FULFILL);
}
// A trigger of its own, so that settings can choose between the events `FULFILL` and
// `FULFILL_END`.
class OfferFulfillEndTrigger final : public Trigger {
    DESCRIBED(OfferFulfillEndTrigger)
    void OnEvent() { Fire(); }
};
DESCRIBE(OfferFulfillEndTrigger) {
    is.A<Trigger>();
    is.Marked(Service{});
    is.On<&OfferFulfillEndTrigger::OnEvent>(OfferEvent::FULFILL_END);
}

}  // namespace Game
