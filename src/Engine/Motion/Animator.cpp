#include "Engine/Motion/Animator.h"

#include <fmt/format.h>

#include "Engine/Graphics/Visual.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Image.h"
#include "Engine/Log.h"

namespace Engine {

DESCRIBE(AnimationTransition) {
    is.Stored<&AnimationTransition::To>("To");
    is.Stored<&AnimationTransition::When>("When");
    is.Stored<&AnimationTransition::ExitTime>("ExitTime");
}
DESCRIBE(AnimationState) {
    is.Stored<&AnimationState::Clip>("Clip");
    is.Stored<&AnimationState::Speed>("Speed");
    is.Stored<&AnimationState::EnterEvent>("EnterEvent");
    is.Stored<&AnimationState::ExitEvent>("ExitEvent");
    is.Stored<&AnimationState::Transitions>("Transitions");
}
DESCRIBE(AnimatorController) {
    is.A<DataAsset>();
    is.Stored<&AnimatorController::Parameters>("Parameters");
    is.Stored<&AnimatorController::Clips>("Clips");
    is.Stored<&AnimatorController::States>("States");
    is.Stored<&AnimatorController::FromAny>("FromAny");
    is.Stored<&AnimatorController::Default>("Default");
}
DESCRIBE(Animator) {
    is.A<Component>();
    is.Stored<&Animator::Controller>("Controller");
    is.Stored<&Animator::Speed>("Speed");
    is.Stored<&Animator::IsUnscaled>("IsUnscaled");
}

namespace {

bool IsTrigger(const JsonTree& parameter) { return parameter == "trigger"; }

float ToNumber(const JsonTree& value) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_number()) return value.get<float>();
    return 0;
}

}  // namespace

void AnimatorController::OnLoaded() {
    const auto check = [&](std::vector<AnimationTransition>& transitions) {
        for (AnimationTransition& transition : transitions) {
            if (!States.contains(transition.To)) throw JsonException(fmt::format("There is no state \"{}\"", transition.To));
            for (const auto& [name, value] : transition.When) {
                if (!Parameters.contains(name)) throw JsonException(fmt::format("There is no parameter \"{}\"", name));
                const bool isCompared = value.is_array() && value.size() == 2;
                transition.conditions.push_back({name, isCompared ? value[0].get<std::string>() : "==", ToNumber(isCompared ? value[1] : value)});
            }
        }
    };
    check(FromAny);
    for (auto& [name, state] : States) {
        check(state.Transitions);
        if (!state.Clip.empty() && !Clips.contains(state.Clip)) throw JsonException(fmt::format("There is no clip \"{}\"", state.Clip));
    }
    if (Default.empty()) Default = States.contains("Idle") || States.empty() ? "Idle" : States.begin()->first;
}

/// One thing that clips move, with what it is at rest.
struct Animator::Property {
    Link<SceneObject> object;
    std::string name;
    std::function<void(const Track*, float)> show;  // without a track, it goes to rest
};

