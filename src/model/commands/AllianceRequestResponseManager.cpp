#include "model/commands/AllianceRequestResponseManager.h"

#include "base/Exception.h"
#include "core/ModelManager.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/commands/AllianceEnvelope.h"
#include "model/commands/WaitForUser.h"
#include "model/player/BuyingWrapper.h"

namespace vantrel {

VANTREL_MANAGER(ServerAllianceRequestResponse, AllianceRequestResponseManager)

/// Adds to the request which alliance it is about, and which version of the alliance's data the client has. The server
/// then sends only newer data. Throws if the client doesn't have the data of the player's own alliance.
void AllianceRequestResponseManager::InitRequestDto(AllianceRequestDto& dto) const {
    const auto user = AppModel::ReadUser();
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance() || alliance.Id() != alliance.UserAllianceId())
        throw InvalidOperationException("The player's alliance isn't loaded");
    dto.AllianceId = alliance.Id();
    dto.KnownAllianceRevision = alliance.Revision();
}

/// Stores the statistics about the troops of each member of the alliance. The server sends them in their own tables,
/// not with the members.
static void UpdateMembersTroopsStats(const AllianceWrapper& alliance, const AllianceResponseDto& dto) {
    if (!dto.UserTroopsStats) return;
    for (const auto& member : alliance.Membership().Members()) {
        dto.UserTroopsStats.TryGetValue(member->UserId, member->UserTroopsStats);
        if (dto.UserTroopsStatsLastWeek)
            dto.UserTroopsStatsLastWeek.TryGetValue(member->UserId, member->UserTroopsStatsLastWeek);
    }
}

/// The server answers a command in one of two ways. It sends the complete alliance, which contains the command's
/// change, or it only confirms the command.
bool AllianceRequestResponseManager::ProcessResponseDto(int64_t allianceId, int64_t knownRevision,
                                                        const Ref<AllianceResponseDto>& dto) const {
    if (!dto || !AppModel::IsActive()) return true;
    auto user = WaitForUser();
    auto& alliance = user.Alliance();
    // Id() is the alliance whose data the client has. UserAllianceId() is the alliance to which the player belongs.
    const bool isSameAlliance =
        alliance.HasAlliance() && alliance.Id() == allianceId && alliance.UserAllianceId() == allianceId;
    if (!isSameAlliance) return true;  // the player has left the alliance while the request was running
    if (!dto->AllianceGameData) {
        // The server has only confirmed the command, so `knownRevision` was its latest revision before the command. If
        // the client has another revision now, a later response has already brought the command's change.
        return alliance.Revision() != knownRevision;
    }
    // A higher revision is newer. Data with revision 0 is always stored, because its age isn't known.
    const int64_t revision = dto->AllianceGameData->Revision;
    if (revision != 0) {
        // The client already has newer data from a later response. This data also contains the command's change.
        if (revision < alliance.Revision()) return true;
        // The client already has this revision, and commands may have applied changes to it. They would be lost if the
        // server's data replaced it.
        if (revision == alliance.Revision()) return false;
    }
    if (!dto->Name.IsNull()) alliance.SetName(dto->Name);
    user.UpdateOnFullAllianceRefresh(*dto);
    alliance.LoadNotes();
    user.Buying().UpdateCityBuyables();
    UpdateMembersTroopsStats(alliance, *dto);
    if (dto->TowerUnitsStats) alliance.Towers().SetTowerUserTroopsStats(dto->TowerUnitsStats);
    return true;
}

}
