/*
 * Gives windows their common behaviour: veil, sounds, animation, and closing by button, veil or
 * back key. OnAwake reads the settings from UIContainer and makes the window invisible, and
 * Prepare registers for taps on the veil. ShowCompletion then reveals the window and takes the
 * veil and the back key, and HideInitiation gives them back before the closing animation. The
 * handlers for input only decide whether to call Hide.
 */
#include "Core/Screens/Windows/Window.h"

#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Widgets/StateViews/StateView.h"

namespace Core {

DESCRIBE(WindowModel) { is.A<UIModel>(); }
DESCRIBE(UIContainer) {
    is.A<Component>();
    is.Stored<&UIContainer::UseVeil>("UseVeil");
    is.Stored<&UIContainer::ListenOnVeilClick>("ListenOnVeilClick");
    is.Stored<&UIContainer::ListenOnBackButton>("ListenOnBackButton");
    is.Stored<&UIContainer::VeilColour>("VeilColour");
    is.Stored<&UIContainer::WaitsUntilSeen>("WaitsUntilSeen");
    is.Stored<&UIContainer::TouchZone>("TouchZone");
    is.Stored<&UIContainer::Root>("Root");
    is.Stored<&UIContainer::WindowAnimator>("Animator");
    is.Stored<&UIContainer::UIAnimator>("UIAnimator");
    is.Stored<&UIContainer::AnimatorShowDuration>("AnimatorShowDuration");
    is.Stored<&UIContainer::AnimatorHideDuration>("AnimatorHideDuration");
    is.Stored<&UIContainer::Close>("Close");
    is.Stored<&UIContainer::SoundShow>("SoundShow");
    is.Stored<&UIContainer::SoundHide>("SoundHide");
}
/// Sets the sound with which a window opens.
class StateViewWindowSound final : public StateViewOf<UIContainer, AudioReference> {
    DESCRIBED(StateViewWindowSound)
    AudioReference Read(UIContainer& target) override { return target.SoundShow; }
    void Apply(UIContainer& target, const AudioReference& sound) override { target.SoundShow = sound; }
};
DESCRIBE(StateViewWindowSound) { is.A<StateViewOf>(); }

DESCRIBE(WindowView) {
    is.A<UIView>();
    is.A<IBackButtonListener>();
    is.Injected<&WindowView::_veilManager>();
    is.Injected<&WindowView::_windows, &WindowView::_sounds>(Optional);
    is.Callable<&WindowView::OnCloseClick>("Close");
    is.Callable<&WindowView::Open>("Open");
}

DESCRIBE(PlainWindow) { is.A<Window<WindowModel>>(); }

void WindowView::OnAwake() {
    _container = &Owner().GetOrAdd<UIContainer>();
    if (!_container->Root) _container->Root = &Owner();
    if (_container->Close) _closeClick = _container->Close->OnClick.Listen([this] { OnCloseClick(); });
    // Here the veil has to receive the taps beside the window, so the touch zone must not catch
    // them first.
    if (_container->TouchZone && _container->UseVeil && _container->ListenOnVeilClick)
        _container->TouchZone->IsRaycastTarget = false;
    // A scale of 0 hides the window until ShowCompletion sets it to 1.
    _container->Root->GetTransform().SetLocalScale(0);
}

void WindowView::Prepare() {
    // The veil manager calls only its newest listener, so from here on a tap on the veil no longer
    // reaches the window beneath.
    _veilClick = _veilManager->Listen([this] { OnVeilClick(); });
    // Also covers a window whose model is destroyed without HideInitiation, which otherwise
    // releases these handles.
    Keep(Handle([this] {
        _veil.Release();
        _veilClick.Release();
        _backButton.Release();
    }));
}

// Prefers the window's own sound, then the common one. Without a sound config, a window that has
// no sound of its own stays silent.
void WindowView::PlaySound(const AudioReference& sound,
                           const AudioReference& (IWindowSoundConfig::*defaultSound)() const) {
    if (!sound.IsNull())
        PlayAudio(sound);
    else if (_sounds)
        PlayAudio((_sounds->*defaultSound)());
}

Task<> WindowView::ShowInitiation(CancelToken) {
    PlaySound(_container->SoundShow, &IWindowSoundConfig::WindowShow);
    return Done();
}

Task<> WindowView::ShowCompletion(CancelToken token) {
    // Begins before the animation and is awaited after it, so the two overlap: showing takes as
    // long as the longer one, not their sum.
    const Task<> seen = _container->WaitsUntilSeen ? IgnoreTapsUntilSeen(token) : Done();
    _container->Root->GetTransform().SetLocalScale(1);
    // Lives until the end of the coroutine, so input stays blocked during both waits below.
    const Handle blocker = EventSystemContainer::Block(ClassName());
    const bool isInstant = !_container->WindowAnimator && !_container->UIAnimator;
    if (_container->UseVeil) _veil = _veilManager->Show(*this, _container->VeilColour, isInstant);
    _backButton = Current<EventSystemContainer>().RegisterBackButtonListener(*this);
    co_await Animate(true, token);
    co_await seen;
}

Task<> WindowView::HideInitiation(CancelToken token) {
    _veilClick.Release();
    _backButton.Release();
    PlaySound(_container->SoundHide, &IWindowSoundConfig::WindowHide);
    const Handle blocker = EventSystemContainer::Block(ClassName());
    // Released before the animation, so that the veil fades out together with the window.
    _veil.Release();
    co_await Animate(false, token);
}

// The window's own animator takes precedence over UIAnimator. Its end is not observed: the task
// waits for the duration in the settings, by default 0.5 seconds to show and 0.35 to hide, so
// these have to match the animations.
Task<> WindowView::Animate(bool isShow, CancelToken token) {
    if (_container->WindowAnimator) {
        const std::string_view animation = isShow ? ShowAnimationName() : HideAnimationName();
        if (animation.empty()) {
            _container->WindowAnimator->Rebind();
            return Done();
        }
        _container->WindowAnimator->Play(animation);
        return Delay(isShow ? _container->AnimatorShowDuration : _container->AnimatorHideDuration, token);
    }
    if (!_container->UIAnimator) return Done();
    Transform& root = _container->Root->GetTransform();
    return isShow ? _container->UIAnimator->Show(root, token) : _container->UIAnimator->Hide(root, token);
}

// Passes a cancellation on to the caller without closing the window. Any other exception is logged
// and goes no further, so the caller continues as if the work had succeeded, while the window
// closes.
Task<> WindowView::HideOnFailure(Task<> work) {
    try {
        co_await work;
    } catch (const Canceled&) { throw; } catch (...) {
        Log::Exception(std::current_exception());
        Hide().Forget();
    }
}

void WindowView::Open(const std::string& address) { _windows->Show(std::make_shared<WindowModel>(address)); }

void WindowView::OnBackButton() {
    if (_container->ListenOnBackButton) Hide().Forget();
}

void WindowView::OnVeilClick() {
    // If this setting is off, the tap is still used up here and does not close an older window.
    if (_container->ListenOnVeilClick) Hide().Forget();
}

}  // namespace Core
