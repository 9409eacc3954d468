#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace Game {

/// A road with stops, each of which needs a number of tokens more than the previous one. Stops are counted from 0; -1
/// is the start.
///
///     const TokenRoad road(config.Levels, &BattlePassLevelConfig::TokensToEarn);
class TokenRoad {
public:
    template<class Stop> TokenRoad(const std::vector<Stop>& stops, int Stop::* tokens) {
        for (const Stop& stop : stops) _totals.push_back(_totals.back() + stop.*tokens);
    }

    int Last() const { return static_cast<int>(_totals.size()) - 2; }

    /// Returns the number of tokens from the start to a stop.
    int TokensTo(int stop) const { return _totals[static_cast<size_t>(std::clamp(stop, -1, Last()) + 1)]; }

    /// Returns the last stop that is reached with this number of tokens.
    int Reached(int tokens) const {
        int stop = -1;
        while (stop < Last() && TokensTo(stop + 1) <= tokens) ++stop;
        return stop;
    }

    /// Returns how many tokens were earned since the last stop, and how many the next one needs from there. At the end
    /// of the road, both are the tokens of the last stop.
    std::pair<int, int> ToNext(int tokens) const {
        const int next = std::min(Reached(tokens) + 1, Last()), before = TokensTo(next - 1);
        return {std::min(tokens, TokensTo(next)) - before, TokensTo(next) - before};
    }

private:
    std::vector<int> _totals{0};
};

}  // namespace Game
