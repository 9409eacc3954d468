/*
 * Builds a tooltip model from the stored title, text, packs and button, and opens a view for it as
 * soon as the component starts. Parts that are left empty are skipped, so one component serves for
 * many combinations.
 */
#include "Core/Screens/Tooltips/Tooltip.h"
#include "Core/Screens/Tooltips/TooltipContents.h"
#include "Engine/Assets/Template.h"
#include "Game/Game.h"

namespace Game {

/// Shows a tooltip that stays open, so that a page of `assets/gallery` can show several at once.
class TooltipExample final : public Component {
    DESCRIBED(TooltipExample)
    void OnStart() override { Show().Forget(); }
    Task<> Show();

    LocalizationText _title;
    LocalizationText _text;
    Packs _packs;
    LocalizationText _button;
};
DESCRIBE(TooltipExample) {
    is.A<Component>();
    is.Stored<&TooltipExample::_title>("Title");
    is.Stored<&TooltipExample::_text>("Text");
    is.Stored<&TooltipExample::_packs>("Packs");
    is.Stored<&TooltipExample::_button>("Button");
}

Task<> TooltipExample::Show() {
    const auto model = std::make_shared<TooltipModel>(TooltipParameters::Of(Owner()));
    if (_title.IsValid()) model->AddContentTitleText(_title);
    if (_text.IsValid()) model->AddContentText(_text);
    if (!_packs.empty()) model->AddContentPack(_packs);
    // The size is read before `AddContent` runs, so the button gets the number of injections
    // without itself.
    if (_button.IsValid())
        model->AddContent(
            std::make_shared<TooltipContentButtonInjection>(_button, nullptr, model->Injections().size()));
    // The view becomes a sibling of this object, not a child. It is initialized with the model
    // before it is shown.
    const Link<Tooltip> view = Instantiate(model->AssetKey, Owner().Parent()).Get<Tooltip>();
    co_await view->Initialize(model);
    co_await view->Show();
}

}  // namespace Game
