#include "Game/Stage/TraysView.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Random/Random.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Scene/Scene.h"
#include "Game/Stage/Pictures.h"

namespace Game {

// ---- One guest -----------------------------------------------------------------------------------------------------

DESCRIBE(TrayView) { is.A<Component>(); }

namespace {

constexpr float PlateSpacing = 1.825f;
constexpr float PlateScale = 0.875f;
constexpr Vector2 GuestPlace{0.675f, 17.33f};
constexpr Vector2 TrayPlace{6.075f, 15.88f};
constexpr float RaisedBy = 0.575f;
constexpr Vector2 TraySize{6.25f, 2.29f};  // for three plates

// They stand between the street and the counter.
constexpr int GuestOrder = 20, TrayOrder = 40;

}  // namespace

void TrayView::Initialize(const TrayModel& model, const std::string& guest) {
    Scene& scene = GetScene();
    SceneObject& figure = scene.Create("Guest", &Owner());
    figure.GetTransform().SetLocalPosition(GuestPlace);
    _guest = &figure.Add<Character>();
    _guest->SortingOrder = GuestOrder;
    _guest->SetRig(Current<Assets>().Load<const Rig>(fmt::format("art/guests/{}/rig", guest)));
    _guest->Play("wait");

    SceneObject& tray = scene.Create("Tray", &Owner());
    _tray = &tray;
    tray.GetTransform().SetLocalPosition(TrayPlace);
    tray.Add<SortingGroup>().SortingOrder = TrayOrder;
    const auto count = static_cast<float>(model.Plates().size());
    const float width = TraySize.x + (count - 3) * PlateSpacing;
    AddPicture(tray, "art/level/tray").Size = Vector2{width, TraySize.y};
    for (const PlateModel& plate : model.Plates()) {
        const float slot = static_cast<float>(_plates.size()) - (count - 1) / 2;
        _plates.push_back({plate.type, {slot * PlateSpacing, 0.12f}, plate.isEmpty});
        AddPicture(tray, fmt::format("art/level/plate-{}", static_cast<int>(plate.type)), _plates.back().place,
                   PlateScale);
    }
    for (const Plate& plate : _plates) {
        if (plate.isEmpty) continue;
        AddFood(plate);
        ++_placedFood;
    }
    tray.GetTransform().SetLocalScale(std::min(TraySize.x * 1.1f / width, 1.0f));
}

TrayView::Plate* TrayView::GetFreePlate(BlockType type) {
    const auto plate =
        std::ranges::find_if(_plates, [=](const Plate& plate) { return plate.isEmpty && plate.type == type; });
    return plate == _plates.end() ? nullptr : &*plate;
}

bool TrayView::IsFinalPlate(BlockType type) const {
    const auto isEmpty = [](const Plate& plate) { return plate.isEmpty; };
    return std::ranges::count_if(_plates, isEmpty) == 1 && std::ranges::find_if(_plates, isEmpty)->type == type;
}

SpriteRenderer& TrayView::AddFood(const Plate& plate) {
    return AddPicture(*_tray, fmt::format("art/level/dish-{}", static_cast<int>(plate.type)), plate.place, PlateScale);
}

/// The dish stands up out of the steam.
Task<> TrayView::PlaceFood(BlockType type) {
    Plate* plate = GetFreePlate(type);
    if (!plate) co_return;
    plate->isEmpty = false;
    ShowEffect("game/effects/steam", PlaceOf(*plate));
    Transform& food = AddFood(*plate).GetTransform();
    food.SetLocalScale(0.2f);
    if (!_isHappy) {
        _guest->Play("taste");
        _guest->Queue("idle");
    }
    co_await ScaleTo(food, 1, 0.3f).Ease(Ease::OutBack);
    PlayAudio(fmt::format("audio/dish-plate-{}", std::min<size_t>(++_placedFood, 3)));
}

Task<> TrayView::PlayHappy() {
    _isHappy = true;
    const Finally isOver([this] { _isHappy = false; });
    PlayAudio("audio/guest-happy");
    _guest->Play("happy");
    ShowEffect("game/effects/stars", _guest->GetTransform().Position());
    co_await Delay(_guest->Length("happy"));
}

void TrayView::SetRaised(bool isRaised) {
    MoveLocalYTo(_tray->GetTransform(), TrayPlace.y + (isRaised ? RaisedBy : 0), 0.25f);
}

// ---- Their queue ---------------------------------------------------------------------------------------------------

DESCRIBE(TraysView) {
    is.A<Component>();
    is.Stored<&TraysView::_spacing>("Spacing");
    is.Stored<&TraysView::_switchDuration>("SwitchDuration");
    is.Stored<&TraysView::_walksOffBy>("WalksOffBy");
    is.Stored<&TraysView::_guests>("Guests");
}

void TraysView::CreateTrays(const TraysModel& model, bool isThereAlready) {
    if (_row)
        _row->Destroy();
    else
        Shuffle(_guests, UnseededRandom());
    _row = &GetScene().Create("Row", &Owner());
    _trays.clear();
    _isSwitching = false;
    const auto add = [&](const TrayModel& tray) {
        const size_t number = static_cast<size_t>(model.ActiveTrayNumber()) + _trays.size();
        SceneObject& object = GetScene().Create("Tray", _row.Get());
        object.GetTransform().SetLocalPosition({_spacing * static_cast<float>(_trays.size() + 1), 0});
        _trays.push_back(&object.Add<TrayView>());
        _trays.back()->Initialize(tray, _guests[number % _guests.size()]);
    };
    if (model.ActiveTray()) add(*model.ActiveTray());
    for (const TrayModel& tray : model.Waiting()) add(tray);
    _active = isThereAlready ? 0 : -1;
    _row->GetTransform().SetLocalPosition({-_spacing * static_cast<float>(_active + 1), 0});
    if (TrayView* tray = ActiveTray()) {
        tray->Play("idle");
        if (_isRaised) tray->SetRaised(true);
    }
}

TrayView* TraysView::ActiveTray() const {
    return _active >= 0 && static_cast<size_t>(_active) < _trays.size() ? _trays[static_cast<size_t>(_active)].Get()
                                                                        : nullptr;
}

Vector2 TraysView::FreePlate(BlockType type) const {
    TrayView* tray = ActiveTray();
    const TrayView::Plate* plate = tray ? tray->GetFreePlate(type) : nullptr;
    return plate ? tray->PlaceOf(*plate) : GetTransform().ToWorld(TrayPlace);
}

void TraysView::PlayHappy() {
    if (TrayView* tray = ActiveTray(); tray && !tray->IsHappy()) tray->PlayHappy().Forget();
}

Task<> TraysView::PlaceFood(BlockType type) { return ActiveTray() ? ActiveTray()->PlaceFood(type) : Done(); }

Task<> TraysView::SwitchTray() {
    _isSwitching = true;
    const Finally isOver([this] { _isSwitching = false; });
    const Link<TrayView> old = ActiveTray();
    if (old) {
        co_await WaitUntil([old] { return !old || !old->IsHappy(); });
        if (old) old->Play("step");
        if (old)
            MoveLocalXTo(old->GetTransform(), old->GetTransform().LocalPosition().x - _walksOffBy, _switchDuration);
    }
    ++_active;
    if (TrayView* next = ActiveTray()) {
        next->Play("step");
        next->SetRaised(_isRaised);
        PlayAudio("audio/guest-arrives");
    }
    co_await MoveLocalXTo(_row->GetTransform(), -_spacing * static_cast<float>(_active + 1), _switchDuration)
        .Ease(Ease::InOutSine);
    if (old) old->Owner().Destroy();
    if (TrayView* next = ActiveTray()) next->Play("idle");
}

void TraysView::SetRaised(bool isRaised) {
    _isRaised = isRaised;
    if (TrayView* tray = ActiveTray()) tray->SetRaised(isRaised);
}

}  // namespace Game
