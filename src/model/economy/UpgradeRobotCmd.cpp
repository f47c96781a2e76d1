#include "model/economy/UpgradeRobotCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(UpgradeRobotInput, Object,
    FIELD(UpgradingRobotId, "i"),
    FIELD(NewRobotTypeId, "t"))

VANTREL_TYPE(UpgradeRobotOutput, Object,
    FIELD(UpgradedRobot, "o"),
    FIELD(Price, "p"))

/// Returns what the player pays to replace a building of this level by the first level of a better type.
static Ref<Resources> GetPriceDifference(const UserReadGuard& user, const SceneObjectType& oldType, int32_t oldLevel,
                                         const SceneObjectType& newType) {
    return user.Shop().GetPrice(newType, /*level=*/1, /*withDiscount=*/true) -
           user.Shop().GetPrice(oldType, oldLevel, /*withDiscount=*/true);
}

/// Creates the command that replaces this robot by a robot of the better type `newRobotType`.
UpgradeRobotCmd::UpgradeRobotCmd(const UserRef<SceneObject>& robot, int32_t newRobotType)
    : UserEditCmd("UpgradeRobot", MakeInput<UpgradeRobotInput>([&](auto& input) {
                      input.UpgradingRobotId = robot.Get(AppModel::ReadUser())->Id;
                      input.NewRobotTypeId = newRobotType;
                  })),
      _robot(robot.Get(AppModel::ReadUser())),
      _payment(FirebaseItemCategory::UpgradeRobot, newRobotType) {
    EventCategory = vantrel::EventCategory::Buildings;
}

/// Checks if the player can replace the robot by a better type. The old robot must have its highest level and must not
/// be broken.
void UpgradeRobotCmd::Validate(const UserReadGuard& user, const Ref<UpgradeRobotInput>& input) {
    const ClientLogicException invalid(ErrorCode::Generic_ObjectsDataMismatch, "Invalid object data");
    if (!user.Sector().GetBuilding(_robot->Id))
        throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Object is not found");
    if (_robot->GraphicsInfo->IsHidden) throw invalid;
    const auto type = _robot->Type();
    if (!type->SaleableInfo)
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought, "Object cannot be bought");
    const bool isUnconfirmed = _robot->Id < 0;  // the server hasn't answered the purchase of the robot yet
    if (isUnconfirmed || _robot->Level() < _robot->MaxLevel() || _robot->BuildingInfo->Broken) throw invalid;

    const auto& robots = StaticData::Current()->RobotUpgradeList;
    if (!robots) throw ClientLogicException(ErrorCode::Generic_FunctionalityIsDisabled, "Functionality Is Disabled");
    const int32_t currentIndex = robots.IndexOf(type->Id);
    // The list is sorted by strength, so the new type must come later than the old one.
    if (currentIndex < 0 || robots.IndexOf(input->NewRobotTypeId) <= currentIndex) throw invalid;
    _payment.Require(
        user, GetPriceDifference(user, *type, _robot->Level(), *StaticData::GetObjectType(input->NewRobotTypeId)),
        "Not enought resources");
}

/// Changes the type of the robot, sets its level to 0 and starts the construction of its first level, before the server
/// has answered.
void UpgradeRobotCmd::PreEdit(UserEditGuard& user, const Ref<UpgradeRobotInput>& input) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo(&ConstructionSteps::UpdateBuying);
    AddUndo(Keep(*_robot->ConstructionInfo));
    AddUndo([robot = _robot, type = _robot->Type()](UserEditGuard& user) {
        ConstructionSteps::ChangeType(user, robot, type);
    });
    ConstructionSteps::ChangeType(user, _robot, StaticData::GetObjectType(input->NewRobotTypeId));
    _robot->ConstructionInfo->Level = 0;
    const int32_t buildingsCount = user.Sector().GetBuildingsCount(input->NewRobotTypeId, /*minLevel=*/0);
    user.ConstructionData()->SetConstructionPeriod(*_robot, user.Normalization().Time(), /*instantly=*/false,
                                                   buildingsCount);
    AddUndo(_payment.Pay(user));
    ConstructionSteps::UpdateBuying(user);  // the construction needs a worker
}

void UpgradeRobotCmd::Edit(UserEditGuard& user, const Ref<UpgradeRobotInput>&, const Ref<UpgradeRobotOutput>& output) {
    if (output->UpgradedRobot) _robot->Update(user, output->UpgradedRobot);
    _payment.Settle(user, output->Price);
}

void UpgradeRobotCmd::Finish(UserEditGuard&, const Ref<UpgradeRobotInput>&, const Ref<UpgradeRobotOutput>&) {
    _payment.Report();
}

}
