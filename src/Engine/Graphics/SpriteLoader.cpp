/*
 * Decodes pictures on worker threads and passes their pixels to the atlas a few per frame. `Read`
 * queues a task and returns its future, a worker fulfils it, and `Upload` collects the result
 * through the waiting sprite. The mutex guards the work queue and the end flag but not the list of
 * waiting sprites, so `UploadLater` and `Upload` must run on the same thread.
 */
#include "Engine/Graphics/SpriteLoader.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "Engine/Basics/Finally.h"
#include "Engine/Basics/Log.h"
#include "Engine/Graphics/Sprite.h"

namespace Engine {

/// A damaged picture is logged, and replaced by a transparent pixel so that it is not read again.
SpritePixels SpritePixels::Read(const std::filesystem::path& file, float scale) try {
    constexpr int MinSize = 32, MaxVersions = 3;
    SpritePixels pixels;
    Pixels image = Pixels::Load(file);
    // Halves while the result would be enlarged less than 1.2 times, the limit in `Sprite::Find`.
    // A scale of 0.5 gives one halving, since 0.5 < 0.6 but not < 0.3.
    for (; scale < pixels.maxScale * 0.6f && pixels.maxScale > 0.25f; pixels.maxScale /= 2) image = image.Halved();
    for (;;) {
        image.SpreadColours();
        pixels.versions.push_back(std::move(image));
        const Pixels& last = pixels.versions.back();
        if (pixels.versions.size() == MaxVersions || std::min(last.width, last.height) < MinSize) return pixels;
        image = last.Halved();
    }
} catch (const std::exception& error) {
    Log::Error("{}", error.what());
    return {.versions = {Pixels(1, 1)}};
}

SpriteLoader::SpriteLoader() {
    // SDL detects the processor's features on first use, which is not safe on several threads at once.
    SDL_HasSSE2();
    const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 8u) - 1;
    for (unsigned i = 0; i < count; ++i) _threads.emplace_back([this] { Work(); });
}

SpriteLoader::~SpriteLoader() {
    {
        // Without the lock, a worker about to wait could miss both the flag and the wake-up, and
        // `join` would hang.
        const std::lock_guard lock(_mutex);
        _isOver = true;
    }
    _hasWork.notify_all();
    for (std::thread& thread : _threads) thread.join();
}

std::future<SpritePixels> SpriteLoader::Read(std::filesystem::path file, float scale) {
    std::packaged_task<SpritePixels()> task(
        [file = std::move(file), scale] { return SpritePixels::Read(file, scale); });
    std::future<SpritePixels> result = task.get_future();
    {
        const std::lock_guard lock(_mutex);
        _work.push_back(std::move(task));
    }
    _hasWork.notify_one();
    return result;
}

void SpriteLoader::Work() {
    const Finally leave([] { SDL_TLSCleanup(); });  // frees what SDL stores for each thread, such as the last error
    for (;;) {
        std::unique_lock lock(_mutex);
        _hasWork.wait(lock, [this] { return _isOver || !_work.empty(); });
        // Tested before the queue, so pictures not yet begun are dropped at the end.
        if (_isOver) return;
        std::packaged_task<SpritePixels()> task = std::move(_work.front());
        _work.pop_front();
        lock.unlock();
        task();
    }
}

void SpriteLoader::Upload(Atlas& atlas) {
    constexpr float PixelsPerFrame = 1.5e6f;
    // The budget is checked before each upload, so one sprite of 1080 x 1920, about 2.07 million
    // pixels, still passes. Expired or already loaded sprites cost nothing.
    for (float uploaded = 0; uploaded < PixelsPerFrame && !_waiting.empty(); _waiting.pop_front()) {
        const auto sprite = _waiting.front().lock();
        if (!sprite || !sprite->IsLoading()) continue;
        // The first unread sprite holds back those behind it until a later frame.
        if (!sprite->IsRead()) return;
        sprite->FinishLoading(atlas);
        uploaded += sprite->size.x * sprite->size.y;
    }
}

}  // namespace Engine
