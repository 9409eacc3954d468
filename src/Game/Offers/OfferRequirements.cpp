/*
 * Answers conditions about a player's history with an offer, mainly from the saved offer records.
 * The condition classes hold only a reference and a period; what each one measures is decided by
 * its type. `OfferConditions` registers one answer function per type with the
 * `RequirementChecker`, and these functions run later, when a condition is checked. Most of them
 * search the `OfferProfile` with a predicate on the status, while the countdown asks the
 * `OfferManager` for the live offer.
 */
#include "Core/Basics/Time/Period.h"
#include "Game/Offers/OfferManager.h"

namespace Game {

// Conditions about the player's history with one offer.

/// Base class of conditions that measure a value of the offer that they refer to.
template<class T> class OfferRequirement : public Requirement<T> {
    DESCRIBED_HERE(OfferRequirement) {
        is.template A<Requirement<T>>();
        is.template Stored<&OfferRequirement::_reference>("Reference");
        is.template Stored<&OfferRequirement::_period>("Period");
    }

public:
    const OfferReference& Reference() const { return _reference; }
    // Only the conditions with `Count` read this; the other answers ignore it.
    Core::Period Period() const { return _period; }  ///< how long ago counted offers may have ended

private:
    OfferReference _reference;
    Core::Period _period = Core::Period::Undefined;
};

// True while a record of the offer has a status below `Timeout`, which includes `Unknown`, an
// offer not produced yet.
class RequirementOfferActive final : public OfferRequirement<bool> {
    DESCRIBED(RequirementOfferActive)
};
/// The conditions with `Timeout` measure the seconds since the last event of their kind.
class RequirementOfferProduceTimeout final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferProduceTimeout)
};
// Reads the newest record, whose display time is 0 until it is set. An offer that has begun but
// was not displayed therefore gives the whole Unix time.
class RequirementOfferDisplayTimeout final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferDisplayTimeout)
};
class RequirementOfferFulfillTimeout final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferFulfillTimeout)
};
// An offer ended by a tester (`Applied`) also counts as a success here.
class RequirementOfferSuccessTimeout final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferSuccessTimeout)
};
// An offer whose time has run out also counts as a failure here.
class RequirementOfferFailureTimeout final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferFailureTimeout)
};
/// The conditions with `Count` measure how many offers have ended within the period. For `Period::Total`,
/// `RequirementOfferCount` also includes a running offer.
class RequirementOfferCount final : public OfferRequirement<int> {
    DESCRIBED(RequirementOfferCount)
};
class RequirementOfferSuccessCount final : public OfferRequirement<int> {
    DESCRIBED(RequirementOfferSuccessCount)
};
class RequirementOfferFailureCount final : public OfferRequirement<int> {
    DESCRIBED(RequirementOfferFailureCount)
};
/// The seconds until the running offer ends; -1 if it has no end, 0 if no offer is running.
class RequirementOfferCountdown final : public OfferRequirement<int64_t> {
    DESCRIBED(RequirementOfferCountdown)
};
// The status of the newest ended offer, or `Unknown` if none has ended. A running offer does not
// hide the result of the one before it.
class RequirementOfferResult final : public OfferRequirement<OfferStatus> {
    DESCRIBED(RequirementOfferResult)
};
/// Whether the offer last ended on another day, or has never ended.
class RequirementOfferFulfillOtherDay final : public OfferRequirement<bool> {
    DESCRIBED(RequirementOfferFulfillOtherDay)
};
class RequirementOfferDisplayInSession final : public OfferRequirement<bool> {
    DESCRIBED(RequirementOfferDisplayInSession)
};

// A new condition class needs a description like these and also an answer in `AnswerConditions`.
DESCRIBE(RequirementOfferActive) {
    is.A<OfferRequirement<bool>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferProduceTimeout) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferDisplayTimeout) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferFulfillTimeout) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferSuccessTimeout) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferFailureTimeout) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferCount) {
    is.A<OfferRequirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferSuccessCount) {
    is.A<OfferRequirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferFailureCount) {
    is.A<OfferRequirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferCountdown) {
    is.A<OfferRequirement<int64_t>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferResult) {
    is.A<OfferRequirement<OfferStatus>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferFulfillOtherDay) {
    is.A<OfferRequirement<bool>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementOfferDisplayInSession) {
    is.A<OfferRequirement<bool>>();
    is.Marked(Polymorph{});
}

class OfferConditions final : public Object {
    DESCRIBED(OfferConditions)
    using Predicate = OfferProfile::Predicate;
    using Time = int64_t (OfferRecord::*)() const;

