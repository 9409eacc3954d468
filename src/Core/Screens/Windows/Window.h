#pragma once

#include <optional>
#include <string>

#include "Core/Basics/Input/EventSystemContainer.h"
#include "Core/Screens/UI/UIAnimator.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/Windows/UIVeilManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Core/Widgets/Components/TouchZone.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Animator.h"

namespace Core {

class WindowManager;

/// The model of a window. Derive from it, and name the template.
class WindowModel : public UIModel {
    DESCRIBED(WindowModel)
public:
    using UIModel::UIModel;
};

/// A window that asks the player something. His first answer counts; a window that ends without one gives the last
/// resort.
template<class TAnswer> class QuestionModel : public WindowModel {
    DESCRIBED_HERE(QuestionModel) { is.template A<WindowModel>(); }

public:
    using Answer = TAnswer;
    QuestionModel(std::string assetKey, TAnswer otherwise) : WindowModel(std::move(assetKey)), _otherwise(otherwise) {}

    void Give(TAnswer answer) { _answer.TrySet(answer); }
    Task<TAnswer> Wait(CancelToken token = {}) const { return _answer.GetTask().Until(std::move(token)); }

    /// Lets him answer once more. One that has ended asks nobody, and gives the last resort again.
    void AskAgain() {
        _answer = {};
        if (CancellationToken().IsCanceled()) Give(_otherwise);
    }

protected:
    void OnDispose() override { Give(_otherwise); }

private:
    const TAnswer _otherwise;
    TaskSource<TAnswer> _answer;
};

/// How a window comes and goes. It stands on the root of its template; the common ones have it already.
class UIContainer final : public Component {
    DESCRIBED(UIContainer)
public:
    bool UseVeil = true;
    bool ListenOnVeilClick = true;   ///< a tap beside it closes it
    bool ListenOnBackButton = true;  ///< so does the back key
    std::optional<Colour> VeilColour;

    /// A tap may cost something here, or came for what it covers: it hears him only once he can have seen it.
    bool WaitsUntilSeen = false;

    /// Catches the taps beside a window without a veil, so that nothing beneath it is pressed. Where such a tap may
    /// close the window it lets them through.
    Link<Core::TouchZone> TouchZone;

    Link<SceneObject> Root;         ///< what moves; it is not seen before the window shows
    Link<Animator> WindowAnimator;  ///< plays the window's animations; or else
    Link<Core::UIAnimator> UIAnimator;
    float AnimatorShowDuration = 0.5f;
    float AnimatorHideDuration = 0.35f;
    Link<Button> Close;
    AudioReference SoundShow;  ///< where it doesn't sound like all windows
    AudioReference SoundHide;
};

/// What all windows do. Derive from `Window<Model>`, and override only what differs. A hook that is overridden calls
/// the one of its base.
///
/// Its template says what its simple buttons do: "Button": { "OnClick": ["#.Close"] }, or [{ "#.Open": "duel/info" }].
class WindowView : public UIView, public IBackButtonListener {
    DESCRIBED(WindowView)
public:
    void OnBackButton() override;

    /// Shows a window that needs no more than its template.
    void Open(const std::string& address);

protected:
    virtual void OnVeilClick();
    virtual void OnCloseClick() { Hide().Forget(); }

    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    Task<> HideInitiation(CancelToken token) override;
    void OnAwake() override;

    /// The states that its animator plays. With an empty one it is there, or gone, at once.
    virtual std::string_view ShowAnimationName() const { return "Show"; }
    virtual std::string_view HideAnimationName() const { return "Hide"; }

    /// For what a window does before it can be closed: when that fails, it closes by itself.
    Task<> HideOnFailure(Task<> work);

    UIContainer& Settings() const { return *_container; }

private:
    void Prepare() final;
    Task<> Animate(bool isShow, CancelToken token);
    void PlaySound(const AudioReference& own, const AudioReference& (IWindowSoundConfig::*usual)() const);

    UIVeilManager* _veilManager = nullptr;
    WindowManager* _windows = nullptr;
    IWindowSoundConfig* _sounds = nullptr;
    UIContainer* _container = nullptr;
    Handle _closeClick;

    Handle _veil, _veilClick, _backButton;  // until it hides, or its model ends in another way
};

/// The view of a window. This is all that one needs:
///
///     class SellModel final : public QuestionModel<bool> {
///         DESCRIBED(SellModel)
///     public:
///         explicit SellModel(Pack price) : QuestionModel("game/windows/sell", false), Price(price) {}
///         const Pack Price;
///     };
///     DESCRIBE(SellModel) { is.A<QuestionModel<bool>>(); }
///
///     class SellWindow final : public Window<SellModel> {
///         DESCRIBED(SellWindow)
///         Task<> OnInitialize() override {
///             _price->Setup(Model()->Price);
///             _yes->OnClick = [this] { Model()->Give(true); };
///             return Done();
///         }
///         Link<ItemPackView> _price;
///         Link<ClickHandler> _yes;
///     };
///     DESCRIBE(SellWindow) {
///         is.A<Window<SellModel>>();
///         is.Stored<&SellWindow::_price>("Price");
///         is.Stored<&SellWindow::_yes>("Yes");
///     }
///
///     // assets/game/windows/sell.json
///     { "template": "interface/window", "components": { "SellWindow": { "Price": "#Price", "Yes": "#Yes" } }, ... }
///
///     if (co_await _windows->Ask(std::make_shared<SellModel>(price))) Sell();
template<class TModel> using Window = UIComponent<TModel, WindowView>;

/// One that only shows what stands in its template.
///
///     _windows->Show(std::make_shared<WindowModel>("offers/film-info"));
class PlainWindow final : public Window<WindowModel> {
    DESCRIBED(PlainWindow)
};

}  // namespace Core
