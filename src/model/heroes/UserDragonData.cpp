/*
 * Registers the field keys of the dragon's data and abilities, and merges newer versions into the
 * existing ability objects. UserDragonData::Update() pairs abilities by TypeId and passes each
 * pair to Ability::Update(), which notifies the dragon's listeners if the level differs. An
 * ability looks up its configuration on demand and then keeps it.
 */
#include "model/heroes/UserDragonData.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/Hit.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(Ability, Object,
    FIELD(TypeId, "t"),
    FIELD(ConstructionInfo, "c"))

VANTREL_TYPE(UserDragonData, Object,
    FIELD(DragonPoints, "p"),
    FIELD(DragonName, "n"),
    FIELD(RenameCount, "l"),
    FIELD(Resources, "d"),
    FIELD(MonsterId, "w"),
    FIELD(HitsCount, "h"),
    FIELD(LastRefreshTime, "e"),
    FIELD(HitsRefreshTime, "j"),
    FIELD(MonsterHitsList, "o"),
    FIELD(MonsterMaxHealth, "g"),
    FIELD(TodayFightsCount, "f"),
    FIELD(Abilities, "a"),
    FIELD(SelectedAbilitiesLevelById, "q"),
    FIELD(ActivationFinishTime, "t"),
    FIELD(MaxActiveAbilities, "m"),
    FIELD(TodayActivationCount, "c"),
    FIELD(RefreshHitsAcceleration, "r"),
    FIELD(ResearchAcceleration, "s"))

void Ability::Update(UserEditGuard& user, const Ref<Ability>& other) {
    // Compare before the merge below, because Level() reads ConstructionInfo. A null
    // ConstructionInfo counts as level 0, so a change from null to level 1 notifies.
    if (Level() != other->Level()) user.Dragon().OnChanged.Enqueue();
    TypeId = other->TypeId;
    UpdatableUtils::Update(user, ConstructionInfo, other->ConstructionInfo);
}

void UserDragonData::Update(UserEditGuard& user, const Ref<UserDragonData>& other) {
    // CopyMembers() also replaces Abilities, so the merged list is held here and set again
    // afterwards. Known abilities thus keep their objects and cached types.
    auto abilities = Abilities;
    UpdatableUtils::UpdateAll(user, abilities, other->Abilities, &Ability::TypeId);
    UpdatableUtils::CopyMembers(*this, *other);
    Abilities = abilities;
}

int32_t Ability::Level() const { return ConstructionInfo ? ConstructionInfo->Level : 0; }

bool Ability::IsInProgress() const { return ConstructionInfo && ConstructionInfo->IsInProgress(); }

Ref<const AbilityType> Ability::AbilityType() const {
    const auto configuration = StaticData::Current()->DragonAbilitiesData;
    // Only a found type is cached; after a null result, the next call searches again.
    if (!_type && configuration) _type = configuration->GetAbilityType(TypeId);
    return _type;
}

}