    // `IsFulfill` compares numbers: each status from `Timeout` (100) upwards counts as ended.
    static bool HasEnded(const OfferRecord& record) { return record.IsFulfill(); }
    static bool HasSucceeded(const OfferRecord& record) {
        return record.Status() == OfferStatus::Success || record.Status() == OfferStatus::Applied;
    }
    // Defined as the rest, so that an ended offer is either a success or a failure, never both.
    // `Timeout` and `Failure` land here.
    static bool HasFailed(const OfferRecord& record) { return record.IsFulfill() && !HasSucceeded(record); }

    // The registered functions keep `this`, so the service must live as long as the checker may
    // call them.
    void AnswerConditions(RequirementChecker* checker) {
        // Builds an answer that subtracts a time of the newest fitting record from now. With now =
        // 1,700,000,000 and an end at 1,699,999,400 it gives 600. Without a record it gives the
        // full 1,700,000,000, so a condition such as "at least a day ago" also holds for a player
        // who has never had the offer.
        const auto since = [this](Time time, Predicate fits) {
            return [this, time, fits = std::move(fits)](const auto& condition) {
                const OfferRecord* record = Offers().Get(condition.Reference(), fits);
                return TimeMachine::NowUnixSeconds() - (record ? (record->*time)() : 0);
            };
        };
        const auto count = [this](Predicate fits) {
            // `fits` is moved into the returned function because that function outlives this call.
            return [this, fits = std::move(fits)](const auto& condition) {
                const int64_t length = PeriodExtensions::Value(condition.Period());
                const int64_t now = TimeMachine::NowUnixSeconds();
                return Offers().Count(condition.Reference(), [&](const OfferRecord& record) {
                    // An offer that ended exactly `length` seconds ago is no longer counted. A
                    // running offer has the end time 0, so it passes only if `length` exceeds the
                    // whole Unix time. An empty `fits` must be tested first, as calling an empty
                    // `std::function` throws.
                    return now - record.FulfillTimestamp() < length && (!fits || fits(record));
                });
            };
        };
        checker->Answer<RequirementOfferActive>([this](auto& condition) {
            return Offers().Get(condition.Reference(), [](const OfferRecord& record) { return !HasEnded(record); }) !=
                   nullptr;
        });
        checker->Answer<RequirementOfferProduceTimeout>(since(&OfferRecord::ProduceTimestamp, {}));
        checker->Answer<RequirementOfferDisplayTimeout>(since(&OfferRecord::DisplayTimestamp, {}));
        checker->Answer<RequirementOfferFulfillTimeout>(since(&OfferRecord::FulfillTimestamp, HasEnded));
        checker->Answer<RequirementOfferSuccessTimeout>(since(&OfferRecord::FulfillTimestamp, HasSucceeded));
        checker->Answer<RequirementOfferFailureTimeout>(since(&OfferRecord::FulfillTimestamp, HasFailed));
        checker->Answer<RequirementOfferCount>(count({}));
        checker->Answer<RequirementOfferSuccessCount>(count(HasSucceeded));
        checker->Answer<RequirementOfferFailureCount>(count(HasFailed));
        checker->Answer<RequirementOfferCountdown>([this](auto& condition) {
            // The records hold no end time for a running offer, so the live offer is asked.
            const auto offer = _offers->TryGet(condition.Reference());
            return offer ? offer->Countdown() : 0;
        });
        checker->Answer<RequirementOfferResult>([this](auto& condition) {
            const OfferRecord* record = Offers().Get(condition.Reference(), HasEnded);
            return record ? record->Status() : OfferStatus::Unknown;
        });
        checker->Answer<RequirementOfferFulfillOtherDay>([this](auto& condition) {
            const OfferRecord* record = Offers().Get(condition.Reference(), HasEnded);
            // Compares days and not a span of 24 hours: an offer that ended just before the day
            // changed satisfies this minutes later.
            return !record || TimeMachine::DayOf(record->FulfillTimestamp()) != TimeMachine::Today();
        });
        checker->Answer<RequirementOfferDisplayInSession>([this](auto& condition) {
            // Looks beyond the newest record, so an earlier offer displayed in this session still
            // counts after another has begun. A record never displayed has the time 0.
            return Offers().Count(condition.Reference(), [](const OfferRecord& record) {
                return record.DisplayTimestamp() > PeriodExtensions::SessionTimestamp();
            }) > 0;
        });
    }

    // Fetched at each call and not kept, so that answers use the profile that the manager holds at
    // that moment.
    const OfferProfile& Offers() const { return _profile->Get<OfferProfile>(); }

    ProfileManager* _profile = nullptr;
    OfferManager* _offers = nullptr;
};
DESCRIBE(OfferConditions) {
    is.Marked(Service{});
    is.Injected<&OfferConditions::_profile, &OfferConditions::_offers>();
    is.InjectedBy<&OfferConditions::AnswerConditions>();
}

}  // namespace Game
