#include "screens/troops/LocationsHelper.h"

#include "base/Dictionary.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/SessionManager.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/RadarCommands.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/QuietRequest.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/UnitHelper.h"
#include "screens/troops/sending/SendingRules.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

String LocationsHelper::GetMapPosString(const Ref<const MapPos>& pos) {
    return pos ? GetMapPosString(vantrel::ToString(pos->X), vantrel::ToString(pos->Y)) : GetMapPosString("??", "??");
}

String LocationsHelper::GetMapPosString(const String& x, const String& y) {
    return Format("{0} : {1}", x, y);
}

/// Troops that are away don't count, because the player can't send them. `Strength` is 0 for a location that the player
/// has already won, and 5 for one that isn't scouted yet. From 1 to 4, the troops would win with few, moderate or heavy
/// losses, or are too weak.
String LocationsHelper::GetGarrisonText(const RaidLocation& location, const RaidOutlook& outlook) {
    constexpr int32_t Closed = 0, Unknown = 5;
    const auto type = location.Type();
    const bool isFuture = type && type->IsFutureLocation();
    if (location.Strength == Closed) return Localized("forms-raidLocation-closed");
    if (location.Strength >= Unknown)
        return Localized(isFuture ? "forms-radar-raidLocation-strengthLevel-futureNotChecked"
                                  : "forms-radar-raidLocation-strengthLevel-notChecked");
    return Format("{0} {1}",
                  Localized(outlook.IsWholeArmyAtBase ? "forms-radar-raidLocation-strengthLevel"
                                                      : "forms-radar-raidLocation-strengthLevel-available"),
                  Localized(Format("forms-radar-raidLocation-strengthLevel-{0}", outlook.Strength)));
}

Ref<const UserPrize> LocationsHelper::GetStoryReward(const RaidLocation& location) {
    const auto& info = location.StoryInfo;
    const auto& stories = StaticData::Current()->RaidLocationStoryTypes;
    const auto type = location.Type();
    if (!info || !stories || !type) return nullptr;
    const auto story = stories.FirstOrDefault([&](const auto& each) { return each->StoryId == info->StoryId; });
    const auto step =
        story ? story->Steps.FirstOrDefault([&](const auto& each) { return each->StepId == info->StepId; }) : nullptr;
    if (!step) return nullptr;
    return type->IsAttacking() ? step->AttackingLocationBonus : step->DefensiveLocationBonus;
}

String LocationsHelper::GetLocationName(const Ref<const LocationNote>& note) {
    if (!note) return "";
    if (!note->IsDynamicMine()) return note->Name;
    return LocalizedText::TextOf(StaticData::Current()->MineData->GetMineType(note->MineInfo->TypeId)->TypeName);
}

String LocationsHelper::GetMineLevelTypeIndex(int32_t kind, int32_t level) {
    return Format("{0}_{1}", kind, level - 1);
}

int32_t LocationsHelper::GetTowerInfluenceRadius(int32_t level) {
    return level * StaticData::Current()->TowerData->InfluenceRadiusFactor;
}

TimeSpan LocationsHelper::GetTimeLeftToNextDay(const UserReadGuard& user) {
    return AppModel::ServerTime().UtcNow().Date().AddDays(1) - user.Normalization().Time();
}

bool LocationsHelper::IsAvailable(const Ref<RaidLocation>& location) {
    if (!location || location->Closed || !location->Type()) return false;
    return !location->IsStoryLocation() || Features()->StoryRaidsEnabled;
}

int32_t LocationsHelper::CountRaids(const UserReadGuard& user, bool isFuture) {
    const auto raids = user.Raids().Locations();
    return !raids ? 0 : raids.Count([isFuture](const Ref<RaidLocation>& each) {
        return IsAvailable(each) && each->Type()->IsFutureLocation() == isFuture;
    });
}

void LocationsHelper::OpenRaids(int32_t minLevel) {
    const auto user = AppModel::ReadUser();
    const auto raids = FormsHelper::HasRadar(user) ? nullptr : user.Raids().Locations();
    Ref<RaidLocation> raid;
    if (raids) {
        const auto available = raids.Where(&IsAvailable);
        const auto suitable = available.Where([=](const auto& each) { return each->Level >= minLevel; });
        raid = (suitable.Count() > 0 ? suitable : available).FindMin(&RaidLocation::Strength);
    }
    if (!raid) return Service<IFormOpener>()->OpenRaidLocations();
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap(MapPosStruct(raid->MapPos));
    if (!GlobalMapSectorsHelper::IsMapAllowed()) return;
    AppViewModel::Popups()->Open(PopupType::GlobalMapRaidLocationMenuPopup, raid);
}

