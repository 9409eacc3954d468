#pragma once

#include <algorithm>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Game/Board/BlockType.h"

namespace Game {

/// One block of a stored board; a random one gets its colour when the board is dealt.
struct CellConfig {
    DESCRIBED_STRUCT(CellConfig)
    BlockType Type = BlockType::None;
    GridPoint Position = NoCell;
    bool operator==(const CellConfig&) const = default;
};

struct TrayConfig {
    DESCRIBED_STRUCT(TrayConfig)
    std::vector<BlockType> Plates;
    bool operator==(const TrayConfig&) const = default;
};

/// A deal, with the share of games that players win with it.
struct SeedData {
    DESCRIBED_STRUCT(SeedData)
    int32_t Seed = 0;
    float Winrate = 0;
};

struct DecorConfig {
    DESCRIBED_STRUCT(DecorConfig)
    DecorType Type = DecorType::Decor01;
    std::array<float, 3> Position{};  ///< in cells; the third number only sorts
    float Scale = 1;
    bool operator==(const DecorConfig&) const = default;
};

/// Something that stands in the way. Which members count depends on the type.
struct MechanicConfig {
    MechanicType Type = MechanicType::None;
    GridPoint Position;
    int Size = 0;  ///< random blocks in a tunnel
    LockMechanicType LockType = LockMechanicType::Bronze;
    int Durability = 2;          ///< blows that ice takes
    GridPoint MainCellPosition;  ///< shared by the cells of one scoop or of one rubber band

    int BlocksCount() const { return IsTunnel(Type) ? std::max(Size, 0) : 0; }
    bool operator==(const MechanicConfig&) const = default;
};

/// One board as it is stored. What the text of a board looks like is fixed: designers' files and their server hold it.
class BoardConfig {
    DESCRIBED_STRUCT(BoardConfig)
public:
    static constexpr int MostCells = 100;  ///< in a row, in a column, or in the hand
    static constexpr int MostRandomBlocks = 10000;

    BoardConfig() : BoardConfig(0, 0) {}
    BoardConfig(int width, int height);

    std::optional<std::string> GroupID;
    std::optional<std::string> LevelID;
    int Version = 1;
    std::vector<GridPoint> Layout;  ///< the cells in play; all others are walls
    std::vector<CellConfig> Blocks;
    std::optional<std::vector<TrayConfig>> Trays;  ///< none are dealt from the blocks
    std::vector<MechanicConfig> Mechanics;
    std::vector<DecorConfig> Decors;
    GridPoint LayoutSize;
    int HandSize = 7;
    int TrayMinSize = 2;
    int TrayMaxSize = 4;
    std::vector<BlockType> LevelBlocks = BaseBlocks();  ///< the colours that random blocks have
    std::vector<SeedData> Seeds;                        ///< any deal when there are none

    static std::vector<BlockType> BaseBlocks();  ///< all ten colours

    static BoardConfig Parse(std::string_view text);
    std::string ToText(bool isIndented = false) const;

    int BlocksCount() const;  ///< with those in tunnels
    BlockType GetBlockType(GridPoint position) const;
    bool HasWall(GridPoint position) const;
    void ResizeLayout(int width, int height);

    /// One line for logs.
    std::string Dump() const;
};

/// The file of a board.
struct BoardConfigAsset {
    BoardConfig board;
    static std::shared_ptr<BoardConfigAsset> LoadAsset(const std::filesystem::path& file);
};

}  // namespace Game
