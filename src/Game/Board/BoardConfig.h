#pragma once

#include <algorithm>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Game/Board/BlockType.h"

namespace Game {

/// A block of a stored board. Random blocks get their colours when the board is dealt.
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

/// A deal: its random seed, and the share of games that players win with it.
struct SeedData {
    DESCRIBED_STRUCT(SeedData)
    int32_t Seed = 0;
    float Winrate = 0;
};

struct DecorConfig {
    DESCRIBED_STRUCT(DecorConfig)
    DecorType Type = DecorType::Decor01;
    std::array<float, 3> Position{};  ///< in cells; the third number is not used
    float Scale = 1;
    bool operator==(const DecorConfig&) const = default;
};

/// A mechanic of a stored board. Which members are used depends on the type.
struct MechanicConfig {
    MechanicType Type = MechanicType::None;
    GridPoint Position;
    int Size = 0;  ///< number of random blocks in a tunnel
    LockMechanicType LockType = LockMechanicType::Bronze;
    int Durability = 2;          ///< number of hits that break ice
    GridPoint MainCellPosition;  ///< the same for all cells of one scoop or rubber band

    int BlocksCount() const { return IsTunnel(Type) ? std::max(Size, 0) : 0; }
    bool operator==(const MechanicConfig&) const = default;
};

/// A board as it is stored. The text format must not change, since designers' files and their server contain it.
class BoardConfig {
    DESCRIBED_STRUCT(BoardConfig)
public:
    static constexpr int MaxCells = 100;  ///< per row, per column, and in the hand
    static constexpr int MaxRandomBlocks = 10000;

    BoardConfig() : BoardConfig(0, 0) {}
    BoardConfig(int width, int height);

    std::optional<std::string> GroupID;
    std::optional<std::string> LevelID;
    int Version = 1;
    std::vector<GridPoint> Layout;  ///< the cells in play; all others are walls
    std::vector<CellConfig> Blocks;
    std::optional<std::vector<TrayConfig>> Trays;  ///< dealt at random if missing or empty
    std::vector<MechanicConfig> Mechanics;
    std::vector<DecorConfig> Decors;
    GridPoint LayoutSize;
    int HandSize = 7;
    int TrayMinSize = 2;
    int TrayMaxSize = 4;
    std::vector<BlockType> LevelBlocks = BaseBlocks();  ///< the possible colours of random blocks
    std::vector<SeedData> Seeds;                        ///< one is chosen for each game; if empty, any seed

    static std::vector<BlockType> BaseBlocks();  ///< all ten colours

    static BoardConfig Parse(std::string_view text);
    std::string ToText(bool isIndented = false) const;

    int BlocksCount() const;  ///< including those in tunnels
    BlockType GetBlockType(GridPoint position) const;
    bool HasWall(GridPoint position) const;
    void ResizeLayout(int width, int height);

    /// Returns a one-line description for logs.
    std::string Dump() const;
};

/// A board that is loaded as an asset.
struct BoardConfigAsset {
    BoardConfig Board;
    static std::shared_ptr<BoardConfigAsset> LoadAsset(const std::filesystem::path& file);
};

}  // namespace Game
