#pragma once

#include <algorithm>
#include <limits>

#include "Core/Basics/Time/Period.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Profile/UserProfile.h"
#include "Game/Store/Product.h"

namespace Game {

struct Paylog {
    DESCRIBED_STRUCT(Paylog)
    std::string ProductID;
    float USD = 0;
    int64_t Timestamp = 0;  ///< Unix seconds
};

/// All payments of real money, by the products' prices in US dollars.
class PaymentProfile final : public ProfileRecord, public IProfileParameterProvider, public IClockListener {
    DESCRIBED(PaymentProfile)
public:
    const std::vector<Paylog>& Paylogs() const { return _paylogs; }
    float PaymentLST() const { return _last; }
    int64_t PaymentDate() const { return _date; }

    float GetPaymentSUM(Period period) const { return Sum(PeriodExtensions::Value(period)); }
    int GetPaymentCNT(Period period) const { return Count(PeriodExtensions::Value(period)); }
    float GetPaymentAVG(Period period) const;
    float GetPaymentMAX(Period period) const { return Max(PeriodExtensions::Value(period)); }

    void AddProduct(const Product& product, int64_t timestamp);  ///< timestamp in Unix milliseconds
    void Clear();
    void CorrectTimes(const WrongClock& clock) override;

    /// Record what was delivered, so that nothing is delivered twice when the store repeats a payment. The ID is that
    /// of the transaction once the player has the reward, and the purchase's payload once its handler has accepted it.
    bool IsDelivered(const std::string& id) const;
    void SetDelivered(const std::string& id);

    std::vector<std::pair<std::string, JsonTree>> Parameters() const override;

private:
    float Sum(int64_t seconds) const;
    float Max(int64_t seconds) const;
    int Count(int64_t seconds) const;
    std::vector<Paylog> Within(int64_t seconds) const;

    std::vector<Paylog> _paylogs;
    float _last = 0;
    float _sum = 0;
    float _max = 0;
    int _count = 0;
    int64_t _date = 0;
    std::vector<std::string> _delivered;  // only the latest ones
};

// ---- Conditions ----------------------------------------------------------------------------------------------------

/// A condition on the payments within a period until now.
template<class T> class PaymentRequirement : public Requirement<T> {
    DESCRIBED_HERE(PaymentRequirement) {
        is.template A<Requirement<T>>();
        is.template Stored<&PaymentRequirement::_period>("Period");
    }

public:
    virtual Core::Period Period() const { return _period; }
    std::string ToString() const override { return this->Parameter() + "_" + EnumToText(Period()); }

private:
    Core::Period _period = Core::Period::D30;
};

class RequirementPaymentSUM final : public PaymentRequirement<float> {
    DESCRIBED(RequirementPaymentSUM)
};
class RequirementPaymentCNT final : public PaymentRequirement<int> {
    DESCRIBED(RequirementPaymentCNT)
};
class RequirementPaymentAVG final : public PaymentRequirement<float> {
    DESCRIBED(RequirementPaymentAVG)
};
/// If it has no period, its value is also the length of the period, in seconds.
class RequirementPaymentMAX final : public PaymentRequirement<float> {
    DESCRIBED(RequirementPaymentMAX)
public:
    Core::Period Period() const override {
        const Core::Period stored = PaymentRequirement::Period();
        constexpr double Max = std::numeric_limits<int32_t>::max();
        const auto seconds = static_cast<int32_t>(std::clamp<double>(Value(), 0, Max));
        return stored == Core::Period::Undefined ? static_cast<Core::Period>(seconds) : stored;
    }
};
/// The last payment, in US dollars.
class RequirementPaymentLST final : public Requirement<float> {
    DESCRIBED(RequirementPaymentLST)
};
/// Seconds since the last payment, or if there was none, since the first start of the game.
class RequirementPaymentRealTime final : public Requirement<int64_t> {
    DESCRIBED(RequirementPaymentRealTime)
};

}  // namespace Game
