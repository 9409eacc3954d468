#pragma once

#include "Game/Play/BoardController.h"
#include "Support.h"

namespace Game {

/// A view that shows nothing. Each move takes it `pace` seconds.
class FakeBoardView final : public Object, public IBoardView {
    DESCRIBED_HERE(FakeBoardView) {}

public:
    explicit FakeBoardView(double pace = 0) : pace(pace) {}
    Task<> Show(BoardChanges changes) override {
        shown = std::move(changes);
        return Delay(pace);
    }
    void Refuse(GridPoint cell) override { refused.push_back(cell); }

    double pace;
    BoardChanges shown;  ///< the changes of the last move
    std::vector<GridPoint> refused;
};

}  // namespace Game
