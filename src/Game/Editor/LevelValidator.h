#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Game/Board/BoardConfig.h"

namespace Game {

/// What is wrong with a board, for its designer.
struct LevelValidationError {
    std::string Message;
    std::optional<BlockType> Type;  ///< the colour that the message speaks of
};

class LevelValidator {
public:
    /// What must be mended first; what else is wrong shows afterwards. Nothing for a board that can be dealt, and of
    /// which every block can leave.
    static std::vector<LevelValidationError> Validate(const BoardConfig& board);
};

}  // namespace Game
