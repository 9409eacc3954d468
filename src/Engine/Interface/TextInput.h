#pragma once

#include <functional>
#include <string>

#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"

namespace Engine {

/// A line that the player writes. A tap on it begins, and enter, the back key or a tap elsewhere ends. The tabulator
/// key goes on to the next line that he can write, and with shift to the one before.
class TextInput final : public Selectable {
    DESCRIBED(TextInput)
public:
    Link<Label> Text;
    Link<SceneObject> Placeholder;  ///< shown while there is no text
    Link<SceneObject> Caret;
    Link<SceneObject> WhenEditing;  ///< shown while it is written
    int MostCharacters = 0;         ///< 0 is no limit
    bool IsForNumbers = false;  ///< it begins with the old number marked, and the first key replaces or deletes that

    /// Puts a typed or pasted character into the text and moves the caret behind it, or refuses by leaving both alone.
    /// Without one, every character is taken while there is room.
    std::function<void(std::u32string& text, size_t& caret, char32_t added)> Validator;

    Signal<const std::string&> OnChanged;
    Signal<const std::string&> OnSubmit;   ///< enter was pressed
    Signal<const std::string&> OnEndEdit;  ///< however it ended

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
    void Insert(std::u32string& text, const std::string& added);
    void OnPress(Vector2 place);
    void Show();
    void ShowCaret();
    Rect PlaceOnScreen() const;
    TextInput* Next(bool isBackwards) const;

    std::string _value;
    size_t _caret = 0;       // in characters
    bool _isMarked = false;  // all of it
    float _textPlace = 0;
    Vector2 _caretSize;
    Handle _keyboard;
    Handle _presses;
    long _beganInFrame = 0;  // what was typed in this frame was not meant for it
    double _changedAt = 0;   // from when on the caret blinks
};

}  // namespace Engine
