/*
 * Builds the picture of a board from its model and then plays the changes that the controller
 * reports. Presses go the other way: a block calls OnBlockPressed, which passes its cell or shelf
 * slot to the player. Show starts an animation per change, and these share the grids of blocks and
 * mechanics, the bands, the hand and the trays. They therefore take or enter their views in the
 * grids before their first wait wherever later changes depend on it. Views that may be destroyed
 * during a wait are held as links.
 */
#include "Game/Stage/BoardView.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "Core/Basics/Collections/Collections.h"
#include "Engine/Assets/Template.h"
#include "Engine/Motion/Tween.h"
#include "Engine/Native/Haptics.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(BoardView) {
    is.A<Component>();
    is.Stored<&BoardView::_floor>("Floor");
    is.Stored<&BoardView::_blocksContainer>("BlocksContainer");
    is.Stored<&BoardView::_mechanicsContainer>("MechanicsContainer");
    is.Stored<&BoardView::_hand>("Hand");
    is.Stored<&BoardView::_trays>("Trays");
    is.Stored<&BoardView::_fx>("Fx");
    is.Stored<&BoardView::_corner>("Corner");
    is.Stored<&BoardView::_areaSize>("AreaSize");
    is.Stored<&BoardView::_maxCellSize>("MaxCellSize");
    is.Stored<&BoardView::_groupInteractionDelay>("GroupInteractionDelay");
}

void BoardView::Initialize(BoardController& controller, const BoardConfig& config, bool isHard) {
    _controller = Shared(controller);
    controller.RegisterView(*this);
    const BoardModel& model = controller.Model();
    // The order matters: the floor's scale must be set before CreateFloor computes with it and
    // before blocks are placed by cell, and the blocks must exist before CreateMechanics, since
    // bands connect two block views.
    FitIntoArea(model);
    CreateFloor(model, std::string("art/stage/ground") + (isHard ? "-hard" : "") + (HasWalls ? "" : "-bare"));
    CreateDecors(config.Decors);
    CreateBlocks(model);
    CreateMechanics(model);
    _shelf = _hand->OnShelfShown.Listen([this](bool isShown) { _trays->SetRaised(isShown); });
    _hand->SetSize(model.Hand.Capacity);
    _trays->IsNight = isHard;
    _trays->CreateTrays(model.Trays);
}

void BoardView::OnBlockPressed(const BlockView& block) {
    IPlayer* player = _controller->Player();
    if (!player) return;
    // The shelf is asked first, because a block there still remembers its last cell on the board.
    if (const int slot = _hand->ShelfSlotOf(block); slot >= 0) return player->OnShelfClicked(slot);
    // A block that has left the board keeps its old cell, where another may stand by now.
    // Comparing the views keeps a press on the first from being taken for a click on the second.
    if (BlockAt(block.Position()) == &block) player->OnBlockClicked(block.Position());
}

void BoardView::Refuse(GridPoint cell) {
    if (BlockView* block = BlockAt(cell)) block->Tap().Forget();
}

void BoardView::Release() {
    _controller->DeregisterView();
    Owner().Destroy();
}

// ---- Building ------------------------------------------------------------------------------------------------------

/// Scales the cells so that boards of all sizes fit into the same area. The hand and the guests therefore never move.
void BoardView::FitIntoArea(const BoardModel& model) {
    const Vector2 cells{static_cast<float>(model.Width()), static_cast<float>(model.Height())};
    // Takes the tightest of width, height and the maximum. In an area of 8 by 10, a board of 8 by
    // 5 cells allows 1 by width and 2 by height, so with a maximum of 1.2 the cell size is 1.
    const Vector2 fitting = _areaSize / cells;
    const float cell = std::min({fitting.x, fitting.y, _maxCellSize});
    const Vector2 topMiddle = _corner + _areaSize * Vector2{0.5f, 1};
    _floor->GetTransform().SetLocalScale(cell);
    // Aligns the board with the top of the area and centres it horizontally. In the example above,
    // with the corner at (0, 0), the top middle is (4, 10) and the floor starts at (4, 10) - (4,
    // 5) = (0, 5).
    _floor->GetTransform().SetLocalPosition(topMiddle - cells * Vector2{0.5f, 1} * cell);
}

