/*
 * Edits one line of text from the key strokes of each frame. BeginEdit takes the keyboard and
 * listens for presses; while that keyboard handle is held, OnUpdate passes the strokes to Write,
 * which edits a copy of the text and stores it through Set. EndEdit gives up both handles and
 * notifies. The caret counts characters, not bytes, and must stay within the text. Listeners may
 * destroy the object, so code that goes on after notifying them checks a Link to itself first.
 */
#include "Engine/Interface/TextInput.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Native/Native.h"

namespace Engine {

DESCRIBE(TextInput) {
    is.A<Selectable>();
    is.Stored<&TextInput::Text>("Text");
    is.Stored<&TextInput::Placeholder>("Placeholder");
    is.Stored<&TextInput::Caret>("Caret");
    is.Stored<&TextInput::WhenEditing>("WhenEditing");
    is.Stored<&TextInput::MaxCharacters>("MaxCharacters");
    is.Stored<&TextInput::SelectsAll>("SelectsAll");
    is.Stored<&TextInput::_value>("Value");
    is.Stored<&TextInput::OnChanged>("OnChanged");
}

void TextInput::OnCreated() {
    if (Text) {
        // Typed text has to appear literally, even if it looks like a tag.
        Text->ReadsTags = false;
        // Show shifts the label sideways from this place, so it is read before the first call.
        _textOffset = Text->GetTransform().AnchoredPosition().x;
    }
    if (Caret) _caretSize = Caret->GetTransform().Size();
    Show();
}

void TextInput::Set(const std::string& value) {
    if (value == _value) return;
    SetSilently(value);
    OnChanged(_value);
}

void TextInput::SetSilently(const std::string& value) {
    _value = value;
    // A shorter value could leave the caret behind the end, where inserting or erasing would fail.
    _caret = std::min(_caret, ToCharacters(_value).size());
    Show();
}

// ---- Begin and end of editing --------------------------------------------------------------------------------------

Rect TextInput::ScreenArea() const {
    const Camera* camera = Camera::Of(Owner().Layer);
    if (!camera) return {};
    // Corners 0 and 2 are taken as opposite ones, which is enough to span the rectangle.
    const auto corners = GetTransform().WorldCorners();
    const Vector2 min = camera->WorldToScreen(corners[0]);
    return {min, camera->WorldToScreen(corners[2]) - min};
}

void TextInput::BeginEdit() {
    if (IsEditing() || !IsUsable()) return;
    Input& input = Current<Input>();
    _keyboard = input.AskForKeyboard(ScreenArea());
    _presses = input.OnPress.Listen([this](Vector2 point) { OnPress(point); });
    _beganInFrame = Current<Loop>().FrameCount();
    _caret = ToCharacters(_value).size();
    _isAllSelected = SelectsAll;
    Show();
}

void TextInput::EndEdit() {
    if (!IsEditing()) return;
    // IsEditing reads this handle. Releasing it first lets Show draw the idle look, and makes a
    // second EndEdit from a listener return at once.
    _keyboard.Release();
    _presses.Release();
    Show();
    OnEndEdit(_value);
}

/// Ends editing when the player presses elsewhere. Applies what was written in this frame first, so that the pressed
/// object finds the final text.
void TextInput::OnPress(Vector2 point) {
    const SceneObject* target = Current<Input>().TargetAt(point);
    // A press on this input keeps it in editing; OnPointerUp then places the caret.
    if (target && target->IsInside(Owner())) return;
    const Link<TextInput> self(this);
    // OnUpdate ignores the strokes once editing has ended, so they are written here.
    if (_beganInFrame != Current<Loop>().FrameCount()) Write(Current<Input>().Strokes());
    if (self) EndEdit();
}

void TextInput::OnPointerUp(const PointerEvent& event) {
    const bool wasPressed = IsPressed();
    Selectable::OnPointerUp(event);
    if (!wasPressed) return;
    const bool wasEditing = IsEditing();
    BeginEdit();
    // BeginEdit does nothing if the input isn't usable, so the state is checked again.
    if (!IsEditing() || !Text) return;
    _caret = Text->CharacterAt(event.PositionOn(Text->Owner()));
    _isAllSelected = SelectsAll && !wasEditing;   // the next tap places the caret
    _changedAt = Current<Loop>().UnscaledTime();  // shows the caret at once
    Show();
}

void TextInput::OnDisabled() {
    Selectable::OnDisabled();
    EndEdit();
}

/// Returns the next text input that can be edited, or null. Searches the nearest parents first, and skips text inputs
/// that are covered by something else.
TextInput* TextInput::Next(bool isBackwards) const {
    for (const SceneObject* parent = Owner().Parent(); parent; parent = parent->Parent()) {
        std::vector<TextInput*> inputs = parent->GetAllInChildren<TextInput>();
        if (isBackwards) std::ranges::reverse(inputs);
        // Puts this input first and keeps the cyclic order: from C in A B C D, the candidates are
        // D A B, or B A D backwards.
        std::ranges::rotate(inputs, std::ranges::find(inputs, this));
        for (TextInput* input : inputs | std::views::drop(1)) {
            if (!input->IsUsable()) continue;
            // Scrolls before the test below, which looks for the input at its place on the screen.
            if (auto* view = input->Owner().GetInParents<ScrollView>()) view->Show(input->Owner());
            const SceneObject* target = Current<Input>().TargetAt(input->ScreenArea().Center());
            if (target && target->IsInside(input->Owner())) return input;
        }
    }
    return nullptr;
}

// ---- Editing -------------------------------------------------------------------------------------------------------

void TextInput::Insert(std::u32string& text, const std::string& added) {
    for (const char32_t character : ToCharacters(added)) {
        // Drops control characters, so a pasted line break vanishes and "a", break, "b" becomes
        // "ab".
        if (character < ' ') continue;
        if (Validator) {
            // A validator replaces the check of MaxCharacters, and has to limit the length itself.
            Validator(text, _caret, character);
        } else if (MaxCharacters == 0 || text.size() < static_cast<size_t>(MaxCharacters)) {
            text.insert(_caret++, 1, character);
        }
        // A validator may shorten the text without moving the caret.
        _caret = std::min(_caret, text.size());
    }
}

void TextInput::OnUpdate() {
    if (!IsEditing() || _beganInFrame == Current<Loop>().FrameCount()) return;
    const Link<TextInput> self(this);  // a listener may destroy it
    Write(Current<Input>().Strokes());
    // Runs in each frame of editing, even without strokes, because the caret blinks.
    if (self) Show();
}

/// Applies a text or an editing key to the text and the caret.
void TextInput::Edit(std::u32string& text, const Input::Stroke& stroke) {
    using Key = Input::Key;
    const Key key = stroke.key;
    const std::string added = key == Key::Paste ? Current<Native>().Clipboard() : stroke.text;
    const bool deletes = key == Key::Backspace || key == Key::Delete;
    const bool moves = key == Key::Left || key == Key::Right || key == Key::Home || key == Key::End;
    // A key that neither deletes nor brings text leaves the selection alone.
    const bool replacesAll = _isAllSelected && (deletes || !added.empty());
    if (replacesAll || moves) _isAllSelected = false;
    if (replacesAll) {
        // With the text empty and the caret at 0, the deleting keys below find nothing more to
        // erase.
        text.clear();
        _caret = 0;
    }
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
        default: Insert(text, added);
    }
}

