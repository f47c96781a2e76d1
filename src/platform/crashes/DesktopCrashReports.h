#pragma once

#include "base/Exception.h"

namespace vantrel {

/// Writes the messages of the log to "log.txt" in the data folder from now on. If the program crashes, the file also
/// gets the signal and the call stack. If the file can't be created, the game runs without it.
void StartCrashReports();

/// Adds an exception that ends the program. Does nothing before StartCrashReports().
void ReportCrash(const ExceptionRef& exception);

/// Makes the standard error stream of this process write to the log file. A new process calls this after fork(). Does
/// nothing before StartCrashReports().
void SendErrorsToLogFile();

}