/// Paints the floor, and continues the exit upwards until the counter hides it.
void BoardView::CreateFloor(const BoardModel& model, const std::string& ground) {
    constexpr float ExitExtension = 1.39f;  // height of its visible part
    // There is a piece for each sum of the corner bits 1, 2, 4 and 8, from 0 to 15. They must be
    // loaded in this order, since the sum is the index.
    for (int piece = 0; piece < 16; ++piece) {
        _floor->Corners.push_back(Current<Assets>().Load<const Sprite>(fmt::format("{}-{}", ground, piece)));
    }
    const int top = model.Height() - 1;
    // Smaller cells need more rows to fill the same height. At a scale of 1 this gives ceil(0.89)
    // = 1 row, at 0.5 it gives ceil(2.28) = 3.
    const int rowsBehind = static_cast<int>(std::ceil(ExitExtension / _floor->GetTransform().LocalScale().y - 0.5f));
    const auto isOpen = [&](int x, int y) { return model.Contains({x, y}) && !model.IsWall({x, y}); };
    model.ForEachCell([&](GridPoint cell) {
        if (!isOpen(cell.x, cell.y)) return;
        _floor->Paint(cell.x, cell.y);
        // Runs for open cells of the top row only; the condition on the row is part of the loop.
        for (int row = 1; cell.y == top && row <= rowsBehind; ++row) _floor->Paint(cell.x, top + row);
    });
    constexpr int LeftWalls = 1 + 8, RightWalls = 2 + 4;  // see `TileLayer::Corners`
    for (int x = 0; x <= model.Width(); ++x) {            // removes the wall at the upper end of the exit
        // Here x counts corners, not cells: x - 1 is the cell to the left and x the one to the
        // right, and cells outside the board count as closed. If column 3 alone is open, corner 3
        // gets piece 9, corner 4 gets piece 6, and the other corners have 15 and are skipped.
        const int walls = (isOpen(x - 1, top) ? 0 : LeftWalls) + (isOpen(x, top) ? 0 : RightWalls);
        if (walls == LeftWalls + RightWalls) continue;
        SpriteRenderer& threshold = AddPicture(_floor->Owner(), fmt::format("{}-{}", ground, walls));
        // Lies one step above the floor, so that it covers the edge painted there.
        threshold.SortingOrder = _floor->SortingOrder + 1;
        threshold.GetTransform().SetPosition(_floor->CellCorner(x, top + 1 + rowsBehind));
    }
}

void BoardView::CreateDecors(const std::vector<DecorConfig>& decors) {
    for (const DecorConfig& decor : decors) {
        if (decor.Type == DecorType::None) continue;
        // Pictures are numbered from one above the enum value, with two digits: the value 3 loads
        // "decor-04".
        auto& picture =
            AddPicture(_floor->Owner(), fmt::format("art/stage/decor-{:02}", static_cast<int>(decor.Type) + 1),
                       {decor.Position[0], decor.Position[1]}, BoardScale * decor.Scale);
        picture.SortingOrder = 26;
        _decors.push_back(&picture);
    }
}

void BoardView::ShowDecorsAbove(float height) const {
    constexpr float MayCover = 0.5f;
    for (const auto& decor : _decors) {
        const float halfHeight = decor->Size->y / 2 * _floor->GetTransform().LocalScale().y;
        // With a floor scale of 1, a decor of height 2 at y = 3 has its foot at 2. It stays for a
        // height of 2.4, because 2 > 1.9, and is hidden for 2.6, because 2 is not above 2.1.
        const float foot = decor->GetTransform().Position().y - halfHeight;
        decor->Owner().SetActive(foot > height - MayCover);
    }
}

