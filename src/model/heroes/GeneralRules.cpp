/*
 * Guards that commands run before they change anything. They read the feature settings, the
 * player's sector, generals or units, and either throw with an error code or return with the state
 * untouched. Only Require hands something back, the general it found, so that a caller can go on
 * to test it, as the revival commands do with IsDead.
 */
#include "model/heroes/GeneralRules.h"

#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

// The caller can choose the error code; ReviveGeneralCmd passes none, so its exception carries the
// zero value.
void GeneralRules::RequireEnabled(ErrorCode code) {
    if (!Features()->Generals->Enabled) throw ClientLogicException(code, "Functionality is disabled!");
}

void GeneralRules::RequireHeadquarters(const UserReadGuard& user) {
    if (!user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters))
        throw ClientLogicException(ErrorCode::Generals_GeneralsHeadquartersRequired,
                                   "Need to build general headquarters");
}

// A player without any generals data fails here too, because GeneralsCollection then returns an
// empty list.
void GeneralRules::RequireCollection(const UserReadGuard& user) {
    if (user.Generals().GeneralsCollection().IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found");
}

Ref<UserGeneralInfo> GeneralRules::Require(const UserReadGuard& user, int64_t id) {
    auto general = user.Generals().Get(id);
    if (!general) throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found");
    return general;
}

void GeneralRules::RequireAlive(const UserGeneralInfo& general) {
    if (general.IsDead()) throw ClientLogicException(ErrorCode::Generals_GeneralIsDead, "General is dead");
}

// Only searches the list of active ids, so an id that belongs to no general passes. Use Require to
// check that the general exists.
void GeneralRules::RequireInactive(const UserReadGuard& user, int64_t id) {
    if (user.Generals().IsActive(id))
        throw ClientLogicException(ErrorCode::Generals_GeneralIsActive, "General is active");
}

// Throws the same error code as Require does for an unknown id, so only the message tells the two
// cases apart.
void GeneralRules::RequireHome(const UserReadGuard& user, int64_t id) {
    if (user.Units().Get().Any(UnitIs::WithGeneral(id)))
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General is away");
}

}
