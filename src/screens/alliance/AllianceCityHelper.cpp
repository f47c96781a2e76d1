/*
 * Answers questions about alliance cities for the screens and starts the actions on them, without
 * keeping any state of its own. The answers combine the player's data, the notes of alliances and
 * locations, and the static configuration. `FetchNotes` requests the notes that `Find` later looks
 * up, so a lookup before that can return null. The functions that open, found or move a city check
 * the conditions first, and then either show the reason or go on.
 */
#include "screens/alliance/AllianceCityHelper.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/NoteCommands.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static constinit Logger Log("AllianceCityHelper");

void AllianceCityHelper::Reload() {
    // Does nothing while the model isn't active, so callers don't have to check this.
    if (AppModel::IsActive()) AppModel::EditUser().Alliance().City().LoadCity();
}

int32_t AllianceCityHelper::GetCityStateIndex(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    if (!StaticData::Current()->AllianceCityData) return 0;
    // `city` must be a real city, because its `CityInfo` is read without a check. `IsCity()` has
    // to be tested before the call.
    const auto skin = city->CityInfo->ActiveSkin;
    // A skin without a duration never ends.
    const bool isSkinActive =
        skin && (!skin->Duration || skin->ActiveFrom + *skin->Duration > user.Normalization().Time());
    // The end itself no longer counts: a skin that starts at 10:00 and lasts 2 hours is shown
    // until just before 12:00. From then on, the level decides the picture again.
    if (isSkinActive) return skin->ClientSkinTypeId();
    return StaticAllianceCityData::GetCityStateByLevel(city->CityInfo->Level);
}

/// After the city has lost a level, it burns on the map for some time. During this time, it can't lose another level.
/// It also can't drop below a certain level, which depends on its current level (`MinDowngradeLevel`).
bool AllianceCityHelper::IsBurnLevel(const Ref<const LocationNote>& city) {
    const auto& data = StaticData::Current()->AllianceCityData;
    if (!city || !city->IsCity() || !data) return false;
    const auto level = data->GetCityLevelInfo(city->CityInfo->Level);
    if (!level) return false;
    const bool hasJustLostLevel = LocationNoteManager::IsAllianceCityInDowngradeBlockingPeriod(city);
    // The limit belongs to the current level. If the entry for level 5 has the limit 4, the city
    // can still drop to 4. If it has the limit 5, the city stays at 5.
    const bool isAtLowestLevel = city->CityInfo->Level == level->MinDowngradeLevel;
    return hasJustLostLevel || isAtLowestLevel;
}

/// The technologies of an alliance's city.
enum class AllianceCityTechId : int32_t {
    // These numbers are compared with `type->Id`, so they must match the ids in the technology
    // data. A changed number would give a technology the bonus of another one.
    ConsumptionBonus = 1,
    UnitSpeed = 2,
    DefenceBonusInfantry = 3,
    DefenceBonusArmoured = 4,
    DefenceBonusArtillery = 5,
    DefenceBonusAir = 6,
    AttackBonusInfantry = 7,
    AttackBonusArmoured = 8,
    AttackBonusArtillery = 9,
    AttackBonusAir = 10
};

