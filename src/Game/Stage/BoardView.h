#pragma once

#include <vector>

#include "Core/Basics/Collections/Grid.h"
#include "Engine/Graphics/TileLayer.h"
#include "Game/Play/BoardController.h"
#include "Game/Stage/HandView.h"
#include "Game/Stage/MechanicView.h"
#include "Game/Stage/TraysView.h"

namespace Game {

/// The view of a board: its floor, blocks and mechanics, the hand, and the guests.
class BoardView final : public Component, public IBoardView {
    DESCRIBED(BoardView)
public:
    bool HasWalls = true;  ///< if false, the background is visible instead

    void Initialize(BoardController& controller, const BoardConfig& config, bool isHard);

    /// Calls the first guest to the counter.
    void OnBoardActivated() { _trays->SwitchTray().Forget(); }
    void OnBlockPressed(const BlockView& block);

    Task<> Show(BoardChanges changes) override;
    void Refuse(GridPoint cell) override;

    /// Hides decorations below this height in the world, since the interface would cover them.
    void ShowDecorsAbove(float height) const;

    /// Destroys the view after the player has moved on to the next board.
    void Release();

    /// Returns the block that belongs in this cell, or null. It may not be visible yet.
    BlockView* BlockAt(GridPoint cell) const { return _blocks.At(cell.x, cell.y).Get(); }
    Vector2 PositionOf(GridPoint cell) const { return _floor->CellCenter(cell.x, cell.y); }
    HandView& Hand() const { return *_hand; }

private:
    // ---- Building ----

    void FitIntoArea(const BoardModel& model);
    void CreateFloor(const BoardModel& model, const std::string& ground);
    void CreateDecors(const std::vector<DecorConfig>& decors);
    void CreateBlocks(const BoardModel& model);
    void CreateMechanics(const BoardModel& model);
    void CreateBands(const BoardModel& model, GridPoint cell);
    BlockView& MakeBlock(BlockType type, GridPoint cell, bool isLocked);

    // ---- Animations of changes ----
    // Each finds its blocks at once. If it must not begin before other animations, it then waits for `start`.

    Task<> Show(BlockTaken taken, Task<> start);
    Task<> Show(BoardUpdated update, Task<> start);
    Task<> Show(DishMade dish, Task<> start);
    Task<> Show(BlocksShelved shelved, Task<> start);
    Task<> Show(BlockUnshelved unshelved, Task<> start);
    Task<> Show(BlocksSwapped swapped, Task<> start);
    Task<> Show(DishAttracted attracted, Task<> start);
    Task<> Show(MoveUndone undone, Task<> start);

    Task<> PopFromTunnel(PoppedBlock popped, Task<> start);
    Task<> OpenBox(OpenedBox box, Task<> start);
    Task<> CrackIce(DamagedIce ice, Task<> start);
    Task<> ShowLocked(Link<BlockView> block, bool isLocked, Task<> start);
    Task<> OpenLocks(std::vector<KeyMatch> keys, std::vector<GridPoint> otherKeys, Task<> start);
    Task<> OpenScoop(GridPoint main, Task<> start);
    void BreakRubber(const BlockView& block);

    Task<> MoveBlock(Link<BlockView> block, GridPoint cell, bool isLockedThere);
    Task<> Attract(AttractedBlock source, Link<BlockView> block, Vector2 target);
    Task<> ReturnBlock(Link<BlockView> block, GridPoint cell);
    void RestoreMechanics(const BoardModel& before, const BoardModel& restored);
    Task<> ShowFx(const std::string& trick);

    BlockView& TakeBlock(GridPoint cell);
    BlockView& TakeBlock(const AttractedBlock& source, BlockType type);
    void SetBlockAt(GridPoint cell, BlockView* block) { _blocks.At(cell.x, cell.y) = block; }
    Vector2 Middle() const;

    /// Returns null if there is none of this class, or if it is being removed.
    template<class View> View* MechanicAt(GridPoint cell) const {
        return dynamic_cast<View*>(_mechanics.At(cell.x, cell.y).Get());
    }
    template<class View> View* TakeMechanic(GridPoint cell) {
        View* view = MechanicAt<View>(cell);
        if (view) _mechanics.At(cell.x, cell.y) = nullptr;
        return view;
    }

    // Parts of its template.
    Link<TileLayer> _floor;  // the parent of everything on the board
    std::vector<Link<SpriteRenderer>> _decors;
    Link<SceneObject> _blocksContainer;
    Link<SceneObject> _mechanicsContainer;
    Link<HandView> _hand;
    Link<TraysView> _trays;
    Link<AnimatorAsync> _fx;    // animations of tricks, over the whole board
    Vector2 _corner{-1.5f, 0};  // lower left corner of the area for boards, below the counter
    Vector2 _areaSize{13, 13};
    float _maxCellSize = 1.4f;             // of boards with few cells
    float _groupInteractionDelay = 0.15f;  // seconds between the blocks of a rubber band

    std::shared_ptr<BoardController> _controller;
    Core::Grid<Link<BlockView>> _blocks;  // as in the model; some may not be visible yet
    Core::Grid<Link<MechanicView>> _mechanics;
    std::vector<Link<RubberConnectionView>> _bands;
    Handle _shelf;
};

}  // namespace Game
