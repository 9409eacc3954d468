/*
 * Makes scripts from the configured tutorials and runs them when the game enters the state they
 * need. Loading a profile registers the configs and makes scripts for the unfinished ones. A
 * GameStateEvent::CHANGE leaves all scripts, and CHANGED starts those whose state name matches.
 * The profile keeps the guids of completed tutorials and the current step of those that have
 * started. A run executes a single step, so the following one waits for the next entry into the
 * state.
 */
#include "Game/Tutorials/TutorialManager.h"

#include <algorithm>

#include "Core/Basics/Collections/Collections.h"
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
    // The saved keys differ from the member names. Changing a key would leave progress saved under
    // the old one unread.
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

// ---- Saved progress ------------------------------------------------------------------------------------------------

TutorialProfile::TutorialProfile() : _scriptsRecord(std::make_shared<TutorialScriptsRecord>()) {}

bool TutorialProfile::IsCompleted(const std::string& tutorial) const { return Contains(_tutorialScripts, tutorial); }

// Creates the record on first use and also replaces null entries. Do not keep the reference after
// CompleteTutorial, which erases the record.
TutorialScriptRecord& TutorialProfile::Acquire(const std::string& tutorial) {
    if (!_scriptsRecord) _scriptsRecord = std::make_shared<TutorialScriptsRecord>();
    auto& record = _scriptsRecord->Records[tutorial];
    if (!record) record = std::make_shared<TutorialScriptRecord>();
    return *record;
}

void TutorialProfile::CompleteTutorial(const std::string& tutorial) {
    if (!IsCompleted(tutorial)) _tutorialScripts.push_back(tutorial);
    // Without a saved step, a tutorial that is reset later starts again from its first step.
    if (_scriptsRecord) _scriptsRecord->Records.erase(tutorial);
    SetDirty();
}

void TutorialProfile::ResetTutorial(const std::string& tutorial) {
    std::erase(_tutorialScripts, tutorial);
    SetDirty();
}

bool TutorialProfile::IsCompleted(const TutorialStepConfig& step) const { return Contains(_tutorials, step.Guid()); }

void TutorialProfile::CompleteTutorial(const TutorialStepConfig& step) {
    if (!IsCompleted(step)) _tutorials.push_back(step.Guid());
    SetDirty();
}

// ---- Registration --------------------------------------------------------------------------------------------------

void TutorialManager::OnProfileLoaded() {
    // Starts from empty lists, so that loading a profile again does not register a tutorial twice.
    _tutorials.clear();
    _scripts.clear();
    Register(*_config);
}

void TutorialManager::Register(const TutorialsConfig& config) {
    for (const auto& tutorial : config.Tutorials) {
        // Must come before IsCompleted, which throws for a tutorial that is not in this list.
        _tutorials.push_back(tutorial.get());
        if (!IsCompleted(*tutorial)) Add(*tutorial);
    }
}

// Call it while the config is still alive, since both lists hold raw pointers to its tutorials.
void TutorialManager::Unregister(const TutorialsConfig& config) {
    for (const auto& tutorial : config.Tutorials) {
        std::erase(_tutorials, tutorial.get());
        if (const auto script = Take(*tutorial)) script->Leave();
    }
}

/// Removes the script of a tutorial and returns it, or null if the tutorial is finished.
std::shared_ptr<TutorialScript> TutorialManager::Take(const TutorialScriptConfig& tutorial) {
    const auto found = std::ranges::find(_scripts, &tutorial, [](const auto& entry) { return entry.first; });
    if (found == _scripts.end()) return nullptr;
    // Copied before the erase, which invalidates the iterator. The caller's copy keeps the script
    // alive while it is being left.
    const std::shared_ptr<TutorialScript> script = found->second;
    _scripts.erase(found);
    return script;
}

void TutorialManager::CheckRegistered(const char* caller, const TutorialScriptConfig& tutorial) const {
    // Compares addresses, not guids, so a copy of a registered config is refused.
    if (Contains(_tutorials, &tutorial)) return;
    throw std::invalid_argument(
        fmt::format("[TutorialManager] {}: Tutorial of type '{}' is not registered", caller, tutorial.Guid()));
}

bool TutorialManager::IsCompleted(const TutorialScriptConfig& tutorial) const {
    CheckRegistered("IsCompleted", tutorial);
    return Profile().IsCompleted(tutorial.Guid());
}

