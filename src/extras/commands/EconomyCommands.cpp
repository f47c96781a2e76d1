#include "extras/commands/EconomyCommands.h"

#include <algorithm>
#include <cstdint>
#include <optional>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/VisitedUserWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(SetResourceMiningBoostsAutoRenewalInput, Object,
    FIELD(BoostAutoRenewal, "a"),
    FIELD(TypeId, "t"))

/// Creates a command that raises the production of a resource by `percentage` for some time. Throws if this resource
/// can't be boosted. If `autoRenewal` is true, the boost is bought again when it ends.
BuyResourceMiningBoostCmd::BuyResourceMiningBoostCmd(BoostTypeId boostTypeId, int32_t percentage, bool autoRenewal,
                                                     BoostItems items)
    : BuyBoostCmd(items), _boostTypeId(boostTypeId), _percentage(percentage), _autoRenewal(autoRenewal) {
    if (boostTypeId != BoostTypeId::ResourcesTitanite && boostTypeId != BoostTypeId::ResourcesUranium &&
        boostTypeId != BoostTypeId::ResourcesMoney && boostTypeId != BoostTypeId::ResourcesFuturePlasma)
        throw ArgumentException("boostType");
    Request()->Value->ResourceBoostPercentage = percentage;
}

BoostTarget BuyResourceMiningBoostCmd::Target() const { return {_boostTypeId, std::nullopt}; }

/// Checks if the shop sells this boost, and if no other boost for this resource is active. Adds to the request whether
/// the boost is bought again when it ends.
void BuyResourceMiningBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput& input) {
    input.AutoRenewal = _autoRenewal;
    if (!StaticData::GetResourceMiningBoostType(static_cast<int32_t>(_boostTypeId), _percentage))
        throw ClientLogicException(ErrorCode::Boost_BoostNotFound, "Could not found boost");
    if (user.ConstructionData()->GetMiningBoost(_boostTypeId))
        throw ClientLogicException(ErrorCode::Boost_ResourceMiningBoostAlreadyActive, "Boost is already added");
}

/// Adds the boost, which raises the production of a resource for some time. Notifies the screens that show the
/// production.
void BuyResourceMiningBoostCmd::Boost(UserEditGuard& user) {
    const auto notifyChanged = [](UserEditGuard& user) {
        user.Construction().ResourceMiningBoostsChanged.Enqueue();
        user.Effect().MarkAsDirtyAdditionalEffects();  // the game also lists this boost with the player's effects
    };
    const auto type = StaticData::GetResourceMiningBoostType(static_cast<int32_t>(_boostTypeId), _percentage);
    const auto& data = user.ConstructionData();
    // AddMiningBoost() also stores `_autoRenewal` as the player's last choice for the automatic renewal of boosts.
    // Restore the old choice if the server refuses the boost.
    AddUndo([=, before = data->ResourceMiningBoostAutoRenewal](UserEditGuard& user) {
        user.ConstructionData()->ResourceMiningBoostAutoRenewal = before;
        notifyChanged(user);
    });
    const auto boost = data->AddMiningBoost(user.Normalization().Time(), *type, _autoRenewal);
    AddUndo([boost](UserEditGuard& user) { user.ConstructionData()->ResourceMiningBoosts.Remove(boost); });
    notifyChanged(user);
}

/// Returns a pointer to the setting that says whether this boost is bought again when it ends. Returns null if the
/// boost doesn't raise the production of a resource.
static bool* FindAutoRenewal(const UserReadGuard& user, BoostTypeId typeId) {
    auto& data = *user.ConstructionData();
    switch (typeId) {
    case BoostTypeId::ResourcesTitanite: return &data.ResourceMiningBoostAutoRenewalTitanite;
    case BoostTypeId::ResourcesUranium: return &data.ResourceMiningBoostAutoRenewalUranium;
    case BoostTypeId::ResourcesMoney: return &data.ResourceMiningBoostAutoRenewalMoney;
    case BoostTypeId::ResourcesFuturePlasma: return &data.ResourceMiningBoostAutoRenewalFuturePlasma;
    default: return nullptr;
    }
}

