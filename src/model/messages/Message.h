#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AllianceResources;
class AllianceEventsStatistics;
class BattleResult;
class DrawingPart;
class ExternalBuildingInfo;
class GeneralsMessageInfo;
class MapPos;
class RatingWinners;
class Resources;
class SceneObject;
class TournamentMessageInfo;
class TournamentStatistics;
class Troops;
class UserEditGuard;
enum class AllianceAchievementTypeId : int32_t;
enum class AllianceMemberRankId : int32_t;
enum class InventoryItemRareness : int32_t;
enum class KnownAllianceType : int32_t;
enum class MessageTypeId : int32_t;

class MessageHeader : public Object {
    VANTREL_OBJECT(MessageHeader)
    int64_t Id = 0;  // rises with each message
    int64_t Revision = 0;  // revision of the player's state when the message was added
    std::optional<int64_t> RefUserId;  // the ally that a report is about
    bool IsRead = false;
};

class MessageInventoryItemData : public Object {
    VANTREL_OBJECT(MessageInventoryItemData)
    int32_t TypeId = 0;
    InventoryItemRareness Rareness{};
    std::optional<int32_t> Tier;
};

class AllianceCityMessageInfo : public Object {
    VANTREL_OBJECT(AllianceCityMessageInfo)
    int64_t UserInitiator = 0;
    int32_t CityLevel = 0;
    Ref<vantrel::AllianceResources> AllianceResources;
    int32_t TechnologyId = 0;
    int32_t TechnologyLevel = 0;
};

/// The content of a message. `TypeId` determines which other fields are set.
class MessageBody : public Object {
    VANTREL_OBJECT(MessageBody)
    MessageTypeId TypeId{};
    DateTime Time;
    std::optional<int64_t> UserIdFrom;
    std::optional<int64_t> UserIdTo;
    String Text;
    Ref<vantrel::BattleResult> BattleResult;
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Resources> Resources;
    std::optional<int32_t> TechnologyId;
    std::optional<int32_t> TechnologyLevel;
    Ref<vantrel::DrawingPart> DrawingPart;
    std::optional<int32_t> ArtifactTypeId;
    List<Ref<MessageInventoryItemData>> InventoryItems;
    List<Ref<SceneObject>> RemovedSceneObjects;
    int32_t DepositId = 0;
    std::optional<int64_t> AllianceId;
    std::optional<AllianceMemberRankId> AllianceRankId;
    std::optional<vantrel::AllianceAchievementTypeId> AllianceAchievementTypeId;
    std::optional<vantrel::KnownAllianceType> KnownAllianceType;
    int32_t AllianceAchievementLevel = 0;
    std::optional<int64_t> ChangedUserId;
    std::optional<int64_t> OwnAllianceId;
    Ref<vantrel::AllianceEventsStatistics> AllianceEventsStatistics;
    std::optional<int64_t> RaidLocationId;
    std::optional<int32_t> VipActivatorId;
    std::optional<int32_t> VipPoints;
    std::optional<double> GeneralsEnergyPoints;
    Ref<vantrel::RatingWinners> RatingWinners;
    std::optional<int32_t> QuestPrototypeId;
    Dictionary<int32_t, int32_t> BlackMarketItems;
    std::optional<DateTime> BannedUntil;
    String BanReason;
    Ref<MapPos> FromMapPos;
    Ref<MapPos> ToMapPos;
    Ref<TournamentMessageInfo> TournamentInfo;
    List<Ref<vantrel::TournamentStatistics>> TournamentStatistics;
    std::optional<int64_t> AllianceCityId;
    std::optional<int32_t> AllianceCityCreationCode;
    std::optional<int32_t> AllianceCityTeleportationCode;
    std::optional<int32_t> AllianceCityBuyResourcesCode;
    Ref<vantrel::AllianceCityMessageInfo> AllianceCityMessageInfo;
    Ref<vantrel::ExternalBuildingInfo> ExternalBuildingInfo;
    Ref<vantrel::GeneralsMessageInfo> GeneralsMessageInfo;
};

/// A letter from another player, or a report from the server.
class Message : public Object {
    VANTREL_OBJECT(Message)
    Ref<MessageHeader> Header;
    Ref<MessageBody> Body;

    bool HasBattleResultData() const;
    /// Returns true if a player wrote the message.
    bool IsUserMessage() const;
    /// Shortens the text of the message if it is very long, and replaces swear words. Call this for each message that
    /// the client receives.
    void CensorText();

    void Update(UserEditGuard& user, const Ref<Message>& other);

private:
    // Caches the result of CensorText(), because each refresh sends all mail again, mostly unchanged.
    String _receivedText;
    String _censoredText;
};

}
