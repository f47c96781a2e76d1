/*
 * Computes from the player's current state which notifications the device should show, and when.
 * GetReminders() passes one collector through the helpers, and they add what ends or becomes
 * available in their area. The collector drops entries without a time and keeps one per id.
 * Nothing is planned or stored here: LocalNotificationManager::Update() removes past times and
 * disabled types, and Plan() compares the rest with what is already planned. Apart from
 * invitations and tests, Plan() cancels what is absent from this list, so skipping an entry here
 * also withdraws it from the device.
 */
#include "model/notifications/Reminders.h"

#include <optional>

#include "base/Dictionary.h"
#include "core/AppModel.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/UserWorldData.h"
#include "model/market/SessionChestWrapper.h"
#include "model/messages/NotificationTypeId.h"
#include "model/notifications/LocalNotification.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionDataEvents.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

using enum NotificationTypeId;

namespace {

NotificationTypeId EndOfWork(const SceneObject& object) {
    // The order of the tests matters: DestructionInProgress() is asked only about objects that are
    // neither buildings nor technologies, so a building that is being demolished still gets
    // BuildingFinished. Whatever is left counts as an inventory item.
    return object.IsBuilding()              ? BuildingFinished
           : object.IsTechnology()          ? ResearchFinished
           : object.DestructionInProgress() ? InventoryItemDismantled
                                            : InventoryItemUpgraded;
}
NotificationTypeId EndOfWork(const ExternalBuilding& outpost) {
    return outpost.IsBroken      ? ExternalBuildingRevived
           : outpost.IsDeploying ? ExternalBuildingDeployed
                                 : ExternalBuildingFinished;
}

/// Collects notifications by their ids on the device. If several have the same id, only the latest one remains.
class Reminders {
public:
    void Add(const Ref<LocalNotification>& reminder) {
        const auto other = _byId.GetValueOrDefault(reminder->Id);
        // On equal times the first one stays. For example, of two reminders with the same id for
        // 10:00 and 10:20, only the one for 10:20 remains, in whichever order they are added.
        // `reminder` must not be null.
        if (!other || other->FinishTime < reminder->FinishTime) _byId.Set(reminder->Id, reminder);
    }
    /// Adds a notification for this time. Does nothing if `time` is null.
    void Add(NotificationTypeId typeId, std::optional<DateTime> time, int64_t objectId = 0) {
        if (time) Add(New<LocalNotification>(typeId, *time, objectId));
    }
    /// Adds a notification for the end of the work on each building, technology, item or outpost in the list.
    template <class T>
    void AddWork(const List<Ref<T>>& objects) {
        // The lists of items and outposts aren't limited to those with work in progress. Objects
        // without a finish time need no check here, because Add() ignores a null time.
        for (const auto& object : objects)
            Add(EndOfWork(*object), ConstructionObjInfo::FinishTimeOf(*object), object->Id);
    }

