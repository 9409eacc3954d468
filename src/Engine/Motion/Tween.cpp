#include "Engine/Motion/Tween.h"

#include <algorithm>

#include "Engine/Context.h"
#include "Engine/Log.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

struct Tween::State {
    std::weak_ptr<const Object> target;
    bool hasTarget = false;
    float duration = 0;
    float delay = 0;
    Ease ease = Ease::Smooth;
    Curve curve;
    int repeats = 1;
    bool isBackAndForth = false;
    bool isUnscaled = false;

    std::function<std::function<void(float)>()> begin;
    std::function<void(float)> set;
    std::vector<std::pair<float, std::shared_ptr<State>>> children;  // with the time at which each begins

    float time = 0;
    int lastRound = 0;
    bool isOver = false;
    TaskSource<> ended;

    float Length() const { return repeats < 0 ? std::numeric_limits<float>::infinity() : delay + duration * static_cast<float>(repeats); }
    bool IsOrphaned() const {
        const auto alive = target.lock();
        return hasTarget && (!alive || alive->IsDestroyed());
    }

    /// Brings the target to where it is at this time; true when it was the end.
    bool Seek(float now) {
        if (isOver) return true;
        if (IsOrphaned()) return true;
        time = now;
        if (now < delay) return false;
        const float run = now - delay;
        const bool isAtEnd = now >= Length();
        const float round = duration <= 0 ? 0 : std::floor(run / duration);
        float part = isAtEnd ? 1 : duration <= 0 ? 1 : run / duration - round;
        const int number = isAtEnd ? repeats - 1 : static_cast<int>(round);
        if (isBackAndForth && number % 2 == 1) part = 1 - part;
        if (begin && !set) set = begin();
        if (set) set(curve.IsEmpty() ? Apply(ease, part) : curve.At(part));
        const bool isNewRound = std::exchange(lastRound, number) != number;
        for (size_t i = 0; i < children.size(); ++i) {
            if (isNewRound) children[i].second->isOver = false;
            const auto [at, child] = children[i];
            if (part * duration >= at) child->isOver = child->Seek(part * duration - at);
        }
        return isAtEnd;
    }
};

/// Runs all that belong to no sequence.
class Tweens {
public:
    void Join(const std::shared_ptr<Tween::State>& state) { _running.push_back(state); }
    void Leave(const std::shared_ptr<Tween::State>& state) { std::erase(_running, state); }

    void Kill(const Object* target, bool jumpsToEnd) {
        const auto snapshot = _running;
        for (const auto& state : snapshot) {
            if (!target || BelongsTo(*state, *target)) Tween(state).Kill(jumpsToEnd);
        }
    }

private:
    static bool BelongsTo(const Tween::State& state, const Object& target) {
        const auto own = state.target.lock();
        if (own.get() == &target) return true;
        const auto* component = dynamic_cast<const Component*>(own.get());
        return component && &component->Owner() == &target;
    }

    void Run() {
        const Loop& loop = Current<Loop>();
        const auto snapshot = _running;
        for (const auto& state : snapshot) {
            if (state->isOver) continue;
            try {
                state->isOver = state->Seek(state->time + (state->isUnscaled ? loop.UnscaledDeltaTime() : loop.DeltaTime()));
            } catch (...) {
                Log::Exception(std::current_exception());
                state->isOver = true;
            }
            if (!state->isOver) continue;
            Leave(state);
            state->ended.TrySet();
        }
    }

    std::vector<std::shared_ptr<Tween::State>> _running;
    Handle _everyFrame = Current<Loop>().Every(Phase::Tweens, [this] { Run(); });
};

Tween& Tween::With(Ease ease) {
    _state->ease = ease;
    return *this;
}
Tween& Tween::With(Curve curve) {
    _state->curve = std::move(curve);
    return *this;
}
Tween& Tween::After(float seconds) {
    _state->delay = seconds;
    return *this;
}
Tween& Tween::Repeat(int times, bool isBackAndForth) {
    _state->repeats = times;
    _state->isBackAndForth = isBackAndForth;
    return *this;
}
Tween& Tween::Unscaled() {
    _state->isUnscaled = true;
    return *this;
}

void Tween::Kill(bool jumpsToEnd) const {
    const auto state = _state;
    if (state->isOver) return;
    if (jumpsToEnd && state->repeats >= 0) state->Seek(state->Length());
    state->isOver = true;
    Current<Tweens>().Leave(state);
    state->ended.TrySet();
}

bool Tween::IsRunning() const { return !_state->isOver; }
Task<> Tween::Ended() const { return _state->ended.GetTask(); }

// ---- Sequences -----------------------------------------------------------------------------------------------------

Sequence::Sequence() : Tween(std::make_shared<State>()) {
    _state->ease = Ease::Linear;
    Current<Tweens>().Join(_state);
}