BlockView& BoardView::MakeBlock(BlockType type, GridPoint cell, bool isLocked) {
    SceneObject& object = Instantiate("game/block", _blocksContainer.Get());
    auto& block = *object.Get<BlockView>();
    // The new block is not entered in the grid. Callers that want it on the board do so with
    // SetBlockAt; blocks drawn out of a box or tunnel by the magnet never get there.
    block.SetModel(type, cell, isLocked, this);
    block.PlaceAt(PositionOf(cell));
    return block;
}

void BoardView::CreateBlocks(const BoardModel& model) {
    _blocks = Core::Grid<Link<BlockView>>(model.Width(), model.Height());
    model.ForEachCell([&](GridPoint cell) {
        if (model.HasBlock(cell)) SetBlockAt(cell, &MakeBlock(model.BlockAt(cell), cell, model.IsLocked(cell)));
    });
}

void BoardView::CreateMechanics(const BoardModel& model) {
    _mechanics = Core::Grid<Link<MechanicView>>(model.Width(), model.Height());
    // This also runs when a move is undone, after the old views were destroyed, so links to the
    // former bands have to go.
    _bands.clear();
    model.ForEachMechanic([&](const MechanicModel& mechanic) {
        const GridPoint cell = mechanic.Position;
        // Rubber has no view of its own in the grid; it consists of the bands between block views.
        if (mechanic.Is(MechanicType::Rubber)) return CreateBands(model, cell);
        // A scoop is listed under several cells but gets one view, stored at its main cell.
        // OpenScoop looks for it there.
        if (mechanic.IsScoop() && mechanic.Main != cell) return;
        MechanicView& view = MechanicView::Create(mechanic, *_mechanicsContainer);
        view.GetTransform().SetPosition(PositionOf(cell));
        view.Owner().Add<BlockOrderSorter>().SetBaseOrder(mechanic.Is(MechanicType::Ice) ? 50 : 0);  // over its block
        _mechanics.At(cell.x, cell.y) = &view;
    });
}

/// Creates the bands to the neighbours above and on the right only, so that each pair of blocks gets one band.
void BoardView::CreateBands(const BoardModel& model, GridPoint cell) {
    const GridPoint main = model.MechanicAt(cell).Main;
    for (const GridPoint step : {GridPoint{1, 0}, GridPoint{0, 1}}) {
        const GridPoint other = cell + step;
        if (!model.Contains(other)) continue;
        const MechanicModel& mechanic = model.MechanicAt(other);
        // Neighbours with different main cells belong to different groups and stay unconnected.
        if (!mechanic.Is(MechanicType::Rubber) || mechanic.Main != main) continue;
        BlockView *from = BlockAt(cell), *to = BlockAt(other);
        if (!from || !to) continue;
        auto& band = *Instantiate("game/mechanics/band", _mechanicsContainer.Get()).Get<RubberConnectionView>();
        // The flag depends on the main cell alone, so the bands of a group agree: a main cell of
        // (1, 3) gives true, (2, 3) gives false.
        band.Initialize(*from, *to, (main.x + main.y) % 2 == 0);
        _bands.push_back(&band);
    }
}

// ---- Moves ---------------------------------------------------------------------------------------------------------

/// Starts the animations of all changes. Each one first updates the grids and rows of this view, so that the next
/// change finds them up to date, and only then waits for `start`.
Task<> BoardView::Show(BoardChanges changes) {
    std::vector<Task<>> animations;
    Task<> start = Done();
    int taken = 0;
    for (BoardChange& change : changes) {
        // With a delay of 0.1, the first three blocks taken start after 0, 0.1 and 0.2 seconds.
        // Changes that follow a taken block get the same start, until another block or an update
        // replaces it.
        if (std::holds_alternative<BlockTaken>(change))
            start = Delay(_groupInteractionDelay * static_cast<float>(taken++));
        animations.push_back(std::visit([&](auto& details) { return Show(std::move(details), start); }, change));
        // Changes after an update wait for its whole animation, if they use their start at all;
        // dishes and shelf moves ignore it.
        if (std::holds_alternative<BoardUpdated>(change)) start = animations.back();
    }
    co_await WhenAll(std::move(animations));
}

