#include "model/alliance/AllianceCityCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/LocationCityData.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(CitySearchItem, Object,
    FIELD(CityId, "i"),
    FIELD(AllianceId, "a"),
    FIELD(CityMapPos, "m"),
    FIELD(Level, "l"),
    FIELD(Influence, "x"),
    FIELD(RelationsByAllianceId, "r"),
    FIELD(Revision, "z"),
    FIELD(SegmentId, "s"))

VANTREL_TYPE(AllianceCitySearchInput, Object,
    FIELD(CityLevel, "k"),
    FIELD(SearchLevel, "l"),
    FIELD(OrderTypeId, "o"),
    FIELD(Desc, "d"),
    FIELD(StartIndex, "s"),
    FIELD(Count, "e"))

VANTREL_TYPE(AllianceCitySearchOutput, Object,
    FIELD(CitySearchItems, "c"),
    FIELD(AllianceNotes, "a"),
    FIELD(LocationNotes, "l"),
    FIELD(LastIndex, "m"))

VANTREL_TYPE(CityPositionInput, Object,
    FIELD(Pos, "p"))

VANTREL_TYPE(UpgradeCityTechnologyInput, Object,
    FIELD(AllianceCityId, "c"),
    FIELD(TechnologyId, "t"))

VANTREL_TYPE(BoostCityTechnologyInput, Object,
    FIELD(TechnologyTypeId, "t"))

VANTREL_TYPE(BuyCashInput, Object,
    FIELD(UpgradeCity, "u"))

VANTREL_TYPE(BuyTechPointsInput, Object,
    FIELD(TypeId, "t"),
    FIELD(UpgradeTechnology, "b"))

VANTREL_TYPE(RenameCityInput, Object,
    FIELD(Name, "n"))

VANTREL_TYPE(RenameCityOutput, Object,
    FIELD(Price, "p"))

VANTREL_TYPE(TeleportCityOutput, Object,
    FIELD(UsedItemTypeId, "i"))

// The following functions check the conditions of the commands. The error texts are equal to those of the server.

static void RequireAlliance(const UserReadGuard& user, const char* errorMessage = "Not in alliance") {
    if (!user.Alliance().HasAlliance())
        throw ClientLogicException(ErrorCode::Alliance_UserIsNotAllianceMember, errorMessage);
}
static void RequireCity(const UserReadGuard& user, const char* errorMessage = "No alliance city discovered") {
    if (!user.Alliance().City().HasAllianceCity())
        throw ClientLogicException(ErrorCode::AllianceCity_AllianceHasNoCity, errorMessage);
}
static void RequireNoDeletion(const UserReadGuard& user, const char* errorMessage = "Alliance city is deleting") {
    if (user.Alliance().DeletionInProgress()) throw ClientLogicException(ErrorCode::Alliance_Deleted, errorMessage);
}
static void RequireNoTrial(const UserReadGuard& user, const char* errorMessage = "Alliance member is on trial period") {
    if (user.Alliance().UserIsTrial())
        throw ClientLogicException(ErrorCode::AllianceCity_AllianceMemberIsOnTrialPeriod, errorMessage);
}
static void RequirePermissions(const UserReadGuard& user, const char* errorMessage = "Operation not permitted") {
    if (!user.Alliance().City().HasCityPermissions())
        throw ClientLogicException(ErrorCode::AllianceCity_OperationIsNotPermitted, errorMessage);
}

/// Creates the request for one page of the list of alliance cities. The list contains only cities whose level is
/// `searchLevel`. The page starts with the city at `startIndex` and has up to `count` cities. The server also expects
/// the level of the own alliance's city, which is 0 if there is no city.
AllianceCitySearchCmd::AllianceCitySearchCmd(int32_t searchLevel, OrderTypeId order, bool desc, int32_t startIndex,
                                             int32_t count)
    : GameCmd("CitySearch", MakeInput<AllianceCitySearchInput>([&](auto& input) {
                  const int32_t ownCityLevel = AppModel::ReadUser().Alliance().City().Level();
                  input.CityLevel = ownCityLevel;
                  input.SearchLevel = searchLevel;
                  input.OrderTypeId = order;
                  input.Desc = desc;
                  input.StartIndex = startIndex;
                  input.Count = count;
              })) {}

