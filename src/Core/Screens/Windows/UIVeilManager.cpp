#include "Core/Screens/Windows/UIVeilManager.h"

#include "Core/Basics/EventSystemContainer.h"
#include "Engine/Interface/Button.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(UIVeilManager) {
    is.Injected<&UIVeilManager::_uiManager>();
    is.Marked(Service{});
}

namespace {

constexpr float FadeTime = 0.15f;
constexpr Colour Transparent{0, 0, 0, 0};
constexpr const char* FadingCopyName = "Shade";

/// Leaves a copy of the veil that fades out and receives no touches.
void FadeOutCopy(const Image& veil) {
    const SceneObject& original = veil.Owner();
    SceneObject& copy = Current<Scene>().Create(FadingCopyName, original.Parent());
    copy.SetSiblingIndex(original.SiblingIndex());
    copy.GetTransform().Stretch();
    auto& image = copy.Add<Image>();
    image.sprite = veil.sprite;
    image.IsTiled = veil.IsTiled;
    image.IsRaycastTarget = false;
    image.colour = veil.colour;
    ColourTo(image, Transparent, FadeTime).Then([&copy] { copy.Destroy(); });
}

}  // namespace

Handle UIVeilManager::Show(Component& window, std::optional<Colour> colour, bool isInstant) {
    _requests.push_back({++_lastNumber, &window, colour});
    Refresh(isInstant).Forget();
    return HandleOf(_lastNumber);
}

Handle UIVeilManager::Listen(std::function<void()> onClick) {
    _listeners.emplace_back(++_lastNumber, std::move(onClick));
    return HandleOf(_lastNumber);
}

/// The handle may outlive this service: windows are destroyed with their scene, which may happen later.
Handle UIVeilManager::HandleOf(int number) {
    return Handle([weak = std::weak_ptr(std::static_pointer_cast<UIVeilManager>(shared_from_this())), number] {
        if (const auto manager = weak.lock()) manager->Remove(number);
    });
}

void UIVeilManager::Remove(int number) {
    std::erase_if(_listeners, [=](const auto& listener) { return listener.first == number; });
    if (std::erase_if(_requests, [=](const Request& request) { return request.Number == number; }))
        Refresh(false).Forget();
}

/// Ignores taps just after the veil has appeared. The second tap of a double tap must not close the window that the
/// first one has opened.
void UIVeilManager::OnClick() {
    if (_listeners.empty() || Current<Loop>().UnscaledTime() < _ignoresTapsUntil) return;
    const auto listener = _listeners.back().second;
    listener();
}

Task<> UIVeilManager::Create() {
    const Link<Image> veil = co_await _uiManager->CreateUI<Image>("interface/veil", UILayer::UI);
    if (!veil || _veil) co_return _uiManager->RemoveUI(veil.Get());  // another window has created it meanwhile
    _veil = veil;
    _defaultColour = veil->colour;
    veil->colour = Transparent;
    _click = veil->Owner().Get<Button>()->OnClick.Listen([this] { OnClick(); });
}

Task<> UIVeilManager::Refresh(bool isInstant) {
    if (!_veil && !_requests.empty()) co_await Create();
    if (!_veil) co_return;
    SceneObject& veil = _veil->Owner();
    KillTweens(*_veil);
    if (SceneObject* copy = veil.Parent()->Find(FadingCopyName)) copy->Destroy();
    if (_requests.empty()) {
        FadeOutCopy(*_veil);
        veil.SetActive(false);
        ColourTo(*_veil, Transparent, FadeTime);  // a window that opens meanwhile starts from the current colour
        co_return;
    }
    const Request& top = _requests.back();
    veil.SetAsLastSibling();
    if (top.Window && top.Window->Owner().Parent() == veil.Parent())
        veil.SetSiblingIndex(top.Window->Owner().SiblingIndex());
    if (!veil.IsActiveSelf()) _ignoresTapsUntil = Current<Loop>().UnscaledTime() + SecondsToNotice;
    veil.SetActive(true);
    const Colour colour = top.Colour.value_or(_defaultColour);
    if (isInstant)
        _veil->colour = colour;
    else
        ColourTo(*_veil, colour, FadeTime);
}

}  // namespace Core
