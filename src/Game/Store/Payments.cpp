/*
 * Records payments in the profile and computes figures from them for parameters and conditions.
 * `AddProduct` updates running totals and also appends to a log. Figures for a period are
 * recomputed from that log at each call, through `Within`. The IDs of delivered payments are a
 * separate list, which the statistics don't use. Times are kept in Unix seconds.
 */
#include "Game/Store/Payments.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Player/Profile/ProfileManager.h"

namespace Game {

DESCRIBE(Paylog) {
    is.Stored<&Paylog::ProductID>("ProductID");
    is.Stored<&Paylog::USD>("USD");
    is.Stored<&Paylog::Timestamp>("Timestamp");
}
DESCRIBE(PaymentProfile) {
    is.A<ProfileRecord>();
    is.A<IProfileParameterProvider>();
    is.A<IClockListener>();
    is.Marked(Polymorph{});
    is.Stored<&PaymentProfile::_paylogs>("Paylogs");
    is.Stored<&PaymentProfile::_last>("PaymentLST");
    is.Stored<&PaymentProfile::_sum>("PaymentSUM");
    is.Stored<&PaymentProfile::_max>("PaymentMAX");
    is.Stored<&PaymentProfile::_count>("PaymentCNT");
    is.Stored<&PaymentProfile::_date>("PaymentDate");
    is.Stored<&PaymentProfile::_delivered>("Delivered");
}
DESCRIBE(RequirementPaymentSUM) {
    is.A<PaymentRequirement<float>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementPaymentCNT) {
    is.A<PaymentRequirement<int>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementPaymentAVG) {
    is.A<PaymentRequirement<float>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementPaymentMAX) {
    is.A<PaymentRequirement<float>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementPaymentLST) {
    is.A<Requirement<float>>();
    is.Marked(Polymorph{});
}
DESCRIBE(RequirementPaymentRealTime) {
    is.A<Requirement<int64_t>>();
    is.Marked(Polymorph{});
}

// ---- Payments ------------------------------------------------------------------------------------------------------

void PaymentProfile::AddProduct(const Product& product, int64_t timestamp) {
    // Converts milliseconds to whole seconds, so 5999 becomes 5. The log entry below uses the
    // result, so this must come first.
    _date = timestamp / TimeMachine::SECOND_IN_MS;
    _paylogs.push_back({product.ID, product.USD, _date});
    _last = product.USD;
    _sum += product.USD;
    _max = std::max(_max, product.USD);
    ++_count;
    SetDirty();
}

// Keeps `_delivered`, so that a payment which the store repeats is still recognized afterwards.
void PaymentProfile::Clear() {
    _paylogs.clear();
    _last = _sum = _max = 0;
    _count = 0;
    _date = 0;
    SetDirty();
}

void PaymentProfile::CorrectTimes(const WrongClock& clock) {
    // A time in the future would give a negative age and count in every period until the clock
    // caught up. With a current time of 1000, a payment at 5000 is moved to 1000 and ages normally
    // from there; earlier ones stay as they are.
    for (Paylog& payment : _paylogs) payment.Timestamp = std::min(payment.Timestamp, clock.Now);
    _date = std::min(_date, clock.Now);
}

bool PaymentProfile::IsDelivered(const std::string& id) const { return Contains(_delivered, id); }

void PaymentProfile::SetDelivered(const std::string& id) {
    constexpr size_t Limit = 500;  // enough, since the store only repeats what was never acknowledged
    // Does not look for duplicates, so callers check `IsDelivered` first. Transactions and
    // payloads share the limit: a purchase that records both uses two of the 500 entries. The
    // 501st entry pushes out the oldest.
    _delivered.push_back(id);
    if (_delivered.size() > Limit) _delivered.erase(_delivered.begin());
    SetDirty();
}

// ---- Statistics ----------------------------------------------------------------------------------------------------

std::vector<Paylog> PaymentProfile::Within(int64_t seconds) const {
    std::vector<Paylog> payments;
    const int64_t now = TimeMachine::NowUnixSeconds();
    // The start of the period is excluded. At time 1000 with a length of 100, a payment at 901
    // counts and one at 900 does not.
    std::ranges::copy_if(_paylogs, std::back_inserter(payments),
                         [&](const Paylog& payment) { return now - payment.Timestamp < seconds; });
    return payments;
}

int PaymentProfile::Count(int64_t seconds) const { return static_cast<int>(Within(seconds).size()); }

float PaymentProfile::Sum(int64_t seconds) const {
    float sum = 0;
    for (const Paylog& payment : Within(seconds)) sum += payment.USD;
    return sum;
}

float PaymentProfile::Max(int64_t seconds) const {
    // Also the result if there are no payments in the period.
    float max = 0;
    for (const Paylog& payment : Within(seconds)) max = std::max(max, payment.USD);
    return max;
}

float PaymentProfile::GetPaymentAVG(Period period) const {
    const int count = GetPaymentCNT(period);
    // Without payments the division would be 0 / 0, which is not a number. Payments of 2 and 4
    // dollars give 3.
    return count == 0 ? 0 : GetPaymentSUM(period) / static_cast<float>(count);
}

std::vector<std::pair<std::string, JsonTree>> PaymentProfile::Parameters() const {
    // Rounds to cents as a double, because a float such as 4.99 would otherwise appear as
    // 4.98999977. Multiplied by 100 it rounds to 499, and the division gives 4.99.
    const auto usd = [](float amount) { return std::round(static_cast<double>(amount) * 100) / 100; };
    // The first four come from the running totals, while the averages and the 30-day figures are
    // computed from the log.
    return {{"payment_lst", usd(_last)},
            {"payment_sum", usd(_sum)},
            {"payment_max", usd(_max)},
            {"payment_cnt", _count},
            {"payment_avg", usd(GetPaymentAVG(Period::Total))},
            {"payment_sum_d30", usd(GetPaymentSUM(Period::D30))},
            {"payment_max_d30", usd(GetPaymentMAX(Period::D30))},
            {"payment_cnt_d30", GetPaymentCNT(Period::D30)},
            {"payment_avg_d30", usd(GetPaymentAVG(Period::D30))},
            {"payment_realtime", TimeMachine::NowUnixSeconds() - _date}};
}

// ---- Conditions ----------------------------------------------------------------------------------------------------

class PaymentConditions final : public Object {
    DESCRIBED(PaymentConditions)
    void AnswerConditions(RequirementChecker* checker) {
        // Turns a getter into an answer for the checker. The getter is captured by value, since
        // the answer is used after this method has returned. The profile is read anew for each
        // check, so later payments count.
        const auto withinPeriod = [this](auto figure) {
            return [this, figure](const auto& condition) { return (Payments().*figure)(condition.Period()); };
        };
        checker->Answer<RequirementPaymentSUM>(withinPeriod(&PaymentProfile::GetPaymentSUM));
        checker->Answer<RequirementPaymentCNT>(withinPeriod(&PaymentProfile::GetPaymentCNT));
        checker->Answer<RequirementPaymentAVG>(withinPeriod(&PaymentProfile::GetPaymentAVG));
        // `Period` is virtual, which matters here: a condition without a period and with the value
        // 3600 asks for the highest payment of the last 3600 seconds.
        checker->Answer<RequirementPaymentMAX>(withinPeriod(&PaymentProfile::GetPaymentMAX));
        checker->Answer<RequirementPaymentLST>([this](auto&) { return Payments().PaymentLST(); });
        checker->Answer<RequirementPaymentRealTime>([this](auto&) {
            // Without payments the date is 0, so the profile's timestamp is the later one. If that
            // is 1000 and the time is 1500, the answer is 500; after a payment at 1200 it is 300.
            return TimeMachine::NowUnixSeconds() - std::max(Payments().PaymentDate(), _profile->Timestamp());
        });
    }
    const PaymentProfile& Payments() const { return _profile->Get<PaymentProfile>(); }
    ProfileManager* _profile = nullptr;
};
DESCRIBE(PaymentConditions) {
    is.Marked(Service{});
    is.Injected<&PaymentConditions::_profile>();
    // Registers the answers when the checker is injected; nothing in the class calls this method
    // itself.
    is.InjectedBy<&PaymentConditions::AnswerConditions>();
}

}  // namespace Game
