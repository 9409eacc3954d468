#include "Engine/Interface/TextInput.h"

#include "Engine/Text/Strings.h"

namespace Engine {

DESCRIBE(TextInput) {
    is.A<Selectable>();
    is.Stored<&TextInput::Text>("Text");
    is.Stored<&TextInput::Placeholder>("Placeholder");
    is.Stored<&TextInput::Caret>("Caret");
    is.Stored<&TextInput::MostCharacters>("MostCharacters");
    is.Stored<&TextInput::_value>("Value");
}

void TextInput::Set(std::string value) {
    if (value == _value) return;
    _value = std::move(value);
    _caret = std::min(_caret, ToCharacters(_value).size());
    Show();
    OnChanged(_value);
}

void TextInput::BeginEdit() {
    if (_isEditing || !IsUsable()) return;
    _isEditing = true;
    _beganInFrame = Current<Loop>().FrameCount();
    _caret = ToCharacters(_value).size();
    Show();
}

void TextInput::EndEdit() {
    if (!std::exchange(_isEditing, false)) return;
    Show();
    OnEndEdit(_value);
}

void TextInput::OnPointerUp(const PointerEvent& event) {
    const bool wasPressed = IsPressed();
    Selectable::OnPointerUp(event);
    if (wasPressed) BeginEdit();
}

void TextInput::OnDisabled() {
    Selectable::OnDisabled();
    EndEdit();
}

void TextInput::Add(const std::string& text) {
    for (char32_t character : ToCharacters(text)) {
        std::u32string characters = ToCharacters(_value);
        if (MostCharacters > 0 && characters.size() >= static_cast<size_t>(MostCharacters)) return;
        if (Validator) character = Validator(_value, character);
        if (character < ' ') continue;
        characters.insert(_caret++, 1, character);
        Set(ToUtf8(characters));
    }
}

void TextInput::OnUpdate() {
    if (!_isEditing || _beganInFrame == Current<Loop>().FrameCount()) return;
    Input& input = Current<Input>();
    Add(input.TypedText());
    std::u32string characters = ToCharacters(_value);
    if (input.WentDown(Key::Backspace) && _caret > 0) {
        characters.erase(--_caret, 1);
        Set(ToUtf8(characters));
    }
    if (input.WentDown(Key::Delete) && _caret < characters.size()) {
        characters.erase(_caret, 1);
        Set(ToUtf8(characters));
    }
    if (input.WentDown(Key::Left) && _caret > 0) --_caret;
    if (input.WentDown(Key::Right) && _caret < characters.size()) ++_caret;
    if (input.WentDown(Key::Home)) _caret = 0;
    if (input.WentDown(Key::End)) _caret = characters.size();
    Show();
    if (input.WentDown(Key::Enter)) {
        const Link<TextInput> self(this);
        OnSubmit(_value);
        if (self) EndEdit();
    } else if (input.WentDown(Key::Back) || input.WasPressedOutside(Owner())) {
        EndEdit();
    }
}

void TextInput::Show() {
    if (Text) {
        Text->ReadsTags = false;
        Text->Text = _value;
    }
    if (Placeholder) Placeholder->SetActive(_value.empty() && !_isEditing);
    if (!Caret) return;
    Caret->SetActive(_isEditing);
    if (!_isEditing || !Text) return;
    Caret->GetTransform().SetPosition(Text->GetTransform().ToWorld(Text->CaretAt(_caret).Center()));
}

DESCRIBE(Dropdown) {
    is.A<Selectable>();
    is.Stored<&Dropdown::Options>("Options");
    is.Stored<&Dropdown::Caption>("Caption");
    is.Stored<&Dropdown::List>("List");
    is.Stored<&Dropdown::Row>("Row");
    is.Stored<&Dropdown::_value>("Value");
}

void Dropdown::OnCreated() {
    Close();
    SetOptions(Options, _value);
}

void Dropdown::SetOptions(std::vector<std::string> options, int value) {
    Options = std::move(options);
    _value = std::clamp(value, 0, std::max(static_cast<int>(Options.size()) - 1, 0));
    if (Caption) Caption->Text = Options.empty() ? "" : Options[static_cast<size_t>(_value)];
}

void Dropdown::Set(int value) {
    const int before = _value;
    SetOptions(Options, value);
    if (_value != before) OnChanged(_value);
}

void Dropdown::Close() {
    _rows.clear();
    if (List) List->SetActive(false);
}

void Dropdown::Open() {
    if (!List || !Row) return;
    while (!List->Children().empty()) List->Children().back()->Destroy();
    for (int i = 0; i < static_cast<int>(Options.size()); ++i) {
        SceneObject& row = Row->Instantiate(List.Get());
        if (auto* label = row.GetInChildren<Label>(IncludeInactive)) label->Text = Options[static_cast<size_t>(i)];
        if (auto* button = row.GetInChildren<Button>(IncludeInactive)) {
            _rows.push_back(button->OnClick.Listen([this, i] {
                const Link<Dropdown> self(this);
                Set(i);
                if (self) Close();
            }));
        }
    }
    List->SetActive(true);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    if (List && List->IsActiveSelf()) Close();
    else Open();
}

/// A tap anywhere else closes the list.
void Dropdown::OnUpdate() {
    if (List && List->IsActiveSelf() && Current<Input>().WasPressedOutside(Owner())) Close();
}

}  // namespace Engine
