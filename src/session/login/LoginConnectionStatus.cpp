/*
 * Each method locks one process-wide queue of timestamped errors: failures are appended, a success
 * erases those of its kind, and the rest decide the wait.
 */
#include "session/login/LoginConnectionStatus.h"

#include <deque>
#include <mutex>

#include "base/DateTime.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

constexpr size_t MaxErrorsInRow = 3;
constexpr int32_t Timeout = 30'000;

struct Errors {
    std::mutex mutex;
    std::deque<std::pair<DateTime, LoginConnectionStatus::Kind>> all;

    // The caller must hold the mutex. Checking the front is enough because errors are appended as
    // they occur.
    void DropOld(DateTime now) {
        while (!all.empty() && now - all.front().first > TimeSpan::FromMinutes(5)) all.pop_front();
    }
};

Errors& Recent() {
    // Never destroyed, so calls during program exit still find a valid mutex.
    static Errors& errors = *new Errors();
    return errors;
}

}

void LoginConnectionStatus::OnError(Kind kind) {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    const auto now = System::Clock().UtcNow();
    errors.DropOld(now);
    errors.all.emplace_back(now, kind);
}

void LoginConnectionStatus::OnOk(Kind kind) {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    std::erase_if(errors.all, [kind](const auto& error) { return error.second == kind; });
}

int32_t LoginConnectionStatus::GetTimeout() {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    errors.DropOld(System::Clock().UtcNow());
    // Both kinds count together: two of each make 4 > 3, which gives 30,000.
    return errors.all.size() > MaxErrorsInRow ? Timeout : 0;
}

}