Task<> BoardView::Show(BlockTaken taken, Task<> start) {
    const Link<BlockView> block = &TakeBlock(taken.Cell);
    // The slot is reserved before any waiting, so blocks get their slots in the order of the
    // changes, however long each one travels.
    _hand->ReserveSlot(*block);
    co_await start;
    co_await WaitUntil([block] { return !block || block->IsVisible(); });  // may still be in a tunnel
    Current<Haptics>().Play(Haptics::Preset::LightImpact);
    // SetLocked changes the look without an animation trigger, so it does not disturb the lifting
    // that follows.
    block->SetLocked(false);  // its unlocking may not have been shown yet
    co_await block->LiftUp();
    co_await block->Route(std::move(taken.Path));
    co_await _hand->Receive(block);
    BreakRubber(*block);
}

// Empties the cell and returns the view that was there. The cell must hold a block, because the
// pointer is dereferenced without a check.
BlockView& BoardView::TakeBlock(GridPoint cell) { return *std::exchange(_blocks.At(cell.x, cell.y), nullptr); }

Task<> BoardView::Show(DishMade dish, Task<>) {
    // The three blocks and the order are claimed before the first wait, so a later dish of the
    // same type cannot find them again.
    const HandView::Three three = _hand->TakeThree(dish.Type);
    const TraysView::Order order = _trays->TakeOrder(dish.Type);
    co_await _hand->Gather(three);
    Current<Haptics>().Play(Haptics::Preset::Success);
    const Vector2 position = _trays->JoinPosition(order);
    co_await _hand->Join(three, position);
    co_await _trays->Serve(order, position);
}

Task<> BoardView::Show(BlocksShelved shelved, Task<>) { return _hand->PushToShelf(shelved.Count); }

Task<> BoardView::Show(BlockUnshelved unshelved, Task<>) {
    const Link<BlockView> block = &_hand->BringBack(unshelved.Slot);
    // As for blocks from the board, the slot is reserved before the lifting starts.
    _hand->ReserveSlot(*block);
    co_await block->LiftUp();
    co_await _hand->Receive(block);
}

// ---- Mechanics -----------------------------------------------------------------------------------------------------

namespace {

/// Completes when the animation has ended or was cancelled. A fast player can take a block that is still appearing, and
/// it may be destroyed before the animation ends.
Task<> WhenEnded(Task<> animation) {
    try {
        co_await animation;
    } catch (const Canceled&) {}
}

}  // namespace

Task<> BoardView::Show(BoardUpdated update, Task<> start) {
    std::vector<Task<>> first, later;
    // Tunnels and boxes enter their new blocks in the grid before they first wait. They have to
    // come before the loops over locked and freed cells, whose BlockAt may need those blocks.
    for (const PoppedBlock& popped : update.Popped) first.push_back(PopFromTunnel(popped, start));
    for (const OpenedBox& box : update.OpenedBoxes) first.push_back(OpenBox(box, start));
    for (const DamagedIce& ice : update.DamagedIce) first.push_back(CrackIce(ice, start));
    // The changes of look are not awaited: they neither hold back the locks and scoops nor delay
    // the end of the update.
    for (const GridPoint cell : update.Locked) ShowLocked(BlockAt(cell), true, start).Forget();
    for (const GridPoint cell : update.Freed) ShowLocked(BlockAt(cell), false, start).Forget();
    // Second stage: keys, locks and scoops begin when tunnels, boxes and ice have finished.
    const Task<> firstHaveEnded = WhenAll(std::move(first));
    later.push_back(OpenLocks(std::move(update.Keys), std::move(update.OtherKeys), firstHaveEnded));
    for (const GridPoint scoop : update.Scoops) later.push_back(OpenScoop(scoop, firstHaveEnded));
    co_await WhenAll(std::move(later));
}

Task<> BoardView::ShowLocked(Link<BlockView> block, bool isLocked, Task<> start) {
    co_await start;
    if (block) co_await (isLocked ? block->Lock() : block->Unlock());
}