double LocationsHelper::GetMineResourcesCount(const Ref<Location>& location) {
    return location && location->IsDynamicMine() ? location->GameData->MineData->DynamicMineData->Resources : 0;
}

double LocationsHelper::GetMineResourcesCount(const Ref<const LocationNote>& note) {
    return note && note->MineInfo ? note->MineInfo->Resources.value_or(0) : 0;
}

/// Always returns true for the player who holds the mine.
bool LocationsHelper::ValidateMineAttackerLevel(const UserRef<Location>& locationRef, int64_t locationId) {
    const auto user = AppModel::ReadUser();
    const int32_t playerLevel = user.Experience().Level();
    std::optional<int32_t> minLevel, maxLevel;
    std::optional<int64_t> occupantId;
    const auto readLimits = [&](const auto& location, const auto& mine) {
        minLevel = mine->AttackersMinimalLevel;
        maxLevel = mine->AttackersMaximalLevel;
        occupantId = location->OccupantUserId;
    };
    // The client has detailed data only for some mines, such as the player's own. For all others, use the public note.
    const auto& location = locationRef.Get(user);
    if (location && location->IsMine())
        readLimits(location->GameData, location->GameData->MineData);
    else if (const auto note = AppModel::LocationNotes()[locationId]; note && note->IsMine())
        readLimits(note, note->MineInfo);
    if (occupantId == AppModel::UserId()) return true;
    const bool isTooHigh = maxLevel && playerLevel > *maxLevel;
    const bool isTooLow = minLevel && playerLevel < *minLevel;
    if (!isTooHigh && !isTooLow) return true;
    AppViewModel::Dialogs()->OpenMessageBox(
        isTooHigh ? Localized("common-dynamicMine-userlevelValidation-tooHeightLevel", *maxLevel)
                  : Localized("common-dynamicMine-userlevelValidation-tooLowLevel", *minLevel));
    return false;
}

bool LocationsHelper::CollectFromMine(const Location& mine, const Action<>& collect) {
    const auto type = StaticData::Current()->MineData->GetMineType(mine.GameData->MineData->TypeId);
    const auto products = New<UserPrize>();
    if (type->ResourceType)
        products->Resources = Resources::FromType(*type->ResourceType, LocationWrapper::GetMineResourceCollected(mine));
    return ResourcesCapacityHelper::TakeReward(products, collect);
}

Ref<UnitSendCmd> LocationsHelper::CollectResourcesFromDynamicMine(int64_t locationId) {
    const auto user = AppModel::ReadUser();
    const int64_t targetId = LocationNoteManager::TargetIdOf(locationId);
    const auto unit = user.Units().Get().FirstOrDefault(UnitIs::ThisUser && UnitIs::TroopsPayload &&
                                                        UnitIs::InOtherUserSector && UnitIs::WithTarget(targetId));
    if (!unit) return nullptr;
    const auto input = New<UnitSendInput>();
    input->TroopsPayload = New<TroopsPayload>();
    input->TroopsPayload->Order = TroopsOrderId::Return;
    input->TroopsPayload->Troops = unit->TroopsPayload->Troops;
    // The player's generals return together with the troops. Support generals are those of other players.
    if (unit->TroopsPayload->HasNonSupportGenerals())
        input->TroopsPayload->GeneralsSquad = unit->TroopsPayload->GeneralsSquad;
    input->KnownTargetMapPos = user.MapPos();  // the troops go to the player's base
    input->OwnerUserId = user.Id();
    input->TargetUserId = targetId;  // for the order `Return`, the mine that the troops leave
    return New<UnitSendCmd>(input);
}

void LocationsHelper::Send(std::optional<int64_t> targetId, TroopsFilterCategories filterCategory,
                           TroopsOrderId orderId) {
    if (!targetId || !TroopsSendingHelper::IfUserOnMap()) return;
    const auto state = New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(targetId, {}, orderId),
                                               filterCategory);
    state->ResetCamera = true;
    TroopsSendingHelper::Open(state);
}

