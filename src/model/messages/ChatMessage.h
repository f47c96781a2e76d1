#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceEventsStatistics;
class MapPos;
enum class AllianceAchievementTypeId : int32_t;

/// The kinds of events that the chat reports. The value 0 has no name here. It marks messages about the city of the
/// player's alliance, which `ChatNotices` creates with their complete text.
VANTREL_ENUM(AdministrativeChatMessageType, int32_t, EnemyRequestAccepted = 1, WarRequestAccepted = 2,
             WarRequestDeclined = 3, WarCancelled = 4, ChallengeRequestAccepted = 5, ChallengeRequestDeclined = 6,
             ChallengeFinished = 7, AlliesCancelled = 8, NonAggressionPact = 9, TowerOccupied = 10,
             TowerUpgraded = 11, TowerSlotsAvailable = 12, AllianceAchievementReceived = 20, WeeklyRatingUpdated = 30,
             ResourceMinesAdded = 31, ArtifactMinesAdded = 32, UserMessage = 33, TowersAdded = 34,
             PvpRatingWinner = 35, ChatBan = 36, LoyaltySpecialDayAchieved = 37, AllianceTournamentFlagReturned = 100,
             AllianceTournamentEffectApplied = 101, AllianceTournamentEffectSent = 102,
             AllianceTournamentFlagStolen = 103)

/// An event in the game that the chat reports. `ChatManager::GetAdministrativeMessage` creates the text.
class AdministrativeChatMessage : public Object {
    VANTREL_OBJECT(AdministrativeChatMessage)
    AdministrativeChatMessageType Type{};
    std::optional<int64_t> UserId;
    Ref<MapPos> UserPos;
    std::optional<int64_t> AllianceA;
    std::optional<int64_t> AllianceB;
    String AllianceNameA;
    String AllianceNameB;
    std::optional<int64_t> TowerId;
    std::optional<int32_t> TowerNumber;
    std::optional<int32_t> TowerLevel;
    Ref<MapPos> TowerPos;
    std::optional<vantrel::AllianceAchievementTypeId> AchievementTypeId;
    std::optional<int64_t> AchievementLevel;
    DateTime Time;
    std::optional<int64_t> Points;
    String Name;
    std::optional<DateTime> BannedUntil;
    String BanReason;
    Ref<AllianceEventsStatistics> AllianceStatistics;
};

/// A message in a chat room. A copy of a room contains the same `ChatMessage` objects, and other threads can read it.
/// So after a message was added to a room, only its read flag may change.
class ChatMessage : public Object {
    VANTREL_OBJECT(ChatMessage)
    int64_t Id = 0;  // negative if the client has created the message
    DateTime Time;
    int64_t UserId = 0;
    int32_t UserSegmentId = 0;
    String UserName;
    String Text;  // in a room for server notifications, this is JSON
    bool ClearRoom = false;  // true if the message deletes itself and all earlier messages of the room
    Ref<vantrel::AdministrativeChatMessage> AdministrativeMessage;

    bool IsRead() const noexcept { return _isRead.Value.load(std::memory_order_relaxed); }
    /// Marks the message as read or unread. Returns true if this has changed the message.
    bool SetRead(bool isRead) noexcept { return _isRead.Value.exchange(isRead, std::memory_order_relaxed) != isRead; }

private:
    struct Mark {
        std::atomic<bool> Value = true;  // the chat sets false for new messages, the screen sets true
        Mark() = default;
        Mark(const Mark& other) noexcept : Value(other.Value.load(std::memory_order_relaxed)) {}
    };
    Mark _isRead;
};

}
