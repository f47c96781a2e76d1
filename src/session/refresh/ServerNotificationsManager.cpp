#include "session/refresh/ServerNotificationsManager.h"

#include "base/HashSet.h"
#include "core/ModelManager.h"
#include "model/alliance/AllianceCityNotifications.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceNotification.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/commands/WaitForUser.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/ServerNotification.h"
#include "model/player/BuyingWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_MANAGER(ServerNotifications, ServerNotificationsManager)

using enum AllianceNotificationType;
/// Notifications from the server. Each of them can contain several events in the alliance (`AllianceNotification`).
using NotificationList = List<Ref<ServerNotification>>;

bool ServerNotificationsManager::IgnoreRevision(AllianceNotificationType type) noexcept {
    return type == AllianceResourcesChanged || type == AllianceEnemyCityDowngraded || type == CityCreated ||
           type == CityUpgradeStarted || type == CityUpgradeFinished;
}

/// Applies an event to the city of the player's alliance. Does nothing if the event lacks data that its type
/// requires.
static void ApplyToCity(UserEditGuard& user, const ServerNotification& notification,
                        const AllianceNotification& event) {
    auto& city = user.Alliance().City();
    auto& technologies = city.Technology();
    if (event.Type == CityRefreshEffectiveLevels) return technologies.AddNewLevels(notification.NewLevels);
    if (!event.Data) return;
    const auto& [cityId, enemyCityId, techId, start, finish, position, teleported, resources, level, downgraded, name] =
        *event.Data;
    switch (event.Type) {
    case CityTechnologyUpgradeStarted:
        if (techId && start && finish && level) technologies.UpgradeStarted(*techId, *start, *finish);
        break;
    case CityTechnologyUpgradeFinished:
        if (techId && level) technologies.UpgradeFinished(*techId, *level);
        break;
    case CityUpgradeStarted:
        if (start && finish) city.UpgradeStarted(*start, *finish);
        break;
    case CityUpgradeFinished:
        if (level) city.UpgradeFinished(*level);
        break;
    case CityUpgradeInterrupted:
        if (level && resources) city.UpgradeInterrupted(*level, *resources);
        break;
    case CityCreated:
        if (position && cityId) city.Created(*cityId, name, position);
        break;
    case CityTeleported:
        if (!position || !teleported) break;
        city.Teleported(position, *teleported);
        user.Notifications().Enqueue(New<AllianceCityTeleportedNotification>());
        break;
    case CityDowngraded:
        if (level && downgraded && resources) city.Downgraded(*level, *downgraded, *resources);
        break;
    case AllianceResourcesChanged:
        if (resources) city.ResourcesChanged(resources);
        break;
    case AllianceEnemyCityDowngraded:
        if (enemyCityId && level) city.EnemyDowngraded(*level);
        break;
    default: break;
    }
}

/// Applies the notifications to the city of the player's alliance. The city has a revision, which each change raises by
/// one. If the client has missed a change, it loads the whole city again.
static void ProcessCity(UserEditGuard& user, const NotificationList& notifications) {
    auto& city = user.Alliance().City();
    bool isBehind = false;
    for (const auto& notification : notifications) {
        const auto& events = notification->AllianceNotifications;
        // Skip notifications without an event in the city, because their revision isn't the city's. For example, a
        // notification about a tower contains the tower's revision. `TowerUpgradeStarted` and all types with higher
        // numbers are events outside the city.
        const auto isAboutCity = [](const auto& event) { return event->Type < TowerUpgradeStarted; };
        if (!events.Any(isAboutCity)) continue;
        const int64_t known = city.Revision();
        const bool hasMissedChange = notification->Revision > known + 1;
        // `CityUnitsChanged` doesn't contain the new troops, so the whole city must be loaded after it.
        isBehind = hasMissedChange ||
                   events.Any([](const auto& event) { return event->Type == CityUnitsChanged; });
        if (isBehind) break;
        const bool isNew = notification->Revision > known;
        // If the notification isn't new, the client's data of the city already contains its events, so they are
        // skipped. Events for which IgnoreRevision() returns true are applied anyway. They also change data that the
        // city's revision doesn't cover, such as the alliance's resources.
        for (const auto& event : events)
            if (isNew || ServerNotificationsManager::IgnoreRevision(event->Type))
                ApplyToCity(user, *notification, *event);
        if (isNew) city.SetRevision(notification->Revision);
    }
    if (isBehind) city.LoadCity();
}

