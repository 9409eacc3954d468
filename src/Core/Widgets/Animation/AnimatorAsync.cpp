/*
 * Turns animator parameters into awaitable waits. HandleEvent adds a wait to a list and hands out
 * its task; a matching event, a new use of the parameter or the countdown in OnUpdate later ends
 * it through Complete. The setters write to the animator first and then settle the waits, so
 * without an animator the waits still run and end by time.
 */
#include "Core/Widgets/Animation/AnimatorAsync.h"

namespace Core {

DESCRIBE(AnimatorAsync) {
    is.A<Component>();
    is.A<IAnimationEventListener>();
    is.Stored<&AnimatorAsync::_animator>("Animator");
}

void AnimatorAsync::OnCreated() {
    if (!_animator) _animator = Owner().Get<Animator>();
}

/// Completes all waits that meet the condition. They are removed from the list first, since the resumed coroutines may
/// add new ones.
template<class Condition> void AnimatorAsync::Complete(const Condition& condition) {
    std::list<AnimationEventHandler> ended;
    // The iterator moves on before the splice, because the spliced node then belongs to the other
    // list. Splicing neither copies a handler nor changes the order of completion.
    for (auto handler = _handlers.begin(); handler != _handlers.end();) {
        const auto current = handler++;
        if (condition(*current)) ended.splice(ended.end(), _handlers, current);
    }
    for (const AnimationEventHandler& handler : ended) handler.CompletionSource.TrySet();
}

void AnimatorAsync::Release(const std::string& parameter) {
    Complete([&](const AnimationEventHandler& handler) { return handler.ParameterName == parameter; });
}

void AnimatorAsync::OnAnimationEvent(const std::string& eventID) {
    Complete([&](const AnimationEventHandler& handler) { return handler.EventName == eventID; });
}

void AnimatorAsync::OnUpdate() {
    const float passed = Current<Loop>().DeltaTime();
    // The condition also counts down, so it must run exactly once per wait and update. With 0.5
    // seconds and updates of 0.2, the rest is 0.3, 0.1 and then -0.1, which completes the wait.
    Complete([&](AnimationEventHandler& handler) { return (handler.MaxDuration -= passed) < 0; });
}

void AnimatorAsync::SetTrigger(const std::string& parameter) {
    if (_animator) _animator->SetTrigger(parameter);
    Release(parameter);
}

void AnimatorAsync::SetBool(const std::string& parameter, bool value) {
    if (_animator) _animator->SetBool(parameter, value);
    Release(parameter);
}

Task<> AnimatorAsync::SetTriggerAsync(const std::string& parameter, const std::string& eventID, float duration) {
    if (_animator) _animator->SetTrigger(parameter);
    return HandleEvent(parameter, eventID, duration);
}

Task<> AnimatorAsync::SetBoolAsync(const std::string& parameter, const std::string& eventID, bool value,
                                   float duration) {
    if (_animator) _animator->SetBool(parameter, value);
    return HandleEvent(parameter, eventID, duration);
}

Task<> AnimatorAsync::HandleEvent(const std::string& parameter, const std::string& eventID, float duration) {
    // Earlier waits for this parameter must end before the new one is added, or it would be
    // completed at once too.
    Release(parameter);
    return _handlers.emplace_back(AnimationEventHandler{parameter, eventID, duration}).CompletionSource.GetTask();
}

void AnimatorAsync::Play(const std::string& state) {
    if (_animator) _animator->Play(state);
}

Task<> PlayToEnd(Animator& animator, std::string_view state, CancelToken token) {
    animator.Play(state);
    // The length is that of the current state, so it is only used if Play has really entered the
    // requested one.
    const bool hasBegun = animator.StateName() == state;
    return hasBegun ? Delay(animator.StateLength(), std::move(token)) : Done();
}

}  // namespace Core