// Applies the strokes in order up to one that ends editing, and hands the rest to the next input.
// With "ab", tab and "cd" in one frame, "ab" lands here and "cd" there. Set is called once for the
// whole batch, so OnChanged is raised at most once here, before OnSubmit and OnEndEdit.
void TextInput::Write(std::span<const Input::Stroke> strokes) {
    using Key = Input::Key;
    if (strokes.empty()) return;
    _changedAt = Current<Loop>().UnscaledTime();
    std::u32string text = ToCharacters(_value);
    bool submits = false, ends = false;
    Link<TextInput> next;
    while (!strokes.empty() && !ends) {
        const Input::Stroke& stroke = strokes.front();
        strokes = strokes.subspan(1);
        switch (stroke.key) {
            case Key::Tab:
                next = Next(Current<Input>().IsDown(Key::Shift));
                // Without another input to go to, tab is ignored and editing continues.
                ends = static_cast<bool>(next);
                break;
            case Key::Enter: submits = ends = true; break;
            case Key::Back: ends = true; break;
            default: Edit(text, stroke);
        }
    }
    const Link<TextInput> self(this);
    Set(ToUtf8(text));
    if (self && submits) OnSubmit(_value);
    if (self && ends) EndEdit();
    // This is a Link, so it is also null if a listener has destroyed the next input meanwhile.
    if (!next) return;
    next->BeginEdit();
    // The next input's OnUpdate skips the frame in which editing began, so these strokes must be
    // passed on directly.
    next->Write(strokes);  // the remaining ones
}

// ---- Appearance ----------------------------------------------------------------------------------------------------

void TextInput::Show() {
    if (Placeholder) Placeholder->SetActive(_value.empty() && !IsEditing());
    if (WhenEditing) WhenEditing->SetActive(IsEditing());
    if (!Text) return;
    Text->Text = _value;

    // A text that is too long shows its beginning or, while it is edited, the part before the caret.
    Transform& transform = Text->GetTransform();
    // If the caret ends at 130 and the label's rectangle at 100, the text moves 30 to the left.
    // Both are in the label's own coordinates, so an earlier shift doesn't add up.
    const float hidden =
        IsEditing() ? std::max(Text->CaretAt(_caret).Max().x - transform.LocalRect().Max().x, 0.0f) : 0;
    transform.SetAnchoredPosition({_textOffset - hidden, transform.AnchoredPosition().y});
    ShowCaret();
}

/// Shows the caret, which blinks, or covers the whole text if it is selected.
void TextInput::ShowCaret() {
    if (!Text || !Caret) return;
    constexpr float SelectionAlpha = 0.4f;
    const bool isSelection = _isAllSelected && !_value.empty();
    // Restarts with each change: the caret is visible for the first half of every second after it,
    // and so stays visible during quick typing.
    const double blinkTime = std::fmod(Current<Loop>().UnscaledTime() - _changedAt, 1.0);
    Caret->SetActive(IsEditing() && (isSelection || blinkTime < 0.5));
    Rect rect = Text->CaretAt(isSelection ? 0 : _caret);
    Vector2 size = _caretSize;
    if (isSelection) {
        // Spans from the caret's place before the first character to the one after the last.
        rect = {rect.min, Text->CaretAt(ToCharacters(_value).size()).Max() - rect.min};
        size.x += rect.size.x;
    }
    Caret->GetTransform().SetSize(size);
    Caret->GetTransform().SetPosition(Text->GetTransform().ToWorld(rect.Center()));
    if (auto* picture = Caret->Get<Visual>()) picture->SetAlpha(isSelection ? SelectionAlpha : 1);
}

}  // namespace Engine
