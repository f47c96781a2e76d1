#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The way to the launcher that a desktop build is started by. This one leads nowhere: such a build brings its own.
class Pipe : public Object {
public:
    static constexpr int32_t BufferSize = 1024;

    explicit Pipe(const String& pipeName);

    virtual bool IsValid() const { return false; }
    /// Waits for a whole answer.
    virtual String Read() { return ""; }
    virtual void Write(const String& data) {}
    virtual void ClosePipe() {}
};

/// The pipe of this process.
class PipeManager {
public:
    /// Throws when the program was started without one.
    static Ref<Pipe> GetPlatformPipe();
    static void SetPlatformPipe(Ref<Pipe> pipe);
    /// That after "-pipeName:"; absent when there is none.
    static String GetPipeName(const List<String>& arguments);
};

}
