#pragma once

#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "Core/Player/Rewards/RewardManager.h"
#include "Engine/Container/SceneContext.h"
#include "Game/FakeAnalytics.h"
#include "Game/Items/GameItems.h"
#include "Game/Levels/Levels.h"
#include "Game/Store/PracticeStore.h"
#include "Game/Year/Disk.h"
#include "Game/Year/Promises.h"

namespace Game {

/// The number of lines in the books when the profile was saved. After the game was killed, later lines are removed from
/// the books, since the profile has lost these changes too.
class BooksRecord final : public ProfileRecord {
    DESCRIBED(BooksRecord)
public:
    int lines = 0;
};

/// Keeps books on everything that the player has received and spent, based only on what the game reports to analytics.
class Books final : public ZUV {
public:
    explicit Books(std::filesystem::path file) : _file(std::move(file)) {
        std::ifstream savedLines(_file);
        for (std::string line; std::getline(savedLines, line);) {
            if (line.starts_with(LinesKept))
                _lines.resize(std::stoul(line.substr(LinesKept.size())));
            else
                _lines.push_back(line);
        }
    }

    bool Active() const override { return true; }
    bool Switch() override { return true; }
    void SetProperties(const Values&) override {}
    void SetParameter(const std::string&, JsonTree) override {}
    void LogEvent(const std::string& event, const Values& values) override {
        if (onEvent) onEvent(event);
        const auto text = [&](const char* name) {
            const JsonTree value = values.Get(name);
            return value.is_string() ? value.get<std::string>() : std::string();
        };
        if (event == "offer_produce") return Write(fmt::format("{} {} {}", text("offer_type"), OfferStarted, day));
        const std::string payload = text("payload");
        // The content of the piggy bank does not belong to the player yet.
        if (payload.empty() || event == "piggy_bank_collect") return;
        const bool changesItems = event.starts_with("consumable_item_") || event.starts_with("transient_item_") ||
                                  event == "permanent" || event == "unlimited";
        if (!changesItems)
            return Write(fmt::format("{} {} 0 {}", payload, Promise, text("transaction_id") + "/" + event));
        int64_t amount = event.starts_with("consumable") ? values.Get("amount").get<int64_t>() : 0;
        if (event.ends_with("spend")) amount = -amount;
        Write(fmt::format("{} {} {} {}", payload, text("item"), amount, text("source")));
        const bool isUnlimited = event == "unlimited";
        if (event.ends_with("spend")) return onSpent(text("item_name"));
        promises.AddGrant(payload, text("item_name") + (isUnlimited ? UnlimitedSuffix : ""),
                          event == "permanent" ? 1 : values.Get(isUnlimited ? "period" : "amount").get<int64_t>());
    }
    std::function<void(const std::string&)> onEvent;
    std::function<void(const std::string&)> onSpent;  ///< with the name of the item
    Promises promises;
    int day = 0;  ///< of the year

    /// Records that the level is won. It must count as won as soon as the last dish is served, even if the game is
    /// killed while the last guest cheers.
    void RecordWin(int level) { Write(fmt::format("level-{0} {1} {0}", level, Won)); }

    /// Compares the books with the profile and returns all faults, one per line. `isSettled` means that no purchase is
    /// pending, so every payment must be in the books.
    std::string Check(bool isSettled) {
        DropUnsavedLines();
        std::map<std::string, int64_t> sums, offers;
        std::set<std::string> granted, promised;
        std::string faults;
        for (const std::string& line : _lines) {
            std::istringstream words(line);
            std::string payload, item;
            int64_t amount = 0;
            words >> payload >> item >> amount;
            if (item == Promise) {
                promised.insert(line);
                continue;
            }
            if (item == OfferStarted) {
                offers[payload] = amount;
                continue;
            }
            if (item == Won) {
                if (Service<LevelsManager>().CurrentLevel() <= amount)
                    faults += fmt::format("Level {} was won, but the player's progress doesn't include it\n", amount);
                continue;
            }
            sums[item] += amount;
            if (!granted.insert(payload + item).second) faults += "Granted twice: " + line + "\n";
            granted.insert(payload);
        }
        for (const ItemReference& item : Service<GameItemConfig>().Items) {
            const int64_t amount = Service<ItemManager>().Amount(item), reported = sums[item.Guid()];
            if (amount != reported)
                faults += fmt::format("The player has {} of {}, but the events add up to {}\n", amount,
                                      item.AssetName(), reported);
        }
        // The offer only starts when the player returns from a level, which may not happen for days. The limit is too
        // high to be reached by chance, and therefore needs `YEAR`.
        if (offers.contains(FrequentOffer) && day - offers[FrequentOffer] > 30)
            faults += fmt::format("The offer {} has not started since day {}\n", FrequentOffer, offers[FrequentOffer]);
        for (const std::string& promise : promised) {
            const std::string payload = promise.substr(0, promise.find(' '));
            if (!granted.contains(payload) && !Service<RewardManager>().Has(payload))
                faults += "Promised, but never granted: " + promise + "\n";
        }
        for (const PracticePayment& payment : dynamic_cast<PracticeStore&>(Service<IPlatformStore>()).Payments()) {
            const auto isFor = [&](const std::string& promise) {
                return promise.find(payment.ID) != std::string::npos;
            };
            if (isSettled && std::ranges::none_of(promised, isFor))
                faults += "Paid, but never processed by the game: " + payment.StoreID + "\n";
        }
        return faults;
    }

private:
    static constexpr std::string_view LinesKept = "keep ";  // "keep 12": later lines before this one are invalid
    static constexpr const char* Promise = "promise";
    static constexpr const char* Won = "won";
    static constexpr const char* OfferStarted = "offer";
    static constexpr const char* FrequentOffer = "special";  // an offer that starts every third day
    template<class T> static T& Service() { return Current<RootContainer>().container->Resolve<T>(); }
    BooksRecord& Record() { return Service<ProfileManager>().Get<BooksRecord>(); }

    /// Removes the lines that were written after the last save of the profile, since the game has lost these changes.
    void DropUnsavedLines() {
        if (std::exchange(_matchesProfile, true)) return;
        const auto savedLines = static_cast<size_t>(Record().lines);
        if (savedLines < _lines.size()) Append(fmt::format("{}{}", LinesKept, savedLines));
        _lines.resize(savedLines);
    }
    void Write(const std::string& line) {
        DropUnsavedLines();
        _lines.push_back(line);
        Append(line);
        Record().lines = static_cast<int>(_lines.size());
    }

    void Append(const std::string& line) const {
        Disk::WriteAnyway([&] { std::ofstream(_file, std::ios::app) << line << std::endl; });
    }

    const std::filesystem::path _file;
    // Each line has a payload, an item, an amount and a source. Lines about something else have one of the words above
    // instead of the item.
    std::vector<std::string> _lines;
    bool _matchesProfile = false;  // whether lines that the profile has lost are removed
};

}  // namespace Game
