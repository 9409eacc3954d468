#pragma once

#include "Engine/Interface/ScrollView.h"
#include "Game/Editor/EditorControls.h"

namespace Game {

/// Returns for each colour how many more plates its blocks can fill, in the order in which the colours appear in the
/// list of blocks. The number is negative if the trays have more plates than there are dishes.
std::vector<std::pair<BlockType, int>> PlatesLeft(const BoardConfig& board);

/// The page for trays that designers define, and for the sizes of random trays, which are dealt if none are defined.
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
    void OnPlateClicked(size_t tray, size_t index);

    Link<IntValuePanel> _min;
    Link<IntValuePanel> _max;
    Link<SceneObject> _foods;
    Link<ScrollView> _list;
    Link<SceneObject> _trays;
    Link<Button> _add;
    std::vector<Handle> _listening;

    std::optional<BlockType> _food;  // the selected colour; `None` erases
    std::vector<BlockType> _shownFoods;
    std::vector<Handle> _foodClicks;
    std::vector<TrayConfig> _shownTrays;
    std::vector<Handle> _trayClicks;
};

}  // namespace Game
