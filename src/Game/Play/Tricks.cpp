#include "Game/Play/Tricks.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <ranges>

#include "Core/Basics/Random/Random.h"

namespace Game {

std::string_view NameOf(TrickType type) {
    switch (type) {
        case TrickType::Undo: return "Undo";
        case TrickType::UpShelf: return "UpShelf";
        case TrickType::Reshuffle: return "Reshuffle";
        case TrickType::Magnet: return "Magnet";
    }
    throw std::invalid_argument("There is no such trick");
}

namespace {

/// A trick is an object, so that its coroutines keep it alive.
class Trick : public Object, public ITrick {
public:
    Trick(std::shared_ptr<BoardController> board, ApplyAnimation onApply)
        : _board(std::move(board)), _onApply(std::move(onApply)) {}

protected:
    BoardModel& Model() const { return _board->Model(); }
    IBoardView& View() const {
        IBoardView* view = _board->View();
        if (!view) throw Canceled();  // the board is gone
        return *view;
    }
    std::shared_ptr<BoardController> _board;
    ApplyAnimation _onApply;
};

// ---- Up-shelf: the last blocks of the hand go to the shelf ----------------------------------------------------------

class UpShelfTrick final : public Trick {
    DESCRIBED(UpShelfTrick)
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::UpShelf; }
    bool CanApply() const override { return Model().Hand.HasBlocks(); }

    Task<bool> Do() override {
        if (!CanApply()) co_return false;
        co_await _onApply();
        constexpr size_t Most = 3;
        std::vector<BlockViewLink> blocks = View().Hand().BlockViews();
        blocks.resize(std::min(blocks.size(), Most));
        for (const BlockViewLink& block : blocks) {
            if (!block) continue;
            Model().Hand.PushToAdditionalBlocks(block->Type());
            co_await View().Hand().PushMoveToAdditionalBlocks(block);
        }
        co_return true;
    }
};
DESCRIBE(UpShelfTrick) {}

// ---- Reshuffle: blocks change places in pairs -----------------------------------------------------------------------

class ReshuffleTrick final : public Trick {
    DESCRIBED(ReshuffleTrick)
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Reshuffle; }

    bool CanApply() const override {
        const auto cells = GetBlocksToReshuffle();
        const auto isOther = [&](GridPoint cell) { return Model().BlockAt(cell) != Model().BlockAt(cells.front()); };
        return cells.size() >= 3 && std::ranges::any_of(cells, isOther);
    }

    Task<bool> Do() override {
        co_await _onApply();
        const auto cells = GetBlocksToReshuffle();
        std::vector<size_t> order(cells.size());
        std::iota(order.begin(), order.end(), 0);
        Shuffle(order, Model().Random());
        std::vector<Task<>> moves;
        for (size_t i = 0; i + 1 < order.size(); i += 2) {
            const GridPoint a = cells[order[i]], b = cells[order[i + 1]];
            const BlockType typeA = Model().BlockAt(a), typeB = Model().BlockAt(b);
            Model().SetBlock(a, typeB);
            Model().SetBlock(b, typeA);
            const BlockViewLink viewA = View().BlockAt(a), viewB = View().BlockAt(b);
            View().SetBlockAt(a, viewB);
            View().SetBlockAt(b, viewA);
            moves.push_back(Move(viewA, b));
            moves.push_back(Move(viewB, a));
        }
        moves.push_back(View().ShowReshuffleFx());
        co_await WhenAll(std::move(moves));
        co_return true;
    }

private:
    std::vector<GridPoint> GetBlocksToReshuffle() const {
        std::vector<GridPoint> cells;
        Model().ForEachCell([&](GridPoint cell) {
            if (Model().HasBlock(cell) && !Model().MechanicAt(cell)) cells.push_back(cell);
        });
        return cells;
    }

    Task<> Move(BlockViewLink block, GridPoint cell) {
        if (!block) co_return;
        block->SetPosition(cell);
        co_await block->Unlock(false);
        if (block) co_await block->LiftUp();
        if (block) co_await block->MoveTo(View().PlaceOf(cell), MoveType::TrickReshuffle);
        if (block) co_await block->PutDown();
        if (block) co_await (Model().IsLocked(cell) ? block->Lock(false) : block->Unlock(false));
    }
};
DESCRIBE(ReshuffleTrick) {}

// ---- Undo: the last move is taken back ------------------------------------------------------------------------------

