/*
 * Fills two VIP views: the list of all levels with their bonuses, and the popup for a newly
 * reached level. Both get their bonus rows from `VipStatusBonusItemContext::GetAll`, which reads a
 * level's numbers through the table `BonusKinds`. `Refresh` rebuilds the level list from the
 * static data and the player's VIP state. A tap on a level comes back through the callback in its
 * `Params` to `OpenLevel`, and `ShowOpenLevel` then copies the choice into the items. The popup
 * can lead to the list with the current level expanded.
 */
#include "screens/vip/VipLevelsContext.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/vip/VipItemsHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(VipStatusBonusItemContext, Context, FIELD(Picture), FIELD(Explanation), FIELD(BonusCounter))
VANTREL_TYPE(VipStatusLevelItemContext, Context,
    FIELD(Level), FIELD(CurrentLevel), FIELD(AchievedLevel), FIELD(LevelWithPoints), FIELD(NotEnoughPoints),
    FIELD(ShowBonuses), FIELD(Bonuses), METHOD(OnItemClickHandler))
VANTREL_TYPE(VipStatusExplanationContext, FormContextBase,
    FIELD(VipStatusLevels), FIELD(ScrollToIndex), FIELD(Trigger), FIELD(VipStatusActive), FIELD(CanActivate),
    FIELD(MaxLevelAchieved), FIELD(StatusActivationTime), METHOD(GetPointsHandler), METHOD(ActivateStatusHandler))
VANTREL_TYPE(VipLevelUpContext, PopupContextBase,
    FIELD(LevelText), FIELD(Text), FIELD(Bonuses), METHOD(OnClose),
    METHOD(ExplanationVipStatusCurrentLevelClickHandler))

namespace {

// Describes how to show one numeric bonus. The type of the field selects the constructor, so
// exactly one of `Part` and `Count` is set. It also selects the default format: a percentage for
// `double`, a plain number for `int32_t`. An entry can pass its own format instead.
struct BonusKind {
    double VipLevelInfo::*Part = nullptr;
    int32_t VipLevelInfo::*Count = nullptr;
    const char* Picture;
    const char* Explanation;
    const char* Format;  // {1} is the word for minutes

    constexpr BonusKind(double VipLevelInfo::*part, const char* picture, const char* explanation,
                        const char* format = "+{0}%")
        : Part(part), Picture(picture), Explanation(explanation), Format(format) {}
    constexpr BonusKind(int32_t VipLevelInfo::*count, const char* picture, const char* explanation,
                        const char* format = "+{0}")
        : Count(count), Picture(picture), Explanation(explanation), Format(format) {}
    // Drops the decimals of a `double` without scaling it: 12.5 becomes 12 and is shown as "+12%".
    // A bonus of 0.5 becomes 0, so `GetAll` leaves it out.
    int32_t ValueOf(const VipLevelInfo& level) const { return Part ? static_cast<int32_t>(level.*Part) : level.*Count; }
};

using Info = VipLevelInfo;
// The order of the entries is the order of the rows in both views.
constexpr BonusKind BonusKinds[] = {
    {&Info::CapacityBonus, "Rewards/Raids", "forms_formVipBonusItemControl_capacity"},
    {&Info::CaravanCapacityBonus, "Places/Market", "forms_formVipBonusItemControl_caravan", "+{0}%"},
    {&Info::TitaniteProductionAcceleration, "Rewards/MoreTitanite", "forms_formVipBonusItemControl_titanium"},
    {&Info::UraniumProductionAcceleration, "Rewards/MoreUranium", "forms_formVipBonusItemControl_uranium"},
    {&Info::CreditsProductionAcceleration, "Rewards/MoreMoney", "forms_formVipBonusItemControl_credits"},
    {&Info::AttackBonus, "Rewards/Attack", "forms_formVipBonusItemControl_attack"},
    {&Info::DefenceBonus, "Rewards/Defence", "forms_formVipBonusItemControl_defence"},
    {&Info::SpeedBonus, "Rewards/MarchTime", "forms_formVipBonusItemControl_speed"},
    {&Info::DynamicMineSpeedBonus, "Rewards/Mining", "forms_formVipBonusItemControl_raidSpeed"},
    {&Info::DailyQuestCountBonus, "Rewards/Quests", "forms_formVipBonusItemControl_dailyDailyQuestCount"},
    {&Info::AllianceQuestCountBonus, "Places/Alliance", "forms_formVipBonusItemControl_dailyAllianceQuestCount"},
    {&Info::VipQuestCountBonus, "Rewards/Vip", "forms_formVipBonusItemControl_dailyVipQuestCount"},
    {&Info::GeneralSpeedBoostToMonster, "Map/Monster", "forms-formVipBonusItemControl-generalSpeedBoostToMonster",
     "-{0}%"},
    {&Info::FreeBoostMinutesDelta, "Rewards/Time", "forms-vip-FreeBoost", "{0} {1}"},
    {&Info::AttackBonusOnCities, "Map/City", "forms-vip-AllianceCitiesOffenceBonus"},
    {&Info::AttackBonusOnTowers, "Map/Tower", "forms-vip-TowersOffenceBonus"},
    {&Info::DefenceBonusOnDynamicMines, "Map/Deposit2", "forms-vip-DynamicMinesDevenceBonus"},
    {&Info::DefenceBonusOnSector, "Rewards/BaseDefence", "forms-vip-SectorDefenceBonus"},
};
}

