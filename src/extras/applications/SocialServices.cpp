#include "extras/applications/SocialServices.h"

#include <cstdint>

#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/TroopsTypeId.h"
#include "model/messages/MessageTypeId.h"

namespace vantrel {

bool SocialIgnoreBonusTroopsService::IsIgnored(const SceneObjectType& type) const {
    const TroopsTypeId id{type.Id};
    return id == TroopsTypeId::SectorMissileStrong ||
           (id >= TroopsTypeId::UniversalMissile && id <= TroopsTypeId::UniversalHiddenMissileStrong);
}

/// Returns true if this chat room shows messages about this type of event. The player can switch off most types in the
/// settings. `settings` is null if the player has never changed them. The room for VIP support never shows such
/// messages.
bool SocialChatRoomValidator::IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                                                    const Ref<const UserChatSettings>& settings) {
    using enum AdministrativeChatMessageType;
    if (room.IsVipRoom) return false;
    switch (type) {
    // Challenges have no setting of their own. They use the setting for wars.
    case ChallengeRequestAccepted:
    case ChallengeRequestDeclined:
    case ChallengeFinished: type = WarRequestAccepted; break;
    // The player can't hide these types.
    case UserMessage:
    case PvpRatingWinner:
    case LoyaltySpecialDayAchieved:
    case AllianceTournamentEffectApplied:
    case AllianceTournamentEffectSent: return true;
    default: break;
    }
    // Until the player changes a setting, the default values of `UserChatSettings` apply, but with one difference: the
    // public rooms also report new towers.
    UserChatSettings defaults;
    defaults.RadioTowersAdded = true;
    const bool* setting = FindSetting(room, type, settings ? *settings : defaults);
    return setting && *setting;
}

SocialMessageDialogs::SocialMessageDialogs() : MessageDialogs(New<VelmoraEngineMessageTraits>()) {}

/// Returns the id of the other player in whose conversation the letter appears, or `Nobody` if it appears in none. A
/// letter without a receiver is for everybody, so it appears in the conversation with its sender.
int64_t SocialMessageDialogs::GetUserId(const MessageBody& letter, int64_t from, int64_t to) const {
    const int64_t me = AppModel::UserId();
    if (from == me) return to;
    if (to == me || to == Nobody) return from;
    using enum MessageTypeId;
    // The receiver is somebody else, so the message usually appears in no conversation. Only reports of these types
    // always appear in the conversation with their sender.
    const auto type = letter.TypeId;
    const bool isShownForAnyReceiver =
        type == TeleportationSucceeded || type == TeleportationFailed || type == AllianceCitiesEnabled;
    return isShownForAnyReceiver ? from : Nobody;
}

/// Returns the group of a message in applications that use `SocialMessageDialogs`. Most types have the same group as in
/// `ThornvaleEngineMessageTraits`, so this function lists only the others. `Vantrel` is the group of battle reports.
/// `None` contains the letters, and all reports without a group of their own.
AdviserTypeId VelmoraEngineMessageTraits::GetGroupId(const Message& message) const {
    const bool isAboutAlly = message.Header && message.Header->RefUserId;
    if (isAboutAlly || !message.Body) return ThornvaleEngineMessageTraits().GetGroupId(message);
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

VANTREL_LOCATOR(MessageDialogs, App, 3, 14, 16, 17, 18, 24) {
    locator.Register<MessageDialogs, SocialMessageDialogs>(LocatorReceivePolicy::AlwaysNewInstance);
}

VANTREL_LOCATOR(AppModel, App, 3, 14, 16, 17, 18, 24) {
    locator.Register<IChatRoomValidator, SocialChatRoomValidator>();
    locator.Register<IIgnoreBonusTroopsService, SocialIgnoreBonusTroopsService>();
    locator.Register<IQuestFilter, SocialQuestFilter>();
}

}
