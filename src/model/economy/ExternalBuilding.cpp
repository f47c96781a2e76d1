/*
 * Implements the state of an outpost and of the bonuses it produces. The constructor decides by
 * type which factory the outpost gets, and the bonus methods later choose their path by which
 * factory exists. Configuration isn't stored in the outpost: Type() looks it up by TypeId, and
 * LevelInfo() and RequiredObjects() build on that and return null if it is missing.
 */
#include "model/economy/ExternalBuilding.h"

#include <algorithm>

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(BonusConstructionInfo, Object,
    FIELD(StartTime, "s"),
    FIELD(FinishTime, "f"),
    FIELD(LeftTime, "l"))

VANTREL_TYPE(ScrewsBonusFactory, Object,
    FIELD(ProducedScrews, "s"),
    FIELD(ConstructionInfo, "c"))

VANTREL_TYPE(UserPrizeBonusFactory, Object,
    FIELD(ProducedPrizes, "p"),
    FIELD(ConstructionInfo, "c"))

VANTREL_TYPE(ExternalBuilding, Object,
    FIELD(Id, "i"),
    FIELD(SlotId, "s"),
    FIELD(TypeId, "t"),
    FIELD(ConstructionInfo, "c"),
    FIELD(ConstructionLeftTime, "l"),
    FIELD(IsBroken, "b"),
    FIELD(IsDeploying, "d"),
    FIELD(UserPrizeFactory, "pf"),
    FIELD(ScrewsFactory, "sf"))

ScrewsBonusFactory::ScrewsBonusFactory() : ConstructionInfo(New<BonusConstructionInfo>()) {}

UserPrizeBonusFactory::UserPrizeBonusFactory()
    : ProducedPrizes(List<Ref<UserPrize>>::New()), ConstructionInfo(New<BonusConstructionInfo>()) {}

// Without a limit, production never counts as full. A null list counts as 0 prizes, and reaching
// the limit exactly is enough: 3 prizes with a limit of 3 give true.
bool UserPrizeBonusFactory::LimitReached(std::optional<int32_t> limit) const {
    return limit && (ProducedPrizes ? ProducedPrizes.Count() : 0) >= *limit;
}

ExternalBuilding::ExternalBuilding(ExternalBuildingTypeId typeId, std::optional<int32_t> slotId, int32_t id)
    : Id(id), SlotId(slotId), TypeId(typeId), ConstructionInfo(New<ConstructionObjInfo>()) {
    // Other types get no factory, so BonusConstructionInfo() returns null for them.
    if (typeId == ExternalBuildingTypeId::ScrewsMine) ScrewsFactory = New<ScrewsBonusFactory>();
    if (typeId == ExternalBuildingTypeId::BoostProducer) UserPrizeFactory = New<UserPrizeBonusFactory>();
}

Ref<const ExternalBuildingType> ExternalBuilding::Type() const {
    const auto slots = StaticData::Current()->ExternalSlotsData;
    return slots ? slots->GetExternalBuildingType(TypeId) : nullptr;
}

Ref<const ExternalBuildingLevelInfo> ExternalBuilding::LevelInfo(int32_t least) const {
    const auto type = Type();
    // `least` only raises the level: with 1, level 0 becomes 1, but level 3 stays 3.
    return type ? type->GetLevelInfo(std::max(ConstructionInfo->Level, least)) : nullptr;
}

// Level 0 means that the first construction hasn't ended. A running upgrade isn't checked, so it
// doesn't make an outpost inactive.
bool ExternalBuilding::IsActive() const { return SlotId && !IsBroken && !IsDeploying && ConstructionInfo->Level > 0; }

Ref<BonusConstructionInfo> ExternalBuilding::BonusConstructionInfo() const {
    if (UserPrizeFactory) return UserPrizeFactory->ConstructionInfo;
    return ScrewsFactory ? ScrewsFactory->ConstructionInfo : nullptr;
}

ExternalBuildingBuyable& ExternalBuilding::Buyable() const {
    // Created on first use. Later calls return the same object, so its state is kept.
    if (!_buyable) _buyable = New<ExternalBuildingBuyable>();
    return *_buyable;
}

List<Ref<const RequiredObject>> ExternalBuilding::RequiredObjects() const {
    const auto type = Type();
    // At level 0 this reads the requirements of level 1. If there is no next level, the result is
    // null.
    const auto next = type ? type->GetLevelInfo(ConstructionInfo->Level + 1) : nullptr;
    return next ? next->RequiredObjects : nullptr;
}

bool ExternalBuilding::ProducedBonusesEmpty() const {
    return ScrewsFactory ? ScrewsFactory->IsBonusEmpty() : UserPrizeFactory->IsBonusEmpty();
}

bool ExternalBuilding::BonusProductionLimitReached() const {
    const auto level = LevelInfo();
    // A level without data or without a prize bonus has no limit, so the result is then false.
    const auto limit = level && level->PrizeBonus ? level->PrizeBonus->CountLimit : std::nullopt;
    return ScrewsFactory ? ScrewsFactory->LimitReached(limit) : UserPrizeFactory->LimitReached(limit);
}

}
