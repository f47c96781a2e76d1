#include "platform/crashes/DesktopCrashReports.h"

#include <execinfo.h>
#include <signal.h>

#include <cstdlib>
#include <cstring>
#include <span>

#include "base/FunctionName.h"
#include "base/text/Url.h"
#include "core/EngineConsoleLogger.h"
#include "core/Guarded.h"
#include "core/settings/BuildSettings.h"
#include "platform/crashes/LogFile.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("DesktopCrashReports");

namespace {

/// Null until the file is open. It is never closed, because the program can crash until its very end.
constinit const LogFile* file = nullptr;

/// Returns the first line of the file, such as "Vantrel 1.0.0, 2026-03-01".
String MakeTitle() {
    const auto config = BuildSettingsConfig::CurrentConfig();
    return Format("Vantrel {0}, {1:yyyy-MM-dd}", config ? config->BundleVersion : nullptr, System::Clock().Now());
}

/// Returns a message for the file without the player's secrets, because players post the file in forums.
String HideSecrets(const String& text) {
    // If the player signs in on another device, the server refuses requests with code -100 and the device's IP address.
    // The text for the player contains the address too. So only keep the name of the request and the code.
    const bool isOfOtherDevice = text.Contains("Code -100:");
    const auto hidden =
        HideQueryValues(isOfOtherDevice ? text.Substring(0, text.IndexOf(": ")) + ": Code -100" : text);
    // The path of the home folder contains the name of the player's account on this computer.
    const char* home = std::getenv("HOME");
    return home && *home ? hidden.Replace(String(home) + "/", "~/") : hidden;
}

/// Adds a message of the log to the file. Leaves out frequent messages that explain nothing. Otherwise they would soon
/// push everything else out of the file.
void WriteMessage(const String& record) {
    const auto message = record.View().substr(record.View().find('\n') + 1);  // the first line is the time
    // The first two are requests that are sent every second. The third one is a part of a screen.
    for (const char* start : {"AutoRefresh: OK", "SendLogs: OK", "BaseView of "})
        if (message.starts_with(start)) return;
    file->Write((HideSecrets(record) + "\n").View());
}

/// Adds the signal and the call stack to the file. Only calls functions that are allowed in a signal handler.
void ReportSignal(int signal, siginfo_t* info, void*) {
    const auto& log = file->File();
    const char* name = sigabbrev_np(signal);
    log.Write("The game has crashed: SIG");
    log.Write({name, std::strlen(name)});
    log.Write("\n");
    void* frames[64];
    for (void*& frame : std::span(frames, static_cast<size_t>(backtrace(frames, 64)))) {
        if (const char* function = FunctionName(frame)) {
            log.Write({function, std::strlen(function)});
            log.Write(" ");
        }
        // Also write the position in the program, because the compiler may have inlined other functions into this one.
        // `addr2line` finds the source line of the position.
        backtrace_symbols_fd(&frame, 1, log.Number);
    }
    // The signal now has its default effect again, which ends the program. If an instruction has caused the signal,
    // this instruction runs again and causes it once more. Otherwise send the signal again.
    const bool wasSent = info->si_code <= 0;
    if (wasSent) raise(signal);
}

void HandleSignals() {
    // The first calls of these functions load a library and open a file, which a signal handler can't do.
    void* frame;
    backtrace(&frame, 1);
    FunctionName(frame);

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
        file = new LogFile(System::Files().DataFolder(), MakeTitle());
        EngineConsoleLogger::LogAdded().Subscribe(&WriteMessage);
        HandleSignals();
        usualTerminate = std::set_terminate(&ReportUncaughtException);
    });
}

void ReportCrash(const ExceptionRef& exception) {
    if (file) file->Write(Format("The game can't go on: {0}\n", HideSecrets(exception->ToString())));
}

void SendErrorsToLogFile() {
    if (file) dup2(file->File().Number, STDERR_FILENO);
}

}
