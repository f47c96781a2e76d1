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
    std::deque<DateTime> times;

    void DropOld(DateTime now) {
        while (!times.empty() && now - times.front() > TimeSpan::FromMinutes(5)) times.pop_front();
    }
};

Errors& Recent() {
    static Errors& errors = *new Errors();
    return errors;
}

}

void LoginConnectionStatus::OnError() {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    const auto now = System::Clock().UtcNow();
    errors.DropOld(now);
    errors.times.push_back(now);
}

void LoginConnectionStatus::OnOk() {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    errors.times.clear();
}

int32_t LoginConnectionStatus::GetTimeout() {
    auto& errors = Recent();
    const std::lock_guard lock(errors.mutex);
    errors.DropOld(System::Clock().UtcNow());
    return errors.times.size() > MaxErrorsInRow ? Timeout : 0;
}

}
