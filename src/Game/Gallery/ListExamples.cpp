/*
 * Puts sample content on the gallery pages: packs and players in lists, and pictures in widget
 * slots. The data is stored with the components themselves, so no game model is involved. On
 * start, each filling component hands its data to the `ListView` or `UIModuleInjector` on its own
 * object and doesn't wait for the result. The views then copy what they need from their model or
 * injection into their images and labels.
 */
#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Game/Game.h"

// Components that fill the lists on the pages of `assets/gallery`.

namespace Game {

/// Fills the list on the same object with packs.
class PacksExample final : public Component {
    DESCRIBED(PacksExample)
    Packs _packs;
    void OnStart() override { Owner().Get<ListView>()->Spawn(_packs).Forget(); }
};
DESCRIBE(PacksExample) {
    is.A<Component>();
    is.Stored<&PacksExample::_packs>("Packs");
}

// ---- A list with different templates -------------------------------------------------------------------------------

struct ExamplePlayer {
    DESCRIBED_STRUCT(ExamplePlayer)
    std::string Name;
    int Score = 0;
    // Chooses the template for this player: `PlayersExample` returns it from the selector that it
    // passes to `Spawn`, so players in one list can look different.
    std::string View;
    std::shared_ptr<const Sprite> Avatar;
};
DESCRIBE(ExamplePlayer) {
    is.Stored<&ExamplePlayer::Name>("Name");
    is.Stored<&ExamplePlayer::Score>("Score");
    is.Stored<&ExamplePlayer::View>("View");
    is.Stored<&ExamplePlayer::Avatar>("Avatar");
}

class PlayersExample final : public Component {
    DESCRIBED(PlayersExample)
    std::vector<ExamplePlayer> _players;
    void OnStart() override {
        // The empty second argument keeps the place of the optional parameter before the selector.
        Owner().Get<ListView>()->Spawn(_players, {}, [](const auto& player) { return player.View; }).Forget();
    }
};
DESCRIBE(PlayersExample) {
    is.A<Component>();
    is.Stored<&PlayersExample::_players>("Players");
}

class ExamplePlayerView final : public ListViewComponent<ExamplePlayer> {
    DESCRIBED(ExamplePlayerView)
    Task<> OnInitialize(CancelToken) override {
        // The values are copied once, here, so a later change of the model doesn't reach the view
        // by itself.
        _avatar->sprite = Model.Avatar;
        _name->Text = Model.Name;
        _score->Text = FormatDigitGrouping(Model.Score);
        return Done();
    }
    Link<Image> _avatar;
    Link<Label> _name;
    Link<Label> _score;
};
DESCRIBE(ExamplePlayerView) {
    is.A<ListViewComponent<ExamplePlayer>>();
    is.Stored<&ExamplePlayerView::_avatar>("Avatar");
    is.Stored<&ExamplePlayerView::_name>("Name");
    is.Stored<&ExamplePlayerView::_score>("Score");
}

// ---- Widgets in a slot ---------------------------------------------------------------------------------------------

struct ExampleWidgetRequest final : UIModuleInjection {
    // The base gets the number twice, as text and as a value: the first picture passes "0" and 0.
    ExampleWidgetRequest(int number, std::shared_ptr<const Sprite> picture)
        : UIModuleInjection("gallery/widget", "widgets", std::to_string(number), number), Picture(std::move(picture)) {}
    const std::shared_ptr<const Sprite> Picture;
};

class ExampleWidget final : public UIModule<ExampleWidgetRequest> {
    DESCRIBED(ExampleWidget)
    Task<> OnInitialize(CancelToken) override {
        // The picture goes to the `Image` on the widget's own object, so the template needs one
        // there.
        Owner().Get<Image>()->sprite = Injection()->Picture;
        return Done();
    }
};
DESCRIBE(ExampleWidget) { is.A<UIModule<ExampleWidgetRequest>>(); }

class WidgetsExample final : public Component {
    DESCRIBED(WidgetsExample)
    std::vector<std::shared_ptr<const Sprite>> _pictures;
    void OnStart() override {
        // Counts up from 0, so that each request of this page has a number of its own.
        int number = 0;
        for (const auto& picture : _pictures) {
            const auto request = std::make_shared<ExampleWidgetRequest>(number++, picture);
            Owner().Get<UIModuleInjector>()->Inject(request).Forget();
        }
    }
};
DESCRIBE(WidgetsExample) {
    is.A<Component>();
    is.Stored<&WidgetsExample::_pictures>("Pictures");
}

}  // namespace Game