    List<Ref<LocalNotification>> Get() const { return _byId.Values(); }

private:
    Dictionary<int32_t, Ref<LocalNotification>> _byId = Dictionary<int32_t, Ref<LocalNotification>>::New();
};

void AddHeroes(Reminders& reminders, const UserReadGuard& user) {
    for (const auto& skill : user.Skills().Get())
        reminders.Add(SkillFinished, ConstructionObjInfo::FinishTimeOf(*skill), skill->TypeId);
    const auto& dragon = user.Dragon().Data();
    reminders.Add(DragonExpired, dragon.ActivationFinishTime);
    if (dragon.Abilities)
        for (const auto& ability : dragon.Abilities)
            reminders.Add(AbilityFinished, ConstructionObjInfo::FinishTimeOf(*ability), ability->TypeId);
}

/// Returns the time that must be added to GetOrderTotalTimeLeft(). The training of each unit ends at a whole second,
/// but GetOrderTotalTimeLeft() doesn't round the training times of waiting units.
TimeSpan GetRoundingTime(const UserReadGuard& user, TroopsOrder& order) {
    if (Features()->Shop->ClaimedTroopsOrdersEnabled) return {};  // the units have no times of their own
    const DateTime unitTime(user.ConstructionData()->GetConstructionTicks(order));
    // The unit in training already has a rounded end, so only the other PendingCount - 1 units
    // count. If NormalizeTime() turns 2.4 s into 3 s, each of them adds 0.6 s: an order with 100
    // pending units needs 99 * 0.6 = 59.4 s more, and without this its reminder would come almost
    // a minute early.
    return TimeSpan((Normalizer::NormalizeTime(unitTime) - unitTime).Ticks() * (order.PendingCount - 1));
}

// The time left of an order is relative, so it is added to the server's current time. The sum can
// vary slightly between calls, which Plan() tolerates as long as the difference stays below 10
// seconds. Orders for which GetOrderTotalTimeLeft() returns nothing get no reminder.
void AddTroops(Reminders& reminders, const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    for (const auto& order : factory.GetOrdersInProgress())
        if (const auto remainingTime = factory.GetOrderTotalTimeLeft(order, /*includeWaiting=*/false))
            reminders.Add(TroopsFinished,
                          AppModel::ServerTime().UtcNow() + *remainingTime + GetRoundingTime(user, *order), order->Id);
    if (const auto& troops = user.RawGameData()->TroopsData; troops && troops->TiersLevelInfo)
        for (const auto& [tierId, tier] : troops->TiersLevelInfo)
            reminders.Add(TroopsTierFinished, ConstructionObjInfo::FinishTimeOf(*tier), tierId);

    for (const auto& unit : user.Units().Get().Where(UnitIs::ThisUser))
        if (const auto arrival = UserWorldData::GetArrivalTime(*unit))
            reminders.Add(LocalNotification::UnitArrived(*unit, *arrival));
    if (const auto& world = user.RawGameData()->WorldData)
        reminders.Add(RobberyAvailable, world->NextAvailableRobberyDate);
}

void AddBoosts(Reminders& reminders, const UserReadGuard& user) {
    for (const auto& effect : user.Effect().EffectItems()) {
        const auto& state = effect->ActiveState;
        // If a NextState is waiting, the end of the active state isn't the end of the effect, so a
        // reminder at `Until` would be wrong.
        if (!state || state->StateOrderId != StateEffectOrderId::Active || effect->NextState) continue;
        // EffectExpired() can return null, and Reminders::Add() dereferences its argument, so this
        // check must stay.
        if (const auto reminder = LocalNotification::EffectExpired(effect->TypeId, state->Until))
            reminders.Add(reminder);
    }
    const auto& construction = user.ConstructionData();
    if (construction && construction->ResourceMiningBoosts)
        for (const auto& boost : construction->ResourceMiningBoosts)
            if (!IsRenewed(user, *boost))
                reminders.Add(ResourceBoostExpired, boost->Until, static_cast<int64_t>(boost->TypeId));
    if (construction && construction->ResourceConsumptionBonusBoosts)
        for (const auto& boost : construction->ResourceConsumptionBonusBoosts)
            if (!IsRenewed(user, *boost)) reminders.Add(ResourceConsumptionBoostExpired, boost->Until);
}

void AddRewards(Reminders& reminders, const UserReadGuard& user) {
    const auto& quests = user.Quests();
    for (const auto& state : quests.GetDailyQuests())
        if (state->StateId == QuestStateId::InProgress)
            reminders.Add(DailyQuestFinished, state->TimeDeadline, state->QuestId);
    // ScheduleNotifications() plans DailyQuestsRefresh too, but doesn't check the daily limit.
    // Since Plan() doesn't count this type as an invitation, leaving it out here makes the next
    // update cancel it once the limit is reached.
    if (quests.ShouldScheduleQuestNotification() && !quests.IsUnclaimedDailyLimitReached())
        reminders.Add(DailyQuestsRefresh, quests.GetTimeForQuestNotification());

    if (user.SessionChest().HasData()) reminders.Add(AvailableChestAward, user.SessionChest().NextChestFinishTime());
    const auto& gifts = user.Stats().FreeGifts();
    // Gifts need a reminder only after today's limit is used up. It is set for the next midnight
    // in UTC: at 15:30 UTC, that is 8.5 hours ahead.
    const bool mustWaitForGifts = gifts && gifts->AcceptedToday >= StatsWrapper::MaxGiftsPerDayToAccept;
    if (mustWaitForGifts && Features()->GiftsLocalNotificationEnabled)
        reminders.Add(GiftsAvailable, AppModel::ServerTime().UtcNow().Date().AddDays(1));
}

}

List<Ref<LocalNotification>> GetReminders(const UserReadGuard& user) {
    Reminders reminders;
    reminders.AddWork(user.Sector().GetBuildingInConstructionProgress(/*exceptRepairs=*/true));
    reminders.AddWork(user.Technologies().TechnologiesInProgress());
    reminders.AddWork(user.Inventory().Items());
    reminders.AddWork(user.ExternalBuildings().GetAllBuildings());
    if (const auto jobs = user.ResourcesConversion().CurrentJobs())
        for (const auto& job : jobs) reminders.Add(ResourcesConversionFinished, job->ConversionFinishTime);
    AddHeroes(reminders, user);
    AddTroops(reminders, user);
    AddBoosts(reminders, user);
    AddRewards(reminders, user);
    return reminders.Get();
}

}
