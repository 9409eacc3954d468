/*
 * Runs the start sequence and turns its progress, as well as the system's notifications, into
 * events on the dispatcher. `Initialize` connects the frame updates and notifications first.
 * `StartGame` then awaits each step before it dispatches the matching event, so listeners can rely
 * on that step being complete. If a step throws, the later steps and events don't happen.
 */
#include "Core/Start/Bootstrapper.h"

#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Items/Transaction.h"

namespace Core {

DESCRIBE(Bootstrapper) {
    is.A<IInitializable>();
    is.Marked(Service{});
    is.Injected<&Bootstrapper::_container, &Bootstrapper::_dispatcher, &Bootstrapper::_starter,
                &Bootstrapper::_setupManager>();
    is.Injected<&Bootstrapper::_diagnostics>(Optional);
}

void Bootstrapper::Initialize() {
    // The callbacks capture `this`, so the handles are stored as members and the subscriptions are
    // tied to this object.
    _notifications = Current<Application>().OnNotification.Listen(
        [this](Notification notification) { OnNotification(notification); });
    _updates = Current<Loop>().Every(Phase::Update, [this] { _container->Tick(); });
    _lateUpdates = Current<Loop>().Every(Phase::LateUpdate, [this] { _container->LateTick(); });
    // Comes after the subscriptions, so updates and notifications are already connected when
    // listeners react.
    _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::INITIAL));
    if (_diagnostics) _diagnostics->SetTags({{"Game.SessionGUID", NewPayload()}});
}

Task<> Bootstrapper::StartGame() {
    // Without diagnostics the scope is null, and the steps still run through `Trace`. The variable
    // keeps the scope open until the coroutine ends, also when a step fails.
    const auto scope = _diagnostics ? _diagnostics->StartScope("Bootstrapper", "StartGame", "") : nullptr;
    co_await Trace(scope.get(), "Enter", [this](IScope* child) { return _starter->Enter(child); });
    _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::STARTUP));
    // The required IDs are read only at this point, after the first state is entered and the
    // listeners of STARTUP were called.
    co_await Trace(scope.get(), "RequiredSetup",
                   [this](IScope* child) { return _setupManager->Setup(Current<RequiredSetup>().Ids, child); });
    _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::SETUPED));
    co_await Trace(scope.get(), "Start", [this](IScope* child) { return _starter->Start(child); });
    _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::STARTED));
}

void Bootstrapper::OnNotification(Notification notification) {
    // Low memory is the one case that is only logged and dispatches no event.
    switch (notification) {
        case Notification::Pause: return _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::PAUSE));
        case Notification::Resume: return _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::RESUME));
        case Notification::Focus: return _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::FOCUS));
        case Notification::Unfocus: return _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::UNFOCUS));
        case Notification::Quit: return _dispatcher->Dispatch(SignalEvent(ApplicationEventSignal::QUIT));
        case Notification::LowMemory: return Log::Info("------------------------ LOW MEMORY ------------------------");
    }
}

}  // namespace Core
