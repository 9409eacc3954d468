#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Game/Board/BoardConfig.h"

namespace Game {

/// An error in a board, as a message for its designer.
struct LevelValidationError {
    std::string Message;
    std::optional<BlockType> Type;  ///< the colour that the message is about, if any
};

class LevelValidator {
public:
    /// Returns the errors of the first check that fails; those of later checks appear once these are corrected. Returns
    /// none if the board can be dealt and all its blocks can leave it.
    static std::vector<LevelValidationError> Validate(const BoardConfig& board);
};

}  // namespace Game