void TutorialManager::Add(const TutorialScriptConfig& tutorial) {
    auto script = tutorial.MakeScript(*_container);
    // Such a script would never match in OnStateEntered, so the mistake is reported at
    // registration.
    if (!IsGameState(std::string(script->State())))
        throw std::logic_error(fmt::format("{} needs an unknown game state: {}", tutorial.Guid(), script->State()));
    _scripts.emplace_back(&tutorial, std::move(script));
}

void TutorialManager::Complete(const TutorialScriptConfig& tutorial) {
    CheckRegistered("Complete", tutorial);
    // Taking the script out first makes a repeated call return below, even one made by a listener
    // of the event. The event is therefore sent once for each script.
    const std::shared_ptr<TutorialScript> script = Take(tutorial);
    if (!script) return;
    // Drops the pending save, so that a later win does not run it for a finished tutorial.
    _runningSteps.erase(&tutorial);
    Profile().CompleteTutorial(tutorial.Guid());
    _dispatcher->Dispatch(TutorialEvent(TutorialEvent::COMPLETED, tutorial));
    Log::Info("[TutorialManager] Tutorial '{}' completed", tutorial.Guid());
    script->Leave();
}

void TutorialManager::Reset(const TutorialScriptConfig& tutorial) {
    CheckRegistered("Reset", tutorial);
    // A tutorial that is only partly done keeps its script and its saved step.
    if (!IsCompleted(tutorial)) return;
    Profile().ResetTutorial(tutorial.Guid());
    if (const auto script = Take(tutorial)) script->Leave();  // saved as completed, but still running
    Add(tutorial);
}

// ---- Running -------------------------------------------------------------------------------------------------------

void TutorialManager::Leave() {
    // After this, a win no longer saves steps that were started in the state being left.
    _runningSteps.clear();
    for (const auto& [tutorial, script] : std::vector(_scripts)) script->Leave();
}

void TutorialManager::OnStateEntered(const GameStateEvent& event) {
    // Loops over a copy, because Complete erases entries from the list.
    for (const auto& [tutorial, script] : std::vector(_scripts)) {
        if (IsCompleted(*tutorial))
            Complete(*tutorial);  // saved as completed, but the player left before the script ended
        else if (script->State() == event.CurrState->name)
            Run(script, tutorial).Forget();
    }
}

/// Marks running lessons as completed, in case the player leaves during the closing animation.
void TutorialManager::OnLevelWon() {
    // Empties the map before saving, so a second win has nothing to repeat. Only the profile
    // changes here; the script stays listed until Complete is called by its run or at the next
    // state entry.
    for (const auto& [tutorial, save] : std::exchange(_runningSteps, {})) save();
}

/// Runs the current step of a tutorial if its conditions are met. Each tutorial has a task of its own, so an error in
/// one does not affect the others.
Task<> TutorialManager::Run(std::shared_ptr<TutorialScript> script, const TutorialScriptConfig* tutorial) {
    if (!script->CanRun()) co_return;
    const std::vector<TutorialScript::Step> steps = script->GetSteps();
    TutorialScriptRecord& record = Profile().Acquire(tutorial->Guid());
    // With the steps "Step1", "Step2" and "Step3", a saved "Step2" resumes there, a new record
    // begins at "Step1", and an unknown key such as "Step9" completes the tutorial.
    const auto saved = std::ranges::find(steps, record.Step(), &TutorialScript::Step::Key);
    if (saved == steps.end() && !record.Step().empty()) co_return Complete(*tutorial);  // the step was removed
    const auto step = saved == steps.end() ? steps.begin() : saved;
    record.SetStep(step->Key);
    Log::Info("Running tutorial: {}, step: {}", tutorial->Guid(), step->Key);
    const bool isLast = std::next(step) == steps.end();
    // May run twice, at the win and again when the step ends. That is harmless, since it sets the
    // same key or finds the guid already in the list. It acquires the record anew instead of using
    // the reference above, which may be erased by then.
    const auto save = [this, tutorial, next = isLast ? "" : std::next(step)->Key] {
        if (next.empty())
            Profile().CompleteTutorial(tutorial->Guid());
        else
            Profile().Acquire(tutorial->Guid()).SetStep(next);
    };
    _runningSteps[tutorial] = save;
    _running.insert(tutorial);
    // Clears the mark when the coroutine ends in any way, including by an exception from the step.
    const Finally end([this, tutorial] { _running.erase(tutorial); });
    co_await step->Method().Until(script->LifeToken());  // also cancels waits for tasks of other objects
    if (isLast)
        Complete(*tutorial);
    else
        save();
}

}  // namespace Game
