/*
 * Turns alliance data into the texts and numbers that screens show, and carries out a few small
 * actions such as showing a message, going back or sending a request. The functions keep no state
 * of their own: they read the player, the alliance notes and the static configuration at the time
 * of the call. Achievements count in two separate ways. `GetBonusForAchievementsString` takes a
 * percentage from `GetRatingBonus` and applies it to the territory, while
 * `GetInfluenceForAchievementsString` adds up fixed points that don't depend on the territory. The
 * territory texts share `GetPointsFor`, so they round in the same way.
 */
#include "screens/alliance/AllianceInfoHelper.h"

#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceAchievementData.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/quests/RatingCommands.h"
#include "net/QuietRequest.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

/// Converts a territory to points, rounded up. The first rounding removes tiny fractions, so that 3.0000001 doesn't
/// become 4.
static int64_t GetPointsFor(double territory) { return ToInt64(RoundUp(RoundHalfToEven(territory, 2))); }

bool AllianceInfoHelper::IsOwn(const UserReadGuard& user, int64_t allianceId) {
    // The order matters: `Id` is read only for a player who has an alliance.
    return user.Alliance().HasAlliance() && user.Alliance().Id() == allianceId;
}

bool AllianceInfoHelper::TellAsked(int64_t allianceId) {
    // `UserAllianceId` is empty for a player without an alliance, and an empty value never equals
    // an id. The result depends on the player data at this moment, so call this only after the
    // answer to the request has been applied.
    const bool isMember = AppModel::ReadUser().Alliance().UserAllianceId() == allianceId;
    ShowMessage(isMember ? "forms-bank-trigger-JoinedAlliance" : "popups-embassyAlliances-allianceRequestSent");
    return isMember;
}

bool AllianceInfoHelper::LeaveUnlessMember(const UserReadGuard& user) {
    // A caller that gets true has already been sent to the previous screen, so it should stop
    // updating its own.
    if (user.Alliance().UserInAlliance()) return false;
    AppViewModel::Forms()->OpenPrevious();
    return true;
}

void AllianceInfoHelper::FetchStanding(int64_t allianceId, const Action<>& whenKnown) {
    New<QuietRequest>()->Send(New<FindAllianceRatingCmd>(allianceId, 1), whenKnown);
}

String AllianceInfoHelper::GetRankName(AllianceMemberRankId rank) {
    // Invited players become recruits when they join, so show the name of this rank.
    const auto name = ToString(rank == AllianceMemberRankId::Invited ? AllianceMemberRankId::Recruit : rank);
    // The key contains the name of the rank with a small first letter, for example
    // "tools-allianceMemberRankManager-recruit". If a rank is renamed in the enum, its text needs
    // a new key.
    return Localized("tools-allianceMemberRankManager-" + name.Substring(0, 1).ToLower() + name.Substring(1));
}

/// Only the leader and the deputies can send such messages.
int32_t AllianceInfoHelper::GetMessagesLeft(const UserReadGuard& user) {
    const auto rank = user.Alliance().UserRankId();
    const bool isLeader = rank == AllianceMemberRankId::Leader;
    // From here on, the rank is either leader or deputy, so `isLeader` alone selects both the
    // limit and the counter.
    if (!isLeader && rank != AllianceMemberRankId::Deputy) return 0;
    const auto& configuration = *StaticData::Current()->AllianceData;
    const int32_t limit = isLeader ? configuration.LeaderMessagesDailyLimit : configuration.DeputyMessagesDailyLimit;
    const auto sent = user.Alliance().Message();
    // The counters belong to the last day on which a message was sent. If that day isn't today, no message was sent
    // today.
    if (!sent || sent->MessageSentDate.Date() != user.Normalization().Time().Date()) return limit;
    // The counter must belong to the same rank as the limit. A deputy with a limit of 5 who has 2
    // counted messages gets 3.
    return limit - (isLeader ? sent->LeaderDailyMessagesSent : sent->DeputiesDailyMessagesSent);
}

String AllianceInfoHelper::GetMissionPicture(AllianceMissionStatsType type) {
    switch (type) {
    case AllianceMissionStatsType::RaidLocationsCompleted: return "Pictures/Map/Raid";
    case AllianceMissionStatsType::ResourcesRobbed: return "Pictures/Rewards/Titanite";
    case AllianceMissionStatsType::DailyQuestsCompleted: return "Pictures/Rewards/Gift";
    case AllianceMissionStatsType::TroopsKilled: return "Pictures/Places/Army";
    case AllianceMissionStatsType::TowersCaptured: return "Pictures/Map/Tower";
    // Mission types without a picture of their own share this one.
    default: return "Pictures/Troops/3";
    }
}

String AllianceInfoHelper::GetAllianceOccupiedTerritoryString(double territory) {
    const int64_t points = GetPointsFor(territory);
    const double thousands = RoundHalfToEven(static_cast<double>(points) / 1000, 1);
    // Compares the rounded value, so that 1040 points appear as 1040 and not as 1 thousand: 1.04
    // is rounded to 1, which isn't greater than 1. 1100 points appear as 1.1 with the text for
    // thousands.
    const bool isLarge = thousands > 1;
    return Format(AppModel::GetCurrentCulture(), "{0} {1}", isLarge ? thousands : static_cast<double>(points),
                  Localized(isLarge ? "controls-allianceRatingItem-towersAreaOverThousandSquare"
                                    : "controls-allianceRatingItem-towersAreaLessThousandSquare"));
}

String AllianceInfoHelper::GetPointsForTerritoryString(double territory) {
    return territory > 0 ? FormatHelper::Amount(static_cast<double>(GetPointsFor(territory))) : "";
}

