#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "Core/Screens/Rewards/RewardScreen.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Scene/Scene.h"
#include "Game/Bank/BankWindow.h"
#include "Game/BattlePass/BattlePassWindow.h"
#include "Game/Duel/Duel.h"
#include "Game/Leagues/LocalLeaguesServer.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Offers/OfferWindow.h"
#include "Game/Store/PracticeStore.h"

namespace Game {

/// Amounts of items, by name.
using Goods = std::map<std::string, int64_t>;

inline constexpr const char* UnlimitedSuffix = " (unlimited)";

inline Goods Count(const Packs& packs) {
    Goods goods;
    for (const Pack& pack : packs) {
        const bool isUnlimited = pack.Kind == PackKind::Unlimited;
        const int64_t amount = pack.Kind == PackKind::Permanent ? 1 : pack.Value;
        if (!pack.Empty()) goods[pack.Reference.AssetName() + (isUnlimited ? UnlimitedSuffix : "")] += amount;
    }
    return goods;
}
inline std::string ToText(const Goods& goods) {
    std::string text;
    for (const auto& [item, amount] : goods) text += fmt::format("{}{} {}", text.empty() ? "" : ", ", amount, item);
    return text;
}

/// Promises that have not been kept yet. Each grant can keep only one of them.
class OpenPromises {
public:
    void Add(std::string source, Goods goods, double timeLeft) {
        if (!goods.empty()) _promises.push_back({std::move(source), std::move(goods), timeLeft});
    }
    void AddGrant(const std::string& grant, const std::string& item, int64_t amount) {
        if (_grants.empty() || _grants.back().first != grant) _grants.push_back({grant, {}});
        _grants.back().second[item] += amount;
    }
    bool IsEmpty() const { return _promises.empty(); }

    /// Lets time pass. Returns a message about the first promise that has waited for too long, or an empty text.
    std::string Advance(double seconds) {
        std::erase_if(_promises, [this](const Promise& promise) { return IsKept(promise.goods); });
        for (Promise& promise : _promises) {
            if ((promise.timeLeft -= seconds) < 0)
                return fmt::format("{} promised {}, but the player never received it", promise.source,
                                   ToText(promise.goods));
        }
        return "";
    }

private:
    struct Promise {
        std::string source;
        Goods goods;
        double timeLeft;
    };

    /// Whether one grant, or several together, contain exactly what was promised. They may contain other items as well.
    /// Grants that keep the promise are used up.
    bool IsKept(Goods missing) {
        std::set<std::string> used;
        for (auto grant = _grants.rbegin(); grant != _grants.rend() && !missing.empty(); ++grant) {
            bool hasPromisedItem = false, isTooMuch = false;
            for (const auto& [item, amount] : grant->second) {
                const auto found = missing.find(item);
                hasPromisedItem = hasPromisedItem || found != missing.end();
                isTooMuch = isTooMuch || (found != missing.end() && found->second < amount);
            }
            if (!hasPromisedItem || isTooMuch) continue;
            used.insert(grant->first);
            for (const auto& [item, amount] : grant->second) {
                const auto found = missing.find(item);
                if (found != missing.end() && (found->second -= amount) == 0) missing.erase(found);
            }
        }
        if (!missing.empty()) return false;
        std::erase_if(_grants, [&](const auto& grant) { return used.contains(grant.first); });
        return true;
    }

    std::vector<Promise> _promises;
    std::vector<std::pair<std::string, Goods>> _grants;  // grants that have kept no promise yet, in order
};

/// Reads on the screen what the player is going to receive, and checks that it arrives. Uses only what the player can
/// see.
class Promises final {
public:
    std::function<void(const std::string&)> onBroken;
    bool areAdvertsReliable = true;  ///< whether the network always has adverts and can play them

    void AddGrant(const std::string& grant, const std::string& item, int64_t amount) {
        _gifts.AddGrant(grant, item, amount);
        _rewards.AddGrant(grant, item, amount);
    }

