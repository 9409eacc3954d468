#include "Game/Board/BoardConfig.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <sstream>

#include "Core/Json/Json.h"

namespace Game {

std::string NameOf(BlockType type) {
    if (type == BlockType::None) return "None";
    return type == BlockType::BlockRandom ? "BlockRandom" : fmt::format("Block{}", static_cast<int>(type));
}

namespace {

constexpr JsonMode BoardText{.writesNulls = true};

/// "1.235;2;-0.5"
struct PositionText {
    static JsonTree Write(const std::array<float, 3>& position, const JsonMode&) {
        std::string text;
        for (const float part : position) text += (text.empty() ? "" : ";") + fmt::format("{}", std::nearbyint(static_cast<double>(part) * 1000) / 1000);
        return text;
    }
    static void Read(const JsonTree& json, std::array<float, 3>& position, const JsonMode&) {
        std::istringstream text(json.is_string() ? json.get<std::string>() : "");
        text.imbue(std::locale::classic());
        for (float& part : position) {
            std::string word;
            std::getline(text, word, ';');
            const size_t begin = std::min(word.find_first_not_of(' '), word.size());
            const auto read = std::from_chars(word.data() + begin, word.data() + word.size(), part);
            if (read.ec != std::errc()) Engine::Detail::ThrowUnexpected("a place like \"1.5;2;0\"", json);
        }
    }
};

struct MechanicClass {
    MechanicType first;
    MechanicType last;
    const char* name;
};

constexpr MechanicClass MechanicClasses[] = {{MechanicType::TunnelDown, MechanicType::TunnelUp, "Tunnel"}, {MechanicType::Box, MechanicType::Box, "Box"},
    {MechanicType::Lock, MechanicType::Lock, "Lock"}, {MechanicType::Key, MechanicType::Key, "Key"}, {MechanicType::ScoopDown, MechanicType::ScoopUp, "Scoop"},
    {MechanicType::Rubber, MechanicType::Rubber, "Rubber"}, {MechanicType::Ice, MechanicType::Ice, "Ice"}};

/// The names are part of the files; they are those of the classes that wrote the first ones.
std::string TagOf(const char* name) { return fmt::format("Game.Core.Configs.{}MechanicConfig, Game", name); }

}  // namespace

}  // namespace Game

template<>
struct Engine::JsonForm<Game::MechanicConfig> {
    using Config = Game::MechanicConfig;

    static JsonTree Write(const Config& mechanic, const JsonMode& mode) {
        const auto* known = std::ranges::find_if(Game::MechanicClasses, [&](const auto& one) { return one.first <= mechanic.Type && mechanic.Type <= one.last; });
        if (known == std::end(Game::MechanicClasses)) throw JsonException("A mechanic without a type can't be written");
        const std::string_view name = known->name;
        JsonTree json = {{"$type", Game::TagOf(known->name)}};
        if (name == "Tunnel") json["Size"] = mechanic.Size;
        if (name == "Lock" || name == "Key") json["Size"] = static_cast<int>(mechanic.LockType);
        if (name == "Ice") json["Durability"] = mechanic.Durability;
        if (name == "Scoop" || name == "Rubber") json["MainCellPosition"] = JsonForm<Game::GridPoint>::Write(mechanic.MainCellPosition, mode);
        json["MechanicType"] = static_cast<int>(mechanic.Type);
        json["Position"] = JsonForm<Game::GridPoint>::Write(mechanic.Position, mode);
        return json;
    }

    static void Read(const JsonTree& json, Config& mechanic, const JsonMode& mode) {
        const bool hasTag = json.is_object() && !json.empty() && json.begin().key() == "$type" && json.begin()->is_string();
        const std::string tag = hasTag ? json.begin()->get<std::string>() : "";
        const auto* known = std::ranges::find_if(Game::MechanicClasses, [&](const auto& one) { return tag == Game::TagOf(one.name); });
        if (known == std::end(Game::MechanicClasses)) Detail::ThrowUnexpected("a mechanic that begins with its \"$type\"", json);
        const std::string_view name = known->name;
        mechanic.Position = {0, 0};
        const auto read = [&](const char* key, auto& value) {
            if (!json.contains(key) || json[key].is_null()) return;
            try {
                JsonForm<std::remove_reference_t<decltype(value)>>::Read(json[key], value, mode);
            } catch (const JsonException& error) {
                throw error.Within(key);
            }
        };
        if (name == "Lock" || name == "Key") read("Size", mechanic.LockType);
        else read("Size", mechanic.Size);
        read("Durability", mechanic.Durability);
        read("MainCellPosition", mechanic.MainCellPosition);
        read("MechanicType", mechanic.Type);
        read("Position", mechanic.Position);
    }
};