namespace {

using Show = std::function<void(const Track*, float)>;

/// A number that clips change; `rest` is what they add to or multiply.
Show NumberProperty(std::function<void(float)> set, float rest, bool isFactor) {
    return [=](const Track* track, float time) { set(!track ? rest : isFactor ? rest * track->Number(time) : rest + track->Number(time)); };
}

Show MemberProperty(SceneObject& object, const std::string& name) {
    const size_t point = name.find('.');
    for (const auto& component : object.Components()) {
        if (component->ClassName() != std::string_view(name).substr(0, point)) continue;
        const ClassInfo::FoundMember member = component->GetClass().FindMember(std::string_view(name).substr(point + 1), component->Address());
        if (!member) break;
        return [target = Link<Component>(component.get()), member, rest = member.info->write(member.owner, {})](const Track* track, float time) {
            JsonTree value = rest;
            if (track && std::holds_alternative<Curve>(track->keys)) {
                const float number = track->Number(time);
                if (rest.is_boolean()) value = number != 0;
                else if (rest.is_number_integer()) value = static_cast<int>(std::lround(number));
                else value = number;
            } else if (track) {
                value = track->Text(time);
            }
            if (target) member.info->read(member.owner, value, {});
        };
    }
    throw std::runtime_error(fmt::format("{} has nothing called {}", object.Name, name));
}

Show MakeProperty(SceneObject& object, const std::string& name) {
    Transform* place = &object.GetTransform();
    const Vector2 position = place->LocalPosition(), scale = place->LocalScale();
    if (name == "x") return NumberProperty([=](float x) { place->SetLocalPosition({x, place->LocalPosition().y}); }, position.x, false);
    if (name == "y") return NumberProperty([=](float y) { place->SetLocalPosition({place->LocalPosition().x, y}); }, position.y, false);
    if (name == "angle") return NumberProperty([=](float angle) { place->SetLocalRotation(angle); }, place->LocalRotation(), false);
    if (name == "scaleX") return NumberProperty([=](float x) { place->SetLocalScale({x, place->LocalScale().y}); }, scale.x, true);
    if (name == "scaleY") return NumberProperty([=](float y) { place->SetLocalScale({place->LocalScale().x, y}); }, scale.y, true);
    if (name == "scale") return NumberProperty([=](float factor) { place->SetLocalScale(scale * factor); }, 1, true);
    if (name == "active") {
        return [&object, rest = object.IsActiveSelf()](const Track* track, float time) { object.SetActive(track ? track->Number(time) != 0 : rest); };
    }
    if (name == "alpha") {
        if (auto* group = object.Get<CanvasGroup>()) return NumberProperty([=](float alpha) { group->Alpha = alpha; }, group->Alpha, true);
    }
    if (auto* visual = object.Get<Visual>()) {
        if (name == "alpha") return NumberProperty([=](float alpha) { visual->SetAlpha(alpha); }, visual->Alpha(), true);
        if (name == "colour") return [=, rest = visual->colour](const Track* track, float time) { visual->colour = track ? track->ColourAt(time) : rest; };
    }
    if (name == "sprite") {
        const auto property = [](auto& target) -> Show {
            return [&target, rest = target.sprite](const Track* track, float time) { target.sprite = track ? Current<Assets>().Load<const Sprite>(track->Text(time)) : rest; };
        };
        if (auto* image = object.Get<Image>()) return property(*image);
        if (auto* sprite = object.Get<SpriteRenderer>()) return property(*sprite);
    }
    return MemberProperty(object, name);
}

}  // namespace

// ---- Parameters and states -----------------------------------------------------------------------------------------

void Animator::Set(std::string_view name, float value) {
    const auto parameter = _parameters.find(name);
    if (parameter == _parameters.end()) return Log::Warning(fmt::format("[Animator] {} has no parameter \"{}\"", Owner().Name, name));
    parameter->second = value;
}

float Animator::Get(std::string_view name) const {
    const auto parameter = _parameters.find(name);
    return parameter == _parameters.end() ? 0 : parameter->second;
}

const AnimationState* Animator::CurrentState() const {
    if (!Controller) return nullptr;
    const auto state = Controller->States.find(_state);
    return state == Controller->States.end() ? nullptr : &state->second;
}

const Clip* Animator::CurrentClip() const {
    const AnimationState* state = CurrentState();
    return state && !state->Clip.empty() ? &Controller->Clips.at(state->Clip) : nullptr;
}

float Animator::StateLength() const {
    const Clip* clip = CurrentClip();
    const float speed = clip ? std::abs(CurrentState()->Speed * Speed) : 0;
    return speed > 0 ? clip->length / speed : 0;
}

float Animator::NormalizedTime() const {
    const Clip* clip = CurrentClip();
    return clip && clip->length > 0 ? _time / clip->length : 1;
}

bool Animator::Holds(const AnimationTransition& transition) {
    if (transition.ExitTime && NormalizedTime() < *transition.ExitTime) return false;
    for (const AnimationCondition& condition : transition.conditions) {
        const float value = Get(condition.parameter);
        const bool holds = condition.is == ">" ? value > condition.value : condition.is == "<" ? value < condition.value
                         : condition.is == "!=" ? value != condition.value : value == condition.value;
        if (!holds) return false;
    }
    for (const AnimationCondition& condition : transition.conditions) {
        if (IsTrigger(Controller->Parameters.at(condition.parameter))) ResetTrigger(condition.parameter);
    }
    return true;
}

