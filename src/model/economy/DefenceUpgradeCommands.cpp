#include "model/economy/DefenceUpgradeCommands.h"

#include <algorithm>
#include <span>

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(UpgradeDefensiveObjectInput, Object, nullptr,
    FIELD(DefensiveObjectsIds, "i"),
    FIELD(BuyTypeId, "t"))

VANTREL_TYPE(UpgradeRobotInput, Object, nullptr,
    FIELD(UpgradingRobotId, "i"),
    FIELD(NewRobotTypeId, "t"))

VANTREL_TYPE(UpgradeRobotOutput, Object, nullptr,
    FIELD(UpgradedRobot, "o"),
    FIELD(Price, "p"))

/// Returns what the player pays to replace a building of this level by the first level of a better type.
static Ref<Resources> GetPriceDifference(const UserReadGuard& user, const SceneObjectType& oldType, int32_t oldLevel,
                                         const SceneObjectType& newType) {
    return user.Shop().GetPrice(newType, /*level=*/1, /*withDiscount=*/true) -
           user.Shop().GetPrice(oldType, oldLevel, /*withDiscount=*/true);
}

struct DefensiveUpgrade {
    int32_t TypeId;
    TechnologyTypeId Technology;
};

/// Returns the next better type of a wall, a turret or a detector, and the technology that it requires. Returns null
/// for the best type. The next type of some walls exists in two colours. `buyTypeId` is the type with the colour that
/// the player wants.
static std::optional<DefensiveUpgrade> FindUpgrade(int32_t typeId, int32_t buyTypeId) {
    using Id = BuildingTypeId;
    using enum TechnologyTypeId;
    // Each row contains the five tiers of one kind of building. The second tier requires the first element of
    // `technologies`, and so on.
    static constexpr int32_t typesByTier[][5] = {
        {Id::BuildingIdDetectors, Id::BuildingIdDetectors2, Id::BuildingIdDetectors3, Id::BuildingIdDetectors4,
         Id::BuildingIdDetectors5},
        {Id::BuildingIdGunTurrets, Id::BuildingIdGunTurrets2, Id::BuildingIdGunTurrets3, Id::BuildingIdGunTurrets4,
         Id::BuildingIdGunTurrets5},
        {Id::BuildingIdMissileTurrets, Id::BuildingIdMissileTurrets2, Id::BuildingIdMissileTurrets3,
         Id::BuildingIdMissileTurrets4, Id::BuildingIdMissileTurrets5},
        {Id::BuildingIdWallLevel1, Id::BuildingIdWallLevel2, Id::BuildingIdWallLevel3, Id::BuildingIdWallLevel4,
         Id::BuildingIdWallLevel5},
        {Id::BuildingIdWallLevel1Tower, Id::BuildingIdWallLevel2Tower, Id::BuildingIdWallLevel3Tower,
         Id::BuildingIdWallLevel4Tower, Id::BuildingIdWallLevel5Tower},
        {Id::BuildingIdWallLevel1Gate, Id::BuildingIdWallLevel2Gate, Id::BuildingIdWallLevel3Gate,
         Id::BuildingIdWallLevel4Gate, Id::BuildingIdWallLevel5Gate}};
    static constexpr TechnologyTypeId technologies[] = {EmbrasureSystems2, EmbrasureSystems3, EmbrasureSystems4,
                                                        EmbrasureSystems5};
    // The fourth tier of walls exists in a plain and in a blue colour. The player gets the blue one, unless `buyTypeId`
    // is the plain one.
    static constexpr struct {
        int32_t Plain, Blue;
    } variants[] = {{Id::BuildingIdWallLevel4, Id::BuildingIdWallLevel4Blue},
                    {Id::BuildingIdWallLevel4Tower, Id::BuildingIdWallLevel4TowerBlue},
                    {Id::BuildingIdWallLevel4Gate, Id::BuildingIdWallLevel4GateBlue}};

    // Blue walls have the same next tier as plain ones, but `typesByTier` contains only the plain ones.
    for (const auto& variant : variants)
        if (typeId == variant.Blue) typeId = variant.Plain;
    for (const auto& types : typesByTier) {
        const auto tier = std::ranges::find(types, typeId) - types;
        if (tier >= std::ssize(technologies)) continue;
        int32_t nextType = types[tier + 1];
        for (const auto& variant : variants)
            if (nextType == variant.Plain && buyTypeId != variant.Plain) nextType = variant.Blue;
        return DefensiveUpgrade{nextType, technologies[tier]};
    }
    return {};
}

