#include "screens/profile/WisdomContexts.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomCommands.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/profile/WisdomHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(WisdomItemContext, Context,
    FIELD(Bonuses), FIELD(State), FIELD(WaitingForSelected), FIELD(CanActivateBothSkills), FIELD(Price),
    METHOD(OnClick), METHOD(ActivateSecond))
VANTREL_TYPE(WisdomBonusContext, Context, FIELD(Text), FIELD(IsActive))
VANTREL_TYPE(WisdomPopupContext, PopupContextBase,
    FIELD(Description), FIELD(Description2), FIELD(Bonuses), FIELD(IsAvailableToBuy), FIELD(Price), FIELD(OldPrice),
    FIELD(WisdomSale), METHOD(OnClick), METHOD(ClosePopup))
VANTREL_TYPE(WisdomRowContext, Context, FIELD(Masteries), FIELD(Level), FIELD(IsDeveloped), FIELD(IsNextDeveloped))
VANTREL_TYPE(UserWisdomContext, RefreshableContext,
    FIELD(Masteries), FIELD(ScrollIndex), FIELD(ResetVloc), FIELD(Level), FIELD(ProgressValue), FIELD(ProgressLabel))

static Ref<const StaticWisdomSkillsData> Tree() { return StaticData::Current()->WisdomSkillsData; }

/// Returns a text like "+5% construction speed".
static String TextOf(const WisdomSkillBonusInfo& bonus) {
    return Format(bonus.Type == WisdomSkillBonusType::TroopsConsumptionBonus ? "-{0}% {1}" : "+{0}% {1}",
                  bonus.Percents, WisdomHelper::GetWisdomBonusName(bonus.Type));
}

/// Returns the number that the screen shows for a wisdom level. On some servers, players reach a wisdom level when they
/// reach a certain player level. The screen then shows the player level.
static int32_t ShownLevel(int32_t level) {
    return Features()->WisdomSkills->ExperienceInfluenceEnabled ? Tree()->GetUserLevel(level) : level;
}

/// Returns true if the player can buy a skill of this wisdom level before reaching the level. The skills of the first
/// levels aren't for sale.
static bool IsSoldSooner(int32_t level) {
    return level > BuyWisdomSkillCmd::LastLevelNotForSale && Tree()->GetLevel(level)->Price;
}

/// Returns the price in gold for a skill of this level, with the discount.
static int64_t PriceOf(int32_t level) {
    const auto& price = Tree()->GetLevel(level)->Price;
    return price ? std::llround(price->GoldMoney * (100 - Features()->WisdomSkills->Discount) / 100) : 0;
}

/// Each wisdom level offers one or more skills. Returns how many skills the player has from the level of `skillId`.
static int32_t CountOfLevel(const UserReadGuard& user, int32_t skillId) {
    const auto skills = Tree()->GetLevel(Tree()->GetSkillLevel(skillId))->Skills;
    return skills.Where([&](const auto& skill) { return user.Wisdom().IsSkillActive(skill->Id); }).Count();
}

/// The player gets one skill of each level for free, and some servers sell a second one. Returns its price in gold for
/// the level of `skillId`, or 0 if it isn't for sale.
static int64_t PriceOfSecond(int32_t skillId) {
    const int32_t level = Tree()->GetSkillLevel(skillId);
    const bool isSold =
        Features()->WisdomSkills->SecondAbilityIsSaleable && Tree()->GetLevel(level)->Skills.Count() > 1;
    return isSold ? PriceOf(level) : 0;
}

