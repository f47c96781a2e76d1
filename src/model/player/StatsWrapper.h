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

/// The player's statistics, which are counted since their first day in the game.
class StatsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    static constexpr int32_t MaxGiftsPerDayToAccept = 10;
    /// Friends can send each other free gifts. If a gift has a `Bonus`, the player must accept it within this time.
    /// Later it contains only half of its resources.
    static constexpr TimeSpan BonusPeriod = TimeSpan(3 * TimeSpan::TicksPerHour);

    const UserEvent<> OnFreeGiftsChanged{"StatsWrapper.OnFreeGiftsChanged"};
    const UserEvent<> OnFreeGiftRecipientsChanged{"StatsWrapper.OnFreeGiftRecipientsChanged"};
    const UserEvent<> OnAchievementsChanged{"StatsWrapper.OnAchievementsChanged"};

    const Ref<FreeGiftsInfo>& FreeGifts() const;
    int32_t DismantledInventoryItems() const;
    DateTime LastSignInTime() const;
    std::optional<DateTime> LastSignInTimePrev() const;
    DateTime RegistrationTime() const;
    bool IsFirstSignInToday() const;
    bool IsFirstSignInEver() const;
    const List<Ref<Deposit>>& Deposits() const;
    bool IsDepositor() const;
    const List<Ref<Achievement>>& Achievements() const;
    /// Returns the player's progress in the achievements for members of an alliance, or an empty list if there is none.
    List<Ref<AllianceAchievementUserInfo>> AllianceAchievements() const;
    /// Returns the player's current value of a statistic. Throws if the statistic is unknown.
    double GetValue(StatsTypeId typeId) const;

    // Achievements for members of an alliance give the player bonuses. Each function returns the sum of one kind of
    // bonus in percent.
    double GetAllianceAchievementAntigenBonus() const;
    double GetAllianceAchievementDefenceBonus() const;
    double GetAllianceAchievementAttackBonus() const;

    /// Returns how many free gifts the player can still accept today.
    int32_t GetAvailableGiftsQuantity() const;
    /// Returns true if the `BonusPeriod` of a gift hasn't ended yet, so that it still contains all of its resources.
    /// `requestDate` is the `DateCreated` of the gift.
    bool IsBonusGiftRequest(const String& requestDate) const;
    /// Returns what a gift with a `Bonus` contains after the `BonusPeriod`: half of its titanite, uranium and money.
    static Ref<Resources> RecalculateExpiredGift(const Resources& gift);

    /// Reports the progress of achievements to the games service of the device.
    void ProcessSocialAchievements() const;

    void SetFreeGifts(const Ref<FreeGiftsInfo>& freeGifts);
    void SetDismantledInventoryItems(int32_t count);

    /// Adds `res` to the statistics of mined resources. Negative amounts don't count. Careful: this function sets them
    /// to 0 in `res` itself.
    void MinedResources(Resources& res);
    /// Counts a building or technology that has reached its next level. Throws for other objects, and for objects that
    /// aren't finished.
    void ObjectFinished(const SceneObject& sceneObject);
    void ReinforcementSent(const Troops& troops);
    void ReinforcementCancelled(const Troops& troops);
    void TroopsBuilt(const Troops& troops);
    void TroopsBuilt(const SceneObjectType& type, int64_t count);
    void TroopsBuiltCancelled(const Troops& troops);
    void CaravanSent();
    void CaravanCancelled();
    void CyborgCreated();
    void UndoCyborgCreated();
    /// Updates the number of the player's allies.
    void UpdateClanMembers();

private:
    const Ref<UserStatsData>& StatsData() const;
    void SetUp() override;
};

}
