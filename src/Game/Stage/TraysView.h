#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Random/Range.h"
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Game/Board/TraysModel.h"
#include "Game/Stage/Movement.h"

namespace Game {

/// Positions of guests and trays, in world units relative to the board.
struct TraysLayout {
    DESCRIBED_STRUCT(TraysLayout)
    Vector2 Guest{0.675f, 17.2f};    ///< the guest at the counter
    Vector2 Tray{6.075f, 15.88f};    ///< centre of this guest's tray
    float RaisedBy = 0.575f;         ///< how far the tray moves up for the shelf
    Vector2 TraySize{6.25f, 2.29f};  ///< for three plates; each further one makes it longer
    float PlateSpacing = 1.825f;
    float PlateScale = 0.875f;

    float ToNext = 10.725f;      ///< from the guest at the counter to the next one, who looks over the tray
    float ToOthers = 4.85f;      ///< from the next guest to the third
    float BetweenOthers = 4.5f;  ///< between all guests after that
    float OthersSize = 0.9f;
};

/// A guest, and the tray with the ordered plates.
class TrayView final : public Component {
    DESCRIBED(TrayView)
public:
    void Initialize(const TrayModel& model, const std::string& guest, const TraysLayout& layout);

    /// Moves the guest to a position in the queue, which may be a fraction during the movement. Guests further back are
    /// smaller and paler, and have no tray.
    void SetQueuePosition(float guestsInFront, bool isNight);

    /// Moves the guest and the tray out of the window to the left, and destroys them. The speed is that of the queue,
    /// which moves up by one guest in `secondsPerGuest`.
    Task<> WalkOff(float secondsPerGuest);

    /// Removes dishes that are no longer in the model.
    void Restore(const TrayModel& model);

    /// Reserves the first free plate of this colour and returns its index, or -1 if there is none.
    int TakePlate(BlockType type);
    bool HasFreePlates() const { return Contains(_plates, true, &Plate::IsFree); }
    bool HasDishes() const { return Contains(_plates, false, &Plate::IsFree); }  ///< even if still flying
    Vector2 PositionOf(int plate) const;  ///< in the space of `TraysView`, for a guest at the counter
    float TraySize() const { return _traySize; }

    /// Counts a dish that has arrived. The guest tastes it, or cheers if it is the last one.
    void Receive();
    void PutOnPlate(SceneObject& dish, int plate);
    bool IsServed() const { return _dishCount == std::ssize(_plates); }
    int DishCount() const { return _dishCount; }

    void Play(const char* animation) { _guest->Play(animation); }

    /// Moves the tray up to make room for the shelf, or down again.
    void SetRaised(bool isRaised);

private:
    struct Plate {
        BlockType Type;
        Vector2 Position;  // on the tray
        bool IsFree = true;
        Link<SceneObject> Dish;
    };

    void AddVeil();

    const TraysLayout* _layout = nullptr;
    Link<Character> _guest;
    Link<Image> _veil;
    Link<SceneObject> _tray;
    float _traySize = 1;
    std::vector<Plate> _plates;
    int _dishCount = 0;
};

/// The queue of a board's guests. Each guest comes to the counter, waits for the ordered dishes, cheers, and leaves.
///
/// The model does not wait for them. A dish whose guest has not arrived yet stays above the counter until then.
class TraysView final : public Component {
    DESCRIBED(TraysView)
public:
    bool IsNight = false;

    /// Creates the queue. The first guest comes to the counter with the first call of `SwitchTray`.
    void CreateTrays(const TraysModel& model);
    Task<> SwitchTray();

    /// Shows the state before an undone move: removes dishes, and brings back guests who have been served since then.
    void Restore(const TraysModel& model);
    Vector2 Counter() const;  ///< the position of trays in the world

    /// A dish and its plate, which belongs to the first guest with free plates.
    struct Order {
        BlockType Type;
        Link<TrayView> Tray;
        int Plate;
    };
    Order TakeOrder(BlockType type);

    /// Returns the position in the world where three blocks become the dish. This is its plate, or a position above it
    /// if the guest is not at the counter yet.
    Vector2 JoinPosition(const Order& order) const;

    /// Shows the new dish where its blocks were joined. If that is not its plate, waits until the guest is at the
    /// counter, and moves the dish there. After a guest's last dish, calls the next guest.
    Task<> Serve(Order order, Vector2 joinedAt);

    void SetRaised(bool isRaised);

private:
    TrayView* ActiveTray() const { return TrayAt(_active); }
    TrayView* TrayAt(int number) const;
    bool IsAtCounter(const Link<TrayView>& tray) const { return !_isSwitching && tray == ActiveTray(); }
    Vector2 PlateOf(const Order& order) const;
    Task<> Cheer();
    Task<> BringGuest();
    void PlaceGuests(float first);
    Tween MoveUp();

    // Settings of its template.
    std::vector<std::string> _guests;
    TraysLayout _layout;
    float _switchDuration = 0.7f;
    Curve _switchCurve = Ease::InOutSine;

    // The movement of dishes whose blocks were not joined on their plate.
    float _dishSpeed = 12;  // units per second, within the limits of `_dishDuration`
    Core::RangeFloat _dishDuration{0.2f, 0.5f};
    Curve _dishCurve = Ease::InQuad;

    float _joyDuration = 0.55f;     // seconds for which a served guest cheers
    float _longJoyDuration = 0.9f;  // the same, if no dishes wait for the next guest

    Link<SceneObject> _row;
    std::vector<Link<TrayView>> _trays;
    int _startNumber = 0;  // number of the first tray in the list among all trays of the board
    int _active = -1;
    float _first = -1;  // index of the guest at the counter; a fraction while the queue moves
    bool _isSwitching = false;
    bool _isRaised = false;
};

}  // namespace Game
