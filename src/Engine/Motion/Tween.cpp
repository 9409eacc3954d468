/*
 * Runs tweens and sequences once per frame. Tweens holds the running states, and its Run steps
 * each one that isn't nested; Step passes the time since creation to Show, which removes the
 * delay, finds the round and either calls apply or shows the children at their own times. A tween
 * inserted in a sequence leaves the list and is driven by its parent instead. Handles share the
 * state, so options and kills act on the running tween. User functions and awaiting coroutines can
 * run in the middle of a pass, so the loops here allow for lists that change meanwhile.
 */
#include "Engine/Motion/Tween.h"

#include <limits>

#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Visual.h"
#include "Engine/Loop/Loop.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

// A single tween has a function that applies its progress; a sequence has children. Both have their own time, which
// starts after the delay and includes all repetitions. It also runs backwards when an outer sequence repeats.
struct Tween::State {
    struct Child {
        // Counted from the start of a round of the sequence; the child's own delay comes on top.
        double start;
        std::shared_ptr<State> tween;
    };

    std::function<void(float)> apply;
    std::vector<Child> children;  // sorted by start
    double length = 0;            // of one round, in seconds
    double lastStart = 0;         // start of the last tween appended

    std::optional<Link<const Object>> target;
    std::optional<Link<const Object>> owner;
    std::optional<Curve> ease;
    double delay = 0;
    int rounds = 1;
    bool isYoyo = false;
    std::function<void()> then;
    std::unique_ptr<CancelCallback> onCancel;
    std::optional<TaskSource<>> source;

    double startTime = 0;
    // The value -1 differs from every clamped time, so the first Show applies something even at
    // time 0, and a tween of length 0 still completes.
    double appliedTime = -1;        // counted after the delay; negative before the start
    double appliedTimeInRound = 0;  // last time that the children have shown
    bool isNested = false;
    bool isOver = false;

    double End() const { return rounds == Forever ? std::numeric_limits<double>::infinity() : length * rounds; }

    /// Whether it has nothing left to change: it is over, or its targets have been destroyed.
    bool IsLost() const {
        // A sequence without children is not lost, so that one made only of pauses still runs to
        // its end.
        if (isOver || (target && !*target) || (owner && !*owner)) return true;
        return !children.empty() &&
               std::ranges::all_of(children, [](const Child& child) { return child.tween->IsLost(); });
    }

    double RoundAt(double time) const {
        const double round = length > 0 ? std::floor(time / length) : 0;
        // The end belongs to the last round, not to the start of another one. With a length of 2
        // and 3 rounds, time 6 would be in round 3, but is kept in round 2, at 2 seconds within
        // it.
        return rounds == Forever ? round : std::min(round, rounds - 1.0);
    }

    // Rounds count from 0, so the odd ones run backwards. With a length of 2, time 2.5 is 0.5 into
    // round 1, and InRound returns 1.5.
    bool IsBackwards(double round) const { return isYoyo && std::fmod(round, 2) == 1; }

    double InRound(double time) const {
        const double round = RoundAt(time), within = time - round * length;
        return IsBackwards(round) ? length - within : within;
    }

    void Show(double seconds, const Curve& defaultEase) {
        // Before its first start a tween leaves its target alone. Once started, it is clamped to 0
        // instead when an outer sequence goes back, and so shows its initial value again.
        if (seconds < delay && appliedTime < 0) return;
        const double time = std::clamp(seconds - delay, 0.0, End());
        // A child whose time stays clamped at its end is not applied again, so it doesn't
        // overwrite a later child that changes the same value.
        if (time == appliedTime) return;
        const double before = std::exchange(appliedTime, time);
        const Curve& curve = ease ? *ease : defaultEase;
        if (apply)
            apply(length > 0 ? curve.At(static_cast<float>(InRound(time) / length)) : 1);
        else
            ShowChildren(std::max(before, 0.0), time, curve);
        // Only arriving at the end by going forwards counts. A nested tween can arrive again in a
        // later round of its sequence, and then calls its function again.
        if (time == End() && before < time) Complete();
    }

