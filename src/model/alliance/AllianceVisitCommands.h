#pragma once

#include <cstdint>

#include "model/alliance/AllianceNote.h"
#include "model/alliance/NotesLoadingCmd.h"

/// \file
/// Commands to look at other alliances, and to find one to join.

namespace vantrel {

class AllianceGameData;
class KnownAlliance;

class AllianceVisitOutput : public Object {
    VANTREL_OBJECT(AllianceVisitOutput)
    int64_t AllianceId = 0;
    String Name;
    int32_t RatingLevelPos = 0;
    double RatingValue = 0;
    Ref<AllianceGameData> GameData;
    List<Ref<KnownAlliance>> KnownAlliances;
};

class AllianceVisitCmd : public NotesLoadingCmd<AllianceVisitCmd, int64_t, AllianceVisitOutput> {
public:
    explicit AllianceVisitCmd(int64_t allianceId);
    void Execute() override;

protected:
    Ref<GetNotesCmd> FindMissingNotes(const AllianceVisitOutput& output) const override;

private:
    /// Requests the alliance from the server. The game server consists of several segments, and each alliance is stored
    /// on one of them. The alliance's public data contains this segment, so it must be cached before.
    void Visit();
};

class FindAppropriateAlliancesInput : public Object {
    VANTREL_OBJECT(FindAppropriateAlliancesInput)
    int32_t UserLevel = 0;
    Language AllianceLanguage{};
    int32_t FromPosition = 0;
    int32_t Count = 0;
    bool StrictSearch = false;
};

class AllianceSearchItem : public Object {
    VANTREL_OBJECT(AllianceSearchItem)
    int64_t AllianceId = 0;
    int32_t SegmentId = 0;
    int32_t VacanciesCount = 0;
    bool NewMembersEnabled = false;
    bool AcademyEnabled = false;
    int32_t AcademyVacanciesCount = 0;
    int32_t AcademyMinUserLevel = 0;
    vantrel::Language Language{};
    int32_t RatingPosition = 0;
    String LeaderPictureUrl;
    int32_t RequiredMemberLevel = 0;
};

class FindAppropriateAlliancesOutput : public Object {
    VANTREL_OBJECT(FindAppropriateAlliancesOutput)
    List<Ref<AllianceSearchItem>> AllianceSearchItems;
    List<Ref<AllianceNote>> AllianceNotes;
};

/// Searches for alliances that the player can join.
class FindAppropriateAlliancesCmd
    : public GameCmd<FindAppropriateAlliancesCmd, FindAppropriateAlliancesInput, FindAppropriateAlliancesOutput> {
public:
    FindAppropriateAlliancesCmd(int32_t userLevel, Language language, int32_t fromPosition, int32_t count,
                                bool strictSearch);

protected:
    void OnOk(const Ref<FindAppropriateAlliancesOutput>& output) override;
};

}