/// Level 0 gives no bonus.
double AllianceCityHelper::GetBonusValue(const Ref<const AllianceCityTechnologyType>& type, int32_t activeLevel) {
    const auto level = type->GetLevelInfo(activeLevel - 1);  // the list starts with level 1 at index 0
    // Level 0 ends here too, because it asks for index -1. Level 3 would read index 2.
    if (!level) return 0;
    switch (static_cast<AllianceCityTechId>(type->Id)) {
    case AllianceCityTechId::ConsumptionBonus: return level->TroopsResourcesConsumptionBonusPercent;
    case AllianceCityTechId::UnitSpeed: return level->TroopsMovementSpeedBonusPercent;
    // The entry comes from the technology's own list of levels, so one field is enough for all
    // four kinds of troops.
    case AllianceCityTechId::DefenceBonusInfantry:
    case AllianceCityTechId::DefenceBonusArmoured:
    case AllianceCityTechId::DefenceBonusArtillery:
    case AllianceCityTechId::DefenceBonusAir: return level->TroopsDefenceBonusPercent;
    case AllianceCityTechId::AttackBonusInfantry:
    case AllianceCityTechId::AttackBonusArmoured:
    case AllianceCityTechId::AttackBonusArtillery:
    case AllianceCityTechId::AttackBonusAir: return level->TroopsAttackBonusPercent;
    // A technology with a new id shows a bonus of 0 until it gets its own case here.
    default: Log.Error("Unknown alliance city tech id"); return 0;
    }
}

// The permission alone isn't enough: trial members are refused even if they have it.
bool AllianceCityHelper::GetIfCanUpgrade(const UserReadGuard& user) {
    return user.Alliance().City().HasCityPermissions() && !user.Alliance().UserIsTrial();
}

// The player's own alliance is judged by the player's data, so its note isn't needed. For other
// alliances, false can also mean that the note isn't loaded.
bool AllianceCityHelper::IsAllianceDissolving(const UserReadGuard& user, int64_t allianceId) {
    const auto& own = user.Alliance();
    if (own.HasAlliance() && own.Id() == allianceId) return own.DeletionInProgress();
    const auto note = AppModel::AllianceNotes()[allianceId];
    return note && note->DeletionTime;
}

/// If the player may found the missing city, also offers to choose a place for it.
void AllianceCityHelper::Open(AllianceCityTab tab) {
    const auto user = AppModel::ReadUser();
    const auto& alliance = user.Alliance();
    const char* obstacleKey = nullptr;
    if (!alliance.HasAlliance())
        obstacleKey = "popups-tournament-aliianceCity-userWithoutAlliance";
    else if (alliance.UserIsTrial())
        obstacleKey = "forms-embassy-goToAllianceCity-userIsTrial";
    else if (!alliance.City().HasAllianceCity())
        obstacleKey = "forms-tournament-aliianceCity-noAllianceCity";
    if (!obstacleKey) return AppViewModel::Forms()->Open(New<AllianceCityInfoState>(tab));
    // A missing city isn't enough for the offer. `MayChoose` must agree too, otherwise the player
    // only sees the reason.
    const bool canFoundCity = !alliance.City().HasAllianceCity() && AllianceCityPlacesContext::MayChoose(user);
    if (!canFoundCity) return ShowMessage(obstacleKey);
    Ask(Suggestion(Localized(obstacleKey), Localized("popups-globalMapClanCityPlace-button-build")),
        &AllianceCityPlacesContext::Choose);
}

void AllianceCityHelper::CreateCity(const Ref<MapPos>& pos, bool showAlertOnOk) {
    const auto tellSuccess = [] { ShowMessage("popups-globalMapAllianceCityPlacePopupContext-buildAlert"); };
    // Captures by value, because the answer can come after this function has returned. No command
    // is created before the player agrees.
    Ask(Localized("popups-globalMapAllianceCityPlacePopupContext-prebuildAlert"), [=] {
        const auto create = New<CreateAllianceCityCmd>(pos);
        if (showAlertOnOk) create->IfOk(tellSuccess);
        create->Execute();
    });
}

bool AllianceCityHelper::CanSendTroopsTo(const UserReadGuard& user, const LocationNote& city) {
    const auto& ownCity = user.Alliance().City();
    // The order matters: `ownCity.Id()` is dereferenced below, which needs an own city. Both ids
    // are passed on, because protection of either city forbids sending troops.
    return ownCity.HasAllianceCity() && !user.Alliance().UserIsTrial() &&
           !AppModel::LocationNotes().IsAllianceCitiesUnderNoviceProtection({city.Id, *ownCity.Id()});
}

