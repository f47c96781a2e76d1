/*
 * Works out from the measured days which bonus the player can claim, and when inactivity has
 * consequences. Days are found with GetHistory(), relative to Today(), which comes from the
 * player's game data. HasActiveAward() takes the bonus day from GetLastAllianceActiveBonusDay()
 * and compares it with the last claimed day. GiveActivityBonus() grants the prize, stores the
 * claimed day and returns the state from which UndoGiveActivityBonus() restores both.
 */
#include "model/alliance/AllianceActivityWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceActivityData.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/AllianceActivityStaticData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/VipWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

// Besides the setting, this needs an alliance that isn't being deleted and isn't the special one
// from the static data.
bool AllianceActivityWrapper::IsEnabled() const {
    const auto& alliance = Owner().Alliance();
    return Features()->AllianceActivity->Enabled && alliance.HasAlliance() &&
           alliance.UserAllianceId() != StaticData::Current()->OrvandiAllianceId && !alliance.DeletionInProgress();
}

// Returns null without an alliance, so callers test the result before they read it.
Ref<AllianceActivityData> AllianceActivityWrapper::Data() const {
    return Alliance() ? Alliance()->GameData->ActivityData : nullptr;
}

// Cuts off the time of day, because GetHistory() compares days with `==`.
DateTime AllianceActivityWrapper::Today() const { return GameData().NormalizationTime.Date(); }

std::optional<DateTime> AllianceActivityWrapper::LastActivityDate() const {
    return Data() ? Data()->LastActivityDate : std::nullopt;
}

std::optional<int32_t> AllianceActivityWrapper::Percents() const {
    if (!Data() || Data()->Histories.IsNullOrEmpty()) return std::nullopt;
    return Data()->Histories.Last()->ActivityPercent;
}

Ref<UserAllianceActivityData> AllianceActivityWrapper::UserActivityData() const {
    const auto& data = GameData().AllianceData;
    return data ? data->ActivityData : nullptr;
}

Ref<AllianceActivityDayHistory> AllianceActivityWrapper::GetHistory(DateTime day) const {
    if (!Data() || !Data()->Histories) return nullptr;
    // If a day occurs more than once, the last entry counts.
    return Data()->Histories.LastOrDefault([&](const auto& history) { return history->Date == day; });
}

Ref<AllianceActivityDayHistory> AllianceActivityWrapper::GetLastAllianceActiveBonusDay() const {
    const auto day = GetYesterdayHistory();
    const auto& bonuses = StaticData::Current()->AllianceActivity;
    // The server closes a day when its activity is final. Before that, the day gives no bonus.
    if (!day || !day->Closed) return nullptr;
    // The server's settings contain the lowest activity that can give a bonus, `ActivationShutdownPercent`. Check it
    // first, because `bonuses` may contain a bonus for less activity.
    if (day->ActivityPercent < Features()->AllianceActivity->ActivationShutdownPercent) return nullptr;
    // A day that is closed and active enough still gives nothing if the static data has no bonus
    // for it.
    return bonuses && bonuses->GetBonusInfo(*day) ? day : nullptr;
}

// A bonus can be claimed once per day. If yesterday was 9 May and the last claim was for 8 May,
// this returns true. After the claim both dates are 9 May, and it returns false. A player who has
// never claimed a bonus has no date to compare.
bool AllianceActivityWrapper::HasActiveAward() const {
    const auto day = GetLastAllianceActiveBonusDay();
    const auto playerData = UserActivityData();
    return day && (!playerData || !playerData->LastActivatedBonusFromDay ||
                   day->Date > playerData->LastActivatedBonusFromDay->Date);
}

/// The server deletes an alliance `AllianceShutdownDaysDelay` days after the first inactive day.
std::optional<DateTime> AllianceActivityWrapper::GetClanShutdownTime() const {
    const auto lastActivityDate = LastActivityDate();
    if (!Features()->AllianceActivity->RemoveInactiveAllianceEnabled || !lastActivityDate || !GetYesterdayHistory())
        return std::nullopt;
    // With the last activity on 10 May and a delay of 7 days, the first inactive day is 11 May. On
    // 10 May the result is null, and from 11 May on it is 18 May.
    const DateTime firstInactiveDay = lastActivityDate->AddDays(1);
    const bool isActiveToday = firstInactiveDay > Today();
    if (isActiveToday) return std::nullopt;
    return firstInactiveDay.AddDays(Features()->AllianceActivity->AllianceShutdownDaysDelay);
}