void Animator::Enter(const std::string& state, float time) {
    const auto tell = [&](const std::string& event, void (IAnimationStateHandler::*method)(const std::string&)) {
        if (event.empty()) return;
        for (auto* handler : Owner().GetAll<IAnimationStateHandler>()) (handler->*method)(event);
    };
    if (const AnimationState* old = CurrentState()) tell(old->ExitEvent, &IAnimationStateHandler::OnAnimationExitState);
    _state = state;
    _time = time;
    _moving.clear();
    if (const Clip* clip = CurrentClip()) {
        for (const Clip::Part& part : clip->parts) {
            const SceneObject* object = part.path.empty() ? &Owner() : Owner().Find(part.path);
            for (const Track& track : part.tracks) {
                for (const auto& property : _properties) {
                    if (property->object == object && property->name == track.property) _moving.emplace_back(property, &track);
                }
            }
        }
    }
    for (const auto& property : _properties) {
        if (property->object && std::ranges::find(_moving, property, [](const auto& moving) { return moving.first; }) == _moving.end()) property->show(nullptr, 0);
    }
    if (const AnimationState* entered = CurrentState()) tell(entered->EnterEvent, &IAnimationStateHandler::OnAnimationEnterState);
}

void Animator::Play(std::string_view state, float normalizedTime) {
    if (!HasState(state)) return Log::Warning(fmt::format("[Animator] {} has no state \"{}\"", Owner().Name, state));
    Enter(std::string(state), 0);
    if (const Clip* clip = CurrentClip()) _time = normalizedTime * clip->length;
    Show();
}

void Animator::Show() {
    const Clip* clip = CurrentClip();
    if (!clip) return;
    const float time = clip->Wrap(_time);
    for (const auto& [property, track] : _moving) {
        if (property->object) property->show(track, time);
    }
}

void Animator::Evaluate(float seconds) {
    if (!Controller) return;
    for (int hops = 0; hops < 8; ++hops) {  // a state may be left at once
        const AnimationState* state = CurrentState();
        const AnimationTransition* taken = nullptr;
        for (const AnimationTransition& transition : Controller->FromAny) {
            if (!taken && Holds(transition)) taken = &transition;
        }
        for (size_t i = 0; state && !taken && i < state->Transitions.size(); ++i) {
            if (Holds(state->Transitions[i])) taken = &state->Transitions[i];
        }
        if (!taken) break;
        Enter(taken->To, 0);
    }
    const Clip* clip = CurrentClip();
    if (!clip) return;
    const float before = _time;
    _time += seconds * Speed * CurrentState()->Speed;
    Show();

    std::vector<std::string> events;  // a handler may play another state
    clip->ForEachEvent(before == 0 ? -1 : before, _time, [&](const std::string& event) { events.push_back(event); });
    const Link<Animator> self(this);
    for (const std::string& event : events) {
        for (auto* handler : Owner().GetAll<IAnimationEventHandler>()) {
            handler->OnAnimationEvent(event);
            if (!self) return;
        }
    }
}

void Animator::Rebind() {
    _parameters.clear();
    _properties.clear();
    _state.clear();
    if (!Controller) return;
    for (const auto& [name, value] : Controller->Parameters) _parameters[name] = ToNumber(value);
    for (const auto& [name, clip] : Controller->Clips) {
        for (const Clip::Part& part : clip.parts) {
            SceneObject* object = part.path.empty() ? &Owner() : Owner().Find(part.path);
            if (!object) throw std::runtime_error(fmt::format("{} has nothing at \"{}\" for the clip {}", Owner().Name, part.path, name));
            for (const Track& track : part.tracks) {
                const bool isKnown = std::ranges::any_of(_properties, [&](const auto& known) { return known->object == object && known->name == track.property; });
                if (!isKnown) _properties.push_back(std::make_shared<Property>(Property{object, track.property, MakeProperty(*object, track.property)}));
            }
        }
    }
    if (HasState(Controller->Default)) Enter(Controller->Default, 0);
    Show();
}

void Animator::OnEnabled() {
    _everyFrame = Current<Loop>().Every(Phase::Animators, [this] {
        const Loop& loop = Current<Loop>();
        Evaluate(IsUnscaled ? loop.UnscaledDeltaTime() : loop.DeltaTime());
    });
}

void Animator::OnDisabled() { _everyFrame.Release(); }

}  // namespace Engine
