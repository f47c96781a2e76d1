#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The connection to the launcher that has started a desktop build. This base class isn't connected to anything. A
/// build with a launcher provides a subclass.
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
    /// Returns the connection to the launcher. Throws if the program was started without one.
    static Ref<Pipe> GetPlatformPipe();
    static void SetPlatformPipe(Ref<Pipe> pipe);
    /// Returns the name from the argument "-pipeName:", or null if there is none.
    static String GetPipeName(const List<String>& arguments);
};

}