    void ShowChildren(double before, double time, const Curve& curve) {
        const double oldRound = RoundAt(before), round = RoundAt(time);
        if (round != oldRound) {
            // Completes the old round. A yoyo continues from there, and all others from the opposite end.
            const bool wasForward = (round > oldRound) != IsBackwards(oldRound);
            // Without yoyo and with a length of 1, a step from 0.9 to 1.2 shows the children at 1,
            // at 0 and at 0.2, so that they finish and then return to their start. With yoyo it
            // shows 1 and then 0.8. Rounds that a long frame skips entirely are not played.
            const double end = wasForward ? length : 0;
            ShowInRound(end, curve);
            if (!isYoyo) ShowInRound(length - end, curve);
        }
        ShowInRound(InRound(time), curve);
    }

    void ShowInRound(double time, const Curve& curve) {
        // Forwards, the child that starts last is applied last and wins. Backwards the order is
        // reversed, so that the earliest child has the last word and its initial value is
        // restored.
        const bool isForward = time >= std::exchange(appliedTimeInRound, time);
        for (size_t i = 0; i < children.size() && !isOver; ++i) {
            // A copy, because a function called by the child may insert into this sequence and
            // move its children. Such a function may also stop the sequence, which is why the loop
            // checks isOver.
            const Child child = children[isForward ? i : children.size() - 1 - i];
            if (!child.tween->IsLost()) child.tween->Show(time - child.start, curve);
        }
    }

    void Complete() {
        // Set before the function is called, so that killing or finishing the tween from there
        // does nothing. A nested tween is never over by completing, as its sequence may play it
        // again.
        isOver = !isNested;
        if (then) then();
        if (source) source->TrySet();
    }

    // Lets awaiting coroutines continue as after a normal end, but doesn't call the function given
    // to Then. Calling it again has no effect.
    void Stop() {
        if (std::exchange(isOver, true)) return;
        if (source) source->TrySet();
    }

    void Finish();
    void Step();
};

/// All running tweens.
class Tweens {
public:
    using State = Tween::State;

    Tweens() = default;
    ~Tweens() {  // cancels coroutines that await a tween: they may also own it, and would never be destroyed
        for (const auto& tween : _tweens) {
            if (tween->source) tween->source->TryCancel();
        }
    }

    void Add(std::shared_ptr<State> tween) { _tweens.push_back(std::move(tween)); }

    template<class Function> void ForEach(const Function& function) {
        // The count is fixed at the start, so tweens added by the function are not visited.
        // Entries can be null when this is called during Run, which moves ended tweens out of the
        // list.
        for (size_t i = 0, count = _tweens.size(); i < count; ++i) {
            const auto tween = _tweens[i];
            if (tween && !tween->isNested && !tween->isOver) function(*tween);
        }
    }

private:
    void Run() {
        // Keeps ended tweens alive until the list has been cleaned up. Destroying one also
        // destroys what its functions captured, which must not happen in the middle of the pass.
        std::vector<std::shared_ptr<State>> ended;
        for (size_t i = 0; i < _tweens.size(); ++i) {  // the list may grow meanwhile
            // A shared copy, because a step can add tweens and so reallocate the list. As the size
            // is read anew each time, tweens added during the pass get their first step in the
            // same frame.
            const auto tween = _tweens[i];
            if (!tween->isNested && !tween->isOver) tween->Step();
            if (tween->isNested || tween->isOver) ended.push_back(std::move(_tweens[i]));
        }
        std::erase(_tweens, nullptr);
    }

    std::vector<std::shared_ptr<State>> _tweens;
    // Declared after the list, so it is destroyed before it.
    Handle _everyFrame = Current<Loop>().Every(Phase::Tweens, [this] { Run(); });
};

namespace {
const Curve& DefaultEase() {
    static const Curve ease = Ease::OutQuad;
    return ease;
}
}  // namespace

void Tween::State::Step() {
    if (IsLost()) return Stop();
    try {
        Show(Current<Loop>().Time() - startTime, DefaultEase());
    } catch (...) {
        isOver = true;
        // Creates the source even if nobody awaits the tween yet, so that a later GetTask still
        // reports the exception.
        if (!source) source.emplace();
        source->TryFail(std::current_exception());
    }
}

/// A tween that repeats forever only finishes its current round.
void Tween::State::Finish() {
    if (isOver) return;
    if (!IsLost()) {
        // Counts the current round as the last one: with a length of 1 and 2.5 seconds applied,
        // rounds becomes 3 and the tween jumps to 3.
        if (rounds == Forever) rounds = length > 0 ? static_cast<int>(std::max(appliedTime, 0.0) / length) + 1 : 1;
        Show(delay + End(), DefaultEase());
    }
    // Does nothing if Show has just completed the tween. A nested one is not over by then, and is
    // ended here for all later rounds of its sequence.
    Stop();
}