/// Shows the bonuses of a wisdom skill, whether the skill is active, and whether the player can choose or buy it now.
void WisdomItemContext::Set(const UserReadGuard& user, int32_t skillId) {
    _skillId = skillId;
    const auto bonuses = Tree()->GetSkill(skillId)->ProvidedBonuses;
    Bonuses.Set(String::Join("\n", bonuses.Select([](const auto& bonus) { return TextOf(*bonus); })));
    const auto state = WisdomHelper::GetWisdomState(user, skillId);
    const int32_t level = Tree()->GetSkillLevel(skillId);
    const bool hasChosenOnLevel = WisdomHelper::GetLastActiveWisdomLevel(user) >= level;
    State.Set(state);
    const bool hasReachedLevel = state == WisdomState::Researched;
    // One skill of each reached level is free.
    const bool canChooseForFree = hasReachedLevel && !hasChosenOnLevel;
    // The player can reach the next level early by buying one of its skills.
    const bool canBuySooner = state == WisdomState::NotResearched && IsSoldSooner(level);
    // Some servers also sell a second skill of a reached level.
    const bool canBuySecond = Features()->WisdomSkills->SecondAbilityIsSaleable && hasReachedLevel &&
                              hasChosenOnLevel && Tree()->GetLevel(level)->Price;
    WaitingForSelected.Set(canChooseForFree || canBuySooner);
    CanActivateBothSkills.Set(canBuySecond);
    Price.Set(PriceOf(level));
}

/// Chooses this skill, which is free if the player has reached its level. The skill replaces all skills that the player
/// has from this level. If the player hasn't reached the level, opens a popup that explains how to get the skill.
void WisdomItemContext::OnClick() {
    const WisdomState state{State.Value()};
    if (state == WisdomState::Active) return;
    const bool hasReachedLevel = state == WisdomState::Researched;
    if (!hasReachedLevel) return ActivateSecond();  // opens a popup about this skill
    if (WisdomHelper::GetIfPrevWisdomNeeded(AppModel::ReadUser(), _skillId))
        return ShowMessage("popup-masteries-activatePreviousMasteries");
    const auto choice = New<ActivateWisdomSkillCmd>(_skillId);
    const int32_t chosenCount = CountOfLevel(AppModel::ReadUser(), _skillId);
    const auto priceOfSecond = PriceOfSecond(_skillId);
    if (chosenCount > 0)  // the player would lose the chosen skills, and may have paid for them
        Ask(Warning(Localized("popup-masteries-replacesBought", Bonuses.Value())), choice);
    else if (priceOfSecond > 0)  // only the first skill is free, so tell the price of the second
        Ask(Localized("popup-masteries-choose", priceOfSecond, Bonuses.Value()), choice);
    else
        Do(choice);
}

void WisdomItemContext::ActivateSecond() { AppViewModel::Popups()->Open(New<WisdomPopupState>(_skillId)); }

/// Explains how to get this skill, and offers it for sale if possible.
void WisdomPopupContext::Set() {
    const auto user = AppModel::ReadUser();
    const int32_t id = CurrentState()->SelectedTypeId, levelId = Tree()->GetSkillLevel(id);
    const auto level = Tree()->GetLevel(levelId);
    const auto state = WisdomHelper::GetWisdomState(user, id);
    if (!level || state == WisdomState::Active ||
        (state == WisdomState::Researched && !Features()->WisdomSkills->SecondAbilityIsSaleable))
        return ClosePopup();
    const bool isSecond = state == WisdomState::Researched, isLocked = state == WisdomState::Locked;
    const bool isSold = isSecond ? level->Price != nullptr : !isLocked && IsSoldSooner(levelId);
    const bool isOne = level->Skills.Count() < 2;
    if (isSecond)
        Description.SetLocalizedValue("popup-masteryPopup-secondAbilityDescription");
    else if (isLocked)
        Description.SetLocalizedValue(isOne ? "popup-masteryPopup-lockedDescriptionForOneMastery"
                                            : "popup-masteryPopup-lockedDescription");
    else
        Description.SetLocalizedValue(isOne ? "popup-masteryPopup-descriptionForOneMastery"
                                            : "popup-masteryPopup-description");
    const bool isFirst = Tree()->WisdomSkillTree.Keys().All([&](int32_t key) { return key >= user.Wisdom().Level(); });
    if (isSecond)
        Description2.Set("");
    else
        Description2.SetLocalizedValue(
            !isSold || isFirst ? "popup-masteryPopup-levelIsNeeded" : "popup-masteryPopup-levelIsNeededOrBuy",
            ShownLevel(levelId));
    IsAvailableToBuy.Set(isSold);

    WisdomSale.Set(isSold ? Features()->WisdomSkills->Discount : 0);
    OldPrice.Set(level->Price ? static_cast<int64_t>(level->Price->GoldMoney) : 0);
    Price.Set(PriceOf(levelId));
    auto bonuses = List<std::pair<String, bool>>::New();
    for (const auto& skill : level->Skills)
        if (!isSecond || skill->Id == id)
            for (const auto& bonus : skill->ProvidedBonuses)
                bonuses.Add({TextOf(*bonus), !isLocked && skill->Id == id});
    Bonuses->Fill<WisdomBonusContext>(bonuses, [](WisdomBonusContext& row, const auto& bonus) {
        row.Text.Set(bonus.first);
        row.IsActive.Set(bonus.second);
    });
}

