#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "Core/Basics/TextExtensions.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/TextInput.h"
#include "Game/Editor/LevelEditor.h"

namespace Game {

/// The colours of normal text and of text about errors.
inline constexpr Colour PlainText{1, 0.953f, 0.871f}, WrongText{1, 0.557f, 0.447f};

/// Shows a name in the label. If it does not fit even at the smallest scale, its end is cut off.
void ShowName(Label& label, const std::string& name);

/// Base class of views of the editor's state. `Refresh` is called when the panel is enabled, and after every change.
class EditorPanel : public Component {
    DESCRIBED(EditorPanel)
public:
    void OnEnabled() override;
    void OnDisabled() override { _listening.Release(); }

protected:
    virtual void Refresh() = 0;
    LevelEditor* Editor = nullptr;

private:
    Handle _listening;
};

/// Highlights its object while the pointer is over it. After a moment, also shows a hint on what it does, and its
/// keyboard shortcuts.
class Hover final : public Component, public IPointerHoverHandler {
    DESCRIBED(Hover)
public:
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisabled() override { Hide(); }

private:
    void Hide();

    Link<SceneObject> _highlight;
    std::string _hint;
    std::vector<std::string> _keys;
    Link<SceneObject> _shownHint;
    double _enteredAt = -1;  // in seconds of `UnscaledTime`; -1 while the pointer is elsewhere
};

/// The button of an `EditorSign`. Its page, if it has one, is visible while the sign is in use.
class SignView final : public EditorPanel {
    DESCRIBED(SignView)
public:
    void OnCreated() override;
    void Refresh() override;

private:
    EditorSign _sign = EditorSign::Select;
    Link<SceneObject> _page;
    Link<SceneObject> _highlight;
    Link<Image> _icon;
    Link<Label> _label;
    Handle _click;
};

/// The close button of a page.
class PageCloser final : public Component {
    DESCRIBED(PageCloser)
public:
    void OnCreated() override;

private:
    LevelEditor* _editor = nullptr;
    Handle _click;
};

/// A button with a picture, for one of several choices.
class Pick final : public Component {
    DESCRIBED(Pick)
public:
    void SetPicture(const std::string& address);
    void SetOn(bool isOn);      ///< highlights the current choice
    void SetTicked(bool isOn);  ///< for lists with several choices: shows a tick, or fades the picture
    Signal<>& OnClick() { return Owner().Get<Button>()->OnClick; }

private:
    Link<SceneObject> _highlight;
    Link<SceneObject> _tick;
    Link<Image> _picture;
};

/// Reads a number. Returns false, and keeps the old value, unless the whole text is a finite number. Also accepts a
/// decimal comma, which some keyboards have instead of a point.
template<class T> bool ReadNumber(std::string text, T& value) {
    std::ranges::replace(text, ',', '.');
    const auto read = ToNumber<T>(text);
    if (!read || !std::isfinite(static_cast<double>(*read))) return false;
    value = *read;
    return true;
}

/// A number field with buttons to change the value in steps. Listeners of `OnValueChanged` limit the value, and pass
/// the result to `SetValue`.
template<class T> class EditorIncrementPanel : public Component {
    DESCRIBED_HERE(EditorIncrementPanel) {
        is.template A<Component>();
        is.template Stored<&EditorIncrementPanel::_input>("Input");
        is.template Stored<&EditorIncrementPanel::_down>("Down");
        is.template Stored<&EditorIncrementPanel::_up>("Up");
        is.template Stored<&EditorIncrementPanel::_step>("Step");
    }

public:
    Signal<T> OnValueChanged;  ///< raised only when the designer changes the value

    T Value() const { return _value; }
    void SetValue(T value) {
        _value = value;
        if (!_input->IsEditing()) _input->SetSilently(GetTextValue());
    }

    void OnCreated() override {
        _listening.push_back(_down->OnClick.Listen([this] { Change(_value - _step); }));
        _listening.push_back(_up->OnClick.Listen([this] { Change(_value + _step); }));
        _listening.push_back(_input->OnEndEdit.Listen([this](const std::string& text) { OnTextSubmit(text); }));
        SetValue(_value);
    }

protected:
    explicit EditorIncrementPanel(T step) : _step(step) {}
    virtual std::string GetTextValue() const = 0;

private:
    void Change(T value) {
        SetValue(value);
        OnValueChanged(value);
    }
    void OnTextSubmit(const std::string& text) {
        T value = _value;
        if (ReadNumber(text, value) && value != _value)
            Change(value);
        else
            SetValue(_value);
    }

    Link<TextInput> _input;
    Link<Button> _down;
    Link<Button> _up;
    T _step;
    T _value = 0;
    std::vector<Handle> _listening;
};

class IntValuePanel final : public EditorIncrementPanel<int> {
    DESCRIBED(IntValuePanel)
public:
    IntValuePanel() : EditorIncrementPanel(1) {}

private:
    std::string GetTextValue() const override { return std::to_string(Value()); }
};

/// Shows the value with one decimal place. The value itself keeps its precision until the field is edited.
class FloatValuePanel final : public EditorIncrementPanel<float> {
    DESCRIBED(FloatValuePanel)
public:
    FloatValuePanel() : EditorIncrementPanel(0.1f) {}

private:
    std::string GetTextValue() const override;
};

}  // namespace Game
