#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "Core/Screens/Rewards/RewardScreen.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Scene/Scene.h"
#include "Game/BattlePass/BattlePassWindow.h"
#include "Game/Duel/Duel.h"
#include "Game/Leagues/LocalLeaguesServer.h"
#include "Game/Level/LevelWindows.h"
#include "Game/Offers/OfferWindow.h"
#include "Game/Shop/BankWindow.h"
#include "Game/Store/PracticeStore.h"

namespace Game {

/// So much of each thing.
using Goods = std::map<std::string, int64_t>;

inline constexpr const char* WithoutEnd = " without end";

inline Goods Count(const Packs& packs) {
    Goods goods;
    for (const Pack& pack : packs) {
        const bool isEndless = pack.Kind == PackKind::Unlimited;
        const int64_t amount = pack.Kind == PackKind::Permanent ? 1 : pack.Value;
        if (!pack.Empty()) goods[pack.Reference.AssetName() + (isEndless ? WithoutEnd : "")] += amount;
    }
    return goods;
}
inline std::string ToText(const Goods& goods) {
    std::string text;
    for (const auto& [thing, amount] : goods) text += fmt::format("{}{} {}", text.empty() ? "" : ", ", amount, thing);
    return text;
}

/// Promises that wait to be kept. Whatever comes keeps only one of them.
class Waiting {
public:
    void Promise(std::string who, Goods goods, double patience) {
        if (!goods.empty()) _promises.push_back({std::move(who), std::move(goods), patience});
    }
    void Come(const std::string& grant, const std::string& thing, int64_t amount) {
        if (_grants.empty() || _grants.back().first != grant) _grants.push_back({grant, {}});
        _grants.back().second[thing] += amount;
    }
    bool IsEmpty() const { return _promises.empty(); }

    /// Tells of the first promise that has waited for too long.
    std::string Wait(double seconds) {
        std::erase_if(_promises, [this](const Open& promise) { return IsKept(promise.goods); });
        for (Open& promise : _promises) {
            if ((promise.patience -= seconds) < 0)
                return fmt::format("{} promised {}, and it never came", promise.who, ToText(promise.goods));
        }
        return "";
    }

private:
    struct Open {
        std::string who;
        Goods goods;
        double patience;
    };

    /// By one grant, or by some that together are exactly this. What nobody has spoken of may come with them.
    bool IsKept(Goods rest) {
        std::set<std::string> used;
        for (auto grant = _grants.rbegin(); grant != _grants.rend() && !rest.empty(); ++grant) {
            bool helps = false, isTooMuch = false;
            for (const auto& [thing, amount] : grant->second) {
                const auto missing = rest.find(thing);
                helps = helps || missing != rest.end();
                isTooMuch = isTooMuch || (missing != rest.end() && missing->second < amount);
            }
            if (!helps || isTooMuch) continue;
            used.insert(grant->first);
            for (const auto& [thing, amount] : grant->second) {
                const auto missing = rest.find(thing);
                if (missing != rest.end() && (missing->second -= amount) == 0) rest.erase(missing);
            }
        }
        if (!rest.empty()) return false;
        std::erase_if(_grants, [&](const auto& grant) { return used.contains(grant.first); });
        return true;
    }

    std::vector<Open> _promises;
    std::vector<std::pair<std::string, Goods>> _grants;  // not yet used for a promise, in their order
};

/// Reads what the screen says that the player will get, and waits for it. It asks nothing that he can't see.
class Promises final {
public:
    std::function<void(const std::string&)> onBroken;
    bool areFilmsSure = true;  ///< the network has them and can play them

    void Come(const std::string& grant, const std::string& thing, int64_t amount) {
        _gifts.Come(grant, thing, amount);
        _deals.Come(grant, thing, amount);
    }

    bool IsFilmOn() const { return Of<WindowManager>().Find("PracticeFilmModel") != nullptr; }
    bool IsCurious() const { return _film != Film::None || !_deals.IsEmpty(); }  ///< something was promised
    bool IsAboutToGet() const { return !_gifts.IsEmpty(); }

    /// He presses the back key: a film ends with it.
    void PressBack() { _hasLeftFilm = _hasLeftFilm || IsFilmOn(); }