void WisdomPopupContext::OnClick() {
    MiniBankHelper::ValidatePurchase(
        {.Price = Resources::FromGoldMoney(static_cast<double>(Price.Value())),
         .OnOkCallback = DoLater(New<BuyWisdomSkillCmd>(CurrentState()->SelectedTypeId)->BlockUi(),
                                {this, &WisdomPopupContext::ClosePopup}),
         .DescriptionText = Localized("popup-masteryPopup-purchaseConfirmation")});
}

/// Shows the skills (`Masteries` in the code) of one wisdom level, and whether the player has reached this level. A
/// line leads to the next level, and its colour shows whether the player has reached that level, too.
void WisdomRowContext::Set(const UserReadGuard& user, int32_t level) {
    Level.Set(ShownLevel(level));
    const auto next =
        WisdomHelper::GetLevelsWithSkills().FirstOrDefault([level](int32_t other) { return other > level; });
    IsDeveloped.Set(user.Wisdom().Level() >= level);
    IsNextDeveloped.Set(next > 0 && user.Wisdom().Level() >= next);
    Masteries->Set(user, Tree()->GetLevel(level)->Skills.Select([](const auto& skill) { return skill->Id; }));
}

void UserWisdomContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Wisdom().OnChanged); }

/// Shows all wisdom levels, and how many wisdom points the player needs for the next one. The first time, scrolls to
/// the highest level from which the player has a skill.
void UserWisdomContext::Refresh(const UserReadGuard& user) {
    if (!Tree() || !Tree()->WisdomSkillTree) return;
    const auto levels = WisdomHelper::GetLevelsWithSkills();
    Masteries->Set(user, levels);
    if (!_hasScrolled) {
        _hasScrolled = true;
        ScrollIndex.Set(std::max(levels.IndexOf(WisdomHelper::GetLastActiveWisdomLevel(user)), 0));
        // `ResetVloc` makes the list scroll to `ScrollIndex`.
        ResetVloc.Set();
    }

    // The player reaches levels by collecting points, or early by buying a skill of the next level. So the player's
    // level can be higher than the one that the points are enough for. The progress bar starts at the points of the
    // lower one.
    const int32_t levelByPoints = WisdomHelper::GetUserWisdomLevel(user);
    const int32_t shownLevel = std::max(levelByPoints, WisdomHelper::GetLastActiveWisdomLevel(user));
    const auto next = Tree()->GetLevel(shownLevel + 1);
    const auto start = Tree()->GetLevel(levelByPoints);
    const int64_t startPoints = start ? start->WisdomPointsToAchieve : 0;
    const int64_t points = user.Wisdom().Points() - startPoints,
                  neededPoints = next ? next->WisdomPointsToAchieve - startPoints : 0;
    Level.Set(shownLevel);
    ProgressValue.Set(next ? static_cast<float>(points) / static_cast<float>(neededPoints) : 1);
    ProgressLabel.Set(next ? Format("{0}/{1}", points, neededPoints) : String(""));
}

}