    bool IsAdvertPlaying() const { return Service<WindowManager>().Find("PracticeAdvertModel") != nullptr; }
    /// Whether items are due in return for something that the player did, or an advert is announced or playing.
    bool IsExpectingReward() const { return _advert != Advert::None || !_rewards.IsEmpty(); }
    /// Whether items are due that a window has shown.
    bool IsExpectingGift() const { return !_gifts.IsEmpty(); }

    /// Called when the player presses the back key, which also closes an advert.
    void PressBack() { _hasLeftAdvert = _hasLeftAdvert || IsAdvertPlaying(); }

    /// Called when the player presses this button, before the button reacts.
    void Press(const SceneObject& button) {
        PressBack();
        if (_advert == Advert::None) _forAdvert = {};
        if (!button.GetInParents<PracticeStoreSheet>()) _forMoney = {};
        if (const auto* line = button.GetInParents<BankItemView>()) {
            const bool isAdvert = line->Model->Item->Type == BankItemType::Advert;
            Expect(isAdvert ? _forAdvert : _forMoney, "The bank", line->Model->Reward.AllPacks());
        } else if (const auto* ticket = button.GetInParents<BattlePassPurchaseWindow>();
                   ticket && button.Name == "Buy") {
            Expect(_forMoney, "The golden ticket", ticket->Model()->Pass->Config().Product.Reward.AllPacks());
        } else if (const auto* view = button.GetInParents<OfferProductView>()) {
            const auto* window = button.GetInParents<OfferWindow>();
            const bool isSold = window && !Contains(window->Model()->Offer->AvailableProducts(), view->Model);
            if (button.Name != "Locked" && !isSold) ChooseProduct(*view->Model);
        } else if (const auto* offer = button.GetInParents<OfferWindow>(); offer && button.Name == "Buy") {
            const auto products = offer->Model()->Offer->AvailableProducts();
            if (!products.empty()) ChooseProduct(*products.front());
        } else if (offer && button.Name == "Watch") {
            ChooseFilmNightAdvert(offer->Owner());
        } else if (const auto* treat = button.GetInParents<BattlePassTreat>()) {
            const BattlePassTreatModel& model = treat->Model;
            const auto* state = treat->Owner().Get<StateViewContainer>();
            if (state->State() == "ready" && model.Pass->CanCollect(model.Level, model.Lane))
                _rewards.Add("A treat of the pass", Count(model.Config().Reward), Timeout);
        } else if (button.GetInParents<BattlePassPurchaseWindow>()) {
            // These are paid treats, which are collected on the road of the pass.
            _forMoney = {};
        } else if (const auto* win = button.GetInParents<WinWindow>(); win && button.Name == "Double") {
            Packs coins = win->Model()->Rewards;
            std::erase_if(coins, [](const Pack& pack) { return pack.Reference != Service<GameItemConfig>().Hard; });
            Expect(_forAdvert, "A doubled reward", coins);
        }
    }

    void Update(double seconds) {
        ReadWindows();
        TrackAdvert(seconds);
        CheckPayments();
        CheckSeasons();
        CheckCountdowns();
        Report(_gifts.Advance(seconds));
        // No time passes while a gift is open, since the reward may be in it.
        Report(_rewards.Advance(_openGifts.empty() ? seconds : 0));
        _unearnedFor -= seconds;
    }

    /// Returns the items that a window shows as a gift. Items on a button or in a product are left out: they are a
    /// price or have one.
    static Goods GoodsIn(const WindowView& window) {
        if (const auto* screen = dynamic_cast<const RewardScreen*>(&window); screen && screen->Model()) {
            Packs packs;
            for (const auto& page : screen->Model()->Pages) {
                for (const RewardItem& item : page) packs.push_back(item.Pack);
            }
            return Count(packs);
        }
        Packs packs;
        for (const ItemPackView* pack : window.Owner().GetAllInChildren<ItemPackView>()) {
            const SceneObject& object = pack->Owner();
            if (!object.GetInParents<Button>() && !object.GetInParents<BankItemView>() &&
                !object.GetInParents<OfferProductView>())
                packs.push_back(pack->Model);
        }
        return Count(packs);
    }

private:
    static constexpr double Timeout = 10;
    struct ExpectedItems {
        std::string source;
        Goods goods;
    };
    struct Gift {
        std::string source;
        const UIModel* model = nullptr;
        Goods goods;
    };
    template<class T> static T& Service() { return Current<RootContainer>().container->Resolve<T>(); }