Task<> BoardView::PopFromTunnel(PoppedBlock popped, Task<> start) {
    const Link<BlockView> block = &MakeBlock(popped.Type, popped.Cell, popped.IsLocked);
    const Link<TunnelMechanicView> tunnel = MechanicAt<TunnelMechanicView>(popped.Tunnel);
    // The block is in the grid while still hidden. The game can thus take it already; Show for a
    // taken block then waits until it becomes visible.
    block->SetVisible(false);
    SetBlockAt(popped.Cell, block.Get());
    co_await start;
    co_await Delay(tunnel->OpenDelay);
    tunnel->OpenDoor().Forget();
    co_await Delay(tunnel->SpawnDelay);
    tunnel->SetSize(popped.BlocksLeft);
    // MakeBlock placed it on its destination, so it is put back to the tunnel just before it is
    // shown and moves out from there.
    block->PlaceAt(PositionOf(popped.Tunnel));
    block->SetVisible(true);
    co_await WhenEnded(block->MoveTo(PositionOf(popped.Cell), MoveType::PopFromTunnel));
}

Task<> BoardView::OpenBox(OpenedBox box, Task<> start) {
    const Link<BlockView> block = &MakeBlock(box.Type, box.Cell, box.IsLocked);
    const Link<OpeningMechanicView> view = TakeMechanic<OpeningMechanicView>(box.Cell);
    block->SetVisible(false);
    SetBlockAt(box.Cell, block.Get());
    co_await start;
    // Copied first, so the view is no longer needed once its opening has started.
    const float delay = view->SpawnBlockDelay;
    view->Open().Forget();
    co_await Delay(delay);
    block->SetVisible(true);
    co_await WhenEnded(block->Appear());
}

Task<> BoardView::CrackIce(DamagedIce ice, Task<> start) {
    const Link<IceMechanicView> view = MechanicAt<IceMechanicView>(ice.Cell);
    co_await start;
    // The view was looked up before the wait and may have been destroyed in the meantime.
    if (view) view->SetDurability(ice.Durability);
}

/// Moves each key to its first lock that is not being opened yet. Its other locks open at the same time.
Task<> BoardView::OpenLocks(std::vector<KeyMatch> keys, std::vector<GridPoint> otherKeys, Task<> start) {
    co_await start;
    std::vector<Task<>> flights, ends;
    std::vector<Link<OpeningMechanicView>> locks;
    for (const auto& [key, lock] : keys) {
        OpeningMechanicView* view = TakeMechanic<OpeningMechanicView>(lock);
        // A lock without a view is skipped together with its key. A lock whose key has no view
        // still opens, only without a flight.
        if (!view) continue;
        locks.push_back(view);
        if (auto* flying = TakeMechanic<KeyMechanicView>(key)) flights.push_back(flying->Fly(PositionOf(lock)));
    }
    // No lock opens before the last key has arrived; then they open together, while the remaining
    // keys fade.
    co_await WhenAll(std::move(flights));
    for (const Link<OpeningMechanicView>& lock : locks) {
        if (lock) ends.push_back(lock->Open());
    }
    for (const GridPoint key : otherKeys) {
        if (auto* useless = TakeMechanic<KeyMechanicView>(key)) ends.push_back(useless->Fade());
    }
    co_await WhenAll(std::move(ends));
}

Task<> BoardView::OpenScoop(GridPoint main, Task<> start) {
    co_await start;
    if (auto* view = TakeMechanic<OpeningMechanicView>(main)) co_await view->Open();
}

void BoardView::BreakRubber(const BlockView& block) {
    std::erase_if(_bands, [&](const Link<RubberConnectionView>& band) {
        // Returns true for bands that no longer exist, which clears them from the list on the way,
        // and false for bands that hold other blocks.
        if (!band || !band->Holds(block)) return !band;
        band->Remove();
        return true;
    });
}

// ---- Tricks --------------------------------------------------------------------------------------------------------

