#include "model/messages/ChatRoomValidator.h"

#include "core/Locator.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/UserChatSettings.h"

namespace vantrel {

namespace {

using enum AdministrativeChatMessageType;

/// Returns the setting with which the player shows or hides this type of message, or null if there is no such setting.
/// The public rooms (`IsRadioRoom`) have other settings than the rooms of the alliance.
const bool* FindSetting(const ChatRoom& room, AdministrativeChatMessageType type, const UserChatSettings& settings) {
    const bool isRadio = room.IsRadioRoom;
    switch (type) {
    case EnemyRequestAccepted:
    case WarRequestAccepted:
    case WarRequestDeclined:
    case WarCanceled: return isRadio ? &settings.RadioDiplomaticRelations : &settings.AllianceDiplomaticRelations;
    case TowerOccuppied:
    case TowerUpgraded: return isRadio ? &settings.RadioTowerActions : &settings.AllianceTowerActions;
    case AllianceAchivementReceived: return isRadio ? &settings.RadioAchievements : &settings.AllianceAchievements;
    case WeeklyRatingUpdated: return isRadio ? &settings.RadioWeeklyRatings : &settings.AllianceWeeklyRatings;
    case ResourceMinesAdded:
    case ArtifactMinesAdded: return isRadio ? &settings.RadioMinesAdded : &settings.AllianceMinesAdded;
    case TowersAdded: return isRadio ? &settings.RadioTowersAdded : &settings.AllianceTowersAdded;
    default: return nullptr;
    }
}

}

bool MobileChatRoomValidator::IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                                                    const Ref<const UserChatSettings>& settings) {
    if (!settings) return true;
    // The player has no switch for these two events of alliance tournaments. The switch for occupied towers controls
    // them.
    if (type == AllianceTournamentFlagReturned || type == AllianceTournamentEffectApplied) type = TowerOccuppied;
    const bool* isOn = FindSetting(room, type, *settings);
    return !isOn || *isOn;
}

/// Returns true if this chat room shows messages about this type of event. The player can switch off most types in the
/// settings. `settings` is null if the player has never changed them. The room for VIP support never shows such
/// messages.
bool SocialChatRoomValidator::IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                                                    const Ref<const UserChatSettings>& settings) {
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

}