/// Applies the start or the end of an upgrade to a tower of the alliance, or to one of the tower's fortifications.
static void ApplyToTower(LocationTowerData& tower, AllianceNotificationType type,
                         const AllianceNotificationData& data) {
    if (type == TowerUpgradeStarted || type == TowerUpgradeFinished) {
        if (data.Level) tower.Level = *data.Level;
        tower.UpgradeStartTime = data.StartTime;
        tower.UpgradeFinishTime = data.FinishTime;
    } else if ((type == TowerFortificationUpgradeStarted || type == TowerFortificationUpgradeFinished) && data.TechId &&
               data.Level) {
        auto& fortification = tower.GetOrAddFortification(static_cast<TowerFortificationTypeId>(*data.TechId));
        fortification.Level = *data.Level;
        fortification.StartUpgradeTime = data.StartTime;
        fortification.FinishUpgradeTime = data.FinishTime;
    }
}

/// Applies the notifications to the alliance's towers. Skips towers that the client hasn't loaded. Each change raises
/// the revision of a tower, and the notification contains the new revision. If the client's tower already has this
/// revision or a higher one, its data contains the change, so the notification is skipped.
static void ProcessTowers(UserEditGuard& user, const NotificationList& notifications) {
    for (const auto& notification : notifications) {
        const auto location = user.Locations().GetByIds({notification->LocationId}).FirstOrDefault();
        if (!location || !location->GameData->TowerData || location->GameData->Revision >= notification->Revision)
            continue;
        for (const auto& event : notification->AllianceNotifications)
            if (event->Data) ApplyToTower(*location->GameData->TowerData, event->Type, *event->Data);
        user.Locations().LocationsChanged.Enqueue();
    }
}

static void ProcessCooperativeAttacks(UserEditGuard& user, const NotificationList& notifications) {
    if (!CooperativeAttackRules::IsEnabled()) return;
    const auto isAbout = [](const auto& event) { return event->Type == CooperativeAttacksUpdated; };
    if (notifications.Any([&](const auto& notification) { return notification->AllianceNotifications.Any(isAbout); }))
        user.Alliance().CooperativeAttack().Refresh();
}

/// Applies the notifications about the alliance's city, towers and cooperative attacks. Requests the current data of
/// the player's locations that have changed.
void ServerNotificationsManager::ProcessNotifications(const NotificationList& notifications) {
    // The server sends old notifications again, for example after the login. Ignore them, because the client has
    // already loaded the data that contains their changes.
    const DateTime oldest = AppModel::ServerTime().UtcNow() - NotificationDelay;
    const auto fresh =
        notifications.Where([&](const auto& notification) { return notification->NotificationTime >= oldest; });
    const auto ofAlliance =
        fresh.Where([](const auto& notification) { return !notification->AllianceNotifications.IsNullOrEmpty(); })
            .OrderBy([](const auto& notification) { return notification->Revision; });
    if (ofAlliance.Count() > 0) {
        auto user = WaitForUser();
        ProcessCity(user, ofAlliance);
        ProcessTowers(user, ofAlliance);
        user.Buying().UpdateCityBuyables();  // a city's upgrade can require towers
        ProcessCooperativeAttacks(user, ofAlliance);
    }
    const auto changed =
        fresh
            .Where([](const auto& notification) { return notification->Type == UserNotificationType::RefreshLocation; })
            .Select(&ServerNotification::LocationId)
            .Distinct();
    if (changed.Count() > 0) New<GetOwnLocationsCmd>(changed)->DisableErrorPopup()->Execute();
}

}
