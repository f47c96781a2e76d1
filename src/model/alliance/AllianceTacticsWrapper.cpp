#include "model/alliance/AllianceTacticsWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/game/ServerTimeManager.h"
#include "net/user/RequestField.h"
#include "net/user/ResponseDto.h"
#include "net/user/ResponseStep.h"

namespace vantrel {

int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const {
    const auto tactics = Alliance() ? Alliance()->GameData->TacticsData : nullptr;
    const auto configuration = StaticData::Current()->AllianceData->TacticsData;
    if (!tactics || tactics->PrototypeIds.IsNullOrEmpty() || tactics->ActiveEffects.IsNullOrEmpty() || !configuration)
        return 0;
    const DateTime now = AppModel::ServerTime().UtcNow();
    return tactics->ActiveEffects.Sum([&](const auto& effect) {
        const auto type = configuration->EffectTypesById().GetValueOrDefault(effect->TypeId);
        if (!effect->IsActive(now) || !type || type->BonusType != bonusType) return 0;
        return type->ApplyingType == AllianceEffectApplyingType::Buff ? type->Value : -type->Value;
    });
}

Ref<Resources> AllianceTacticsWrapperReadOnly::GetResourcesProductionBonus() const {
    const auto tactics = Alliance() ? Alliance()->GameData->TacticsData : nullptr;
    const auto& data = GameData().AllianceData;
    if (!tactics || tactics->ActiveEffects.IsNullOrEmpty() || _history.IsNullOrEmpty() || !data) return nullptr;
    const auto processed = data->LastAllianceHistoryProcessedDate;
    if (!processed) return nullptr;
    const auto item = _history.FirstOrDefault([&](const auto& each) { return each->Time >= *processed; });
    return item && item->ResourcesProductionBonus ? item->ResourcesProductionBonus->Clone() : nullptr;
}

void AllianceTacticsWrapperReadOnly::Clear() {
    BaseAllianceWrapper::Clear();
    _history = nullptr;
    _deltas = nullptr;
    _updateTime.reset();
}

void AllianceTacticsWrapper::Update(const AllianceTacticsNormalizableData& data) {
    if (data.HistoryItems) _history = data.HistoryItems;
    if (data.HistoryDeltas) _deltas = data.HistoryDeltas;
    _updateTime = data.UpdateTime;
}

const List<Ref<HistoryItem>>& AllianceTacticsWrapper::NormalizeHistory(DateTime time) {
    if (_deltas.IsNullOrEmpty()) return _history;
    const auto due = _deltas.Where([&](const auto& delta) { return delta->Time <= time; })
                         .OrderBy([](const auto& delta) { return delta->Time; });
    if (!_history) _history = List<Ref<HistoryItem>>::New();
    for (const auto& delta : due) {
        const auto before = _history.Count() ? _history[_history.Count() - 1] : nullptr;
        const auto item = New<HistoryItem>();
        item->Time = delta->Time;
        item->ResourcesProductionBonus =
            before && before->ResourcesProductionBonus ? before->ResourcesProductionBonus->Clone() : New<Resources>();
        if (delta->ResourcesProductionBonus) item->ResourcesProductionBonus->Add(*delta->ResourcesProductionBonus);
        _history.Add(item);
        _deltas.Remove(delta);
    }
    return _history;
}

VANTREL_REQUEST_FIELD(KnownAllianceEffectsUpdateTime,
    .Purge = [](UserEditGuard& user) { return user.Alliance().Tactics().KnownAllianceEffectsUpdateTime(); })

VANTREL_RESPONSE_STEP(AllianceTactics, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    if (const auto& data = dto->AllianceTacticsNormalizableData) user.Alliance().Tactics().Update(*data);
})

}
