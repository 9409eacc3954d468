#pragma once

#include "Core/Basics/ZUV.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Game/Leagues/LeaguesServer.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// The season that the player has entered last. It may be over: the player enters the next one after seeing the result.
class LeaguesRecord final : public ProfileRecord {
    DESCRIBED(LeaguesRecord)
public:
    bool IsActive() const { return _endDate != DateTime(); }
    DateTime EndDate() const { return _endDate; }
    int SeasonNumber() const { return _seasonNumber; }
    ItemProfile& Items() const { return *_items; }  ///< the season's tokens
    void BeginSeason(DateTime end, const Pack& tokens);
    void Reset();

private:
    DateTime _endDate;
    std::shared_ptr<ItemProfile> _items = std::make_shared<ItemProfile>();
    int _seasonNumber = 0;
};

/// Provides the tokens of all leagues.
class LeaguesItemProvider final : public Object, public IItemProvider {
    DESCRIBED(LeaguesItemProvider)
public:
    std::vector<ItemReference> Items() const override;
    ItemProfile& Profile() const override { return _profile->Get<LeaguesRecord>().Items(); }

private:
    LeaguesConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
};

/// The result of one of the player's seasons, with its rewards.
struct LeagueSeasonEnd {
    LeagueType League = LeagueType::Bronze1;      ///< where the player has played
    LeagueType NextLeague = LeagueType::Bronze1;  ///< where the player plays next
    int Position = 0;
    bool HasPlayed = false;
    RewardModel Cup;
    RewardModel Welcome;  ///< for entering a higher league

    const char* Result() const { return NextLeague == League ? "stay" : NextLeague > League ? "upgrade" : "downgrade"; }
};

/// The player's part in the leagues. Each won level earns a token and a point.
class LeaguesController final : public Object, public ILevelFollower {
    DESCRIBED(LeaguesController)
public:
    bool IsOpen() const { return IsActive() || _checker->Check(_config->Requirements()); }
    bool IsActive() const { return Record().IsActive(); }  ///< stays true after the first season has started
    bool IsSeasonCompleted() const { return TimeMachine::Now() >= Record().EndDate(); }
    Task<> StartFirstSeason();

    /// Loads the current scores, and sends points that the server does not know yet.
    Task<> Refresh();

    /// Returns the season that the player has entered last, with the scores that were loaded last. Before that, it has
    /// no players.
    const LeagueSeason& GetSeason() const;
    const LeaguePlayer& GetSelf() const { return GetSeason().Self(); }

    /// Moves the player from a season that is over into the next one. Call `Refresh` first. The rewards are stored in
    /// the same step, so that each is given exactly once, no matter when the game is closed.
    LeagueSeasonEnd FinishSeason();

    void OnLevelWon(int level) override;
    Packs GetRewardForLevel(int level) const override;
    void SubmitScore(int score);

    using Parameters = OrderedDictionary<std::string, JsonTree>;
    void Track(const std::string& event, Parameters own = {}) const;

private:
    Task<> Initialize();
    Task<> FetchSeasons();
    void ChangeSeason(const LeagueSeason& season);
    void FinishForgottenSeasons();
    Task<> SendScore();
    LeaguesRecord& Record() const { return _profile->Get<LeaguesRecord>(); }

    ILeaguesServer* _server = nullptr;
    LeaguesConfig* _config = nullptr;
    RequirementChecker* _checker = nullptr;
    ProfileManager* _profile = nullptr;
    RewardManager* _rewards = nullptr;
    ZUV* _statistics = nullptr;

    std::vector<LeagueSeason> _seasons;  // the one that the player has entered is the first
    int _unconfirmedScore = 0;           // points that the server does not know yet
    bool _isSending = false;
    int _position = 0;  // last one reported to analytics
};

}  // namespace Game
