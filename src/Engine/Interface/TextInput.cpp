#include "Engine/Interface/TextInput.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Input/Input.h"
#include "Engine/Native/Native.h"

namespace Engine {

DESCRIBE(TextInput) {
    is.A<Selectable>();
    is.Stored<&TextInput::Text>("Text");
    is.Stored<&TextInput::Placeholder>("Placeholder");
    is.Stored<&TextInput::Caret>("Caret");
    is.Stored<&TextInput::WhenEditing>("WhenEditing");
    is.Stored<&TextInput::MostCharacters>("MostCharacters");
    is.Stored<&TextInput::IsForNumbers>("IsForNumbers");
    is.Stored<&TextInput::_value>("Value");
    is.Stored<&TextInput::OnChanged>("OnChanged");
}

void TextInput::OnCreated() {
    if (Text) {
        Text->ReadsTags = false;
        _textPlace = Text->GetTransform().AnchoredPosition().x;
    }
    Show();
}

void TextInput::Set(const std::string& value) {
    if (value == _value) return;
    SetSilently(value);
    OnChanged(_value);
}

void TextInput::SetSilently(const std::string& value) {
    _value = value;
    _caret = std::min(_caret, ToCharacters(_value).size());
    Show();
}

void TextInput::BeginEdit() {
    if (IsEditing() || !IsUsable()) return;
    Rect place;
    if (const Camera* camera = Camera::Of(Owner().Layer)) {
        const auto corners = GetTransform().WorldCorners();
        place.min = camera->WorldToScreen(corners[0]);
        place.size = camera->WorldToScreen(corners[2]) - place.min;
    }
    _keyboard = Current<Input>().AskForKeyboard(place);
    _beganInFrame = Current<Loop>().FrameCount();
    _caret = ToCharacters(_value).size();
    Show();
}

void TextInput::EndEdit() {
    if (!IsEditing()) return;
    _keyboard.Release();
    Show();
    OnEndEdit(_value);
}

void TextInput::OnPointerUp(const PointerEvent& event) {
    const bool wasPressed = IsPressed();
    Selectable::OnPointerUp(event);
    if (!wasPressed) return;
    BeginEdit();
    if (!IsEditing() || !Text) return;
    _caret = Text->CharacterAt(event.PositionOn(Text->Owner()));
    _replaces = IsForNumbers;
    Show();
}

void TextInput::OnDisabled() {
    Selectable::OnDisabled();
    EndEdit();
}

void TextInput::Insert(std::u32string& text, const std::string& added) {
    if (!added.empty() && std::exchange(_replaces, false)) {
        text.clear();
        _caret = 0;
    }
    for (const char32_t character : ToCharacters(added)) {
        if (character < ' ') continue;
        if (Validator) {
            Validator(text, _caret, character);
        } else if (MostCharacters == 0 || text.size() < static_cast<size_t>(MostCharacters)) {
            text.insert(_caret++, 1, character);
        }
        _caret = std::min(_caret, text.size());
    }
}

void TextInput::OnUpdate() {
    if (!IsEditing() || _beganInFrame == Current<Loop>().FrameCount()) return;
    using Key = Input::Key;
    constexpr std::array Mending{Key::Backspace, Key::Delete, Key::Left, Key::Right, Key::Home, Key::End};
    std::u32string text = ToCharacters(_value);
    bool submits = false, ends = Current<Input>().WasPressedOutside(Owner());
    for (const auto& [key, typed] : Current<Input>().Strokes()) {
        _changedAt = Current<Loop>().UnscaledTime();
        _replaces &= std::ranges::count(Mending, key) == 0;
        switch (key) {
            case Key::Backspace:
                if (_caret > 0) text.erase(--_caret, 1);
                break;
            case Key::Delete:
                if (_caret < text.size()) text.erase(_caret, 1);
                break;
            case Key::Left:
                if (_caret > 0) --_caret;
                break;
            case Key::Right:
                if (_caret < text.size()) ++_caret;
                break;
            case Key::Home: _caret = 0; break;
            case Key::End: _caret = text.size(); break;
            case Key::Paste: Insert(text, Current<Native>().Clipboard()); break;
            case Key::Enter: submits = ends = true; break;
            case Key::Back: ends = true; break;
            default: Insert(text, typed);
        }
        if (ends) break;
    }
    const Link<TextInput> self(this);  // whoever listens may destroy it
    Set(ToUtf8(text));
    if (self && submits) OnSubmit(_value);
    if (self && ends)
        EndEdit();
    else if (self)
        Show();
}

void TextInput::Show() {
    if (Placeholder) Placeholder->SetActive(_value.empty() && !IsEditing());
    if (WhenEditing) WhenEditing->SetActive(IsEditing());
    if (!Text) return;
    Text->Text = _value;

    // The beginning is seen of a text that is too long; while it is written, as much as leads up to the caret.
    Transform& place = Text->GetTransform();
    const Rect caret = Text->CaretAt(_caret);
    const float hidden = IsEditing() ? std::max(caret.Max().x - place.LocalRect().Max().x, 0.0f) : 0;
    place.SetAnchoredPosition({_textPlace - hidden, place.AnchoredPosition().y});
    if (!Caret) return;
    const double rest = std::fmod(Current<Loop>().UnscaledTime() - _changedAt, 1.0);
    Caret->SetActive(IsEditing() && rest < 0.5);
    Caret->GetTransform().SetPosition(place.ToWorld(caret.Center()));
}

}  // namespace Engine
