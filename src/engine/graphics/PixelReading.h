#pragma once

#include <cmath>
#include <mutex>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class Texture;

/// Reads the pixels of a picture from its file. Thread-safe.
class PixelReading final : public Object {
public:
    /// `file` is the name of the file for the log.
    PixelReading(const String& file, const Func<Ref<Texture>()>& read) : _file(file), _read(read) {}

    /// Begins to read in the background. Only a few pictures are read at the same time, the others wait.
    void Start();
    /// Returns the picture, or null if the file can't be read. If no thread has begun to read it, this thread does it.
    /// Otherwise waits for the other thread.
    Ref<Texture> Result();

    /// If the picture can't be read, the main thread sets the time at which it tries again.
    float RetryTime = INFINITY;

private:
    const String _file;
    const Func<Ref<Texture>()> _read;
    std::mutex _mutex;
    bool _isDone = false;
    Ref<Texture> _picture;
};

}
