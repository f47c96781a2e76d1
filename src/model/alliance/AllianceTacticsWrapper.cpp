#include "model/alliance/AllianceTacticsWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/commands/RequestField.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

void AllianceTacticsWrapperReadOnly::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

Ref<AllianceTacticsData> AllianceTacticsWrapperReadOnly::TacticsData() const {
    return Alliance() ? Alliance()->GameData->TacticsData : nullptr;
}

/// Returns the entry that expires last, without those that have already expired.
static Ref<TacticsEffectsBonuses> FindLastingBonus(const List<Ref<TacticsEffectsBonuses>>& bonuses) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return OrEmpty(bonuses)
        .Where([&](const auto& bonus) { return bonus->ExpirationDate > now; })
        .FindMax(&TacticsEffectsBonuses::ExpirationDate);
}

Ref<TacticsEffectsBonuses> AllianceTacticsWrapperReadOnly::EffectsBonus() const {
    const auto data = TacticsData();
    return data ? FindLastingBonus(data->EffectsBonuses) : nullptr;
}

Ref<TacticsEffectsBonuses> AllianceTacticsWrapperReadOnly::GetEffectsBonus(int64_t allianceId) const {
    if (Owner().Alliance().UserAllianceId() == allianceId) return EffectsBonus();
    const auto note = AppModel::AllianceNotes()[allianceId];
    return note ? FindLastingBonus(note->ActiveTacticsBunuses) : nullptr;
}

std::optional<int32_t> AllianceTacticsWrapperReadOnly::GetTacticsTournamentPrototypeId() const {
    const auto data = TacticsData();
    return data && !data->PrototypeIds.IsNullOrEmpty() ? std::optional(data->PrototypeIds.Last()) : std::nullopt;
}

/// Returns how many effects the alliance can still apply. Positive effects strengthen the player's alliance. The others
/// weaken another one.
int32_t AllianceTacticsWrapperReadOnly::GetEffectsCount(bool isPositiveEffects) const {
    const auto tournamentId = GetTacticsTournamentPrototypeId();
    if (!tournamentId) return 0;
    const auto bonus = OrEmpty(TacticsData()->EffectsBonuses).FirstOrDefault([&](const auto& each) {
        return each->TournamentPrototypeId == *tournamentId;
    });
    if (!bonus) return 0;
    return isPositiveEffects ? bonus->BuffsCount : bonus->DebuffsCount;
}

bool AllianceTacticsWrapperReadOnly::HasTacticsPermissions() const {
    const auto& alliance = Owner().Alliance();
    return alliance.HasAlliance() && alliance.Permissions().HasPermission(AlliancePermissionType::AllianceCity);
}

/// Returns true if the player can apply an effect to this alliance now. Effects help the player's own alliance (buffs)
/// or harm another one (debuffs). There is a limit for each alliance.
bool AllianceTacticsWrapperReadOnly::CanApplyEffects(const Ref<const AllianceNote>& note) const {
    const auto& alliance = Owner().Alliance();
    const auto bonus = EffectsBonus();
    const auto& configuration = StaticData::Current()->AllianceData->TacticsData;
    if (!note || !bonus || !configuration || !HasTacticsPermissions() || alliance.UserIsTrial()) return false;
    // Use the alliance's own data instead of its note, because the note may be older.
    if (alliance.UserAllianceId() == note->Id)
        return bonus->BuffsCount > 0 &&
               GetActiveEffectsCount(TacticsData()->ActiveEffects, AllianceEffectApplyingType::Buff) <
                   configuration->AllianceBuffsTotal;
    const auto sameLeagueBonus = OrEmpty(note->ActiveTacticsBunuses).FirstOrDefault([&](const auto& each) {
        return each->TournamentPrototypeId == bonus->TournamentPrototypeId && each->League == bonus->League;
    });
    if (!sameLeagueBonus) return false;
    return bonus->DebuffsCount > 0 && sameLeagueBonus->MaxDebuffsNumber.value_or(1) > 0 &&
           GetActiveEffectsCount(note->ActiveTacticsEffects, AllianceEffectApplyingType::Debuff) <
               configuration->AllianceDebuffsTotal;
}

static AllianceTacticsWrapper::Effects GetUnexpiredEffects(const AllianceTacticsWrapper::Effects& effects) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return OrEmpty(effects).Where([&](const auto& effect) { return effect && effect->IsActive(now); });
}

