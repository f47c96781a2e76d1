#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// How far the player is with an achievement of the device's games service.
class AchievmentEventData : public Object {
public:
    AchievmentEventData(String eventId, int32_t progress) : EventId(std::move(eventId)), Progress(progress) {}

    const String EventId;
    const int32_t Progress;  // in percent
};

/// The device's games service, on the main thread.
class IAchievmentsPlugin : public Interface {
public:
    /// Takes what it has sent already out of the list.
    virtual void ReportAchievement(const List<Ref<AchievmentEventData>>& achievementsProgress) = 0;
};

class IAchievmentsWrapper : public Interface {
public:
    virtual Ref<IAchievmentsPlugin> Plugin() = 0;
};

}
