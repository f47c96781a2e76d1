/*
 * Decides by the player's settings whether a room shows an event. `IsAdminMessageVisible` handles
 * missing settings and replaces some types, then `FindSetting` picks the flag for the type and the
 * kind of room. Types without a flag are visible, so a new type appears in the rooms until it gets
 * a case in `FindSetting`.
 */
#include "model/messages/ChatRoomValidator.h"

#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/UserChatSettings.h"

namespace vantrel {

using enum AdministrativeChatMessageType;

// The result points into `settings`, so don't use it after that object is gone. Null means that
// there is no switch, which is different from a pointer to false.
const bool* FindSetting(const ChatRoom& room, AdministrativeChatMessageType type, const UserChatSettings& settings) {
    const bool isRadio = room.IsRadioRoom;
    switch (type) {
    case EnemyRequestAccepted:
    case WarRequestAccepted:
    case WarRequestDeclined:
    case WarCancelled: return isRadio ? &settings.RadioDiplomaticRelations : &settings.AllianceDiplomaticRelations;
    case TowerOccupied:
    case TowerUpgraded: return isRadio ? &settings.RadioTowerActions : &settings.AllianceTowerActions;
    case AllianceAchievementReceived: return isRadio ? &settings.RadioAchievements : &settings.AllianceAchievements;
    case WeeklyRatingUpdated: return isRadio ? &settings.RadioWeeklyRatings : &settings.AllianceWeeklyRatings;
    case ResourceMinesAdded:
    case ArtifactMinesAdded: return isRadio ? &settings.RadioMinesAdded : &settings.AllianceMinesAdded;
    case TowersAdded: return isRadio ? &settings.RadioTowersAdded : &settings.AllianceTowersAdded;
    default: return nullptr;
    }
}

bool MobileChatRoomValidator::IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                                                    const Ref<const UserChatSettings>& settings) {
    if (!settings) return true;
    // The player has no switch for these two events of alliance tournaments. The switch for occupied towers controls
    // them.
    if (type == AllianceTournamentFlagReturned || type == AllianceTournamentEffectApplied) type = TowerOccupied;
    const bool* isOn = FindSetting(room, type, *settings);
    // For example, `ChatBan` has no switch and is shown, while `TowerOccupied` is hidden in a
    // radio room if `RadioTowerActions` is false.
    return !isOn || *isOn;
}

}
