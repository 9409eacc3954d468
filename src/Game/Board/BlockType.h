#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "Game/Game.h"

namespace Game {

/// The colour of a block, and of the dish that three such blocks make.
enum class BlockType : int32_t {
    Block0,
    Block1,
    Block2,
    Block3,
    Block4,
    Block5,
    Block6,
    Block7,
    Block8,
    Block9,
    BlockRandom = 1000,
    None = 1001
};

/// Obstacles that occupy a cell. Files store the numbers, so new types are added at the end.
enum class MechanicType : int32_t {
    TunnelDown,
    TunnelLeft,
    TunnelRight,
    TunnelUp,
    Box,
    Lock,
    Key,
    ScoopDown,
    ScoopLeft,
    ScoopRight,
    ScoopUp,
    Rubber,
    Ice,
    None = 2147483647
};

enum class LockMechanicType : int32_t { Bronze = 1, Silver = 2, Gold = 3 };

enum class DecorType : int32_t { Decor01, Decor02, Decor03, Decor04, Decor05, Decor06, Decor07, Decor08, None };

constexpr bool IsTunnel(MechanicType type) {
    return type >= MechanicType::TunnelDown && type <= MechanicType::TunnelUp;
}
constexpr bool IsScoop(MechanicType type) { return type >= MechanicType::ScoopDown && type <= MechanicType::ScoopUp; }

/// Returns the name that files use, which is "Tunnel" for all four tunnels. Empty for `None`.
constexpr std::string_view KindOf(MechanicType type) {
    switch (type) {
        case MechanicType::TunnelDown:
        case MechanicType::TunnelLeft:
        case MechanicType::TunnelRight:
        case MechanicType::TunnelUp: return "Tunnel";
        case MechanicType::Box: return "Box";
        case MechanicType::Lock: return "Lock";
        case MechanicType::Key: return "Key";
        case MechanicType::ScoopDown:
        case MechanicType::ScoopLeft:
        case MechanicType::ScoopRight:
        case MechanicType::ScoopUp: return "Scoop";
        case MechanicType::Rubber: return "Rubber";
        case MechanicType::Ice: return "Ice";
        case MechanicType::None: break;
    }
    return {};
}

/// Returns all types except `None`, in the order of the enumeration.
std::vector<MechanicType> AllMechanics();

inline constexpr int ColourCount = 10;

/// Whether the type is one of the ten colours. Files may contain any number.
constexpr bool IsColour(BlockType type) { return type >= BlockType::Block0 && type <= BlockType::Block9; }

/// Returns a name for messages, such as "Block3".
std::string NameOf(BlockType type);

/// The column and row of a cell. The top row, with the largest y, is the exit.
struct GridPoint {
    int x = 0;
    int y = 0;

    constexpr GridPoint operator+(GridPoint step) const { return {x + step.x, y + step.y}; }
    constexpr bool operator==(const GridPoint&) const = default;
};

inline constexpr GridPoint NoCell{-1, -1};

/// Steps to the four neighbours of a cell: up, down, left, right. The rules of the board depend on this order.
inline constexpr std::array<GridPoint, 4> Steps{{{0, 1}, {0, -1}, {-1, 0}, {1, 0}}};

}  // namespace Game

template<> struct Engine::JsonForm<Game::GridPoint> {
    static JsonTree Write(Game::GridPoint value, const JsonMode&) { return {{"X", value.x}, {"Y", value.y}}; }
    static void Read(const JsonTree& json, Game::GridPoint& value, const JsonMode& mode) {
        if (json.is_null()) {
            value = Game::NoCell;
            return;
        }
        if (!json.is_object()) Detail::ThrowUnexpected("a cell like {\"X\": 1, \"Y\": 2}", json);
        if (json.contains("X")) JsonForm<int>::Read(json["X"], value.x, mode);
        if (json.contains("Y")) JsonForm<int>::Read(json["Y"], value.y, mode);
    }
};
