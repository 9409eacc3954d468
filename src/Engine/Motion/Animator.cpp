/*
 * Plays the states of a controller on the properties of scene objects. In each frame, `Evaluate`
 * follows transitions, advances the playhead, raises the clip's events, follows transitions again
 * and writes the animated values. Entering a state decides which properties are animated and
 * records or restores their original values, on which relative animation builds. Callbacks can
 * change the state or the controller in the middle of this, so `_entries` is compared before and
 * after them to notice it.
 */
#include "Engine/Motion/Animator.h"

#include <algorithm>

#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Button.h"

namespace Engine {

// Of the animator's own fields, only these two are stored. `Rebind` sets up the parameters,
// properties and state, reached from `OnCreated` through `SetController`.
DESCRIBE(Animator) {
    is.A<Component>();
    is.Stored<&Animator::_controller>("Controller");
    is.Stored<&Animator::Speed>("Speed");
}

// The first `Rebind` restores the properties while the old controller is still set, the second
// prepares parameters and properties for the new one. With a null controller, both lists end up
// empty.
void Animator::SetController(std::shared_ptr<const AnimatorController> controller) {
    Rebind();
    _controller = std::move(controller);
    Rebind();
}

void Animator::OnEnabled() {
    _everyFrame = Current<Loop>().Every(Phase::Animators, [this] {
        const Loop& loop = Current<Loop>();
        // A state entered earlier in this frame, for example by `Play` in `Update`, is shown from
        // its start instead of already being advanced by a whole frame.
        Evaluate(_entryFrame == loop.FrameCount() ? 0 : loop.DeltaTime());
    });
}

// ---- Parameters ----------------------------------------------------------------------------------------------------

float* Animator::Find(std::string_view name) {
    // The values have the same indices as the controller's parameters. Without a controller the
    // list is empty, so the null pointer is not used.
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
// All kinds of parameters are stored as float, so integers are exact only up to 16777216;
// `GetInteger` cuts off fractions, so 2.9 reads as 2.
void Animator::SetInteger(std::string_view name, int value) { SetFloat(name, static_cast<float>(value)); }
bool Animator::GetBool(std::string_view name) const { return Get(name) != 0; }
int Animator::GetInteger(std::string_view name) const { return static_cast<int>(Get(name)); }

// ---- States --------------------------------------------------------------------------------------------------------

const AnimatorState* Animator::State() const {
    return _state < 0 ? nullptr : &_controller->states[static_cast<size_t>(_state)];
}

const std::string& Animator::StateName() const {
    // Needed because a reference is returned, which must stay valid when there is no state.
    static const std::string none;
    return State() ? State()->name : none;
}

// Requires a current state. A state speed of 2 with a parameter value of 0.5 gives 1; `Speed` of
// the animator is not included.
float Animator::StateSpeed() const {
    const AnimatorState& state = *State();
    return state.speed * (state.speedParameter < 0 ? 1 : _parameters[static_cast<size_t>(state.speedParameter)]);
}

float Animator::StateLength() const { return State() && StateSpeed() > 0 ? State()->clip.length / StateSpeed() : 0; }
float Animator::NormalizedTime() const { return _playhead.NormalizedTime(); }

void Animator::Play(std::string_view state, int layer) {
    // A missing controller, another layer and an unknown name all end in the warning, and the
    // current state continues.
    const int found = _controller && layer == 0 ? _controller->FindState(state) : -1;
    if (found >= 0) return Enter(found);
    Log::Warning("[Animator] {} has no state \"{}\" on layer {}", Owner().Name, state, layer);
}

void Animator::Evaluate(float seconds) {
    if (!_controller) return;
    if (_state < 0) Enter(0);
    // A state just entered by a transition starts at 0, so the time of this frame is not added to
    // it.
    if (State() && FollowTransitions()) seconds = 0;
    if (!State()) return;
    // Listeners may call `Play` or `Rebind`. Then the transitions are left for the next
    // evaluation, but a state entered by the listener is still applied below.
    const long entries = _entries;
    RaiseAnimationEvents(Owner(), _playhead.Advance(seconds * Speed * StateSpeed()));
    // The second check lets a condition on the normalized time take effect in the same frame in
    // which the clip reaches it.
    if (State() && entries == _entries) FollowTransitions();
    if (State() && !IsDestroyed()) ApplyState();
}

// Resets everything before it writes the original values, so code that reacts to a write already
// finds the animator reset. The state of -1 makes the next `Evaluate` enter the first state.
// `OnExit` is not called for the state that is left.
void Animator::Rebind() {
    const auto oldProperties = std::exchange(_properties, {});
    _parameters.clear();
    _state = -1;
    _playhead = {};
    // Also counts as a change of state, so that a running `Evaluate` or `Enter` notices the reset.
    ++_entries;
    if (_controller) {
        for (const AnimatorParameter& parameter : _controller->parameters) _parameters.push_back(parameter.value);
        _properties.resize(_controller->properties.size());
    }
    for (const BoundProperty& property : oldProperties) {
        if (property.isAnimated && property.owner) property.Write(property.original);
    }
}

bool Animator::Holds(const AnimatorTransition& transition) const {
    // Without conditions this is true, so such a transition is followed at once. A negative
    // parameter stands for the normalized time, where a limit of 1 means one full pass of the
    // clip.
    return std::ranges::all_of(transition.conditions, [&](const AnimatorTransition::Condition& condition) {
        const int parameter = condition.parameter;
        return condition.holds(parameter < 0 ? NormalizedTime() : _parameters[static_cast<size_t>(parameter)],
                               condition.limit);
    });
}

/// Returns whether any transition was followed. Several may follow at once; an endless cycle continues in the next
/// frame.
bool Animator::FollowTransitions() {
    const auto isTrigger = [this](const AnimatorTransition::Condition& condition) {
        const int parameter = condition.parameter;
        return parameter >= 0 &&
               _controller->parameters[static_cast<size_t>(parameter)].kind == AnimatorParameter::Kind::Trigger;
    };
    // Bounds the number of transitions per call: with 3 states, at most 4 are followed, which ends
    // cycles whose conditions keep holding.
    for (size_t count = 0; count <= _controller->states.size(); ++count) {
        const AnimatorTransition* next = nullptr;
        // The state's own transitions take precedence over those of the controller, and within
        // each list the first that holds wins.
        for (const AnimatorTransition& transition : State()->transitions) {
            if (!next && Holds(transition)) next = &transition;
        }
        for (const AnimatorTransition& transition : _controller->transitions) {
            if (next || !Holds(transition)) continue;
            // Only a trigger restarts the current state, since other conditions may hold for many frames.
            if (transition.target != _state || std::ranges::any_of(transition.conditions, isTrigger))
                next = &transition;
        }
        if (!next) return count > 0;
        // Only the triggers of the followed transition are used up. This happens before `Enter`,
        // so a trigger that a callback sets again is kept.
        for (const AnimatorTransition::Condition& condition : next->conditions) {
            if (isTrigger(condition)) _parameters[static_cast<size_t>(condition.parameter)] = 0;
        }
        Enter(next->target);
        // A callback may have destroyed the animator or called `Rebind`, after which there is no
        // state to continue from.
        if (IsDestroyed() || _state < 0) return true;
    }
    return true;
}

void Animator::Enter(int state) {
    const auto controller = _controller;  // keeps it alive, as a callback may set another one
    const AnimatorState* oldState = State();
    const AnimatorState& newState = controller->states[static_cast<size_t>(state)];
    // State, playhead and entry count are set before the callbacks, so `OnExit` already sees the
    // new state as the current one, and a nested `Play` is not overwritten afterwards.
    _state = state;
    _playhead = Playhead(newState.clip, newState.clip.isLooping);
    _isSettled = false;
    _entryFrame = Current<Loop>().FrameCount();
    const long entry = ++_entries;
    SelectProperties(newState);
    if (oldState) {
        for (const auto& behaviour : oldState->behaviours) behaviour->OnExit(*this, *oldState);
    }
    for (const auto& behaviour : newState.behaviours) {
        // If a callback has entered another state meanwhile, the remaining behaviours of this one
        // are no longer told that it begins.
        if (entry == _entries) behaviour->OnEnter(*this, newState);
    }
}

// ---- Animated properties -------------------------------------------------------------------------------------------

void Animator::BoundProperty::Read(Value& value) const {
    const auto* transform = static_cast<const Transform*>(address);
    const auto scale = [&] {
        // The scale of a `Selectable` can differ from its resting scale at this moment, and the
        // original must be the latter.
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
        // The type to copy is the one that `value` already holds, which is why `Bind` puts a
        // sample of the right type into `original`.
        case Member: std::visit([&]<class T>(T& result) { result = *static_cast<const T*>(address); }, value);
    }
}

// The value must hold the type that belongs to the kind, otherwise `std::get` throws. Position and
// scale are written one axis at a time and keep the other.
void Animator::BoundProperty::Write(const Value& value) const {
    auto* transform = static_cast<Transform*>(address);
    switch (kind) {
        case Unknown: return;
        case X: return transform->SetLocalPosition({std::get<float>(value), transform->LocalPosition().y});
        case Y: return transform->SetLocalPosition({transform->LocalPosition().x, std::get<float>(value)});
        case Angle: return transform->SetLocalRotation(std::get<float>(value));
        case ScaleX: return transform->SetLocalScale({std::get<float>(value), transform->LocalScale().y});
        case ScaleY: return transform->SetLocalScale({transform->LocalScale().x, std::get<float>(value)});
        case Active: return transform->Owner().SetActive(std::get<bool>(value));
        case Alpha:
        case Member: std::visit([&]<class T>(const T& newValue) { *static_cast<T*>(address) = newValue; }, value);
    }
}

// Looks for the property on the object itself, then as alpha, then among the members of its
// components. If nothing fits, `bound` is left unchanged, which the caller recognizes by the null
// owner.
void Animator::Bind(BoundProperty& bound, const AnimatorController::Property& property) const {
    struct ObjectProperty {
        std::string_view name;
        BoundProperty::Kind kind;
        Value sample;
    };
    static const ObjectProperty ofObjects[] = {
        {"x", BoundProperty::X, 0.0f},           {"y", BoundProperty::Y, 0.0f},
        {"angle", BoundProperty::Angle, 0.0f},   {"scaleX", BoundProperty::ScaleX, 0.0f},
        {"scaleY", BoundProperty::ScaleY, 0.0f}, {"active", BoundProperty::Active, false},
    };
    // Indexed by `property.type`, so the order must be the same as in `Value`.
    static const std::pair<Type, Value> ofMembers[] = {
        {TypeOf<float>(), 0.0f},
        {TypeOf<Vector2>(), Vector2()},
        {TypeOf<Colour>(), Colour()},
        {TypeOf<bool>(), false},
        {TypeOf<std::shared_ptr<const Sprite>>(), std::shared_ptr<const Sprite>()},
    };

    SceneObject* object = property.part.empty() ? &Owner() : Owner().Find(property.part);
    if (!object) return;
    for (const auto& [name, kind, sample] : ofObjects) {
        if (property.name != name || property.type != sample.index()) continue;
        bound = {.kind = kind, .owner = object, .address = &object->GetTransform(), .original = sample};
        return;
    }
    if (property.name == "alpha" && property.type == 0) {
        // A `CanvasGroup` takes precedence over a `Visual` on the same object.
        if (auto* group = object->Get<CanvasGroup>()) {
            bound = {.kind = BoundProperty::Alpha, .owner = group, .address = &group->Alpha};
        } else if (auto* visual = object->Get<Visual>()) {
            bound = {.kind = BoundProperty::Alpha, .owner = visual, .address = &visual->colour.a};
        }
        return;
    }
    const std::string_view name = property.name;
    const size_t point = name.find('.');
    // "Door.width" is split into the class "Door" and the member "width". Without a point, the
    // first component that has such a member of the right type is used.
    const std::string_view className = point == std::string::npos ? "" : name.substr(0, point);
    const std::string_view memberName = point == std::string::npos ? name : name.substr(point + 1);
    for (const auto& component : object->Components()) {
        if (!className.empty() && component->ClassName() != className) continue;
        const auto member = component->GetClass().FindMember(memberName, component->Address());
        const auto& [type, sample] = ofMembers[property.type];
        if (!member || member.info->type != type) continue;
        void* address = member.info->address(member.owner);
        bound = {.kind = BoundProperty::Member, .owner = component.get(), .address = address, .original = sample};
        return;
    }
}

/// Stores the original values of newly animated properties, and restores those that are no longer animated.
void Animator::SelectProperties(const AnimatorState& state) {
    for (BoundProperty& bound : _properties) bound.isInState = false;
    for (const AnimatorState::Channel& channel : state.channels) _properties[channel.property].isInState = true;
    for (size_t i = 0; i < _properties.size(); ++i) {
        BoundProperty& bound = _properties[i];
        // If the previous state animated it too, the original is kept. Reading it again would
        // record a value from the middle of the animation.
        if (bound.isAnimated == bound.isInState) continue;
        if (!bound.isInState) {
            bound.isAnimated = false;
            if (bound.owner) bound.Write(bound.original);
            continue;
        }
        const AnimatorController::Property& property = _controller->properties[i];
        if (!bound.owner) Bind(bound, property);
        // A property that is not found still counts as animated, so directly following states that
        // use it do not repeat the warning.
        if (!bound.owner) {
            Log::Warning("[Animator] {} has no property \"{}\" at \"{}\"", Owner().Name, property.name, property.part);
        }
        // `Bind` replaces the whole struct and thereby clears both flags, so they are set again
        // here.
        bound.isAnimated = bound.isInState = true;
        bound.Read(bound.original);
    }
}

void Animator::ApplyState() {
    if (_isSettled) return;
    // The end of the clip is still written once in this call. Later calls return early, so other
    // code can then change the properties without being overwritten.
    _isSettled = _playhead.IsOver();
    const float time = _playhead.Time();
    for (const AnimatorState::Channel& channel : State()->channels) {
        const BoundProperty& bound = _properties[channel.property];
        if (!bound.owner) continue;
        std::visit(
            [&]<class T>(const Keyframes<T>& values) {
                if constexpr (std::is_same_v<T, float>) {
                    // Members take the value as it is, position and angle add it to the original,
                    // and scale and alpha multiply: with 0.5, an x of 3 becomes 3.5 and a scale of
                    // 2 becomes 1. Using the original rather than the current value keeps this
                    // from accumulating over the frames.
                    const float original = std::get<float>(bound.original), value = values.At(time);
                    if (bound.kind == BoundProperty::Member)
                        bound.Write(value);
                    else if (bound.kind == BoundProperty::X || bound.kind == BoundProperty::Y ||
                             bound.kind == BoundProperty::Angle)
                        bound.Write(original + value);
                    else
                        bound.Write(original * value);
                } else if constexpr (Interpolable<T>) {
                    bound.Write(values.At(time));
                } else {
                    // Types that cannot be interpolated take the value of a single keyframe, so
                    // they change in steps.
                    bound.Write(values.Before(time).value);
                }
            },
            channel.values);
    }
}

}  // namespace Engine
