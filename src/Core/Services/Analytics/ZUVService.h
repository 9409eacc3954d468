#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Diagnostics.h"
#include "Core/Basics/ZUV.h"
#include "Core/Services/Analytics/ZUVQueue.h"

namespace Core {

/// Numbers by which the server identifies lines and notices missing ones. Stored in "ZUV.json".
struct ZUVObject {
    DESCRIBED_STRUCT(ZUVObject)
    int GlobalSeed = 0;   ///< of this installation
    int SessionSeed = 0;  ///< of this session
    int SessionID = 0;
    int ActionID = 1;  ///< number of the next line
};

/// Sends analytics to the server: one line per call, and every two seconds a request with many lines. Lines that the
/// server has not confirmed are kept for the next run. After a failure, nothing is sent until the next session starts.
///
/// Slow work runs on a background thread, so that no frame waits for the disk or for long texts.
class ZUVService final : public Object {
    DESCRIBED(ZUVService)
public:
    struct Sender {
        std::string URL;
        std::string AppName;
        std::string UserID;
        std::string UserSeed;
        std::string Platform;
        std::string Version;
    };
    ZUVService(Sender sender, std::shared_ptr<ZUVQueue> queue, IDiagnostics* diagnostics);

    /// Sends the queued lines every two seconds, until the game ends.
    Task<> Run();

    void UpdateSession();
    void Send(const ZUV::Values& pairs);

    /// Writes all accepted lines to disk before it returns.
    void Persist();

    /// Switches to another player, and starts a new session.
    void SetUser(std::string userID, std::string userSeed);

    /// Deletes all lines, and the files of this service.
    void Clear();

private:
    std::string LineOf(const ZUV::Values& pairs) const;
    Task<> SaveSoon();
    Task<> Save();
    Task<> Write(std::function<void()> work, const char* what = "persist");
    Task<> SendBatch();
    void SetTag(const char* tag, int value) const;

    Sender _sender;
    const std::shared_ptr<ZUVQueue> _queue;  // used only on the background thread
    IDiagnostics* const _diagnostics;
    ZUVObject _object;
    std::vector<std::string> _accepted;  // not in the queue yet
    bool _isSaving = false;
    bool _isSuspended = false;
    bool _hasLoggedError = false;
};

}  // namespace Core