// ---- Handles -------------------------------------------------------------------------------------------------------

Tween Tween::Ease(Engine::Ease ease) const { return Ease(Curve(ease)); }

Tween Tween::Ease(Curve curve) const {
    _state->ease = std::move(curve);
    return *this;
}

Tween Tween::After(float seconds) const {
    _state->delay = seconds;
    return *this;
}

Tween Tween::Repeat(int times) const {
    // Counts all rounds including the first, so 3 plays it three times in total, and Yoyo(2) goes
    // there and back once.
    _state->rounds = times;
    return *this;
}

Tween Tween::Yoyo(int times) const {
    _state->isYoyo = true;
    return Repeat(times);
}

Tween Tween::Then(std::function<void()> function) const {
    _state->then = std::move(function);
    return *this;
}

Tween Tween::Until(CancelToken token) const {
    // The callback below uses the source without a check, so it has to exist before the token can
    // call it.
    if (!_state->source) _state->source.emplace();
    // The state owns this callback, so the callback holds only a weak pointer; a shared one would
    // keep the state alive through itself.
    _state->onCancel = token.OnCancel([weak = std::weak_ptr(_state)] {
        const auto state = weak.lock();
        if (!state || std::exchange(state->isOver, true)) return;
        state->source->TryCancel();
    });
    return *this;
}

Tween Tween::Of(Object& owner) const {
    _state->owner = &owner;
    return *this;
}

// The comparison with the end is for nested tweens, which are not marked as over when they
// complete.
bool Tween::IsPlaying() const { return _state && !_state->IsLost() && _state->appliedTime < _state->End(); }

float Tween::Remaining() const {
    if (!IsPlaying()) return 0;
    // With a delay of 1, a length of 2 and 3 rounds, 4 seconds after creation 1 + 6 - 4 = 3
    // seconds remain. It is infinite for a tween that repeats forever.
    return static_cast<float>(
        std::max(_state->delay + _state->End() - (Current<Loop>().Time() - _state->startTime), 0.0));
}

void Tween::Kill() const {
    // The copy keeps the state alive, since a coroutine that continues during Stop may destroy
    // this handle.
    if (const auto state = _state) state->Stop();
}

void Tween::Finish() const {
    if (const auto state = _state) state->Finish();
}

Task<> Tween::GetTask() const {
    if (!_state) return Done();
    if (!_state->source) {
        _state->source.emplace();
        // A tween that ended before anyone asked for its task gets a finished one; otherwise the
        // caller would wait forever.
        if (_state->isOver) _state->source->TrySet();
    }
    return _state->source->GetTask();
}

Sequence::Sequence() : Tween(std::make_shared<State>()) {
    _state->startTime = Current<Loop>().Time();
    // The sequence runs from now on. While empty it has a length of 0 and completes at its first
    // step, so children must be added before that.
    Current<Tweens>().Add(_state);
}

Sequence Sequence::Append(const Tween& tween) const {
    // Remembered apart from the length, so that Join still finds this start after the new tween or
    // a pause has made the sequence longer.
    _state->lastStart = _state->length;
    return Join(tween);
}

Sequence Sequence::Join(const Tween& tween) const { return Insert(static_cast<float>(_state->lastStart), tween); }

Sequence Sequence::Insert(float seconds, const Tween& tween) const {
    // The handle must belong to a tween; a default one has no state.
    State& child = *tween._state;
    // Makes Run and ForEach skip the child from now on, so that only this sequence moves it.
    child.isNested = true;
    auto& children = _state->children;
    // Children that start at the same time stay in the order in which they were inserted, so the
    // later one is applied last.
    const auto next = std::ranges::upper_bound(children, static_cast<double>(seconds), {}, &State::Child::start);
    children.insert(next, {seconds, tween._state});
    // Reads the child's options now, so its delay and rounds must be set before it is inserted. A
    // child at 1 with a delay of 0.5, a length of 2 and 2 rounds extends the sequence to 5.5.
    _state->length = std::max(_state->length, seconds + child.delay + child.End());
    return *this;
}

Sequence Sequence::Pause(float seconds) const {
    // Moves only the end: after a tween of 1 second and a pause of 0.5, the next one appended
    // starts at 1.5.
    _state->length += seconds;
    return *this;
}

// ---- By target -----------------------------------------------------------------------------------------------------

