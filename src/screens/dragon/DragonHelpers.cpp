#include "screens/dragon/DragonHelpers.h"

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/FeatureStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("DragonHelpers");

/// Returns a negative number if `first` comes before `second`. VIP abilities come first, then abilities with a higher
/// level, and then abilities with a higher id. Unknown types (null) are last.
template <class Level>
static int32_t CompareTypes(const Ref<const AbilityType>& first, const Ref<const AbilityType>& second,
                            const Level& getLevel) {
    if (!first || !second) {
        Log.Error("Dragon ability type is null");
        return !first - !second;  // 1 if only `first` is null, -1 if only `second` is null
    }
    const auto isVip = [](const AbilityType& type) { return type.GroupId == AbilityGroupId::Vip; };
    if (isVip(*first) != isVip(*second)) return isVip(*first) ? -1 : 1;
    const int32_t levelDifference = getLevel(*second) - getLevel(*first);
    return levelDifference != 0 ? levelDifference : second->Id - first->Id;
}

int32_t DragonHelpers::DragonAbilitiesComparer(const Ref<Ability>& first, const Ref<Ability>& second) {
    if (first == second) return 0;
    if (!first || !second) return !first - !second;
    return CompareTypes(first->AbilityType(), second->AbilityType(),
                        [&](const AbilityType& type) { return (type.Id == first->TypeId ? first : second)->Level(); });
}

/// Uses the levels of the activation, because a later improvement has no effect until the next one.
int32_t DragonHelpers::ActivationSelectionDragonAbilitiesComparer(const UserReadGuard& user, int32_t first,
                                                                  int32_t second) {
    const auto& dragon = user.Dragon();
    return CompareTypes(DragonWrapper::GetAbilityType(first), DragonWrapper::GetAbilityType(second),
                        [&](const AbilityType& type) {
                            const auto& active = dragon.Data().SelectedAbilitiesLevelById;
                            if (dragon.IsActive()) return active ? active.GetValueOrDefault(type.Id) : 0;
                            const auto ability = dragon.GetAbility(type.Id);
                            return ability ? ability->Level() : 0;
                        });
}

void DragonHelpers::OpenDragon(DragonTab tab) {
    AppViewModel::Forms()->Open(FormType::DragonInfoForm, FormNavigation::OpenTab(tab));
}

void DragonHelpers::OpenSelectAbilitiesForm() {
    if (!AppModel::ReadUser().Dragon().GetActivatableAbilities(/*checkIfHidden=*/true).IsNullOrEmpty())
        return AppViewModel::Forms()->Open(New<DragonAbilitiesSelectState>());
    Ask(Localized("popup-dragonInfo-noAbilitiesGoToTree"), [] { OpenDragon(DragonTab::AbilitiesTree); });
}

/// Returns the resource that an ability with this effect gives immediately, or null if the effect gives no resource.
static std::optional<ResourceTypeId> FindGivenResource(AbilityEffectTypeId effect) {
    switch (effect) {
    case AbilityEffectTypeId::MoneyInstantly: return ResourceTypeId::Money;
    case AbilityEffectTypeId::TitaniteInstantly: return ResourceTypeId::Titanite;
    case AbilityEffectTypeId::UraniumInstantly: return ResourceTypeId::Uranium;
    default: return {};
    }
}

List<LostResourcesParams> DragonHelpers::CheckStoreCapacity(const UserReadGuard& user,
                                                            const List<Ref<Ability>>& abilities) {
    const auto& limits = user.Resources().ResourcesLimit;
    auto lost = List<LostResourcesParams>::New();
    if (Features()->Resources->IncomingLimitDisabled) return lost;
    for (const auto& ability : abilities) {
        const auto type = ability->AbilityType();
        const auto level = type ? type->GetLevelInfo(ability->Level()) : nullptr;
        if (!level || !level->Bonus || !limits) continue;
        const auto resource = FindGivenResource(type->EffectTypeId);
        if (!resource) continue;
        const double given = std::floor(level->Bonus->EffectValue);
        const double excess = user.Resources().Raw()->FromType(*resource) + given - limits->FromType(*resource);
        if (given < 1 || excess <= 0) continue;
        const auto& store = MiniBankHelper::GetStore(*resource);
        const auto building = StaticData::GetObjectType(store.BuildingId);
        lost.Add({*resource, Format("{0} {1}", FormatHelper::Amount(std::floor(excess)), Localized(store.NameKey)),
                  building ? LocalizedText::TextOf(building->Name) : String("")});
    }
    return lost;
}

/// The number of fights per day is limited, and the dragon gets new hits some hours after it has used all of them.
bool DragonHelpers::MustRequestRefresh(const UserReadGuard& user, DateTime& lastFightsRequest) {
    const auto& dragon = user.Dragon();
    const DateTime now = AppModel::ServerTime().UtcNow();
    const bool wereAllFightsUsed = dragon.Data().TodayFightsCount >= Features()->Dragon->MaxFightsPerDay;
    if (wereAllFightsUsed) {
        // `TodayFightsCount` stays the same on a new day until the client asks the server. So ask once per day.
        if (lastFightsRequest.Date() == now.Date()) return false;  // already asked today
        lastFightsRequest = now;
        return true;
    }
    const bool hasRested = dragon.Data().HitsCount == 0 && dragon.GetLeftHitsRefreshSeconds() <= 0;
    return hasRested && dragon.GetCurrentMonsterHealth() != 0;  // for a dead monster, the dragon needs no hits
}

}
