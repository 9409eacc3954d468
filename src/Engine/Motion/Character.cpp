#include "Engine/Motion/Character.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <numeric>

#include "Engine/Loop/Loop.h"

namespace Engine {

DESCRIBE(Character) {
    is.A<Visual>();
    is.A<INaturalSize>();
    is.Stored<&Character::rig>("Rig");
    is.Stored<&Character::Skin>("Skin");
    is.Stored<&Character::Animation>("Animation");
    is.Stored<&Character::TimeScale>("TimeScale");
    is.Stored<&Character::IsMirrored>("IsMirrored");
}

namespace {

constexpr float GlideTime = 0.15f;

Vector2 ReadPoint(const JsonTree& json, const char* key) {
    Vector2 point;
    if (json.contains(key)) JsonForm<Vector2>::Read(json[key], point, {});
    return point;
}

}  // namespace

std::shared_ptr<Rig> Rig::LoadAsset(const std::filesystem::path& file) {
    try {
        std::ifstream stream(file);
        const JsonTree json = JsonTree::parse(stream);
        auto rig = std::make_shared<Rig>();
        rig->folder = file.parent_path().lexically_relative(ASSETS_FOLDER);
        rig->size = ReadPoint(json, "size");
        const auto find = [&](const std::string& name) {
            const auto part = std::ranges::find(rig->parts, name, &Part::name);
            if (part == rig->parts.end()) throw JsonException(fmt::format("There is no part \"{}\"", name));
            return static_cast<int>(part - rig->parts.begin());
        };
        for (const JsonTree& part : json["parts"]) {
            const int parent = part.contains("parent") ? find(part["parent"]) : -1;
            rig->parts.push_back({part["name"], parent, ReadPoint(part, "at"), ReadPoint(part, "pivot"), part.value("order", 0), part.value("shown", "")});
        }
        rig->drawing.resize(rig->parts.size());
        std::iota(rig->drawing.begin(), rig->drawing.end(), 0);
        std::ranges::stable_sort(rig->drawing, {}, [&](size_t part) { return rig->parts[part].order; });
        JsonForm<std::map<std::string, Clip>>::Read(json["animations"], rig->animations, {});
        for (const auto& [name, clip] : rig->animations) {
            for (const Clip::Part& part : clip.parts) find(part.path);
        }
        return rig;
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", file.string(), error.what()));
    }
}

void Character::OnCreated() {
    if (!Animation.empty()) Play(Animation);
}

void Character::OnEnabled() {
    _everyFrame = Current<Loop>().Every(Phase::Animators, [this] { Advance(Current<Loop>().DeltaTime() * TimeScale); });
}

Character::Run Character::Begin(const std::string& animation, std::optional<bool> isLoop) const {
    const auto clip = rig ? rig->animations.find(animation) : decltype(rig->animations.end())();
    if (!rig || clip == rig->animations.end()) throw std::runtime_error(fmt::format("{} has no animation \"{}\"", Owner().Name, animation));
    return {animation, &clip->second, isLoop.value_or(clip->second.isLoop), 0};
}

void Character::Play(const std::string& animation, std::optional<bool> isLoop) {
    Run next = Begin(animation, isLoop);
    const bool isBrokenOff = _playing.clip && _playing.clip->Wrap(_playing.time) > 0 && _playing.time < _playing.clip->length;
    if (isBrokenOff) {
        ComputePose(_left);
        _glide = GlideTime;
    }
    _playing = std::move(next);
    _queue.clear();
    std::exchange(_ended, {}).TrySet();
}

void Character::Queue(const std::string& animation, std::optional<bool> isLoop) {
    if (!_playing.clip) return Play(animation, isLoop);
    _queue.push_back(Begin(animation, isLoop));
}

Task<> Character::PlayOnce(std::string animation) {
    Play(animation, false);
    co_await _ended.GetTask();
}

float Character::LengthOf(const std::string& animation) const { return Has(animation) ? rig->animations.at(animation).length : 0; }

void Character::Advance(float seconds) {
    if (!_playing.clip) return;
    _glide = std::max(_glide - seconds, 0.0f);
    const Clip& clip = *_playing.clip;
    const float before = _playing.time;
    float now = before + seconds;
    const float round = clip.length > 0 ? std::floor(before / clip.length) + 1 : 1;
    const bool isOver = clip.length <= 0 || now >= clip.length * round;
    const bool changes = isOver && (!_queue.empty() || !_playing.isLoop);
    if (changes) now = clip.length * round;
    _playing.time = now;

    std::vector<std::string> events;
    Clip rounds = {clip.length, _playing.isLoop, clip.events, {}};
    if (before < now) rounds.ForEachEvent(before == 0 ? -1 : before, now, [&](const std::string& event) { events.push_back(event); });
    const Link<Character> self(this);
    const std::string ended = changes && before < now ? _playing.name : "";
    if (changes && !_queue.empty()) {
        _playing = _queue.front();
        _queue.erase(_queue.begin());
    }
    for (const std::string& event : events) {
        OnEvent(event);
        if (!self) return;
    }
    if (ended.empty()) return;
    std::exchange(_ended, {}).TrySet();
    if (self) OnEnd(ended);
}

void Character::ComputePose(std::vector<Pose>& pose) const {
    pose.assign(rig->parts.size(), {});
    for (size_t i = 0; i < pose.size(); ++i) pose[i].shown = &rig->parts[i].shown;
    if (!_playing.clip) return;
    const Clip& clip = *_playing.clip;
    const float time = _playing.isLoop && clip.length > 0 ? std::fmod(_playing.time, clip.length) : std::min(_playing.time, clip.length);
    for (const Clip::Part& moved : clip.parts) {
        const auto part = std::ranges::find(rig->parts, moved.path, &Rig::Part::name) - rig->parts.begin();
        Pose& one = pose[static_cast<size_t>(part)];
        for (const Track& track : moved.tracks) {
            if (track.property == "x") one.offset.x = track.Number(time);
            else if (track.property == "y") one.offset.y = track.Number(time);
            else if (track.property == "angle") one.angle = track.Number(time);
            else if (track.property == "scaleX") one.scale.x = track.Number(time);
            else if (track.property == "scaleY") one.scale.y = track.Number(time);
            else if (track.property == "alpha") one.alpha = track.Number(time);
            else if (track.property == "shown") one.shown = &track.Text(time);
        }
    }
}

const Sprite* Character::PictureOf(const std::string& name) {
    const std::string& folder = Skin.empty() ? rig->folder : Skin;
    if (folder != _picturesOf) {
        _pictures.clear();
        _picturesOf = folder;
    }
    auto& picture = _pictures[name];
    if (!picture) picture = Current<Assets>().Load<const Sprite>(folder + "/" + name);
    return picture.get();
}

Rect Character::LocalBounds() const {
    if (GetTransform().HasRect()) return GetTransform().LocalRect();
    const Vector2 size = NaturalSize() / PixelsPerUnit;
    return {size / -2, size};
}

void Character::Draw(Painter& painter, Colour tint) {
    if (!rig) return;
    ComputePose(_pose);
    const float way = Apply(Ease::Smooth, 1 - _glide / GlideTime);
    if (_glide > 0 && _left.size() == _pose.size()) {
        for (size_t i = 0; i < _pose.size(); ++i) {
            _pose[i].offset = Lerp(_left[i].offset, _pose[i].offset, way);
            _pose[i].angle = Lerp(_left[i].angle, _pose[i].angle, way);
            _pose[i].scale = Lerp(_left[i].scale, _pose[i].scale, way);
            _pose[i].alpha = Lerp(_left[i].alpha, _pose[i].alpha, way);
        }
    }

    // The rig's field fills the bounds; its y runs down from the top left corner.
    const Rect bounds = LocalBounds();
    const float unit = bounds.size.x / std::max(rig->size.x, 1.0f), side = IsMirrored ? -1.0f : 1.0f;
    const Vector2 corner{IsMirrored ? bounds.Max().x : bounds.min.x, bounds.Max().y};
    const Matrix field = GetTransform().ToWorld() * Matrix{{unit * side, 0}, {0, -unit}, corner};
    constexpr Matrix upright{{1, 0}, {0, -1}, {}};

    _places.resize(_pose.size());
    for (size_t i = 0; i < _pose.size(); ++i) {
        const Rig::Part& part = rig->parts[i];
        const Matrix own = Matrix::Of(part.at + _pose[i].offset, _pose[i].angle, _pose[i].scale);
        _places[i] = (part.parent < 0 ? field : _places[static_cast<size_t>(part.parent)]) * own;
        if (part.parent >= 0) _pose[i].alpha *= _pose[static_cast<size_t>(part.parent)].alpha;
    }
    for (const size_t i : rig->drawing) {
        if (_pose[i].shown->empty() || _pose[i].alpha <= 0) continue;
        const Sprite* picture = PictureOf(*_pose[i].shown);
        const Vector2 pivot = rig->parts[i].pivot;
        const Rect place{{-pivot.x, pivot.y - picture->size.y}, picture->size};
        painter.Draw(*picture, _places[i] * upright, place, colour.WithAlpha(colour.a * _pose[i].alpha) * tint);
    }
}

}  // namespace Engine
