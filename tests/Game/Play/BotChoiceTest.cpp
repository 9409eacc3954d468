/*
 * Plays each level board with two pickers side by side and stops at the first turn where they name
 * different cells. The slow one searches the board afresh, puts a price on each block type and
 * draws among equal prices. Both read the same board and start from the same seed, so each is
 * asked once per turn, before the chosen block is collected.
 */
#include <gtest/gtest.h>

#include <map>

#include "Core/Basics/Collections/Grid.h"
#include "Core/Basics/Random/Random.h"
#include "Engine/Assets/Assets.h"
#include "Game/Board/BoardRules.h"
#include "Game/Play/Bot.h"

using namespace Game;

namespace {

/// A simple version of the bot's choice for comparison, which searches the whole board every time.
class SlowPicker {
public:
    SlowPicker(const BoardModel& board, int maxDepth, int32_t chance)
        : _board(board), _maxDepth(maxDepth), _chance(chance) {}

    // Call it once per turn and then collect the block it returns, because it counts that block as
    // held already.
    GridPoint SelectNextBlock() {
        const auto blocks = Search();
        std::map<int, std::vector<BlockType>> dishes;  // by the cost of the missing blocks
        int freeSlots = _board.Hand.Capacity;
        for (const auto& [type, held] : _hand) freeSlots -= held;
        for (const auto& [type, found] : blocks) {
            if (!_board.Trays.CanPlaceFood(type)) continue;
            int cost = -50 * _hand[type];
            // At least one block is missing here, since the held count wraps to 0 at a full dish.
            // With none held and a single block found at cost 1, the price is 100 + 300 + 300 =
            // 700. A found block whose cost exceeds the free slots adds 100 more.
            for (size_t i = 0; i < static_cast<size_t>(BlocksForADish - _hand[type]); ++i)
                cost += 100 * (i < found.size() ? found[i].cost + (freeSlots < found[i].cost) : 3);
            dishes[cost].push_back(type);
        }
        if (dishes.empty()) return {};
        std::vector<Found> cheapest = blocks.at(Core::Random(dishes.begin()->second, _chance));
        std::erase_if(cheapest, [cost = cheapest.front().cost](const Found& block) { return block.cost > cost; });
        const GridPoint chosen = Core::Random(cheapest, _chance).first;
        // The block in front can be of another type than the wanted one, so the count follows the
        // block that is really taken.
        int& held = _hand[_board.BlockAt(chosen)];
        held = (held + 1) % BlocksForADish;
        return chosen;
    }

private:
    struct Found {
        int cost;
        GridPoint first;  // the first block to take on the path
    };
    struct OpenCell {
        GridPoint cell = NoCell;
        int cost = std::numeric_limits<int>::max();
        GridPoint first = NoCell;
    };

    std::map<BlockType, std::vector<Found>> Search() const {
        std::map<BlockType, std::vector<Found>> found;
        Core::Grid<uint8_t> isSettled(_board.Width(), _board.Height());
        std::vector<OpenCell> list;
        std::vector<size_t> gaps;
        // An equal cost replaces the open entry, so the later path decides `first`. Emptied slots
        // are filled again instead of being erased, and the position in the list settles ties
        // between equal costs.
        const auto open = [&](GridPoint cell, int cost, GridPoint first) {
            if (first == NoCell && _board.HasBlock(cell)) first = cell;
            auto entry = std::ranges::find(list, cell, &OpenCell::cell);
            if (entry != list.end() && entry->cost < cost) return;
            if (entry == list.end() && gaps.empty()) entry = list.insert(entry, OpenCell());
            if (entry == list.end()) entry = list.begin() + static_cast<ptrdiff_t>(Core::Pop(gaps));
            *entry = {cell, cost, first};
        };
        open({_board.Width() / 2, _board.Height() - 1}, 0, NoCell);
        for (;;) {
            const auto next = std::ranges::min_element(list, {}, &OpenCell::cost);
            // An emptied slot has the highest cost, so it comes out as the minimum only when no
            // open cell is left.
            if (next->cell == NoCell) return found;
            gaps.push_back(static_cast<size_t>(next - list.begin()));
            const auto [cell, cost, first] = std::exchange(*next, {});
            isSettled.At(cell.x, cell.y) = true;
            if (_board.HasBlock(cell)) found[_board.BlockAt(cell)].push_back({cost, first});
            // Cells at the limit are recorded but not searched further. At depth 3, a block with
            // Rubber that is entered from cost 2 is still recorded, with cost 4.
            if (cost >= _maxDepth) continue;
            for (const GridPoint step : {GridPoint{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
                const GridPoint other = cell + step;
                if (!_board.Contains(other) || _board.IsWall(other) || isSettled.At(other.x, other.y)) continue;
                const MechanicModel& mechanic = _board.MechanicAt(other);
                if (!mechanic.IsPassable()) continue;
                open(other, cost + _board.HasBlock(other) + mechanic.Is(MechanicType::Rubber), first);
            }
        }
    }

    const BoardModel& _board;
    int _maxDepth;
    SeededRandom _chance;
    std::map<BlockType, int> _hand;
};

/// Win rates are stored with seeds. They were measured with these choices, so the bot must not change them.
TEST(BotTest, ChoosesTheSameBlocksAsAFullSearch) {
    // Also serves as the seed of each run, so the two runs with depth 3 play differently seeded
    // boards.
    int choices = 0;
    for (const Assets::Entry* entry : Current<Assets>().Under("levels/boards/")) {
        const BoardConfig config = Current<Assets>().Load<BoardConfigAsset>(entry->address)->Board;
        for (const int depth : {3, 3, 1, 6}) {
            BoardModel board(config, ++choices);
            BotBlockPicker quick(board, {.MaxDepth = depth}, SeededRandom(choices));
            SlowPicker slow(board, depth, choices);
            while (!IsServed(board) && board.Hand.HasFreeSlots()) {
                const GridPoint cell = slow.SelectNextBlock();
                ASSERT_EQ(quick.SelectNextBlock(), cell) << entry->address << ", choice " << choices;
                if (!board.HasBlock(cell) || board.IsLocked(cell)) break;
                CollectBlocks(board, cell);
                ++choices;
            }
        }
    }
    EXPECT_GT(choices, 5000);
}

}  // namespace
