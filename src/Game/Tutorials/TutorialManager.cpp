#include "Game/Tutorials/TutorialManager.h"

#include <algorithm>

#include "Core/Basics/Cheats/CheatList.h"
#include "Core/Basics/Json/UnlessEmpty.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Game/Levels/LevelTracker.h"

namespace Game {

DESCRIBE(TutorialsConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/tutorials"});
    is.Stored<&TutorialsConfig::Tutorials>("Tutorials");
}
DESCRIBE(TutorialStepConfig) {
    is.A<DataAsset>();
    is.Stored<&TutorialStepConfig::Hard>("Hard");
}
DESCRIBE(TutorialScriptRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&TutorialScriptRecord::_step>("step");
}
DESCRIBE(TutorialScriptsRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&TutorialScriptsRecord::Records>("records");
}
DESCRIBE(TutorialProfile) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&TutorialProfile::_tutorials, UnlessEmpty>("_tutorials");
    is.Stored<&TutorialProfile::_tutorialScripts>("CompletedTutorials");
    is.Stored<&TutorialProfile::_scriptsRecord>("scriptsRecord");
}
DESCRIBE(TutorialManager) {
    is.A<ISetupable>();
    is.A<IDisposable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Tutorial}, .Dependency = {SetupID::Profile}});
    is.Injected<&TutorialManager::_config, &TutorialManager::_profile, &TutorialManager::_dispatcher,
                &TutorialManager::_container>();
    is.On<&TutorialManager::Leave>(GameStateEvent::CHANGE);
    is.On<&TutorialManager::OnStateEntered>(GameStateEvent::CHANGED);
    is.On<&TutorialManager::OnLevelWon>(LevelEvent::WIN);
}

// ---- What is saved -------------------------------------------------------------------------------------------------

TutorialProfile::TutorialProfile() : _scriptsRecord(std::make_shared<TutorialScriptsRecord>()) {}

bool TutorialProfile::IsCompleted(const std::string& tutorial) const {
    return std::ranges::find(_tutorialScripts, tutorial) != _tutorialScripts.end();
}

TutorialScriptRecord& TutorialProfile::Acquire(const std::string& tutorial) {
    if (!_scriptsRecord) _scriptsRecord = std::make_shared<TutorialScriptsRecord>();
    auto& record = _scriptsRecord->Records[tutorial];
    if (!record) record = std::make_shared<TutorialScriptRecord>();
    return *record;
}

void TutorialProfile::CompleteTutorial(const std::string& tutorial) {
    if (!IsCompleted(tutorial)) _tutorialScripts.push_back(tutorial);
    if (_scriptsRecord) _scriptsRecord->Records.erase(tutorial);
    SetDirty();
}

void TutorialProfile::ResetTutorial(const std::string& tutorial) {
    std::erase(_tutorialScripts, tutorial);
    SetDirty();
}

bool TutorialProfile::IsCompleted(const TutorialStepConfig& step) const {
    return std::ranges::find(_tutorials, step.Guid()) != _tutorials.end();
}

void TutorialProfile::CompleteTutorial(const TutorialStepConfig& step) {
    if (!IsCompleted(step)) _tutorials.push_back(step.Guid());
    SetDirty();
}

// ---- Which there are -----------------------------------------------------------------------------------------------

void TutorialManager::OnProfileLoaded() {
    _tutorials.clear();
    _scripts.clear();
    Register(*_config);
}

void TutorialManager::Register(const TutorialsConfig& config) {
    for (const auto& tutorial : config.Tutorials) {
        _tutorials.push_back(tutorial.get());
        if (!IsCompleted(*tutorial)) Add(*tutorial);
    }
}

void TutorialManager::Unregister(const TutorialsConfig& config) {
    for (const auto& tutorial : config.Tutorials) {
        std::erase(_tutorials, tutorial.get());
        if (const auto script = Take(*tutorial)) script->Leave();
    }
}

/// Null when he has finished it.
std::shared_ptr<TutorialScript> TutorialManager::Take(const TutorialScriptConfig& tutorial) {
    const auto known = std::ranges::find(_scripts, &tutorial, [](const auto& entry) { return entry.first; });
    if (known == _scripts.end()) return nullptr;
    const std::shared_ptr<TutorialScript> script = known->second;
    _scripts.erase(known);
    return script;
}

void TutorialManager::CheckRegistered(const char* asker, const TutorialScriptConfig& tutorial) const {
    if (std::ranges::find(_tutorials, &tutorial) != _tutorials.end()) return;
    throw std::invalid_argument(
        fmt::format("[TutorialManager] {}: Tutorial of type '{}' is not registered", asker, tutorial.Guid()));
}

bool TutorialManager::IsCompleted(const TutorialScriptConfig& tutorial) const {
    CheckRegistered("IsCompleted", tutorial);
    return Profile().IsCompleted(tutorial.Guid());
}

void TutorialManager::Add(const TutorialScriptConfig& tutorial) {
    auto script = tutorial.MakeScript(*_container);
    if (!IsGameState(std::string(script->State())))
        throw std::logic_error(fmt::format("{} teaches in an unknown state: {}", tutorial.Guid(), script->State()));
    _scripts.emplace_back(&tutorial, std::move(script));
}

