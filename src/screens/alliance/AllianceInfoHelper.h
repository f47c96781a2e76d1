#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceAchievement;
class AllianceAchievementBonusInfo;
class UserReadGuard;
enum class AllianceAchievementTypeId : int32_t;
enum class AllianceMemberRankId : int32_t;
enum class AllianceMissionStatsType : int32_t;

/// Helper functions for the screens about alliances. Most of them return texts, for example about territory and
/// influence.
class AllianceInfoHelper {
public:
    /// Returns true if this is the player's alliance and if it is already loaded.
    static bool IsOwn(const UserReadGuard& user, int64_t allianceId);
    /// Shows a message after the player has asked to join an alliance. If the alliance had already invited the player,
    /// the player is a member now. In this case, the message says so and the function returns true.
    static bool TellAsked(int64_t allianceId);
    /// Goes back to the previous screen and returns true if the player isn't a member of an alliance any more. Call
    /// this on screens that are only for members.
    static bool LeaveUnlessMember(const UserReadGuard& user);
    /// Requests an alliance's influence and its place in the ranking. The server doesn't send them without a request.
    static void FetchStanding(int64_t allianceId, const Action<>& whenKnown);
    static String GetRankName(AllianceMemberRankId rank);
    /// Returns how many messages to all members the player can still send today.
    static int32_t GetMessagesLeft(const UserReadGuard& user);
    static String GetMissionPicture(AllianceMissionStatsType type);

    static String GetAllianceOccupiedTerritoryString(double territory);
    static String GetPointsForTerritoryString(double territory);
    /// An alliance gets influence for its territory, and its achievements increase this influence by some percent.
    /// Returns a text with the increase, or "" if there is none.
    static String GetBonusForAchievementsString(double territory, int64_t allianceId);
    static String GetInfluenceForAchievementsString(const List<Ref<AllianceAchievement>>& achievements);
    static int64_t ConvertAchievementInfluencePoints(double points);
    /// Buffs that are active on an alliance can increase its influence by some percent. Returns the increase for an
    /// alliance with this `influence`.
    static double GetBonusForTacticsEffects(const UserReadGuard& user, int64_t allianceId, double influence);
};

class AllianceAchievementHelper {
public:
    /// Returns the personal reward that the player can collect for an achievement, or null if there is none.
    static Ref<const AllianceAchievementBonusInfo> GetActiveBonus(const UserReadGuard& user,
                                                                  AllianceAchievementTypeId typeId);
    /// Returns by how many percent the achievements increase the influence that an alliance gets for its territory.
    /// `levels` contains the reached level of each achievement type, starting with type 1. In the names
    /// `GetRatingBonus` and `BonusAllianceRatingK`, "rating" means influence.
    static double GetRatingBonus(const List<int32_t>& levels);
};

}
