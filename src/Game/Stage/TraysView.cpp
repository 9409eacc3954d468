#include "Game/Stage/TraysView.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Random/Random.h"
#include "Core/Sound/IAudioManager.h"
#include "Engine/Basics/Finally.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Game/Stage/Pictures.h"

namespace Game {

// ---- One guest -----------------------------------------------------------------------------------------------------

DESCRIBE(TrayView) { is.A<Component>(); }

namespace {

constexpr float PlateSpacing = 1.825f;
constexpr float PlateScale = 0.875f;
constexpr Vector2 GuestPlace{0.675f, 17.2f};
constexpr Vector2 TrayPlace{6.075f, 15.88f};
constexpr float RaisedBy = 0.575f;
constexpr Vector2 TraySize{6.25f, 2.29f};  // for three plates

// They stand between the street and the counter.
constexpr int GuestOrder = 20, VeilOrder = 21, TrayOrder = 40;

// The next guest looks over the tray of the first one; the others queue closely behind him.
constexpr float ToNext = 10.725f, ToOthers = 4.85f, BetweenOthers = 4.5f;
constexpr float OthersSize = 0.9f;
constexpr float AboveCounter = 1.95f;  // the middle of a guest
constexpr Rect VeiledPart{{-1.825f, 15.25f}, {BetweenOthers, 4.475f}};
constexpr Colour Day{1, 0.922f, 0.769f, 0.5f}, Night{0.514f, 0.565f, 0.659f, 1};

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
    _traySize = std::min(TraySize.x * 1.1f / width, 1.0f);
    AddVeil();
}

/// Of the colour of the wall, so that only the guest pales.
void TrayView::AddVeil() {
    SceneObject& veil = GetScene().Create("Veil", &Owner());
    veil.GetTransform().UseRect();
    veil.GetTransform().SetSize(VeiledPart.size);
    veil.GetTransform().SetLocalPosition(VeiledPart.Center());
    _veil = &veil.Add<Image>();
    _veil->IsRaycastTarget = false;
    _veil->SortingOrder = VeilOrder;
}

void TrayView::StandAt(float place, bool isNight) {
    const float back = std::clamp(place - 1, 0.0f, 1.0f), size = Lerp(1, OthersSize, back);
    GetTransform().SetLocalPosition(
        {std::min(place, 1.0f) * ToNext + back * ToOthers + std::max(place - 2, 0.0f) * BetweenOthers, 0});
    _guest->GetTransform().SetLocalPosition(GuestPlace - Vector2{0, (1 - size) * AboveCounter});
    _guest->GetTransform().SetLocalScale(size);
    _guest->colour = isNight ? Lerp(Colour{}, Night, back) : Colour{};
    _veil->colour = Day.WithAlpha(isNight ? 0 : Day.a * back);
    _tray->GetTransform().SetLocalScale(_traySize * std::clamp(1 - 2 * place, 0.0f, 1.0f));
}

Task<> TrayView::WalkOff(float secondsForPlace) {
    const float way = Camera::Of(Owner().Layer)->ViewSize().x / 2 + TraySize.x;
    co_await MoveLocalXTo(GetTransform(), -way, secondsForPlace * way / ToNext).Ease(Ease::Linear);
    Owner().Destroy();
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
    is.Stored<&TraysView::_switchDuration>("SwitchDuration");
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
        _trays.push_back(&object.Add<TrayView>());
        _trays.back()->Initialize(tray, _guests[number % _guests.size()]);
    };
    if (model.ActiveTray()) add(*model.ActiveTray());
    for (const TrayModel& tray : model.Waiting()) add(tray);
    _active = isThereAlready ? 0 : -1;
    StandUp(static_cast<float>(_active));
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
        if (old) old->WalkOff(_switchDuration).Forget();
    }
    ++_active;
    if (TrayView* next = ActiveTray()) {
        next->Play("step");
        next->SetRaised(_isRaised);
        PlayAudio("audio/guest-arrives");
    }
    co_await MoveUp();
    if (TrayView* next = ActiveTray()) next->Play("idle");
}

/// Gives everybody his place in the queue.
void TraysView::StandUp(float first) {
    _first = first;
    for (size_t number = 0; number < _trays.size(); ++number) {
        const float place = static_cast<float>(number) - first;
        if (_trays[number] && static_cast<int>(number) >= _active) _trays[number]->StandAt(place, IsNight);
    }
}

Tween TraysView::MoveUp() {
    return Change<float>(*this, _first, static_cast<float>(_active), _switchDuration,
                         [this](float first) { StandUp(first); })
        .Ease(Ease::InOutSine);
}

void TraysView::SetRaised(bool isRaised) {
    _isRaised = isRaised;
    if (TrayView* tray = ActiveTray()) tray->SetRaised(isRaised);
}

}  // namespace Game
