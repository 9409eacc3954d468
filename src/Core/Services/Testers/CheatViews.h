#pragma once

#include <any>
#include <functional>
#include <memory>

#include "Core/Basics/Cheats/CheatList.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/TextInput.h"
#include "Engine/Interface/Toggle.h"

namespace Core {

/// Shows one control of the testers' panel, and lets it be used.
class CheatView : public Component {
    DESCRIBED(CheatView)
public:
    using Use = std::function<void(CheatItem& item, const std::any& data)>;

    /// The view of this kind of control from its template, at the end of the row.
    static CheatView& Create(const std::shared_ptr<CheatItem>& item, SceneObject& row, Use use);

    /// Where there is none, the value stands in its place.
    void ShowName(const std::string& name);

protected:
    virtual void Connect(CheatItem& item) = 0;
    void Execute(const std::any& data) const { _use(*_item, data); }
    /// Shows what there is, now and after every change.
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

/// A line to write in, for texts and for numbers. Numbers have buttons for their steps as well.
class CheatInputView final : public CheatView {
    DESCRIBED(CheatInputView)
    void Connect(CheatItem& item) override;
    template<class T> void ConnectNumber(CheatItem::Increment<T>& item);
    template<class T> void AddStep(CheatItem::Increment<T>& item, T step);

    Link<TextInput> _input;
    Link<SceneObject> _steps;
    std::shared_ptr<const Template> _step;
};

}  // namespace Core