/// Creates a command that replaces defensive buildings of one type by the next better type. For some walls, this type
/// exists in two colours. `buyTypeId` then selects the colour.
UpgradeDefensiveObjectCmd::UpgradeDefensiveObjectCmd(const List<int64_t>& defensiveObjectsIds, int32_t buyTypeId)
    : UserEditCmd("UpgradeDefensiveObject", MakeInput<Input>([&](auto& input) {
                      input.DefensiveObjectsIds =
                          defensiveObjectsIds.Select([](int64_t id) { return static_cast<int32_t>(id); });
                      input.BuyTypeId = buyTypeId;
                  })),
      _payment(FirebaseItemCategory::UpgradeDefensBuild, buyTypeId) {
    EventCategory = vantrel::EventCategory::Buildings;
}

/// Checks if the player can replace several defensive buildings of one type by the next better type. This requires a
/// technology. The player pays the difference of the prices.
void UpgradeDefensiveObjectCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    _buildings = input->DefensiveObjectsIds.Select([&](int32_t id) {
        const auto building = user.Sector().GetBuilding(id);
        if (building) return building;
        throw ClientLogicException(ErrorCode::Generic_ObjectNotFound,
                                   Format("Building with {0} type id was not found in user sector.", id));
    });
    // If the list is empty, there is nothing to replace, so the player pays nothing.
    if (_buildings.IsNullOrEmpty()) return _payment.Require(user, Resources::Empty(), "");

    const auto type = _buildings.First()->Type();
    if (!_buildings.All([&](const auto& each) { return each->TypeId == type->Id && each->Id >= 0; }))
        throw ClientLogicException(ErrorCode::Generic_ObjectTypeMismatch,
                                   "Defensive buildings that you want to upgrade must have the same type.");
    if (!type->BuildingInfo->IsDefensive())
        throw ClientLogicException(ErrorCode::Generic_InvalidObjectType, "Buildings must have defensive type.");
    const auto upgrade = FindUpgrade(type->Id, input->BuyTypeId);
    _newType = upgrade ? StaticData::GetObjectType(upgrade->TypeId) : nullptr;
    if (!_newType)
        throw ClientLogicException(ErrorCode::Shop_MaximumLevelReached,
                                   "Defensive building maximum level reached. There are no levels to upgrade anymore.");
    if (!user.Technologies().HasActiveTechnology(static_cast<int32_t>(upgrade->Technology)))
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought,
                                   Format("User has not active technology with id [{0}].", upgrade->Technology));
    _payment.Require(user, GetPriceDifference(user, *type, /*oldLevel=*/1, *_newType)->Scale(_buildings.Count()),
                     "User has not enough resources.");
}

/// Replaces the buildings and takes the payment before the server has answered.
void UpgradeDefensiveObjectCmd::PreEdit(UserEditGuard& user, const Ref<Input>&) {
    // Some buildings make the training of troops faster, so the new buildings can change the training times. Restore
    // the old times if the server refuses the upgrade.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    const auto update = [](UserEditGuard& user) {
        user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
        user.Sector().OnBuildingUpgradeFinished.Enqueue();
    };
    AddUndo(update);
    for (const auto& building : _buildings) Upgrade(user, building);
    AddUndo(_payment.Pay(user));
    update(user);
}

/// Replaces one building by the new type. The player gets experience points for the new building, but these points
/// don't count in tournaments.
void UpgradeDefensiveObjectCmd::Upgrade(UserEditGuard& user, const Ref<SceneObject>& building) {
    const auto type = building->Type();
    auto& position = *building->GraphicsInfo;
    AddUndo([building, type, x = position.X, y = position.Y](UserEditGuard& user) {
        building->GraphicsInfo->X = x;
        building->GraphicsInfo->Y = y;
        ConstructionSteps::ChangeType(user, building, type);
    });

    // The new building can be deeper than the old one (`SizeY`). Near an edge of the base, it grows towards the edge,
    // so subtract the additional depth from its position. For a mirrored building near the edge at X = 0, change X. For
    // other buildings near the edge at Y = 0, change Y.
    constexpr int32_t EdgeWidth = 11;  // buildings with a smaller X or Y are near the edge
    const int32_t growth = _newType->GraphicsInfo->SizeY.value_or(0) - type->GraphicsInfo->SizeY.value_or(0);
    if (position.IsMirrored && position.X < EdgeWidth)
        position.X -= growth;
    else if (position.Y < EdgeWidth)
        position.Y -= growth;
    ConstructionSteps::ChangeType(user, building, _newType);

    const int32_t points = user.Experience().GetPoints(building, /*forNextLevel=*/false);
    const auto added = user.Experience().AddPoints(points, /*addToTournament=*/false);
    AddUndo([added](UserEditGuard& user) { user.Experience().RemovePoints(*added, /*addToTournament=*/false); });
}

void UpgradeDefensiveObjectCmd::Edit(UserEditGuard& user, const Ref<Input>&) {
    for (const auto& building : _buildings) user.Stats().ObjectFinished(*building);
}

void UpgradeDefensiveObjectCmd::Finish(UserEditGuard&, const Ref<Input>&) { _payment.Report(); }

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
