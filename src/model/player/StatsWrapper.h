#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Achievement;
class AllianceAchievementUserInfo;
class Deposit;
class FreeGiftsInfo;
class Resources;
class SceneObject;
class SceneObjectType;
class Troops;
class UserStatsData;
enum class StatsTypeId : int32_t;

/// What the player has done since the beginning.
class StatsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    static constexpr int32_t MaxGiftsPerDayToAccept = 10;
    /// For so long a free gift keeps its bonus.
    static constexpr TimeSpan BonusPeriod = TimeSpan(3 * TimeSpan::TicksPerHour);

    const UserEvent<> OnFreeGiftsChanged{"StatsWrapper.OnFreeGiftsChanged"};
    const UserEvent<> OnFreeGiftRecipientsChanged{"StatsWrapper.OnFreeGiftRecipientsChanged"};
    const UserEvent<> OnAchievementsChanged{"StatsWrapper.OnAchievementsChanged"};

    const Ref<FreeGiftsInfo>& FreeGifts() const;
    int32_t PowderedInventoryItems() const;
    DateTime LastSignInTime() const;
    std::optional<DateTime> LastSignInTimePrev() const;
    DateTime RegistrationTime() const;
    bool IsFirstSignInToday() const;
    bool IsFirstSignInEver() const;
    const List<Ref<Deposit>>& Deposits() const;
    bool IsDepositor() const;
    const List<Ref<Achievement>>& Achievements() const;
    /// Never absent.
    List<Ref<AllianceAchievementUserInfo>> AllianceAchievements() const;
    /// An unknown statistic throws.
    double GetValue(StatsTypeId typeId) const;

    // What the alliance achievements that are active for the player add up to.
    double GetAllianceAchievementAntigenBonus() const;
    double GetAllianceAchievementDefenceBonus() const;
    double GetAllianceAchievementAttackBonus() const;

    /// How many free gifts can be accepted today.
    int32_t GetAvailableGiftsQuantity() const;
    /// Whether a gift that was asked for at that time, as the network writes it, still has its bonus.
    bool IsBonusGiftRequest(const String& requestDate) const;
    /// What is left of a gift without its bonus.
    static Ref<Resources> RecalculateExpiredGift(const Resources& gift);

    /// Tells the device's games service how far the achievements are.
    void ProcessSocialAchievements() const;

protected:
    const Ref<UserStatsData>& StatsData() const;
};

class StatsWrapper : public StatsWrapperReadOnly {
public:
    using StatsWrapperReadOnly::StatsWrapperReadOnly;

    void SetFreeGifts(const Ref<FreeGiftsInfo>& freeGifts);
    void SetPowderedInventoryItems(int32_t count);

    /// Counts what is above 0, and sets the rest of the given record to 0.
    void MinedResources(Resources& res);
    /// A building or technology reached its level. Anything else throws, and so does one that isn't finished.
    void ObjectFinished(const SceneObject& sceneObject);
    void ReinforcementSent(const Troops& troops);
    void ReinforcementCanceled(const Troops& troops);
    void TroopsBuilt(const Troops& troops);
    void TroopsBuilt(const SceneObjectType& type, int64_t count);
    void TroopsBuiltCanceled(const Troops& troops);
    void CaravanSended();
    void CaravanCanceled();
    void CyborgCreated();
    void UndoCyborgCreated();
    /// Counts the allies anew.
    void UpdateClanMembers();

protected:
    void SetUp() override;
};

}
