#include "platform/crashes/DesktopCrashReports.h"

#include <execinfo.h>
#include <signal.h>

#include <cstring>

#include "base/text/Url.h"
#include "core/Guarded.h"
#include "platform/crashes/LogFile.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("DesktopCrashReports");

namespace {

/// Null until the file is open. It is never closed, because the program can crash until its very end.
constinit const LogFile* file = nullptr;

/// Receives the calls of `CrashlyticsManager`, which are methods of a plugin on phones.
Value Receive(const String& method, std::span<const Value> arguments) {
    static bool hasLog = false;  // true after the first message of the log, which then also contains all errors
    if (method == "Log") {
        hasLog = true;
        file->Write(arguments[0].ToString() + "\n");
    } else if (method == "LogException") {
        if (!hasLog) file->Write(arguments[2].ToString() + "\n\n");
    } else if (method == "SetUserId") {
        file->Write(Format("Player {0}\n\n", arguments[0].ToString()));
    }
    return nullptr;
}

/// Adds the signal and the call stack to the file. Only calls functions that are allowed in a signal handler.
void ReportSignal(int signal, siginfo_t* info, void*) {
    const auto& log = file->File();
    const char* name = sigabbrev_np(signal);
    log.Write("The game has crashed: SIG");
    log.Write({name, std::strlen(name)});
    log.Write("\n");
    void* frames[64];
    backtrace_symbols_fd(frames, backtrace(frames, 64), log.Number);
    // The signal now has its default effect again, which ends the program. If an instruction has caused the signal,
    // this instruction runs again and causes it once more. Otherwise send the signal again.
    const bool wasSent = info->si_code <= 0;
    if (wasSent) raise(signal);
}

void HandleSignals() {
    void* frame;
    backtrace(&frame, 1);  // the first call loads a library, which a signal handler can't do

    struct sigaction action = {};
    action.sa_sigaction = ReportSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_RESETHAND;
    sigaction(SIGABRT, &action, nullptr);
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)  // the sanitizers handle the other signals
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL}) sigaction(signal, &action, nullptr);
    // After an endless recursion, the stack has no room for the handler. So the handler gets its own stack. Each thread
    // would need one, so this works on the main thread only. On other threads, an endless recursion isn't reported.
    static std::byte stack[64 << 10];
    const stack_t handlerStack{.ss_sp = stack, .ss_size = sizeof stack};
    sigaltstack(&handlerStack, nullptr);
#endif
}

/// The terminate handler of the standard library, which prints the exception and calls abort().
std::terminate_handler usualTerminate;

void ReportUncaughtException() {
    if (std::current_exception())
        Guarded(Log, "Failed to report an exception", [] { ReportCrash(ExceptionRef::Current()); });
    usualTerminate();
}

}

void StartCrashReports() {
    Guarded(Log, "Failed to create the log file", [] {
        file = new LogFile(System::Files().DataFolder());
        System::Device().SetClass("com.orvandi.crashlytics.CrashlyticsHelper", New<DeviceObject>(&Receive));
        HandleSignals();
        usualTerminate = std::set_terminate(&ReportUncaughtException);
    });
}

void ReportCrash(const ExceptionRef& exception) {
    if (file) file->Write(Format("The game can't go on: {0}\n", HideQueryValues(exception->ToString())));
}

}
