#pragma once

#include <string>
#include <vector>

#include "Engine/Interface/Image.h"
#include "Engine/Motion/Character.h"
#include "Engine/Motion/Tween.h"
#include "Game/Board/TraysModel.h"
#include "Game/Stage/Movement.h"

namespace Game {

/// A guest, and the tray with the plates that he has ordered.
class TrayView final : public Component {
    DESCRIBED(TrayView)
public:
    void Initialize(const TrayModel& model, const std::string& guest);

    /// Where he stands, by the number of those before him, and how he looks from there: further back smaller and paler,
    /// and without a tray. Between two numbers he is on his way.
    void StandAt(float place, bool isNight);

    /// Leaves to the left with his tray, until he is out of the window, and is gone.
    Task<> WalkOff(float secondsForPlace);

    struct Plate {
        BlockType type;
        Vector2 place;  // on the tray
        bool isEmpty = true;
    };
    Plate* GetFreePlate(BlockType type);
    Vector2 PlaceOf(const Plate& plate) const { return _tray->GetTransform().ToWorld(plate.place); }
    bool IsFinalPlate(BlockType type) const;
    bool IsAllFoodPlaced() const { return _placedFood >= _plates.size(); }

    Task<> PlaceFood(BlockType type);
    Task<> PlayHappy();
    bool IsHappy() const { return _isHappy; }
    void Play(const char* animation) { _guest->Play(animation); }

    /// Makes room for the shelf.
    void SetRaised(bool isRaised);

private:
    SpriteRenderer& AddFood(const Plate& plate);
    void AddVeil();

    Link<Character> _guest;
    Link<SceneObject> _tray;
    Link<Image> _veil;
    float _traySize = 1;
    std::vector<Plate> _plates;
    size_t _placedFood = 0;
    bool _isHappy = false;
};

/// The guests of a board in their queue. Each comes to the counter, waits for his dishes, cheers, and goes on.
class TraysView final : public Component, public ITraysView {
    DESCRIBED(TraysView)
public:
    bool IsNight = false;

    /// The first one arrives with the first switch, or is there at once.
    void CreateTrays(const TraysModel& model, bool isThereAlready);

    bool IsSwitching() const override { return _isSwitching; }
    bool IsFinalPlate(BlockType type) const override { return ActiveTray() && ActiveTray()->IsFinalPlate(type); }
    bool IsAllFoodPlaced() const override { return !ActiveTray() || ActiveTray()->IsAllFoodPlaced(); }
    Vector2 FreePlate(BlockType type) const override;
    void PlayHappy() override;
    Task<> PlaceFood(BlockType type) override;
    Task<> SwitchTray() override;

    void SetRaised(bool isRaised);

private:
    TrayView* ActiveTray() const;
    void StandUp(float first);
    Tween MoveUp();

    float _switchDuration = 0.7f;
    std::vector<std::string> _guests;

    Link<SceneObject> _row;
    std::vector<Link<TrayView>> _trays;
    int _active = -1;
    float _first = -1;  // the number of the one at the counter, or on the way between two
    bool _isSwitching = false;
    bool _isRaised = false;
};

}  // namespace Game
