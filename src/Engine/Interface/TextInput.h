#pragma once

#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"

namespace Engine {

/// A line that the player writes. A tap on it begins, enter or a tap elsewhere ends.
class TextInput final : public Selectable {
    DESCRIBED(TextInput)
public:
    Link<Label> Text;
    Link<SceneObject> Placeholder;  ///< shown while there is no text
    Link<SceneObject> Caret;
    int MostCharacters = 0;         ///< 0 is no limit

    /// Gets a character that is about to be added, and says what is added in its place; 0 is nothing.
    std::function<char32_t(const std::string& text, char32_t added)> Validator;

    Signal<const std::string&> OnChanged;
    Signal<const std::string&> OnSubmit;   ///< enter was pressed
    Signal<const std::string&> OnEndEdit;  ///< however it ended

    const std::string& Value() const { return _value; }
    void Set(std::string value);

    bool IsEditing() const { return _isEditing; }
    void BeginEdit();
    void EndEdit();

    void OnPointerUp(const PointerEvent& event) override;
    void OnUpdate() override;
    void OnDisabled() override;
    void OnCreated() override { Show(); }

private:
    void Add(const std::string& text);
    void Show();

    std::string _value;
    size_t _caret = 0;  // in characters
    bool _isEditing = false;
    long _beganInFrame = 0;  // what was typed in this frame was not meant for it
};

/// One of several texts, chosen from a list that opens below.
class Dropdown final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Dropdown)
public:
    std::vector<std::string> Options;
    Link<Label> Caption;
    Link<SceneObject> List;             ///< holds the rows, and is hidden until it is opened
    std::shared_ptr<const Template> Row;  ///< with a `Button` and a `Label`

    Signal<int> OnChanged;

    int Value() const { return _value; }
    void Set(int value);
    void SetOptions(std::vector<std::string> options, int value);
    void Open();
    void Close();

    void OnPointerClick(const PointerEvent&) override;
    void OnCreated() override;
    void OnUpdate() override;

private:
    int _value = 0;
    std::vector<Handle> _rows;
};

}  // namespace Engine
