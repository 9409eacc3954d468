#pragma once

#include "Core/Core.h"
#include "Engine/Text/Label.h"

namespace Core {

/// "3/5": how many there are of how many it takes, in a colour that tells whether that is enough.
class RequiredCounterView final : public Component {
    DESCRIBED(RequiredCounterView)
public:
    int Current() const { return _current; }
    int Total() const { return _total; }
    void Setup(int current, int total);
    void SetCurrent(int current) { Setup(current, _total); }
    void SetTotal(int total) { Setup(_current, total); }
    void OnCreated() override { Setup(_current, _total); }

private:
    Link<Label> _amountText;  // by default the one beside it
    Colour _notEnoughColor;
    Colour _enoughColor;
    Colour _totalColor;
    int _current = 0;
    int _total = 0;
};

}  // namespace Core
