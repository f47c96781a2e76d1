#include "screens/scene/navigation/ActiveEffectsContext.h"

#include <algorithm>
#include <iterator>

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainSceneEffectItemContext, Context, FIELD(Picture), FIELD(Duration), METHOD(OnClick))
VANTREL_TYPE(MainSceneActiveEffectsContext, RefreshableContext, FIELD(ActiveEffects))

using Params = MainSceneEffectItemContext::Params;

/// Returns true if the main screen shows effects of this type.
static bool IsShown(EffectTypeId type) {
    using enum EffectTypeId;
    static constexpr EffectTypeId Shown[] = {UserAttackPowerBonus,
                                             CooperativeAttackOffenceBonus,
                                             UserDefensePowerBonus,
                                             SectorDefensePowerBonus,
                                             UserAttackAndDefensePowerBonus,
                                             UserFullProtection,
                                             UserProtectionIntelligence,
                                             MoneyConsumptionReduce,
                                             MoneyMiningBoost,
                                             UraniumMiningBoost,
                                             TitaniteMiningBoost,
                                             TemporarySectorSkin,
                                             UserBonusBattleExperience,
                                             DynamicMinesBonusMining,
                                             TroopsTierBattleExperienceInfantry,
                                             TroopsTierBattleExperienceArmoured,
                                             TroopsTierBattleExperienceArtillery,
                                             TroopsTierBattleExperienceAerospace,
                                             AllTroopsTrainingSpeed,
                                             TroopsSpeedBoost,
                                             ExternalSlotsUnitSpeed,
                                             ExternalSlotsRobberyResult,
                                             InventoryItemInstantPowdering,
                                             RobberedResourcesBonus,
                                             ExperienceBonus,
                                             AdditionalExternalSlots,
                                             BunkerTroopsCapacity};
    return std::ranges::find(Shown, type) != std::end(Shown);
}

/// Returns the active effects that the main screen shows. The effect that ends next comes first. A temporary skin for
/// the base counts as an effect, and can bring further effects. These aren't shown, only the skin is.
static List<Params> GetEffects(const UserReadGuard& user) {
    auto effects = user.Effect()
                       .GetAllActiveEffects(/*includeDragonEffects=*/false, /*includeSkinEffects=*/true)
                       .Where([](const auto& effect) {
                           return effect->ActiveState && IsShown(effect->TypeId) &&
                                  !TemporarySectorSkinHelper::IsBroughtBySkin(*effect);
                       });
    effects = effects.OrderBy([](const auto& effect) { return effect->ActiveState->Until; });
    // The player can have several temporary slots for outposts. If the feature for such slots is on, show only the slot
    // that ends first, to save room.
    const bool mergesSlots = Features()->BlackMarket->EffectAdditionalExternalSlotsEnabled;
    bool hasSlots = false;
    auto result = List<Params>::New();
    for (const auto& effect : effects) {
        if (effect->TypeId == EffectTypeId::AdditionalExternalSlots) {
            const bool isFurtherOne = std::exchange(hasSlots, true);
            if (isFurtherOne && mergesSlots) continue;
        }
        result.Add({TrophyDataFactory::GetIcon(user, effect)->Picture, effect->ActiveState->Until});
    }
    return result;
}

void MainSceneEffectItemContext::Set(const Params& params) {
    Picture.Set(params.Picture);
    Duration->Set(params.Until, DateFormatModes::Single, {.IgnoreWeeks = true});
}

void MainSceneEffectItemContext::OnClick() { AppViewModel::Forms()->Open(FormType::MyItemsForm); }

void MainSceneActiveEffectsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Workers().OnChanged);
    Subscriber.Enable(user.Researchers().OnChanged);
    Subscriber.Enable(user.InventoryDestroyers().OnChanged);
}

/// Shows the active effects and the temporary workers. If the player has several temporary workers of the same type,
/// shows only the one that leaves first. If there is no room for everything, shows what ends first.
void MainSceneActiveEffectsContext::Refresh(const UserReadGuard& user) {
    static constexpr int32_t MaximumAmountOfActiveEffectsOnScreen = 8;
    auto shown = GetEffects(user);
    const auto addWorkers = [&](const char* picture, const List<DateTime>& leavingTimes) {
        if (leavingTimes.Count() > 0) shown.Add({picture, leavingTimes.Min([](DateTime until) { return until; })});
    };
    addWorkers("Worker", user.Workers().GetAdditional());
    addWorkers("Researcher", user.Researchers().GetAdditional());
    addWorkers("Breaker", user.InventoryDestroyers().GetAdditional());
    // The lists can still contain effects and workers whose time is over.
    ActiveEffects->Set(shown.Where([&](const Params& each) { return each.Until > user.Normalization().Time(); })
                           .OrderBy(&Params::Until)
                           .Take(MaximumAmountOfActiveEffectsOnScreen));
}

}