    /// He is about to press this.
    void Press(const SceneObject& button) {
        PressBack();
        if (_film == Film::None) _forFilm = {};
        if (!button.GetInParents<PracticeStoreSheet>()) _forMoney = {};
        if (const auto* line = button.GetInParents<BankItemView>()) {
            const bool isFilm = line->Model->Item->Type == BankItemType::Advert;
            Agree(isFilm ? _forFilm : _forMoney, "The bank", line->Model->Reward.AllPacks());
        } else if (const auto* ticket = button.GetInParents<BattlePassPurchaseWindow>();
                   ticket && button.Name == "Buy") {
            Agree(_forMoney, "The golden ticket", ticket->Model()->Pass->Config().Product.Reward.AllPacks());
        } else if (const auto* view = button.GetInParents<OfferProductView>()) {
            const auto* shop = button.GetInParents<OfferWindow>();
            const bool isSold = shop && std::ranges::count(shop->Model()->Offer->AvailableProducts(), view->Model) == 0;
            if (button.Name != "Locked" && !isSold) Choose(*view->Model);
        } else if (const auto* offer = button.GetInParents<OfferWindow>(); offer && button.Name == "Buy") {
            const auto products = offer->Model()->Offer->AvailableProducts();
            if (!products.empty()) Choose(*products.front());
        } else if (offer && button.Name == "Watch") {
            ChooseFilm(offer->Owner());
        } else if (const auto* treat = button.GetInParents<BattlePassTreat>()) {
            const BattlePassTreatModel& model = treat->Model;
            const auto* look = treat->Owner().Get<StateViewContainer>();
            if (look->State() == "ready" && model.Pass->CanCollect(model.Level, model.Lane))
                _deals.Promise("A treat", Count(model.Config().Reward), Patience);
        } else if (button.GetInParents<BattlePassPurchaseWindow>()) {
            _forMoney = {};  // golden treats, which lie on the road
        } else if (const auto* won = button.GetInParents<WinWindow>(); won && button.Name == "Double") {
            Packs coins = won->Model()->Rewards;
            std::erase_if(coins, [](const Pack& pack) { return pack.Reference != Of<GameItemConfig>().Hard; });
            Agree(_forFilm, "A doubled reward", coins);
        }
    }

    void Look(double seconds) {
        ReadWindows();
        WatchFilm(seconds);
        LookForPayments();
        LookForSeasons();
        ReadTimers();
        Tell(_gifts.Wait(seconds));
        Tell(_deals.Wait(_open.empty() ? seconds : 0));  // it may be in the present that he holds
        _unearnedFor -= seconds;
    }

    /// What lies in a window for him. What lies on a button is a price, and a product has one.
    static Goods GoodsIn(const WindowView& window) {
        if (const auto* present = dynamic_cast<const RewardScreen*>(&window); present && present->Model()) {
            Packs packs;
            for (const auto& page : present->Model()->Pages) {
                for (const RewardItem& item : page) packs.push_back(item.Pack);
            }
            return Count(packs);
        }
        Packs packs;
        for (const ItemPackView* pack : window.Owner().GetAllInChildren<ItemPackView>()) {
            const SceneObject& place = pack->Owner();
            if (!place.GetInParents<Button>() && !place.GetInParents<BankItemView>() &&
                !place.GetInParents<OfferProductView>())
                packs.push_back(pack->Model);
        }
        return Count(packs);
    }

private:
    static constexpr double Patience = 10;
    struct Deal {
        std::string who;
        Goods goods;
    };
    struct Gift {
        std::string who;
        const UIModel* model = nullptr;
        Goods goods;
    };
    template<class T> static T& Of() { return Current<RootContainer>().container->Resolve<T>(); }

    void Tell(const std::string& fault) const {
        if (!fault.empty()) onBroken(fault);
    }

    // ---- What he agrees to ----

    static void Agree(Deal& deal, std::string who, const Packs& packs) { deal = {std::move(who), Count(packs)}; }
    void Choose(const OfferProduct& product) {
        const std::string who = "The offer " + product.ID;
        const Packs packs = product.Reward().AllPacks();
        const auto* forItems = dynamic_cast<const OfferProductPack*>(&product);
        if (dynamic_cast<const OfferProductIAP*>(&product)) Agree(_forMoney, who, packs);
        if (dynamic_cast<const OfferProductAdvert*>(&product)) Agree(_forFilm, who, packs);
        if (forItems && forItems->Price.empty()) _deals.Promise(who, Count(packs), Patience);
    }

    /// One film after another leads to treats. Nobody sees what lies in a chest.
    void ChooseFilm(const SceneObject& window) {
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
        const float seen = window.GetInChildren<ProgressBar>()->Value() * static_cast<float>(last);
        Agree(_forFilm, "Film night", std::lround(seen) + 1 == next ? treat : Packs());
    }

    /// He has paid in the store.
    void LookForPayments() {
        const auto& store = dynamic_cast<PracticeStore&>(Of<IPlatformStore>());
        const size_t payments = store.Payments().size();
        if (payments > _payments.value_or(payments) && !store.DeliversLater)
            _deals.Promise(_forMoney.who, _forMoney.goods, Patience);
        _payments = payments;
    }

    // ---- Windows ----

