#pragma once

#include "Engine/Interface/ScrollView.h"
#include "Game/Editor/EditorControls.h"

namespace Game {

/// How many plates the blocks of each colour still fill, in the order in which the board names the colours. Below 0 the
/// trays have more of them than there are dishes.
std::vector<std::pair<BlockType, int>> PlatesLeft(const BoardConfig& board);

/// Trays made by hand, and the sizes of those that are dealt when there are none.
class TraysPage final : public EditorPanel {
    DESCRIBED(TraysPage)
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void Refresh() override;
    void ShowFoods();
    void ShowTrays();

    void ChangeTrays(const std::function<void(std::vector<TrayConfig>&)>& change);
    void AddTray();
    void OnPlateClicked(size_t tray, size_t place);

    Link<IntValuePanel> _min;
    Link<IntValuePanel> _max;
    Link<SceneObject> _foods;
    Link<ScrollView> _list;
    Link<SceneObject> _trays;
    Link<Button> _add;
    std::vector<Handle> _listening;

    std::optional<BlockType> _food;  // in hand; `None` is the sponge
    std::vector<BlockType> _shownFoods;
    std::vector<Handle> _foodClicks;
    std::vector<TrayConfig> _shownTrays;
    std::vector<Handle> _trayClicks;
};

}  // namespace Game
