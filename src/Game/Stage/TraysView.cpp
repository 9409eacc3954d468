/*
 * Shows a queue of guests with their trays and brings finished dishes to their plates. TraysView
 * creates one TrayView per tray and places them all from a single number, _first, which MoveUp
 * animates towards _active. An order reserves a plate through TakeOrder, and Serve then shows the
 * dish, waits until its guest is at the counter, flies it over and puts it down. The dish that
 * completes a tray also calls SwitchTray. Restore takes the view back to an earlier model,
 * rebuilding the queue if the active guest differs.
 */
#include "Game/Stage/TraysView.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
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

std::string PictureOfDish(BlockType type) { return fmt::format("art/level/dish-{}", static_cast<int>(type)); }

// Sorting orders between the street and the counter.
constexpr int WaitingOrder = 10, GuestOrder = 20, VeilOrder = 21, TrayOrder = 40;

constexpr float AboveCounter = 1.95f;                        // height of a guest's centre
constexpr Rect VeiledPart{{-2.5f, -1.95f}, {4.5f, 4.475f}};  // relative to a guest's centre
constexpr Colour Day{1, 0.922f, 0.769f, 0.5f}, Night{0.514f, 0.565f, 0.659f, 1};

}  // namespace

void TrayView::Initialize(const TrayModel& model, const std::string& guest, const TraysLayout& layout) {
    // Only the address is kept, so the layout must outlive this view. TraysView passes its own
    // member.
    _layout = &layout;
    Scene& scene = GetScene();
    SceneObject& figure = scene.Create("Guest", &Owner());
    figure.GetTransform().SetLocalPosition(layout.Guest);
    _guest = &figure.Add<Character>();
    _guest->SortingOrder = GuestOrder;
    _guest->SetRig(Current<Assets>().Load<const Rig>(fmt::format("art/guests/{}/rig", guest)));
    _guest->Play("wait");

    SceneObject& tray = scene.Create("Tray", &Owner());
    _tray = &tray;
    tray.GetTransform().SetLocalPosition(layout.Tray);
    tray.Add<SortingGroup>().SortingOrder = TrayOrder;
    const auto count = static_cast<float>(model.Plates().size());
    // TraySize fits three plates. Each further plate widens the tray by one spacing, and two
    // plates make it one spacing narrower.
    const float width = layout.TraySize.x + (count - 3) * layout.PlateSpacing;
    AddPicture(tray, "art/level/tray").Size = Vector2{width, layout.TraySize.y};
    for (const PlateModel& plate : model.Plates()) {
        // The plate is not yet in the list, so its size is the index. Three plates get the slots
        // -1, 0 and 1, two get -0.5 and 0.5.
        const float slot = static_cast<float>(_plates.size()) - (count - 1) / 2;
        _plates.push_back({plate.Type, {slot * layout.PlateSpacing, 0.12f}, plate.IsEmpty});
        AddPicture(tray, fmt::format("art/level/plate-{}", static_cast<int>(plate.Type)), _plates.back().Position,
                   layout.PlateScale);
    }
    for (Plate& plate : _plates) {
        if (plate.IsFree) continue;
        plate.Dish = &AddPicture(tray, PictureOfDish(plate.Type), plate.Position, layout.PlateScale).Owner();
        ++_dishCount;
    }
    // Shrinks wide trays to at most 1.1 times the normal width, and never enlarges one. A tray 1.5
    // times as wide gets about 0.73.
    _traySize = std::min(layout.TraySize.x * 1.1f / width, 1.0f);
    AddVeil();
}

/// Adds a veil in the colour of the wall, so that only the guest behind it looks paler.
void TrayView::AddVeil() {
    SceneObject& veil = GetScene().Create("Veil", &Owner());
    veil.GetTransform().UseRect();
    veil.GetTransform().SetSize(VeiledPart.size);
    veil.GetTransform().SetLocalPosition(_layout->Guest + VeiledPart.Center());
    _veil = &veil.Add<Image>();
    // Keeps the veil from catching input meant for what is behind it.
    _veil->IsRaycastTarget = false;
    _veil->SortingOrder = VeilOrder;
}

