#pragma once

#include <any>
#include <functional>
#include <memory>

#include "Core/Basics/CheatList.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/TextInput.h"
#include "Engine/Interface/Toggle.h"

namespace Core {

/// The view of a control in the testers' panel.
class CheatView : public Component {
    DESCRIBED(CheatView)
public:
    using Use = std::function<void(CheatItem& item, const std::any& data)>;

    /// Creates the view from the template for this kind of control, at the end of the row.
    static CheatView& Create(const std::shared_ptr<CheatItem>& item, SceneObject& row, Use use);

    /// If the name is empty, the value is shown on the left instead.
    void ShowName(const std::string& name);

protected:
    virtual void Connect(CheatItem& item) = 0;
    void Execute(const std::any& data) const { _use(*_item, data); }

    /// Calls `show` now and after every change.
    void Follow(Signal<>& changes, std::function<void()> show);

    Link<Label> _name;
    Link<Label> _value;
    std::vector<Handle> _listening;

private:
    std::shared_ptr<CheatItem> _item;
    Use _use;
};

class CheatButtonView final : public CheatView {
    DESCRIBED(CheatButtonView)
    void Connect(CheatItem& item) override;
    Link<Button> _button;
};

class CheatTextView final : public CheatView {
    DESCRIBED(CheatTextView)
    void Connect(CheatItem& item) override;
};

class CheatCheckboxView final : public CheatView {
    DESCRIBED(CheatCheckboxView)
    void Connect(CheatItem& item) override;
    Link<Toggle> _toggle;
};

class CheatDropdownView final : public CheatView {
    DESCRIBED(CheatDropdownView)
public:
    void OnUpdate() override;

private:
    void Connect(CheatItem& item) override;
    void Refresh(const CheatItem::Dropdown& item);
    Link<Dropdown> _dropdown;
    bool _wasOpen = false;
};

/// An input field for texts and numbers. Numbers also have buttons that change them in steps.
class CheatInputView final : public CheatView {
    DESCRIBED(CheatInputView)
public:
    void OnUpdate() override {
        if (_refresh) _refresh();
    }

private:
    void Connect(CheatItem& item) override;
    template<class T> void ConnectNumber(CheatItem::Increment<T>& item);
    template<class T> void AddStep(CheatItem::Increment<T>& item, T step);

    Link<TextInput> _input;
    Link<SceneObject> _steps;
    std::shared_ptr<const Template> _step;
    std::function<void()> _refresh;  // reads the current number
    std::string _shown;              // the number in the field before the tester edits it
};

}  // namespace Core
