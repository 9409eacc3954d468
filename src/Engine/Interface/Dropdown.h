#pragma once

#include <string>
#include <vector>

#include "Engine/Interface/Button.h"
#include "Engine/Text/Label.h"

namespace Engine {

/// Lets the player choose one of several texts from a list. The list opens below it, or above it if there is no space.
class Dropdown final : public Selectable, public IPointerClickHandler {
    DESCRIBED(Dropdown)
public:
    std::vector<std::string> Options;
    Link<Label> Caption;
    Link<SceneObject> List;               ///< hidden while closed; lower than in the template if there are few rows
    Link<SceneObject> Rows;               ///< parent of the rows, inside the list
    std::shared_ptr<const Template> Row;  ///< has a `Label`, and a `Button` or `Toggle`, which is on in the chosen row

    Signal<int> OnChanged;

    int Value() const { return _value; }
    void Set(int value);
    void SetOptions(std::vector<std::string> options, int value);  ///< without raising `OnChanged`
    bool IsOpen() const { return Rows && !Rows->Children().empty(); }
    void Open();
    void Close();

    void OnPointerClick(const PointerEvent&) override;
    void OnCreated() override;
    void OnDisabled() override;
    void OnUpdate() override;

private:
    void PlaceList();

    int _value = 0;
    Vector2 _listPosition;      // position in the template
    float _maxHeight = 0;       // height in the template
    std::vector<Handle> _rows;  // listeners of the rows' buttons; empty while the list is closed
};

}  // namespace Engine
