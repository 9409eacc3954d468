#include "Core/Screens/Windows/UIVeilManager.h"

#include "Core/Basics/Input/EventSystemContainer.h"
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
constexpr Colour Nothing{0, 0, 0, 0};
constexpr const char* SHADE = "Shade";

/// Nobody touches the veil any more, but it is still seen to go.
void LeaveShade(const Image& veil) {
    const SceneObject& place = veil.Owner();
    SceneObject& shade = Current<Scene>().Create(SHADE, place.Parent());
    shade.SetSiblingIndex(place.SiblingIndex());
    shade.GetTransform().Stretch();
    auto& picture = shade.Add<Image>();
    picture.sprite = veil.sprite;
    picture.IsTiled = veil.IsTiled;
    picture.IsRaycastTarget = false;
    picture.colour = veil.colour;
    ColourTo(picture, Nothing, FadeTime).Then([&shade] { shade.Destroy(); });
}

}  // namespace

Handle UIVeilManager::Show(Component& window, std::optional<Colour> colour, bool isInstant) {
    _holders.push_back({++_lastNumber, &window, colour});
    Refresh(isInstant).Forget();
    return HandleOf(_lastNumber);
}

Handle UIVeilManager::Listen(std::function<void()> onClick) {
    _listeners.emplace_back(++_lastNumber, std::move(onClick));
    return HandleOf(_lastNumber);
}

/// Windows go with their scene, which may last longer than the services.
Handle UIVeilManager::HandleOf(int number) {
    return Handle([weak = std::weak_ptr(std::static_pointer_cast<UIVeilManager>(shared_from_this())), number] {
        if (const auto manager = weak.lock()) manager->Forget(number);
    });
}

void UIVeilManager::Forget(int number) {
    std::erase_if(_listeners, [=](const auto& one) { return one.first == number; });
    if (std::erase_if(_holders, [=](const Holder& one) { return one.number == number; })) Refresh(false).Forget();
}

/// The tap that opened a window must not close it again.
void UIVeilManager::OnClick() {
    if (_listeners.empty() || Current<Loop>().UnscaledTime() < _hearsFrom) return;
    const auto listener = _listeners.back().second;
    listener();
}

Task<> UIVeilManager::Create() {
    const Link<Image> veil = co_await _uiManager->CreateUI<Image>("interface/veil", UILayer::UI);
    if (!veil || _veil) co_return _uiManager->RemoveUI(veil.Get());  // another window was quicker
    _veil = veil;
    _colour = veil->colour;
    veil->colour = Nothing;
    _click = veil->Owner().Get<Button>()->OnClick.Listen([this] { OnClick(); });
}

Task<> UIVeilManager::Refresh(bool isInstant) {
    if (!_veil && !_holders.empty()) co_await Create();
    if (!_veil) co_return;
    SceneObject& veil = _veil->Owner();
    KillTweens(*_veil);
    if (SceneObject* shade = veil.Parent()->Find(SHADE)) shade->Destroy();
    if (_holders.empty()) {
        LeaveShade(*_veil);
        veil.SetActive(false);
        ColourTo(*_veil, Nothing, FadeTime);  // the next window begins with what is left of it
        co_return;
    }
    const Holder& top = _holders.back();
    veil.SetAsLastSibling();
    if (top.window && top.window->Owner().Parent() == veil.Parent())
        veil.SetSiblingIndex(top.window->Owner().SiblingIndex());
    if (!veil.IsActiveSelf()) _hearsFrom = Current<Loop>().UnscaledTime() + TimeToSee;
    veil.SetActive(true);
    const Colour colour = top.colour.value_or(_colour);
    if (isInstant)
        _veil->colour = colour;
    else
        ColourTo(*_veil, colour, FadeTime);
}

}  // namespace Core
