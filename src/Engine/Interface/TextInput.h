#pragma once

#include <functional>
#include <string>

#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"

namespace Engine {

/// A line of text that the player can edit. Editing begins with a tap, and ends with enter, the back key or a tap
/// elsewhere. The tab key continues with the next text input, shift and tab with the previous one.
class TextInput final : public Selectable {
    DESCRIBED(TextInput)
public:
    Link<Label> Text;
    Link<SceneObject> Placeholder;  ///< shown while there is no text
    Link<SceneObject> Caret;
    Link<SceneObject> WhenEditing;  ///< shown while it is edited
    int MaxCharacters = 0;          ///< 0 is no limit
    bool SelectsAll = false;        ///< editing begins with the whole text selected, so that typing replaces it

    /// Inserts a typed or pasted character into the text and moves the caret behind it, or rejects it by changing
    /// neither. Without a validator, all characters are accepted up to `MaxCharacters`.
    std::function<void(std::u32string& text, size_t& caret, char32_t added)> Validator;

    Signal<const std::string&> OnChanged;
    Signal<const std::string&> OnSubmit;   ///< enter was pressed
    Signal<const std::string&> OnEndEdit;  ///< editing has ended for any reason

    const std::string& Value() const { return _value; }
    void Set(const std::string& value);
    void SetSilently(const std::string& value);

    bool IsEditing() const { return static_cast<bool>(_keyboard); }
    void BeginEdit();
    void EndEdit();

    void OnPointerUp(const PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisabled() override;
    void OnCreated() override;

private:
    void Write(std::span<const Input::Stroke> strokes);
    void Edit(std::u32string& text, const Input::Stroke& stroke);
    void Insert(std::u32string& text, const std::string& added);
    void OnPress(Vector2 point);
    void Show();
    void ShowCaret();
    Rect ScreenArea() const;
    TextInput* Next(bool isBackwards) const;

    std::string _value;
    size_t _caret = 0;  // in characters
    bool _isAllSelected = false;
    float _textOffset = 0;
    Vector2 _caretSize;
    Handle _keyboard;
    Handle _presses;
    long _beganInFrame = 0;  // frame in which editing began; what was typed in it is ignored
    double _changedAt = 0;   // time of the last change, from which the caret blinks
};

}  // namespace Engine
