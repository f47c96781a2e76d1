/*
 * Builds the notifications that the device shows, choosing the id, text key, time and pause for
 * each. Types with a default text are looked up in the table in Kind::Of(), and the private
 * constructor combines the row with the object's id. UnitArrived() and EffectExpired() skip that
 * table, because their text depends on the unit or the effect. All these paths end in the
 * constructor that takes a finished id and key. The text itself is looked up only when Title() or
 * Message() is called.
 */
#include "model/notifications/LocalNotification.h"

#include "base/text/Format.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/heroes/EffectInfo.h"
#include "model/messages/NotificationTypeId.h"
#include "services/text/Localizer.h"

namespace vantrel {

using Flags = LocalNotificationFlags;

/// Returns the id of a notification on the device. It consists of `flag`, which stands for the kind of notification,
/// and the lower 18 bits of `objectId`, the id of the building, unit or other object that the notification is about.
static int32_t IdOf(int32_t flag, int64_t objectId) noexcept {
    // The mask is applied before the cast, so a 64-bit id can't spill into the bits of the flag.
    // For a building with the id 5, the result is 0x40000000 | 5 = 0x40000005. With `objectId` 0,
    // the flag stays unchanged.
    return flag | static_cast<int32_t>(objectId & Flags::IdMask);
}

struct LocalNotification::Kind {
    NotificationTypeId TypeId;
    // Either a single high bit, which leaves the lower 18 bits to the object's id, or a high bit
    // combined with a small number. A row with such a number needs `objectId` 0, because other
    // bits would mix with the number.
    int32_t Flag;
    // The notification keeps this pointer, so it must point to a string literal.
    const char* LocalizationKey;
    std::optional<double> PauseMinutes;

