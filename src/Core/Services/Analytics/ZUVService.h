#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Basics/Diagnostics/Diagnostics.h"
#include "Core/Services/Analytics/ZUVQueue.h"

namespace Core {

/// How the server tells lines apart, and notices that some are missing. "ZUV.json"
struct ZUVObject {
    DESCRIBED_STRUCT(ZUVObject)
    int GlobalSeed = 0;   ///< of this installation
    int SessionSeed = 0;  ///< of this session
    int SessionID = 0;
    int ActionID = 1;  ///< the number of the next line
};

/// Brings analytics to the server: a line for each call, many lines in a post, every two seconds. What the server has
/// not confirmed outlasts the game. After a failure it is silent until the next session, and then sends everything.
///
/// All that takes time happens in the background, so that no frame waits for a disk or for a long text.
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

    /// Sends from now on, until the game ends.
    Task<> Run();

    void UpdateSession();
    void Send(const ZUV::Values& pairs);

    /// Everything accepted lies on the disk when it returns.
    void Persist();

    /// Another player sits here now.
    void SetUser(std::string userID, std::string userSeed);

    /// Forgets all, as if it had never been.
    void Clear();

private:
    std::string LineOf(const ZUV::Values& pairs) const;
    Task<> SaveSoon();
    Task<> Save();
    Task<> Write(std::function<void()> work, const char* what = "persist");
    Task<> SendBatch();
    void SetTag(const char* tag, int value) const;

    Sender _sender;
    const std::shared_ptr<ZUVQueue> _queue;  // only the background touches it
    IDiagnostics* const _diagnostics;
    ZUVObject _object;
    std::vector<std::string> _accepted;  // not in the queue yet
    bool _isSaving = false;
    bool _isSuspended = false;
    bool _hasTold = false;
};

}  // namespace Core
