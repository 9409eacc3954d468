#pragma once

#include <condition_variable>
#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "Engine/Graphics/Atlas.h"

namespace Engine {

class Sprite;

/// A picture in the resolution that the screen needs, and smaller versions of it.
struct SpritePixels {
    float maxScale = 1;            ///< size of the first version; 1 is that of the file
    std::vector<Pixels> versions;  ///< each is half as large as the one before
    static SpritePixels Read(const std::filesystem::path& file, float scale);
};

/// Reads pictures on background threads, and uploads them to the graphics card over several frames. A sprite that is
/// drawn before its upload is uploaded at once.
class SpriteLoader {
public:
    SpriteLoader();
    ~SpriteLoader();
    SpriteLoader(const SpriteLoader&) = delete;
    SpriteLoader& operator=(const SpriteLoader&) = delete;

    std::future<SpritePixels> Read(std::filesystem::path file, float scale);
    void UploadLater(std::weak_ptr<const Sprite> sprite) { _waiting.push_back(std::move(sprite)); }

    /// Uploads waiting sprites, but only as many as a frame has time for.
    void Upload(Atlas& atlas);

private:
    void Work();

    std::vector<std::thread> _threads;
    std::mutex _mutex;
    std::condition_variable _hasWork;
    std::deque<std::packaged_task<SpritePixels()>> _work;
    bool _isOver = false;
    std::deque<std::weak_ptr<const Sprite>> _waiting;
};

}  // namespace Engine
