#include "model/heroes/DragonWrapper.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/UserDragonData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"

namespace vantrel {

static constinit Logger Log("DragonWrapper");

static Ref<const DragonSettings> Settings() { return AppModel::Settings().Features()->Dragon; }

namespace {

class NEventAbilityFinished : public NEventOf<Ability> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        Subject->ConstructionInfo->FinishLevel();
        const auto type = Subject->AbilityType();
        if (!type) return Log.ErrorFormat("Ability type {0} not found", Subject->TypeId);

        user.Notifications().Enqueue(New<DragonAbilityResearchedNotification>(UserRef(user, Subject)), Time());
        auto& slots = user.RawGameData()->DragonData->MaxActiveAbilitites;
        if (type->EffectTypeId == AbilityEffectTypeId::SlotOpen && slots < Settings()->MaxActiveAbilitiesCount) ++slots;
        user.Dragon().UpdateSelectedAbilities();
        user.GlobalEvents().DragonAbilityFinished(*Subject);
        user.Dragon().OnChanged.Enqueue();
    }
};

}

Ref<INEvent> EventSources::Dragon(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->DragonData;
    if (!data || !Settings()->Enabled) return nullptr;
    const auto ability = FindNextDue(user, data->Abilities, &ConstructionObjInfo::FinishTimeOf<Ability>, time);
    return ability ? New<NEventAbilityFinished>(ability, time) : nullptr;
}

bool DragonWrapperReadOnly::IsActive() const {
    const auto& data = GameData().DragonData;
    return data && data->ActivationFinishTime && *data->ActivationFinishTime > GameData().NormalizationTime;
}

void DragonWrapper::UpdateSelectedAbilities() {
    const auto& data = GameData().DragonData;
    if (!data || IsActive() || data->SelectedAbilitiesLevelById.IsNullOrEmpty() || !data->Abilities) return;
    auto& selected = data->SelectedAbilitiesLevelById;
    for (const int32_t id : selected.Keys()) {
        const auto configuration = StaticData::Current()->DragonAbilitiesData;
        const auto type = configuration ? configuration->GetAbilityType(id) : nullptr;
        if (!type || !type->HidesByAbilityId) continue;
        const auto better = data->Abilities.FirstOrDefault(
            [&](const auto& ability) { return ability->TypeId == *type->HidesByAbilityId && ability->Level() > 0; });
        if (!better) continue;
        selected.Remove(id);
        selected.Set(better->TypeId, better->Level());
    }
}

void DragonWrapper::UpdateAbilitiesAcceleration(DateTime time) {
    const auto& data = GameData().DragonData;
    if (!data || !Settings()->Enabled) return;
    const double before = data->ResearchAcceleration;
    const double now = Owner().Effect->GetPowerEffect(EffectTypeId::DragonAbilitiesResearchAcceleration);
    if (now == before) return;
    data->ResearchAcceleration = now;
    if (!data->Abilities) return;
    for (const auto& ability : data->Abilities) {
        const auto& construction = ability->ConstructionInfo;
        if (construction && construction->ConstructionStartTime && construction->ConstructionFinishTime)
            construction->ConstructionFinishTime =
                ConstructionData::GetCorrectedFinishTime(*construction->ConstructionFinishTime, before, now, time);
    }
}

void DragonWrapper::UpdateHitsRefreshTime(DateTime time) {
    const auto& data = GameData().DragonData;
    if (!data || !Settings()->Enabled) return;
    const double before = data->RefreshHitsAcceleration;
    data->RefreshHitsAcceleration = Owner().Effect->GetPowerEffect(EffectTypeId::DragonHitRefreshTime);
    if (data->RefreshHitsAcceleration != before && data->HitsRefreshTime)
        data->HitsRefreshTime = ConstructionData::GetCorrectedFinishTime(*data->HitsRefreshTime, before,
                                                                         data->RefreshHitsAcceleration, time);
}

}
