/*
 * Finds the connection to the launcher on first use and stores it for the whole process.
 */
#include "extras/platforms/Pipe.h"

#include "base/AtomicRef.h"
#include "base/Exception.h"
#include "core/LogManager.h"
#include "system/FileAccess.h"

namespace vantrel {

static constinit Logger Log("Pipe");

static AtomicRef<Pipe>& PlatformPipe() {
    static auto& pipe = *new AtomicRef<Pipe>();
    return pipe;
}

Pipe::Pipe(const String& pipeName) {
    if (String::IsNullOrEmpty(pipeName)) throw ArgumentException("PipeName is empty!");
    Log.InfoFormat("Pipe: {0}", pipeName);
}

Ref<Pipe> PipeManager::GetPlatformPipe() {
    // A pipe stored earlier with `SetPlatformPipe` wins, and the command line isn't read.
    if (const auto pipe = PlatformPipe().Load()) return pipe;
    // Linux separates the arguments in this file with zero bytes.
    const auto arguments = String(ReadFile("/proc/self/cmdline")).Split('\0');
    // Without the argument, the name is null and the constructor throws, so nothing is stored.
    SetPlatformPipe(New<Pipe>(GetPipeName(arguments)));
    return PlatformPipe().Load();
}

void PipeManager::SetPlatformPipe(Ref<Pipe> pipe) { PlatformPipe().Store(std::move(pipe)); }

String PipeManager::GetPipeName(const List<String>& arguments) {
    const auto argument = arguments.FirstOrDefault([](const auto& each) { return each.StartsWith("-pipeName:"); });
    return argument.IsNull() ? nullptr : argument.Split(':')[1];
}

}
