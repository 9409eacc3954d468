/*
 * Provides the "SNPS" page, on which testers save, load, replace and delete profiles on the
 * snapshot server. Refresh fetches the list into _snapshots, ShowVersions and ShowSnapshots fill
 * the dropdowns from it, and the buttons act on the entry that Selected finds for the chosen
 * label. Cheats creates the controls that these methods read and write, so it has to run before
 * them. The buttons start their tasks through SnapshotServer::Try, which reports exceptions, so
 * the actions here can simply throw.
 */
#include <fmt/chrono.h>
#include <fmt/format.h>

#include <algorithm>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Screens/Windows/Alert.h"
#include "Core/Services/Snapshots/SnapshotServer.h"

namespace Core {

/// Lets testers save the whole profile on a server, and continue with any profile stored there.
class SnapshotsSaver final : public Object, public ICheatProvider {
    DESCRIBED(SnapshotsSaver)
public:
    std::vector<CheatList> Cheats() override;

private:
    const Snapshot* Selected() const;
    void ShowVersions();
    void ShowSnapshots(const std::string& filter);
    void ShowAlert(const char* text) const;

    Snapshot TakeSnapshot() const;
    Task<> Refresh();
    Task<> Save();
    Task<> Replace(Snapshot old);
    Task<> Send(Snapshot snapshot);
    Task<> Delete(Snapshot old);
    Task<> Load(Snapshot snapshot);

    ProfileManager* _profile = nullptr;
    AlertManager* _alerts = nullptr;
    SnapshotServer* _server = nullptr;

    // The server's list as last fetched, empty until the first Refresh. The dropdown shows a
    // filtered part of it, and Selected returns pointers into it.
    std::vector<Snapshot> _snapshots;
    std::string _currentVersion = "Any";
    std::string _currentEnvironment = "QA";
    std::string _currentReplaceEnvironment = "QA";
    // Set during an upload and the refresh that follows, so that a second Save or Replace in that
    // time is ignored.
    bool _isSending = false;

