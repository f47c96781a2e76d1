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
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/commands/RequestField.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

void AllianceTacticsWrapper::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

Ref<AllianceTacticsData> AllianceTacticsWrapper::TacticsData() const {
    return Alliance() ? Alliance()->GameData->TacticsData : nullptr;
}

/// Returns the element of `bonuses` that expires last, or null if all of them have already expired.
static Ref<TacticsEffectsBonuses> FindLastingBonus(const List<Ref<TacticsEffectsBonuses>>& bonuses) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return OrEmpty(bonuses)
        .Where([&](const auto& bonus) { return bonus->ExpirationDate > now; })
        .FindMax(&TacticsEffectsBonuses::ExpirationDate);
}

Ref<TacticsEffectsBonuses> AllianceTacticsWrapper::EffectsBonus() const {
    const auto data = TacticsData();
    return data ? FindLastingBonus(data->EffectsBonuses) : nullptr;
}

Ref<TacticsEffectsBonuses> AllianceTacticsWrapper::GetEffectsBonus(int64_t allianceId) const {
    if (Owner().Alliance().UserAllianceId() == allianceId) return EffectsBonus();
    const auto note = AppModel::AllianceNotes()[allianceId];
    return note ? FindLastingBonus(note->ActiveTacticsBonuses) : nullptr;
}

std::optional<int32_t> AllianceTacticsWrapper::GetTacticsTournamentPrototypeId() const {
    const auto data = TacticsData();
    return data && !data->PrototypeIds.IsNullOrEmpty() ? std::optional(data->PrototypeIds.Last()) : std::nullopt;
}

int32_t AllianceTacticsWrapper::GetEffectsCount(bool isPositiveEffects) const {
    const auto tournamentId = GetTacticsTournamentPrototypeId();
    if (!tournamentId) return 0;
    const auto earnedEffects = OrEmpty(TacticsData()->EffectsBonuses).FirstOrDefault([&](const auto& each) {
        return each->TournamentPrototypeId == *tournamentId;
    });
    if (!earnedEffects) return 0;
    return isPositiveEffects ? earnedEffects->BuffsCount : earnedEffects->DebuffsCount;
}

bool AllianceTacticsWrapper::HasTacticsPermissions() const {
    const auto& alliance = Owner().Alliance();
    return alliance.HasAlliance() && alliance.Permissions().HasPermission(AlliancePermissionType::AllianceCity);
}

/// The number of active effects on an alliance is limited.
bool AllianceTacticsWrapper::CanApplyEffects(const Ref<const AllianceNote>& note) const {
    const auto& alliance = Owner().Alliance();
    const auto earnedEffects = EffectsBonus();
    const auto& configuration = StaticData::Current()->AllianceData->TacticsData;
    if (!note || !earnedEffects || !configuration) return false;
    if (!HasTacticsPermissions() || alliance.UserIsTrial()) return false;
    // For the player's own alliance, don't use the public data in `note`, because it may be older.
    if (alliance.UserAllianceId() == note->Id)
        return earnedEffects->BuffsCount > 0 &&
               GetActiveEffectsCount(TacticsData()->ActiveEffects, AllianceEffectApplyingType::Buff) <
                   configuration->AllianceBuffsTotal;
    // The player's alliance can use its debuffs only on alliances that were in the same league in the tournament. So
    // look for what the other alliance has earned in this tournament and league.
    const auto earnedByOther = OrEmpty(note->ActiveTacticsBonuses).FirstOrDefault([&](const auto& each) {
        return each->TournamentPrototypeId == earnedEffects->TournamentPrototypeId &&
               each->League == earnedEffects->League;
    });
    if (!earnedByOther) return false;
    // Alliances can also earn protection from debuffs. Then `MaxDebuffsNumber` is how many debuffs others can still
    // apply to this alliance. Null means that the alliance has no protection.
    const bool isProtected = earnedByOther->MaxDebuffsNumber && *earnedByOther->MaxDebuffsNumber <= 0;
    return earnedEffects->DebuffsCount > 0 && !isProtected &&
           GetActiveEffectsCount(note->ActiveTacticsEffects, AllianceEffectApplyingType::Debuff) <
               configuration->AllianceDebuffsTotal;
}

static AllianceTacticsWrapper::Effects GetUnexpiredEffects(const AllianceTacticsWrapper::Effects& effects) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return OrEmpty(effects).Where([&](const auto& effect) { return effect && effect->IsActive(now); });
}