/// Reading replaces the list that the constructor made.
template<class T>
struct ReplacedList {
    static Engine::JsonTree Write(const std::vector<T>& values, const Engine::JsonMode& mode) { return Engine::JsonForm<std::vector<T>>::Write(values, mode); }
    static void Read(const Engine::JsonTree& json, std::vector<T>& values, const Engine::JsonMode& mode) {
        values.clear();
        Engine::JsonForm<std::vector<T>>::Read(json, values, mode);
    }
};

namespace Game {

DESCRIBE(CellConfig) {
    is.Stored<&CellConfig::Type>("CellType");
    is.Stored<&CellConfig::Position>("Position");
}
DESCRIBE(TrayConfig) { is.Stored<&TrayConfig::Plates>("Plates"); }
DESCRIBE(SeedData) {
    is.Stored<&SeedData::Seed>("Seed");
    is.Stored<&SeedData::Winrate>("Winrate");
}
DESCRIBE(DecorConfig) {
    is.Stored<&DecorConfig::Type>("DecorType");
    is.Stored<&DecorConfig::Position, PositionText>("Position");
    is.Stored<&DecorConfig::Scale>("Scale");
}
DESCRIBE(BoardConfig) {
    is.Stored<&BoardConfig::GroupID>("groupID");
    is.Stored<&BoardConfig::LevelID>("levelID");
    is.Stored<&BoardConfig::Version>("Version");
    is.Stored<&BoardConfig::Layout, ReplacedList<GridPoint>>("Layout");
    is.Stored<&BoardConfig::Blocks>("Blocks");
    is.Stored<&BoardConfig::Trays>("Trays");
    is.Stored<&BoardConfig::Mechanics>("Mechanics");
    is.Stored<&BoardConfig::Decors>("Decors");
    is.Stored<&BoardConfig::LayoutSize>("LayoutSize");
    is.Stored<&BoardConfig::HandSize>("HandSize");
    is.Stored<&BoardConfig::TrayMinSize>("TrayMinSize");
    is.Stored<&BoardConfig::TrayMaxSize>("TrayMaxSize");
    is.Stored<&BoardConfig::LevelBlocks, ReplacedList<BlockType>>("LevelBlocks");
    is.Stored<&BoardConfig::Seeds>("Seeds");
}

BoardConfig::BoardConfig(int width, int height) : LayoutSize{width, height} {
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) Layout.push_back({x, y});
    }
    for (int colour = 0; colour < 10; ++colour) LevelBlocks.push_back(static_cast<BlockType>(colour));
}

BoardConfig BoardConfig::Parse(std::string_view text) {
    BoardConfig board;
    JsonForm<BoardConfig>::Read(Json::Parse(text), board, BoardText);
    return board;
}

std::string BoardConfig::ToText(bool isIndented) const { return Json::ToText(JsonForm<BoardConfig>::Write(*this, BoardText), isIndented); }

int BoardConfig::BlocksCount() const {
    int count = static_cast<int>(Blocks.size());
    for (const MechanicConfig& mechanic : Mechanics) count += mechanic.Size;
    return count;
}

BlockType BoardConfig::GetBlockType(GridPoint position) const {
    const auto block = std::ranges::find(Blocks, position, &CellConfig::Position);
    return block == Blocks.end() ? BlockType::None : block->Type;
}

bool BoardConfig::HasWall(GridPoint position) const { return std::ranges::find(Layout, position) == Layout.end(); }

/// A frame of walls around the old board comes into play again when it grows.
void BoardConfig::ResizeLayout(int width, int height) {
    const GridPoint old = LayoutSize;
    LayoutSize = {width, height};
    for (int x = old.x - 1; x < width; ++x) {
        for (int y = 0; y < height; ++y) Layout.push_back({x, y});
    }
    for (int y = old.y - 1; y < height; ++y) {
        for (int x = 0; x < width; ++x) Layout.push_back({x, y});
    }
    const auto isOutside = [=](const auto& one) { return one.Position.x >= width || one.Position.y >= height; };
    std::erase_if(Blocks, isOutside);
    std::erase_if(Mechanics, isOutside);
}

std::string BoardConfig::Dump() const {
    return fmt::format("Board: {}, Layout Size: {}x{}, Hand Size: {}, Total Blocks: {}, Walls: {}, Blocks Types: {}", LevelID.value_or(""), LayoutSize.x, LayoutSize.y,
                       HandSize, BlocksCount(), LayoutSize.x * LayoutSize.y - static_cast<int>(Layout.size()), LevelBlocks.size());
}

std::shared_ptr<BoardConfigAsset> BoardConfigAsset::LoadAsset(const std::filesystem::path& file) {
    std::ifstream stream(file);
    std::ostringstream text;
    text << stream.rdbuf();
    try {
        return std::make_shared<BoardConfigAsset>(BoardConfig::Parse(text.str()));
    } catch (const JsonException& error) {
        throw std::runtime_error(fmt::format("{}: {}", file.string(), error.what()));
    }
}

}  // namespace Game