/// Stores the found cities and their alliances in the caches. Screens read them from there.
void AllianceCitySearchCmd::OnOk(const Ref<AllianceCitySearchOutput>& output) {
    if (!output) return;
    AppModel::LocationNotes().Update(output->LocationNotes);
    AppModel::AllianceNotes().Update(output->AllianceNotes);
}

CreateAllianceCityCmd::CreateAllianceCityCmd(const Ref<MapPos>& pos)
    : AllianceCmd("CreateCity", MakeInput<CityPositionInput>([&](auto& input) { input.Pos = pos; })) {}

void CreateAllianceCityCmd::OnOkFull() { AllianceLoader::Update(); }
void CreateAllianceCityCmd::OnOkPartial() { AllianceLoader::Update(); }

UpgradeTechnologyCmd::UpgradeTechnologyCmd(int32_t technologyId)
    : AllianceCmd("AllianceCity.UpgradeTechnology", MakeInput<UpgradeCityTechnologyInput>([&](auto& input) {
                      const auto cityId = AppModel::ReadUser().Alliance().City().Id();
                      if (!cityId) throw ArgumentException("User ha no alliance city!");
                      input.AllianceCityId = *cityId;
                      input.TechnologyId = technologyId;
                  })) {}

void ReloadAllianceCity(const UserEditGuard& user) {
    user.Alliance().City().LoadCity();
    AllianceLoader::Update();  // loads the remaining cash and points of the alliance
}

/// Shows that the upgrade of the city has started, before the new state of the city is loaded. Otherwise, the player
/// could try to start the upgrade again.
static void BeginUpgrade(UserEditGuard& user) {
    auto& city = user.Alliance().City();
    const DateTime now = user.Normalization().Time();
    const auto nextLevelInfo = StaticData::Current()->AllianceCityData->GetCityLevelInfo(city.Level() + 1);
    if (nextLevelInfo && !city.IsAllianceCityUpgrading())
        city.UpgradeStarted(now, now + TimeSpan::FromHours(nextLevelInfo->UpgradeTimeHrs));
}
/// Shows that the research of a technology has started, before the new state of the city is loaded. Otherwise, the
/// player could try to start the research again.
static void BeginResearch(UserEditGuard& user, int32_t typeId) {
    auto& technologies = user.Alliance().City().Technology();
    const auto type = StaticData::Current()->AllianceCityData->GetTechnologyType(typeId);
    const auto technology = technologies[typeId];
    const DateTime now = user.Normalization().Time();
    if (!type || !technology) return;
    // The index of level 1 is 0. So the number of the current level is also the index of the next level.
    const int32_t nextLevelIndex = technology->Level();
    if (const auto nextLevelInfo = type->GetLevelInfo(nextLevelIndex))
        technologies.UpgradeStarted(typeId, now, now + TimeSpan::FromSeconds(nextLevelInfo->ConstructionSeconds));
}

void UpgradeCityCmd::OnOkFull(const Ref<AllianceResources>&) {
    EditAlliance([](UserEditGuard& user) {
        BeginUpgrade(user);
        ReloadAllianceCity(user);
    });
}
void UpgradeCityCmd::OnOkPartial(const Ref<AllianceResources>& resources) { OnOkFull(resources); }
void UpgradeTechnologyCmd::OnOkFull() {
    EditAlliance([typeId = Request()->Value->TechnologyId](UserEditGuard& user) {
        BeginResearch(user, typeId);
        ReloadAllianceCity(user);
    });
}
void UpgradeTechnologyCmd::OnOkPartial() { OnOkFull(); }

BoostCityUpgradeCmd::BoostCityUpgradeCmd()
    : CityPurchaseCmd(Payment(FirebaseItemCategory::BoostCity), "BoostCityUpgrade") {}

/// Checks if the player can pay to finish the upgrade of the alliance's city at once. New members can't do this during
/// their trial period.
void BoostCityUpgradeCmd::Validate(const UserReadGuard& user) {
    RequireAlliance(user, "User not in alliance");
    RequireNoTrial(user, "User is on trial period");
    RequireCity(user, "Alliance has no city");
    const auto finish = user.Alliance().City().UpgradeFinishTime();
    if (!finish) throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing, "City is not upgrading");
    // ChangeCity() will set the city to this level after the server's answer. Compute the level now, because the
    // upgrade may finish before the answer arrives. Then Level() + 1 would be too high.
    _nextLevel = user.Alliance().City().Level() + 1;
    _payment.Require(user, user.Shop().GetInstantAllianceCityPrice(*finish), "Not enough resources");
}

