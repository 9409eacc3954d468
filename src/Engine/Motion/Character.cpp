#include "Engine/Motion/Character.h"

#include <algorithm>

#include "Engine/Basics/Log.h"

namespace Engine {

DESCRIBE(Character) {
    is.A<Visual>();
    is.A<INaturalSize>();
    is.Stored<&Character::_rig>("Rig");
    is.Stored<&Character::_skin>("Skin");
    is.Stored<&Character::_initialAnimation>("Animation");
}

constexpr float BlendTime = 0.15f;  // in seconds

void Character::OnCreated() {
    if (!_rig) return;
    ApplySkin();
    if (!_initialAnimation.empty()) Play(_initialAnimation);
}

void Character::OnEnabled() {
    _everyFrame = Current<Loop>().Every(Phase::Animators, [this] { Evaluate(Current<Loop>().DeltaTime()); });
}

// ---- Looks ---------------------------------------------------------------------------------------------------------

void Character::SetRig(std::shared_ptr<const Rig> rig) {
    _rig = std::move(rig);
    _current = {};
    _queue.clear();
    _playhead = {};
    _skin.clear();
    ApplySkin();
}

std::vector<std::string> Character::Skins() const {
    std::vector<std::string> names;
    if (_rig) std::ranges::transform(_rig->skins, std::back_inserter(names), &Rig::Skin::name);
    return names;
}

void Character::SetSkin(const std::string& name) {
    if (name == _skin) return;
    _skin = name;
    ApplySkin();
}

/// Applies the parts and pictures of the skin, and continues the current animation.
void Character::ApplySkin() {
    std::shared_ptr<const Rig> body = _rig;
    if (const Rig::Skin* skin = FindSkin(); skin && !skin->folder.empty()) {
        const std::string rig = _rig->AddressOf("rig", skin);
        if (Current<Assets>().Has(rig)) body = Current<Assets>().Load<const Rig>(rig);
    }
    _body = std::move(body);
    _pictures.clear();
    _blendTime = 0;
    const float position = Position();
    if (!_current.name.empty()) Begin(_current);
    _playhead.SetTime(position);
    Pose();
}

const Rig::Skin* Character::FindSkin() const {
    if (!_rig || _skin.empty()) return nullptr;
    const auto skin = std::ranges::find(_rig->skins, _skin, &Rig::Skin::name);
    if (skin != _rig->skins.end()) return &*skin;
    Log::Warning("[Character] {} has no skin \"{}\"", _rig->DataAsset::Address(), _skin);
    return nullptr;
}

// ---- Animations ----------------------------------------------------------------------------------------------------

const Rig::Animation* Character::Find(std::string_view name) const {
    if (!_body) return nullptr;
    const auto found = _body->preparedAnimations.find(name);
    return found == _body->preparedAnimations.end() ? nullptr : &found->second;
}

bool Character::Has(std::string_view animation) const { return Find(animation) != nullptr; }

float Character::Length(std::string_view animation) const {
    const Rig::Animation* found = Find(animation);
    return found ? found->clip->length : 0;
}

void Character::SetPosition(float seconds) {
    _playhead.SetTime(seconds);
    Pose();
}

void Character::Play(std::string_view animation, std::optional<bool> isLooping) {
    if (!_playhead.IsOver()) {
        _oldValues = _values;
        _blendTime = BlendTime;
    }
    _queue.clear();
    TimeScale = 1;
    Begin({std::string(animation), isLooping});
    Pose();
}

void Character::Queue(std::string_view animation, std::optional<bool> isLooping) {
    if (_playhead.IsOver() && _queue.empty())
        Play(animation, isLooping);
    else
        _queue.push_back({std::string(animation), isLooping});
}

void Character::Begin(QueuedAnimation next) {
    _current = std::move(next);
    const Rig::Animation* animation = Find(_current.name);
    if (!animation) Log::Warning("[Character] {} has no animation \"{}\"", Owner().Name, _current.name);
    _playhead = {};
    if (animation) _playhead = Playhead(*animation->clip, _current.isLooping.value_or(animation->clip->isLooping));
}

void Character::Evaluate(float seconds) {
    if (_playhead.IsOver() && _blendTime <= 0 && _queue.empty()) return;
    const float round = std::floor(_playhead.NormalizedTime());
    const auto events = _playhead.Advance(seconds * TimeScale);
    _blendTime = std::max(_blendTime - seconds, 0.0f);
    if (!_queue.empty() && (_playhead.IsOver() || std::floor(_playhead.NormalizedTime()) > round)) {
        Begin(std::move(_queue.front()));
        _queue.pop_front();
    }
    Pose();
    RaiseAnimationEvents(Owner(), events);
}

void Character::Pose() {
    if (!_body) return;
    const Rig& rig = *_body;
    const size_t count = rig.parts.size();
    _values.assign(count, Rig::DefaultValues);
    _shownPictures = rig.defaultPictures;
    if (const Rig::Animation* animation = Find(_current.name)) {
        const float time = _playhead.Time();
        for (const auto& [part, property, values] : animation->channels) _values[part][property] = values.At(time);
        for (const auto& [part, pictures] : animation->pictureChannels)
            _shownPictures[part] = pictures.Before(time).value;
    }
    if (_blendTime > 0 && _oldValues.size() == count) {
        const float progress = Engine::Evaluate(Ease::Smooth, 1 - _blendTime / BlendTime);
        for (size_t part = 0; part < count; ++part) {
            for (size_t i = 0; i < Rig::DefaultValues.size(); ++i)
                _values[part][i] = Lerp(_oldValues[part][i], _values[part][i], progress);
        }
    }
    _transforms.resize(count);
    _alphas.resize(count);
    for (size_t part = 0; part < count; ++part) {
        const auto& [x, y, angle, scaleX, scaleY, alpha] = _values[part];
        const Vector2 pivot = rig.parts[part].at;
        const int parent = rig.parents[part];
        const Matrix transform = Matrix::Of({pivot.x + x, -pivot.y - y}, -angle, {scaleX, scaleY});
        _transforms[part] = parent < 0 ? transform : _transforms[static_cast<size_t>(parent)] * transform;
        _alphas[part] = parent < 0 ? alpha : _alphas[static_cast<size_t>(parent)] * alpha;
    }
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

Vector2 Character::NaturalSize() const { return _rig ? _rig->size : Vector2{}; }

Rect Character::LocalBounds() const {
    if (GetTransform().HasRect()) return GetTransform().LocalRect();
    const Vector2 size = (_body ? _body->size : Vector2{}) / PixelsPerUnit;
    return {size / -2, size};
}

/// The transform from pixels of the figure's area, counted from its top left corner, to the world.
Matrix Character::AreaToWorld() const {
    const Rect bounds = LocalBounds();
    const Vector2 fit = bounds.size / _body->size;
    const float scale = std::min(fit.x, fit.y);
    const Vector2 corner{bounds.Center().x - _body->size.x / 2 * scale, bounds.min.y + _body->size.y * scale};
    return GetTransform().ToWorld() * Matrix{{scale, 0}, {0, scale}, corner};
}

Matrix Character::TransformOf(std::string_view part) const {
    for (size_t i = 0; i < _transforms.size(); ++i) {
        if (_body->parts[i].name == part) return AreaToWorld() * _transforms[i];
    }
    return GetTransform().ToWorld();
}

void Character::Draw(Painter& painter, Colour tint) {
    if (!_body) return;
    if (_pictures.empty()) {
        const Rig::Skin* skin = _body == _rig ? FindSkin() : nullptr;
        for (const std::string& picture : _body->pictures) {
            auto& sprite = _pictures.emplace_back();
            try {
                sprite = Current<Assets>().Load<const Sprite>(_body->AddressOf(picture, skin));
            } catch (const std::exception& error) { Log::Error("{}", error.what()); }
        }
    }
    const Matrix toWorld = AreaToWorld();
    for (const size_t part : _body->drawingOrder) {
        if (_shownPictures[part] < 0 || _alphas[part] <= 0) continue;
        const auto& sprite = _pictures[static_cast<size_t>(_shownPictures[part])];
        if (!sprite) continue;
        const Sprite& picture = *sprite;
        const Vector2 pivot = _body->parts[part].pivot;
        const Rect rect{{-pivot.x, pivot.y - picture.size.y}, picture.size};
        painter.Draw(picture, toWorld * _transforms[part], rect, colour.WithAlpha(colour.a * _alphas[part]) * tint);
    }
}

}  // namespace Engine
