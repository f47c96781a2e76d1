#include "screens/towers/TowerHistoryTabContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/towers/FortificationContexts.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(TowerHistoryItemContext, Context,
    FIELD(User), FIELD(RankName), FIELD(TransactionDateTime), FIELD(Purpose), FIELD(Resources),
    FIELD(ShowAntigenAmount), FIELD(AntigenAmount))
VANTREL_TYPE(TowerHistoryTabContext, RefreshableContext, FIELD(TabIndex), FIELD(Collection), FIELD(IsEmpty))

/// Shows which member has given resources or used antigen, when and for what. Also shows this member's rank in the
/// alliance.
void TowerHistoryItemContext::Set(const State& state) {
    User->Set(state.UserId);
    const auto member = AppModel::UserNotes()[state.UserId];
    RankName.Set(member && member->AllianceRankId ? AllianceInfoHelper::GetRankName(*member->AllianceRankId)
                                                  : String(""));
    TransactionDateTime.Set(Localizer::GetLocalDateTimeString(state.Date, /*addSeconds=*/false, " "));
    Purpose.Set(state.Purpose);
    Resources->Set(state.Resources);
    ShowAntigenAmount.Set(state.Antigen.has_value());
    AntigenAmount.Set(ToInt32(state.Antigen.value_or(0)));
}

void TowerHistoryTabContext::Set(const UserRef<Location>& tower) {
    _tower = tower;
    TabIndex.Set(0);
    MarkAsDirty();
}

using Entries = List<TowerHistoryItemContext::State>;

/// Adds an entry for each time that a member has given resources for an upgrade or has started it. `upgradeName` is the
/// text for this upgrade, for example "Tower upgrade".
static void AddResources(Entries& entries, const List<Ref<ResourceTransfer>>& transfers, const String& upgradeName) {
    if (!transfers) return;
    for (const auto& transfer : transfers) {
        // When a member starts the upgrade, the server also records a transfer, but without resources.
        const bool isStart = !transfer->Resources || transfer->Resources->IsEmpty();
        entries.Add({.UserId = transfer->UserId,
                     .Date = transfer->Date,
                     .Purpose = isStart ? Localized("forms-emitterInfo-history-started", upgradeName) : upgradeName,
                     .Resources = transfer->Resources});
    }
}

/// Lists the resources that members have given for this tower, the latest first.
static Entries GetResources(const LocationTowerData& tower) {
    auto entries = Entries::New();
    AddResources(entries, tower.ResourceTransferHistory, Localized("forms-emitterInfo-history-forUpgrade"));
    if (tower.FortificationData && tower.FortificationData->Fortifications)
        for (const auto& fortification : tower.FortificationData->Fortifications)
            AddResources(entries, fortification->ResourceTransferHistory,
                         FortificationInfoContext::GetName(fortification->TypeId));
    return entries.OrderByDescending(&TowerHistoryItemContext::State::Date);
}

/// Lists the antigen that was sent to or from this tower.
static Entries GetAntigenTransfers(const Location& tower) {
    auto entries = Entries::New();
    const auto& transfers = tower.GameData->TowerData->AntigenTransferHistory;
    if (!transfers) return entries;
    for (const auto& transfer : transfers) {
        const bool isSent = transfer->SourceTowerId == tower.Id;
        const auto other = AppModel::LocationNotes()[isSent ? transfer->TargetTowerId : transfer->SourceTowerId];
        const auto name = other ? other->Name : Localized("forms-emitterInfo-history-isNotLoaded");
        entries.Add({.UserId = transfer->UserId,
                     .Date = transfer->Date,
                     .Purpose = Localized(
                         isSent ? "forms-emitterInfo-history-sentTo" : "forms-emitterInfo-history-receivedFrom", name),
                     .Antigen = transfer->AntigenSent});
    }
    return entries;
}

/// Lists the antigen that was used for mutations.
static Entries GetMutations(const LocationTowerData& tower) {
    auto entries = Entries::New();
    if (tower.AntigenMutationHistory)
        for (const auto& mutation : tower.AntigenMutationHistory)
            entries.Add({.UserId = mutation->UserId,
                         .Date = mutation->Date,
                         .Purpose = Localized("forms-emitterInfo-history-conversion"),
                         .Antigen = mutation->AntigenSpent});
    return entries;
}

void TowerHistoryTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
}

/// Shows the history for the selected tab: given resources, sent antigen or mutations.
void TowerHistoryTabContext::Refresh(const UserReadGuard& user) {
    const auto& tower = _tower.Get(user);
    if (!tower || !tower->GameData || !tower->GameData->TowerData) return;
    const auto& data = *tower->GameData->TowerData;
    const auto getEntries = [&] {
        switch (Tab{TabIndex.Value()}) {
        case Tab::ResourcesTransferring: return GetResources(data);
        case Tab::AntigenTransferring: return GetAntigenTransfers(*tower);
        default: return GetMutations(data);
        }
    };
    const auto entries = getEntries();
    Collection->Set(entries);
    IsEmpty.Set(entries.Count() == 0);
    LoadNotes(entries, data);
}

/// Requests the names of players and towers that the client doesn't know yet.
void TowerHistoryTabContext::LoadNotes(const Entries& entries, const LocationTowerData& tower) {
    auto towers = List<int64_t>::New();
    if (tower.AntigenTransferHistory)
        for (const auto& transfer : tower.AntigenTransferHistory) {
            towers.Add(transfer->SourceTowerId);
            towers.Add(transfer->TargetTowerId);
        }
    const auto notes = GetNotesCmd::ForUnknown(entries.Select(&TowerHistoryItemContext::State::UserId),
                                               /*allianceIds=*/nullptr, towers);
    if (notes) notes->IfOk([self = Ref(this)](const auto&) { self->MarkAsDirty(); })->Execute();
}

}
