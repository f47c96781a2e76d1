#include "screens/alliance/AllianceRewardContexts.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceBonusCommands.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/GiveAllianceActivityBonusCmd.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/Troops.h"
#include "model/config/AllianceActivityStaticData.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AllianceAchievementType.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(AllianceActivityRewardItemContext, Context,
    FIELD(ClanActivityRange), FIELD(ClanActivity), FIELD(IsActive), FIELD(TrophyItems))
VANTREL_TYPE(AllianceActivityRewardFormContext, FormContextBase,
    FIELD(TodayActivityContext), FIELD(YesterdayActivityContext), FIELD(IsTodayActivityExist),
    FIELD(IsYesterdayActivityExist), FIELD(AllianceMembersCount), FIELD(TimerValue), FIELD(DropDownMenu),
    FIELD(RewardItems))
VANTREL_TYPE(AllianceActivityRewardPopupContext, PopupContextRefreshableBase,
    FIELD(AllianceActivityInfo), FIELD(AllianceMembersCount), FIELD(RewardsList), METHOD(OnOk))
VANTREL_TYPE(AllianceAchievementPopupContext, PopupContextRefreshableBase,
    FIELD(Title), FIELD(LevelText), FIELD(DescriptionText), FIELD(CommonRewardCurrent), FIELD(CommonRewardNext),
    FIELD(PersonalReward), FIELD(ProgressTitle), FIELD(ProgressText), FIELD(ProgressValue), FIELD(ShowProgress),
    FIELD(ShowRewardButton), FIELD(TypeId), FIELD(Level), METHOD(GetReward))

/// The members of an active alliance get a daily reward. Returns all possible rewards. They depend on the number of
/// members and on their activity. The list can be empty, but is never null.
static List<Ref<const AllianceActivityBonusInfo>> AllBonuses() {
    const auto& data = StaticData::Current()->AllianceActivity;
    return data && data->BonusInfos ? data->BonusInfos : List<Ref<const AllianceActivityBonusInfo>>::New();
}

/// Returns what the player gets from a reward for the alliance's activity. Some rewards contain items that extend the
/// VIP status. Players without this status don't get them.
static TrophyDataFactory::Trophies GetTrophies(const UserReadGuard& user, const AllianceActivityBonusInfo& bonus) {
    if (!bonus.Prize) return {};
    const auto prize = Clone(bonus.Prize);
    const auto excludedItemIds = user.Alliance().Activity().GetAllianceActiveBonusFilter();
    if (prize->BlackMarketItems && excludedItemIds)
        for (const auto id : excludedItemIds) prize->BlackMarketItems.Remove(id);
    return TrophyDataFactory::Get(user, prize);
}

void AllianceActivityRewardItemContext::Set(const UserReadGuard& user, const State& state) {
    ClanActivityRange.SetLocalizedValue("forms-ClanShutdown-RewardProgramForm-bonusInfo-title-percentrange",
                                        state.BonusInfo->RequiredActivityPercent, state.MaxPercent);
    ClanActivity->Set(*state.BonusInfo);
    IsActive.Set(state.IsActive);
    TrophyItems->Set(GetTrophies(user, *state.BonusInfo));
}

/// Fills the drop-down list with the alliance sizes for which there are different rewards, and selects the size of the
/// player's alliance.
void AllianceActivityRewardFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-ClanShutdown-RewardProgramForm-title");
    _sizes = List<int32_t>::New();
    for (const auto& bonus : AllBonuses())
        if (!_sizes.Contains(bonus->RequiredAllianceSize)) _sizes.Add(bonus->RequiredAllianceSize);
    _sizes.Sort([](int32_t a, int32_t b) { return a < b; });

    const int32_t membersCount = user.Alliance().HasAlliance() ? user.Alliance().Membership().Members().Count() : 0;
    auto texts = List<String>::New();
    int32_t ownIndex = 0;
    for (int32_t i = 0; i < _sizes.Count(); ++i) {
        if (_sizes[i] <= membersCount) ownIndex = i;
        texts.Add(
            i + 1 < _sizes.Count()
                ? Localized("forms-ClanShutdown-RewardProgramForm-dropdown-item-minmax", _sizes[i], _sizes[i + 1] - 1)
                : Localized("forms-ClanShutdown-RewardProgramForm-dropdown-item-infinite", _sizes[i]));
    }
    DropDownMenu->Set(texts, ownIndex);
}

void AllianceActivityRewardFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Activity().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// The activity of an alliance is a percentage, and a higher activity earns a better reward. Returns the rewards for
/// alliances with at least `allianceSize` members. The reward for the lowest activity comes first.
static List<AllianceActivityRewardItemContext::State> GetRewards(int32_t allianceSize) {
    auto items = List<AllianceActivityRewardItemContext::State>::New();
    for (const auto& bonus : AllBonuses())
        if (bonus->RequiredAllianceSize == allianceSize) items.Add({bonus});
    items.Sort([](const auto& a, const auto& b) {
        return a.BonusInfo->RequiredActivityPercent < b.BonusInfo->RequiredActivityPercent;
    });
    // Each reward is for a range of percentages, which ends just before the range of the next reward. If the rewards
    // require 20, 50 and 80 percent, for example, the ranges are 20-49, 50-79 and 80-100.
    for (int32_t i = 0; i + 1 < items.Count(); ++i)
        items[i].MaxPercent = items[i + 1].BonusInfo->RequiredActivityPercent - 1;
    return items;
}