/// Returns the bonuses that a VIP level brings, with their strength. Bonuses that the level doesn't have are left out.
List<VipStatusBonusItemContext::Params> VipStatusBonusItemContext::GetAll(const VipLevelInfo& level) {
    auto bonuses = List<Params>::New();
    const auto minutes = Localized("forms-vip-minutes");
    // `minutes` is passed for every kind, but only a format with {1} uses it. With "{0} {1}", a
    // value of 20 gives "20" and the word for minutes.
    for (const auto& kind : BonusKinds)
        if (const int32_t value = kind.ValueOf(level); value > 0)
            bonuses.Add({kind.Picture, kind.Explanation, Format(kind.Format, value, minutes)});
    // The following bonuses are either on or off, so they have no number.
    if (level.DailyQuestAutoCompletionEnabled)
        bonuses.Add({"Done",
                     level.AllianceQuestAutoCompletionEnabled
                         ? "forms_formVipBonusItemControl_dailyVipQuestAutocomplete_ally"
                         : "forms_formVipBonusItemControl_dailyVipQuestAutocomplete",
                     ""});
    bonuses.Add({"Places/Mail", "forms_formVipBonusItemControl_chat", ""});  // each VIP level has this bonus
    return bonuses;
}

// `Explanation` arrives as a text key and is translated here, while `Counter` is already finished
// text, or "" for a bonus without a number.
void VipStatusBonusItemContext::Set(const Params& params) {
    Picture.Set(params.Picture);
    Explanation.SetLocalizedValue(params.Explanation);
    BonusCounter.Set(params.Counter);
}

/// Shows a VIP level with its bonuses, and how many points the player still needs for it.
void VipStatusLevelItemContext::Set(const Params& params) {
    const auto& level = *params.Level;
    _onClick = params.OnClick;
    Level.Set(level.Level);
    CurrentLevel.Set(level.Level == params.CurrentLevel);
    // With a player at level 3, levels 1 to 3 are achieved, but only level 3 is the current one.
    AchievedLevel.Set(level.Level <= params.CurrentLevel);
    LevelWithPoints.Set(Localized("forms-vipStatus-bonusInfo-levelTilteLabel", level.PointsToGet));
    // For a level at 500 points, a player with 420 sees that 80 are missing. From 500 points on,
    // the text is empty.
    NotEnoughPoints.Set(
        params.Points < level.PointsToGet
            ? Localized("forms-vipStatus-bonusInfo-leftPointsToAchieveLevel", level.PointsToGet - params.Points)
            : String(""));
    Bonuses->Set(VipStatusBonusItemContext::GetAll(level));
}