// A member counts as active if the feature is off or the date is unknown. With the last activity
// on 10 May and a delay of 3 days, the member is active through 13 May and inactive from 14 May.
bool AllianceActivityWrapper::IsActiveAllianceMember(const AllianceMember& member) const {
    return !IsEnabled() || !member.LastActivityDate ||
           Today() < member.LastActivityDate->AddDays(1 + Features()->AllianceActivity->InactiveUserStatusDelayDays);
}

std::optional<DateTime> AllianceActivityWrapper::GetClanLeaderReelectionTime() const {
    if (!Features()->AllianceActivity->DemotionInactiveLeaderEnabled) return std::nullopt;
    const auto leader = Owner().Alliance().Membership().Members().FirstOrDefault(
        [](const auto& member) { return member->RankId == AllianceMemberRankId::Leader; });
    // An active leader has no deadline. This also covers a disabled feature, because
    // IsActiveAllianceMember() then returns true.
    if (!leader || !leader->LastActivityDate || IsActiveAllianceMember(*leader)) return std::nullopt;
    const DateTime firstInactiveDay = leader->LastActivityDate->AddDays(1);
    // The leader counts as inactive after `InactiveUserStatusDelayDays`, and loses the rank
    // `DemotionInactiveLeaderDelayDays` later.
    return firstInactiveDay.AddDays(Features()->AllianceActivity->InactiveUserStatusDelayDays +
                                    Features()->AllianceActivity->DemotionInactiveLeaderDelayDays);
}

List<int32_t> AllianceActivityWrapper::GetAllianceActiveBonusFilter() const {
    if (Owner().Vip().VipLevel() > 0) return List<int32_t>::New();
    return {static_cast<int32_t>(BlackMarketItemId::VipActivator30MinutesBonus),
            static_cast<int32_t>(BlackMarketItemId::VipActivator60MinutesBonus)};
}

/// Gives the player the reward for the alliance's activity on this day, and stores that the player has claimed it.
/// Returns the data that UndoGiveActivityBonus() needs.
Ref<GiveActivityBonusUndoState> AllianceActivityWrapper::GiveActivityBonus(const Ref<AllianceActivityDayHistory>& day) {
    // `day` must have a bonus, as a day from GetLastAllianceActiveBonusDay() does, because the
    // result of GetBonusInfo() is used directly. Whether the bonus was already claimed isn't
    // checked here.
    auto undoState = New<GiveActivityBonusUndoState>();
    // Clone the prize, because items are removed from it below and the static data must keep the
    // full prize.
    undoState->Reward = StaticData::Current()->AllianceActivity->GetBonusInfo(*day)->Prize->Clone();
    // Remove the items that this player doesn't get. Players without VIP status don't get the items that extend this
    // status.
    if (auto& items = undoState->Reward->BlackMarketItems)
        for (const int32_t itemId : GetAllianceActiveBonusFilter()) items.Remove(itemId);
    // Grant the prize only after the removal. The undo state keeps this reduced prize, so the undo
    // takes back exactly what was given.
    undoState->RewardUndoState = Owner().Shop().GivePrize(*undoState->Reward);
    // This must be a reference, so that an object created on the next line is stored in the
    // player's data.
    auto& playerData = GameData().AllianceData->ActivityData;
    if (!playerData) playerData = New<UserAllianceActivityData>();
    // Save the previous day before it is overwritten. It is null on the player's first claim.
    undoState->LastBonus = playerData->LastActivatedBonusFromDay;
    playerData->LastActivatedBonusFromDay = day;
    OnChanged.Enqueue();
    return undoState;
}

// Call this only after GiveActivityBonus(), which ensures that UserActivityData() isn't null.
// Restoring the previous day, or null, makes the bonus claimable again.
void AllianceActivityWrapper::UndoGiveActivityBonus(const GiveActivityBonusUndoState& state) {
    UserActivityData()->LastActivatedBonusFromDay = state.LastBonus;
    Owner().Shop().UndoGivePrize(*state.RewardUndoState, *state.Reward);
    OnChanged.Enqueue();
}

}
