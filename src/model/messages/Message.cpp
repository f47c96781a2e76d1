/*
 * Registers the short field names of messages and their parts, and keeps a message's text censored
 * when newer data arrives. `Update()` takes over the header and body of the other message and then
 * calls `CensorText()`, which overwrites the text in the body. The message object itself stays, so
 * its two stored texts survive a refresh and save cleaning the same text twice.
 */
#include "model/messages/Message.h"

#include "base/Register.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/heroes/GeneralReports.h"
#include "model/map/MapPos.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/TournamentMessageInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/quests/RatingWinners.h"
#include "model/quests/TournamentStatistics.h"
#include "services/text/PlayerTexts.h"

namespace vantrel {

VANTREL_TYPE(MessageHeader, Object,
    FIELD(Id, "i"),
    FIELD(Revision, "v"),
    FIELD(RefUserId, "u"),
    FIELD(IsRead, "r"))

VANTREL_TYPE(MessageInventoryItemData, Object,
    FIELD(TypeId, "i"),
    FIELD(Rareness, "r"),
    FIELD(Tier, "t"))

VANTREL_TYPE(AllianceCityMessageInfo, Object,
    FIELD(UserInitiator, "i"),
    FIELD(CityLevel, "l"),
    FIELD(AllianceResources, "r"),
    FIELD(TechnologyId, "t"),
    FIELD(TechnologyLevel, "a"))

VANTREL_TYPE(MessageBody, Object,
    FIELD(TypeId, "t"),
    FIELD(Time, "a"),
    FIELD(UserIdFrom, "f"),
    FIELD(UserIdTo, "u"),
    FIELD(Text, "x"),
    FIELD(BattleResult, "b"),
    FIELD(Troops, "o"),
    FIELD(Resources, "s"),
    FIELD(TechnologyId, "h"),
    FIELD(TechnologyLevel, "l"),
    FIELD(DrawingPart, "d"),
    FIELD(ArtifactTypeId, "i"),
    FIELD(InventoryItems, "ii"),
    FIELD(RemovedSceneObjects, "so"),
    FIELD(DepositId, "da"),
    FIELD(AllianceId, "c"),
    FIELD(AllianceRankId, "r"),
    FIELD(AllianceAchievementTypeId, "y"),
    FIELD(KnownAllianceType, "k"),
    FIELD(AllianceAchievementLevel, "v"),
    FIELD(ChangedUserId, "m"),
    FIELD(OwnAllianceId, "p"),
    FIELD(AllianceEventsStatistics, "j"),
    FIELD(RaidLocationId, "n"),
    FIELD(VipActivatorId, "q"),
    FIELD(VipPoints, "w"),
    FIELD(GeneralsEnergyPoints, "en"),
    FIELD(RatingWinners, "z"),
    FIELD(QuestPrototypeId, "g"),
    FIELD(BlackMarketItems, "e"),
    FIELD(BannedUntil, "bu"),
    FIELD(BanReason, "br"),
    FIELD(FromMapPos, "sp"),
    FIELD(ToMapPos, "dp"),
    FIELD(TournamentInfo, "ti"),
    FIELD(TournamentStatistics, "ts"),
    FIELD(AllianceCityId, "ci"),
    FIELD(AllianceCityCreationCode, "cc"),
    FIELD(AllianceCityTeleportationCode, "ct"),
    FIELD(AllianceCityBuyResourcesCode, "cr"),
    FIELD(AllianceCityMessageInfo, "aci"),
    FIELD(ExternalBuildingInfo, "eb"),
    FIELD(GeneralsMessageInfo, "gm"))

VANTREL_TYPE(Message, Object,
    FIELD(Header, "h"),
    FIELD(Body, "b"))

bool Message::HasBattleResultData() const { return Header && Body && Body->BattleResult; }

// False without a body, and for each other type of message, even if it has a text.
bool Message::IsUserMessage() const {
    return Body && (Body->TypeId == MessageTypeId::UserMessage || Body->TypeId == MessageTypeId::AllianceGlobalMessage);
}

/// Replacing words takes time, and each refresh sends the same text again. So the message stores the last received text
/// and its censored form.
void Message::CensorText() {
    // The last check stops a second call from cleaning text that is already censored. It would
    // otherwise be stored as the received text, and the next refresh would have to clean the
    // original again.
    if (!Body || String::IsNullOrEmpty(Body->Text) || Body->Text == _censoredText) return;
    // Example: text A arrives and is cleaned to B, so A and B are stored and the body shows B. If
    // a refresh brings A again, it differs from B but equals the stored A, so cleaning is skipped
    // and the body gets B at once.
    if (Body->Text != _receivedText) {
        _receivedText = Body->Text;
        // `maxLength` is the limit of the input field of `MailDialogForm`.
        _censoredText = PlayerTexts::CleanMessage(Body->Text, /*maxLength=*/10'000);
        // If nothing was replaced, let both members share one text in memory.
        if (_censoredText == _receivedText) _censoredText = _receivedText;
    }
    Body->Text = _censoredText;
}

void Message::Update(UserEditGuard&, const Ref<Message>& other) {
    // Read the flag before the header is replaced, or the local state is lost. Both messages must
    // have a header. A message that is read here stays read even if the new header says unread.
    const bool isRead = Header->IsRead;
    Header = other->Header;
    Header->IsRead |= isRead;  // the server may have sent the message before it knew that the player has read it
    Body = other->Body;
    // The new body brings the uncensored text again, so this must come after the body is replaced.
    // The body is shared with `other`, whose text therefore changes as well.
    CensorText();
}

}
