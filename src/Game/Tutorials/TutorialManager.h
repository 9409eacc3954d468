#pragma once

#include <map>
#include <set>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Flow/GameState/GameState.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Game/Tutorials/TutorialScript.h"

namespace Game {

class TutorialsConfig final : public DataAsset {
    DESCRIBED(TutorialsConfig)
public:
    std::vector<std::shared_ptr<const TutorialScriptConfig>> Tutorials;

    /// Returns the first tutorial of this class, or null.
    template<class Config> const Config* Find() const {
        for (const auto& tutorial : Tutorials) {
            if (const auto* found = dynamic_cast<const Config*>(tutorial.get())) return found;
        }
        return nullptr;
    }
};

/// A tutorial step of older versions of the game. Profiles still contain the completed ones.
class TutorialStepConfig final : public DataAsset {
    DESCRIBED(TutorialStepConfig)
public:
    bool Hard = true;  ///< whether the player had to complete the step to continue
};

/// The current step of an unfinished tutorial.
class TutorialScriptRecord final : public ProfileRecord {
    DESCRIBED(TutorialScriptRecord)
public:
    const std::string& Step() const { return _step; }
    void SetStep(std::string step) { Set(_step, std::move(step)); }

private:
    std::string _step;
};

class TutorialScriptsRecord final : public ProfileRecord {
    DESCRIBED(TutorialScriptsRecord)
public:
    std::map<std::string, std::shared_ptr<TutorialScriptRecord>> Records;
};

class TutorialProfile final : public ProfileRecord {
    DESCRIBED(TutorialProfile)
public:
    TutorialProfile();
    bool IsCompleted(const std::string& tutorial) const;
    TutorialScriptRecord& Acquire(const std::string& tutorial);
    void CompleteTutorial(const std::string& tutorial);
    void ResetTutorial(const std::string& tutorial);

    bool IsCompleted(const TutorialStepConfig& step) const;
    void CompleteTutorial(const TutorialStepConfig& step);

private:
    std::vector<std::string> _tutorials;  // GUIDs of steps from older versions
    std::vector<std::string> _tutorialScripts;
    std::shared_ptr<TutorialScriptsRecord> _scriptsRecord;
};

class TutorialEvent final : public Event {
public:
    static constexpr std::string_view COMPLETED = "TutorialEvent.COMPLETED";
    TutorialEvent(std::string_view type, const TutorialScriptConfig& tutorial) : Event(type), Tutorial(tutorial) {}
    const TutorialScriptConfig& Tutorial;
};

/// Runs the tutorials that the player has not finished, each when its conditions are met.
class TutorialManager final : public Object, public ISetupable, public IDisposable {
    DESCRIBED(TutorialManager)
public:
    void Register(const TutorialsConfig& config);
    void Unregister(const TutorialsConfig& config);

    // ---- These throw if the tutorial is not registered ----

    bool IsCompleted(const TutorialScriptConfig& tutorial) const;
    void Complete(const TutorialScriptConfig& tutorial);
    void Reset(const TutorialScriptConfig& tutorial);  ///< lets the player do it again

    /// Whether the tutorial is running now.
    bool IsActive(const TutorialScriptConfig& tutorial) const { return _running.contains(&tutorial); }

    void Dispose() override { Leave(); }
    Task<bool> Setup() override {
        OnProfileLoaded();
        return Done(true);
    }

private:
    TutorialProfile& Profile() const { return _profile->Get<TutorialProfile>(); }
    void OnProfileLoaded();
    void Leave();
    void OnStateEntered(const GameStateEvent& event);
    void OnLevelWon();
    void Add(const TutorialScriptConfig& tutorial);
    std::shared_ptr<TutorialScript> Take(const TutorialScriptConfig& tutorial);
    void CheckRegistered(const char* caller, const TutorialScriptConfig& tutorial) const;
    Task<> Run(std::shared_ptr<TutorialScript> script, const TutorialScriptConfig* tutorial);

    TutorialsConfig* _config = nullptr;
    ProfileManager* _profile = nullptr;
    EventDispatcher* _dispatcher = nullptr;
    Container* _container = nullptr;
    std::vector<const TutorialScriptConfig*> _tutorials;  // all registered ones
    std::vector<std::pair<const TutorialScriptConfig*, std::shared_ptr<TutorialScript>>> _scripts;  // unfinished ones
    std::set<const TutorialScriptConfig*> _running;

    // For each running tutorial, a function that saves its current step as completed.
    std::map<const TutorialScriptConfig*, std::function<void()>> _runningSteps;
};

}  // namespace Game
