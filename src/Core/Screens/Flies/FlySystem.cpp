/*
 * Passes each request to the first controller installed for its type and counts the flights in
 * progress, which holds back the pop-up queue. A request without a controller completes at once
 * and is not counted.
 */
#include "Core/Screens/Flies/FlySystem.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Scene/Scene.h"

namespace Core {

DESCRIBE(FlySystem) {
    is.A<IGameStateContainer>();
    is.A<IQueueHold>();
    is.Marked(Service{});
    is.Injected<&FlySystem::_uiManager>();
}

void FlySystem::Install(IAnimatorController& controller) {
    if (!Contains(_controllers, Link(&controller))) _controllers.emplace_back(&controller);
}

void FlySystem::Uninstall(const IAnimatorController& controller) {
    std::erase_if(_controllers, [&](const auto& other) { return other == &controller; });
}

SceneObject* FlySystem::FlightCanvas() {
    SceneObject* canvas = _uiManager->GetCanvas(UILayer::UI);
    // Creates the canvas on first use, and again if the link has become null because the old one
    // is gone.
    if (_flightCanvas || !canvas) return _flightCanvas.Get();
    _flightCanvas = &Current<Scene>().Create("Flies", canvas);
    _flightCanvas->GetTransform().Stretch();
    auto& flightCanvas = _flightCanvas->Add<Canvas>();
    flightCanvas.SortingLayer = canvas->Get<Canvas>()->SortingLayer;
    flightCanvas.SortingOrder = 100;  // above windows (0) and the counters shown over them (50)
    return _flightCanvas.Get();
}

Task<> FlySystem::Play(std::any request, CancelToken token) {
    // Ends the flight when either the caller cancels or `Clear` does. `Clear` replaces the source,
    // so later flights are not affected.
    const CancelSource end{_flying.Token(), token};
    const auto found = std::ranges::find_if(_controllers, [&](const auto& controller) {
        return controller && controller->AnimatorType() == request.type();
    });
    if (found == _controllers.end()) co_return;
    ++_count;
    // Also runs if the flight throws; a missed decrement would hold the queue back for good.
    const Finally finish([this] { --_count; });
    try {
        co_await (*found)->Play(std::move(request), end.Token());
    } catch (const Canceled&) {
    } catch (...) { Log::Exception(std::current_exception()); }
}

}  // namespace Core
