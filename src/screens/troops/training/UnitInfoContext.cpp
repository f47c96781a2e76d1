#include "screens/troops/training/UnitInfoContext.h"

#include "base/Register.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsTypeInfoHelper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(UnitDescriptionContext, Context,
    FIELD(CurrentId), FIELD(TroopCategoryId), FIELD(TroopType), FIELD(UnitPurpose), FIELD(FullDescription),
    FIELD(Level), FIELD(ShowOpenTechButton), FIELD(UpgradeButtonVisible), FIELD(AbilitiesDescriptions),
    METHOD(OnOpenTechnology), METHOD(OnOpenScientificCenter))
VANTREL_TYPE(UnitInfoContext, FormContextBase,
    FIELD(DescriptionContext), FIELD(ParametersContext), FIELD(RequiredObjectsContext), FIELD(RankInfoContext),
    FIELD(DefaultContext), FIELD(BlackMarketContext), FIELD(ShowDefaultContext), FIELD(ShowBlackMarketContext))

/// Returns a technology that these troops require, or 0 if they require none. If there are several, returns the last
/// one in the configuration. A button opens the technology tree at this technology.
static int32_t RequiredTechnologyOf(const SceneObjectType& type) {
    if (!type.SaleableInfo || !type.SaleableInfo->RequiredObjects) return 0;
    const auto technology = type.SaleableInfo->RequiredObjects.LastOrDefault([](const auto& required) {
        const auto requiredType = StaticData::GetObjectType(required->TypeId);
        return requiredType && requiredType->IsTechnology();
    });
    return technology ? technology->TypeId : 0;
}

/// Returns true if the player has researched all technologies that this troop type requires.
static bool HasRequiredTechnologies(const UserReadGuard& user, const SceneObjectType& type) {
    const auto& required = type.SaleableInfo ? type.SaleableInfo->RequiredObjects : nullptr;
    return !required || required.All([&](const auto& each) {
        const auto requiredType = StaticData::GetObjectType(each->TypeId);
        return !requiredType || !requiredType->IsTechnology() ||
               user.Technologies().HasActiveTechnology(each->TypeId);
    });
}

/// Describes a troop type: its purpose, its technology level and its special abilities. The technologies of other
/// players aren't known, so their troops have no level.
void UnitDescriptionContext::Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type,
                                 TroopsOwnerType owner) {
    const auto& info = *type->TroopsInfo;
    const bool isOwn = owner == TroopsOwnerType::Own;
    _technology = isOwn ? TroopsHelper::GetTroopTech(user, type->Id) : nullptr;
    _requiredTechnologyId = RequiredTechnologyOf(*type);
    CurrentId.Set(type->Id);
    TroopCategoryId.Set(TroopsItemHelper::GetTroopType(type->Id));
    TroopType.Set(TroopsTypeInfoHelper::GetUnitGroupString(info.KindId, info.GroupId));
    UnitPurpose.Set(TroopsTypeInfoHelper::GetUnitKind(info));
    FullDescription.Set(LocalizedText::TextOf(type->Description));
    if (_technology)
        Level.SetLocalizedValue("forms-unitInfo-level",
                                Format("{0}/{1}", _technology->Level(), _technology->MaxLevel()));
    else
        Level.Set("");
    // This button opens the technology that improves these troops. Show it only if the player can raise this
    // technology.
    ShowOpenTechButton.Set(_technology && _technology->Level() < _technology->MaxLevel() &&
                           HasRequiredTechnologies(user, *type));
    // This button opens the technology tree at a technology that these troops require.
    UpgradeButtonVisible.Set(isOwn && _requiredTechnologyId > 0);

    const auto& all = StaticData::Current()->FutureUnitsAbilities();
    const auto abilities = all ? all.GetValueOrDefault(type->Id) : nullptr;
    auto texts = List<UnitParameterContext::State>::New();
    if (abilities)
        for (const int32_t id : abilities)
            texts.Add({"", Localized(Format("forms-unitInfo-futureAbilityDescription-{0}", id))});
    AbilitiesDescriptions->Set(texts);
}

void UnitDescriptionContext::OnOpenTechnology() {
    if (_technology)
        AppViewModel::Forms()->Open(New<TechInfoState>(_technology->TypeId, /*openPreviousAfterResearch=*/false));
}

void UnitDescriptionContext::OnOpenScientificCenter() {
    const auto state = New<ScientificCenterState>(ScientificCenterTab::TechTree1);
    state->WantedTechnologyId = _requiredTechnologyId;
    AppViewModel::Forms()->Open(state);
}

/// Refreshes the screen when the troops become available or unavailable, or when their power changes.
void UnitInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (const auto sold = user.Buying().GetBuyingObject(NotEmptyState()->UnitType))
        Subscriber.Enable(sold->Buyable().OnChanged);
}

/// Shows a troop type, and lets the player train or buy it if all requirements are met.
void UnitInfoContext::Refresh(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    const auto& type = state->UnitType;
    TitleText.SetLocalizedValue("forms-unitInfo-headerUnitText", LocalizedText::TextOf(type->Name));
    if (state->OwnerType == TroopsOwnerType::Own)
        RequiredObjectsContext->Set(user, type, state->Source);
    else
        RequiredObjectsContext->Clear();
    ParametersContext->Set(user, *state);
    DescriptionContext->Set(user, type, state->OwnerType);
    RankInfoContext->Set(type, New<UnitRankInfoProvider>(/*showBattleExp=*/true), state->OwnerType);

    const bool isForTraining = state->Source == UnitSource::Default || state->Source == UnitSource::Quest;
    const bool canBuy = RequiredObjectsContext->Mode() == UnitInfoFormMode::CanBuy;
    ShowBlackMarketContext.Set(canBuy && state->Source == UnitSource::BlackMarket);
    BlackMarketContext->Set(ShowBlackMarketContext ? type : nullptr);
    ShowDefaultContext.Set(canBuy && isForTraining);
    DefaultContext->SetByQuest(state->Source == UnitSource::Quest);
    DefaultContext->Set(ShowDefaultContext ? type : nullptr);
}

}