AllianceTacticsWrapper::Effects AllianceTacticsWrapper::GetActiveEffects(int64_t allianceId) const {
    if (Owner().Alliance().UserAllianceId() == allianceId)
        return GetTacticsTournamentPrototypeId() ? GetUnexpiredEffects(TacticsData()->ActiveEffects) : nullptr;
    const auto note = AppModel::AllianceNotes()[allianceId];
    return note ? GetUnexpiredEffects(note->ActiveTacticsEffects) : nullptr;
}

/// Returns the configuration of the effect's type, or null if it doesn't exist.
static Ref<const AllianceTacticsEffectType> FindType(const AllianceTacticsEffect& effect) {
    const auto& configuration = StaticData::Current()->AllianceData->TacticsData;
    return configuration ? configuration->EffectTypesById().GetValueOrDefault(effect.TypeId) : nullptr;
}

int32_t AllianceTacticsWrapper::GetActiveEffectsCount(const Effects& effects, AllianceEffectApplyingType applyingType) {
    return GetUnexpiredEffects(effects).Count([&](const auto& effect) {
        const auto type = FindType(*effect);
        return type && type->ApplyingType == applyingType;
    });
}

int32_t AllianceTacticsWrapper::GetActiveBonusesValueByType(const Effects& effects, AllianceEffectBonusType bonusType) {
    return GetUnexpiredEffects(effects).Sum([&](const auto& effect) {
        const auto type = FindType(*effect);
        if (!type || type->BonusType != bonusType) return 0;
        return type->ApplyingType == AllianceEffectApplyingType::Buff ? type->Value : -type->Value;
    });
}

/// Returns the bonus of this type, in percent, that the alliance has from all its active effects. Debuffs are
/// subtracted, so the bonus can be negative.
int32_t AllianceTacticsWrapper::GetActiveBonusesValueByType(int64_t allianceId,
                                                            AllianceEffectBonusType bonusType) const {
    return GetActiveBonusesValueByType(GetActiveEffects(allianceId), bonusType);
}

int32_t AllianceTacticsWrapper::GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const {
    return GetTacticsTournamentPrototypeId() ? GetActiveBonusesValueByType(TacticsData()->ActiveEffects, bonusType) : 0;
}

bool AllianceTacticsWrapper::IsAvailable(const SceneObjectType& troopsType) const {
    return TacticsData() && troopsType.IsTroop() && !Owner().Alliance().UserIsTrial();
}

int32_t AllianceTacticsWrapper::GetMoveSpeedBonus(const SceneObjectType& troopsType) const {
    return IsAvailable(troopsType) ? GetActiveBonusesValueByType(AllianceEffectBonusType::MovementSpeed) : 0;
}

int32_t AllianceTacticsWrapper::GetBonus(const SceneObjectType& troopsType, TroopsGroupId groupId,
                                         AllianceEffectBonusType bonusType) const {
    const bool isAffected = IsAvailable(troopsType) && troopsType.TroopsInfo->GroupId == groupId;
    return isAffected ? GetActiveBonusesValueByType(bonusType) : 0;
}

int32_t AllianceTacticsWrapper::GetAirAttackBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Aerospace, AllianceEffectBonusType::AirAttack);
}
int32_t AllianceTacticsWrapper::GetAirDefenceBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Aerospace, AllianceEffectBonusType::AirDefence);
}
int32_t AllianceTacticsWrapper::GetArtilleryAttackBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Artillery, AllianceEffectBonusType::ArtilleryAttack);
}
int32_t AllianceTacticsWrapper::GetArtilleryDefenceBonus(const SceneObjectType& troopsType) const {
    return GetBonus(troopsType, TroopsGroupId::Artillery, AllianceEffectBonusType::ArtilleryDefence);
}
int32_t AllianceTacticsWrapper::GetAttackBonus(const SceneObjectType& troopsType) const {
    return GetAirAttackBonus(troopsType) + GetArtilleryAttackBonus(troopsType);
}
int32_t AllianceTacticsWrapper::GetDefenceBonus(const SceneObjectType& troopsType) const {
    return GetAirDefenceBonus(troopsType) + GetArtilleryDefenceBonus(troopsType);
}

