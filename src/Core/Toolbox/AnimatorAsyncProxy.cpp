/*
 * Turns animation events into tasks that can be awaited. The commands go through `Run`, which
 * stores a task source under the event name, applies the command and returns a task. The state
 * handlers lead to `TriggerEvent`, which completes that source. Commands and waits share one map,
 * with one source for each name.
 */
#include "Core/Toolbox/AnimatorAsyncProxy.h"

namespace Core {

DESCRIBE(AnimatorAsyncProxy) {
    is.A<Component>();
    is.A<IAnimationEnterStateEventHandler>();
    is.A<IAnimationExitStateEventHandler>();
    is.Stored<&AnimatorAsyncProxy::_animator>("Animator");
}

void AnimatorAsyncProxy::OnCreated() {
    if (!_animator) _animator = Owner().Get<Engine::Animator>();
}

Task<> AnimatorAsyncProxy::Run(const std::string& eventName, const std::function<void(Engine::Animator&)>& command,
                               CancelToken token) {
    if (!_animator || !_animator->IsActive()) return Done();
    const TaskSource<> source;
    // The source is stored before the command runs, so an event raised during the command already
    // finds it.
    const auto [entry, isFirst] = _completionSources.try_emplace(eventName, source);
    if (!isFirst) std::exchange(entry->second, source).TrySet();
    // Checked again because code that awaits the replaced task may have destroyed the animator.
    if (_animator) command(*_animator);
    // The token ends this wait only; the source stays in the map until the event or the next
    // command.
    return source.GetTask().Until(std::move(token));
}

Task<> AnimatorAsyncProxy::WaitEvent(const std::string& eventName, CancelToken token) {
    // Joins the source stored for this name or creates one, so a later `Run` for the same event
    // completes this wait, too.
    return _completionSources[eventName].GetTask().Until(std::move(token));
}

void AnimatorAsyncProxy::TriggerEvent(const std::string& eventName) {
    // Removed before it is completed, so that resumed code can wait for the same name again. An
    // event without a source is not remembered.
    if (const auto taken = _completionSources.extract(eventName)) taken.mapped().TrySet();
}

Task<> AnimatorAsyncProxy::Play(const std::string& state, const std::string& eventName, int layer, CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.Play(state, layer); }, std::move(token));
}

Task<> AnimatorAsyncProxy::SetTrigger(uint32_t hash, const std::string& eventName, CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.SetTrigger(hash); }, std::move(token));
}

Task<> AnimatorAsyncProxy::SetTrigger(const std::string& parameter, const std::string& eventName, CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.SetTrigger(parameter); }, std::move(token));
}

Task<> AnimatorAsyncProxy::SetBool(const std::string& parameter, bool value, const std::string& eventName,
                                   CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.SetBool(parameter, value); }, std::move(token));
}

Task<> AnimatorAsyncProxy::SetInteger(const std::string& parameter, int value, const std::string& eventName,
                                      CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.SetInteger(parameter, value); }, std::move(token));
}

Task<> AnimatorAsyncProxy::SetFloat(const std::string& parameter, float value, const std::string& eventName,
                                    CancelToken token) {
    return Run(eventName, [&](Engine::Animator& animator) { animator.SetFloat(parameter, value); }, std::move(token));
}

}  // namespace Core