// The items matter too, because during an active status `CanActivate` depends on whether the
// player owns an activator.
void VipStatusExplanationContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Vip().VipLevelChanged);
}

/// Lists all VIP levels, and shows how long the player's VIP status is still active. If the screen was opened with
/// `BonusesOpen`, expands the player's current level.
void VipStatusExplanationContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-vipStatusExplanation-headerTitle");
    const auto& vip = user.Vip();
    // Levels can be left out here, so a position in the list doesn't tell the level number. Since
    // each listed level is above 0, `_openLevel` can use 0 for "none".
    const auto levels = StaticData::Current()->VipData->VipLevels.Where(
        [](const auto& each) { return each->Level > 0 && each->PointsToGet > 0; });
    VipStatusLevels->Set(levels.Select([&](const auto& each) {
        return VipStatusLevelItemContext::Params{
            each, vip.VipLevel(), vip.VipPoints(), {this, &VipStatusExplanationContext::OpenLevel}};
    }));
    // Expand the current level only once. Before the next refresh, the player may have expanded another level.
    auto& mustOpenBonuses = NotEmptyState()->BonusesOpen;
    // For a player at level 0 this expands nothing.
    if (mustOpenBonuses) _openLevel = vip.VipLevel();
    // This is a reference, so the flag is cleared in the form's state itself and later refreshes
    // see it as false.
    mustOpenBonuses = false;
    // Must follow `VipStatusLevels->Set`, because the items' own `Set` doesn't touch
    // `ShowBonuses`.
    ShowOpenLevel();
    const auto active = vip.ActiveState();
    VipStatusActive.Set(active != nullptr);
    CanActivate.Set(VipItemsHelper::CanActivateStatus(user));
    // True if no listed level is above the player's, which also holds for an empty list.
    MaxLevelAchieved.Set(!levels.Any([&](const auto& each) { return each->Level > vip.VipLevel(); }));
    StatusActivationTime->Set(active ? std::optional(active->EndTime) : std::nullopt, DateFormatModes::ThreeValues,
                              {.IgnoreWeeks = true}, {this, &VipStatusExplanationContext::MarkAsDirty});
}

// Expands the tapped level and collapses the one open before. A second tap on the same level
// collapses it: with level 3 open, a tap on 3 sets 0, and a tap on 5 sets 5.
void VipStatusExplanationContext::OpenLevel(int32_t level) {
    _openLevel = level == _openLevel ? 0 : level;
    ShowOpenLevel();
    // Comes last, when the flags and `ScrollToIndex` already have their new values. `Refresh`
    // calls `ShowOpenLevel` directly and so doesn't set the trigger.
    Trigger.Set();
}

void VipStatusExplanationContext::ShowOpenLevel() {
    for (int32_t i = 0; i < VipStatusLevels->Count(); ++i) {
        const auto level = (*VipStatusLevels)[i];
        level->ShowBonuses.Set(level->Level == _openLevel);
        // Takes the position in the list, not the level. If no level is open, the old index stays.
        if (level->ShowBonuses) ScrollToIndex.Set(i);
    }
}

void VipStatusExplanationContext::GetPointsHandler() { VipItemsHelper::GetPoints(); }

void VipStatusExplanationContext::ActivateStatusHandler() { VipItemsHelper::ActivateStatus(); }

void VipLevelUpContext::Set() {
    // The state must carry a level. `MainSceneVipContext` ensures this by queuing the popup only
    // if it has found the data of the level.
    const auto& level = *CurrentState()->Level;
    LevelText.SetLocalizedValue("forms-common-level", level.Level);
    Text.Set(Localized("popup-vipLevelUp-text", level.PointsToGet, level.Level));
    Bonuses->Set(VipStatusBonusItemContext::GetAll(level));
}

void VipLevelUpContext::ExplanationVipStatusCurrentLevelClickHandler() {
    CloseInNextFrame();
    // The flag makes `Refresh` expand the level that the player has at that moment, which can
    // differ from the one in the popup.
    AppViewModel::Forms()->Open(New<VipStatusExplanationState>(/*bonusesOpen=*/true));
}

}
