/*
 * Runs a window from opening to closing in one coroutine: it listens to the buttons, waits for the
 * first tap and fades out. The window is a child of the veil, so both fade and are destroyed
 * together.
 */
#include "Game/Level/Window.h"

#include "Core/Audio/IAudioManager.h"
#include "Engine/Assets/Template.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Motion/Tween.h"

namespace Game {

Task<std::string> Ask(std::string address, Link<SceneObject> canvas, std::function<void(SceneObject&)> dress) {
    const Link<SceneObject> veil = &Instantiate("game/windows/veil", canvas.Get());
    SceneObject& window = Instantiate(address, veil.Get());
    if (dress) dress(window);

    TaskSource<std::string> answer;
    std::vector<Handle> clicks;
    for (Button* button : window.GetAllInChildren<Button>()) {
        clicks.push_back(button->OnClick.Listen([answer, name = button->Owner().Name] { answer.TrySet(name); }));
    }
    PlayAudio("audio/window-open");
    auto& group = veil->GetOrAdd<CanvasGroup>();
    group.Alpha = 0;
    FadeTo(group, 1, 0.15f);
    window.GetTransform().SetLocalScale(0.8f);
    ScaleTo(window.GetTransform(), 1, 0.25f).Ease(Ease::OutBack);

    // Stops waiting if the veil is destroyed first, since no button could answer then.
    const std::string chosen = co_await answer.GetTask().Until(veil->LifeToken());
    clicks.clear();
    PlayAudio("audio/window-close");
    co_await FadeTo(group, 0, 0.15f);
    // The veil can disappear during the fade, for example with its canvas.
    if (veil) veil->Destroy();
    co_return chosen;
}

}  // namespace Game