Task<> BoardView::Show(BlocksSwapped swapped, Task<>) {
    std::vector<Task<>> moves{ShowFx("reshuffle")};
    for (const auto& [a, b] : swapped.Pairs) {
        BlockView &first = TakeBlock(a), &second = TakeBlock(b);
        // Locks belong to cells, not to blocks, so the two states are exchanged. The first one
        // must be read now, because MoveBlock changes it during the call. If the first block was
        // free and the second locked, the first ends up locked and the second free.
        const bool isFirstLocked = first.IsLocked();
        moves.push_back(WhenEnded(MoveBlock(&first, b, second.IsLocked())));
        moves.push_back(WhenEnded(MoveBlock(&second, a, isFirstLocked)));
    }
    co_await WhenAll(std::move(moves));
}

Task<> BoardView::MoveBlock(Link<BlockView> block, GridPoint cell, bool isLockedThere) {
    // Grid, position and look are updated before the first wait. LiftUp and PutDown enclose the
    // flight, so the block takes no touches until it has landed.
    SetBlockAt(cell, block.Get());
    block->SetPosition(cell);
    block->SetLocked(isLockedThere);
    co_await block->LiftUp();
    co_await block->MoveTo(PositionOf(cell), MoveType::TrickReshuffle);
    co_await block->PutDown();
}

Task<> BoardView::Show(DishAttracted attracted, Task<>) {
    constexpr float Gap = 1.5f;
    const TraysView::Order order = _trays->TakeOrder(attracted.Type);
    const Vector2 middle = Middle();
    HandView::Three three;
    std::vector<Task<>> moves;
    for (size_t i = 0; i < three.size(); ++i) {
        three[i] = &TakeBlock(attracted.Blocks[i], attracted.Type);
        // The three blocks line up around the middle, at offsets of -1.5, 0 and 1.5.
        moves.push_back(Attract(attracted.Blocks[i], three[i], middle + Vector2{Gap * (static_cast<float>(i) - 1), 0}));
    }
    ShowFx("magnet").Forget();
    co_await WhenAll(std::move(moves));
    co_await Delay(0.2);
    co_await _hand->Join(three, middle);
    co_await _trays->Serve(order, middle);
}

BlockView& BoardView::TakeBlock(const AttractedBlock& source, BlockType type) {
    switch (source.From) {
        case AttractedBlock::Source::Hand: return _hand->TakeFromHand(source.Slot);
        case AttractedBlock::Source::Shelf: return _hand->TakeFromShelf(source.Slot);
        case AttractedBlock::Source::Board: return TakeBlock(source.Cell);
        case AttractedBlock::Source::Tunnel:
        // A block inside a tunnel or box has no view yet, so an unlocked one is made at that cell.
        // The type is needed for this case alone.
        case AttractedBlock::Source::Box: return MakeBlock(type, source.Cell, false);
    }
    throw std::invalid_argument("Unknown source of a block");
}

Task<> BoardView::Attract(AttractedBlock source, Link<BlockView> block, Vector2 target) {
    block->SetTouchable(false);
    BreakRubber(*block);
    // Takes the block out of its former container, such as the hand, and scales it to the size
    // used on the board.
    block->AttachTo(Owner());
    if (source.From == AttractedBlock::Source::Box) {
        block->SetVisible(false);
        co_await TakeMechanic<OpeningMechanicView>(source.Cell)->Open();
        block->SetVisible(true);
    } else if (source.From == AttractedBlock::Source::Tunnel) {
        MechanicAt<TunnelMechanicView>(source.Cell)->SetSize(source.BlocksLeft);
        co_await block->Appear();
    }
    // Completes at once for blocks that are free already.
    co_await block->Unlock();
    co_await block->MoveTo(target, MoveType::TrickMagnet);
    // OnUpdate moves the block out of the foreground when it arrives, so it is brought back there
    // for the joining.
    block->SetForeground(true);
}

