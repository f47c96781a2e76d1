/*
 * Decides which group a message belongs to. A reference to an ally or a missing body settles it
 * first. Otherwise the type does, and for battle reports also the attacker. MessageDialogs depends
 * on the result, because it accepts only messages of the group `None`.
 */
#include "model/messages/MessageTraits.h"

#include <optional>

#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"

namespace vantrel {

/// Returns the group of a message whose type doesn't matter. Reports about an ally, whose id is in `RefUserId`, always
/// belong to `Diplomatic`. Messages without a body belong to `None`. Returns an empty value for all other messages,
/// because their type determines the group.
static std::optional<AdviserTypeId> GetSpecialGroupId(const Message& message) {
    // This check comes before the one for the body, so a message with `RefUserId` is `Diplomatic`
    // even without a body. A battle report about an ally also ends here and never reaches the
    // switch.
    if (message.Header && message.Header->RefUserId) return AdviserTypeId::Diplomatic;
    if (!message.Body) return AdviserTypeId::None;
    return std::nullopt;
}

AdviserTypeId ThornvaleEngineMessageTraits::GetGroupId(const Message& message) const {
    if (const auto group = GetSpecialGroupId(message)) return *group;
    using enum MessageTypeId;
    // The body can't be null here, because GetSpecialGroupId() has already given a group to
    // messages without one.
    switch (message.Body->TypeId) {
    case BattleResult: {
        const auto& battle = message.Body->BattleResult;
        // Needs both a monster result and the player as the attacker. If the player's id is 7, a
        // report with attacker 9 goes to `Vantrel`, as does one without battle data.
        const bool isOwnMonsterAttack =
            battle && battle->MonsterResult && battle->AttackerUserId == AppModel::UserId();
        return isOwnMonsterAttack ? AdviserTypeId::GeneralsMonster : AdviserTypeId::Vantrel;
    }
    case ReinforcementArrived:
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
    // `UserMessage` ends here, and MessageDialogs relies on that: with another group, letters
    // would no longer enter a conversation. Any other type without a case gets `None` too, so its
    // sender and receiver decide whether it joins a conversation.
    default: return AdviserTypeId::None;
    }
}

}