void BoostCityUpgradeCmd::ChangeCity(UserEditGuard& user) { user.Alliance().City().UpgradeFinished(_nextLevel); }

BoostTechnologyUpgradeCmd::BoostTechnologyUpgradeCmd(int32_t technologyTypeId)
    : CityPurchaseCmd(
          Payment(FirebaseItemCategory::BoostTechnology, technologyTypeId), "BoostTechnologyUpgrade",
          MakeInput<BoostCityTechnologyInput>([&](auto& input) { input.TechnologyTypeId = technologyTypeId; })) {}

/// Checks if the player can pay to finish the research of this technology at once. The research is for the alliance's
/// city. New members can't pay for it during their trial period.
void BoostTechnologyUpgradeCmd::Validate(const UserReadGuard& user, const Ref<BoostCityTechnologyInput>& input) {
    RequireAlliance(user, "User not in alliance member");
    RequireNoTrial(user);
    RequireCity(user, "No alliance city found");
    const auto technology = user.Alliance().City().Technology().Technologies().FirstOrDefault(
        [&](const auto& each) { return each->TypeId == input->TechnologyTypeId; });
    if (!technology) throw ClientLogicException(ErrorCode::AllianceCity_TechnologyNotFound, "Technology not found!");
    if (!technology->ConstructionObjInfo || !technology->ConstructionObjInfo->ConstructionFinishTime)
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing, "Object is not upgrading");
    // ChangeCity() will set the technology to this level after the server's answer. Compute the level now, because the
    // research may finish before the answer arrives. Then Level() + 1 would be too high.
    _nextLevel = technology->Level() + 1;
    _payment.Require(user, user.Shop().GetInstantAllianceTechPrice(*technology), "Not enough resources");
}

void BoostTechnologyUpgradeCmd::ChangeCity(UserEditGuard& user, const Ref<BoostCityTechnologyInput>& input) {
    user.Alliance().City().Technology().UpgradeFinished(input->TechnologyTypeId, _nextLevel);
}

void ValidateAllianceCity(const UserReadGuard& user, bool startsUpgrade) {
    RequireAlliance(user);
    RequireCity(user);
    RequireNoDeletion(user);
    if (!startsUpgrade) return;
    RequirePermissions(user);
    RequireNoTrial(user);
}

BuyCashCmd::BuyCashCmd(bool upgradeCity)
    : CityPurchaseCmd(Payment(FirebaseItemCategory::AllianceResourcePack), "BuyCash",
                      MakeInput<BuyCashInput>([&](auto& input) { input.UpgradeCity = upgradeCity; })) {}

/// Checks if the player can buy alliance cash for gold. The cash pays for the next level of the city, and the player
/// can only buy the amount that is still missing.
void BuyCashCmd::Validate(const UserReadGuard& user, const Ref<BuyCashInput>& input) {
    ValidateAllianceCity(user, input->UpgradeCity);
    const auto& city = user.Alliance().City();
    const auto configuration = StaticData::Current()->AllianceCityData;
    const auto nextLevelInfo = configuration->GetCityLevelInfo(city.Level() + 1);
    if (!nextLevelInfo)
        throw ClientLogicException(ErrorCode::AllianceCity_CityIsAlreadyOnMaxLevel, "City is already on max level");
    // ChangeCity() must know if this purchase has started the upgrade. Store this now. When ChangeCity() runs, the
    // client may already know that the city is upgrading. Then it would look as if the upgrade had started before the
    // purchase.
    _startsUpgrade = input->UpgradeCity && !city.IsAllianceCityUpgrading();
    const double missingCash = nextLevelInfo->UpgradePriceCash - city.Resources()->Cash;
    if (missingCash <= 0) throw ClientLogicException(ErrorCode::AllianceCity_CannotBuyCash, "No need to buy more cash");
    const double goldPerCash = configuration->AllianceCashPriceCrystals;
    _payment.Require(user, Resources::FromGoldMoney(missingCash * goldPerCash), "Not enough resources");
}

