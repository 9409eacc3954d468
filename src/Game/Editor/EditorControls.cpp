/*
 * Implements the small controls that the editor's panels are built from: name labels, hints, sign
 * buttons, picks and number fields. Panels hold no copy of the editor's state; they listen to
 * `OnRefresh` while enabled and redraw from `Editor` each time. Clicks on signs and close buttons
 * go the other way: they only call the editor, and the look of a sign changes in its `Refresh`.
 */
#include "Game/Editor/EditorControls.h"

#include <fmt/format.h>

#include <cmath>

#include "Core/Basics/SceneExtensions.h"
#include "Engine/Basics/Strings.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Layout.h"

namespace Game {

DESCRIBE(EditorPanel) {
    is.A<Component>();
    is.Injected<&EditorPanel::Editor>();
}
DESCRIBE(Hover) {
    is.A<Component>();
    is.Stored<&Hover::_highlight>("Over");
    is.Stored<&Hover::_hint>("Hint");
    is.Stored<&Hover::_keys>("Keys");
}
DESCRIBE(SignView) {
    is.A<EditorPanel>();
    is.Stored<&SignView::_sign>("Sign");
    is.Stored<&SignView::_page>("Page");
    is.Stored<&SignView::_highlight>("On");
    is.Stored<&SignView::_icon>("Icon");
    is.Stored<&SignView::_label>("Label");
}
DESCRIBE(PageCloser) {
    is.A<Component>();
    is.Injected<&PageCloser::_editor>();
}
DESCRIBE(Pick) {
    is.A<Component>();
    is.Stored<&Pick::_highlight>("On");
    is.Stored<&Pick::_tick>("Tick");
    is.Stored<&Pick::_picture>("Picture");
}
DESCRIBE(IntValuePanel) { is.A<EditorIncrementPanel<int>>(); }
DESCRIBE(FloatValuePanel) { is.A<EditorIncrementPanel<float>>(); }

// Drops one character at a time until the text fits: "Harbour", "Harbou…", "Harbo…". It cuts
// decoded characters, not bytes, so that no UTF-8 sequence is split. If nothing fits, the ellipsis
// alone remains.
void ShowName(Label& label, const std::string& name) {
    label.Text = name;
    std::u32string part = ToCharacters(name);
    while (!part.empty() && label.PreferredSize().x * label.MinScale > label.GetTransform().Size().x) {
        part.pop_back();
        label.Text = ToUtf8(part) + "\u2026";
    }
}

// Changes made while the panel was disabled were not heard, so it redraws at once. Without a model
// there is nothing to draw yet, and the panel waits for the next `OnRefresh`.
void EditorPanel::OnEnabled() {
    _listening = Editor->OnRefresh.Listen([this] { Refresh(); });
    if (Editor->Model()) Refresh();
}

// ---- Hints ---------------------------------------------------------------------------------------------------------

void Hover::OnPointerEnter(const PointerEvent&) {
    if (_highlight) _highlight->SetActive(true);
    _enteredAt = Current<Loop>().UnscaledTime();
}

void Hover::OnPointerExit(const PointerEvent&) { Hide(); }

// Also runs when the object is disabled. Resetting the time keeps `OnUpdate` from showing the hint
// again until the pointer enters anew.
void Hover::Hide() {
    if (_highlight) _highlight->SetActive(false);
    if (_shownHint) _shownHint->Destroy();
    _enteredAt = -1;
}

void Hover::OnUpdate() {
    constexpr double HintDelay = 0.5;
    constexpr float Gap = 8;
    // If the pointer enters at 12.0, the first update at 12.5 or later creates the hint. After
    // that `_shownHint` prevents a second one.
    if (_hint.empty() || _enteredAt < 0 || _shownHint || Current<Loop>().UnscaledTime() < _enteredAt + HintDelay)
        return;
    // Climbs past nested canvases to the root one. The object must lie below a root canvas,
    // because the loop has no other end.
    SceneObject* canvas = &Owner();
    while (!canvas->Get<Canvas>() || !canvas->Get<Canvas>()->IsRoot()) canvas = canvas->Parent();
    SceneObject& hint = Instantiate("editor/hint", canvas);
    hint.Find("Text")->Get<Label>()->Text = _hint;
    for (const std::string& key : _keys) Instantiate("editor/key", &hint).GetInChildren<Label>()->Text = key;
    Current<Layouts>().Run();  // sets the size of the hint
    const Rect area = TransformBoundsTo(Owner(), *canvas), window = canvas->GetTransform().LocalRect();
    const Vector2 size = hint.GetTransform().Size();
    // Heights grow upwards, and the position is the hint's top left corner. With the window's
    // lower edge at 0 and an object from 40 to 70, a hint 30 high fits below (40 - 8 - 30 = 2) and
    // has its top at 32. One 40 high does not, so its top goes to 70 + 8 + 40 = 118.
    const bool fitsBelow = area.min.y - Gap - size.y >= window.min.y;
    hint.GetTransform().SetLocalPosition(
        {std::min(area.min.x, window.Max().x - size.x), fitsBelow ? area.min.y - Gap : area.Max().y + Gap + size.y});
    _shownHint = &hint;
}

// ---- Signs and pages -----------------------------------------------------------------------------------------------

void SignView::OnCreated() {
    _label->Text = EnumToText(_sign);
    _click = Owner().Get<Button>()->OnClick.Listen([this] { Editor->Press(_sign); });
}

void SignView::Refresh() {
    const bool isInUse = Editor->IsInUse(_sign);
    std::string name = EnumToText(_sign);
    // The addresses of the pictures are in lower case: "Select" leads to "sign-select", or
    // "sign-select-on" while in use.
    name.front() = static_cast<char>(std::tolower(name.front()));
    _icon->sprite = Current<Assets>().Load<const Sprite>("art/editor/sign-" + name + (isInUse ? "-on" : ""));
    _label->colour = isInUse ? PlainText : Colour{0.18f, 0.071f, 0.212f};
    _highlight->SetActive(isInUse);
    // Panels on the page that become enabled here refresh themselves through
    // `EditorPanel::OnEnabled`.
    if (_page) _page->SetActive(isInUse);
}

void PageCloser::OnCreated() {
    _click = Owner().Get<Button>()->OnClick.Listen([this] { _editor->ClosePage(); });
}

// ---- Choices -------------------------------------------------------------------------------------------------------

void Pick::SetPicture(const std::string& address) { _picture->sprite = Current<Assets>().Load<const Sprite>(address); }

void Pick::SetOn(bool isOn) { _highlight->SetActive(isOn); }

// Independent of `SetOn`, so a pick can be highlighted and ticked separately.
void Pick::SetTicked(bool isOn) {
    constexpr float Faded = 0.38f;
    _tick->SetActive(isOn);
    _picture->SetAlpha(isOn ? 1 : Faded);
}

// ---- Numbers -------------------------------------------------------------------------------------------------------

std::string FloatValuePanel::GetTextValue() const {
    const double tenths = std::round(static_cast<double>(Value()) * 10);  // halves are rounded away from zero
    // Small negative values round to -0.0, which would be printed with its sign. Thus -0.04 is
    // shown as "0.0", while 0.25 becomes 3 tenths and "0.3".
    return fmt::format("{:.1f}", tenths == 0 ? 0 : tenths / 10);
}

}  // namespace Game
