/*
 * Adds two check boxes to the cheats: one switches the analytics on or off, the other starts or
 * stops a loop that logs dummy events. The loop runs until its flag is cleared.
 */
#include <limits>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Random/Random.h"
#include "Core/Basics/ZUV.h"

namespace Core {

/// Lets testers switch the analytics off, and test them with many events.
class ZUVCheats final : public Object, public ICheatProvider {
    DESCRIBED(ZUVCheats)
    std::vector<CheatList> Cheats() override;
    Task<> Spam();

    ZUV* _zuv = nullptr;
    bool _isSpamming = false;
};
DESCRIBE(ZUVCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&ZUVCheats::_zuv>();
}

std::vector<CheatList> ZUVCheats::Cheats() {
    // Ignores the value passed in and flips the flag itself; the returned state is the new one.
    const auto spam = [this](bool) {
        _isSpamming = !_isSpamming;
        if (_isSpamming) Spam().Forget();
        return _isSpamming;
    };
    const auto change = [this](bool) { return _zuv->Switch(); };
    return {{"GNRL",
             {CheatRow("", {std::make_shared<CheatItem::Checkbox>("ZUV", _zuv->Active(), change),
                            std::make_shared<CheatItem::Checkbox>("Spam ZUV", _isSpamming, spam)})}}};
}

Task<> ZUVCheats::Spam() {
    while (_isSpamming) {
        // Limits the loop to about 100 events a second.
        co_await UnscaledDelay(0.01);
        _zuv->LogEvent("dummy", {{"payload", UnseededRandom().Next(0, std::numeric_limits<int>::max())}});
    }
}

}  // namespace Core