Sequence& Sequence::Insert(float seconds, const Tween& tween) {
    Current<Tweens>().Leave(tween._state);
    _lastBegin = seconds;
    _state->children.emplace_back(seconds, tween._state);
    _state->duration = std::max(_state->duration, seconds + tween._state->Length());
    return *this;
}

Sequence& Sequence::Append(const Tween& tween) { return Insert(_state->duration, tween); }
Sequence& Sequence::Join(const Tween& tween) { return Insert(_lastBegin, tween); }

Sequence& Sequence::Pause(float seconds) {
    _state->duration += seconds;
    return *this;
}

Sequence& Sequence::Call(std::function<void()> function) {
    auto state = std::make_shared<State>();
    state->begin = [function = std::move(function)] {
        function();
        return [](float) {};
    };
    return Append(Tween(state));
}

// ---- What can be moved ---------------------------------------------------------------------------------------------

Tween Animate(const Object& target, float seconds, std::function<std::function<void(float)>()> begin) {
    auto state = std::make_shared<Tween::State>();
    state->target = target.weak_from_this();
    state->hasTarget = true;
    state->duration = std::max(seconds, 0.0f);
    state->begin = std::move(begin);
    Current<Tweens>().Join(state);
    return Tween(state);
}

namespace {

/// From where the value is when the tween begins.
template<class Value, class Get, class Set>
Tween AnimateFromNow(const Object& target, float seconds, Value to, Get get, Set set) {
    return Animate(target, seconds, [=] { return [=, from = get()](float t) { set(Lerp(from, to, t)); }; });
}

}  // namespace

Tween MoveTo(SceneObject& object, Vector2 localPosition, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, localPosition, [=] { return place->LocalPosition(); }, [=](Vector2 now) { place->SetLocalPosition(now); });
}
Tween MoveToX(SceneObject& object, float localX, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, localX, [=] { return place->LocalPosition().x; }, [=](float now) { place->SetLocalPosition({now, place->LocalPosition().y}); });
}
Tween MoveToY(SceneObject& object, float localY, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, localY, [=] { return place->LocalPosition().y; }, [=](float now) { place->SetLocalPosition({place->LocalPosition().x, now}); });
}
Tween MoveToWorld(SceneObject& object, Vector2 position, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, position, [=] { return place->Position(); }, [=](Vector2 now) { place->SetPosition(now); });
}
Tween ScaleTo(SceneObject& object, Vector2 localScale, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, localScale, [=] { return place->LocalScale(); }, [=](Vector2 now) { place->SetLocalScale(now); });
}
Tween RotateTo(SceneObject& object, float localDegrees, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, localDegrees, [=] { return place->LocalRotation(); }, [=](float now) { place->SetLocalRotation(now); });
}
Tween ResizeTo(SceneObject& object, Vector2 size, float seconds) {
    Transform* place = &object.GetTransform();
    return AnimateFromNow(object, seconds, size, [=] { return place->Size(); }, [=](Vector2 now) { place->SetSize(now); });
}
Tween ColourTo(Visual& visual, Colour colour, float seconds) {
    Visual* target = &visual;
    return AnimateFromNow(visual, seconds, colour, [=] { return target->colour; }, [=](Colour now) { target->colour = now; });
}
Tween FadeTo(Visual& visual, float alpha, float seconds) {
    Visual* target = &visual;
    return AnimateFromNow(visual, seconds, alpha, [=] { return target->Alpha(); }, [=](float now) { target->SetAlpha(now); });
}
Tween FadeTo(CanvasGroup& group, float alpha, float seconds) {
    CanvasGroup* target = &group;
    return AnimateFromNow(group, seconds, alpha, [=] { return target->Alpha; }, [=](float now) { target->Alpha = now; });
}

Tween MoveAlong(SceneObject& object, std::vector<Vector2> points, float seconds) {
    Transform* place = &object.GetTransform();
    return Animate(object, seconds, [=, points = std::move(points)] {
        std::vector<Vector2> path{place->Position()};
        path.insert(path.end(), points.begin(), points.end());
        return [=, path = std::move(path)](float t) {
            const auto last = static_cast<int>(path.size()) - 1;
            const float along = t * static_cast<float>(last);
            const int leg = std::clamp(static_cast<int>(along), 0, std::max(last - 1, 0));
            const auto point = [&](int i) { return path[static_cast<size_t>(std::clamp(i, 0, last))]; };
            const Vector2 a = point(leg - 1), b = point(leg), c = point(leg + 1), d = point(leg + 2);
            const float u = along - static_cast<float>(leg);
            place->SetPosition((b * 2 + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) / 2);
        };
    });
}

void KillTweens(const Object& target, bool jumpsToEnd) { Current<Tweens>().Kill(&target, jumpsToEnd); }
void KillAllTweens(bool jumpsToEnd) { Current<Tweens>().Kill(nullptr, jumpsToEnd); }

}  // namespace Engine
