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

/// How many lines of the books the saved profile knows. It is saved with all else, so a sudden end takes back from both
/// the same.
class BooksRecord final : public ProfileRecord {
    DESCRIBED(BooksRecord)
public:
    int lines = 0;
};

/// What the player got and gave in his whole life, added up from what the game reports and from nothing else.
class Books final : public ZUV {
public:
    explicit Books(std::filesystem::path file) : _file(std::move(file)) {
        std::ifstream kept(_file);
        for (std::string line; std::getline(kept, line);) {
            if (line.starts_with("back "))
                _lines.resize(std::stoul(line.substr(5)));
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
        if (event == "offer_produce") return Write(fmt::format("{} {} {}", text("offer_id"), Comes, day));
        const std::string payload = text("payload");
        if (payload.empty() || event == "piggy_bank_collect") return;  // what lies in the piggy isn't his yet
        const bool isChange = event.starts_with("consumable_item_") || event.starts_with("transient_item_") ||
                              event == "permanent" || event == "unlimited";
        if (!isChange) return Write(fmt::format("{} {} 0 {}", payload, Promise, text("transaction_id") + "/" + event));
        int64_t amount = event.starts_with("consumable") ? values.Get("amount").get<int64_t>() : 0;
        if (event.ends_with("spend")) amount = -amount;
        Write(fmt::format("{} {} {} {}", payload, text("item"), amount, text("source")));
        const bool isEndless = event == "unlimited";
        if (event.ends_with("spend")) return onSpent(text("item_name"));
        promises.Come(payload, text("item_name") + (isEndless ? WithoutEnd : ""),
                      event == "permanent" ? 1 : values.Get(isEndless ? "period" : "amount").get<int64_t>());
    }
    std::function<void(const std::string&)> onEvent;
    std::function<void(const std::string&)> onSpent;  ///< with the name of the item
    Promises promises;
    int day = 0;  ///< on which he plays

    /// The last guest cheers: whatever happens now, this level is won.
    void Win(int level) { Write(fmt::format("level-{0} {1} {0}", level, Won)); }

    /// What is wrong with them now. Once all is settled, nothing is on its way from the store.
    std::string Check(bool isSettled) {
        GoBack();
        std::map<std::string, int64_t> sums, offers;
        std::set<std::string> given, promises;
        std::string faults;
        for (const std::string& line : _lines) {
            std::istringstream words(line);
            std::string payload, item;
            int64_t amount = 0;
            words >> payload >> item >> amount;
            if (item == Promise) {
                promises.insert(line);
                continue;
            }
            if (item == Comes) {
                offers[payload] = amount;
                continue;
            }
            if (item == Won) {
                if (Of<LevelsManager>().CurrentLevel() <= amount)
                    faults += fmt::format("He won level {}, and it doesn't count\n", amount);
                continue;
            }
            sums[item] += amount;
            if (!given.insert(payload + item).second) faults += "It came twice: " + line + "\n";
            given.insert(payload);
        }
        for (const ItemReference& item : Of<GameItemConfig>().Items) {
            const int64_t held = Of<ItemManager>().Amount(item), told = sums[item.Guid()];
            if (held != told)
                faults += fmt::format("He has {} of {}, and was told of {}\n", held, item.AssetName(), told);
        }
        if (offers.contains(Often) && day - offers[Often] > 7)
            faults += fmt::format("The offer {} has not come since day {}\n", Often, offers[Often]);
        for (const std::string& promise : promises) {
            const std::string payload = promise.substr(0, promise.find(' '));
            if (!given.contains(payload) && !Of<RewardManager>().Has(payload))
                faults += "It never came: " + promise + "\n";
        }
        for (const PracticePayment& payment : dynamic_cast<PracticeStore&>(Of<IPlatformStore>()).Payments()) {
            const auto isFor = [&](const std::string& promise) {
                return promise.find(payment.ID) != std::string::npos;
            };
            if (isSettled && std::ranges::none_of(promises, isFor))
                faults += "He paid for nothing: " + payment.StoreID + "\n";
        }
        return faults;
    }

private:
    static constexpr const char* Promise = "promise";
    static constexpr const char* Won = "won";
    static constexpr const char* Comes = "comes";
    static constexpr const char* Often = "special";  // the offer that comes every third day
    template<class T> static T& Of() { return Current<RootContainer>().container->Resolve<T>(); }
    BooksRecord& Record() { return Of<ProfileManager>().Get<BooksRecord>(); }

    /// What the last game did after it had saved has never happened.
    void GoBack() {
        if (std::exchange(_isOpen, true)) return;
        const auto known = static_cast<size_t>(Record().lines);
        if (known < _lines.size()) Keep(fmt::format("back {}", known));
        _lines.resize(known);
    }
    void Write(const std::string& line) {
        GoBack();
        _lines.push_back(line);
        Keep(line);
        Record().lines = static_cast<int>(_lines.size());
    }

    void Keep(const std::string& line) const {
        Disk::Elsewhere([&] { std::ofstream(_file, std::ios::app) << line << std::endl; });
    }

    const std::filesystem::path _file;
    std::vector<std::string> _lines;
    bool _isOpen = false;
};

}  // namespace Game
