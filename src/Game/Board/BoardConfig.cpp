/*
 * Turns stored boards into text and back, and answers simple questions about them. Parse reads
 * JSON through the member lists of the DESCRIBE blocks and then checks the sizes; ToText writes
 * through the same lists, so one key name serves both directions. Mechanics have a form of their
 * own, because the members in a file depend on the kind of mechanic. LoadAsset puts Parse behind a
 * file and adds the file's path to its errors.
 */
#include "Game/Board/BoardConfig.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Json/Texts.h"
#include "Engine/Device/Files.h"

namespace Game {

std::string NameOf(BlockType type) {
    if (type == BlockType::None) return "None";
    return type == BlockType::BlockRandom ? "BlockRandom" : fmt::format("Block{}", static_cast<int>(type));
}

// Counts up from 0 to the first value for which KindOf has no name. The named types must therefore
// follow each other without a gap, or Read would not recognise those after it.
std::vector<MechanicType> AllMechanics() {
    std::vector<MechanicType> all;
    for (int type = 0; !KindOf(static_cast<MechanicType>(type)).empty(); ++type)
        all.push_back(static_cast<MechanicType>(type));
    return all;
}

namespace {

constexpr JsonMode BoardText{.writesNulls = true};

/// Reads a list, which replaces the default values. Null gives an empty list.
struct ListForm {
    template<class T> static JsonTree Write(const std::vector<T>& values, const JsonMode& mode) {
        return JsonForm<std::vector<T>>::Write(values, mode);
    }
    template<class T> static void Read(const JsonTree& json, std::vector<T>& values, const JsonMode& mode) {
        // Clearing comes first, so that null also removes default values, such as the colours that
        // LevelBlocks starts with.
        values.clear();
        if (!json.is_null()) JsonForm<std::vector<T>>::Read(json, values, mode);
    }
};

/// Returns the "$type" of a mechanic in files. The file format prescribes these class names.
std::string TagOf(MechanicType type) { return fmt::format("Game.Core.Configs.{}MechanicConfig, Game", KindOf(type)); }

/// Calls `member` with the key and the value of each member that files contain for this kind, in their order.
template<class Config, class Function>
void ForEachMember(std::string_view kind, Config& mechanic, const Function& member) {
    if (kind == "Tunnel") member("Size", mechanic.Size);
    // The key "Size" holds a number of blocks for a tunnel, but the metal for a lock or key.
    if (kind == "Lock" || kind == "Key") member("Size", mechanic.LockType);
    if (kind == "Ice") member("Durability", mechanic.Durability);
    if (kind == "Scoop" || kind == "Rubber") member("MainCellPosition", mechanic.MainCellPosition);
    // The kind is a parameter of its own, since this call overwrites the mechanic's type while
    // reading.
    member("MechanicType", mechanic.Type);
    member("Position", mechanic.Position);
}

}  // namespace

}  // namespace Game

template<> struct Engine::JsonForm<Game::MechanicConfig> {
    static JsonTree Write(const Game::MechanicConfig& mechanic, const JsonMode& mode) {
        const std::string_view kind = Game::KindOf(mechanic.Type);
        if (kind.empty()) throw JsonException("A mechanic without a type can't be written");
        // The tag has to come first, as Read looks for it only at the first key.
        JsonTree json = {{"$type", Game::TagOf(mechanic.Type)}};
        Game::ForEachMember(kind, mechanic, [&]<class T>(const char* key, const T& value) {
            json[key] = JsonForm<T>::Write(value, mode);
        });
        return json;
    }

    static void Read(const JsonTree& json, Game::MechanicConfig& mechanic, const JsonMode& mode) {
        const bool hasTag = json.is_object() && !json.empty() && json.begin().key() == "$type";
        const auto hasTagOf = [&](Game::MechanicType type) { return hasTag && *json.begin() == Game::TagOf(type); };
        const std::vector<Game::MechanicType> types = Game::AllMechanics();
        // Types of one kind share a tag, so this finds just the first of them. The MechanicType
        // member then sets the exact type; without that member the first one stays.
        const auto type = std::ranges::find_if(types, hasTagOf);
        if (type == types.end()) Detail::ThrowUnexpected("a mechanic that begins with a known \"$type\"", json);
        mechanic.Type = *type;
        const std::string_view kind = Game::KindOf(*type);
        Game::ForEachMember(kind, mechanic, [&]<class T>(const char* key, T& value) {
            try {
                // A missing key leaves the member as it was: new ice without "Durability" keeps
                // the default of 2 hits.
                if (json.contains(key)) JsonForm<T>::Read(json[key], value, mode);
            } catch (const JsonException& error) { throw error.Within(key); }
        });
        // MechanicType may have replaced the type that the tag gave. Another kind would mean that
        // the wrong members were read, for example a lock whose "Size" was taken as a number of
        // blocks.
        if (Game::KindOf(mechanic.Type) != kind)
            Detail::ThrowUnexpected("a \"MechanicType\" that fits its \"$type\"", json);
    }
};

