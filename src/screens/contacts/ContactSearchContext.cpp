/*
 * Searches for players by level range and lists them page by page, with buttons to rob, scout or
 * write to each one. The server filters and sorts, so a new range, order or direction discards the
 * players found so far and starts again at the first page. `_found` collects the pages, and
 * `Refresh` builds the rows from it. Each row keeps its player's note, which its button handlers
 * use later.
 */
#include "screens/contacts/ContactSearchContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/messages/ContactCommands.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(PvpContactUserItemContext, Context,
             FIELD(UserNoteContext), FIELD(Distance), FIELD(CanRob), FIELD(IsForLetter), METHOD(SendRobbery),
             METHOD(SendIntelligence), METHOD(OnWrite))
VANTREL_TYPE(PvpTabContext, RefreshableContext,
             FIELD(PvpUserNotes), FIELD(LevelRangesDropDown), FIELD(OrderByDropDown), FIELD(IsEmpty), FIELD(IsWaiting),
             FIELD(HasMore), METHOD(InvertSortingOrder), METHOD(OnMore))

void PvpContactUserItemContext::Set(const UserReadGuard& user, const Ref<UserNote>& note) {
    _note = note;
    UserNoteContext->Set(note);
    // Reads `IsForLetter`, so the caller must set that first. The check for a missing alliance is
    // needed because two empty ids compare equal: without it, a player with no alliance couldn't
    // rob others who have none either.
    CanRob.Set(!IsForLetter && (!note->AllianceId || note->AllianceId != user.Alliance().UserAllianceId()));
    Distance.Set(user.MapPos() && note->MapPos ? MapHelper::GetDistanceString(*user.MapPos(), *note->MapPos)
                                               : String(""));
}

static Ref<TroopsSendingState> MakeSendingState(const UserNote& player, TroopsOrderId order) {
    const auto state = New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(player.Id, {}, order),
                                               TroopsFilterCategories::ThisUserAll);
    state->FromGlobalMap = true;
    state->FromUserContacts = true;
    return state;
}

void PvpContactUserItemContext::SendRobbery() {
    TroopsSendingHelper::CheckAndOpenRobbery(_note, MakeSendingState(*_note, TroopsOrderId::Robbery));
}

void PvpContactUserItemContext::SendIntelligence() {
    TroopsSendingHelper::OpenTroopsSending(TroopsOrderId::Intelligence, _note,
                                           MakeSendingState(*_note, TroopsOrderId::Intelligence));
}

void PvpContactUserItemContext::OnWrite() { MailHelper::OpenDialog(_note->Id); }

/// Fills the drop-down lists for the range of levels and for the sort order. Then searches in the range that contains
/// the player's own level.
void PvpTabContext::Initialize(const UserReadGuard& user) {
    auto ranges = List<String>::New();
    for (int32_t first = 1; first <= StaticData::Current()->UserLevelData->PointsForLevel.Count();
         first += LevelsPerRange)
        ranges.Add(Localized("form-pvpContacts-pvp-levelRange", first, first + LevelsPerRange - 1));
    // Levels start at 1, so 1 is subtracted before dividing. With 10 levels per range, level 10
    // gives (10 - 1) / 10 = 0, the range 1 to 10, and level 11 gives 1, the range 11 to 20.
    LevelRangesDropDown->Set(ranges, (user.Experience().Level() - 1) / LevelsPerRange);
    OrderByDropDown->SetLocalized({"form-pvpContacts-pvp-orderType-distance", "form-pvpContacts-pvp-orderType-level"});
    LevelRangesDropDown->OnItemSelected.Subscribe({this, &PvpTabContext::Search});
    OrderByDropDown->OnItemSelected.Subscribe({this, &PvpTabContext::Search});
    // Must come after both lists are filled, because the request reads their selected indexes.
    Search();
}

void PvpTabContext::InvertSortingOrder() {
    _isDescending = !_isDescending;
    Search();
}

void PvpTabContext::Search() {
    _found.Clear();
    OnMore();
}

/// Requests the next page of players from the server and adds it to the list. Also loads the names of their alliances.
void PvpTabContext::OnMore() {
    HasMore.Set(false);
    const auto input = New<GetRadarUsersInput>();
    input->OrderTypeId = RadarOrderTypeId{OrderByDropDown->Index()};
    // Turns the index back into levels, so it must match the ranges built in `Initialize`. With 10
    // levels per range, index 2 gives 21 to 30.
    input->MinLevel = LevelRangesDropDown->Index() * LevelsPerRange + 1;
    input->MaxLevel = input->MinLevel + LevelsPerRange - 1;
    input->Desc = _isDescending;
    // The index of the first player on the page, counted from 1. For the first page, 0 means the same.
    input->StartIndex = _found.Count() == 0 ? 0 : _found.Count() + 1;
    input->Count = PageSize;
    // Returns true if another page may follow. A response without players ends the search.
    const auto addPage = [this](const Ref<GetRadarUsersCmd>& cmd) {
        const auto output = cmd->Response()->Value;
        if (!output || !output->UserNotes) return false;
        _found.AddRange(output->UserNotes);
        auto allianceIds = List<int64_t>::New();
        for (const auto& note : output->UserNotes)
            if (note->AllianceId) allianceIds.Add(*note->AllianceId);
        if (const auto missingNotes = GetNotesCmd::ForUnknown(/*userIds=*/nullptr, allianceIds))
            missingNotes->Execute();
        // A page that isn't full is the last one. If the total is an exact multiple of the page
        // size, only `LastIndex` shows the end: with pages of 20 and a `LastIndex` of 39, the
        // second page brings the count to 40, and 40 > 39. The count must already include the new
        // page.
        const bool isFullPage = output->UserNotes.Count() >= PageSize;
        // `LastIndex` is the index of the last player in the whole search result, counted from 0.
        const bool isLastPage = output->LastIndex && _found.Count() > *output->LastIndex;
        return isFullPage && !isLastPage;
    };
    _found.Load(this, New<GetRadarUsersCmd>(input), addPage, {this, &PvpTabContext::MarkAsDirty});
}

void PvpTabContext::Refresh(const UserReadGuard& user) {
    PvpUserNotes->Fill<PvpContactUserItemContext>(_found.Items(), [&](auto& row, const auto& note) {
        // Must precede `row.Set`, which derives `CanRob` from it.
        row.IsForLetter.Set(_isForLetter);
        row.Set(user, note);
    });
    // While the search is still incomplete, an empty list doesn't yet mean that nobody matches.
    IsEmpty.Set(_found.Count() == 0 && _found.IsComplete());
    HasMore.Set(!_found.IsComplete() && !IsWaiting);
}

}
