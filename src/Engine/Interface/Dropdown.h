#pragma once

#include <string>
#include <vector>

#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"

namespace Engine {

/// One of several texts, chosen from a list that opens below it, or above where there is no room.
class Dropdown final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Dropdown)
public:
    std::vector<std::string> Options;
    Link<Label> Caption;
    Link<SceneObject> List;               ///< hidden until it is opened, and lower when there are few rows
    Link<SceneObject> Rows;               ///< where the rows go, in the list
    std::shared_ptr<const Template> Row;  ///< with a `Label`, and a `Button` or a `Toggle` that is on in the chosen one

    Signal<int> OnChanged;

    int Value() const { return _value; }
    void Set(int value);
    void SetOptions(std::vector<std::string> options, int value);  ///< nobody is told
    bool IsOpen() const { return !_rows.empty(); }
    void Open();
    void Close();

    void OnPointerClick(const PointerEvent&) override;
    void OnCreated() override;
    void OnDisabled() override;
    void OnUpdate() override;

private:
    void PlaceList();

    int _value = 0;
    Vector2 _listPlace;         // as the template has it
    float _highest = 0;         // the same
    std::vector<Handle> _rows;  // listen to their buttons
};

}  // namespace Engine