/// Returns true if an alliance with this many members gets the rewards for `sizes[index]`. If `sizes` is [1, 10, 50],
/// for example, the rewards for index 1 are for alliances with 10 to 49 members.
static bool IsSizeOf(int32_t membersCount, const List<int32_t>& sizes, int32_t index) {
    const bool isLargestSize = index + 1 == sizes.Count();
    return membersCount >= sizes[index] && (isLargestSize || membersCount < sizes[index + 1]);
}

/// Shows how active the alliance was today and yesterday, and the rewards for alliances of the selected size. Marks the
/// reward that the player's alliance gets at the moment.
void AllianceActivityRewardFormContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveUnlessMember(user)) return;
    const auto& alliance = user.Alliance();
    const auto& activity = alliance.Activity();
    const auto show = [](const Ref<AllianceActivityDayHistory>& day, AllianceActivityContext& context,
                         BoolProperty& exists) {
        exists.Set(day != nullptr);
        if (day) context.Set(*day);
    };
    show(activity.GetTodayHistory(), *TodayActivityContext, IsTodayActivityExist);
    show(activity.GetYesterdayHistory(), *YesterdayActivityContext, IsYesterdayActivityExist);
    RefreshOnNormalized(user);

    AllianceMembersCount.Set(alliance.HasAlliance() ? alliance.Membership().Members().Count() : 0);
    auto items = List<AllianceActivityRewardItemContext::State>::New();
    const int32_t sizeIndex = DropDownMenu->Index();
    if (sizeIndex < _sizes.Count()) {
        items = GetRewards(_sizes[sizeIndex]);
        const bool isOwnSize = IsSizeOf(AllianceMembersCount, _sizes, sizeIndex);
        const auto percent = activity.Percents();
        for (auto& item : items) {
            const bool isReached =
                percent && *percent >= item.BonusInfo->RequiredActivityPercent && *percent <= item.MaxPercent;
            item.IsActive = isOwnSize && isReached;
        }
    }
    RewardItems->Set(user, items);
}

void AllianceActivityRewardFormContext::RefreshOnNormalized(const UserReadGuard& user) {
    TimerValue.Set(
        FormatHelper::GetDateTimeString(LocationsHelper::GetTimeLeftToNextDay(user), DateFormatModes::Short));
}

void AllianceActivityRewardPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Activity().OnChanged);
}

/// Shows yesterday's activity of the alliance and the reward for it. If there is no reward any more, closes the popup
/// and shows a message.
void AllianceActivityRewardPopupContext::Refresh(const UserReadGuard& user) {
    if (_isClaimed) return;
    const auto day = user.Alliance().Activity().GetLastAllianceActiveBonusDay();
    if (!day) {
        _isClaimed = true;  // closing the popup usually collects the reward, but here there is none
        ClosePopup();
        return ShowMessage("popup-clanShutdown-no-Reward");
    }
    AllianceActivityInfo->Set(*day);
    AllianceMembersCount.Set(day->AllianceSize);
    const auto bonus = StaticData::Current()->AllianceActivity->GetBonusInfo(*day);
    RewardsList->Set(bonus ? GetTrophies(user, *bonus) : TrophyDataFactory::Trophies());
}

/// Collects the reward and returns true. If the player's stores are too small for it, returns false, and a popup asks
/// whether to collect the reward anyway and lose the part that doesn't fit. Also returns false if there is no reward or
/// if this function was already called.
bool AllianceActivityRewardPopupContext::Claim() {
    if (_isClaimed) return false;
    _isClaimed = true;
    if (!AppModel::IsActive()) return false;  // the player is no longer signed in
    const auto day = [] {
        const auto user = AppModel::ReadUser();
        const auto& activity = user.Alliance().Activity();
        return activity.HasActiveAward() ? activity.GetLastAllianceActiveBonusDay() : nullptr;
    }();
    if (!day) {  // midnight has passed, so the reward has expired
        ShowMessage("popup-clanShutdown-no-Reward");
        return false;
    }
    const auto bonus = StaticData::Current()->AllianceActivity->GetBonusInfo(*day);
    const Action<> claim = [cmd = New<GiveAllianceActivityBonusCmd>(day)] { cmd->Execute(); };
    // The reward expires at midnight.
    const auto remainingTime = LocationsHelper::GetTimeLeftToNextDay(AppModel::ReadUser());
    return ResourcesCapacityHelper::TakeReward(bonus ? bonus->Prize : nullptr, claim, remainingTime);
}

void AllianceActivityRewardPopupContext::OnOk() {
    Claim();
    ClosePopup();
}

