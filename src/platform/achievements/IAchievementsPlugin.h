#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The player's progress with an achievement. It is reported to the device's games service.
class AchievementEventData : public Object {
public:
    AchievementEventData(String eventId, int32_t progress) : EventId(std::move(eventId)), Progress(progress) {}

    const String EventId;
    const int32_t Progress;  // in percent
};

/// The device's games service, such as Google Play Games. It shows the player's achievements and the leaderboards of
/// the game. Use this interface only on the main thread.
class IAchievementsPlugin : public Interface {
public:
    /// The first argument is true if the login was successful. The second one explains a failed login: it is false if
    /// the player has refused the necessary permissions, and true after any other error.
    using LoginCallback = Action<bool, bool>;

    virtual void SubscribeLoginStatusChanged(const Action<>& handler) = 0;
    virtual void UnsubscribeLoginStatusChanged(const Action<>& handler) = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual bool IsAvailable() const = 0;
    virtual void Init() = 0;
    /// Reports the player's score on each leaderboard. The keys are leaderboards, as numbers of the enum `Boards`.
    virtual void ReportScore(const Dictionary<int32_t, int64_t>& scores) = 0;
    /// Reports the player's progress with achievements. Skips achievements whose progress hasn't changed since the last
    /// report. Careful: also removes these achievements from `achievementsProgress`, which is the caller's list.
    virtual void ReportAchievement(const List<Ref<AchievementEventData>>& achievementsProgress) = 0;
    virtual void ShowAchievements() = 0;
    /// Logs the player in to the games service. Set `forced` to true only if the player has asked for this, because the
    /// service may then show its own screens.
    virtual void Login(bool forced, LoginCallback callback = nullptr) = 0;
    virtual void Logout() = 0;
    /// Forgets which progress was reported, so that everything is reported again.
    virtual void Clear() = 0;
};

class IAchievementsWrapper : public Interface {
public:
    virtual Ref<IAchievementsPlugin> Plugin() = 0;
};

/// The leaderboards ("boards") of the game.
enum class Boards : int32_t { Attack = 0, Defence = 1, Robbery = 2, RaidLocation = 3, Experience = 4 };

/// Reports the player's score on each leaderboard. The keys are numbers of the enum `Boards`. Does nothing if all
/// scores are 0. Thread-safe.
void ReportScores(const Dictionary<int32_t, int64_t>& scores);

}