SetResourceMiningBoostsAutoRenewalCmd::SetResourceMiningBoostsAutoRenewalCmd(bool isBoostAutoRenewalActive,
                                                                             BoostTypeId boostTypeId)
    : UserEditCmd("SetResourceMiningBoostsAutoRenewal", MakeInput<Input>([&](auto& input) {
                      input.BoostAutoRenewal = isBoostAutoRenewalActive;
                      input.TypeId = boostTypeId;
                  })) {}

/// Checks that the new setting for the automatic renewal differs from the current one.
void SetResourceMiningBoostsAutoRenewalCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const bool* const renewal = FindAutoRenewal(user, input->TypeId);
    const bool isActive = renewal && *renewal;
    if (isActive == input->BoostAutoRenewal)
        throw ClientLogicException(
            "Cannot activate/deactivate boost autorenewal that is currently already activated/deactivated.");
}

/// Switches the automatic renewal of a production boost on or off before the server has answered.
void SetResourceMiningBoostsAutoRenewalCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    bool* const renewal = FindAutoRenewal(user, input->TypeId);
    if (!renewal) return;
    *renewal = input->BoostAutoRenewal;
    // Validate() has checked that the setting changes, so the old value is the opposite.
    AddUndo([typeId = input->TypeId, oldValue = !input->BoostAutoRenewal](UserEditGuard& user) {
        *FindAutoRenewal(user, typeId) = oldValue;
    });
}

VANTREL_TYPE(RepairBuildingsInput, Object, FIELD(BuildingIds, "i"))

VANTREL_TYPE(RepairedBuilding, Object,
    FIELD(BuildingId, "i"),
    FIELD(ConstructionStartTime, "s"),
    FIELD(ConstructionFinishTime, "f"))

VANTREL_TYPE(RepairBuildingsOutput, Object, FIELD(Buildings, "b"))

VANTREL_TYPE(RepairBuildingForFriendInput, Object,
    FIELD(UserId, "u"),
    FIELD(BuildingId, "i"))

RepairBuildingsCmd::RepairBuildingsCmd(const List<int64_t>& buildingIds)
    : UserEditCmd("RepairBuildings",
                  MakeInput<RepairBuildingsInput>([&](auto& input) { input.BuildingIds = buildingIds; })) {}

static List<Ref<SceneObject>> GetBuildings(const UserReadGuard& user, const RepairBuildingsInput& input) {
    return input.BuildingIds.Select([&](int64_t id) { return user.Sector().GetBuilding(id); });
}

void RepairBuildingsCmd::Validate(const UserReadGuard& user, const Ref<RepairBuildingsInput>& input) {
    if (input->BuildingIds.IsNullOrEmpty()) RequireBroken(nullptr);
    for (const auto& building : GetBuildings(user, *input)) RequireBroken(building);
}

void RepairBuildingsCmd::PreEdit(UserEditGuard& user, const Ref<RepairBuildingsInput>& input) {
    AddUndo(StartRepair(user, GetBuildings(user, *input)));
}

void RepairBuildingsCmd::Edit(UserEditGuard& user, const Ref<RepairBuildingsInput>&,
                              const Ref<RepairBuildingsOutput>& output) {
    for (const auto& repaired : output->Buildings)
        if (const auto building = user.Sector().GetBuilding(repaired->BuildingId))
            SetRepairTimes(*building, repaired->ConstructionStartTime, repaired->ConstructionFinishTime);
    ConstructionSteps::UpdateBuying(user);
}

/// Creates a command that repairs a building of another player. The game server is divided into segments, and each
/// segment handles the requests about some of the players. So the request goes to the segment of that player.
RepairBuildingForFriendCmd::RepairBuildingForFriendCmd(const UserNote& userNote, int64_t buildingId)
    : GameCmd("RepairBuildingForFriend", MakeInput<RepairBuildingForFriendInput>([&](auto& input) {
                  input.UserId = userNote.Id;
                  input.BuildingId = buildingId;
              })),
      _userId(userNote.Id),
      _buildingId(buildingId) {
    Request()->SetSegment(userNote.SegmentId);
    EventCategory = vantrel::EventCategory::Buildings;
}

