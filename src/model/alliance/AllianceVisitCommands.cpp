#include "model/alliance/AllianceVisitCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

static constinit Logger Log("AllianceVisitCmd");

VANTREL_TYPE(AllianceVisitOutput, Object,
    FIELD(AllianceId, "i"),
    FIELD(Name, "n"),
    FIELD(RatingLevelPos, "p"),
    FIELD(RatingValue, "v"),
    FIELD(GameData, "d"),
    FIELD(KnownAlliances, "w"))

VANTREL_TYPE(FindAppropriateAlliancesInput, Object,
    FIELD(UserLevel, "l"),
    FIELD(AllianceLanguage, "a"),
    FIELD(FromPosition, "f"),
    FIELD(Count, "c"),
    FIELD(StrictSearch, "s"))

VANTREL_TYPE(AllianceSearchItem, Object,
    FIELD(AllianceId, "i"),
    FIELD(SegmentId, "s"),
    FIELD(VacanciesCount, "f"),
    FIELD(NewMembersEnabled, "n"),
    FIELD(AcademyEnabled, "e"),
    FIELD(AcademyVacanciesCount, "v"),
    FIELD(AcademyMinUserLevel, "l"),
    FIELD(Language, "a"),
    FIELD(RatingPosition, "r"),
    FIELD(LeaderPictureUrl, "p"),
    FIELD(RequiredMemberLevel, "g"))

VANTREL_TYPE(FindAppropriateAlliancesOutput, Object,
    FIELD(AllianceSearchItems, "a"),
    FIELD(AllianceNotes, "n"))

namespace {

class VisitCmd : public GameCmd<VisitCmd, int64_t, AllianceVisitOutput> {
public:
    explicit VisitCmd(const AllianceNote& alliance) : GameCmd("VisitAlliance", alliance.Id) {
        Request()->SetSegment(alliance.SegmentId);
    }
};

}

AllianceVisitCmd::AllianceVisitCmd(int64_t allianceId) : NotesLoadingCmd("VisitAlliance") { Dto = allianceId; }

void AllianceVisitCmd::Execute() {
    Begin();
    if (AppModel::AllianceNotes().Contains(Dto)) return Visit();
    Then(New<AllianceGetNotesCmd>(List<int64_t>{Dto}), [this](const AllianceGetNotesCmd&) { Visit(); });
}

void AllianceVisitCmd::Visit() {
    if (const auto note = AppModel::AllianceNotes()[Dto]) return Run(New<VisitCmd>(*note));
    Log.Error("AllianceVisitCmd: AllianceNote not loaded from server. Visit command canceled");
    End(/*isOk=*/false);
}

/// Updates the cached number of the alliance's members. The visit has loaded the current list of members.
static void UpdateMembersCount(const AllianceVisitOutput& output) {
    const auto& data = output.GameData;
    if (data && data->MembershipData && data->MembershipData->Members)
        AppModel::AllianceNotes().Update(
            output.AllianceId, [&](AllianceNote& note) { note.MembersCount = data->MembershipData->Members.Count(); });
}

/// Returns a request for the names and other public data that the screen of the visited alliance needs but the cache
/// lacks. Returns null if nothing is missing. Also updates the cached number of the alliance's members.
Ref<GetNotesCmd> AllianceVisitCmd::FindMissingNotes(const AllianceVisitOutput& output) const {
    UpdateMembersCount(output);
    const auto& data = output.GameData;
    HashSet<int64_t> userIds, allianceIds, locationIds;
    AppModel::UserNotes().GetUnknown(userIds, AllianceWrapper::GetKnownUserIds(data));
    if (output.KnownAlliances)
        AppModel::AllianceNotes().GetUnknown(allianceIds, output.KnownAlliances.Select(&KnownAlliance::AllianceId));
    AppModel::LocationNotes().GetUnknown(locationIds, AllianceWrapper::GetKnownLocationIds(data));
    const auto note = AppModel::AllianceNotes()[Dto];  // `Dto` is the id of the visited alliance
    if (const auto cityId = GetCityLocationId(note)) {
        if (!locationIds) locationIds = HashSet<int64_t>::New();
        locationIds.Add(*cityId);  // load it even if it is cached, because it may have changed
    }
    if (!userIds && !allianceIds && !locationIds) return nullptr;
    const auto toList = [](const HashSet<int64_t>& unknown) {
        return unknown ? unknown.ToList() : List<int64_t>::New();
    };
    return New<GetNotesCmd>(toList(userIds), toList(allianceIds), toList(locationIds));
}

/// Creates the request for one page of alliances that a player of this level can join. The page starts at
/// `fromPosition` and has up to `count` alliances. `strictSearch` is true if the game looks for a single alliance to
/// propose, and false for a list from which the player chooses.
FindAppropriateAlliancesCmd::FindAppropriateAlliancesCmd(int32_t userLevel, Language language, int32_t fromPosition,
                                                         int32_t count, bool strictSearch)
    : GameCmd("Alliance.FindAppropriateAlliances", MakeInput<FindAppropriateAlliancesInput>([&](auto& input) {
                  input.UserLevel = userLevel;
                  input.AllianceLanguage = language;
                  input.FromPosition = fromPosition;
                  input.Count = count;
                  input.StrictSearch = strictSearch;
              })) {}

/// Stores the public data of the found alliances, so that the screen can show their names.
void FindAppropriateAlliancesCmd::OnOk(const Ref<FindAppropriateAlliancesOutput>& output) {
    if (output) AppModel::AllianceNotes().Update(output->AllianceNotes);
}

}
