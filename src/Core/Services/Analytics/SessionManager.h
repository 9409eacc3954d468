#pragma once

#include <string>
#include <vector>

#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Basics/ZUV.h"

namespace Core {

/// A period of play. All times are in Unix seconds of the game's clock.
struct Session {
    DESCRIBED_STRUCT(Session)
    static constexpr const char* OPEN = "open";
    static constexpr const char* CLOSED = "closed";
    static constexpr const char* UNCLOSED = "unclosed";  ///< the game ended without closing it

    int ID = 0;  ///< from 1
    int64_t From = 0;
    int64_t Live = 0;  ///< when `Duration` was last updated
    int64_t Till = 0;  ///< 0 while it is open
    int64_t Duration = 0;
    std::string Status;
};

/// Records how often and how long the game is played. A session continues if the game is paused for up to five minutes.
class SessionManager final : public Object, public ISetupable {
    DESCRIBED(SessionManager)
public:
    static constexpr size_t LIMIT = 100;
    static constexpr const char* SESSION_FILE = "Sessions.json";

    Task<bool> Setup() override;
    void Deactivate() { _isActive = false; }  ///< stops reporting and saving for this run
    int SessionID() const { return _sessions.empty() ? 0 : _sessions.back().ID; }

private:
    void StartSession();
    void ResumeSession();
    void CrownSession();
    void RestartSession();
    void Cleanup();
    void OnClockTurnedBack();
    Task<> KeepAlive();
    bool IsOpen() const { return !_sessions.empty() && _sessions.back().Status == Session::OPEN; }
    static void AddTime(Session& session);
    void Track(const std::string& action, const Session& session) const;
    void Persist();
    Task<> Write(std::function<void()> save);

    ZUV* _zuv = nullptr;
    std::vector<Session> _sessions;  // oldest first
    bool _isActive = false;
};

}  // namespace Core