class UndoTrick final : public Trick {
    DESCRIBED(UndoTrick)
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Undo; }
    bool CanApply() const override { return _board->HasBoardHistory(); }
    bool ResetBoardHistory() const override { return false; }

    Task<bool> Do() override {
        if (!CanApply()) co_return false;
        const Task<> effect = View().ShowUndoFx(), applied = _onApply();
        const BoardModel left = Model();
        Model().ApplyBoardState(*_board->GetLastBoardState());
        View().RebuildModel();
        Model().ForEachCell([&](GridPoint cell) {
            const BlockViewLink block = View().BlockAt(cell);
            if (!Model().HasBlock(cell) || !block) return;
            if (!left.HasBlock(cell)) {
                block->PlaceAt(View().Hand().PlaceOf(LastSlotOf(left.Hand, Model().BlockAt(cell))));
                block->MoveTo(View().PlaceOf(cell), MoveType::TrickUndo).Forget();
            } else if (Model().IsLocked(cell) != left.IsLocked(cell)) {
                (Model().IsLocked(cell) ? block->Lock(true) : block->Unlock(true)).Forget();
            }
        });
        for (const auto& [type, count] : Model().Hand.GetBlocks()) {
            if (left.Hand.GetBlockAmount(type) >= count) continue;
            for (const BlockViewLink& block : View().Hand().BlockViews()) {
                if (block && block->Type() == type) block->Appear().Forget();
            }
        }
        Model().PreserveLockedMap();
        co_await WhenAll(effect, applied);
        co_return true;
    }

private:
    /// Where in the hand the last block of this colour lies.
    static int LastSlotOf(const HandModel& hand, BlockType type) {
        int count = 0;
        for (const auto& entry : hand.GetBlocks()) {
            count += entry.count;
            if (entry.type == type) break;
        }
        return std::max(count - 1, 0);
    }
};
DESCRIBE(UndoTrick) {}

// ---- Magnet: three blocks for the next free plate, from wherever they are -------------------------------------------

class MagnetTrick final : public Trick {
    DESCRIBED(MagnetTrick)
public:
    using Trick::Trick;
    TrickType Type() const override { return TrickType::Magnet; }

    /// With fewer than three blocks of the colour, nothing would come of it.
    bool CanApply() const override {
        const BlockType type = ChooseBlockType();
        return type != BlockType::None && CountAll(type) >= 3;
    }

    Task<bool> Do() override {
        if (!CanApply()) co_return false;
        const BlockType type = ChooseBlockType();
        co_await _onApply();
        std::vector<Source> three = ChooseBlocks(type);
        for (Source& source : three) TakeFromModels(source, type);
        co_await Show(std::move(three), type);
        co_return true;
    }

private:
    enum class Place { Hand, Shelf, Board, Tunnel, Box };
    struct Source {
        Place place;
        GridPoint cell;
        BlockViewLink view;
    };

    BlockType ChooseBlockType() const {
        const auto& tray = Model().Trays.ActiveTray();
        return tray ? tray->GetFreeType() : BlockType::None;
    }

    ptrdiff_t CountAll(BlockType type) const {
        return std::ranges::count(Model().GetAllBlocks(), type) + Model().Hand.GetAdditionalAmount(type);
    }

    std::vector<Source> ChooseBlocks(BlockType type) const {
        std::vector<Source> chosen;
        const auto pick = [&](std::vector<BlockViewLink> views, Place place) {
            std::erase_if(views, [&](const BlockViewLink& view) {
                return !view || view->Type() != type || std::ranges::find(chosen, view, &Source::view) != chosen.end();
            });
            if (views.empty()) return false;
            const BlockViewLink view = Core::Random(views, Model().Random());
            chosen.push_back({place, view->Position(), view});
            return true;
        };
        const auto onBoard = [&](bool isLocked) {
            std::vector<BlockViewLink> views;
            Model().ForEachCell([&](GridPoint cell) {
                if (Model().HasBlock(cell) && Model().IsLocked(cell) == isLocked) views.push_back(View().BlockAt(cell));
            });
            return views;
        };
        std::vector<Source> hidden;  // one for each block in a tunnel or a box
        for (const Place place : {Place::Tunnel, Place::Box}) {
            Model().ForEachMechanic([&](GridPoint cell) {
                const MechanicModel& mechanic = Model().MechanicAt(cell);
                if (mechanic.IsTunnel() != (place == Place::Tunnel)) return;
                const auto count = std::ranges::count(mechanic.blocks, type) + (mechanic.hidden == type);
                hidden.insert(hidden.end(), static_cast<size_t>(count), {place, cell, nullptr});
            });
        }
        for (size_t next = 0; chosen.size() < 3;) {
            if (pick(View().Hand().BlockViews(), Place::Hand)) continue;
            if (pick(View().Hand().AdditionalBlockViews(), Place::Shelf)) continue;
            if (pick(onBoard(false), Place::Board) || pick(onBoard(true), Place::Board)) continue;
            if (next == hidden.size()) throw std::logic_error("Can't find block to remove");
            chosen.push_back(hidden[next++]);
        }
        for (Source& source : chosen) {  // only now, so that a failure leaves nothing behind
            if (!source.view) source.view = View().CreateBlock(source.cell, type);
            if (source.place == Place::Box) source.view->SetVisible(false);
        }
        return chosen;
    }