    void ReadWindows() {
        static const std::set<std::string_view> OnlyPraise{"AngryGuestStartWindow", "AdsStreakOfferWindow"};
        std::map<const WindowView*, Gift> open;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const WindowView* window : root->GetAllInChildren<WindowView>()) {
                const std::string_view name = window->GetClass().name;
                if (OnlyPraise.contains(name)) continue;
                Goods goods = GoodsIn(*window);
                const auto known = _open.find(window);
                if (goods.empty() && known != _open.end()) goods = known->second.goods;
                const auto* present = dynamic_cast<const RewardScreen*>(window);
                if (!goods.empty())
                    open[window] = {std::string(name), present ? present->Model() : nullptr, std::move(goods)};
            }
        }
        for (const auto& [window, gift] : open) {
            const auto known = _open.find(window);
            if (known != _open.end() && known->second.model != gift.model) Close(known->second);  // used again
            if (known == _open.end() && _unearnedFor > 0 && gift.goods == _unearned)
                Tell("He left the film, and still gets " + ToText(gift.goods));
        }
        for (const auto& [window, gift] : _open) {
            if (!open.contains(window)) Close(gift);
        }
        _open = std::move(open);
    }

    void Close(const Gift& gift) {
        if (gift.who == "InterstitialScreen") {
            _forFilm = {"The break", gift.goods};
            _film = Film::Promised;
            _filmPatience = Patience;
        } else if (gift.who == "AngryGuestWinWindow") {
            _deals.Promise(gift.who, gift.goods, Patience);
        } else {
            _gifts.Promise(gift.who, gift.goods, Patience);
        }
    }

    // ---- Films ----

    void WatchFilm(double seconds) {
        const bool isOn = IsFilmOn();
        if (isOn) {
            _film = Film::On;
            _unearnedFor = 0;  // for this one he may get the same
        } else if (_film == Film::On) {
            _film = Film::None;
            if (std::exchange(_hasLeftFilm, false)) {
                _unearned = _forFilm.goods;
                _unearnedFor = Patience;
            } else {
                _deals.Promise(_forFilm.who, _forFilm.goods, Patience);
            }
            _forFilm = {};
        } else if (_film == Film::Promised && (_filmPatience -= seconds) < 0) {
            _film = Film::None;
            if (areFilmsSure) Tell(_forFilm.who + " promised a film, and none played");
            _forFilm = {};
        }
    }

    // ---- Seasons ----

    /// What his place in the list is worth when a season ends.
    void LookForSeasons() {
        auto& server = Of<LocalLeaguesServer>();
        std::map<DateTime, Goods> ended;
        for (const auto& season : Of<ProfileManager>().Get<LocalLeaguesServerRecord>().Seasons) {
            if (season.SelfScore == 0 || TimeMachine::Now() < season.EndDate) continue;
            const auto known = _seasons.find(season.EndDate);
            if (known != _seasons.end()) {
                ended.insert(*known);
                continue;
            }
            const LeaderBoard players = server.GetLeaderBoard(season, Of<ProfileManager>().UserID());
            const LeaguePlayer& self = *std::ranges::find(players, true, &LeaguePlayer::IsSelf);
            std::vector<int> scores;
            for (const LeaguePlayer& player : players) scores.push_back(player.Score);
            const auto& config = Of<LeaguesConfig>();
            const LeagueType next = config.GetNextLeague(season.LeagueType, self.Score, scores);
            ended[season.EndDate] = Count(config.GetRewardOfPlace(self.Position, season.LeagueType, next));
        }
        for (const auto& [end, prize] : _seasons) {
            if (!ended.contains(end) && end <= TimeMachine::Now()) _deals.Promise("A season's place", prize, Patience);
        }
        _seasons = std::move(ended);
    }

    // ---- Clocks ----

    /// Nothing in the game lasts longer than the street feast.
    void ReadTimers() const {
        constexpr int Longest = 15;
        for (const auto& root : Current<Scene>().Roots()) {
            for (const Label* label : root->GetAllInChildren<Label>()) {
                int days = 0, hours = 0;
                if (std::sscanf(label->Text.c_str(), "%d%*[^0-9]%d", &days, &hours) != 2 || days <= Longest) continue;
                if (label->Text == Time::WidgetFormat(days * 86400LL + hours * 3600LL))
                    Tell(fmt::format("{} shows {}", label->Owner().Parent()->Name, label->Text));
            }
        }
    }

    Waiting _gifts;  // what lay in a window
    Waiting _deals;  // what he did something for
    std::map<const WindowView*, Gift> _open;
    std::map<DateTime, Goods> _seasons;  // that have ended, and are not paid

    Deal _forMoney, _forFilm;
    std::optional<size_t> _payments;
    enum class Film { None, Promised, On } _film = Film::None;
    double _filmPatience = 0;
    bool _hasLeftFilm = false;
    Goods _unearned;
    double _unearnedFor = 0;
};

}  // namespace Game