namespace Game {

DESCRIBE(CellConfig) {
    is.Stored<&CellConfig::Type>("CellType");
    is.Stored<&CellConfig::Position>("Position");
}
DESCRIBE(TrayConfig) { is.Stored<&TrayConfig::Plates, ListForm>("Plates"); }
DESCRIBE(SeedData) {
    is.Stored<&SeedData::Seed>("Seed");
    is.Stored<&SeedData::Winrate>("Winrate");
}
DESCRIBE(DecorConfig) {
    is.Stored<&DecorConfig::Type>("DecorType");
    is.Stored<&DecorConfig::Position, VectorText>("Position");
    is.Stored<&DecorConfig::Scale>("Scale");
}
DESCRIBE(BoardConfig) {
    is.Stored<&BoardConfig::GroupID>("groupID");
    is.Stored<&BoardConfig::LevelID>("levelID");
    is.Stored<&BoardConfig::Version>("Version");
    is.Stored<&BoardConfig::Layout, ListForm>("Layout");
    is.Stored<&BoardConfig::Blocks, ListForm>("Blocks");
    is.Stored<&BoardConfig::Trays>("Trays");
    is.Stored<&BoardConfig::Mechanics, ListForm>("Mechanics");
    is.Stored<&BoardConfig::Decors, ListForm>("Decors");
    is.Stored<&BoardConfig::LayoutSize>("LayoutSize");
    is.Stored<&BoardConfig::HandSize>("HandSize");
    is.Stored<&BoardConfig::TrayMinSize>("TrayMinSize");
    is.Stored<&BoardConfig::TrayMaxSize>("TrayMaxSize");
    is.Stored<&BoardConfig::LevelBlocks, ListForm>("LevelBlocks");
    is.Stored<&BoardConfig::Seeds, ListForm>("Seeds");
}

BoardConfig::BoardConfig(int width, int height) : LayoutSize{width, height} {
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) Layout.push_back({x, y});
    }
}

std::vector<BlockType> BoardConfig::BaseBlocks() {
    std::vector<BlockType> colours;
    // Relies on the colours having the values from 0 to ColourCount - 1. RemainingDishes needs
    // their ascending order.
    for (int colour = 0; colour < ColourCount; ++colour) colours.push_back(static_cast<BlockType>(colour));
    return colours;
}

BoardConfig BoardConfig::Parse(std::string_view text) {
    BoardConfig board;
    JsonForm<BoardConfig>::Read(Json::Parse(text), board, BoardText);
    const auto [width, height] = board.LayoutSize;
    // A size of 0 passes here, unlike in the constructor of BoardModel, so that a default
    // BoardConfig can be written and read again.
    if (std::min(width, height) < 0 || std::max(width, height) > MaxCells)
        throw JsonException(fmt::format("A board can't be {} x {} cells large", width, height), "LayoutSize");
    for (const MechanicConfig& mechanic : board.Mechanics) {
        // Looks at each tunnel alone; DealRandomBlocks checks the sum for the whole board.
        if (mechanic.BlocksCount() > MaxRandomBlocks)
            throw JsonException(fmt::format("A tunnel can't hold {} blocks", mechanic.Size), "Mechanics");
    }
    return board;
}

std::string BoardConfig::ToText(bool isIndented) const {
    return Json::ToText(JsonForm<BoardConfig>::Write(*this, BoardText), isIndented);
}

int BoardConfig::BlocksCount() const {
    // The block of a box is stored as a block of its cell, so only tunnels add to the list: 9
    // blocks and a tunnel with 3 make 12.
    int count = static_cast<int>(Blocks.size());
    for (const MechanicConfig& mechanic : Mechanics) count += mechanic.BlocksCount();
    return count;
}

BlockType BoardConfig::GetBlockType(GridPoint position) const {
    // Of several blocks in one cell the first counts. A random block gives BlockRandom, not a
    // colour.
    const auto block = std::ranges::find(Blocks, position, &CellConfig::Position);
    return block == Blocks.end() ? BlockType::None : block->Type;
}

bool BoardConfig::HasWall(GridPoint position) const { return !Contains(Layout, position); }

/// Adds the new cells, and also those of the old last column and row, whose walls disappear. Afterwards, the layout may
/// contain cells twice or outside the board.
void BoardConfig::ResizeLayout(int width, int height) {
    const GridPoint old = LayoutSize;
    LayoutSize = {width, height};
    // Starts one column early: from 5 to 7 columns, the columns 4, 5 and 6 are added. When the
    // board shrinks, the loop doesn't run, and cells beyond the new size stay in the list, where
    // the constructor of BoardModel ignores them.
    for (int x = old.x - 1; x < width; ++x) {
        for (int y = 0; y < height; ++y) Layout.push_back({x, y});
    }
    for (int y = old.y - 1; y < height; ++y) {
        for (int x = 0; x < width; ++x) Layout.push_back({x, y});
    }
    const auto isOutside = [=](const auto& item) { return item.Position.x >= width || item.Position.y >= height; };
    std::erase_if(Blocks, isOutside);
    std::erase_if(Mechanics, isOutside);
}

std::string BoardConfig::Dump() const {
    const int64_t walls = int64_t{LayoutSize.x} * LayoutSize.y - std::ssize(Layout);
    return fmt::format("Board: {}, Layout Size: {}x{}, Hand Size: {}, Total Blocks: {}, Walls: {}, Blocks Types: {}",
                       LevelID.value_or(""), LayoutSize.x, LayoutSize.y, HandSize, BlocksCount(), walls,
                       LevelBlocks.size());
}

std::shared_ptr<BoardConfigAsset> BoardConfigAsset::LoadAsset(const std::filesystem::path& file) {
    try {
        return std::make_shared<BoardConfigAsset>(BoardConfig::Parse(ReadFile(file).value_or("")));
    } catch (const JsonException& error) {
        // Adds the path, which Parse doesn't know. Exceptions other than JsonException pass
        // unchanged.
        throw std::runtime_error(fmt::format("{}: {}", file.string(), error.what()));
    }
}

}  // namespace Game