void AllianceActivityRewardPopupContext::OnClosed() {
    if (Claim()) ShowMessage("popup-clanShutdown-autoClaim-reward");
}

/// Returns the rewards for the whole alliance as several lines of text under a title, or "" if there are none.
static String DescribeBonus(const char* titleKey, const AllianceAchievementBonusInfo* info) {
    if (!info) return "";
    String lines = "";
    const auto addLine = [&](const char* key, double value) {
        if (value > 0) lines = lines + "\n" + Localized(key, value);
    };
    addLine("controls-allianceAchievementBonus-allianceRating", info->BonusAllianceRatingK * 100);
    addLine("controls-allianceAchievementBonus-antigenBonus", info->AntigenBonus);
    addLine("controls-allianceAchievementBonus-attackBonus", info->AttackBonus);
    addLine("controls-allianceAchievementBonus-defenseBonus", info->DefenceBonus);
    addLine("controls-allianceAchievementBonus-influence",
            static_cast<double>(AllianceInfoHelper::ConvertAchievementInfluencePoints(info->InfluencePoints)));
    return lines == "" ? lines : Localized(titleKey) + lines;
}

/// Returns the player's personal reward as text.
static String DescribePersonalReward(const AllianceAchievementBonusInfo& info) {
    String text = Localized("controls-allianceAchievementPopup-personalReward");
    if (info.BonusUserSkillPoints)
        text =
            text + "\n" + Localized("controls-allianceAchievementBonus-skillPointForUser", info.BonusUserSkillPoints);
    if (info.BonusUserTroops && info.BonusUserTroops->CountByType)
        for (const auto& [typeId, count] : info.BonusUserTroops->CountByType) {
            const auto type = StaticData::GetObjectType(typeId);
            text = text + "\n" +
                   Localized("controls-allianceAchievementBonus-userTroopsBonus",
                             Format("{0} × {1}", count, type ? LocalizedText::TextOf(type->Name) : String("")));
        }
    return text;
}

/// Shows how far the alliance has come towards the next level of the achievement.
void AllianceAchievementPopupContext::SetProgress(const AllianceAchievementType& type,
                                                  const AllianceAchievementLevelInfo& nextLevel) {
    const auto value = CurrentState->Value;
    ProgressText.Set(LocalizedText::TextOf(type.TextProgress));
    ProgressTitle.Set(Format("{0}/{1}", value, nextLevel.Value));
    ProgressValue.Set(nextLevel.Value > 0
                          ? std::min(1.0, static_cast<double>(value) / static_cast<double>(nextLevel.Value))
                          : 0);
}

/// Shows an achievement of an alliance and the rewards of the alliance for the current and the next level. If the
/// player can collect a personal reward, also shows this reward, with a button instead of the progress bar.
void AllianceAchievementPopupContext::Refresh(const UserReadGuard& user) {
    const auto& state = *CurrentState;
    const auto type =
        StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(state.AchievementTypeId));
    if (!type) return ClosePopup();
    TypeId.Set(state.AchievementTypeId);
    Level.Set(state.Level);
    const int32_t levelsCount = type->LevelInfos ? type->LevelInfos.Count() : 0;
    const auto currentLevel = type->GetLevelInfo(state.Level), nextLevel = type->GetLevelInfo(state.Level + 1);
    Title.Set(LocalizedText::TextOf(type->TextName));
    LevelText.Set(Format("{0} {1}/{2}", Localized("controls-allianceAchievementPopup-achievementLevel"), state.Level,
                         levelsCount));
    const auto description = LocalizedText::TextOf(nextLevel ? type->TextGoal : type->TextCompleted);
    const auto describedLevel = nextLevel ? nextLevel : currentLevel;
    DescriptionText.Set(describedLevel ? Format(description.ViewOrEmpty(), describedLevel->Value) : String(""));

    const auto personalBonus =
        state.UserCanTakeBonus ? AllianceAchievementHelper::GetActiveBonus(user, state.AchievementTypeId) : nullptr;
    ShowRewardButton.Set(personalBonus != nullptr);
    PersonalReward.Set(personalBonus ? DescribePersonalReward(*personalBonus) : String(""));
    ShowProgress.Set(!personalBonus && nextLevel);
    if (nextLevel) SetProgress(*type, *nextLevel);
    CommonRewardCurrent.Set(DescribeBonus("controls-allianceAchievementPopup-currentReward",
                                          currentLevel ? currentLevel->BonusInfo.Get() : nullptr));
    CommonRewardNext.Set(DescribeBonus("controls-allianceAchievementPopup-commonReward",
                                       nextLevel ? nextLevel->BonusInfo.Get() : nullptr));
}

void AllianceAchievementPopupContext::GetReward() {
    Do(New<AllianceAchievementApplyBonusCmd>(CurrentState->AchievementTypeId)
           ->IfOk([self = Ref(this)] {
               self->CurrentState->ApplyBonusCallback.SafeInvoke();
               self->MarkAsDirty();
           }));
}

}
