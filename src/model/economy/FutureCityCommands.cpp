#include "model/economy/FutureCityCommands.h"

#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/UndoStep.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPrize.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(OpenFutureCityOutput, Object,
    FIELD(UserPrize, "p"))

VANTREL_TYPE(UpgradeConstructionWorkerOutput, Object,
    FIELD(Price, "r"))

/// Checks if the player can open the city of the future, which is a second part of the base. The player must have
/// reached a certain level, have won a raid of a certain level, and have researched some technologies.
void OpenFutureCityCmd::Validate(const UserReadGuard& user) {
    const auto& settings = *Features()->FutureCity;
    if (!settings.Enabled)
        throw ClientLogicException(ErrorCode::FutureCity_FeatureDisabled, "Future city is disabled");
    if (user.FutureCity().FutureCityAvailable())
        throw ClientLogicException(ErrorCode::FutureCity_AlreadyAvailable, "Future city is already available");
    if (user.RawGameData()->Account->Level < settings.RequiredUserLevel)
        throw ClientLogicException(ErrorCode::FutureCity_LowUserLevel, "User has not reached required minimal level");
    if (user.Raids().MaxWonLevel() < settings.RequiredRaidLocationMaxWonLevel)
        throw ClientLogicException(ErrorCode::FutureCity_LowRaidMaxWonLevel,
                                   "User has not reached required minimal max won level");
    const auto& technologies = StaticData::Current()->FutureCityRequiredTechnologies;
    if (technologies &&
        !technologies.All([&](int32_t typeId) { return user.Technologies().HasActiveTechnology(typeId); }))
        throw ClientLogicException(ErrorCode::FutureCity_RequiredTechnologyMissing,
                                   "User has not researched required technologies");
}

/// Creates a building in the city of the future. Each building stands in a slot, which is a fixed place. Chooses the
/// first slot of the given kind.
static Ref<SceneObject> MakeFutureBuilding(int32_t typeId, SlotKindId slotKind) {
    const auto slot = StaticData::Current()->SlotData->GetSlots(slotKind).FirstOrDefault(
        [](const auto& each) { return each->Layer == SceneLayer::Future; });
    return SceneObjectFactory::MakeBuyingBuilding(StaticData::GetObjectType(typeId), slot->Id, /*isMirrored=*/false,
                                                  SceneLayer::Future);
}

/// Opens the city of the future at once, before the server has answered. The player gets its first two buildings and
/// one builder who can work there.
void OpenFutureCityCmd::PreEdit(UserEditGuard& user) {
    user.FutureCity().EnableFutureCity();
    AddUndo([](UserEditGuard& user) { user.FutureCity().UndoEnableFutureCity(); });
    for (const auto& building : {MakeFutureBuilding(BuildingTypeId::FuturePlasmaStorage, SlotKindId::FutureStandard),
                                 MakeFutureBuilding(BuildingTypeId::FutureGate, SlotKindId::FutureGate)}) {
        user.Sector().PlaceObject(building);
        AddUndo([building](UserEditGuard& user) { user.Sector().RemoveSceneObject(building); });
    }
    const auto setWorkers = [](UserEditGuard& user, int32_t count) {
        user.ConstructionData()->UpgradedConstructionWorkersCount = count;
        user.Workers().TryUpdate();
    };
    // Only upgraded builders can work in the city of the future. Change() sets their number to 1 now, and the undo step
    // restores the old number.
    AddUndo(Change(user, user.ConstructionData()->UpgradedConstructionWorkersCount, 1, setWorkers));
}

void OpenFutureCityCmd::Edit(UserEditGuard& user, const Ref<OpenFutureCityOutput>& output) {
    if (output->UserPrize) user.Shop().GivePrize(*output->UserPrize);
}

UpgradeConstructionWorkerCmd::UpgradeConstructionWorkerCmd()
    : UserEditCmd("UpgradeConstructionWorker"), _payment(FirebaseItemCategory::ConstructionWorker) {}

/// Checks if the player can upgrade one more builder. Only upgraded builders can work in the city of the future.
void UpgradeConstructionWorkerCmd::Validate(const UserReadGuard& user) {
    if (!Features()->FutureCity->Enabled)
        throw ClientLogicException(ErrorCode::Generic_FunctionalityIsDisabled,
                                   "Additional construction workers are disabled");
    if (user.Workers().MaxWorkersUpgradeCountReached())
        throw ClientLogicException(ErrorCode::Shop_ConstructionWorkersCountLimitReached,
                                   "Construction workers upgrade count limit reached");
    const int32_t upgradedWorkers = user.ConstructionData()->UpgradedConstructionWorkersCount;
    _payment.Require(user, StaticData::Current()->ConstructionData->GetWorkerNextUpgradePrice(upgradedWorkers),
                     "not enought resources");
}

/// Takes the payment and upgrades a builder. This happens at once, before the server has answered.
void UpgradeConstructionWorkerCmd::PreEdit(UserEditGuard& user) {
    const auto addWorkers = [](UserEditGuard& user, int32_t count) {
        user.ConstructionData()->UpgradedConstructionWorkersCount += count;
        user.Workers().TryUpdate();
    };
    AddUndo(_payment.Pay(user));
    addWorkers(user, 1);
    AddUndo([addWorkers](UserEditGuard& user) { addWorkers(user, -1); });
}

void UpgradeConstructionWorkerCmd::Edit(UserEditGuard& user, const Ref<UpgradeConstructionWorkerOutput>& output) {
    _payment.Settle(user, output->Price);
}

void UpgradeConstructionWorkerCmd::Finish(UserEditGuard&, const Ref<UpgradeConstructionWorkerOutput>&) {
    _payment.Report();
}

}