/// Only air troops and artillery can have a bonus from effects. Returns 0 for all other groups.
int32_t AllianceTacticsWrapper::GetActiveBonusesValueByType(TroopsGroupId groupId, TroopsKindId kindId) const {
    using enum AllianceEffectBonusType;
    const bool isDefence = kindId == TroopsKindId::Defensive;
    // ToRegular() returns the main group, for example `Artillery` for `Artillery2`.
    switch (TroopsTypeIdExtensions::ToRegular(groupId)) {
    case TroopsGroupId::Aerospace: return GetActiveBonusesValueByType(isDefence ? AirDefence : AirAttack);
    case TroopsGroupId::Artillery: return GetActiveBonusesValueByType(isDefence ? ArtilleryDefence : ArtilleryAttack);
    default: return 0;
    }
}

/// The bonus can change several times before the client updates the player's resources. Then the client calculates the
/// production separately for each period between two changes. Meanwhile, this function returns the bonus of the period
/// that is being calculated.
Ref<Resources> AllianceTacticsWrapper::GetResourcesProductionBonus() const {
    const auto tactics = TacticsData();
    const auto& data = GameData().AllianceData;
    if (!tactics || tactics->ActiveEffects.IsNullOrEmpty() || !data) return nullptr;
    // Each change of the bonus starts a new period. So `_history` usually has an entry with exactly this time. If the
    // entry is missing, use the next one.
    const auto periodStart = data->LastAllianceHistoryProcessedDate;
    if (!periodStart) return nullptr;
    const auto current = _history.FirstOrDefault([&](const auto& entry) { return entry->Time >= *periodStart; });
    return current && current->ResourcesProductionBonus ? current->ResourcesProductionBonus->Clone() : nullptr;
}

void AllianceTacticsWrapper::Clear() {
    BaseAllianceWrapper::Clear();
    _history = List<Ref<HistoryItem>>::New();
    _deltas = nullptr;
    _updateTime.reset();
}

/// Lowers the number of effects that the player's alliance can still apply. Buffs are also added to its active effects.
/// The debuffs of another alliance aren't stored here, because they are part of that alliance's public data.
void AllianceTacticsWrapper::Apply(int64_t allianceId, const List<int64_t>& effectTypeIds) {
    const auto earnedEffects = EffectsBonus();
    if (!earnedEffects) return;
    const bool isOwnAlliance = Owner().Alliance().UserAllianceId() == allianceId;
    if (isOwnAlliance) {
        earnedEffects->BuffsCount -= effectTypeIds.Count();
        auto& activeEffects = TacticsData()->ActiveEffects;
        if (!activeEffects) activeEffects = List<Ref<AllianceTacticsEffect>>::New();
        for (const int64_t typeId : effectTypeIds) {
            const auto effect = New<AllianceTacticsEffect>();
            effect->TypeId = typeId;
            effect->TournamentPrototypeId = earnedEffects->TournamentPrototypeId;
            effect->ApplierAllianceId = allianceId;
            effect->FromTime = AppModel::ServerTime().UtcNow();
            effect->ToTime = earnedEffects->ExpirationDate;
            activeEffects.Add(effect);
        }
    } else {
        earnedEffects->DebuffsCount -= effectTypeIds.Count();
    }
    OnChanged.Enqueue();
}

void AllianceTacticsWrapper::Update(const AllianceTacticsNormalizableData& data) {
    if (data.HistoryItems) _history = data.HistoryItems;
    if (data.HistoryDeltas) _deltas = data.HistoryDeltas;
    _updateTime = data.UpdateTime;
}

/// The server also sends future changes of the bonus (`_deltas`), for example "+5% money at 11:00".
const List<Ref<HistoryItem>>& AllianceTacticsWrapper::NormalizeHistory(DateTime time) {
    if (_deltas.IsNullOrEmpty()) return _history;
    const auto dueDeltas =
        _deltas.Where([&](const auto& delta) { return delta->Time <= time; }).OrderBy([](const auto& delta) {
            return delta->Time;
        });
    for (const auto& delta : dueDeltas) {
        const auto previousBonus = _history.Count() > 0 ? _history.Last()->ResourcesProductionBonus : nullptr;
        const auto entry = New<HistoryItem>();
        entry->Time = delta->Time;
        entry->ResourcesProductionBonus = previousBonus ? previousBonus->Clone() : New<Resources>();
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
