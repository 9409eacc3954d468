#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "Core/Basics/Extensions/TextExtensions.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/TextInput.h"
#include "Game/Editor/LevelEditor.h"

namespace Game {

/// Letters, and those that tell what is wrong.
inline constexpr Colour PlainText{1, 0.953f, 0.871f}, WrongText{1, 0.557f, 0.447f};

/// Designers give long names. What doesn't fit into the label, however small, is left out.
void ShowName(Label& label, const std::string& name);

/// What shows a part of the editor's state. It is up to date whenever it is seen.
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

/// Lights up what the pointer is over. After a while it tells what that does, and which keys do the same.
class Hover final : public Component, public IPointerHoverHandler {
    DESCRIBED(Hover)
public:
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisabled() override { Hide(); }

private:
    void Hide();

    Link<SceneObject> _over;
    std::string _hint;
    std::vector<std::string> _keys;
    Link<SceneObject> _shownHint;
    double _since = -1;  // the pointer came at this time
};

/// A sign at a post, and the page that it opens.
class SignView final : public EditorPanel {
    DESCRIBED(SignView)
public:
    void OnCreated() override;
    void Refresh() override;

private:
    EditorSign _sign = EditorSign::Select;
    Link<SceneObject> _page;
    Link<SceneObject> _on;
    Link<Image> _icon;
    Link<Label> _label;
    Handle _click;
};

/// The cross of a page.
class PageCloser final : public Component {
    DESCRIBED(PageCloser)
public:
    void OnCreated() override;

private:
    LevelEditor* _editor = nullptr;
    Handle _click;
};

/// One of many pictures to choose.
class Pick final : public Component {
    DESCRIBED(Pick)
public:
    void SetPicture(const std::string& address);
    void SetOn(bool isOn);      ///< the one in hand
    void SetTicked(bool isOn);  ///< one of several
    Signal<>& OnClick() { return Owner().Get<Button>()->OnClick; }

private:
    Link<SceneObject> _on;
    Link<SceneObject> _tick;
    Link<Image> _picture;
};

/// The whole text must be a number, with a point, or a comma as some keyboards have it.
template<class T> bool ReadNumber(std::string text, T& value) {
    std::ranges::replace(text, ',', '.');
    const auto read = ToNumber<T>(text);
    if (!read || !std::isfinite(static_cast<double>(*read))) return false;
    value = *read;
    return true;
}

/// A number that one steps through or writes. Whoever listens sets its limits, and shows what became of it.
template<class T> class EditorIncrementPanel : public Component {
    DESCRIBED_HERE(EditorIncrementPanel) {
        is.template A<Component>();
        is.template Stored<&EditorIncrementPanel::_input>("Input");
        is.template Stored<&EditorIncrementPanel::_down>("Down");
        is.template Stored<&EditorIncrementPanel::_up>("Up");
        is.template Stored<&EditorIncrementPanel::_step>("Step");
    }

public:
    Signal<T> OnValueChanged;  ///< the designer has changed it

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

/// Shows one decimal, and keeps them all.
class FloatValuePanel final : public EditorIncrementPanel<float> {
    DESCRIBED(FloatValuePanel)
public:
    FloatValuePanel() : EditorIncrementPanel(0.1f) {}

private:
    std::string GetTextValue() const override;
};

}  // namespace Game
