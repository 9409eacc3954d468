/*
 * Keeps a list of play sessions, reports their start, progress and end as events, and saves the
 * list as JSON. Setup has to run first: it sets the flag that the pause, resume, restart and
 * cleanup handlers check before they do anything. The last entry is the current session; the
 * handlers close it, reopen it or append a new one, while a loop started by Setup updates it each
 * minute. Saving works on a copy handed to the background.
 */
#include "Core/Services/Analytics/SessionManager.h"

#include "Core/Basics/Background.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Basics/Time/Period.h"
#include "Core/Basics/Time/TimeMachine.h"
#include "Core/Player/Profile/ClockWatch.h"
#include "Engine/Device/Files.h"

namespace Core {

DESCRIBE(Session) {
    is.Stored<&Session::ID>("ID");
    is.Stored<&Session::From, SinceForm>("From");
    is.Stored<&Session::Live, SinceForm>("Live");
    is.Stored<&Session::Till, SinceForm>("Till");
    is.Stored<&Session::Duration>("Duration");
    is.Stored<&Session::Status>("Status");
}
DESCRIBE(SessionManager) {
    is.A<ISetupable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Session}});
    is.Injected<&SessionManager::_zuv>();
    is.On<&SessionManager::RestartSession>(ApplicationEventSignal::RESTART);
    is.On<&SessionManager::ResumeSession>(ApplicationEventSignal::RESUME);
    is.On<&SessionManager::CrownSession>(ApplicationEventSignal::PAUSE);
    is.On<&SessionManager::CrownSession>(ApplicationEventSignal::QUIT);
    is.On<&SessionManager::Cleanup>(ApplicationEventSignal::CLEANUP);
    is.On<&SessionManager::OnClockTurnedBack>(ClockEvent::TURNED_BACK);
}

/// Closes sessions that previous runs left open, and starts a new one.
Task<bool> SessionManager::Setup() {
    _isActive = true;
    // A file that cannot be parsed counts as no history, so IDs start again at 1 and setup goes
    // on.
    try {
        if (const auto text = Persistence::Load(SESSION_FILE); text && !text->empty())
            _sessions = Json::Deserialize<std::vector<Session>>(*text);
    } catch (const JsonException&) { _sessions.clear(); }
    // This is the ID that StartSession assigns below, so the common parameters already name the
    // new session while old ones are closed. If the last stored ID is 41, it is 42.
    _zuv->SetParameters({{"session_id", SessionID() + 1}, {"session_version", Device::Version()}});
    for (Session& session : _sessions) {
        if (session.Status != Session::OPEN) continue;
        session.Status = Session::UNCLOSED;
        session.Till = TimeMachine::NowUnixSeconds();
        Track("close", session);
    }
    StartSession();
    KeepAlive().Forget();
    return Done(true);
}

void SessionManager::StartSession() {
    const int64_t now = TimeMachine::NowUnixSeconds();
    PeriodExtensions::SetSessionTimestamp(now);
    _sessions.push_back({.ID = SessionID() + 1, .From = now, .Live = now, .Status = Session::OPEN});
    Track("start", _sessions.back());
    _zuv->SetParameter("session_id", SessionID());
    Persist();
}

// Only Setup starts this loop, so it keeps running while no session is open: a resumed or new
// session relies on it. Saving each minute limits what is lost if the game is killed.
Task<> SessionManager::KeepAlive() {
    constexpr double Minute = 60;
    while (true) {
        co_await UnscaledDelay(Minute);
        if (!_isActive || !IsOpen()) continue;
        AddTime(_sessions.back());
        Track("alive", _sessions.back());
        Persist();
    }
}

/// Adds the time since the last call to the session's duration, which does not decrease if the clock is moved back.
void SessionManager::AddTime(Session& session) {
    // With `Live` at 1000, a clock at 1060 adds 60 seconds. A clock at 940 adds none, but `Live`
    // still moves to 940, so counting goes on from there.
    session.Duration += std::max<int64_t>(TimeMachine::NowUnixSeconds() - session.Live, 0);
    session.Live = TimeMachine::NowUnixSeconds();
}

/// Closes the session when the game is paused, because the system may end the game before it resumes.
void SessionManager::CrownSession() {
    // If the game quits after a pause, the second call finds the session closed and does not
    // report it twice.
    if (!_isActive || !IsOpen()) return;
    Session& session = _sessions.back();
    AddTime(session);
    session.Status = Session::CLOSED;
    session.Till = session.Live;
    Track("close", session);
    Persist();
    Current<Background>().Finish();
}

void SessionManager::ResumeSession() {
    constexpr int64_t MaxBreak = 300;
    if (!_isActive) return;
    // A session closed at 1000 continues at 1300, but at 1301 a new one starts.
    if (_sessions.empty() || TimeMachine::NowUnixSeconds() - _sessions.back().Till > MaxBreak) return StartSession();
    Session& session = _sessions.back();
    // `Live` moves past the break, so the break is not counted as play. The ID and the duration so
    // far are kept.
    session.From = session.Live = TimeMachine::NowUnixSeconds();
    session.Till = 0;
    session.Status = Session::OPEN;
    Track("start", session);
    Persist();
}

void SessionManager::RestartSession() {
    if (!_isActive) return;
    CrownSession();
    StartSession();
}

void SessionManager::OnClockTurnedBack() {
    ClampTimesToNow(_sessions, TimeMachine::NowUnixSeconds());
    PeriodExtensions::SetSessionTimestamp(
        std::min(PeriodExtensions::SessionTimestamp(), TimeMachine::NowUnixSeconds()));
}

void SessionManager::Cleanup() {
    if (!_isActive) return;
    _sessions.clear();
    // Comes before the deletion, since a pending write that ran later would create the file again.
    Current<Background>().Finish();
    Persistence::Delete(SESSION_FILE);
}

void SessionManager::Track(const std::string& action, const Session& session) const {
    _zuv->LogEvent("session_" + action, {{"session_id", session.ID},
                                         {"session_from", session.From},
                                         {"session_till", session.Till},
                                         {"duration", session.Duration},
                                         {"status", session.Status}});
}

void SessionManager::Persist() {
    if (!_isActive) return;
    if (_sessions.size() > LIMIT) _sessions.erase(_sessions.begin(), _sessions.end() - static_cast<ptrdiff_t>(LIMIT));
    const auto save = [file = Persistence::FullPath(SESSION_FILE), sessions = _sessions] {
        WriteFileSafely(file, Persistence::WithByteOrderMark(Json::Serialize(sessions)));
    };
    Write(save).Forget();
}

Task<> SessionManager::Write(std::function<void()> save) {
    try {
        co_await Current<Background>().Run(std::move(save));
    } catch (const std::exception& error) {
        // Persist does not await the write, so a failure is only logged. The next save writes the
        // whole list again.
        Log::Error("[Session] Persist Exception ({}) - {}", TypeNameOf(error), error.what());
    }
}

}  // namespace Core
