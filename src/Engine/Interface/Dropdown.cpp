/*
 * Shows a list of options, built from a row template each time it opens, and keeps the chosen
 * index and the caption in step. Whether the list is open is not stored but read from the children
 * of Rows, so Rows must hold nothing but the rows made by Open. While open, the list is moved from
 * the dropdown to the canvas if there is one; Close brings it back and restores its place in the
 * template.
 */
#include "Engine/Interface/Dropdown.h"

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Layout.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/Toggle.h"

namespace Engine {

DESCRIBE(Dropdown) {
    is.A<Selectable>();
    is.Stored<&Dropdown::Options>("Options");
    is.Stored<&Dropdown::Caption>("Caption");
    is.Stored<&Dropdown::List>("List");
    is.Stored<&Dropdown::Rows>("Rows");
    is.Stored<&Dropdown::Row>("Row");
    is.Stored<&Dropdown::_value>("Value");
}

void Dropdown::OnCreated() {
    SetOptions(Options, _value);
    if (!List) return;
    // Position and height are read before the list is ever opened, since PlaceList and Close
    // change or restore them later.
    _listPosition = List->GetTransform().AnchoredPosition();
    _maxHeight = List->GetTransform().Size().y;
    List->SetActive(false);
}

void Dropdown::SetOptions(std::vector<std::string> options, int value) {
    Options = std::move(options);
    // Without options the value becomes 0; with three options, 5 becomes 2.
    _value = std::clamp(value, 0, std::max(static_cast<int>(Options.size()) - 1, 0));
    if (Caption) Caption->Text = Options.empty() ? "" : Options[static_cast<size_t>(_value)];
}

void Dropdown::Set(int value) {
    const int oldValue = _value;
    SetOptions(Options, value);
    if (_value != oldValue) OnChanged(_value);
}

void Dropdown::Open() {
    if (IsOpen() || Options.empty() || !List || !Rows || !Row) return;
    for (int i = 0; i < static_cast<int>(Options.size()); ++i) {
        SceneObject& row = Row->Instantiate(Rows.Get());
        for (Label* label : row.GetAllInChildren<Label>(IncludeInactive)) label->Text = Options[static_cast<size_t>(i)];
        const auto choose = [this, i] {
            Close();
            Set(i);
        };
        if (auto* button = row.GetInChildren<Button>(IncludeInactive)) _rows.push_back(button->OnClick.Listen(choose));
        if (auto* toggle = row.GetInChildren<Toggle>(IncludeInactive)) {
            // Set before the listener is added, so that marking the chosen row does not count as a
            // choice.
            toggle->SetSilently(i == _value);
            _rows.push_back(toggle->OnChanged.Listen([choose](bool) { choose(); }));
        }
    }
    List->SetActive(true);
    PlaceList();
    auto* view = List->GetInChildren<ScrollView>();
    // Row i belongs to option i, so _value is a valid index only while the rows exist.
    if (view && IsOpen()) view->Show(*Rows->Children()[static_cast<size_t>(_value)]);
}

/// Fits the list to its rows and places it below or above the dropdown. Makes it a child of the canvas, so that it is
/// drawn over everything else and not clipped together with the dropdown.
void Dropdown::PlaceList() {
    Transform& list = List->GetTransform();
    const auto heightOf = [](const SceneObject& object) { return object.GetTransform().Size().y; };
    // An earlier opening may have shrunk the list, so it is measured at full height first. With a
    // template height of 300 and a parent of Rows that is 280 high, the margins are 20, and rows
    // of 120 give a list of 140.
    list.SetSize({list.Size().x, _maxHeight});
    Current<Layouts>().Run();
    const float margins = _maxHeight - heightOf(*Rows->Parent());
    const float height = std::min(_maxHeight, heightOf(*Rows) + margins);
    list.SetSize({list.Size().x, height});
    Current<Layouts>().Run();

    const auto* canvas = Owner().GetInParents<Canvas>();
    if (!canvas) return;
    const Rect rect = GetTransform().LocalRect();
    const Vector2 corner = list.LocalPosition() + list.LocalRect().min;
    if (canvas->GetTransform().ToLocal(GetTransform().ToWorld(corner)).y < canvas->GetTransform().LocalRect().min.y) {
        // Keeps the same gap above as below. If the dropdown reaches from -20 to 20 and the list
        // from -165 to -25, the gap is 5 and the list moves up by 190, to begin at 25.
        const float gap = rect.min.y - (corner.y + height);
        list.SetLocalPosition(list.LocalPosition() + Vector2{0, rect.Max().y + gap - corner.y});
    }
    List->SetParent(&canvas->Owner());
}

void Dropdown::Close() {
    if (!IsOpen()) return;
    _rows.clear();
    while (!Rows->Children().empty()) Rows->Children().back()->Destroy();
    List->SetActive(false);
    List->SetParent(&Owner(), false);
    List->GetTransform().SetLocalScale(1);
    List->GetTransform().SetLocalRotation(0);
    List->GetTransform().SetAnchoredPosition(_listPosition);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    if (IsOpen())
        Close();
    else
        Open();
}

void Dropdown::OnDisabled() {
    Selectable::OnDisabled();
    // The open list may be a child of the canvas and would then stay visible without its dropdown.
    Close();
}

/// A tap anywhere else closes the list.
void Dropdown::OnUpdate() {
    // The dropdown itself is excluded because OnPointerClick closes the list for it; closing it
    // here first would make that click open it again.
    if (IsOpen() && Current<Input>().WasPressedOutside(Owner()) && Current<Input>().WasPressedOutside(*List)) Close();
}

}  // namespace Engine