    void TakeFromModels(const Source& source, BlockType type) {
        switch (source.place) {
            case Place::Hand: return Model().Hand.RemoveBlock(type, 1);
            case Place::Shelf: return Model().Hand.RemoveAdditionalBlock(type);
            case Place::Board: return Model().RemoveBlock(source.cell);
            case Place::Tunnel: {
                std::vector<BlockType>& blocks = Model().EditMechanic(source.cell).blocks;
                blocks.erase(std::ranges::find(blocks, type));
                return;
            }
            case Place::Box: Model().RemoveMechanic(source.cell); Model().MarkInteracted(source.cell);
        }
    }

    /// Nothing holds the block any more.
    Task<> Free(Source source) {
        if (source.view) source.view->SetForeground(true);
        if (source.place == Place::Board) {
            const MechanicModel& mechanic = Model().MechanicAt(source.cell);
            if (mechanic.Is(MechanicType::Rubber)) View().BreakRubber(source.view);
            if (mechanic.Is(MechanicType::Ice)) View().ShowIce(source.cell, 0);
        }
        if (source.place == Place::Box) {
            co_await View().RemoveBox(source.cell);
            if (source.view) source.view->SetVisible(true);
        }
        if (source.view) co_await source.view->Unlock(false);
    }

    Task<> Bring(Source source, Vector2 target) {
        if (!source.view) co_return;
        switch (source.place) {
            case Place::Hand:
            case Place::Shelf: View().Hand().DetachBlock(source.view); break;
            case Place::Board: View().SetBlockAt(source.cell, nullptr); break;
            case Place::Tunnel: {
                const auto& left = Model().MechanicAt(source.cell).blocks;
                View().ShowTunnel(source.cell, static_cast<int>(left.size()));
                break;
            }
            case Place::Box: break;
        }
        co_await source.view->MoveTo(target, MoveType::TrickMagnet);
        if (source.view) source.view->SetForeground(true);
    }

    static Task<> Join(BlockViewLink block, Vector2 target) {
        if (block) co_await block->MoveTo(target, MoveType::Collapse);
        if (block) block->Remove();
    }
    static Task<> Vanish(BlockViewLink block) {
        if (block) co_await block->Collapse();
        if (block) block->Remove();
    }

    Task<> Show(std::vector<Source> three, BlockType type) {
        constexpr float Gap = 1.5f;
        const Vector2 middle = View().Middle();
        co_await NextFrame();
        co_await WhenAll(Free(three[0]), Free(three[1]), Free(three[2]));
        View().ShowMagnetFx().Forget();
        const Vector2 aside{Gap, 0};
        co_await WhenAll(Bring(three[0], middle - aside), Bring(three[1], middle), Bring(three[2], middle + aside));
        co_await Delay(0.2);
        co_await WhenAll(Join(three[0].view, middle), Join(three[2].view, middle), Vanish(three[1].view));
        co_await _board->Actions().PlaceFood(type);
        co_await _board->Actions().TrySwitchTray();
        co_await _board->Actions().TryMergeBlocks(false);
    }
};
DESCRIBE(MagnetTrick) {}

}  // namespace

std::shared_ptr<ITrick> MakeTrick(TrickType type, std::shared_ptr<BoardController> board, ApplyAnimation onApply) {
    if (!board->View()) throw std::logic_error(fmt::format("[{}Trick] View is not set", NameOf(type)));
    switch (type) {
        case TrickType::Undo: return std::make_shared<UndoTrick>(std::move(board), std::move(onApply));
        case TrickType::UpShelf: return std::make_shared<UpShelfTrick>(std::move(board), std::move(onApply));
        case TrickType::Reshuffle: return std::make_shared<ReshuffleTrick>(std::move(board), std::move(onApply));
        case TrickType::Magnet: return std::make_shared<MagnetTrick>(std::move(board), std::move(onApply));
    }
    throw std::invalid_argument("There is no such trick");
}

}  // namespace Game
