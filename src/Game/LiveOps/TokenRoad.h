#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace Game {

/// A road of stops, each so many tokens after the one before. Stops count from 0, and -1 is the start.
///
///     const TokenRoad road(config.Levels, &BattlePassLevelConfig::TokensToEarn);
class TokenRoad {
public:
    template<class Stop> TokenRoad(const std::vector<Stop>& stops, int Stop::* tokens) {
        for (const Stop& stop : stops) _totals.push_back(_totals.back() + stop.*tokens);
    }

    int Last() const { return static_cast<int>(_totals.size()) - 2; }

    /// Tokens from the start to there.
    int TokensTo(int stop) const { return _totals[static_cast<size_t>(std::clamp(stop, -1, Last()) + 1)]; }

    /// The last stop reached with so many.
    int Reached(int tokens) const {
        int stop = -1;
        while (stop < Last() && TokensTo(stop + 1) <= tokens) ++stop;
        return stop;
    }

    /// So many of so many, from that stop to the next; at the end of the road, all of the last ones.
    std::pair<int, int> ToNext(int tokens) const {
        const int next = std::min(Reached(tokens) + 1, Last()), before = TokensTo(next - 1);
        return {std::min(tokens, TokensTo(next)) - before, TokensTo(next) - before};
    }

private:
    std::vector<int> _totals{0};
};

}  // namespace Game
