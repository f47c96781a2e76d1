#include "screens/vip/DailyRewardTabContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/market/UserDailyRewardData.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(DailyRewardChestItem, Context,
    FIELD(DayNumber), FIELD(ChestKind), FIELD(ChestState), FIELD(Selected), FIELD(IsSpecial), FIELD(IsAnimationNeeded),
    FIELD(SpecialChestImage), FIELD(Timer), FIELD(ChestContentDescription), FIELD(Reward), METHOD(OnClick))
VANTREL_TYPE(DailyRewardTabContext, RefreshableContext,
    FIELD(Chests), FIELD(CurrentWeekNumber), FIELD(WeeksCount), FIELD(PackName), FIELD(PackContent), FIELD(PackReward),
    FIELD(CurrentBanner), FIELD(NextWeekBanner), FIELD(PromoText), FIELD(Weeks))

/// Wisdom points are a second kind of experience. If a reward brings a bonus for both kinds, one icon can show both
/// bonuses. Returns true in this case. On some servers, the wisdom level depends on the player's level, so there is no
/// bonus for wisdom points to show.
static bool AreCombined(const UserPrize& prize) {
    const auto hasEffect = [&](EffectTypeId type) {
        return prize.EffectInfos &&
               prize.EffectInfos.Any([type](const auto& effect) { return effect->TypeId == type; });
    };
    return hasEffect(EffectTypeId::ExperienceBonus) && hasEffect(EffectTypeId::WisdomPointsBonus) &&
           !Features()->WisdomSkills->ExperienceInfluenceEnabled;
}

/// Shows the chest for one day: its content, and when the player gets it. Chests of the kind `Final` have their own
/// pictures.
void DailyRewardChestItem::Set(const UserReadGuard& user, const Params& params) {
    const auto& day = *params.Day;
    _onSelect = params.OnSelect;
    DayNumber.Set(params.Number);
    ChestKind.Set(static_cast<int32_t>(day.Kind) - 1);  // the index of the picture, which starts at 0
    ChestState.Set(params.State);
    IsSpecial.Set(day.IsSpecialDay);
    SpecialChestImage.Set(day.Kind == DailyRewardKind::Final ? day.PictureUrl : String(""));
    Timer->Set(params.AvailableFrom, DateFormatModes::ThreeValues);
    ChestContentDescription.Set(LocalizedText::TextOf(day.Text));
    Reward->Set(TrophyDataFactory::Get(
        user, day.Prize,
        {.ValueFormatRequired = true, .CombinedExperienceAndWisdomBonuses = day.Prize && AreCombined(*day.Prize)}));
}

void DailyRewardChestItem::UpdateSelection(int32_t index) {
    Selected.Set(DayNumber == index + 1);
    IsAnimationNeeded.Set(Selected && ChestState == DailyChestState::EarnedToday &&
                          AppModel::Settings().AnimationEnabled() == SettingState::Enabled);
}

void DailyRewardTabContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.DailyReward().OnChanged); }

void DailyRewardTabContext::Refresh(const UserReadGuard& user) {
    const auto data = StaticData::Current();
    const auto& days = user.DailyReward().GetDailyRewardProgramType() == DailyRewardProgramType::Novice2
                           ? data->DailyRewardData->NoviceProgramPrizeByDay2
                           : data->DailyRewardData->NoviceProgramPrizeByDay;
    const int32_t weekDays = data->LoyaltyProgramWeekDaysCount();
    if (!days || weekDays == 0) return Chests->Clear();

    auto& announcer = *MainSceneManager::Scene()->DailyRewards;
    if (announcer.HasNewReward(user)) {
        _showsNewReward = true;
        announcer.NoteShown(user);
    }
    const auto dates = user.DailyReward().GetPrizeReceivedDates();
    const int32_t earned = user.DailyReward().GetCurrentDay();
    const int32_t weeks = data->LoyaltyProgramWeeksCount();
    // Select the day of the new reward, and show its week. Without a new reward, select the next day. After the last
    // chest of a week, this is the first day of the next week.
    const int32_t shownDay = _showsNewReward ? earned - 1 : std::min(earned, weeks * weekDays - 1);
    const int32_t week = shownDay / weekDays;
    const auto chests = days.Skip(week * weekDays).Take(weekDays);
    CurrentWeekNumber.Set(week + 1);
    WeeksCount.Set(weeks);

    auto items = List<DailyRewardChestItem::Params>::New();
    for (const auto& day : chests) {
        const int32_t index = week * weekDays + items.Count();
        const bool isEarned = index < earned;
        auto state = DailyChestState::NotAvailable;
        if (isEarned) state = DailyChestState::Earned;
        if (_showsNewReward && index == earned - 1) state = DailyChestState::EarnedToday;
        items.Add({day,
                   items.Count() + 1,
                   state,
                   isEarned || dates.IsNullOrEmpty() ? std::nullopt
                                                     : std::optional(dates.Last().Date().AddDays(index - earned + 1)),
                   {this, &DailyRewardTabContext::Select}});
    }
    Chests->Set(user, items);
    Select(shownDay % weekDays);

    const auto& settings = *Features()->DailyReward;
    const auto last = chests.IsNullOrEmpty() ? nullptr : chests.Last();
    const double gold = last && last->Prize && last->Prize->Resources ? last->Prize->Resources->GoldMoney : 0;
    const bool isShown = gold > 0 && (!settings.Enabled || settings.AdditionGoldRewardEndingEvery5Day != 0);
    PackReward.Set(isShown ? Format("{0}", gold) : String(""));
    CurrentBanner.Set(last ? last->PictureUrl : String(""));
    const auto next = week + 1 < weeks ? days.Skip((week + 2) * weekDays - 1).FirstOrDefault() : nullptr;
    NextWeekBanner.Set(next ? next->PictureUrl : String(""));
    SetTexts(user, earned == (week + 1) * weekDays);
}

/// Sets the texts about the current week and the following ones. There are several programs of daily rewards, for
/// example `Novice2`, and each has its own texts. If the player has all chests of this week, also announces the next
/// week.
void DailyRewardTabContext::SetTexts(const UserReadGuard& user, bool isWeekCompleted) {
    const auto program = user.DailyReward().GetDailyRewardProgramType();
    const auto programName = program ? vantrel::ToString(*program) : String("");
    const auto getKey = [programName](const char* subject, int32_t week) {
        return "controls-dailyRewardTab-" + Format("type{0}-{1}-week-{2}", programName, subject, week);
    };
    const auto getWeekName = [&](int32_t week) { return Localized(getKey("packName", week)); };
    PackName.SetLocalizedValue(getKey("packCallToAction", CurrentWeekNumber), getWeekName(CurrentWeekNumber));
    PackContent.SetLocalizedValue(getKey("packReward", CurrentWeekNumber));
    auto nextWeeks = List<String>::New();
    for (int32_t week = CurrentWeekNumber + 1; week <= WeeksCount; ++week) nextWeeks.Add(getWeekName(week));
    Weeks.Set(String::Join("\n", nextWeeks));
    if (!isWeekCompleted)
        PromoText.Set("");
    else if (nextWeeks.Count() == 0)
        PromoText.SetLocalizedValue("controls-dailyRewardTab-congratulations");
    else
        PromoText.SetLocalizedValue("controls-dailyRewardTab-nextWeekCTA", nextWeeks[0]);
}

void DailyRewardTabContext::Select(int32_t index) {
    for (int32_t i = 0; i < Chests->Count(); ++i) (*Chests)[i]->UpdateSelection(index);
}

}