    void Report(const std::string& fault) const {
        if (!fault.empty()) onBroken(fault);
    }

    // ---- What the player agrees to ----

    static void Expect(ExpectedItems& expected, std::string source, const Packs& packs) {
        expected = {std::move(source), Count(packs)};
    }
    void ChooseProduct(const OfferProduct& product) {
        const std::string source = "The offer " + product.ID;
        const Packs packs = product.Reward().AllPacks();
        const auto* forItems = dynamic_cast<const OfferProductPack*>(&product);
        if (dynamic_cast<const OfferProductIAP*>(&product)) Expect(_forMoney, source, packs);
        if (dynamic_cast<const OfferProductAdvert*>(&product)) Expect(_forAdvert, source, packs);
        if (forItems && forItems->Price.empty()) _rewards.Add(source, Count(packs), Timeout);
    }

    /// Several adverts in a row lead to a treat. Treats in a chest are not visible, so nothing is promised for them.
    void ChooseFilmNightAdvert(const SceneObject& window) {
        Packs treat;
        int last = 0, next = 0;
        for (const StateViewContainer* step : window.GetAllInChildren<StateViewContainer>()) {
            const SceneObject* number = step->Owner().Find("Cap/Number");
            if (!number) continue;
            last = std::atoi(number->Get<Label>()->Text.c_str());
            if (step->State() != "next") continue;
            next = last;
            for (const ItemPackView* pack : step->Owner().GetAllInChildren<ItemPackView>())
                treat.push_back(pack->Model);
        }
        const float watched = window.GetInChildren<ProgressBar>()->Value() * static_cast<float>(last);
        Expect(_forAdvert, "The offer Film night", std::lround(watched) + 1 == next ? treat : Packs());
    }

    /// Adds a promise when the store has received a new payment.
    void CheckPayments() {
        const auto& store = dynamic_cast<PracticeStore&>(Service<IPlatformStore>());
        const size_t payments = store.Payments().size();
        if (payments > _payments.value_or(payments) && !store.DeliversLater)
            _rewards.Add(_forMoney.source, _forMoney.goods, Timeout);
        _payments = payments;
    }

    // ---- Windows ----

