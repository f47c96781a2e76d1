#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Dictionary.h"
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
    /// Gets whether the player is in, and whether he allowed it.
    using LoginCallback = Action<bool, bool>;

    virtual void SubscribeLoginStatusChanged(const Action<>& handler) = 0;
    virtual void UnsubscribeLoginStatusChanged(const Action<>& handler) = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual bool IsAvailable() const = 0;
    virtual void Init() = 0;
    /// By the game's numbers of the leaderboards.
    virtual void ReportScore(const Dictionary<int32_t, int64_t>& scores) = 0;
    /// Takes what it has sent already out of the list.
    virtual void ReportAchievement(const List<Ref<AchievmentEventData>>& achievementsProgress) = 0;
    virtual void ShowAchievements() = 0;
    /// `forced` may show the service's own screens.
    virtual void Login(bool forced, LoginCallback callback = nullptr) = 0;
    virtual void Logout() = 0;
    /// Forgets what was sent, so that all is sent anew.
    virtual void Clear() = 0;
};

class IAchievmentsWrapper : public Interface {
public:
    virtual Ref<IAchievmentsPlugin> Plugin() = 0;
};

/// The game's leaderboards.
enum class Boadrs : int32_t { Attack = 0, Defence = 1, Robbery = 2, RaidLocation = 3, Experience = 4 };

/// Reports scores to the leaderboards, by their numbers, from any thread. Those that are all 0 aren't worth it.
void ReportScores(const Dictionary<int32_t, int64_t>& scores);

}
