#pragma once

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Flow/Requirements/Requirement.h"
#include "Core/Player/Items/ItemManager.h"
#include "Game/Leagues/LocalLeaguesServer.h"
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

/// The player in the leagues. Every level won is a token and a point.
class LeaguesController final : public Object, public ILevelEvent {
    DESCRIBED(LeaguesController)
public:
    bool IsOpen() const { return IsActive() || _checker->Check(_config->Requirements()); }
    bool IsActive() const { return Record().IsActive(); }  ///< he takes part, from now on for ever
    void StartFirstSeason();

    /// The season that he knows of. One that is long forgotten gives way to the one that is on.
    const LocalLeaguesServerSeason& GetSeason() const;
    const LocalLeaguesServerSeason& GetNextSeason() const { return _server->GetSeasons().back(); }
    bool IsSeasonCompleted() const { return TimeMachine::Now() >= GetSeason().EndDate; }

    /// Everybody in his season, as it is now.
    LeaderBoard GetLeaderBoard() const { return _server->GetLeaderBoard(GetSeason()); }
    LeaguePlayer GetSelf() const;

    /// From now on he plays in the season that is on.
    void ChangeSeason() const;

    void OnLevelWon(int level) override;
    Packs GetRewardForLevel(int level) const override;
    void SubmitScore(int score);

    using Parameters = OrderedDictionary<std::string, JsonTree>;
    void Track(const std::string& event, Parameters own = {}) const;
    void TrackPosition();  ///< when it is another one than he has seen last

private:
    void Initialize();
    LeaguesRecord& Record() const { return _profile->Get<LeaguesRecord>(); }

    LocalLeaguesServer* _server = nullptr;
    LeaguesConfig* _config = nullptr;
    RequirementChecker* _checker = nullptr;
    ProfileManager* _profile = nullptr;
    ZUV* _statistics = nullptr;
    int _position = 0;
};

}  // namespace Game