void LocationsHelper::LoadNotes(const Ref<RefreshableContext>& screen, BoolProperty& isLoading) {
    static constexpr TimeSpan RequestInterval{30 * TimeSpan::TicksPerSecond};
    static const auto& request = *new Ref(New<QuietRequest>(RequestInterval));
    if (!request->CanSend()) return;
    isLoading.Set(true);
    // The request keeps the screen alive, so the reference to the screen's `isLoading` stays valid.
    request->Send(New<GetLocationsCmd>()->IfOk([screen] { screen->MarkAsDirty(); }),
                  [screen, &isLoading] { isLoading.Set(false); });
}

bool LocationsHelper::LoadIfNeeded(const List<int64_t>& locationIds, TimeSpan updateTimeout, Action<> onAnswer) {
    // The time of the last request for each location. All screens share it until the player signs out.
    static const auto sessionField = SessionManager::TakeSessionField<Dictionary<int64_t, DateTime>>();
    auto lastRequests = sessionField->Value();
    if (!lastRequests) {
        lastRequests = Dictionary<int64_t, DateTime>::New();
        sessionField->Set(lastRequests);
    }
    const auto now = AppModel::ServerTime().UtcNow();
    const auto requestedIds = locationIds.Where([&](int64_t id) {
        const auto* lastRequest = lastRequests.Find(id);
        return !lastRequest || *lastRequest + updateTimeout <= now;
    });
    if (requestedIds.IsNullOrEmpty()) return false;
    for (const auto id : requestedIds) lastRequests.Set(id, now);
    New<GetOwnLocationsCmd>(requestedIds)->DisableErrorPopup()->IfFinished(std::move(onAnswer))->Execute();
    return true;
}

List<Ref<Unit>> LocationsHelper::PrepareLocationUnitsForClient(const UserReadGuard& user, const List<Ref<Unit>>& units,
                                                               int64_t locationId) {
    auto all = units.Where(UnitIs::InLocation(locationId) && !UnitIs::ThisUser);
    all.AddRange(user.Units().Get().Where(UnitIs::InLocation(locationId) && UnitIs::ThisUser));
    return all;
}

List<Ref<Unit>> LocationsHelper::PrepareLocationUnitsForClient(const UserReadGuard& user,
                                                               const Ref<Location>& location) {
    return PrepareLocationUnitsForClient(user, location->GameData->WorldData->Units, location->Id);
}

int64_t LocationsHelper::GetTroopsAmount(const UserReadGuard& user, const Ref<Location>& location) {
    return PrepareLocationUnitsForClient(user, location).Where(UnitIs::Troops).Sum([](const Ref<Unit>& unit) {
        return unit->TroopsPayload->Troops->Capacity();
    });
}

bool LocationsHelper::HasOwnUnits(const UserReadGuard& user, int64_t locationId) {
    return user.Units().Get().Any(UnitIs::ThisUser && UnitIs::InLocation(locationId));
}

List<TroopInSectorItemParams> LocationsHelper::GetTowerGarrisonUnitsList(const UserReadGuard& user,
                                                                         const Ref<Location>& location,
                                                                         const Action<>& loadLocation) {
    if (!location) return nullptr;
    return GetLocationGarrisonUnitsList(user, PrepareLocationUnitsForClient(user, location), location->Id, loadLocation,
                                        /*isTower=*/true);
}

List<TroopInSectorItemParams> LocationsHelper::GetAllianceCityGarrisonUnitsList(const UserReadGuard& user,
                                                                                const List<Ref<Unit>>& units,
                                                                                int64_t locationId) {
    if (!units) return nullptr;
    return GetLocationGarrisonUnitsList(user, PrepareLocationUnitsForClient(user, units, locationId), locationId,
                                        nullptr, /*isTower=*/false);
}

bool LocationsHelper::SeesOnlyOwnTroops(const UserReadGuard& user) {
    const auto lowestRankThatSeesAll = Features()->Alliance->UseOldTowerReinforcementsVisibleForMinAllianceRank
                                           ? AllianceMemberRankId::Staff
                                           : AllianceMemberRankId::Elite;
    const auto rank = user.Alliance().UserRankId();
    return !rank || *rank > lowestRankThatSeesAll;  // higher ranks have lower numbers
}

