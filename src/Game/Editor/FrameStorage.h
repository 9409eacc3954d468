#pragma once

#include <functional>
#include <optional>

#include "Game/Editor/LevelServer.h"

namespace Game {

/// Takes the editor's frames to where they are kept. Every task that fails says why, in a sentence for the designer,
/// and dispatches `LevelMetadataEvent` when the list of frames is a new one.
class FrameStorage final : public Object {
    DESCRIBED(FrameStorage)
public:
    /// Asks the designer something; true is yes.
    using Question = std::function<Task<bool>(std::string text)>;

    Task<> Refresh();

    /// True when it is saved, and then the frame has its new name. False when the designer won't have another frame of
    /// that name replaced, or what somebody else has made of this one since he `opened` it.
    Task<bool> Save(Frame frame, std::string groupId, std::string levelId, Question mayReplace,
                    std::string version = "1", std::optional<BoardConfig> opened = {});

    Task<> Delete(std::string groupId, std::string levelId);
    Task<> CreateGroup(std::string groupId);

    /// What goes wrong with one frame doesn't stop the others.
    Task<> RemoveFrames(std::string fromGroup);
    Task<> CopyFrames(std::string fromGroup, std::string toGroup);  ///< those that are not there yet

private:
    using Action = std::function<Task<bool>(std::string levelId)>;

    bool Has(const std::string& groupId, const std::string& levelId) const;
    Task<bool> IsStill(BoardConfig opened, std::string groupId, std::string levelId);
    Task<> Remove(std::string groupId, std::vector<std::string> levelsIds);
    Task<bool> Copy(std::string fromGroup, std::string toGroup, std::string levelId);
    Task<> ForEach(std::vector<std::string> levelsIds, Action action);

    ILevelsLoader* _loader = nullptr;
    ILevelsSaver* _saver = nullptr;
    LevelServer* _server = nullptr;
    EventDispatcher* _dispatcher = nullptr;
};

}  // namespace Game