void TutorialManager::Complete(const TutorialScriptConfig& tutorial) {
    CheckRegistered("Complete", tutorial);
    const std::shared_ptr<TutorialScript> script = Take(tutorial);
    if (!script) return;
    _lessons.erase(&tutorial);
    Profile().CompleteTutorial(tutorial.Guid());
    _dispatcher->Dispatch(TutorialEvent(TutorialEvent::COMPLETED, tutorial));
    Log::Info("[TutorialManager] Tutorial '" + tutorial.Guid() + "' completed");
    script->Leave();
}

void TutorialManager::Reset(const TutorialScriptConfig& tutorial) {
    CheckRegistered("Reset", tutorial);
    if (!IsCompleted(tutorial)) return;
    Profile().ResetTutorial(tutorial.Guid());
    if (const auto script = Take(tutorial)) script->Leave();  // he has just learnt it, and is still there
    Add(tutorial);
}

// ---- Teaching ------------------------------------------------------------------------------------------------------

void TutorialManager::Leave() {
    _lessons.clear();
    for (const auto& [tutorial, script] : std::vector(_scripts)) script->Leave();
}

void TutorialManager::OnStateEntered(const GameStateEvent& event) {
    for (const auto& [tutorial, script] : std::vector(_scripts)) {
        if (IsCompleted(*tutorial))
            Complete(*tutorial);  // he left when he had just learnt it
        else if (script->State() == event.CurrState->name)
            Run(script, tutorial).Forget();
    }
}

/// Whoever leaves while the last guest still cheers has learnt it all the same.
void TutorialManager::OnLevelWon() {
    for (const auto& [tutorial, save] : std::exchange(_lessons, {})) save();
}

/// If this is its occasion. One that can't tell costs the others nothing.
Task<> TutorialManager::Run(std::shared_ptr<TutorialScript> script, const TutorialScriptConfig* tutorial) {
    if (!script->CanRun()) co_return;
    const std::vector<TutorialScript::Step> steps = script->GetSteps();
    TutorialScriptRecord& record = Profile().Acquire(tutorial->Guid());
    const auto saved = std::ranges::find(steps, record.Step(), &TutorialScript::Step::Key);
    if (saved == steps.end() && !record.Step().empty()) co_return Complete(*tutorial);  // it has got shorter
    const auto step = saved == steps.end() ? steps.begin() : saved;
    record.SetStep(step->Key);
    Log::Info("Running tutorial: " + tutorial->Guid() + ", step: " + step->Key);
    const bool isLast = std::next(step) == steps.end();
    const auto save = [this, tutorial, next = isLast ? "" : std::next(step)->Key] {
        if (next.empty())
            Profile().CompleteTutorial(tutorial->Guid());
        else
            Profile().Acquire(tutorial->Guid()).SetStep(next);
    };
    _lessons[tutorial] = save;
    _running.insert(tutorial);
    const Finally end([this, tutorial] { _running.erase(tutorial); });
    co_await step->Method().Until(script->LifeToken());  // also when it waits for others alone
    if (isLast)
        Complete(*tutorial);
    else
        save();
}

// ---- For testers ---------------------------------------------------------------------------------------------------

class TutorialCheats final : public Object, public ICheatProvider {
    DESCRIBED(TutorialCheats)
public:
    std::vector<CheatList> Cheats() override {
        std::vector<std::string> names;
        for (const auto& tutorial : _config->Tutorials) names.push_back(tutorial->Guid());
        if (_selectedTutorial.empty() && !names.empty()) _selectedTutorial = names.front();
        const auto all = [this](auto act) {
            return [this, act] {
                for (const auto& tutorial : _config->Tutorials) Change(*tutorial, act);
            };
        };
        const auto selected = [this](auto act) {
            return [this, act] {
                for (const auto& tutorial : _config->Tutorials) {
                    if (tutorial->Guid() == _selectedTutorial) Change(*tutorial, act);
                }
            };
        };
        const auto choose = [this](const std::string& name) { return _selectedTutorial = name; };
        return {{"Tutor",
                 {CheatButton("Complete all tutorials", all(&TutorialManager::Complete), CheatAction::Hide),
                  CheatButton("Reset all tutorials", all(&TutorialManager::Reset), CheatAction::Hide),
                  CheatChoice("", _selectedTutorial, names, choose),
                  CheatRow("", {CheatButton("Disable", selected(&TutorialManager::Complete), CheatAction::Hide),
                                CheatButton("Enable", selected(&TutorialManager::Reset), CheatAction::Hide)})}}};
    }

private:
    void Change(const TutorialScriptConfig& tutorial, void (TutorialManager::*act)(const TutorialScriptConfig&)) {
        const bool wasActive = _manager->IsActive(tutorial);
        (_manager->*act)(tutorial);
        if (wasActive) _overlay->HideAll();  // what it was just saying
    }

    TutorialsConfig* _config = nullptr;
    TutorialManager* _manager = nullptr;
    TutorialUIController* _overlay = nullptr;
    std::string _selectedTutorial;
};
DESCRIBE(TutorialCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&TutorialCheats::_config, &TutorialCheats::_manager, &TutorialCheats::_overlay>();
}

}  // namespace Game
