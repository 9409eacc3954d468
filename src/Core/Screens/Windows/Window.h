#pragma once

#include <optional>
#include <string>

#include "Core/Basics/EventSystemContainer.h"
#include "Core/Screens/UI/UIAnimator.h"
#include "Core/Screens/UI/UIComponent.h"
#include "Core/Screens/Windows/UIVeilManager.h"
#include "Core/Sound/IAudioManager.h"
#include "Core/Widgets/Components/TouchZone.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Animator.h"

namespace Core {

class WindowManager;

/// Base of all models of windows. Derived classes pass on the address of their template.
class WindowModel : public UIModel {
    DESCRIBED(WindowModel)
public:
    using UIModel::UIModel;
};

/// The model of a window that asks the player a question. The first answer counts. If the window closes without one,
/// the answer is `defaultAnswer`.
template<class TAnswer> class QuestionModel : public WindowModel {
    DESCRIBED_HERE(QuestionModel) { is.template A<WindowModel>(); }

public:
    using Answer = TAnswer;
    QuestionModel(std::string assetKey, TAnswer defaultAnswer)
        : WindowModel(std::move(assetKey)), _defaultAnswer(defaultAnswer) {}

    void Give(TAnswer answer) { _answer.TrySet(answer); }
    Task<TAnswer> Wait(CancelToken token = {}) const { return _answer.GetTask().Until(std::move(token)); }

    /// Discards the answer and allows another one. If the window has already closed, the answer is `defaultAnswer`
    /// again.
    void AskAgain() {
        _answer = {};
        if (CancellationToken().IsCanceled()) Give(_defaultAnswer);
    }

protected:
    void OnDispose() override { Give(_defaultAnswer); }

private:
    const TAnswer _defaultAnswer;
    TaskSource<TAnswer> _answer;
};

/// How a window is shown and hidden. Belongs on the root of its template; the common templates of windows include it.
class UIContainer final : public Component {
    DESCRIBED(UIContainer)
public:
    bool UseVeil = true;
    bool ListenOnVeilClick = true;   ///< a tap beside the window closes it
    bool ListenOnBackButton = true;  ///< the back key closes it
    std::optional<Colour> VeilColour;

    /// Ignores taps until the player has had time to notice the window. For windows that open unexpectedly, or in which
    /// a tap may cost something.
    bool WaitsUntilSeen = false;

    /// Catches taps beside a window without a veil, so that nothing beneath it is pressed. Disabled if a tap on the
    /// veil closes the window.
    Link<Core::TouchZone> TouchZone;

    Link<SceneObject> Root;         ///< the animated part; invisible until the window is shown
    Link<Animator> WindowAnimator;  ///< plays the window's animations; without it, `UIAnimator` does
    Link<Core::UIAnimator> UIAnimator;
    float AnimatorShowDuration = 0.5f;
    float AnimatorHideDuration = 0.35f;
    Link<Button> Close;
    AudioReference SoundShow;  ///< by default, the common sound of all windows
    AudioReference SoundHide;  ///< see `SoundShow`
};

/// Common behaviour of all windows. Derive from `Window<Model>`, and override only what differs. An overridden hook
/// must call the hook of the base class.
///
/// Templates can call its methods: "Button": { "OnClick": ["#.Close"] }, or [{ "#.Open": "duel/info" }].
class WindowView : public UIView, public IBackButtonListener {
    DESCRIBED(WindowView)
public:
    void OnBackButton() override;

    /// Opens a window that needs no code of its own.
    void Open(const std::string& address);

protected:
    virtual void OnVeilClick();
    virtual void OnCloseClick() { Hide().Forget(); }

    Task<> ShowInitiation(CancelToken token) override;
    Task<> ShowCompletion(CancelToken token) override;
    Task<> HideInitiation(CancelToken token) override;
    void OnAwake() override;

    /// The states that its animator plays. If the name is empty, the window appears or disappears at once.
    virtual std::string_view ShowAnimationName() const { return "Show"; }
    virtual std::string_view HideAnimationName() const { return "Hide"; }

    /// Waits for the work, and closes the window if it fails. For work that has to finish before the player can close
    /// the window.
    Task<> HideOnFailure(Task<> work);

    UIContainer& Settings() const { return *_container; }

private:
    void Prepare() final;
    Task<> Animate(bool isShow, CancelToken token);
    void PlaySound(const AudioReference& sound, const AudioReference& (IWindowSoundConfig::*defaultSound)() const);

    UIVeilManager* _veilManager = nullptr;
    WindowManager* _windows = nullptr;
    IWindowSoundConfig* _sounds = nullptr;
    UIContainer* _container = nullptr;
    Handle _closeClick;

    Handle _veil, _veilClick, _backButton;  // held until the window is hidden or its model is destroyed
};

/// The view of a window. A complete example:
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
///     { "template": "interface/window", "size": [1080, 900],
///       "components": { "SellWindow": { "Price": "#Price", "Yes": "#Yes" } }, "children": [
///         { "template": "interface/reward", "name": "Price", "at": [540, 396] },
///         { "template": "interface/button-main", "name": "Yes", "at": [540, 694],
///           "components": { "ClickHandler": {} } } ] }
///
///     if (co_await _windows->Ask(std::make_shared<SellModel>(price))) Sell();
template<class TModel> using Window = UIComponent<TModel, WindowView>;

/// A window that only shows its template.
///
///     _windows->Show(std::make_shared<WindowModel>("offers/film-info"));
class PlainWindow final : public Window<WindowModel> {
    DESCRIBED(PlainWindow)
};

}  // namespace Core