namespace {

/// Stops all tweens of the target, also within sequences. A sequence stops with the last of its tweens.
template<class State> void KillTweensOf(const Object& target, State& tween) {
    const auto isTarget = [&](const auto& link) { return link && *link == &target; };
    if (isTarget(tween.target) || isTarget(tween.owner)) return tween.Stop();
    if (tween.children.empty()) return;
    // A copy, as stopping a child lets coroutines continue, and these may change the sequence.
    const auto children = tween.children;
    for (const auto& child : children) KillTweensOf(target, *child.tween);
    if (tween.IsLost()) tween.Stop();
}

}  // namespace

void KillTweens(const Object& target) {
    Current<Tweens>().ForEach([&](auto& tween) { KillTweensOf(target, tween); });
}

void KillTweens(const Transform& target) { KillTweens(target.Owner()); }

void KillAllTweens() {
    // Nested tweens are not visited, but stand still because their sequence no longer drives them.
    Current<Tweens>().ForEach([](auto& tween) { tween.Stop(); });
}

// ---- Tweens for common properties ----------------------------------------------------------------------------------

Tween Detail::MakeTween(const Object& target, float seconds, std::function<void(float)> apply) {
    auto state = std::make_shared<Tween::State>();
    state->apply = std::move(apply);
    state->target = &target;
    // A negative duration counts as 0, so the tween reaches its final value at the first step
    // after the delay.
    state->length = std::max(seconds, 0.0f);
    state->startTime = Current<Loop>().Time();
    Current<Tweens>().Add(state);
    return Tween(std::move(state));
}

namespace {

/// Makes a tween that starts from the value at the time when it begins.
template<class T, class Get, class Set> Tween To(const Object& target, T to, float seconds, Get get, Set set) {
    return Detail::MakeTween(target, seconds, [=, from = std::optional<T>()](float progress) mutable {
        // Read at the first progress, so after the delay and, in a sequence, after what earlier
        // children have changed. Later rounds keep this value and start from the same place.
        if (!from) from = get();
        set(Detail::Between(*from, to, progress));
    });
}

template<class T, class Get, class Set> Tween To(Transform& target, T to, float seconds, Get get, Set set) {
    const auto read = [=, &target] { return T(std::invoke(get, target)); };
    return To(target.Owner(), to, seconds, read, [=, &target](T value) { std::invoke(set, target, value); });
}

/// Changes only one axis, so that another tween can change the other one.
template<class Get, class Set>
Tween AxisTo(Transform& target, float Vector2::* axis, float to, float seconds, Get get, Set set) {
    // Reads the whole point again at each step and replaces one axis, so MoveXTo and MoveYTo can
    // run together with different eases.
    const auto write = [=](Transform& transform, float value) {
        Vector2 point = (transform.*get)();
        point.*axis = value;
        (transform.*set)(point);
    };
    return To(target, to, seconds, [=](const Transform& transform) { return (transform.*get)().*axis; }, write);
}

/// A smooth curve through points. Equal steps of progress cover equal distances.
class Path {
public:
    // Needs at least two points, because PointAt always works on a span between two of them. The
    // lengths begin with 0, and three points give 2 * 16 + 1 = 33 of them.
    explicit Path(std::vector<Vector2> points) : _points(std::move(points)) {
        Vector2 last = _points.front();
        for (size_t step = 0; step <= (_points.size() - 1) * StepsPerSpan; ++step) {
            const Vector2 point = PointAt(static_cast<float>(step) / StepsPerSpan);
            _lengths.push_back((_lengths.empty() ? 0 : _lengths.back()) + (point - last).Length());
            last = point;
        }
    }

    Vector2 At(float progress) const {
        // The clamp keeps eases that go beyond 1 from leaving the path; the target waits at its
        // end instead.
        const float length = std::clamp(progress, 0.0f, 1.0f) * _lengths.back();
        // Finds the first length strictly greater than this one. As the first is 0, there is
        // always one before it, and the difference between the two is never 0 in the division
        // below.
        const auto next = std::ranges::upper_bound(_lengths, length);
        if (next == _lengths.end()) return _points.back();
        const float before = *std::prev(next), step = static_cast<float>(next - _lengths.begin() - 1);
        // With lengths 0, 2 and 6, a length of 3 lies a quarter into the second step, which is
        // position 1.25 / 16.
        return PointAt((step + (length - before) / (*next - before)) / StepsPerSpan);
    }

private:
    static constexpr int StepsPerSpan = 16;