    /// Notes the gifts in all open windows. A gift is due once its window has closed.
    void ReadWindows() {
        static const std::set<std::string_view> IgnoredWindows{"AngryGuestStartWindow", "AdsStreakOfferWindow"};
        std::map<const WindowView*, Gift> open;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const WindowView* window : root->GetAllInChildren<WindowView>()) {
                const std::string_view name = window->GetClass().name;
                if (IgnoredWindows.contains(name)) continue;
                Goods goods = GoodsIn(*window);
                const auto previous = _openGifts.find(window);
                if (goods.empty() && previous != _openGifts.end()) goods = previous->second.goods;
                const auto* screen = dynamic_cast<const RewardScreen*>(window);
                if (!goods.empty())
                    open[window] = {std::string(name), screen ? screen->Model() : nullptr, std::move(goods)};
            }
        }
        for (const auto& [window, gift] : open) {
            const auto previous = _openGifts.find(window);
            if (previous != _openGifts.end() && previous->second.model != gift.model)
                Close(previous->second);  // reused window
            if (previous == _openGifts.end() && _unearnedFor > 0 && gift.goods == _unearned)
                Report("The player closed the advert early, but still receives " + ToText(gift.goods));
        }
        for (const auto& [window, gift] : _openGifts) {
            if (!open.contains(window)) Close(gift);
        }
        _openGifts = std::move(open);
    }

    void Close(const Gift& gift) {
        if (gift.source == "InterstitialScreen") {
            _forAdvert = {"The advert break", gift.goods};
            _advert = Advert::Announced;
            _secondsUntilAdvert = Timeout;
        } else if (gift.source == "AngryGuestWinWindow") {
            _rewards.Add(gift.source, gift.goods, Timeout);
        } else {
            _gifts.Add(gift.source, gift.goods, Timeout);
        }
    }

    // ---- Adverts ----

    void TrackAdvert(double seconds) {
        const bool isPlaying = IsAdvertPlaying();
        if (isPlaying) {
            _advert = Advert::Playing;
            _unearnedFor = 0;  // the same items may be earned with this advert
        } else if (_advert == Advert::Playing) {
            _advert = Advert::None;
            if (std::exchange(_hasLeftAdvert, false)) {
                _unearned = _forAdvert.goods;
                _unearnedFor = Timeout;
            } else {
                _rewards.Add(_forAdvert.source, _forAdvert.goods, Timeout);
            }
            _forAdvert = {};
        } else if (_advert == Advert::Announced && (_secondsUntilAdvert -= seconds) < 0) {
            _advert = Advert::None;
            if (areAdvertsReliable) Report(_forAdvert.source + " announced an advert, but none played");
            _forAdvert = {};
        }
    }

    // ---- Seasons ----

    /// Adds a promise for each season that has ended: the reward for the player's position.
    void CheckSeasons() {
        auto& server = Service<LocalLeaguesServer>();
        std::map<DateTime, Goods> ended;
        for (const auto& season : Service<ProfileManager>().Get<LocalLeaguesServerRecord>().Seasons) {
            if (season.SelfScore == 0 || TimeMachine::Now() < season.EndDate) continue;
            const auto previous = _seasons.find(season.EndDate);
            if (previous != _seasons.end()) {
                ended.insert(*previous);
                continue;
            }
            const LeaderBoard players = server.GetLeaderBoard(season, Service<ProfileManager>().UserID());
            const LeaguePlayer& self = *std::ranges::find(players, true, &LeaguePlayer::IsSelf);
            std::vector<int> scores;
            for (const LeaguePlayer& player : players) scores.push_back(player.Score);
            const auto& config = Service<LeaguesConfig>();
            const LeagueType next = config.GetNextLeague(season.LeagueType, self.Score, scores);
            ended[season.EndDate] = Count(config.GetRewardOfPosition(self.Position, season.LeagueType, next));
        }
        for (const auto& [end, prize] : _seasons) {
            if (!ended.contains(end) && end <= TimeMachine::Now())
                _rewards.Add("The end of a league season", prize, Timeout);
        }
        _seasons = std::move(ended);
    }

    // ---- Countdowns ----

    /// No countdown in the game may be longer than that of the street feast.
    void CheckCountdowns() const {
        constexpr int MaxDays = 15;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const Label* label : root->GetAllInChildren<Label>()) {
                int days = 0, hours = 0;
                if (std::sscanf(label->Text.c_str(), "%d%*[^0-9]%d", &days, &hours) != 2 || days <= MaxDays) continue;
                if (label->Text == Time::WidgetFormat(days * 86400LL + hours * 3600LL))
                    Report(fmt::format("{} shows a countdown that is too long: {}", label->Owner().Parent()->Name,
                                       label->Text));
            }
        }
    }

    OpenPromises _gifts;    // items that were shown in a window
    OpenPromises _rewards;  // items in return for something that the player did
    std::map<const WindowView*, Gift> _openGifts;
    std::map<DateTime, Goods> _seasons;  // seasons that have ended and are not paid yet

    ExpectedItems _forMoney, _forAdvert;  // promised for the next payment, and for the next advert
    std::optional<size_t> _payments;      // number of payments that the store has received
    enum class Advert { None, Announced, Playing } _advert = Advert::None;
    double _secondsUntilAdvert = 0;  // until an announced advert must play
    bool _hasLeftAdvert = false;
    Goods _unearned;          // items for an advert that the player closed early
    double _unearnedFor = 0;  // seconds in which these items must not appear
};

}  // namespace Game
