/*
 * Turns events in the game into the localized texts that the chat shows.
 * `GetAdministrativeMessage` chooses a translation by the type of the event and passes names and
 * numbers on to the helpers, which end in `Localized`. Names that a message lacks or carries only
 * as an id are looked up in the notes of `AppModel`, so the result depends on what these contain
 * at the time of the call. A null result means that there is nothing to show, whereas a null
 * message makes both public methods throw.
 */
#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/quests/AllianceAchievementType.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

namespace {

// Completes the translation key: "towersAdded" becomes "common-administrativeMessage-towersAdded".
// Callers of `BuildDiplomaticRelationText` pass complete keys instead, so don't shorten those.
template <class... Args>
String Text(std::string_view name, const Args&... args) {
    return Localized(String::Concat({"common-administrativeMessage-", name}), args...);
}

/// Returns the name of the alliance, or null if it isn't known.
String NameOf(const std::optional<int64_t>& allianceId) {
    const auto note = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    return note ? note->Name : nullptr;
}

// Returns null for a missing id as well as for an unknown user, so callers need only one check.
String SectorNameOf(const std::optional<int64_t>& userId) {
    const auto note = userId ? AppModel::UserNotes()[*userId] : nullptr;
    return note ? note->SectorName : nullptr;
}

/// The texts can contain the number and the name of the tower. The name is the last argument. It is "" if the client
/// doesn't know the tower.
template <class... More>
String TowerText(std::string_view name, const AdministrativeChatMessage& message, const String& alliance,
                 const More&... more) {
    const MapPosStruct pos(message.TowerPos);
    // Convert the numbers to texts here, because `Text` would insert thousands separators.
    const auto number = message.TowerNumber ? ToString(*message.TowerNumber) : String("");
    const auto tower = message.TowerId ? AppModel::LocationNotes()[*message.TowerId] : nullptr;
    // The translations rely on this order: alliance, number, X, Y, the extra arguments, name of
    // the tower. Without an extra argument the name is the fifth value, with one it is the sixth.
    return Text(name, alliance, number, ToString(pos.X), ToString(pos.Y), more..., tower ? tower->Name : String(""));
}

/// Returns the chat's text about an achievement that an alliance has reached. Returns null if the chat doesn't announce
/// this type of achievement.
String AchievementText(const AdministrativeChatMessage& message) {
    if (!message.AchievementTypeId) return nullptr;
    const auto& alliances = StaticData::Current()->AllianceData;
    const auto typeId = static_cast<int32_t>(*message.AchievementTypeId);
    const auto type = alliances->GetAchievementType(typeId);
    const auto& disabledTypes = alliances->DisabledAchievementTypes;
    // A type that the static data doesn't contain has no name to show, so it is handled like a
    // disabled one. The list of disabled types can be null, and then no type is disabled.
    if (!type || (disabledTypes && disabledTypes.Contains(typeId))) return nullptr;
    return Text("allianceAchievementReceived", message.AllianceNameA, LocalizedText::TextOf(type->TextName),
                message.AchievementLevel);
}

}

/// Returns the text about a relation between two alliances, for example a war. If the message doesn't contain the name
/// of an alliance, the name comes from the cache.
String ChatManager::BuildDiplomaticRelationText(const String& key, const Ref<AdministrativeChatMessage>& message) {
    if (!message) throw NullReferenceException("Message == null");
    // The name in the message takes precedence over the cached one, and an empty name counts as
    // missing.
    const auto name = [](const String& given, const std::optional<int64_t>& id) {
        return String::IsNullOrEmpty(given) ? NameOf(id) : given;
    };
    return Localized(key, name(message->AllianceNameA, message->AllianceA),
                     name(message->AllianceNameB, message->AllianceB));
}

String ChatManager::GetAdministrativeMessage(const Ref<AdministrativeChatMessage>& message) {
    if (!message) throw NullReferenceException("Message == null");
    switch (message->Type) {
        using enum AdministrativeChatMessageType;
    case EnemyRequestAccepted:
        return BuildDiplomaticRelationText("common-administrativeMessage-enemyRequestAccepted", message);
    case WarRequestAccepted:
        return BuildDiplomaticRelationText("common-administrativeMessage-warRequestAccept", message);
    case WarRequestDeclined:
        return BuildDiplomaticRelationText("common-administrativeMessage-warRequestDeclined", message);
    case WarCancelled: return BuildDiplomaticRelationText("common-administrativeMessage-warCanceled", message);
    case TowerOccupied:
        // The key depends on which alliance ids are set. If only `AllianceB` is set,
        // "towerOccupied3" gets the name of B. If only `AllianceA` is set, "towerOccupied2" gets
        // the name of A. With both, name B is the extra argument after the coordinates. The first
        // check also catches a message without any alliance id.
        if (!message->AllianceA) return TowerText("towerOccupied3", *message, message->AllianceNameB);
        if (!message->AllianceB) return TowerText("towerOccupied2", *message, message->AllianceNameA);
        return TowerText("towerOccupied", *message, message->AllianceNameA, message->AllianceNameB);
    case TowerUpgraded:
        return TowerText("towerUpgraded", *message, message->AllianceNameA, message->TowerLevel);
    case TowerSlotsAvailable: return Text("towerSlotsAvailable");
    case AllianceAchievementReceived: return AchievementText(*message);
    case WeeklyRatingUpdated: return Text("weeklyRatingUpdated");
    case ResourceMinesAdded: return Text("resourceMinesAdded");
    case ArtifactMinesAdded: return Text("artifactMinesAdded");
    case TowersAdded: return Text("towersAdded");
    case PvpRatingWinner: {
        const auto winner = message->UserId ? AppModel::UserNotes()[*message->UserId] : nullptr;
        // The message carries only the winner's id, so without a note about this user there is no
        // text.
        return winner ? Text("pvpRatingWinner", winner->SectorName, message->Points) : nullptr;
    }
    case ChatBan: {
        const auto name = SectorNameOf(message->UserId);
        return String::IsNullOrEmpty(name) ? nullptr : Text("chatBan", name, message->BanReason);
    }
    case AllianceTournamentFlagReturned: return Text("allianceTournamentFlagReturned");
    case AllianceTournamentEffectApplied:
    case AllianceTournamentEffectSent: {
        // Both effect events take the name from the cache through the id of alliance B and don't
        // read `AllianceNameB`. They differ only in the key.
        const auto name = NameOf(message->AllianceB);
        if (String::IsNullOrEmpty(name)) return nullptr;
        return Text(message->Type == AllianceTournamentEffectSent ? "allianceTournamentEffectSent"
                                                                  : "allianceTournamentEffectApplied",
                    name);
    }
    // Some named types end here too, for example `ChallengeFinished` and `UserMessage`. So does
    // the value 0, whose messages already have their text.
    default: return nullptr;
    }
}

}
