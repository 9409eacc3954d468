#pragma once

#include "Core/Core.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Shows a current and a required amount as "3/5". The colour of the current amount shows whether it is enough.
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
    Link<Label> _amountText;  // by default, the one on the same object
    Colour _notEnoughColor;
    Colour _enoughColor;
    Colour _totalColor;
    int _current = 0;
    int _total = 0;
};

}  // namespace Core
