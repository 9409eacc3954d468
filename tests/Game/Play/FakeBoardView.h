#pragma once

#include "Game/Play/BoardController.h"
#include "Support.h"

namespace Game {

/// A view that shows nothing. The animations of each move take `duration` seconds.
class FakeBoardView final : public Object, public IBoardView {
    DESCRIBED_HERE(FakeBoardView) {}

public:
    explicit FakeBoardView(double duration = 0) : duration(duration) {}
    Task<> Show(BoardChanges changes) override {
        shown = std::move(changes);
        return Delay(duration);
    }
    void Refuse(GridPoint cell) override { refused.push_back(cell); }

    double duration;
    BoardChanges shown;  ///< the changes of the last move
    std::vector<GridPoint> refused;
};

}  // namespace Game