    /// Returns a point of the curve. Position 1.5 is in the middle between the second and third of its points.
    Vector2 PointAt(float position) const {
        // The last point belongs to the span before it: with three points, position 2 gives span 1
        // and t = 1.
        const size_t span = std::min(static_cast<size_t>(position), _points.size() - 2);
        const float t = position - static_cast<float>(span);
        const Vector2 a = _points[span], b = _points[span + 1];
        // At the ends a missing neighbour is mirrored from the other side, so that the direction
        // there is simply b - a.
        const Vector2 before = span > 0 ? _points[span - 1] : a * 2 - b;
        const Vector2 after = span + 2 < _points.size() ? _points[span + 2] : b * 2 - a;
        const Vector2 leaving = (b - before) / 2, arriving = (after - a) / 2;
        // A cubic Hermite curve. The second term vanishes at t = 0 and t = 1, so the path passes
        // through each point, and neighbouring spans share the direction there.
        return Lerp(a, b, t * t * (3 - 2 * t)) + (leaving * (1 - t) - arriving * t) * (t * (1 - t));
    }

    std::vector<Vector2> _points;
    std::vector<float> _lengths;  // from the first point to the end of each step
};

}  // namespace

Tween MoveTo(Transform& target, Vector2 position, float seconds) {
    return To(target, position, seconds, &Transform::Position, &Transform::SetPosition);
}

Tween MoveXTo(Transform& target, float x, float seconds) {
    return AxisTo(target, &Vector2::x, x, seconds, &Transform::Position, &Transform::SetPosition);
}

Tween MoveYTo(Transform& target, float y, float seconds) {
    return AxisTo(target, &Vector2::y, y, seconds, &Transform::Position, &Transform::SetPosition);
}

Tween MoveLocalTo(Transform& target, Vector2 position, float seconds) {
    return To(target, position, seconds, &Transform::LocalPosition, &Transform::SetLocalPosition);
}

Tween MoveLocalXTo(Transform& target, float x, float seconds) {
    return AxisTo(target, &Vector2::x, x, seconds, &Transform::LocalPosition, &Transform::SetLocalPosition);
}

Tween MoveLocalYTo(Transform& target, float y, float seconds) {
    return AxisTo(target, &Vector2::y, y, seconds, &Transform::LocalPosition, &Transform::SetLocalPosition);
}

Tween MoveAnchoredTo(Transform& target, Vector2 position, float seconds) {
    return To(target, position, seconds, &Transform::AnchoredPosition, &Transform::SetAnchoredPosition);
}

Tween MoveAnchoredAlong(Transform& target, std::span<const Vector2> points, float seconds) {
    // A copy, because the caller's points may be gone by the time the tween runs.
    std::vector<Vector2> through(points.begin(), points.end());
    return Detail::MakeTween(target.Owner(), seconds,
                             [=, &target, path = std::optional<Path>()](float progress) mutable {
                                 if (through.empty()) return;
                                 if (!path) {
                                     // The path is made at the first progress, so it begins where
                                     // the target is after the delay. With this position in front,
                                     // even a single given point makes the two that Path needs.
                                     through.insert(through.begin(), target.AnchoredPosition());
                                     path.emplace(through);
                                 }
                                 target.SetAnchoredPosition(path->At(progress));
                             });
}

Tween ScaleTo(Transform& target, Vector2 scale, float seconds) {
    return To(target, scale, seconds, &Transform::LocalScale,
              [](Transform& transform, Vector2 value) { transform.SetLocalScale(value); });
}

Tween ScaleTo(Transform& target, float scale, float seconds) { return ScaleTo(target, Vector2{scale, scale}, seconds); }

Tween ColourTo(Visual& target, Colour colour, float seconds) {
    const auto get = [&target] { return target.colour; };
    return To(target, colour, seconds, get, [&target](Colour value) { target.colour = value; });
}

Tween FadeTo(Visual& target, float alpha, float seconds) {
    const auto get = [&target] { return target.Alpha(); };
    return To(target, alpha, seconds, get, [&target](float value) { target.SetAlpha(value); });
}

Tween FadeTo(CanvasGroup& target, float alpha, float seconds) {
    return To(
        target, alpha, seconds, [&target] { return target.Alpha; }, [&target](float value) { target.Alpha = value; });
}

}  // namespace Engine
