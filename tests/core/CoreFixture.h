#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <mutex>
#include <source_location>

#include "base/TimeSpan.h"
#include "core/EngineConsoleLogger.h"
#include "core/MainThread.h"
#include "support/Await.h"

namespace vantrel {

/// A test whose thread is the main thread. `errors` contains the errors in the log.
class CoreFixture : public testing::Test {
protected:
    CoreFixture() {
        MainThread::Reset();
        MainThread::InitOnMainThread();
        EngineConsoleLogger::ErrorAdded().Subscribe(_note);
    }
    ~CoreFixture() override {
        EngineConsoleLogger::ErrorAdded().Unsubscribe(_note);
        MainThread::Reset();
    }

    static bool Frame(TimeSpan limit = TimeSpan::FromSeconds(10)) {
        return MainThread::TryDispatchEventQueuesOnMainThread(limit);
    }

    /// Runs the work of the main thread until `isSo` returns true.
    static void Await(const std::function<bool()>& isSo,
                      std::source_location where = std::source_location::current()) {
        vantrel::Await(isSo, [] { Frame(); }, where);
    }

    std::vector<std::string> errors;

private:
    std::mutex _lock;
    const Action<const String&, const ExceptionRef&> _note = [this](const String& message, const ExceptionRef&) {
        const std::lock_guard lock(_lock);
        errors.emplace_back(message.View());
    };
};

}