/// Called when the server has accepted the repair. Remembers the friend, because the player can help each friend only
/// once a day. Shows the building as repaired.
void RepairBuildingForFriendCmd::OnOk() {
    auto user = AppModel::EditUser();
    user.Sector().AddUserIdWithRepairedBuilding(_userId);
    // Show the repaired building only if the player is still visiting this friend.
    if (user.CurrentUser().Id() != _userId) return;
    if (const auto building = user.CurrentUser().Sector().GetBuilding(_buildingId))
        building->BuildingInfo->Broken = false;
}

VANTREL_TYPE(UpgradeDefensiveObjectInput, Object,
    FIELD(DefensiveObjectsIds, "i"),
    FIELD(BuyTypeId, "t"))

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
    // `TierTechnologies`, and so on.
    static constexpr int32_t TypesByTier[][5] = {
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
    static constexpr TechnologyTypeId TierTechnologies[] = {EmbrasureSystems2, EmbrasureSystems3, EmbrasureSystems4,
                                                            EmbrasureSystems5};
    // The fourth tier of walls exists in a plain and in a blue colour. The player gets the blue one, unless `buyTypeId`
    // is the plain one.
    static constexpr struct {
        int32_t Plain, Blue;
    } Variants[] = {{Id::BuildingIdWallLevel4, Id::BuildingIdWallLevel4Blue},
                    {Id::BuildingIdWallLevel4Tower, Id::BuildingIdWallLevel4TowerBlue},
                    {Id::BuildingIdWallLevel4Gate, Id::BuildingIdWallLevel4GateBlue}};

    // Blue walls have the same next tier as plain ones, but `TypesByTier` contains only the plain ones.
    for (const auto& variant : Variants)
        if (typeId == variant.Blue) typeId = variant.Plain;
    for (const auto& types : TypesByTier) {
        const auto tier = std::ranges::find(types, typeId) - types;
        if (tier >= std::ssize(TierTechnologies)) continue;
        int32_t nextType = types[tier + 1];
        for (const auto& variant : Variants)
            if (nextType == variant.Plain && buyTypeId != variant.Plain) nextType = variant.Blue;
        return DefensiveUpgrade{nextType, TierTechnologies[tier]};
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
    const auto difference = user.Shop().GetPrice(*_newType, /*level=*/1, /*withDiscount=*/true) -
                            user.Shop().GetPrice(*type, /*level=*/1, /*withDiscount=*/true);
    _payment.Require(user, difference->Scale(_buildings.Count()), "User has not enough resources.");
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

static void RequireFriends(const UserReadGuard& user, int32_t count, const char* message) {
    const auto& friends = user.KnownUsers().FriendUserIds();
    if (!friends || friends.Count() < count) throw ClientLogicException(ErrorCode::Generic_NotEnoughFriends, message);
}

BuySectorExtensionCmd::BuySectorExtensionCmd(const Ref<const SectorExtension>& extension)
    : UserEditCmd("BuyExtension", Clone(extension)), _payment(FirebaseItemCategory::BuySectorExtension) {
    EventCategory = vantrel::EventCategory::Shop;
}

/// Checks if the player can enlarge the base to this size. Some sizes cost resources, and others require a number of
/// friends.
void BuySectorExtensionCmd::Validate(const UserReadGuard& user, const Ref<SectorExtension>& extension) {
    const auto& extensions = StaticData::Current()->Extensions;
    if (!extensions || !extensions.Any([&](const auto& each) { return each->Equals(*extension); }))
        throw ClientLogicException(ErrorCode::SectorExtension_ExtensionNotFound, "Could not find extension");
    if (extension->RequiredFriends == 0)
        _payment.Require(user, extension->Price, "Not enought resources to extend sector");
    else
        RequireFriends(user, extension->RequiredFriends, "Not enought friends to extend sector");
}

/// Enlarges the base and takes the payment before the server has answered.
void BuySectorExtensionCmd::PreEdit(UserEditGuard& user, const Ref<SectorExtension>& extension) {
    // Some sizes of the base require a number of friends. The player doesn't pay for these sizes.
    if (extension->RequiredFriends == 0) AddUndo(_payment.Pay(user));
    auto& scene = *user.RawGameData()->Sector->SectorScene;
    // Undo steps run in reverse order. Add this step first, so that the screens are notified after the old size is
    // restored.
    AddUndo([extension](UserEditGuard& user) { user.Sector().OnSectorSizeChanged.Enqueue(extension); });
    AddUndo(Change(scene, &Scene::SizeX, extension->SideLength));
    AddUndo(Change(scene, &Scene::SizeY, extension->SideLength));
    user.Sector().OnSectorSizeChanged.Enqueue(extension);
}

void BuySectorExtensionCmd::Edit(UserEditGuard&, const Ref<SectorExtension>&, const Ref<Resources>& charged) {
    _payment.SetPrice(charged);
}

void BuySectorExtensionCmd::Finish(UserEditGuard&, const Ref<SectorExtension>&, const Ref<Resources>&) {
    _payment.Report();
}

BuySlotExtensionCmd::BuySlotExtensionCmd(const Ref<const SectorSlotExtension>& slotExtension)
    : UserEditCmd("BuySlotExtension", Clone(slotExtension)), _payment(FirebaseItemCategory::BuySlotExtension) {
    EventCategory = vantrel::EventCategory::Shop;
}

/// Checks if the player can buy this pack of building slots. Some packs are free, but require that the player has
/// enough friends. All other packs cost resources. The price and the number of friends depend on how many packs the
/// player already has.
void BuySlotExtensionCmd::Validate(const UserReadGuard& user, const Ref<SectorSlotExtension>& pack) {
    const auto configuration = StaticData::Current();
    const auto& packs = configuration->SectorSlotExtensions;
    if (!packs || packs.Count([&](const auto& each) { return each->Equals(*pack); }) != 1)
        throw ClientLogicException(ErrorCode::SectorExtension_ExtensionNotFound, "Could not find extension.");
    const auto& sector = *user.RawGameData()->Sector;
    if (sector.Slots && pack->SlotIds.Any([&](int32_t id) { return sector.Slots.Contains(id); }))
        throw ClientLogicException(ErrorCode::SectorExtension_OneOrMoreSlotsIsBoughtAlready,
                                   "One or more slots from pack is bought already.");
    const int32_t boughtPacks = sector.TotalBoughtExtensionPacks;
    // The required number of friends comes from the list of base sizes (`Extensions`), and not from
    // `SlotExtensionPrice::Friends`. For example, the third pack that the player buys requires as many friends as the
    // third size.
    if (pack->IsForFriends)
        RequireFriends(user, configuration->Extensions[boughtPacks]->RequiredFriends,
                       "Not enough friends to extend sector.");
    else
        _payment.Require(user, configuration->SlotExtensionPrices[boughtPacks]->Resources, "Not enough resources.");
}

/// Takes the payment and adds the building slots before the server has answered. Packs that require friends are free.
void BuySlotExtensionCmd::PreEdit(UserEditGuard& user, const Ref<SectorSlotExtension>& pack) {
    if (!pack->IsForFriends) AddUndo(_payment.Pay(user));
    const int32_t boughtPacks = user.RawGameData()->Sector->TotalBoughtExtensionPacks;
    user.Sector().SetTotalBoughtExtensionPacks(boughtPacks + 1);
    user.Sector().AddSlots(pack->SlotIds);
    AddUndo([pack, boughtPacks](UserEditGuard& user) {
        user.Sector().SetTotalBoughtExtensionPacks(boughtPacks);
        user.Sector().RemoveSlots(pack->SlotIds);
    });
    user.Sector().OnSectorSlotsAdded.Enqueue(pack);
}

void BuySlotExtensionCmd::Edit(UserEditGuard&, const Ref<SectorSlotExtension>&, const Ref<Resources>& charged) {
    _payment.SetPrice(charged);
}

void BuySlotExtensionCmd::Finish(UserEditGuard&, const Ref<SectorSlotExtension>&, const Ref<Resources>&) {
    _payment.Report();
}

}
