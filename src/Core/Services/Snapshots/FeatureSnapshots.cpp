/*
 * Gives testers one button for each snapshot listed in a settings asset. A button downloads its
 * profile from the snapshot server, parses it and passes it to Restore, which asks whether the
 * game may be left, replaces the saved profile and quits. The buttons exist in builds with the
 * Admin constant, since the installer binds their provider under that condition.
 */
#include "Core/Basics/CheatList.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Services/Snapshots/SnapshotServer.h"

namespace Core {

struct FeatureSnapshot {
    DESCRIBED_STRUCT(FeatureSnapshot)
    std::string Name;
    std::string Id;
};
DESCRIBE(FeatureSnapshot) {
    is.Stored<&FeatureSnapshot::Name>("Name");
    is.Stored<&FeatureSnapshot::Id>("Id");
}

/// The snapshots that show the new features of this version, from "settings/snapshots".
class FeatureSnapshotsConfig final : public DataAsset {
    DESCRIBED(FeatureSnapshotsConfig)
public:
    std::vector<FeatureSnapshot> Features;
};
DESCRIBE(FeatureSnapshotsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/snapshots"});
    is.Stored<&FeatureSnapshotsConfig::Features>("Features");
}

/// Shows a button for each of these snapshots. A tester who loads one also adopts its user ID.
class FeatureSnapshots final : public Object, public ICheatProvider {
    DESCRIBED(FeatureSnapshots)
public:
    std::vector<CheatList> Cheats() override {
        CheatItems buttons;
        for (const auto& [name, id] : _config->Features) {
            // The ID is copied into the action, which runs after this loop has ended. Exceptions
            // from the download, the parsing or the restore reach Try, which logs and shows them.
            const auto load = [this, id] { _server->Try(Load(id), "Failed to load").Forget(); };
            buttons.push_back(CheatButton(name, load));
        }
        return {{"!Features", buttons}};
    }

private:
    Task<> Load(std::string id) {
        const std::string text = co_await _server->Download(std::move(id));
        // Unlike SnapshotsSaver::Load, this passes the profile on unchanged, so its user ID stays
        // in it.
        co_await _server->Restore(Json::Parse(text));
    }
    FeatureSnapshotsConfig* _config = nullptr;
    SnapshotServer* _server = nullptr;
};
DESCRIBE(FeatureSnapshots) {
    is.A<ICheatProvider>();
    is.Injected<&FeatureSnapshots::_config, &FeatureSnapshots::_server>();
}

class FeatureSnapshotsInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(FeatureSnapshotsInstaller)
    void InstallBindings(Container& container) override {
        // The SnapshotServer that FeatureSnapshots needs is bound by SnapshotsSaverInstaller under
        // the same condition.
        if (Current<Constants>().Admin) container.Bind<FeatureSnapshots>();
    }
};
DESCRIBE(FeatureSnapshotsInstaller) { is.A<IProjectInstaller>(); }

}  // namespace Core