// If several reasons apply, the first one in this order is returned. `UseCityTeleport` treats null
// as permission to go on.
String AllianceCityHelper::FindTeleportObstacle(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    if (!city.HasCityPermissions()) return Localized("popups-allianceCityTeleportPopupContext-permissionsAlert");
    const auto period =
        TimeSpan::FromHours(StaticData::Current()->AllianceCityData->AllianceCityTeleportationPeriodHours);
    const auto lastTime = city.LastTeleportationTime();
    // With a period of 24 hours, a move 23 hours ago still blocks, but one exactly 24 hours ago
    // doesn't. A city without a last move has no waiting time.
    const bool hasJustMoved = lastTime && AppModel::ServerTime().UtcNow() - *lastTime < period;
    // The message contains the whole period, not the time that is left.
    if (hasJustMoved)
        return Localized("blackMarketItems-allianceCityTeleport-teleportationAlert",
                         FormatHelper::GetDateTimeString(period, DateFormatModes::Full, {.IgnoreWeeks = true}));
    if (user.Alliance().UserIsTrial()) return Localized("popups-globalMapAllianceCityMenuContext-alerts-isTrial");
    if (user.Alliance().DeletionInProgress()) return Localized("globalMap-allianceCity-dissolution-controlAlert");
    return nullptr;
}

void AllianceCityHelper::UseCityTeleport(const Action<>& useTeleport) {
    const auto user = AppModel::ReadUser();
    // Comes before the check for the item, so that nobody is offered an item that can't be used
    // now.
    if (const auto obstacle = FindTeleportObstacle(user); !String::IsNullOrEmpty(obstacle))
        return AppViewModel::Dialogs()->OpenMessageBox(obstacle);
    if (user.BlackMarket().HasItems(static_cast<int32_t>(BlackMarketItemId::AllianceCityTeleport)))
        return useTeleport();
    AppViewModel::Popups()->Open(
        New<TeleportationUnavailableState>(TeleportInfoType::AllianceCityTeleport, useTeleport));
}

Ref<const LocationNote> AllianceCityHelper::Find(const Ref<const AllianceNote>& alliance) {
    const auto id = GetCityLocationId(alliance);
    const auto city = id ? AppModel::LocationNotes()[*id] : nullptr;
    // The location must really be a city, so callers can read city data from any result that isn't
    // null.
    return city && city->IsCity() ? city : nullptr;
}

/// To request a city, its id is needed, which is part of the alliance's public data (`AllianceNote`). So first requests
/// the notes of those alliances that aren't known yet.
void AllianceCityHelper::FetchNotes(const List<int64_t>& allianceIds, const Action<>& whenFetched) {
    // Holds copies of the ids and the callback, because it may run only when the notes have
    // arrived.
    const auto loadCities = [allianceIds, whenFetched] {
        auto cityIds = List<int64_t>::New();
        for (const int64_t id : allianceIds) {
            const auto note = AppModel::AllianceNotes()[id];
            if (const auto city = GetCityLocationId(note)) cityIds.Add(*city);
        }
        // With no city to request, the callback runs at once, possibly before `FetchNotes`
        // returns.
        if (cityIds.Count() == 0) return whenFetched();
        // `whenFetched` only runs after a success. If this request or the one for the notes fails,
        // it isn't called.
        New<GetLocationNotesCmd>(cityIds)->IfOk(whenFetched)->Execute();
    };
    // For the ids 5, 0 and 8, with 5 already known, only the note of 8 is requested. `loadCities`
    // still goes through all three.
    const auto unknownIds = allianceIds.Where([](int64_t id) {
        const bool isAllianceId = id > 0;
        return isAllianceId && !AppModel::AllianceNotes()[id];
    });
    if (unknownIds.Count() > 0)
        New<AllianceGetNotesCmd>(unknownIds)->IfOk(loadCities)->Execute();
    else
        loadCities();
}

}
