#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Unit;
enum class EffectTypeId : int32_t;
enum class NotificationTypeId : int32_t;

/// The numbers of reminders on the device: the kind stands above the 18 bits that name an object.
struct LocalNotificationFlags {
    static constexpr int32_t IdMask = 0x3FFFF;

    static constexpr int32_t BuildingFinishedFlag = 0x40000000;
    static constexpr int32_t DailyFinishedFlag = 0x20000000;
    static constexpr int32_t ResearchFlag = 0x10000000;
    static constexpr int32_t SkillFlag = 0x8000000;
    static constexpr int32_t TroopsFlag = 0x4000000;
    static constexpr int32_t CustomFlag = 0x2000000;
    static constexpr int32_t UnitFlag = 0x1000000;
    static constexpr int32_t ResourceBoostFlag = 0x800000;
    static constexpr int32_t ResourceConsumptionBoostFlag = 0x400000;
    static constexpr int32_t EffectFlag = 0x200000;
    static constexpr int32_t InventoryFlag = 0x100000;
    static constexpr int32_t AbilityFlag = 0x80000;
    static constexpr int32_t ExternalBuildingFlag = 0x40000;

    // Of which there is only one each.
    static constexpr int32_t SecondDayNotification = CustomFlag | 1;
    static constexpr int32_t ThirdDayNotification = CustomFlag | 2;
    static constexpr int32_t SeventDayNotification = CustomFlag | 3;
    static constexpr int32_t TwentyEighthDayNotification = CustomFlag | 4;
    static constexpr int32_t NoviceProtection1DaysLeft = CustomFlag | 11;
    static constexpr int32_t NoviceProtection1HourLeft = CustomFlag | 12;
    static constexpr int32_t ResourcesConversionFinished = CustomFlag | 20;
    static constexpr int32_t RobberyAvailable = CustomFlag | 21;
    static constexpr int32_t DailyQuestsRefresh = CustomFlag | 22;
    static constexpr int32_t LoyaltyProgramExpired = CustomFlag | 24;
    static constexpr int32_t AddedNewRaidLocations = CustomFlag | 25;
    static constexpr int32_t ChestUpdated = CustomFlag | 26;
    static constexpr int32_t GiftsAvailable = CustomFlag | 27;
    static constexpr int32_t DragonExpired = CustomFlag | 28;
    static constexpr int32_t TroopsTierFinished = CustomFlag | 29;
};

/// A reminder that the device shows while the game is closed. A later one takes the place of an earlier one with its
/// number.
///
///     New<LocalNotification>(NotificationTypeId::BuildingFinished, finishTime, building->Id)
class LocalNotification : public Object {
public:
    /// `objectId` names what it is about, where a kind can have several. Throws for types that aren't reminded of so.
    LocalNotification(NotificationTypeId typeId, DateTime finishTime, int64_t objectId = 0);
    /// One of its own; the key must live for ever.
    LocalNotification(NotificationTypeId typeId, int32_t id, DateTime finishTime, const char* localizationKey,
                      std::optional<double> pauseMinutes = std::nullopt) noexcept;
    /// Of troops or goods that arrive.
    static Ref<LocalNotification> UnitArrived(const Unit& unit, DateTime finishTime);
    /// That an effect runs out, or soon will. Absent for effects that need no reminder.
    static Ref<LocalNotification> EffectExpired(EffectTypeId typeId, DateTime activeUntil);

    // In the player's language.
    static String Title();
    String Message() const;

    const NotificationTypeId TypeId;
    const int32_t Id;
    /// When it is due, by the server's clock.
    const DateTime FinishTime;
    /// Reminders of its kind must be so far apart; those in between are dropped.
    const std::optional<double> PauseMinutes;

private:
    struct Kind;
    LocalNotification(const Kind& kind, DateTime finishTime, int64_t objectId) noexcept;

    const char* const _localizationKey;
};

}
