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

/// Parts of the ids that notifications have on the device. The lower 18 bits identify the object, and the higher bits
/// identify the kind of notification.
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

    // Notifications that don't belong to an object. At most one of each kind is planned at a time.
    static constexpr int32_t SecondDayNotification = CustomFlag | 1;
    static constexpr int32_t ThirdDayNotification = CustomFlag | 2;
    static constexpr int32_t SeventhDayNotification = CustomFlag | 3;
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

/// A notification that the device shows at a planned time while the game is closed. A new notification replaces an
/// older one with an equal id.
///
///     New<LocalNotification>(NotificationTypeId::BuildingFinished, finishTime, building->Id)
class LocalNotification : public Object {
public:
    /// Creates a notification with the default text for its type. `objectId` is the id of the object that the
    /// notification is about, for example of a building. Throws if the type has no default text. For such a type, use
    /// the other constructor, UnitArrived() or EffectExpired().
    LocalNotification(NotificationTypeId typeId, DateTime finishTime, int64_t objectId = 0);
    /// Creates a notification with its own id and text. `localizationKey` is the key of the text. Pass a string
    /// literal, because the notification stores only the pointer.
    LocalNotification(NotificationTypeId typeId, int32_t id, DateTime finishTime, const char* localizationKey,
                      std::optional<double> pauseMinutes = std::nullopt) noexcept;
    /// Returns the notification that troops, a missile or a caravan have arrived.
    static Ref<LocalNotification> UnitArrived(const Unit& unit, DateTime finishTime);
    /// Returns the notification that an effect has ended or will end soon. Returns null if there is none for this
    /// effect.
    static Ref<LocalNotification> EffectExpired(EffectTypeId typeId, DateTime activeUntil);

    // Return the texts in the player's language.
    static String Title();
    String Message() const;

    const NotificationTypeId TypeId;
    const int32_t Id;
    /// The planned time, according to the server's clock.
    const DateTime FinishTime;
    /// The minimum time between two notifications of this type, in minutes. If another one is already planned within
    /// this time, this notification isn't planned.
    const std::optional<double> PauseMinutes;

private:
    struct Kind;
    LocalNotification(const Kind& kind, DateTime finishTime, int64_t objectId) noexcept;

    const char* const _localizationKey;
};

}
