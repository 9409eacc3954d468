#pragma once

#include <vector>

#include "Core/Basics/Collections/Grid.h"
#include "Engine/Graphics/TileLayer.h"
#include "Game/Play/BoardController.h"
#include "Game/Stage/HandView.h"
#include "Game/Stage/MechanicView.h"
#include "Game/Stage/TraysView.h"

namespace Game {

/// Everything that is seen of one board: its floor, the blocks and what stands between them, the hand and the guests.
class BoardView final : public Component, public IBoardView {
    DESCRIBED(BoardView)
public:
    void Initialize(BoardController& controller, const BoardConfig& config, bool isHard);

    /// The first guest comes.
    void OnBoardActivated() { _trays->SwitchTray().Forget(); }
    void OnBlockPressed(BlockView& block);

    /// The board lies behind the player.
    void Release();

    HandView& Hand() override { return *_hand; }
    TraysView& Trays() override { return *_trays; }

    BlockViewLink BlockAt(GridPoint cell) const override { return _blocks.At(cell.x, cell.y).Get(); }
    void SetBlockAt(GridPoint cell, BlockViewLink block) override {
        _blocks.At(cell.x, cell.y) = static_cast<BlockView*>(block.Get());
    }
    BlockViewLink CreateBlock(GridPoint cell, BlockType type) override {
        return &MakeBlock(type, cell, false, nullptr);
    }
    Vector2 PlaceOf(GridPoint cell) const override { return _floor->CellCenter(cell.x, cell.y); }
    Vector2 Middle() const override;
    void RebuildModel() override;

    float RubberDelay(GridPoint) const override { return 0.07f; }
    void BreakRubber(BlockViewLink block) override;
    Task<> PopFromTunnel(GridPoint tunnel, GridPoint cell, int blocksLeft) override;
    void ShowTunnel(GridPoint tunnel, int blocksLeft) override;
    Task<> OpenBox(GridPoint box) override;
    Task<> RemoveBox(GridPoint box) override;
    void ShowIce(GridPoint ice, int durability) override;
    Task<> OpenLocks(std::vector<KeyMatch> matches, std::vector<GridPoint> otherKeys) override;
    Task<> OpenScoop(GridPoint main) override;

    Task<> ShowReshuffleFx() override;
    Task<> ShowMagnetFx() override;
    Task<> ShowUndoFx() override;
    void PlayFreeSpaceOnHand() override;
    void PlayHaptic(Haptic haptic) override;

private:
    const BoardModel& Model() const { return _controller->Model(); }
    BlockView& MakeBlock(BlockType type, GridPoint cell, bool isLocked, BoardView* board);
    void CreateFloor(const std::string& ground);
    void CreateDecors(const std::vector<DecorConfig>& decors);
    void CreateBlocks();
    void CreateMechanics();
    void TieRubber(GridPoint cell);
    MechanicView* MechanicAt(GridPoint cell) const { return _mechanics.At(cell.x, cell.y).Get(); }
    Task<> ShowFx(std::string picture, float turn);

    // Parts of its template.
    Link<TileLayer> _floor;
    Link<SceneObject> _blocksContainer;
    Link<SceneObject> _mechanicsContainer;
    Link<HandView> _hand;
    Link<TraysView> _trays;

    std::shared_ptr<BoardController> _controller;
    Core::Grid<Link<BlockView>> _blocks;
    Core::Grid<Link<MechanicView>> _mechanics;
    std::vector<Link<RubberConnectionView>> _bands;
    Handle _shelf;
};

}  // namespace Game
