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
    bool HasWalls = true;  ///< or what lies behind them is seen

    void Initialize(BoardController& controller, const BoardConfig& config, bool isHard);

    /// The first guest comes.
    void OnBoardActivated() { _trays->SwitchTray().Forget(); }
    void OnBlockPressed(const BlockView& block);

    Task<> Show(BoardChanges changes) override;
    void Refuse(GridPoint cell) override;

    /// Those that the interface would cover are not seen.
    void ShowDecorsAbove(float height) const;

    /// The board lies behind the player.
    void Release();

    /// Null when no block stands there, or when one is still to come out.
    BlockView* BlockAt(GridPoint cell) const { return _blocks.At(cell.x, cell.y).Get(); }
    Vector2 PlaceOf(GridPoint cell) const { return _floor->CellCenter(cell.x, cell.y); }
    HandView& Hand() const { return *_hand; }

private:
    // ---- Building ----

    void FitIntoPlace(const BoardModel& model);
    void CreateFloor(const BoardModel& model, const std::string& ground);
    void CreateDecors(const std::vector<DecorConfig>& decors);
    void CreateBlocks(const BoardModel& model);
    void CreateMechanics(const BoardModel& model);
    void TieRubber(const BoardModel& model, GridPoint cell);
    BlockView& MakeBlock(BlockType type, GridPoint cell, bool isLocked);

    // ---- Showing. Each waits for its turn, but knows before what it will move ----

    Task<> Show(BlockTaken taken, Task<> turn);
    Task<> Show(BoardUpdated update, Task<> turn);
    Task<> Show(DishMade dish, Task<> turn);
    Task<> Show(BlocksShelved shelved, Task<> turn);
    Task<> Show(BlockUnshelved unshelved, Task<> turn);
    Task<> Show(BlocksSwapped swapped, Task<> turn);
    Task<> Show(DishAttracted attracted, Task<> turn);
    Task<> Show(MoveUndone undone, Task<> turn);

    Task<> PopFromTunnel(PoppedBlock popped, Task<> turn);
    Task<> OpenBox(OpenedBox box, Task<> turn);
    Task<> CrackIce(DamagedIce ice, Task<> turn);
    Task<> ShowLocked(Link<BlockView> block, bool isLocked, Task<> turn);
    Task<> OpenLocks(std::vector<KeyMatch> keys, std::vector<GridPoint> otherKeys, Task<> turn);
    Task<> OpenScoop(GridPoint main, Task<> turn);
    void BreakRubber(const BlockView& block);

    Task<> MoveBlock(Link<BlockView> block, GridPoint cell, bool isLockedThere);
    Task<> Attract(AttractedBlock source, Link<BlockView> block, Vector2 place);
    Task<> ReturnBlock(Link<BlockView> block, GridPoint cell);
    void RestoreMechanics(const BoardModel& left, const BoardModel& restored);
    Task<> ShowFx(const std::string& trick);

    BlockView& TakeBlock(GridPoint cell);
    BlockView& TakeBlock(const AttractedBlock& source, BlockType type);
    void SetBlockAt(GridPoint cell, BlockView* block) { _blocks.At(cell.x, cell.y) = block; }
    Vector2 Middle() const;

    /// Null when there is none of this kind, or when it is on its way out.
    template<class View> View* MechanicAt(GridPoint cell) const {
        return dynamic_cast<View*>(_mechanics.At(cell.x, cell.y).Get());
    }
    template<class View> View* TakeMechanic(GridPoint cell) {
        View* view = MechanicAt<View>(cell);
        if (view) _mechanics.At(cell.x, cell.y) = nullptr;
        return view;
    }

    // Parts of its template.
    Link<TileLayer> _floor;  // which carries all that stands on the board
    std::vector<Link<SpriteRenderer>> _decors;
    Link<SceneObject> _blocksContainer;
    Link<SceneObject> _mechanicsContainer;
    Link<HandView> _hand;
    Link<TraysView> _trays;
    Link<AnimatorAsync> _fx;   // of the tricks, over the whole board
    Vector2 _place{-1.5f, 0};  // the lower left corner of the room that boards have beneath the counter
    Vector2 _room{13, 13};
    float _largestCell = 1.4f;             // however few there are
    float _groupInteractionDelay = 0.15f;  // between two blocks of a rubber band that leave together

    std::shared_ptr<BoardController> _controller;
    Core::Grid<Link<BlockView>> _blocks;  // as the rules have them now, also where one is still to come out
    Core::Grid<Link<MechanicView>> _mechanics;
    std::vector<Link<RubberConnectionView>> _bands;
    Handle _shelf;
};

}  // namespace Game