    /// Returns the entry of the table below that belongs to this type of notification. Throws if there is none.
    static const Kind& Of(NotificationTypeId typeId) {
        using enum NotificationTypeId;
        // The table must be static, because Of() returns a reference to one of its rows. Rows that
        // share a flag also share ids: if an item is first dismantled and then upgraded, both
        // notifications get the same id, and the newer one replaces the older.
        static constexpr Kind Kinds[] = {
            {BuildingFinished, Flags::BuildingFinishedFlag, "notification-local-buildingFinished", {}},
            {ResearchFinished, Flags::ResearchFlag, "notification-local-research", {}},
            {SkillFinished, Flags::SkillFlag, "notification-local-skill", {}},
            {TroopsFinished, Flags::TroopsFlag, "notification-local-troops", {}},
            {DailyQuestFinished, Flags::DailyFinishedFlag, "notification-local-dailyQuest", {}},
            {ResourcesConversionFinished, Flags::ResourcesConversionFinished, "notification-ResourcesConversion", {}},
            {RobberyAvailable, Flags::RobberyAvailable, "notification-RobberyAvailable", {}},
            {DailyQuestsRefresh, Flags::DailyQuestsRefresh, "notification-DailyQuestsRefresh", {}},
            {AvailableChestAward, Flags::ChestUpdated, "notification-chest-award", {}},
            {GiftsAvailable, Flags::GiftsAvailable, "notification-gifts-available", {}},
            {ResourceConsumptionBoostExpired, Flags::ResourceConsumptionBoostFlag | 116,
             "noification-resourceConsumptionBoost-expired", 10},
            {ResourceBoostExpired, Flags::ResourceBoostFlag, "noification-resourceBoost-expired", 10},
            {InventoryItemDismantled, Flags::InventoryFlag, "notification-local-inventoryPowderFinished", {}},
            {InventoryItemUpgraded, Flags::InventoryFlag, "notification-local-inventoryUpgradeFinished", {}},
            {DragonExpired, Flags::DragonExpired, "notification-dragon-expired", {}},
            {AbilityFinished, Flags::AbilityFlag, "notification-ability-finished", {}},
            {ExternalBuildingFinished, Flags::ExternalBuildingFlag, "notification-local-externalBuildingFinished", {}},
            {ExternalBuildingDeployed, Flags::ExternalBuildingFlag, "notification-local-externalBuildingDeployed", {}},
            {ExternalBuildingRevived, Flags::ExternalBuildingFlag, "notification-local-externalBuildingRevived", {}},
            {TroopsTierFinished, Flags::TroopsTierFinished, "notification-local-troopstier-finished", {}},
        };
        for (const auto& kind : Kinds)
            if (kind.TypeId == typeId) return kind;
        // UnitArrived and UserEffectExpired also end here, since they have no row.
        throw ArgumentException(Format("The device isn't made to remind of {0}", typeId));
    }
};

LocalNotification::LocalNotification(NotificationTypeId typeId, int32_t id, DateTime finishTime,
                                     const char* localizationKey, std::optional<double> pauseMinutes) noexcept
    : TypeId(typeId), Id(id), FinishTime(finishTime), PauseMinutes(pauseMinutes), _localizationKey(localizationKey) {}

LocalNotification::LocalNotification(const Kind& kind, DateTime finishTime, int64_t objectId) noexcept
    : LocalNotification(kind.TypeId, IdOf(kind.Flag, objectId), finishTime, kind.LocalizationKey, kind.PauseMinutes) {}

// Of() runs before any member is set and may throw, so this constructor isn't noexcept, unlike the
// two others.
LocalNotification::LocalNotification(NotificationTypeId typeId, DateTime finishTime, int64_t objectId)
    : LocalNotification(Kind::Of(typeId), finishTime, objectId) {}

/// If several units arrive within 10 minutes, the player is notified only once.
Ref<LocalNotification> LocalNotification::UnitArrived(const Unit& unit, DateTime finishTime) {
    // A unit without a troops payload is never treated as a missile.
    const bool isMissile = unit.TroopsPayload && unit.TroopsPayload->Order == TroopsOrderId::MissileStrike;
    const char* key = "noification-unit-arrival";  // the texts have these misspelt keys
    if (isMissile) key = "noification-missileStrike-arrival";
    // This check comes last, so a trading payload decides the text even if the order is a missile
    // strike.
    if (unit.TradingPayload) key = "notification-caravan-arrival";
    return New<LocalNotification>(NotificationTypeId::UnitArrived, IdOf(Flags::UnitFlag, unit.UnitId), finishTime, key,
                                  /*pauseMinutes=*/10);
}

/// For some effects, the notification comes one or two hours before the end, so that the player can extend the effect.
Ref<LocalNotification> LocalNotification::EffectExpired(EffectTypeId typeId, DateTime activeUntil) {
    // HoursBefore must agree with the time named in the text. The keys with "1HourLeft" have 1,
    // the key with "2HoursLeft" has 2, and those that report the end have 0.
    static constexpr struct {
        EffectTypeId TypeId;
        const char* LocalizationKey;
        int32_t HoursBefore;
    } Effects[] = {
        {EffectTypeId::UserAutoMoveTroopsBunker, "notification-troopsAutoHideExpired", 0},
        {EffectTypeId::UserBonusBattleExperience, "notification-userBonusBattleExperience1HourLeft", 1},
        {EffectTypeId::DynamicMinesBonusMining, "notification-dynamicMinesBonusMining1HourLeft", 1},
        {EffectTypeId::UserFakeArmy, "notification-fakeArmyEffectExpired", 0},
        {EffectTypeId::TroopsTierBattleExperienceInfantry, "notification-infantryBonusBattleExperience1HourLeft", 1},
        {EffectTypeId::TroopsTierBattleExperienceArmoured, "notification-armouredBonusBattleExperience1HourLeft", 1},
        {EffectTypeId::TroopsTierBattleExperienceArtillery, "notification-artilleryBonusBattleExperience1HourLeft", 1},
        {EffectTypeId::TroopsTierBattleExperienceAerospace, "notification-aerospaceBonusBattleExperience1HourLeft", 1},
        {EffectTypeId::BunkerTroopsCapacity, "notification-bunkerTroopsCapacity2HoursLeft", 2},
    };
    // The id is made from the effect's type, so there is one notification for each type, and
    // planning it again after an extension replaces the old one. A BunkerTroopsCapacity effect
    // that is active until 15:00 gives a FinishTime of 13:00.
    for (const auto& effect : Effects)
        if (effect.TypeId == typeId)
            return New<LocalNotification>(NotificationTypeId::UserEffectExpired,
                                          IdOf(Flags::EffectFlag, static_cast<int32_t>(typeId)),
                                          activeUntil - TimeSpan(effect.HoursBefore, 0, 0), effect.LocalizationKey);
    // An effect without a row is a normal case here, while Kind::Of() throws for an unknown type.
    // Callers must check for null.
    return nullptr;
}

String LocalNotification::Title() { return Localizer::SafeLocalize("notification-local-title"); }
// The key is looked up at each call, and no text is stored in the notification.
String LocalNotification::Message() const { return Localizer::SafeLocalize(_localizationKey); }

}