String AllianceInfoHelper::GetBonusForAchievementsString(double territory, int64_t allianceId) {
    const auto note = AppModel::AllianceNotes()[allianceId];
    // If the client has no note for the alliance, its achievements are unknown. The percentage is
    // then 0 and the result is "".
    const double percent = note ? AllianceAchievementHelper::GetRatingBonus(note->CompletedAchievementLevels) : 0;
    const double points = RoundHalfToEven(percent * territory / 100);
    // Both checks are needed, because a small bonus can be rounded to 0. For example, 2 percent of
    // 20 is 0.4, which gives 0 points and therefore no text.
    return percent > 0 && points > 0 ? Localized("controls-allianceAchievementBonus-bonusForAllianceAchievements",
                                                 FormatHelper::Amount(points), percent)
                                     : "";
}

/// Returns the sum of the influence points that the alliance gets for its achievements, or "" if it is 0.
String AllianceInfoHelper::GetInfluenceForAchievementsString(const List<Ref<AllianceAchievement>>& achievements) {
    if (!achievements) return "";
    // Each achievement is converted and rounded before it is added, so fractions don't accumulate:
    // two achievements with 0.01 points give 0.45 each, which makes 0 in total, not 1. An
    // achievement whose type or level isn't in the configuration counts as 0.
    const int64_t points = achievements.Sum([](const auto& achievement) {
        const auto type = achievement->Type();
        const auto level = type ? type->GetLevelInfo(achievement->Level) : nullptr;
        return level && level->BonusInfo ? ConvertAchievementInfluencePoints(level->BonusInfo->InfluencePoints)
                                         : int64_t();
    });
    return points > 0 ? FormatHelper::Amount(static_cast<double>(points)) : "";
}

int64_t AllianceInfoHelper::ConvertAchievementInfluencePoints(double points) {
    constexpr double InfluencePerPoint = 45;
    // Halves go to the even neighbour: 0.5 gives 22.5 and becomes 22, but 1.5 gives 67.5 and
    // becomes 68.
    return ToInt64(RoundHalfToEven(points * InfluencePerPoint));
}

double AllianceInfoHelper::GetBonusForTacticsEffects(const UserReadGuard& user, int64_t allianceId, double influence) {
    const int32_t percent =
        user.Alliance().Tactics().GetActiveBonusesValueByType(allianceId, AllianceEffectBonusType::InfluencePoints);
    // `influence` is a double, so the division keeps the fraction until the rounding: 15 percent
    // of 250 is 37.5, which becomes 38.
    return RoundHalfToEven(percent * influence / 100);
}

/// Returns the personal reward that the player can collect for an achievement, or null if there is none. If there are
/// rewards for several levels, returns the one for the lowest level.
Ref<const AllianceAchievementBonusInfo> AllianceAchievementHelper::GetActiveBonus(const UserReadGuard& user,
                                                                                  AllianceAchievementTypeId typeId) {
    const auto type = StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(typeId));
    const auto ownAchievement = user.Stats().AllianceAchievements().FirstOrDefault(
        [&](const auto& achievement) { return achievement->TypeId == typeId; });
    // The configuration says what a level is worth, and the player's statistics say which levels
    // have been reached. Without either of them there is nothing to collect.
    if (!type || !ownAchievement || !ownAchievement->LevelsInfo) return nullptr;
    const auto getPersonalBonus = [&](int32_t levelNumber) {
        const auto level = type->GetLevelInfo(levelNumber);
        // A level can exist without a personal reward. Null makes the filter below skip it, even
        // if its state is `Active`.
        return level && level->BonusInfo && level->BonusInfo->HasUserBonus() ? level->BonusInfo : nullptr;
    };
    // `Active` means that the player has reached the level but hasn't collected its reward yet.
    const auto levelsWithBonus =
        ownAchievement->LevelsInfo
            .Where([&](const auto& level) {
                return level.Value->BonusState == AllianceAchievementBonusState::Active && getPersonalBonus(level.Key);
            })
            .OrderBy([](const auto& level) { return level.Key; });
    // If levels 2 and 3 are `Active` but only level 3 has a personal reward, this returns the
    // reward of level 3. The filter has already checked the chosen level, so the second lookup
    // finds its reward again.
    return levelsWithBonus.IsNullOrEmpty() ? nullptr : getPersonalBonus(levelsWithBonus.First().Key);
}

double AllianceAchievementHelper::GetRatingBonus(const List<int32_t>& levels) {
    if (!levels) return 0;
    const auto configuration = StaticData::Current()->AllianceData;
    const auto& disabled = configuration->DisabledAchievementTypes;
    double bonus = 0;
    for (int32_t i = 0; i < levels.Count(); ++i) {
        const int32_t typeId = i + 1;  // the levels are in the order of the types
        // A disabled type adds nothing but keeps its position in `levels`. Removing its entry
        // instead would assign all later levels to the wrong types.
        const bool isDisabled = disabled && disabled.Contains(typeId);
        const auto type = isDisabled ? nullptr : configuration->GetAchievementType(typeId);
        // With the levels 2, 0 and 1, this looks up level 2 of type 1, level 0 of type 2 and level
        // 1 of type 3. Levels that aren't configured are skipped.
        const auto level = type ? type->GetLevelInfo(levels[i]) : nullptr;
        if (level && level->BonusInfo) bonus += level->BonusInfo->BonusAllianceRatingK;
    }
    // The fractions are added, not multiplied: 0.02 and 0.03 make 5 percent. Callers must divide
    // by 100 again when they apply the result.
    return bonus * 100;  // the configuration contains fractions
}

}
