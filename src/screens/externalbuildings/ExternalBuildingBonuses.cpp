#include "screens/externalbuildings/ExternalBuildingBonuses.h"

#include "base/Register.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingLevelBonusContext, Context, FIELD(Text), FIELD(Resources))
VANTREL_TYPE(ExternalBuildingBonusesContext, Context,
    FIELD(CurrentBonus), FIELD(NextBonus), FIELD(IsMaxLevel), FIELD(IsFirstLevel), FIELD(IsAvailable),
    METHOD(OnMoreInformationClick))
VANTREL_TYPE(ExternalBuildingLevelInfoItemContext, Context, FIELD(Level), FIELD(IsCurrentLevel), FIELD(Bonus))
VANTREL_TYPE(ExternalBuildingLevelsInfoContext, FormContextBase, FIELD(LevelInfos))

/// Returns a text like "Infantry +5%, Artillery +5%". One percentage for each group of troops is enough: an outpost
/// improves only one of speed, attack and defence, and all troops of a group get the same bonus.
static String DescribeTroops(const ExternalBuildingTroopsBonus& bonus) {
    auto percentByGroup = Dictionary<TroopsGroupId, int32_t>::New();
    for (const auto& part : {bonus.SpeedBonus, bonus.AttackBonus, bonus.DefenceBonus})
        if (part)
            for (const auto& [troops, percent] : part)
                if (const auto group = TroopsTypeIdExtensions::GetGroupId(troops)) {
                    // Some groups have a variant, for example `Infantry2` is a variant of `Infantry`. Both are shown as
                    // one group.
                    const auto regularGroup = TroopsTypeIdExtensions::ToRegular(*group);
                    if (!percentByGroup.ContainsKey(regularGroup)) percentByGroup.Add(regularGroup, percent);
                }
    auto texts = List<String>::New();
    for (const auto& [group, percent] : percentByGroup)
        texts.Add(Format("{0} +{1}%", Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(group)), percent));
    return String::Join(", ", texts);
}

/// Each type of bonus has its own text.
void ExternalBuildingLevelBonusContext::Set(const UserReadGuard& user,
                                            const Ref<const ExternalBuildingLevelInfo>& level) {
    using enum ExternalBuildingBonusType;
    if (!level) {
        Text.Set("");
        return Resources->Set(nullptr);
    }
    const auto bonus = ExternalBuildingsHelper::GetLevelParams(user, *level);
    const auto type = bonus.BonusType;
    const auto textKey = Format("controls-externalBuildingBonus-{0}", type);
    Resources->Set(type == Resource ? level->Resources : nullptr);
    if (type == TroopsAttack || type == TroopsDefence || type == TroopsSpeed)
        Text.SetLocalizedValue(textKey, DescribeTroops(*level->TroopsBonus));
    else if (type == Items)
        Text.SetLocalizedValue(textKey, bonus.TrophyParams->Name, bonus.SecondValue);
    else
        Text.SetLocalizedValue(textKey, bonus.Value, bonus.SecondValue);
}

/// Shows the bonuses of this level and of the next one. `level` is 0 if the outpost isn't built yet. `isBonusAvailable`
/// is false if the outpost is broken, because it then gives no bonus until it is repaired.
void ExternalBuildingBonusesContext::Set(const UserReadGuard& user, ExternalBuildingTypeId type, int32_t level,
                                         bool isBonusAvailable) {
    _type = type;
    const auto info = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(type);
    IsAvailable.Set(isBonusAvailable);
    IsFirstLevel.Set(level == 0);
    IsMaxLevel.Set(level >= info->LevelsCount());
    CurrentBonus->Set(user, info->GetLevelInfo(level));
    NextBonus->Set(user, info->GetLevelInfo(level + 1));
}

void ExternalBuildingBonusesContext::OnMoreInformationClick() {
    AppViewModel::Forms()->Open(New<ExternalBuildingLevelsInfoState>(_type));
}

void ExternalBuildingLevelInfoItemContext::Set(const UserReadGuard& user, const State& state) {
    Level.Set(state.Level);
    IsCurrentLevel.Set(state.IsCurrent);
    Bonus->Set(user, state.Info);
}

void ExternalBuildingLevelsInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
}

/// Lists all levels of the outpost with their bonuses.
void ExternalBuildingLevelsInfoContext::Refresh(const UserReadGuard& user) {
    const auto type =
        CurrentState ? StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(CurrentState->Type) : nullptr;
    if (!type) return;
    TitleText.Set(LocalizedText::TextOf(type->Name));
    const auto building = ExternalBuildingsHelper::FindBuilding(user, CurrentState->Type);
    const int32_t currentLevel = building ? building->ConstructionInfo->Level : 0;
    auto levels = List<ExternalBuildingLevelInfoItemContext::State>::New();
    for (int32_t level = 1; level <= type->LevelsCount(); ++level)
        levels.Add({type->GetLevelInfo(level), level, level == currentLevel});
    LevelInfos->Set(user, levels);
}

}
