/*
 * Brings dead generals back to life. GetNextEvent() looks for a general by `DeadUntil` and wraps
 * it in an event, whose PostProcess() then unfreezes the general and queues a notification that
 * carries the time of the event.
 */
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

namespace {

/// Happens when a dead general is alive again.
class NEventResurrectGeneral : public NEventOf<UserGeneralInfo> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        Subject->Unfreeze();
        user.Notifications().Enqueue(New<GeneralRevivedNotification>(), Time());
    }
};

}

Ref<INEvent> GeneralsWrapper::GetNextEvent(UserEditGuard& user, DateTime time) {
    const auto& data = GameData().GeneralsData;
    // Without general data, or while the feature is disabled, there is no event, so no general is
    // revived through this path.
    if (!data || !Features()->Generals->Enabled) return nullptr;
    const auto general = FindNextDueAndTime(user, data->GeneralCollection, &UserGeneralInfo::DeadUntil, time);
    return general ? New<NEventResurrectGeneral>(general, time) : nullptr;
}

}
