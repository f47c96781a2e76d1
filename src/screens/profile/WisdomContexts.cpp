#include "screens/profile/WisdomContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomCommands.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(WisdomItemContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Forms.UserInfo.WisdomItemContext",
             FIELD(Bonuses), FIELD(State), METHOD(OnClick))
VANTREL_TYPE(WisdomRowContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Forms.UserInfo.WisdomRowContext",
             FIELD(Masteries), FIELD(Level), FIELD(IsDeveloped))
VANTREL_TYPE(UserWisdomContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.UserInfo.UserWisdomContext",
             FIELD(Masteries), FIELD(Level), FIELD(ProgressValue), FIELD(ProgressLabel))

static Ref<const StaticWisdomSkillsData> Tree() { return StaticData::Current()->WisdomSkillsData; }

/// "+5% construction speed"
static String TextOf(const WisdomSkillBonusInfo& bonus) {
    const auto type = ToString(bonus.Type);
    const auto name = "forms-userInfo-masteries-bonusType-" + type.Substring(0, 1).ToLower() + type.Substring(1);
    return Format(bonus.Type == WisdomSkillBonusType::TroopsConsumptionBonus ? "-{0}% {1}" : "+{0}% {1}",
                  bonus.Percents, Localizer::Instance()->Localize(name));
}

void WisdomItemContext::Set(const UserReadGuard& user, int32_t skillId) {
    _skillId = skillId;
    const auto bonuses = Tree()->GetSkill(skillId)->ProvidedBonuses;
    Bonuses.Set(String::Join("\n", bonuses.Select([](const auto& bonus) { return TextOf(*bonus); })));
    const bool isReached = user.Wisdom().Level() >= Tree()->GetSkillLevel(skillId);
    State.Set(static_cast<int32_t>(user.Wisdom().IsSkillActive(skillId) ? ResearchState::Active
                                   : isReached                          ? ResearchState::Researched
                                                                        : ResearchState::Locked));
}

/// Levels are chosen from the first one on.
static bool IsPreviousLevelChosen(const UserReadGuard& user, int32_t level) {
    while (--level > 0) {
        const auto previous = Tree()->GetLevel(level);
        if (previous && previous->Skills && previous->Skills.Count() > 0)
            return user.Wisdom().IsSkillLevelActive(level);
    }
    return true;
}

void WisdomItemContext::OnClick() {
    if (State != static_cast<int32_t>(ResearchState::Researched)) return;
    if (IsPreviousLevelChosen(AppModel::ReadUserOrUseCurrent(), Tree()->GetSkillLevel(_skillId)))
        New<ActivateWisdomSkillCmd>(_skillId)->Execute();
    else
        AppViewModel::Dialogs()->OpenMessageBox(
            Localizer::Instance()->Localize("popup-masteries-activatePreviousMasteries"));
}

void WisdomRowContext::Set(const UserReadGuard& user, int32_t level) {
    const bool followsExperience = AppModel::Settings().Features()->WisdomSkills->ExperienceInfluenceEnabled;
    Level.Set(followsExperience ? Tree()->GetUserLevel(level) : level);
    IsDeveloped.Set(user.Wisdom().Level() >= level);
    Masteries->Set(user, Tree()->GetLevel(level)->Skills.Select([](const auto& skill) { return skill->Id; }));
}

void UserWisdomContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Wisdom().OnChanged); }

void UserWisdomContext::Refresh(const UserReadGuard& user) {
    if (!Tree() || !Tree()->WisdomSkillTree) return;
    auto levels = List<int32_t>::New();
    for (const auto& level : Tree()->WisdomSkillTree)
        if (level.Value->Skills && level.Value->Skills.Count() > 0) levels.Add(level.Key);
    Masteries->Set(user, levels.OrderBy([](int32_t level) { return level; }));

    int32_t reached = 0;
    auto next = Tree()->GetLevel(1);
    for (; next && user.Wisdom().Points() >= next->WisdomPointsToAchieve; next = Tree()->GetLevel(reached + 1))
        ++reached;
    const auto current = Tree()->GetLevel(reached);
    const int64_t start = current ? current->WisdomPointsToAchieve : 0;
    const int64_t has = user.Wisdom().Points() - start, needs = next ? next->WisdomPointsToAchieve - start : 0;
    Level.Set(reached);
    ProgressValue.Set(next ? static_cast<float>(has) / static_cast<float>(needs) : 1);
    ProgressLabel.Set(next ? Format("{0}/{1}", has, needs) : String(""));
}

}
