#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Game/Leagues/LeaguesServer.h"
#include "Game/Levels/LevelFeatures.h"

namespace Game {

/// Which season the player knows of. It may be over: he takes part in the next one when he has seen how it ended.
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

/// Serves the tokens of all leagues.
class LeaguesItemProvider final : public Object, public IItemProvider {
    DESCRIBED(LeaguesItemProvider)
public:
    std::vector<ItemReference> Items() const override;
    ItemProfile& Profile() const override { return _profile->Get<LeaguesRecord>().Items(); }

private:
    LeaguesConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
};

/// How one of his seasons has ended, and what it has brought.
struct LeagueSeasonEnd {
    LeagueType League = LeagueType::Bronze1;      ///< in which he played
    LeagueType NextLeague = LeagueType::Bronze1;  ///< and plays from then on
    int Position = 0;
    bool HasPlayed = false;
    RewardModel Cup;
    RewardModel Welcome;  ///< of a higher league

    const char* Result() const { return NextLeague == League ? "stay" : NextLeague > League ? "upgrade" : "downgrade"; }
};

/// The player in the leagues. Every level won is a token and a point.
class LeaguesController final : public Object, public ILevelFollower {
    DESCRIBED(LeaguesController)
public:
    bool IsOpen() const { return IsActive() || _checker->Check(_config->Requirements()); }
    bool IsActive() const { return Record().IsActive(); }  ///< he takes part, from now on for ever
    bool IsSeasonCompleted() const { return TimeMachine::Now() >= Record().EndDate(); }
    Task<> StartFirstSeason();

    /// Asks how everybody stands now, and tells the server what it doesn't know yet.
    Task<> Refresh();

    /// The season that he knows of, as it was when somebody asked last; one without players until then.
    const LeagueSeason& GetSeason() const;
    const LeaguePlayer& GetSelf() const { return GetSeason().Self(); }

    /// Leads him out of a season that is over into the one after it; `Refresh` comes first. In the same step its
    /// presents are stored, so whenever the game ends, each comes once.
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

    std::vector<LeagueSeason> _seasons;  // his own first
    int _unconfirmedScore = 0;           // which the server doesn't know yet
    bool _isSending = false;
    int _position = 0;  // that was reported last
};

}  // namespace Game
