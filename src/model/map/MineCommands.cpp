/*
 * Sends the request to collect the resources of one mine, and updates the local data of that mine
 * after the reply. The reply is only a number, so `OnOk` takes the location ID from the request
 * that the constructor filled.
 */
#include "model/map/MineCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/UnitNotifications.h"
#include "model/commands/WaitForUser.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(CollectMineResourcesInput, Object, FIELD(LocationId, "i"))

CollectMineResourcesCmd::CollectMineResourcesCmd(const Location& location)
    : GameCmd("CollectMineResources",
              MakeInput<CollectMineResourcesInput>([&](auto& input) { input.LocationId = location.Id; })) {
    EventCategory = vantrel::EventCategory::Locations;
    Request()->SetSegment(AppModel::LocationNotes().GetOrUnknown(location.Id)->SegmentId);
}

/// Remembers when the player has collected the resources of the mine, and shows a notification.
void CollectMineResourcesCmd::OnOk(const int32_t&) {
    auto user = WaitForUser();
    const auto mine = user.Locations()[Request()->Dto->LocationId];
    // The location can be missing or not be a mine when the reply arrives. Then no time is stored,
    // but the notification is still queued. `GetMineHoursAfterLastCollection` counts from this
    // time, so the produced amount starts again from zero.
    if (mine && mine->IsMine()) mine->GameData->MineData->LastCollectionTime = AppModel::ServerTime().UtcNow();
    user.Notifications().Enqueue(New<MineResourcesCollectedNotification>());
}

}
