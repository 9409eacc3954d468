#pragma once

#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "Core/Player/Rewards/RewardManager.h"
#include "Engine/Container/SceneContext.h"
#include "Game/FakeAnalytics.h"
#include "Game/Items/GameItems.h"
#include "Game/Store/PracticeStore.h"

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
        const std::string payload = text("payload");
        if (payload.empty()) return;
        const bool isChange = event.starts_with("consumable_item_") || event.starts_with("transient_item_") ||
                              event == "permanent" || event == "unlimited";
        if (!isChange) return Write(fmt::format("{} {} 0 {}", payload, Promise, text("transaction_id") + "/" + event));
        int64_t amount = event.starts_with("consumable") ? values.Get("amount").get<int64_t>() : 0;
        if (event.ends_with("spend")) amount = -amount;
        Write(fmt::format("{} {} {} {}", payload, text("item"), amount, text("source")));
    }
    std::function<void(const std::string&)> onEvent;

    /// What is wrong with them now. Once all is settled, nothing is on its way from the store.
    std::string Check(bool isSettled) {
        GoBack();
        std::map<std::string, int64_t> sums;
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
            sums[item] += amount;
            if (!given.insert(payload + item).second) faults += "It came twice: " + line + "\n";
            given.insert(payload);
        }
        for (const ItemReference& item : Of<GameItemConfig>().Items) {
            const int64_t held = Of<ItemManager>().Amount(item), told = sums[item.Guid()];
            if (held != told)
                faults += fmt::format("He has {} of {}, and was told of {}\n", held, item.AssetName(), told);
        }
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
    template<class T> static T& Of() { return Current<RootContainer>().container->Resolve<T>(); }
    BooksRecord& Record() { return Of<ProfileManager>().Get<BooksRecord>(); }

    /// What the last game did after it had saved has never happened.
    void GoBack() {
        if (std::exchange(_isOpen, true)) return;
        const auto known = static_cast<size_t>(Record().lines);
        if (known < _lines.size()) std::ofstream(_file, std::ios::app) << "back " << known << std::endl;
        _lines.resize(known);
    }
    void Write(const std::string& line) {
        GoBack();
        _lines.push_back(line);
        std::ofstream(_file, std::ios::app) << line << std::endl;
        Record().lines = static_cast<int>(_lines.size());
    }

    const std::filesystem::path _file;
    std::vector<std::string> _lines;
    bool _isOpen = false;
};

}  // namespace Game
