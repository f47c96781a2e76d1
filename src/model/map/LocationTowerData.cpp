#include "model/map/LocationTowerData.h"

#include "base/Register.h"
#include "model/map/TroopsOrderId.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"

namespace vantrel {

VANTREL_TYPE(ResourceTransfer, Object, "Assets.Core.Model.Gameplay.Maps.ResourceTransfer",
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(Resources, "r"))

VANTREL_TYPE(AntigenMutation, Object, "Assets.Core.Model.Gameplay.Maps.AntigenMutation",
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(AntigenSpent, "a"))

VANTREL_TYPE(AntigenTransfer, Object, "Assets.Core.Model.Gameplay.Maps.AntigenTransfer",
    FIELD(UserId, "u"),
    FIELD(Date, "d"),
    FIELD(AntigenSent, "a"),
    FIELD(SourceTowerId, "s"),
    FIELD(TargetTowerId, "t"))

VANTREL_TYPE(TroopsTransfer, Object, "Assets.Core.Model.Gameplay.Maps.TroopsTransfer",
    FIELD(UserId, "i"),
    FIELD(TransferDate, "d"),
    FIELD(OrderId, "o"),
    FIELD(Troops, "t"))

VANTREL_TYPE(TowerUnitSlot, Object, "Assets.Core.Model.Gameplay.Maps.TowerUnitSlot",
    FIELD(SlotId, "i"),
    FIELD(Bought, "b"),
    FIELD(UserId, "uid"))

VANTREL_TYPE(TowerFortification, Object, "Assets.Core.Model.Gameplay.Maps.TowerFortification",
    FIELD(TypeId, "t"),
    FIELD(Level, "l"),
    FIELD(StartUpgradeTime, "s"),
    FIELD(FinishUpgradeTime, "f"),
    FIELD(Resources, "r"),
    FIELD(ResourceTransferHistory, "h"))

VANTREL_TYPE(TowerFortificationData, Object, "Assets.Core.Model.Gameplay.Maps.TowerFortificationData",
    FIELD(Fortifications, "t"))

VANTREL_TYPE(LocationTowerData, Object, "Assets.Core.Model.Gameplay.Maps.LocationTowerData",
    FIELD(Level, "l"),
    FIELD(BonusLevel, "x"),
    FIELD(Resources, "r"),
    FIELD(ResourceTransferHistory, "h"),
    FIELD(ConsumptionStartTime, "c"),
    FIELD(LastDowngradeTime, "d"),
    FIELD(LastTowerGuardAttackTime, "z"),
    FIELD(NextTowerGuardAttackTime, "y"),
    FIELD(NextTowerGuardAttackIsIntelligence, "i"),
    FIELD(GuardPowerLimit, "p"),
    FIELD(Antigen, "a"),
    FIELD(AntigenMutationHistory, "m"),
    FIELD(AntigenTransferHistory, "t"),
    FIELD(TroopsTransferHistory, "o"),
    FIELD(UnitSlots, "s"),
    FIELD(Number, "n"),
    FIELD(FortificationData, "f"),
    FIELD(UpgradeStartTime, "us"),
    FIELD(UpgradeFinishTime, "uf"))

TowerFortification& LocationTowerData::GetFortification(TowerFortificationTypeId typeId) {
    if (!FortificationData) FortificationData = New<TowerFortificationData>();
    auto& all = FortificationData->Fortifications;
    if (!all) all = List<Ref<TowerFortification>>::New();
    auto fortification = all.FirstOrDefault([&](const auto& each) { return each->TypeId == typeId; });
    if (!fortification) {
        fortification = New<TowerFortification>();
        fortification->TypeId = typeId;
        all.Add(fortification);
    }
    return *fortification;
}

}