AllianceTacticsWrapperReadOnly::Effects AllianceTacticsWrapperReadOnly::GetActiveEffects(int64_t allianceId) const {
    if (Owner().Alliance().UserAllianceId() == allianceId)
        return GetTacticsTournamentPrototypeId() ? GetUnexpiredEffects(TacticsData()->ActiveEffects) : nullptr;
    const auto note = AppModel::AllianceNotes()[allianceId];
    return note ? GetUnexpiredEffects(note->ActiveTacticsEffects) : nullptr;
}

/// Returns null if the configuration doesn't contain this type.
static Ref<const AllianceTacticsEffectType> FindType(const AllianceTacticsEffect& effect) {
    const auto& configuration = StaticData::Current()->AllianceData->TacticsData;
    return configuration ? configuration->EffectTypesById().GetValueOrDefault(effect.TypeId) : nullptr;
}

int32_t AllianceTacticsWrapperReadOnly::GetActiveEffectsCount(const Effects& effects,
                                                              AllianceEffectApplyingType applyingType) {
    return GetUnexpiredEffects(effects).Count([&](const auto& effect) {
        const auto type = FindType(*effect);
        return type && type->ApplyingType == applyingType;
    });
}

/// Returns the sum of these effects for one type of bonus, in percent. Debuffs are subtracted.
int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(const Effects& effects,
                                                                    AllianceEffectBonusType bonusType) {
    return GetUnexpiredEffects(effects).Sum([&](const auto& effect) {
        const auto type = FindType(*effect);
        if (!type || type->BonusType != bonusType) return 0;
        return type->ApplyingType == AllianceEffectApplyingType::Buff ? type->Value : -type->Value;
    });
}

/// Returns the alliance's bonus of this type. Only air troops and artillery have such bonuses, and different ones for
/// attack and defence.
int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(int64_t allianceId,
                                                                    AllianceEffectBonusType bonusType) const {
    return GetActiveBonusesValueByType(GetActiveEffects(allianceId), bonusType);
}

int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const {
    return GetTacticsTournamentPrototypeId() ? GetActiveBonusesValueByType(TacticsData()->ActiveEffects, bonusType) : 0;
}

bool AllianceTacticsWrapperReadOnly::IsAvailable(const SceneObjectType& troopsType) const {
    return TacticsData() && troopsType.IsTroop() && !Owner().Alliance().UserIsTrial();
}

int32_t AllianceTacticsWrapperReadOnly::GetMoveSpeedBonus(const SceneObjectType& troopsType) const {
    return IsAvailable(troopsType) ? GetActiveBonusesValueByType(AllianceEffectBonusType::MovementSpeed) : 0;
}

int32_t AllianceTacticsWrapperReadOnly::GetBonus(const SceneObjectType& troopsType, TroopsGroupId groupId,
                                                 AllianceEffectBonusType bonusType) const {
    const bool isAffected = IsAvailable(troopsType) && troopsType.TroopsInfo->GroupId == groupId;
    return isAffected ? GetActiveBonusesValueByType(bonusType) : 0;
}

int32_t AllianceTacticsWrapperReadOnly::GetAirAttackBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Aerospace, AllianceEffectBonusType::AirAttack);
}
int32_t AllianceTacticsWrapperReadOnly::GetAirDefenceBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Aerospace, AllianceEffectBonusType::AirDefence);
}
int32_t AllianceTacticsWrapperReadOnly::GetArtileryAttackBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Artillery, AllianceEffectBonusType::ArtileryAttack);
}
int32_t AllianceTacticsWrapperReadOnly::GetArtileryDefenceBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Artillery, AllianceEffectBonusType::ArtileryDefence);
}
int32_t AllianceTacticsWrapperReadOnly::GetAttackBonus(const SceneObjectType& troopsType) const {
    return GetAirAttackBonus(troopsType) + GetArtileryAttackBonus(troopsType);
}
int32_t AllianceTacticsWrapperReadOnly::GetDefenceBonus(const SceneObjectType& troopsType) const {
    return GetAirDefenceBonus(troopsType) + GetArtileryDefenceBonus(troopsType);
}

