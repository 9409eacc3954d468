/*
 * Moves objects along straight sections and keeps their drawing order in step with their position.
 * MoveTarget recomputes the remaining distance on each update and reads its curves from that,
 * while BlockOrderSorter sorts again once its object has moved noticeably. The settings are held
 * by pointer and must outlive the target.
 */
#include "Game/Stage/Movement.h"

#include <algorithm>

namespace Game {

DESCRIBE(MoveSettings) {
    is.Stored<&MoveSettings::Kinds>("Kinds");
    is.Stored<&MoveSettings::Speed>("Speed");
    is.Stored<&MoveSettings::SpeedByDistance>("SpeedByDistance");
    is.Stored<&MoveSettings::ScaleByDistance>("ScaleByDistance");
    is.Stored<&MoveSettings::RotationByDistance>("RotationByDistance");
    is.Stored<&MoveSettings::XOffsetByDistance>("XOffsetByDistance");
    is.Stored<&MoveSettings::YOffsetByDistance>("YOffsetByDistance");
}

MoveTarget::MoveTarget(Vector2 position, const MoveSettings& settings, Transform& moved, Transform& shape)
    : _position(position),
      _settings(&settings),
      _moved(&moved),
      _shape(&shape),
      _fullDistance((position - moved.Position()).Length()) {}

bool MoveTarget::Update(float seconds) {
    constexpr float Arrived = 0.01f;
    const auto partOf = [this](float distance) {
        // A section that starts at its target has no length. It counts as finished, which avoids
        // dividing by zero.
        return _fullDistance == 0 ? 0 : std::clamp(distance / _fullDistance, 0.0f, 1.0f);
    };
    const Vector2 toTarget = _position - _moved->Position();
    const float before = toTarget.Length();
    const float step = _settings->SpeedByDistance.At(partOf(before)) * _settings->Speed * seconds;
    // A step beyond the target also counts as arrival, so the object cannot overshoot.
    const bool hasArrived = before - step < Arrived;
    const float after = hasArrived ? 0 : before - step;
    // With 4 units left and a step of 1, after / before is 0.75, which puts the object 3 units
    // from the target on the same line.
    _moved->SetPosition(hasArrived ? _position : _position - toTarget * (after / before));

    const float part = partOf(after);
    _shape->SetLocalScale(_settings->ScaleByDistance.At(part));
    _shape->SetLocalRotation(_settings->RotationByDistance.At(part));
    _shape->SetLocalPosition({_settings->XOffsetByDistance.At(part), _settings->YOffsetByDistance.At(part)});
    return hasArrived;
}

DESCRIBE(BlockOrderSorter) { is.A<Component>(); }

void BlockOrderSorter::SetForeground(bool isForeground) {
    _isForeground = isForeground;
    Sort();
}

void BlockOrderSorter::SetBaseOrder(int order) {
    _baseOrder = order;
    Sort();
}

void BlockOrderSorter::Sort() {
    _sortedAt = GetTransform().Position();
    auto& group = Owner().GetOrAdd<SortingGroup>();
    group.SortingLayer = _isForeground ? "GameplayForeground" : "Gameplay";
    // Height outweighs x by 100 to 1. With base order 0, an object at (2, 3) gets -302 and one at
    // (2, 2) gets -202, so the lower one is in front.
    group.SortingOrder = _baseOrder - static_cast<int>(_sortedAt.x + 100 * _sortedAt.y);
}

void BlockOrderSorter::OnUpdate() {
    constexpr float Noticed = 0.01f;
    if ((GetTransform().Position() - _sortedAt).Length() > Noticed) Sort();
}

}  // namespace Game
