#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "Core/Basics/Random/Range.h"
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Game/Board/TraysModel.h"
#include "Game/Stage/Movement.h"

namespace Game {

/// Where guests and trays stand, in units of the level.
struct TrayPlaces {
    DESCRIBED_STRUCT(TrayPlaces)
    Vector2 Guest{0.675f, 17.2f};    ///< who stands at the counter
    Vector2 Tray{6.075f, 15.88f};    ///< the middle of his tray,
    float RaisedBy = 0.575f;         ///< which makes so much room for the shelf
    Vector2 TraySize{6.25f, 2.29f};  ///< for three plates; each other one makes it longer
    float PlateSpacing = 1.825f;
    float PlateScale = 0.875f;

    float ToNext = 10.725f;      ///< from him to the next one, who looks over his tray,
    float ToOthers = 4.85f;      ///< from there to the others,
    float BetweenOthers = 4.5f;  ///< and between them
    float OthersSize = 0.9f;
};

/// A guest, and the tray with the plates that he has ordered.
class TrayView final : public Component {
    DESCRIBED(TrayView)
public:
    void Initialize(const TrayModel& model, const std::string& guest, const TrayPlaces& places);

    /// Where he stands, by the number of those before him, and how he looks from there: further back smaller and paler,
    /// and without a tray. Between two numbers he is on his way.
    void StandAt(float place, bool isNight);

    /// Leaves to the left with his tray, until he is out of the window, and is gone.
    Task<> WalkOff(float secondsForPlace);

    /// Dishes that are not there any more vanish from their plates.
    void Restore(const TrayModel& model);

    /// The first plate of this colour that no dish is meant for yet; -1 when there is none.
    int TakePlate(BlockType type);
    bool HasFreePlates() const { return std::ranges::count(_plates, true, &Plate::isFree) > 0; }
    bool HasDishes() const { return std::ranges::count(_plates, false, &Plate::isFree) > 0; }  ///< or some on their way
    Vector2 PlaceOf(int plate) const;  ///< when he stands at the counter, as his queue sees it
    float TraySize() const { return _traySize; }

    /// A dish comes to its plate. He tastes it, or cheers when it is the last one.
    void Receive();
    void Keep(SceneObject& dish, int plate);
    bool IsServed() const { return _dishCount == std::ssize(_plates); }
    int DishCount() const { return _dishCount; }

    void Play(const char* animation) { _guest->Play(animation); }

    /// Makes room for the shelf.
    void SetRaised(bool isRaised);

private:
    struct Plate {
        BlockType type;
        Vector2 place;  // on the tray
        bool isFree = true;
        Link<SceneObject> dish;
    };

    void AddVeil();

    const TrayPlaces* _places = nullptr;
    Link<Character> _guest;
    Link<Image> _veil;
    Link<SceneObject> _tray;
    float _traySize = 1;
    std::vector<Plate> _plates;
    int _dishCount = 0;
};

/// The guests of a board in their queue. Each comes to the counter, waits for his dishes, cheers, and goes on.
///
/// The rules don't wait for them. A dish whose guest isn't there yet stays above the counter until he is.
class TraysView final : public Component {
    DESCRIBED(TraysView)
public:
    bool IsNight = false;

    /// The first one arrives with the first switch.
    void CreateTrays(const TraysModel& model);
    Task<> SwitchTray();

    /// A move was undone: dishes go, and maybe the guest before comes back.
    void Restore(const TraysModel& model);
    Vector2 Counter() const;  ///< where trays stand

    /// A dish, and the plate that it is meant for: those of the first guest who still has free ones.
    struct Order {
        BlockType type;
        Link<TrayView> tray;
        int plate;
    };
    Order TakeOrder(BlockType type);

    /// Where its blocks shall fly together.
    Vector2 PlaceFor(const Order& order) const;

    /// The dish stands up out of the steam there, and goes to its plate. After the last one the next guest comes.
    Task<> Serve(Order order, Vector2 place);

    void SetRaised(bool isRaised);

private:
    TrayView* ActiveTray() const { return TrayAt(_active); }
    TrayView* TrayAt(int number) const;
    bool IsThere(const Link<TrayView>& tray) const { return !_isSwitching && tray == ActiveTray(); }
    Vector2 PlateOf(const Order& order) const;
    Task<> Cheer();
    Task<> Welcome();
    void StandUp(float first);
    Tween MoveUp();

    // Settings of its template.
    std::vector<std::string> _guests;
    TrayPlaces _places;
    float _switchDuration = 0.7f;
    Curve _switchCurve = Ease::InOutSine;
    float _dishSpeed = 12;  // units a second, but the way takes no less and no more time than this:
    Core::RangeFloat _dishDuration{0.2f, 0.5f};
    Curve _dishCurve = Ease::InQuad;
    float _joyDuration = 0.55f;     // of who has been served
    float _longJoyDuration = 0.9f;  // when nobody else's food gets cold

    Link<SceneObject> _row;
    std::vector<Link<TrayView>> _trays;
    int _startNumber = 0;  // of the first one, among all guests of the board
    int _active = -1;
    float _first = -1;  // who stands at the counter, or on the way between two
    bool _isSwitching = false;
    bool _isRaised = false;
};

}  // namespace Game
