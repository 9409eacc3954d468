#include "Engine/Motion/Animator.h"

#include <algorithm>

#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Button.h"

namespace Engine {

DESCRIBE(Animator) {
    is.A<Component>();
    is.Stored<&Animator::_controller>("Controller");
    is.Stored<&Animator::Speed>("Speed");
}

void Animator::SetController(std::shared_ptr<const AnimatorController> controller) {
    Rebind();
    _controller = std::move(controller);
    Rebind();
}

void Animator::OnEnabled() {
    _everyFrame = Current<Loop>().Every(Phase::Animators, [this] {
        const Loop& loop = Current<Loop>();
        Evaluate(_entryFrame == loop.FrameCount() ? 0 : loop.DeltaTime());
    });
}

// ---- Parameters ----------------------------------------------------------------------------------------------------

float* Animator::Find(std::string_view name) {
    for (size_t i = 0; i < _parameters.size(); ++i) {
        if (_controller->parameters[i].name == name) return &_parameters[i];
    }
    Log::Warning("[Animator] {} has no parameter \"{}\"", Owner().Name, name);
    return nullptr;
}

float Animator::Get(std::string_view name) const {
    const float* value = const_cast<Animator*>(this)->Find(name);
    return value ? *value : 0;
}

void Animator::SetFloat(std::string_view name, float value) {
    if (float* parameter = Find(name)) *parameter = value;
}

void Animator::SetTrigger(uint32_t hash) {
    for (size_t i = 0; i < _parameters.size(); ++i) {
        if (Hash(_controller->parameters[i].name) == hash) return SetTrigger(_controller->parameters[i].name);
    }
    Log::Warning("[Animator] {} has no parameter with the hash {}", Owner().Name, hash);
}

void Animator::SetTrigger(std::string_view name) { SetFloat(name, 1); }
void Animator::ResetTrigger(std::string_view name) { SetFloat(name, 0); }
void Animator::SetBool(std::string_view name, bool value) { SetFloat(name, value ? 1 : 0); }
void Animator::SetInteger(std::string_view name, int value) { SetFloat(name, static_cast<float>(value)); }
bool Animator::GetBool(std::string_view name) const { return Get(name) != 0; }
int Animator::GetInteger(std::string_view name) const { return static_cast<int>(Get(name)); }
float Animator::GetFloat(std::string_view name) const { return Get(name); }

// ---- States --------------------------------------------------------------------------------------------------------

const AnimatorState* Animator::State() const {
    return _state < 0 ? nullptr : &_controller->states[static_cast<size_t>(_state)];
}

const std::string& Animator::StateName() const {
    static const std::string none;
    return State() ? State()->name : none;
}

float Animator::StateSpeed() const {
    const AnimatorState& state = *State();
    return state.speed * (state.speedParameter < 0 ? 1 : _parameters[static_cast<size_t>(state.speedParameter)]);
}

float Animator::StateLength() const { return State() && StateSpeed() > 0 ? State()->clip.length / StateSpeed() : 0; }
float Animator::NormalizedTime() const { return _playhead.NormalizedTime(); }

void Animator::Play(std::string_view state, int layer) {
    const int found = _controller && layer == 0 ? _controller->FindState(state) : -1;
    if (found >= 0) return Enter(found);
    Log::Warning("[Animator] {} has no state \"{}\" on layer {}", Owner().Name, state, layer);
}

void Animator::Evaluate(float seconds) {
    if (!_controller) return;
    if (_state < 0) Enter(0);
    if (State() && FollowTransitions()) seconds = 0;
    if (!State()) return;
    const long entries = _entries;
    RaiseAnimationEvents(Owner(), _playhead.Advance(seconds * Speed * StateSpeed()));
    if (State() && entries == _entries) FollowTransitions();
    if (State() && !IsDestroyed()) Show();
}

void Animator::Rebind() {
    const auto held = std::exchange(_held, {});
    _parameters.clear();
    _state = -1;
    _playhead = {};
    ++_entries;
    if (_controller) {
        for (const AnimatorParameter& parameter : _controller->parameters) _parameters.push_back(parameter.value);
        _held.resize(_controller->properties.size());
    }
    for (const Held& one : held) {
        if (one.isHeld && one.owner) one.Write(one.rest);
    }
}

bool Animator::Holds(const AnimatorTransition& transition) const {
    return std::ranges::all_of(transition.conditions, [&](const AnimatorTransition::Condition& condition) {
        const int parameter = condition.parameter;
        return condition.holds(parameter < 0 ? NormalizedTime() : _parameters[static_cast<size_t>(parameter)],
                               condition.limit);
    });
}

/// Returns whether the transition depends on triggers, and resets these if `isUsed`.
bool Animator::UseTriggers(const AnimatorTransition& transition, bool isUsed) {
    bool hasTriggers = false;
    for (const AnimatorTransition::Condition& condition : transition.conditions) {
        const auto parameter = static_cast<size_t>(condition.parameter);
        if (condition.parameter < 0 || _controller->parameters[parameter].kind != AnimatorParameter::Kind::Trigger)
            continue;
        hasTriggers = true;
        if (isUsed) _parameters[parameter] = 0;
    }
    return hasTriggers;
}

/// Returns whether any transition was followed. Several may follow at once; an endless cycle goes on in the next frame.
bool Animator::FollowTransitions() {
    for (size_t hops = 0; hops <= _controller->states.size(); ++hops) {
        const AnimatorTransition* next = nullptr;
        for (const AnimatorTransition& transition : State()->transitions) {
            if (!next && Holds(transition)) next = &transition;
        }
        for (const AnimatorTransition& transition : _controller->transitions) {
            if (next || !Holds(transition)) continue;
            const bool isNews = transition.target != _state || UseTriggers(transition, false);
            if (isNews) next = &transition;
        }
        if (!next) return hops > 0;
        UseTriggers(*next, true);
        Enter(next->target);
        if (IsDestroyed() || _state < 0) return true;
    }
    return true;
}

void Animator::Enter(int state) {
    const auto controller = _controller;  // keeps it alive, as a callback may set another one
    const AnimatorState* left = State();
    const AnimatorState& entered = controller->states[static_cast<size_t>(state)];
    _state = state;
    _playhead = Playhead(entered.clip, entered.clip.isLooping);
    _isSettled = false;
    _entryFrame = Current<Loop>().FrameCount();
    const long entry = ++_entries;
    Hold(entered);
    if (left) {
        for (const auto& behaviour : left->behaviours) behaviour->OnExit(*this, *left);
    }
    for (const auto& behaviour : entered.behaviours) {
        if (entry == _entries) behaviour->OnEnter(*this, entered);
    }
}

// ---- Animated properties -------------------------------------------------------------------------------------------

void Animator::Held::Read(Value& value) const {
    const auto* transform = static_cast<const Transform*>(place);
    const auto scale = [&] {
        const auto* button = transform->Owner().Get<Selectable>();
        return button ? button->RestingScale() : transform->LocalScale();
    };
    switch (kind) {
        case Unknown: return;
        case X: value = transform->LocalPosition().x; return;
        case Y: value = transform->LocalPosition().y; return;
        case Angle: value = transform->LocalRotation(); return;
        case ScaleX: value = scale().x; return;
        case ScaleY: value = scale().y; return;
        case Active: value = transform->Owner().IsActiveSelf(); return;
        case Alpha:
        case Member: std::visit([&]<class T>(T& found) { found = *static_cast<const T*>(place); }, value);
    }
}

void Animator::Held::Write(const Value& value) const {
    auto* transform = static_cast<Transform*>(place);
    switch (kind) {
        case Unknown: return;
        case X: return transform->SetLocalPosition({std::get<float>(value), transform->LocalPosition().y});
        case Y: return transform->SetLocalPosition({transform->LocalPosition().x, std::get<float>(value)});
        case Angle: return transform->SetLocalRotation(std::get<float>(value));
        case ScaleX: return transform->SetLocalScale({std::get<float>(value), transform->LocalScale().y});
        case ScaleY: return transform->SetLocalScale({transform->LocalScale().x, std::get<float>(value)});
        case Active: return transform->Owner().SetActive(std::get<bool>(value));
        case Alpha:
        case Member: std::visit([&]<class T>(const T& wanted) { *static_cast<T*>(place) = wanted; }, value);
    }
}

void Animator::Bind(Held& held, const AnimatorController::Property& property) const {
    struct PlaceProperty {
        std::string_view name;
        Held::Kind kind;
        Value sample;
    };
    static const PlaceProperty ofPlaces[] = {
        {"x", Held::X, 0.0f},           {"y", Held::Y, 0.0f},           {"angle", Held::Angle, 0.0f},
        {"scaleX", Held::ScaleX, 0.0f}, {"scaleY", Held::ScaleY, 0.0f}, {"active", Held::Active, false},
    };
    static const std::pair<Type, Value> ofMembers[] = {
        {TypeOf<float>(), 0.0f},
        {TypeOf<Vector2>(), Vector2()},
        {TypeOf<Colour>(), Colour()},
        {TypeOf<bool>(), false},
        {TypeOf<std::shared_ptr<const Sprite>>(), std::shared_ptr<const Sprite>()},
    };

    SceneObject* object = property.part.empty() ? &Owner() : Owner().Find(property.part);
    if (!object) return;
    for (const auto& [name, kind, sample] : ofPlaces) {
        if (property.name != name || property.type != sample.index()) continue;
        held = {.kind = kind, .owner = object, .place = &object->GetTransform(), .rest = sample};
        return;
    }
    if (property.name == "alpha" && property.type == 0) {
        if (auto* group = object->Get<CanvasGroup>()) {
            held = {.kind = Held::Alpha, .owner = group, .place = &group->Alpha};
        } else if (auto* visual = object->Get<Visual>()) {
            held = {.kind = Held::Alpha, .owner = visual, .place = &visual->colour.a};
        }
        return;
    }
    const std::string_view name = property.name;
    const size_t point = name.find('.');
    const std::string_view className = point == std::string::npos ? "" : name.substr(0, point);
    const std::string_view memberName = point == std::string::npos ? name : name.substr(point + 1);
    for (const auto& component : object->Components()) {
        if (!className.empty() && component->ClassName() != className) continue;
        const auto member = component->GetClass().FindMember(memberName, component->Address());
        const auto& [type, sample] = ofMembers[property.type];
        if (!member || member.info->type != type) continue;
        void* place = member.info->address(member.owner);
        held = {.kind = Held::Member, .owner = component.get(), .place = place, .rest = sample};
        return;
    }
}

/// Stores the original values of newly animated properties, and restores those that are no longer animated.
void Animator::Hold(const AnimatorState& state) {
    for (Held& held : _held) held.isWanted = false;
    for (const AnimatorState::Move& move : state.moves) _held[move.property].isWanted = true;
    for (size_t i = 0; i < _held.size(); ++i) {
        if (_held[i].isHeld == _held[i].isWanted) continue;
        if (std::exchange(_held[i].isHeld, _held[i].isWanted)) {
            if (_held[i].owner) _held[i].Write(_held[i].rest);
            continue;
        }
        const auto& [part, name, type] = _controller->properties[i];
        if (!_held[i].owner) Bind(_held[i], _controller->properties[i]);
        if (!_held[i].owner) Log::Warning("[Animator] {} has no property \"{}\" at \"{}\"", Owner().Name, name, part);
        _held[i].isHeld = true;
        _held[i].Read(_held[i].rest);
    }
}

void Animator::Show() {
    if (_isSettled) return;
    _isSettled = _playhead.IsOver();
    const float time = _playhead.Time();
    for (const AnimatorState::Move& move : State()->moves) {
        const Held& held = _held[move.property];
        if (!held.owner) continue;
        std::visit(
            [&]<class T>(const Keyframes<T>& values) {
                if constexpr (std::is_same_v<T, float>) {
                    const float rest = std::get<float>(held.rest), value = values.At(time);
                    if (held.kind == Held::Member)
                        held.Write(value);
                    else if (held.kind == Held::X || held.kind == Held::Y || held.kind == Held::Angle)
                        held.Write(rest + value);
                    else
                        held.Write(rest * value);
                } else if constexpr (Interpolable<T>) {
                    held.Write(values.At(time));
                } else {
                    held.Write(values.Before(time).value);
                }
            },
            move.values);
    }
}

}  // namespace Engine