void TrayView::SetQueuePosition(float guestsInFront, bool isNight) {
    const float back = std::clamp(guestsInFront - 1, 0.0f, 1.0f);  // 0 up to the next guest, 1 for those behind
    const float size = Lerp(1, _layout->OthersSize, back);
    // The number may be fractional while the queue moves. 1 gives ToNext, 2 adds ToOthers, and
    // each further guest adds BetweenOthers. A negative number, used for a returning guest, lies
    // on the other side of the counter.
    const float x = std::min(guestsInFront, 1.0f) * _layout->ToNext + back * _layout->ToOthers +
                    std::max(guestsInFront - 2, 0.0f) * _layout->BetweenOthers;
    GetTransform().SetLocalPosition({x, 0});
    // Scaling works around the centre, so a smaller guest is lowered to keep the same bottom edge.
    // Size 0.8 lowers it by 0.39.
    _guest->GetTransform().SetLocalPosition(_layout->Guest - Vector2{0, (1 - size) * AboveCounter});
    _guest->GetTransform().SetLocalScale(size);
    // At night distant guests are tinted and the veil is invisible. By day they keep their colour
    // and the veil makes them paler.
    _guest->colour = isNight ? Lerp(Colour{}, Night, back) : Colour{};
    _veil->colour = Day.WithAlpha(isNight ? 0 : Day.a * back);
    // The tray is hidden until its guest is half a place away, has half its size at 0.25 and its
    // full size at 0.
    _tray->GetTransform().SetLocalScale(_traySize * std::clamp(1 - 2 * guestsInFront, 0.0f, 1.0f));
}

Task<> TrayView::WalkOff(float secondsPerGuest) {
    // Half the view plus a tray's width takes the guest out of sight, starting from the middle of
    // the view.
    const float distance = Camera::Of(Owner().Layer)->ViewSize().x / 2 + _layout->TraySize.x;
    // The time grows with the distance, so the guest walks at a constant speed of one ToNext per
    // secondsPerGuest.
    co_await MoveLocalXTo(GetTransform(), -distance, secondsPerGuest * distance / _layout->ToNext).Ease(Ease::Linear);
    Owner().Destroy();
}

void TrayView::Restore(const TrayModel& model) {
    for (size_t i = 0; i < _plates.size(); ++i) {
        // Plates are matched by index, so the model must list them in the order given to
        // Initialize. Only dishes that the model no longer has are removed.
        if (_plates[i].IsFree || !model.Plates()[i].IsEmpty) continue;
        _plates[i].IsFree = true;
        --_dishCount;
        // The plate is free at once, while its dish still shrinks. The copied link keeps naming
        // the old dish even if PutOnPlate stores a new one.
        const Link<SceneObject> dish = _plates[i].Dish;
        ScaleTo(dish->GetTransform(), 0, 0.2f).Then([dish] { dish->Destroy(); });
    }
}

int TrayView::TakePlate(BlockType type) {
    const int found = Core::IndexOf(_plates, [=](const Plate& plate) { return plate.IsFree && plate.Type == type; });
    // Reserves the plate when the order is taken, long before the dish arrives, so that two orders
    // cannot get the same one.
    if (found >= 0) _plates[static_cast<size_t>(found)].IsFree = false;
    return found;
}

// Gives the place of a plate for a tray that stands at the counter and is not raised, even if it
// still waits in the queue. PlateOf adds the raise.
Vector2 TrayView::PositionOf(int plate) const {
    return _layout->Tray + _plates[static_cast<size_t>(plate)].Position * _traySize;
}

void TrayView::Receive() {
    ++_dishCount;
    _guest->Play(IsServed() ? "happy" : "taste");
    _guest->Queue("idle");
    if (IsServed()) ShowEffect("game/effects/stars", _guest->GetTransform().Position());
}

void TrayView::PutOnPlate(SceneObject& dish, int plate) {
    _plates[static_cast<size_t>(plate)].Dish = &dish;
    // The parent must be set first, since the position below is relative to the tray.
    dish.SetParent(_tray.Get());
    dish.GetTransform().SetLocalPosition(_plates[static_cast<size_t>(plate)].Position);
}

void TrayView::SetRaised(bool isRaised) {
    // The target is absolute, so repeated calls do not add up.
    MoveLocalYTo(_tray->GetTransform(), _layout->Tray.y + (isRaised ? _layout->RaisedBy : 0), 0.25f);
}

// ---- The queue -----------------------------------------------------------------------------------------------------

