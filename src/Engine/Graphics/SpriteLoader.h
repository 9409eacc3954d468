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

/// A picture as fine as a screen needs it, and then each time half as large.
struct SpritePixels {
    float finest = 1;
    std::vector<Pixels> halves;
    static SpritePixels Read(const std::filesystem::path& file, float scale);
};

/// Reads pictures beside the game, and brings them to the graphics card little by little. What is drawn before its turn
/// comes at once.
class SpriteLoader {
public:
    SpriteLoader();
    ~SpriteLoader();
    SpriteLoader(const SpriteLoader&) = delete;
    SpriteLoader& operator=(const SpriteLoader&) = delete;

    std::future<SpritePixels> Read(std::filesystem::path file, float scale);
    void BringLater(std::weak_ptr<const Sprite> sprite) { _waiting.push_back(std::move(sprite)); }

    /// As much as a frame has time for.
    void Bring(Atlas& atlas);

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