/// Updates the alliance's cash after the player has bought the amount that was missing for the next level of the city.
/// Starts the upgrade if the player has asked for it.
void BuyCashCmd::ChangeCity(UserEditGuard& user, const Ref<BuyCashInput>& input) {
    auto& city = user.Alliance().City();
    const auto nextLevelInfo = StaticData::Current()->AllianceCityData->GetCityLevelInfo(city.Level() + 1);
    // The player has bought exactly the missing cash. So the alliance now has as much cash as the next level costs. If
    // the upgrade starts now, it spends all of this cash, and 0 remains. If the city has reached its last level
    // meanwhile, the amount can't be computed, because there is no next level. Then show 0 until the alliance is loaded
    // again.
    const bool showsZero = _startsUpgrade || !nextLevelInfo;
    const double remainingCash = showsZero ? 0 : nextLevelInfo->UpgradePriceCash;
    // Don't wait until the alliance is loaded again, because the price of the next purchase depends on this amount.
    const auto resources = city.Resources();
    resources->Cash = remainingCash;
    city.ResourcesChanged(resources);
    if (input->UpgradeCity) BeginUpgrade(user);  // does nothing if an upgrade is already in progress
}

/// Creates the command that buys the points that are missing for the next level of a technology in the alliance's city.
/// If `upgradeTechnology` is true, the research starts at once.
BuyTechPointsCmd::BuyTechPointsCmd(int32_t typeId, bool upgradeTechnology)
    : CityPurchaseCmd(Payment(FirebaseItemCategory::AllianceResourcePack), "BuyTechPoints",
                      MakeInput<BuyTechPointsInput>([&](auto& input) {
                          input.TypeId = typeId;
                          input.UpgradeTechnology = upgradeTechnology;
                      })) {}

/// Checks if the player can buy technology points for gold. The points pay for the research in the alliance's city, and
/// the player can only buy the points that are missing for the next level.
void BuyTechPointsCmd::Validate(const UserReadGuard& user, const Ref<BuyTechPointsInput>& input) {
    ValidateAllianceCity(user, input->UpgradeTechnology);
    const auto& city = user.Alliance().City();
    const auto technology = city.Technology()[input->TypeId];
    if (!technology) throw ClientLogicException(ErrorCode::AllianceCity_TechnologyNotFound, "Technology not found!");
    if (technology->ConstructionObjInfo && technology->ConstructionObjInfo->ConstructionFinishTime)
        throw ClientLogicException(ErrorCode::AllianceCity_TechnologyIsUpgrading,
                                   "Cant buy tech points when technology is upgrading");
    // NextLevel() is negative if the technology already has its last level.
    if (technology->NextLevel() < 0)
        throw ClientLogicException(ErrorCode::AllianceCity_TechnologyIsAlreadyOfMaxLevel,
                                   "City technology reaches top level");
    const double missingPoints =
        ShopWrapper::GetAllianceTechPrice(technology->Type(), technology->NextLevel())->TechPoints -
        city.Resources()->TechPoints;
    if (missingPoints <= 0)
        throw ClientLogicException(ErrorCode::AllianceCity_CannotBuyTechPoints, "Unable to buy more tech points");
    const double pricePerPoint = StaticData::Current()->AllianceCityData->AllianceTechPointsPriceCrystals;
    _payment.Require(user, Resources::FromGoldMoney(missingPoints * pricePerPoint), "Not enough resources");
}

/// Updates the alliance's technology points after the player has bought the points that were missing for the next level
/// of a technology. Starts the research if the player has asked for it.
void BuyTechPointsCmd::ChangeCity(UserEditGuard& user, const Ref<BuyTechPointsInput>& input) {
    auto& city = user.Alliance().City();
    const auto technology = city.Technology()[input->TypeId];
    const auto resources = city.Resources();
    // The player has bought exactly the missing points. So the alliance now has as many points as the next level costs.
    // If the research starts now, it spends all of these points, and 0 remain. If the technology has reached its last
    // level meanwhile, the number can't be computed, because there is no next level. Then show 0 until the alliance is
    // loaded again.
    const bool hasNextLevel = technology && technology->NextLevel() >= 0;
    if (input->UpgradeTechnology || !hasNextLevel)
        resources->TechPoints = 0;
    else
        resources->TechPoints =
            ShopWrapper::GetAllianceTechPrice(technology->Type(), technology->NextLevel())->TechPoints;
    city.ResourcesChanged(resources);
    if (input->UpgradeTechnology) BeginResearch(user, input->TypeId);
}

