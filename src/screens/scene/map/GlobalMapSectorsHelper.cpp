#include "screens/scene/map/GlobalMapSectorsHelper.h"

#include "base/HashSet.h"
#include "core/AppModel.h"
#include "model/map/MapPos.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

bool GlobalMapSectorsHelper::IsMapAllowed() { return AppModel::ReadUser().MapPos() != nullptr; }

bool GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup() {
    if (IsMapAllowed()) return true;
    ShowMessage("controls-messageBox-youCantGoToMapNow");
    return false;
}

std::optional<SectorOwnerType> GlobalMapSectorsHelper::GetSectorOwnerType(const Note& note) {
    if (!note) return {};
    if (note->Id == AppModel::UserId()) return SectorOwnerType::CurrentUser;
    return note->IsInactiveFreeOrLocked() ? SectorOwnerType::LandingZone : SectorOwnerType::ForeignUser;
}

/// Returns `InProgress` while the player's own base is moving away from this place or to it. Such a move takes some
/// time.
SectorTeleportationState GlobalMapSectorsHelper::GetSectorTeleportationStateId(const UserReadGuard& user,
                                                                               const Note& note) {
    if (!note) return SectorTeleportationState::None;
    const bool isMoving =
        (note->Id == AppModel::UserId() && user.Map().IsActiveMovingOnMap()) ||
        (user.Map().ChangingToMapPos() && note->MapPos && note->MapPos->Equals(*user.Map().ChangingToMapPos()));
    return isMoving ? SectorTeleportationState::InProgress : SectorTeleportationState::None;
}

/// Returns the default look of a base for players of this level.
int32_t GlobalMapSectorsHelper::GetSectorSkin(int32_t level) {
    const auto getSkin = [level] {
        if (level >= 40) return SectorSkins::Level40;
        if (level >= 30) return SectorSkins::Level30_40;
        if (level >= 15) return SectorSkins::Level15_30;
        return level >= 5 ? SectorSkins::Level05_15 : SectorSkins::Level01_5;
    };
    return static_cast<int32_t>(getSkin());
}

/// Returns the skin that the owner has chosen, or the default look for the owner's level. A landing zone, which is a
/// free place for a base, has its own look. The demo player's base also has its own look. Returns -1 if `note` is null.
int32_t GlobalMapSectorsHelper::GetSectorFullSkinId(const UserReadGuard& user, const Note& note) {
    if (!note) return -1;
    if (note->IsInactiveFreeOrLocked()) return static_cast<int32_t>(SectorSkins::LandingZone);
    if (note->Id == AppModel::UserId()) {
        const int32_t skinId = user.Sector().GetSkinTypeId();
        return skinId != SectorSkinType::DefaultId ? skinId : GetSectorSkin(user.Experience().Level());
    }
    constexpr int32_t NoChosenSkin = -1;
    if (note->SectorSkinId != NoChosenSkin) return note->SectorSkinId;
    return UserNoteManager::IsDemoUser(note->Id) ? static_cast<int32_t>(SectorSkins::DemoUser)
                                                 : GetSectorSkin(note->Level);
}

List<Ref<const UserNote>> GlobalMapSectorsHelper::OnePerCell(const List<Note>& notes) {
    if (!notes) return nullptr;
    auto cells = HashSet<MapPosStruct>::New();
    return notes.Where([&](const Note& note) { return note->MapPos && cells.Add(MapPosStruct(*note->MapPos)); });
}

}
