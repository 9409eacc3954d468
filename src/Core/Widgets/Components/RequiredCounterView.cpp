/*
 * Writes two amounts into one label as rich text, each part in its own colour. Whichever amount
 * changes, Setup stores both and rebuilds the whole text.
 */
#include "Core/Widgets/Components/RequiredCounterView.h"

#include <fmt/format.h>

#include "Core/Basics/TextExtensions.h"

namespace Core {

DESCRIBE(RequiredCounterView) {
    is.A<Component>();
    is.Stored<&RequiredCounterView::_amountText>("AmountText");
    is.Stored<&RequiredCounterView::_notEnoughColor>("NotEnoughColor");
    is.Stored<&RequiredCounterView::_enoughColor>("EnoughColor");
    is.Stored<&RequiredCounterView::_totalColor>("TotalColor");
    is.Stored<&RequiredCounterView::_current>("Current");
    is.Stored<&RequiredCounterView::_total>("Total");
}

void RequiredCounterView::Setup(int current, int total) {
    // Stored before the label is looked up, so the amounts are kept even without one.
    _current = current;
    _total = total;
    Label* label = _amountText ? _amountText.Get() : Owner().Get<Label>();
    if (!label) return;
    // The comparison is strict: 5 of 5 already takes _enoughColor.
    label->Text = fmt::format(R"(<color="{}">{}</color><color="{}">/{}</color>)",
                              ToHexString(current < total ? _notEnoughColor : _enoughColor), current,
                              ToHexString(_totalColor), total);
}

}  // namespace Core
