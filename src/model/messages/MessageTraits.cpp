#include "model/messages/MessageTraits.h"

#include <optional>

#include "core/AppModel.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/sector/BattleResult.h"

namespace vantrel {

/// The group of a message usually depends on its type. Returns the group of the exceptions: reports about an ally,
/// whose id is in `RefUserId`, and messages without a body. Returns an empty value for all other messages.
static std::optional<AdviserTypeId> GetSpecialGroupId(const Message& message) {
    if (message.Header && message.Header->RefUserId) return AdviserTypeId::Diplomatic;
    if (!message.Body) return AdviserTypeId::None;
    return std::nullopt;
}

AdviserTypeId ThornvaleEngineMessageTraits::GetGroupId(const Message& message) const {
    if (const auto group = GetSpecialGroupId(message)) return *group;
    using enum MessageTypeId;
    switch (message.Body->TypeId) {
    case BattleResult: {
        const auto& battle = message.Body->BattleResult;
        const bool isOwnMonsterAttack =
            battle && battle->MonsterResult && battle->AttackerUserId == AppModel::UserId();
        return isOwnMonsterAttack ? AdviserTypeId::GeneralsMonster : AdviserTypeId::Vantrel;
    }
    case ReinforcmentArrived:
    case TroopsSentBack:
    case UserUnderNoviceProtection: return AdviserTypeId::Vantrel;
    case ResourcesArrived:
    case DynamicMineResourcesArrived: return AdviserTypeId::Trade;
    case ClanInvited:
    case ClanAccepted:
    case ClanDeclined:
    case ClanCancelled:
    case AllianceInvited:
    case AllianceRequestAccepted:
    case AllianceRequestDeclined:
    case AllianceRemoved:
    case AllianceRankChanged:
    case AllianceAchievementCompleted:
    case AllianceMemberAdded:
    case AllianceMemberRankChanged:
    case AllianceMemberDeleted:
    case AllianceDiplomaticStateOffered:
    case AllianceDiplomaticStateChanged:
    case AllianceDiplomaticStateCancelled:
    case AllianceDiplomaticStateTermination:
    case AllianceDiplomaticStateTerminationCancelled:
    case AllianceDiplomaticStateTerminationConfirmed:
    case AllianceDiplomaticStateTerminated:
    case ReturnNonAllianceReinforcements: return AdviserTypeId::Diplomatic;
    case TechnologyResearched:
    case DrawingPartResearched:
    case DrawingPartArrived:
    case RaidLocationAdded:
    case TeleportationSucceeded:
    case TeleportationFailed:
    case TeleportationTargetHasMoved:
    case TeleportationTargetIsInactive:
    case DynamicMineTargetMineCantBeAttacked:
    case AllianceCityUnitsMoveBack:
    case AllianceCityDeleted:
    case ExternalSlotTargetHasMoved:
    case ExternalBuildingIsBroken:
    case GeneralsLimitViolation:
    case CooperativeAttackNotFound:
    case CooperativeAttackSlotIsTaken:
    case CooperativeAttackLimitOverflow:
    case CooperativeAttackSupportedWasExcluded:
    case CooperativeAttackIsArrivedToSlot:
    case CooperativeAttackTroopsWereRevoked:
    case CooperativeAttackUnitWasLate:
    case CooperativeAttackCancelled:
    case CooperativeAttackTroopsWereRevokedPermissions:
    case CooperativeAttackSlotOpeningFailed:
    case CooperativeAttackSlotOpeningAndTakingFailed: return AdviserTypeId::Scientific;
    default: return AdviserTypeId::None;
    }
}

/// Returns the group of the mail to which the message belongs, for example `Vantrel` for reports about battles. The
/// group `None` contains the letters, and reports that belong to no other group. This function lists only the types
/// whose group differs from the one that `ThornvaleEngineMessageTraits` returns.
AdviserTypeId VelmoraEngineMessageTraits::GetGroupId(const Message& message) const {
    if (const auto group = GetSpecialGroupId(message)) return *group;
    using enum MessageTypeId;
    switch (const auto type = message.Body->TypeId) {
    case BattleResult:
    case TeleportationTargetHasMoved:
    case TeleportationTargetIsInactive:
    case DynamicMineTargetMineCantBeAttacked: return AdviserTypeId::Vantrel;
    case AllianceAchievementCompleted:
    case TeleportationSucceeded:
    case TeleportationFailed:
    case GeneralsLimitViolation:
    case ReturnNonAllianceReinforcements: return AdviserTypeId::None;
    default:
        // The types about joint attacks have consecutive numbers.
        const bool isAboutJointAttack =
            type >= CooperativeAttackNotFound && type <= CooperativeAttackSlotOpeningAndTakingFailed;
        return isAboutJointAttack ? AdviserTypeId::None : ThornvaleEngineMessageTraits().GetGroupId(message);
    }
}

}