/// Returns the bonus for a group of troops, in percent. There are only effects for two of the groups.
int32_t AllianceTacticsWrapperReadOnly::GetActiveBonusesValueByType(TroopsGroupId groupId, TroopsKindId kindId) const {
    using enum AllianceEffectBonusType;
    const bool isDefence = kindId == TroopsKindId::Defensive;
    switch (TroopsTypeIdExtensions::ToRegular(groupId)) {
    case TroopsGroupId::Aerospace: return GetActiveBonusesValueByType(isDefence ? AirDefence : AirAttack);
    case TroopsGroupId::Artillery: return GetActiveBonusesValueByType(isDefence ? ArtileryDefence : ArtileryAttack);
    default: return 0;
    }
}

/// Returns by how many percent the player's production is increased. The history contains the bonus at each time when
/// it changed. The entry that the player's state has reached counts.
Ref<Resources> AllianceTacticsWrapperReadOnly::GetResourcesProductionBonus() const {
    const auto tactics = TacticsData();
    const auto& data = GameData().AllianceData;
    if (!tactics || tactics->ActiveEffects.IsNullOrEmpty() || _history.IsNullOrEmpty() || !data) return nullptr;
    const auto processedDate = data->LastAllianceHistoryProcessedDate;
    if (!processedDate) return nullptr;
    const auto currentEntry = _history.FirstOrDefault([&](const auto& entry) { return entry->Time >= *processedDate; });
    return currentEntry && currentEntry->ResourcesProductionBonus ? currentEntry->ResourcesProductionBonus->Clone()
                                                                  : nullptr;
}

void AllianceTacticsWrapperReadOnly::Clear() {
    BaseAllianceWrapper::Clear();
    _history = nullptr;
    _deltas = nullptr;
    _updateTime.reset();
}

/// Uses up some of the buffs or debuffs that the alliance has earned, one for each effect. Only the effects on the own
/// alliance are stored here, because the server sends the others.
void AllianceTacticsWrapper::Apply(int64_t allianceId, const List<int64_t>& effectTypeIds) const {
    const auto bonus = EffectsBonus();
    if (!bonus) return;
    const bool isOwn = Owner().Alliance().UserAllianceId() == allianceId;
    if (isOwn) {
        bonus->BuffsCount -= effectTypeIds.Count();
        auto& activeEffects = TacticsData()->ActiveEffects;
        if (!activeEffects) activeEffects = List<Ref<AllianceTacticsEffect>>::New();
        for (const int64_t typeId : effectTypeIds) {
            const auto effect = New<AllianceTacticsEffect>();
            effect->TypeId = typeId;
            effect->TournamentPrototypeId = bonus->TournamentPrototypeId;
            effect->ApplierAllianceId = allianceId;
            effect->FromTime = AppModel::ServerTime().UtcNow();
            effect->ToTime = bonus->ExpirationDate;
            activeEffects.Add(effect);
        }
    } else {
        bonus->DebuffsCount -= effectTypeIds.Count();
    }
    OnChanged.Enqueue();
}

void AllianceTacticsWrapper::Update(const AllianceTacticsNormalizableData& data) {
    if (data.HistoryItems) _history = data.HistoryItems;
    if (data.HistoryDeltas) _deltas = data.HistoryDeltas;
    _updateTime = data.UpdateTime;
}

/// Moves the changes of the production bonus that have begun until `time` to the history. Each entry of the history
/// contains the sum of all changes up to its time.
const List<Ref<HistoryItem>>& AllianceTacticsWrapper::NormalizeHistory(DateTime time) {
    if (_deltas.IsNullOrEmpty()) return _history;
    const auto dueDeltas =
        _deltas.Where([&](const auto& delta) { return delta->Time <= time; }).OrderBy([](const auto& delta) {
            return delta->Time;
        });
    if (!_history) _history = List<Ref<HistoryItem>>::New();
    for (const auto& delta : dueDeltas) {
        const auto previousEntry = _history.Count() ? _history[_history.Count() - 1] : nullptr;
        const auto entry = New<HistoryItem>();
        entry->Time = delta->Time;
        entry->ResourcesProductionBonus = previousEntry && previousEntry->ResourcesProductionBonus
                                              ? previousEntry->ResourcesProductionBonus->Clone()
                                              : New<Resources>();
        if (delta->ResourcesProductionBonus) entry->ResourcesProductionBonus->Add(*delta->ResourcesProductionBonus);
        _history.Add(entry);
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