DESCRIBE(TraysLayout) {
    is.Stored<&TraysLayout::Guest>("Guest");
    is.Stored<&TraysLayout::Tray>("Tray");
    is.Stored<&TraysLayout::RaisedBy>("RaisedBy");
    is.Stored<&TraysLayout::TraySize>("TraySize");
    is.Stored<&TraysLayout::PlateSpacing>("PlateSpacing");
    is.Stored<&TraysLayout::PlateScale>("PlateScale");
    is.Stored<&TraysLayout::ToNext>("ToNext");
    is.Stored<&TraysLayout::ToOthers>("ToOthers");
    is.Stored<&TraysLayout::BetweenOthers>("BetweenOthers");
    is.Stored<&TraysLayout::OthersSize>("OthersSize");
}
DESCRIBE(TraysView) {
    is.A<Component>();
    is.Stored<&TraysView::_guests>("Guests");
    is.Stored<&TraysView::_layout>("Layout");
    is.Stored<&TraysView::_switchDuration>("SwitchDuration");
    is.Stored<&TraysView::_switchCurve>("SwitchCurve");
    is.Stored<&TraysView::_dishSpeed>("DishSpeed");
    is.Stored<&TraysView::_dishDuration>("DishDuration");
    is.Stored<&TraysView::_dishCurve>("DishCurve");
    is.Stored<&TraysView::_joyDuration>("JoyDuration");
    is.Stored<&TraysView::_longJoyDuration>("LongJoyDuration");
}

void TraysView::CreateTrays(const TraysModel& model) {
    // Guests are shuffled only the first time. A rebuilt queue keeps their order, so a tray number
    // keeps its guest.
    if (_row)
        _row->Destroy();
    else
        Shuffle(_guests, UnseededRandom());
    _row = &GetScene().Create("Row", &Owner());
    _trays.clear();
    // Nobody is at the counter yet. The first SwitchTray raises this to 0.
    _active = -1;
    _startNumber = model.ActiveTrayNumber();
    const auto add = [&](const TrayModel& tray) {
        // Counts on from the number of the active tray in the model. With a start of 4 and three
        // guests, the second tray is number 5 and gets guest 2.
        const size_t number = static_cast<size_t>(_startNumber) + _trays.size();
        SceneObject& object = GetScene().Create("Tray", _row.Get());
        _trays.push_back(&object.Add<TrayView>());
        _trays.back()->Initialize(tray, _guests[number % _guests.size()], _layout);
    };
    if (model.ActiveTray()) add(*model.ActiveTray());
    for (const TrayModel& tray : model.Waiting()) add(tray);
    // Starts the first guest one place away from the counter, as 0 - (-1) is 1.
    PlaceGuests(-1);
}

TrayView* TraysView::TrayAt(int number) const {
    return number >= 0 && number < std::ssize(_trays) ? _trays[static_cast<size_t>(number)].Get() : nullptr;
}

Task<> TraysView::SwitchTray() {
    if (TrayView* old = ActiveTray()) {
        old->Play("step");
        // Not awaited, so the served guest leaves while the next one approaches.
        old->WalkOff(_switchDuration).Forget();
    }
    ++_active;
    return BringGuest();
}

/// Brings the active guest to the counter.
Task<> TraysView::BringGuest() {
    _isSwitching = true;
    // Resets the flag even if the coroutine ends early through an exception.
    const Finally isOver([this] { _isSwitching = false; });
    if (TrayView* next = ActiveTray()) {
        next->Play("step");
        next->SetRaised(_isRaised);
        PlayAudio("audio/guest-arrives");
    }
    co_await MoveUp();
    // Looked up again, since the guest may have changed or gone during the wait. After the last
    // guest there is none.
    if (TrayView* next = ActiveTray()) next->Play("idle");
}

/// Places all guests in the queue. Guests who have been served are not included, since they are walking off.
void TraysView::PlaceGuests(float first) {
    _first = first;
    // Before the first switch _active is -1, which is no valid index.
    for (int number = std::max(_active, 0); number < std::ssize(_trays); ++number) {
        if (TrayView* tray = TrayAt(number)) tray->SetQueuePosition(static_cast<float>(number) - first, IsNight);
    }
}

Tween TraysView::MoveUp() {
    return Change<float>(*this, _first, static_cast<float>(_active), _switchDuration,
                         [this](float first) { PlaceGuests(first); })
        .Ease(_switchCurve);
}

void TraysView::Restore(const TraysModel& model) {
    if (!model.ActiveTray()) return;
    // Compares the numbers of the guests in the view and in the model. With a start of 2 and
    // _active 3, the view is at 5, and a model at 4 means one guest back.
    const int guestsBack = _startNumber + _active - model.ActiveTrayNumber();
    if (guestsBack == 0) return ActiveTray()->Restore(*model.ActiveTray());
    CreateTrays(model);
    // Replaces the placement by CreateTrays. One guest back puts the returning guest at -1, where
    // guests walk off, and BringGuest then moves the queue from there to _active, which must be 0
    // by then.
    PlaceGuests(static_cast<float>(guestsBack));
    _active = 0;
    BringGuest().Forget();
}

