/*
 * Turns the controls that features offer to testers into widgets and keeps both sides in step.
 * `Create` picks a template by the item's kind, places it in a row, stores the item and the
 * callback, and then calls the virtual `Connect`, in which each kind of view binds its own widget.
 * Input travels from the widget through `Execute` to the callback. The item's state comes back
 * through `Follow`, or is read again once `Execute` has returned. Subscriptions from both
 * directions are collected in the shared `_listening`.
 */
#include "Core/Services/Testers/CheatViews.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <ranges>

#include "Core/Basics/TextExtensions.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"

namespace Core {

DESCRIBE(CheatView) {
    is.A<Component>();
    is.Stored<&CheatView::_name>("Name");
    is.Stored<&CheatView::_value>("Value");
}
DESCRIBE(CheatButtonView) {
    is.A<CheatView>();
    is.Stored<&CheatButtonView::_button>("Button");
}
DESCRIBE(CheatTextView) { is.A<CheatView>(); }
DESCRIBE(CheatCheckboxView) {
    is.A<CheatView>();
    is.Stored<&CheatCheckboxView::_toggle>("Toggle");
}
DESCRIBE(CheatDropdownView) {
    is.A<CheatView>();
    is.Stored<&CheatDropdownView::_dropdown>("Dropdown");
}
DESCRIBE(CheatInputView) {
    is.A<CheatView>();
    is.Stored<&CheatInputView::_input>("Input");
    is.Stored<&CheatInputView::_steps>("Steps");
    is.Stored<&CheatInputView::_step>("Step");
}

CheatView& CheatView::Create(const std::shared_ptr<CheatItem>& item, SceneObject& row, Use use) {
    static const std::map<std::string_view, const char*> templates{
        {"Button", "testers/button"},       {"Text", "testers/text"},   {"Checkbox", "testers/checkbox"},
        {"Dropdown", "testers/dropdown"},   {"Input", "testers/input"}, {"IncrementInt", "testers/input"},
        {"IncrementFloat", "testers/input"}};
    // Both kinds of number share the template of the text field. `at` throws for a kind that is
    // not in the map, so a new kind of control needs an entry here.
    auto& view = *Instantiate(templates.at(item->Template), &row).Get<CheatView>();
    view._item = item;
    view._use = std::move(use);
    // `Follow` shows the title immediately, so `_item` must be set by now. `Connect` comes last,
    // so that a button's label replaces the title in the same field.
    view.Follow(item->Title.OnChange, [&view] { view.ShowName(view._item->Title); });
    view.Connect(*item);
    return view;
}

/// Ignores changes after the view was destroyed. The log, for example, still changes while a scene is destroyed.
void CheatView::Follow(Signal<>& changes, std::function<void()> show) {
    // Fills the view at once, without waiting for a first change. This must happen before `show`
    // is moved into the listener.
    show();
    _listening.push_back(changes.Listen([this, show = std::move(show)] {
        if (!IsDestroyed()) show();
    }));
}

void CheatView::ShowName(const std::string& name) {
    _name->Text = name;
    _name->Owner().SetActive(!name.empty());
    // With a name, the value is aligned to 1, the right edge; without one it moves to 0, the left
    // edge.
    if (_value) _value->Alignment.x = name.empty() ? 0.0f : 1.0f;
}

void CheatButtonView::Connect(CheatItem& item) {
    auto& label = static_cast<CheatItem::Button&>(item).Label;
    Follow(label.OnChange, [this, &label] { ShowName(label); });
    _listening.push_back(_button->OnClick.Listen([this] { Execute({}); }));
}

void CheatTextView::Connect(CheatItem& item) {
    auto& value = static_cast<CheatItem::Text&>(item).Value;
    Follow(value.OnChange, [this, &value] { _value->Text = value; });
}

void CheatCheckboxView::Connect(CheatItem& item) {
    auto& box = static_cast<CheatItem::Checkbox&>(item);
    ShowName(box.Label);
    _toggle->SetSilently(box.Value);
    _listening.push_back(_toggle->OnChanged.Listen([this, &box](bool isOn) {
        Execute(isOn);
        // Shows what the item holds now rather than what was tapped, so a cheat that refused or
        // failed does not leave a wrong tick. The link is tested again because executing the cheat
        // may have destroyed this view.
        if (_toggle) _toggle->SetSilently(box.Value);
    }));
}

// ---- Choices -------------------------------------------------------------------------------------------------------

void CheatDropdownView::Refresh(const CheatItem::Dropdown& item) {
    // With the options A, B and C and the value B, the index is 1. A value that is not among the
    // options selects index 0 in the list, while the label still shows the real value.
    const auto chosen = std::ranges::find(item.Options, item.Value);
    _dropdown->SetOptions(item.Options,
                          chosen == item.Options.end() ? 0 : static_cast<int>(chosen - item.Options.begin()));
    _value->Text = item.Value;
}

void CheatDropdownView::Connect(CheatItem& item) {
    auto& choice = static_cast<CheatItem::Dropdown&>(item);
    Follow(choice.Updated, [this, &choice] { Refresh(choice); });
    _listening.push_back(_dropdown->OnChanged.Listen([this, &choice](int option) {
        Execute(option);
        if (_dropdown) Refresh(choice);
    }));
}

/// Makes the list as wide as the field, and marks the current option when the list opens.
void CheatDropdownView::OnUpdate() {
    constexpr float Shadow = 12;
    Transform& list = _dropdown->List->GetTransform();
    // The width is only adjusted while the list is closed: a field 300 wide gets a list 312 wide.
    if (!_dropdown->IsOpen()) list.SetSize({GetTransform().Size().x + Shadow, list.Size().y});
    // `exchange` returns the state of the previous update and stores the new one, which the second
    // test then reads. Only the update in which the list goes from closed to open gets past this
    // line.
    if (std::exchange(_wasOpen, _dropdown->IsOpen()) || !_wasOpen) return;
    const SceneObject& row = *_dropdown->Rows->Children()[static_cast<size_t>(_dropdown->Value())];
    row.Get<StateViewContainer>()->SetState("Chosen");
}

// ---- Texts and numbers ---------------------------------------------------------------------------------------------

void CheatInputView::Connect(CheatItem& item) {
    // Numbers are recognised by their type first; whatever remains is taken to be a text input by
    // the unchecked cast below.
    if (auto* number = dynamic_cast<CheatItem::IncrementInt*>(&item)) return ConnectNumber(*number);
    if (auto* number = dynamic_cast<CheatItem::IncrementFloat*>(&item)) return ConnectNumber(*number);
    auto& line = static_cast<CheatItem::Input&>(item);
    _input->SetSilently(line.Value);
    _steps->SetActive(false);
    _listening.push_back(_input->OnEndEdit.Listen([this, &line](const std::string& text) {
        Execute(text);
        if (_input) _input->SetSilently(line.Value);
    }));
}

template<class T> void CheatInputView::ConnectNumber(CheatItem::Increment<T>& item) {
    _input->SelectsAll = true;
    // `OnUpdate` calls this, so a number that the game changes by itself also reaches the field,
    // by way of `OnChange`.
    _refresh = [&item] { item.Refresh(); };
    const auto show = [this, &item] {
        // Leaves the field alone while the tester is typing. `_shown` keeps the exact text, so
        // that the end of the edit can tell whether anything was typed.
        if (!_input->IsEditing()) _input->SetSilently(_shown = fmt::format("{}", item.Value.Get()));
    };
    Follow(item.Value.OnChange, show);
    const auto apply = [this, &item](const std::string& text) {
        // Reads the number again first, so that the comparison is with the current one. Text that
        // is not a number is ignored, and `show` restores the field when the edit ends.
        item.Refresh();
        if (const auto number = ToNumber<T>(text); number && *number != item.Value) Execute(*number);
    };
    if (item.IsAutoApply) _listening.push_back(_input->OnChanged.Listen(apply));
    _listening.push_back(_input->OnEndEdit.Listen([this, apply, show](const std::string& text) {
        // If the field showed 5 and the game has meanwhile changed the number to 7, leaving the
        // field untouched must not write 5 back.
        if (text != _shown) apply(text);  // otherwise the tester has typed nothing
        if (_input) show();
    }));
    _steps->SetActive(!item.Steps.empty());
    // Steps of 1 and 10 give the buttons −10, −1, +1 and +10, in this order.
    for (const T step : item.Steps | std::views::reverse) AddStep(item, -step);
    for (const T step : item.Steps) AddStep(item, step);
}

template<class T> void CheatInputView::AddStep(CheatItem::Increment<T>& item, T step) {
    SceneObject& button = _step->Instantiate(_steps.Get());
    button.GetInChildren<Label>(IncludeInactive)->Text = fmt::format("{}{}", step < 0 ? "\u2212" : "+", std::abs(step));
    _listening.push_back(button.Get<Button>()->OnClick.Listen([this, &item, step] {
        // Without this, the step would be added to a number that may be out of date.
        item.Refresh();
        Execute(item.Value + step);
    }));
}

}  // namespace Core
