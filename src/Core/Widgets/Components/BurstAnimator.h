#pragma once

#include <cstdint>

#include "Core/Core.h"
#include "Core/Texts/LocalizationModule.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Text/Label.h"

namespace Core {

/// Shows a number that counts up or down to a new value.
class BurstAnimator final : public Component {
    DESCRIBED(BurstAnimator)
public:
    void Initialize(int64_t value);                ///< shows it at once
    Tween Animate(int64_t value, float duration);  ///< counts from the current number
    void Stop() { _tweener.Kill(); }
    float Remains() const { return _tweener.Remaining(); }

private:
    void Show(int64_t value);

    Link<Label> _text;                             // by default, the one on the same object
    Link<LocalizationModule> _localizationModule;  // if set, shows its text with the number as parameter
    bool _useNumberGroups = false;                 // like 1 000 000
    int64_t _current = 0;
    Tween _tweener;
};

}  // namespace Core