Vector2 TraysView::Counter() const { return GetTransform().ToWorld(_layout.Tray); }

// ---- Dishes --------------------------------------------------------------------------------------------------------

TraysView::Order TraysView::TakeOrder(BlockType type) {
    const auto isWaiting = [](const Link<TrayView>& tray) { return tray && tray->HasFreePlates(); };
    // Takes the first tray in the queue with any free plate. If that one has none for this type,
    // later trays are not tried and the order fails. Links to guests who have left are skipped.
    const auto tray = std::ranges::find_if(_trays, isWaiting);
    const int plate = tray == _trays.end() ? -1 : (*tray)->TakePlate(type);
    if (plate < 0) throw std::logic_error("[TraysView] There is no free plate for " + NameOf(type));
    return {type, *tray, plate};
}

Vector2 TraysView::PlateOf(const Order& order) const {
    return GetTransform().ToWorld(order.Tray->PositionOf(order.Plate) + Vector2{0, _isRaised ? _layout.RaisedBy : 0});
}

/// Dishes of the next guest wait closer to their plates than those of the guests after that.
Vector2 TraysView::JoinPosition(const Order& order) const {
    if (IsAtCounter(order.Tray)) return PlateOf(order);
    const auto number = std::ranges::find(_trays, order.Tray) - _trays.begin();
    // During a switch the approaching guest is already the active one, otherwise the next is
    // _active + 1. With _active 1 guest 2 is next, and still is when the switch has made _active
    // 2.
    const bool isNext = number <= _active + !_isSwitching;
    return PlateOf(order) + Vector2{0, isNext ? 1.9f : 3.1f};
}

Task<> TraysView::Serve(Order order, Vector2 joinedAt) {
    const Link<TrayView> tray = order.Tray;
    const Link<SpriteRenderer> dish =
        &AddPicture(Owner(), PictureOfDish(order.Type), GetTransform().ToLocal(joinedAt), _layout.PlateScale);
    dish->GetTransform().SetLocalScale(0.2f);
    const Tween rises = ScaleTo(dish->GetTransform(), tray->TraySize(), 0.3f).Ease(Ease::OutBack);
    ShowEffect("game/effects/steam", joinedAt);
    if (!IsAtCounter(tray)) {
        // Puts the waiting dish behind the guests, whose order is 20.
        dish->SortingOrder = WaitingOrder;
        co_await WaitUntil([this, tray] { return IsAtCounter(tray); });
    }
    dish->SortingLayer = "GameplayForeground";
    // A dish that joined at the counter is already at its plate and skips the flight. The plate is
    // looked up after the wait, since the tray may have been raised meanwhile.
    if (const float distance = (PlateOf(order) - joinedAt).Length(); distance > 0.1f) {
        co_await rises;
        // Near and far dishes fly at the same speed, except where the duration would leave its
        // range.
        const float duration = std::clamp(distance / _dishSpeed, _dishDuration.From, _dishDuration.To);
        co_await MoveTo(dish->GetTransform(), PlateOf(order), duration).Ease(_dishCurve);
    }
    tray->Receive();
    // Read before the next await, because other dishes can arrive during it and only the one that
    // completed the tray may switch guests.
    const bool isLast = tray->IsServed();
    const Task<> joy = isLast ? Cheer() : Done();
    co_await rises;
    tray->PutOnPlate(dish->Owner(), order.Plate);
    // The sound follows the number of dishes and stays at the third from then on.
    PlayAudio(fmt::format("audio/dish-plate-{}", std::min(tray->DishCount(), 3)));
    if (isLast) PlayAudio("audio/guest-happy");
    co_await joy;
    if (isLast) co_await SwitchTray();
}

/// Waits while the served guest cheers, which takes longer if no dishes wait for the next guest.
Task<> TraysView::Cheer() {
    co_await Delay(_joyDuration);
    const TrayView* next = TrayAt(_active + 1);
    // Adds only the difference, so both delays together last _longJoyDuration. This also applies
    // when no guest follows.
    if (!next || !next->HasDishes()) co_await Delay(_longJoyDuration - _joyDuration);
}

void TraysView::SetRaised(bool isRaised) {
    // Stored as well, so that BringGuest can raise the tray of the next guest.
    _isRaised = isRaised;
    if (TrayView* tray = ActiveTray()) tray->SetRaised(isRaised);
}

}  // namespace Game
