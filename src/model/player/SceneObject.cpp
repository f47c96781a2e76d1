/*
 * Answers questions about one object of a player and merges newer data into it. The answers
 * combine two sources: the object's own state, such as the level in `ConstructionInfo`, and the
 * configuration that Type() looks up for `TypeId`. NextLevel() builds on Level(), and the
 * functions about prices, requirements and instant construction build on NextLevel(), so a change
 * to either affects all of these. Update() takes over the data of another instance and then raises
 * events and notifications according to what has changed.
 */
#include "model/player/SceneObject.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_TYPE(SceneObject, Object,
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(ConstructionInfo, "c"),
    FIELD(GraphicsInfo, "gi"),
    FIELD(BuildingInfo, "bi"),
    FIELD(TroopsInfo, "ti"),
    FIELD(TechnologyInfo, "tci"),
    FIELD(DefenseCenterTechObjInfo, "dco"),
    FIELD(DrawingInfo, "d"),
    FIELD(GemInfo, "ge"),
    FIELD(InventoryItemInfo, "ri"))

Ref<const SceneObjectType> SceneObject::Type() const {
    // Update() assigns `TypeId` directly, so the cached type is compared with it on each call. A
    // type that isn't found stays null and is looked up again next time.
    if (!_type || _type->Id != TypeId) _type = StaticData::GetObjectType(TypeId);
    return _type;
}

void SceneObject::SetType(const Ref<const SceneObjectType>& type) {
    TypeId = type->Id;
    _type = type;
    if (ConstructionInfo) ConstructionInfo->Constructible().OnTypeChanged.Enqueue();
}

// Created on first use. Update() doesn't replace it, so subscriptions to its events survive new
// data from the server.
vantrel::Buyable& SceneObject::Buyable() const {
    if (!_buyable) _buyable = New<vantrel::Buyable>();
    return *_buyable;
}

// A drawing has only the levels 0 and 1. Troops have level 0, whatever their `ConstructionInfo`
// contains.
int32_t SceneObject::Level() const {
    if (DrawingInfo) return DrawingInfo->IsCollected() ? 1 : 0;
    return ConstructionInfo && !IsTroops() ? ConstructionInfo->Level : 0;
}

int32_t SceneObject::MaxLevel() const {
    if (DrawingInfo) return 1;
    const auto type = Type();
    return type && type->SaleableInfo ? type->SaleableInfo->LevelsCount() : 0;
}

// With five levels, level 3 gives 4, while level 5 gives -1, because 6 exceeds the count.
int32_t SceneObject::NextLevel() const {
    const auto type = Type();
    const int32_t next = Level() + 1;
    return type && type->SaleableInfo && next <= type->SaleableInfo->LevelsCount() ? next : -1;
}

// `ConstructionInfo` must not be null here, unlike in Level().
bool SceneObject::IsBuilt() const { return ConstructionInfo->Level > 0; }

Ref<const SaleableLevelInfo> SceneObject::SaleableInfo() const {
    const int32_t next = NextLevel();
    // Type() can't be null at this point, because NextLevel() is positive only if the type and its
    // `SaleableInfo` exist.
    return next > 0 ? Type()->SaleableInfo->GetLevelInfo(next) : nullptr;
}

List<Ref<const RequiredObject>> SceneObject::RequiredObjects() const {
    const auto next = SaleableInfo();
    if (!next) return nullptr;
    // Only the first level falls back to the requirements of the type. From level 1 on, a next
    // level without its own list requires nothing.
    return next->RequiredObjects || Level() != 0 ? next->RequiredObjects : Type()->SaleableInfo->RequiredObjects;
}

bool SceneObject::InProgress() const {
    return ConstructionInfo && (ConstructionInfo->IsInProgress() || ConstructionInfo->IsStartingProgress());
}

int32_t SceneObject::Progress() const { return ConstructionInfo ? ConstructionInfo->Progress().value_or(0) : 0; }

bool SceneObject::HasLeftTime() const {
    return ConstructionInfo && ConstructionInfo->LeftTime().value_or(TimeSpan()) > TimeSpan();
}

bool SceneObject::IsUpgradable() const {
    return IsBuilding() && ConstructionInfo->Level >= 1 && Level() != MaxLevel();
}

// Returns false at the highest level, because there is no next level. IsUpgradingBuilding()
// therefore returns true for any work in progress there.
bool SceneObject::IsObjectConstructionInstant() const {
    const auto next = SaleableInfo();
    return next && next->ConstructionSeconds == 0;
}

bool SceneObject::IsUpgradingBuilding() const {
    if (!InProgress()) return false;
    const auto type = Type();
    return (type && type->BuildingInfo && type->BuildingInfo->IsDefensive()) || !IsObjectConstructionInstant();
}

bool SceneObject::DestructionInProgress() const {
    return ConstructionInfo && ConstructionInfo->IsDestruction && ConstructionInfo->ConstructionStartTime;
}