    // The controls of the page that was opened last.
    std::shared_ptr<CheatItem::Dropdown> _snapshotDropdown;
    std::shared_ptr<CheatItem::Dropdown> _versionDropdown;
    std::shared_ptr<CheatItem::Input> _filterInput;
    std::shared_ptr<CheatItem::Input> _nameInput;
};
DESCRIBE(SnapshotsSaver) {
    is.A<ICheatProvider>();
    is.Injected<&SnapshotsSaver::_profile, &SnapshotsSaver::_alerts, &SnapshotsSaver::_server>();
}

namespace {

const std::string Any = "Any";
const std::vector<std::string> Environments{"QA", "Dev"};

// Selected reads the ID back from this label, so the ID must stay at the end.
std::string LabelOf(const Snapshot& snapshot) { return snapshot.Name + "_" + snapshot.Id; }

}  // namespace

// ---- The page ------------------------------------------------------------------------------------------------------

std::vector<CheatList> SnapshotsSaver::Cheats() {
    if (!_server->IsConfigured()) {
        const char* const help = "No SnapshotsServerURL (see README)";
        return {{"SNPS", {std::make_shared<CheatItem::Text>(help)}}};
    }
    const auto keep = [](const std::string& text) { return std::pair(CheatAction::None, text); };
    const auto filter = [this](const std::string& text) {
        ShowSnapshots(text);
        return std::pair(CheatAction::None, text);
    };
    // Ties a dropdown to the member that stores its choice. The member must change before
    // ShowSnapshots runs, because the list is filtered by the current environment and version.
    const auto choose = [this](std::string& current) {
        return [this, &current](const std::string& choice) {
            current = choice;
            ShowSnapshots(_filterInput->Value);
            return choice;
        };
    };
    // The work is called when the button is pressed, not while the page is built, so Save takes
    // the profile as it is at that moment.
    const auto start = [this](std::string label, const char* failure, std::function<Task<>()> work) {
        return CheatButton(std::move(label), [=, this] { _server->Try(work(), failure).Forget(); });
    };
    const auto startWithSelected = [this](std::string label, const char* failure, auto work) {
        return CheatButton(std::move(label), [=, this] {
            // Selected is null before the first Refresh, and when the filters leave nothing to
            // choose.
            if (!Selected()) return;
            const std::string id = Selected()->Id;
            // The action takes its snapshot by value, because Refresh and Delete change the list
            // into which Selected points.
            _server->Try((this->*work)(*Selected()), fmt::format("{} {}", failure, id)).Forget();
        });
    };

    const auto same = [](const std::string& choice) { return choice; };
    _snapshotDropdown = CheatChoice("", "", {}, same);
    _versionDropdown = CheatChoice("Version", _currentVersion, {Any}, choose(_currentVersion));
    _filterInput = std::make_shared<CheatItem::Input>("", filter);
    _nameInput = std::make_shared<CheatItem::Input>("save_id", keep);
    _filterInput->Title = "Filter";
    _nameInput->Title = "Name";
    // The versions come first, because ShowVersions can change _currentVersion, by which
    // ShowSnapshots filters.
    ShowVersions();
    ShowSnapshots("");
    return {
        {"SNPS",
         {_snapshotDropdown, start("Refresh", "Failed to load", [this] { return Refresh(); }), _filterInput, _nameInput,
          _versionDropdown, CheatChoice("Environment", _currentEnvironment, Environments, choose(_currentEnvironment)),
          start("Save", "Failed to save", [this] { return Save(); }),
          startWithSelected("Load", "Failed to load", &SnapshotsSaver::Load),
          startWithSelected("Delete", "Failed to delete", &SnapshotsSaver::Delete),
          startWithSelected("Replace", "Failed to save", &SnapshotsSaver::Replace),
          CheatChoice("Replace in", _currentReplaceEnvironment, Environments, choose(_currentReplaceEnvironment))}}};
}

/// Shows a message above the testers' panel.
void SnapshotsSaver::ShowAlert(const char* text) const {
    const auto alert = std::make_shared<AlertModel>(text);
    alert->Layer = UILayer::Overlay;
    _alerts->ShowAlert(alert).Forget();
}

const Snapshot* SnapshotsSaver::Selected() const {
    const std::string& label = _snapshotDropdown->Value;
    // Takes the text after the last underscore as the ID, so names may contain underscores but IDs
    // may not: "boss_03_Mar_10_30_42" gives "42". Without an underscore, rfind returns npos, npos
    // + 1 wraps to 0, and the whole label is compared.
    const auto found = std::ranges::find(_snapshots, label.substr(label.rfind('_') + 1), &Snapshot::Id);
    return found == _snapshots.end() ? nullptr : &*found;
}

void SnapshotsSaver::ShowVersions() {
    std::vector<std::string> versions{Any};
    for (const Snapshot& snapshot : _snapshots) versions.push_back(snapshot.Version);
    _versionDropdown->UpdateOptions(Unique(versions));
    // Reads the choice back, so that the filter uses the version that the dropdown holds after its
    // options have changed.
    _currentVersion = _versionDropdown->Value;
}

void SnapshotsSaver::ShowSnapshots(const std::string& filter) {
    std::vector<std::string> labels;
    for (const Snapshot& snapshot : _snapshots) {
        // An empty filter matches every name, and other filters are case-sensitive.
        if (snapshot.Environment == _currentEnvironment &&
            (_currentVersion == Any || snapshot.Version == _currentVersion) &&
            snapshot.Name.find(filter) != std::string::npos) {
            labels.push_back(LabelOf(snapshot));
        }
    }
    // Equal labels give 0 and so count as not less, as the strict order of a sort requires.
    std::ranges::sort(labels, [](const auto& one, const auto& other) { return NaturalCompare(one, other) < 0; });
    _snapshotDropdown->UpdateOptions(std::move(labels));
}

// ---- Actions of the buttons ----------------------------------------------------------------------------------------

Task<> SnapshotsSaver::Refresh() {
    // If List throws, the assignment is not reached and the old list stays.
    _snapshots = co_await _server->List();
    ShowVersions();
    // Preselects this device's version if the list has snapshots for it. Otherwise the choice made
    // by ShowVersions stays. This has to happen before ShowSnapshots, which filters by it.
    if (Contains(_versionDropdown->Options, Device::Version())) {
        _currentVersion = _versionDropdown->Value = Device::Version();
        _versionDropdown->ForceUpdate();
    }
    ShowSnapshots(_filterInput->Value);
    Log::Info("[Snapshots] Snapshot refreshed");
}

/// Returns a snapshot of the current profile, with the name that the tester has entered.
Snapshot SnapshotsSaver::TakeSnapshot() const {
    _profile->Save(true);
    const auto now = static_cast<time_t>(TimeMachine::NowSeconds(TimeMachine::OF_DEVICE));
    // The name "boss" entered on 3 March at 10:30 UTC gives "boss_03_Mar_10_30". The ID stays
    // empty, with which Upload creates a new snapshot.
    return {.Name = fmt::format("{}_{:%d_%b_%H_%M}", _nameInput->Value, fmt::gmtime(now)),
            .Version = Device::Version(),
            .Environment = _currentEnvironment,
            .Data = Json::Serialize(_profile->Profile())};
}

Task<> SnapshotsSaver::Save() { return Send(TakeSnapshot()); }

Task<> SnapshotsSaver::Replace(Snapshot old) {
    Snapshot snapshot = TakeSnapshot();
    // With the old ID, Upload writes to the existing entry instead of creating one. The entry
    // keeps its version, but gets a new name, the current profile and the environment chosen under
    // "Replace in".
    snapshot.Id = old.Id;
    snapshot.Version = old.Version;
    snapshot.Environment = _currentReplaceEnvironment;
    return Send(std::move(snapshot));
}

Task<> SnapshotsSaver::Send(Snapshot snapshot) {
    // Checked before _isSending is set, so this exit has nothing to reset.
    if (_nameInput->Value.empty()) {
        ShowAlert("Enter name!");
        co_return;
    }
    if (std::exchange(_isSending, true)) co_return;
    // Resets the flag on every way out of the coroutine, including exceptions from the upload or
    // the refresh.
    const Finally done([this] { _isSending = false; });
    // C++ does not allow co_await inside a catch block, so the error is kept here until the list
    // has been refreshed. A cancellation is passed on at once, without a refresh.
    std::exception_ptr failure;
    try {
        co_await _server->Upload(snapshot);
        ShowAlert("Snapshot Saved");
        Log::Info("[Snapshots] Saved {}", snapshot.Id);
    } catch (const Canceled&) { throw; } catch (...) {
        failure = std::current_exception();  // the list may be outdated: others can change the snapshots too
    }
    co_await Refresh();
    // Thrown again so that Try still tells the tester that the upload failed.
    if (failure) std::rethrow_exception(failure);
}

Task<> SnapshotsSaver::Delete(Snapshot old) {
    // The server comes first: if it fails, the exception leaves the local list and the dropdowns
    // as they were.
    co_await _server->Delete(old.Id);
    // Removes the entry locally, which saves another request for the list.
    std::erase_if(_snapshots, [&](const Snapshot& snapshot) { return snapshot.Id == old.Id; });
    ShowVersions();
    ShowSnapshots(_filterInput->Value);
    ShowAlert("Snapshot Deleted");
    Log::Info("[Snapshots] Snapshot deleted {}", old.Id);
}

/// Loads a snapshot, but keeps the current user ID.
Task<> SnapshotsSaver::Load(Snapshot snapshot) {
    JsonTree profile = Json::Parse(snapshot.Data);
    // Only an object can hold the key. Other JSON goes to Restore unchanged, which throws if the
    // game cannot load it.
    if (profile.is_object()) profile["UserID"] = _profile->UserID();
    co_await _server->Restore(std::move(profile));
}

class SnapshotsSaverInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(SnapshotsSaverInstaller)
    void InstallBindings(Container& container) override {
        // Without Admin neither class is bound, so the page does not exist. The server bound here
        // also serves FeatureSnapshots.
        if (!Current<Constants>().Admin) return;
        container.Bind<SnapshotServer>();
        container.Bind<SnapshotsSaver>();
    }
};
DESCRIBE(SnapshotsSaverInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