RenameCityCmd::RenameCityCmd(const String& name)
    : CityPurchaseCmd(Payment(FirebaseItemCategory::RenameCity), "RenameCity",
                      MakeInput<RenameCityInput>([&](auto& input) { input.Name = name; })) {}

/// Checks if the player can rename the alliance's city. This costs resources. The player needs the permission to manage
/// the city, and must have completed the trial period of new members. The server can also forbid an alliance to rename
/// its city.
void RenameCityCmd::Validate(const UserReadGuard& user, const Ref<RenameCityInput>& input) {
    constexpr int32_t MaxLength = 40;
    if (String::IsNullOrEmpty(input->Name) || Utf16::Length(input->Name) > MaxLength)
        throw ClientLogicException(ErrorCode::AllianceCity_TooLongName, "Too long alliance city name");
    RequireAlliance(user);
    RequireCity(user);
    RequireNoTrial(user, "User is on trial period");
    RequirePermissions(user);
    const bool doesServerAllowNewName = user.Alliance().City().HasPermission(CityPermissions::Rename);
    if (!doesServerAllowNewName)
        throw ClientLogicException(ErrorCode::AllianceCity_RenamingForbidden, "Alliance city renaming forbidden");
    _payment.Require(user, StaticData::Current()->AllianceCityData->RenamePrice, "Not enough resources to buy hits");
}

/// Takes the payment and shows the new name of the city before the server answers. If the server refuses the new name,
/// the old one is restored.
void RenameCityCmd::PreEdit(UserEditGuard& user, const Ref<RenameCityInput>& input) {
    const auto rename = [](UserEditGuard& user, const String& name) {
        user.Alliance().City().SetName(name);
        user.Alliance().City().OnChanged.Enqueue();
    };
    CityPurchaseCmd::PreEdit(user, input);
    // Change() sets the new name now, and returns the step that restores the old one.
    AddUndo(Change(user, user.Alliance().City().Name(), input->Name, rename));
}

TeleportCityCmd::TeleportCityCmd(const Ref<MapPos>& pos)
    : UserEditCmd("TeleportCity", MakeInput<CityPositionInput>([&](auto& input) { input.Pos = pos; })) {}

/// Checks if the player can move the alliance's city. This uses up an item, and isn't possible again for some time.
void TeleportCityCmd::Validate(const UserReadGuard& user, const Ref<CityPositionInput>& input) {
    const auto& city = user.Alliance().City();
    RequireAlliance(user, "User not in alliance");
    RequireCity(user, "No city found");
    RequireNoDeletion(user, "Alliance deletion is in progress");
    RequirePermissions(user, "Operation is not permitted");
    RequireNoTrial(user);
    const auto lastTeleportation = city.LastTeleportationTime();
    const bool hasMovedRecently =
        lastTeleportation && (user.Normalization().Time() - *lastTeleportation).TotalHours() <
                                 StaticData::Current()->AllianceCityData->AllianceCityTeleportationPeriodHours;
    if (hasMovedRecently)
        throw ClientLogicException(ErrorCode::AllianceCity_CantMoveCityOften, "Cannot move city often");
    if (city.MapPos() == MapPosStruct(*input->Pos))
        throw ClientLogicException(ErrorCode::AllianceCity_PositionIsTaken, "Position taken");
    if (!StaticData::Current()->BlackMarketData->GetType(BlackMarketItemId::AllianceCityTeleport))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item not found!");
    if (!user.BlackMarket().HasItems(static_cast<int32_t>(BlackMarketItemId::AllianceCityTeleport)))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindBoughtItem, "User has no item");
}

void TeleportCityCmd::PreEdit(UserEditGuard& user, const Ref<CityPositionInput>&) {
    AddUndo(user.BlackMarket().UseItem(BlackMarketItemId::AllianceCityTeleport));
}

}