bool SceneObject::BuildingInProgress(bool ignoreDefensiveDecor) const {
    if (ignoreDefensiveDecor) {
        const auto type = Type();
        // An object without a defensive kind gets `nullopt`, which equals none of the kinds below,
        // so it goes on to the normal check.
        const auto defensiveKind = type && type->BuildingInfo ? type->BuildingInfo->DefensiveKind : std::nullopt;
        const bool isDefensiveDecor =
            defensiveKind == DefensiveKind::Wall || defensiveKind == DefensiveKind::Gate ||
            defensiveKind == DefensiveKind::Tower || defensiveKind == DefensiveKind::Robot;
        if (isDefensiveDecor) return false;
    }
    return ConstructionInfo && ConstructionInfo->ConstructionStartTime;
}

Ref<const BuildingLevelInfo> SceneObject::GetBuildingLevelInfo() const {
    if (!IsBuilding()) throw InvalidOperationException("isn't building");
    return Type()->BuildingInfo->GetLevelInfo(ConstructionInfo->Level);
}

// A resource building must already be built, because its level info is dereferenced. With a limit
// of 1000, 400 stored, 200 produced per hour and a factor of 0.5, the result is 600 / 100 = 6
// hours.
TimeSpan SceneObject::GetLocalStorageFullTime() const {
    const auto levelInfo = GetBuildingLevelInfo();
    if (!Type()->BuildingInfo->IsResource()) return TimeSpan();
    // Each building produces only one resource. GetAny() returns its amount.
    const double freeSpace = levelInfo->LocalStorageLimit->GetAny() -
                             (BuildingInfo->LocalStorage ? BuildingInfo->LocalStorage->GetAny() : 0);
    // Only this part of the production goes into the storage. The player receives the rest directly.
    const double factor = Features()->LocalStorage->LocalStorageFactor;
    const double productionPerHour = Resources::Scale(*levelInfo->Resources, factor)->GetAny();
    return productionPerHour > 0 ? TimeSpan::FromHours(freeSpace / productionPerHour) : TimeSpan::MaxValue();
}

bool SceneObject::RepairBoostAllowed() const {
    // GetBuildingLevelInfo() would throw for other objects.
    if (!IsBuilding()) return false;
    const auto level = GetBuildingLevelInfo();
    return level && level->RepairBoostAllowed;
}

/// Replaces the object's data by a newer version from the server. Notifies the player if a building or technology has
/// reached a new level.
void SceneObject::Update(UserEditGuard& user, const Ref<SceneObject>& other) {
    // This value and `gainedLevels` must be computed before the assignments below, which overwrite
    // the old state.
    const bool hasBrokenChanged =
        BuildingInfo && other->BuildingInfo && BuildingInfo->Broken != other->BuildingInfo->Broken;
    const int32_t gainedLevels =
        ConstructionInfo && other->ConstructionInfo ? other->ConstructionInfo->Level - ConstructionInfo->Level : 0;
    Id = other->Id;
    TypeId = other->TypeId;
    UpdatableUtils::Update(user, ConstructionInfo, other->ConstructionInfo);
    UpdatableUtils::Update(user, BuildingInfo, other->BuildingInfo);
    UpdatableUtils::Update(user, TroopsInfo, other->TroopsInfo);
    UpdatableUtils::Update(user, DrawingInfo, other->DrawingInfo);
    // This part and the next three are shared with `other` and not copied, so a later change
    // inside one of them is visible through both objects.
    TechnologyInfo = other->TechnologyInfo;
    GraphicsInfo = other->GraphicsInfo;
    GemInfo = other->GemInfo;
    InventoryItemInfo = other->InventoryItemInfo;

    // A broken building can't be upgraded, so the screens must check again if the player can buy its next level.
    if (hasBrokenChanged) Buyable().OnChanged.Enqueue();
    // An update without a level change keeps `InstantFinish`, so the flag lasts until the paid
    // level arrives.
    if (gainedLevels == 0) return;
    // Notify the player only if `gainedLevels` is positive. It is negative if the server's state is slightly older than
    // the client's: the client has already finished the object, but the server hasn't.
    if (IsBuilding()) {
        if (gainedLevels > 0) user.Notifications().Enqueue(New<BuildingFinishedNotification>(UserRef(user, Ref(this))));
        // The event is raised for a lost level too, unlike the notification.
        user.Sector().OnBuildingFinished.Enqueue(this);
    }
    if (IsTechnology()) {
        // A player who has paid to finish the research at once needs no notification.
        if (gainedLevels > 0 && !ConstructionInfo->InstantFinish)
            user.Notifications().Enqueue(New<TechnologyResearchedNotification>(UserRef(user, Ref(this))));
        user.Technologies().OnChanged.Enqueue(this);
    }
    // `InstantFinish` suppressed the notification about this level only. The next one must be announced again.
    ConstructionInfo->InstantFinish = false;
}

}
