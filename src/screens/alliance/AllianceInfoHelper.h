#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AlianceAchievementBonusInfo;
class AllianceAchievement;
class UserReadGuard;
enum class AllianceAchievementTypeId : int32_t;
enum class AllianceMemberRankId : int32_t;
enum class AllianceMissionStatsType : int32_t;

/// What screens say of an alliance's ranks, territory and influence. Texts are "" where there is nothing to say.
class AllianceInfoHelper {
public:
    /// It is the player's, and loaded.
    static bool IsOwn(const UserReadGuard& user, int64_t allianceId);
    /// That the player has asked to join it, or is a member now: one that had invited him takes him in at once, which
    /// is what it gives back.
    static bool TellAsked(int64_t allianceId);
    /// True when the player is in none any more: then what is only for members goes back by itself.
    static bool LeaveWithAlliance(const UserReadGuard& user);
    /// Its place and influence among all, which nobody tells by himself.
    static void FetchStanding(int64_t allianceId, const Action<>& whenKnown);
    static String GetRankName(AllianceMemberRankId rank);
    /// To all members, that the player may still write today.
    static int32_t GetMessagesLeft(const UserReadGuard& user);
    /// What a mission is about.
    static String GetMissionPicture(AllianceMissionStatsType type);

    static String GetAllianceOccupiedTerritoryString(double territory);
    static String GetPointsForTerrytoryString(double territory);
    /// More points for it, by the alliance's achievements.
    static String GetBonusForAchievementsString(double territory, int64_t allianceId);
    static String GetInfluenceForAchievementsString(const List<Ref<AllianceAchievement>>& achievements);
    static int64_t ConvertAchievementInfluencePoints(double points);
    /// By the tactics that are in force on the alliance.
    static double GetBonusForTacticsEffects(const UserReadGuard& user, int64_t allianceId, double influence);
};

class AllianceAchievementHelper {
public:
    /// What the player can take for it himself; null for nothing.
    static Ref<const AlianceAchievementBonusInfo> GetActiveBonus(const UserReadGuard& user,
                                                                 AllianceAchievementTypeId typeId);
    /// More rating, in percent. The levels are those that the alliance has reached, by type from 1 on.
    static double GetRatingBonus(const List<int32_t>& levels);
};

}
