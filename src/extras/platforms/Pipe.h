#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The connection between a desktop build and its launcher, which is the program that starts the game. This base class
/// isn't connected to a launcher, so IsValid() returns false. A build with a launcher must provide a subclass.
class Pipe : public Object {
public:
    static constexpr int32_t BufferSize = 1024;

    explicit Pipe(const String& pipeName);

    virtual bool IsValid() const { return false; }
    /// Returns the next answer of the launcher. Blocks until the whole answer has arrived.
    virtual String Read() { return ""; }
    virtual void Write(const String& data) {}
    virtual void ClosePipe() {}
};

/// Stores the connection of this process to its launcher.
class PipeManager {
public:
    /// Returns the connection to the launcher. Throws if the command line doesn't contain the name of the pipe.
    static Ref<Pipe> GetPlatformPipe();
    static void SetPlatformPipe(Ref<Pipe> pipe);
    /// Returns NAME from the command line argument "-pipeName:NAME", or null if there is no such argument.
    static String GetPipeName(const List<String>& arguments);
};

}
