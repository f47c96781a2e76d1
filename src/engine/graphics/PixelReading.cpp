/*
 * Reads pictures in up to four background threads, which take them from one queue in the order of
 * `Start`. `Result` can overtake the queue. The thread that reaches the picture later then just
 * gets the finished result.
 */
#include "engine/graphics/PixelReading.h"

#include <deque>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/graphics/Texture.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

static constinit Logger Log("PixelReading");

namespace {

/// The pictures that wait for a thread, and the number of threads that read pictures.
struct Queue {
    std::mutex mutex;
    std::deque<Ref<PixelReading>> waiting;
    int threads = 0;
};

Queue& GetQueue() {
    static auto& queue = *new Queue();
    return queue;
}

}

void PixelReading::Start() {
    auto& queue = GetQueue();
    {
        const std::lock_guard lock(queue.mutex);
        queue.waiting.emplace_back(this);
        constexpr int MaxThreads = 4;
        // The running threads check the queue under this lock before they end, so one of them will
        // take the picture.
        if (queue.threads == MaxThreads) return;
        ++queue.threads;
    }
    System::Threads().Run([&queue] {
        std::unique_lock lock(queue.mutex);
        while (!queue.waiting.empty()) {
            const auto next = std::move(queue.waiting.front());
            queue.waiting.pop_front();
            lock.unlock();
            next->Result();
            lock.lock();
        }
        --queue.threads;
    });
}

Ref<Texture> PixelReading::Result() {
    const std::lock_guard lock(_mutex);
    // Set before reading, so a failed read isn't repeated and later calls return null.
    if (std::exchange(_isDone, true)) return _picture;
    try {
        _picture = _read();
    } catch (...) {
        Log.Error(Format("Reading {0}", _file), ExceptionRef::Current());
    }
    return _picture;
}

}
