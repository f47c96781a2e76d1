/*
 * Holds what is publicly known about one alliance, as plain values that are identified by the
 * alliance's id. Members such as the required level or the deletion time are optional, so a
 * missing value can be told from zero.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AllianceAcademyData;
class AllianceTacticsEffect;
class TacticsEffectsBonuses;
enum class Language : int32_t;

/// The public data of an alliance.
class AllianceNote : public Object {
    VANTREL_OBJECT(AllianceNote)
    int64_t Id = 0;
    int32_t SegmentId = 0;
    int64_t Revision = 0;
    int64_t OwnerUserId = 0;
    // AllianceNoteManager::Complete() overwrites this name, and ShortName if it isn't empty, with
    // the cleaned text.
    String Name;
    String Logo;
    int64_t MembersCount = 0;
    int64_t MembersLimit = 0;
    Ref<AllianceAcademyData> AcademyData;
    vantrel::Language Language{};
    int32_t MobilizersAddedCount = 0;
    int32_t MembersAddedByMobilizersCount = 0;
    std::optional<int32_t> RequiredMemberLevel;
    List<int32_t> CompletedAchievementLevels;
    int64_t TowersCount = 0;
    int32_t ChallengesCount = 0;
    std::optional<DateTime> CreationTime;
    std::optional<DateTime> DeletionTime;
    String ShortName;
    std::optional<int64_t> AllianceCityId;
    List<Ref<AllianceTacticsEffect>> ActiveTacticsEffects;
    List<Ref<TacticsEffectsBonuses>> ActiveTacticsBonuses;
    std::optional<double> TimeZone;

    // Has the same type as the key of AllianceNoteManager.
    int64_t Key() const noexcept { return Id; }
};

}