/// Moves all blocks back to where they were before the move, even those that became a dish. Blocks that have come out
/// of tunnels and boxes since then disappear.
Task<> BoardView::Show(MoveUndone undone, Task<>) {
    const BoardModel& restored = *undone.Restored;
    std::vector<Link<BlockView>> spare = _hand->TakeAll();
    restored.ForEachCell([&](GridPoint cell) {
        const BlockView* block = BlockAt(cell);
        // Collects blocks of a type that the restored board does not have in this cell. Blocks of
        // the right type stay where they are.
        if (block && block->Type() != restored.BlockAt(cell)) spare.push_back(&TakeBlock(cell));
    });
    // Reuses a spare block of the same type if there is one. Otherwise, as for blocks that were
    // served in a dish, it makes one that comes from the counter. NoCell is a placeholder;
    // ReturnBlock sets the real cell.
    const auto getBlock = [&](BlockType type) -> BlockView& {
        const int index = Core::IndexOf(spare, [=](const Link<BlockView>& block) { return block->Type() == type; });
        if (index >= 0) return *Core::Pop(spare, index);
        BlockView& block = MakeBlock(type, NoCell, false);
        block.PlaceAt(_trays->Counter());
        return block;
    };
    std::vector<Task<>> moves{ShowFx("undo")};
    // The hand chooses from the spare blocks first, the board gets what is left.
    _hand->Restore(restored.Hand, getBlock);
    restored.ForEachCell([&](GridPoint cell) {
        if (!restored.HasBlock(cell)) return;
        // ReturnBlock enters the block in the grid during the call, so the next line finds a view
        // in each cell that has a block.
        if (!BlockAt(cell)) moves.push_back(ReturnBlock(&getBlock(restored.BlockAt(cell)), cell));
        if (BlockAt(cell)->IsLocked() != restored.IsLocked(cell))
            ShowLocked(BlockAt(cell), restored.IsLocked(cell), Done()).Forget();
    });
    for (const Link<BlockView>& block : spare) {
        block->SetTouchable(false);
        // A tween of AttachTo may still be scaling the block up and would work against the
        // shrinking.
        KillTweens(block->GetTransform());
        ScaleTo(block->GetTransform(), 0, 0.2f).Then([block] { block->Remove(); });
    }
    // Has to follow the blocks, because new bands look up the views at both ends.
    RestoreMechanics(*undone.Before, restored);
    _trays->Restore(restored.Trays);
    co_await WhenAll(std::move(moves));
}

Task<> BoardView::ReturnBlock(Link<BlockView> block, GridPoint cell) {
    SetBlockAt(cell, block.Get());
    block->SetPosition(cell);
    block->SetTouchable(true);
    block->AttachTo(*_blocksContainer);
    return WhenEnded(block->MoveTo(PositionOf(cell), MoveType::TrickUndo));
}

void BoardView::RestoreMechanics(const BoardModel& before, const BoardModel& restored) {
    const auto children = _mechanicsContainer->Children();
    // Iterates over a copy, so that destroying children cannot disturb the loop.
    for (const auto& old : std::vector(children.begin(), children.end())) old->Destroy();
    CreateMechanics(restored);
    restored.ForEachMechanic([&](const MechanicModel& mechanic) {
        MechanicView* view = MechanicAt<MechanicView>(mechanic.Position);
        // Mechanics that were there before the undo simply reappear. Those that it brings back
        // grow from 0.2 to full size, slightly overshooting.
        if (!view || before.MechanicAt(mechanic.Position)) return;
        view->GetTransform().SetLocalScale(0.2f);
        ScaleTo(view->GetTransform(), 1, 0.25f).Ease(Ease::OutBack);
    });
}

Vector2 BoardView::Middle() const {
    // Averages two opposite corners of the grid, so a board of 6 by 8 cells has its middle at
    // corner (3, 4). The block grid must have been created, since it provides the size.
    return (_floor->CellCorner(0, 0) + _floor->CellCorner(_blocks.Width(), _blocks.Height())) / 2;
}

/// Plays the animation of a trick over the whole board.
Task<> BoardView::ShowFx(const std::string& trick) {
    constexpr float MaxDuration = 5;
    _fx->GetTransform().SetPosition(Middle());
    // Trigger and event share the name: "undo" waits for "end_undo". An animation for a new trick
    // has to follow this pattern.
    return _fx->SetTriggerAsync(trick, "end_" + trick, MaxDuration);
}

}  // namespace Game