/// Returns the rows for the troops in a tower or an alliance city: the total of all troops, the player's own troops,
/// and the troops of other members. Members with a low rank see only their own troops. `isTower` is true for a tower.
List<TroopInSectorItemParams> LocationsHelper::GetLocationGarrisonUnitsList(const UserReadGuard& user,
                                                                            const List<Ref<Unit>>& units,
                                                                            int64_t locationId,
                                                                            const Action<>& loadLocation,
                                                                            bool isTower) {
    using enum TroopsFilterCategories;
    if (units.IsNullOrEmpty()) return nullptr;
    const bool isLowRank = SeesOnlyOwnTroops(user);
    auto rows = List<TroopInSectorItemParams>::New();
    if (!isLowRank) {
        const auto totalRow = UnitHelper::GetTotalTroopsRow(
            units, locationId, /*isLowRank=*/false, isTower ? AllUnitsInTower : AllUnitsInAllianceCity);
        rows.Add(totalRow);
    }
    const auto category = isTower ? AllyUnitInTower : AllyUnitInAllianceCity;
    const auto ownUnits = UnitHelper::GetOwnUnits(units);
    const auto otherUnits = UnitHelper::GetAllyUnits(units);
    const int32_t firstUnitRow = rows.Count();
    rows.AddRange(UnitHelper::CreateAllyUnitsList(ownUnits, category, loadLocation, /*needHeader=*/true));
    if (isLowRank) return rows;
    // The rows show the names of the troops' owners, so request the unknown ones.
    const auto loadOwners = GetNotesCmd::ForUnknown(otherUnits.Select(&Unit::OwnerUserId), /*allianceIds=*/nullptr);
    if (loadOwners) loadOwners->Execute();
    // There is one header above the first of these rows. The player's own troops come first, so the troops of others
    // get the header only if the player has no troops here.
    rows.AddRange(UnitHelper::CreateAllyUnitsList(otherUnits, category, loadLocation, ownUnits.IsNullOrEmpty()));
    // The header shows the total of the player's troops and the troops of others.
    if (rows.Count() > firstUnitRow) {
        auto allUnits = ownUnits.Clone();
        allUnits.AddRange(otherUnits);
        rows[firstUnitRow].TroopsParameters = {.Owner = TroopsOwnerType::Foreign, .Units = allUnits};
    }
    return rows;
}

/// Returns the number of the picture for a type of raid location, or 0 if there is none:
/// - Types 1 to 12 have the picture with the same number.
/// - Types 13 to 60 are pairs of an attacking and a defensive type. The two types of a pair have the same picture.
/// - Types 100 to 102 have the pictures 13 to 15.
int32_t RaidLocationTypeIdExtension::GetSpriteId(RaidLocationTypeId id) {
    constexpr int32_t FirstPair = 13, LastPair = 60, FirstSpecial = 100, LastSpecial = 102, FirstSpecialPicture = 13;
    static constexpr int8_t PicturesOfPairs[] = {19, 7,  2, 21, 15, 1,  13, 9,  10, 20, 16, 11,
                                                 12, 16, 5, 9,  11, 18, 7,  14, 13, 19, 16, 17};
    const auto number = static_cast<int32_t>(id);
    if (number >= 1 && number < FirstPair) return number;
    if (number >= FirstPair && number <= LastPair) return PicturesOfPairs[(number - FirstPair) / 2];
    const bool isSpecial = number >= FirstSpecial && number <= LastSpecial;
    return isSpecial ? number - FirstSpecial + FirstSpecialPicture : 0;
}

/// Returns the name of the picture for a raid location. Most locations have a picture for their type. All destroyed
/// locations look the same. Locations of a story, and future locations, have only two pictures: one if the player
/// attacks the location, and one if the player defends it.
String RaidLocationTypeIdExtension::GetRaidLocationSpriteName(RaidLocationTypeId id, bool isDestroyed,
                                                              bool isStoryMission, bool isAttacking,
                                                              bool isFutureLocation) {
    if (isDestroyed) return "raid_location_destroyed";
    const char* prefix = isFutureLocation ? "f_location_" : "raid_location_";
    const char* suffix = isAttacking ? "attack" : "defense";
    if (isStoryMission) return Format("{0}story_{1}", prefix, suffix);
    if (isFutureLocation) return Format("{0}{1}", prefix, suffix);
    return Format("{0}{1}", prefix, static_cast<int32_t>(id));
}

String RaidLocationTypeIdExtension::GetRaidLocationSpriteName(const RaidLocation& location) {
    const auto type = location.Type();
    return GetRaidLocationSpriteName(location.TypeId, location.Closed, location.IsStoryLocation(),
                                     type && type->IsAttacking(), type && type->IsFutureLocation());
}
}
