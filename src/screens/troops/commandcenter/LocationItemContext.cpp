#include "screens/troops/commandcenter/LocationItemContext.h"

#include <cmath>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MineCommands.h"
#include "model/map/MineKindId.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(LocationProgressContext, RefreshableContext,
    FIELD(AvailableResources), FIELD(Progress), FIELD(AvailableToCollect), FIELD(MaxCollectionTime), FIELD(IsFull),
    FIELD(StopTime), FIELD(NextCollectionTime), FIELD(Capacity), FIELD(MiningStart))
VANTREL_TYPE(LocationItemContext, Context,
    FIELD(Name), FIELD(MapPos), FIELD(Distance), FIELD(Level), FIELD(Picture), FIELD(ProductionSpeed), FIELD(Resources),
    FIELD(IsUserOwner), FIELD(IsOtherUserOwner), FIELD(IsFriend), FIELD(CanAttack), FIELD(AvatarContext), FIELD(Status),
    FIELD(AllianceName), FIELD(GarrisonCapacity), FIELD(GarrisonDefence), FIELD(WizardTarget),
    FIELD(LocationProgress), FIELD(IsDynamicMine), METHOD(OnAttack), METHOD(OnOccupationCallback),
    METHOD(OnDefenceCallback), METHOD(OnReconCallback), METHOD(OnOpenCallback), METHOD(OnGoTo),
    METHOD(CollectMineResources), METHOD(OnSendClick))

using Mines = LocationWrapper;

/// Formats the remaining time. Returns "0" if the time is over or unknown.
static String TimeText(std::optional<TimeSpan> remaining) {
    return remaining && *remaining > TimeSpan()
               ? FormatHelper::GetDateTimeString(*remaining, DateFormatModes::ThreeValues)
               : String("0");
}

void LocationProgressContext::Set(const UserRef<Location>& location) {
    _location = location;
    _note = nullptr;
    MarkAsDirtyAndResubscribe();
}

void LocationProgressContext::Set(const Ref<const LocationNote>& note) {
    _location.Reset();
    _note = note;
    MarkAsDirtyAndResubscribe();
}

void LocationProgressContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.EnableForUnits(user);
}

/// Shows how much the mine has produced, and when it closes. The server sends the produced amount only for mines that
/// the player's troops occupy, so it is 0 for all others.
void LocationProgressContext::Refresh(const UserReadGuard& user) {
    const auto& mine = _location.Get(user);
    if (mine && mine->IsDynamicMine()) return ShowDynamicMine(user, *mine);
    MiningStart.Set("");  // only for dynamic mines
    mine ? ShowMine(*mine) : ShowPublicData();
}

/// For a mine that the player's troops don't occupy, shows only when it closes. Shows "" if it has closed. Also shows
/// "" for an occupied dynamic mine, because a dynamic mine closes only while nobody occupies it.
void LocationProgressContext::ShowPublicData() {
    ShowAmounts(0, 0, 0);
    AvailableToCollect.Set(false);
    const auto untilClosed = _note ? LocationNoteManager::GetLeftMineStopTime(*_note) : std::nullopt;
    const bool isCountingDown = untilClosed && *untilClosed > TimeSpan();
    StopTime.Set(isCountingDown ? TimeText(untilClosed) : String(""));
    if (!isCountingDown) Subscriber.DisableOnNormalized();  // nothing changes any more
}

/// Shows the collected amount and its limit as a text like "120/500". Also shows `progress`, from 0 to 1, as a bar.
void LocationProgressContext::ShowAmounts(double collected, double limit, double progress) {
    AvailableResources.SetFormat("{0}/{1}", FormatHelper::Amount(std::ceil(collected)),
                                 FormatHelper::Amount(std::ceil(limit)));
    Progress.Set(static_cast<float>(progress));
}

/// Shows how much an ordinary mine has produced, when the player can collect it, when the mine's store is full, and
/// when the mine closes.
void LocationProgressContext::ShowMine(const Location& mine) {
    ShowAmounts(Mines::GetMineResourceCollected(mine), mine.GameData->MineData->CollectedResourceLimit,
                Mines::GetMineResourceBufferFilledPercent(mine) / 100);
    const auto untilCollection = Mines::GetMineLeftNextCollectionTime(mine);
    AvailableToCollect.Set(untilCollection <= TimeSpan());
    if (AvailableToCollect)
        NextCollectionTime.SetLocalizedValue("forms-commandCenter-locationsButtonCollectResources");
    else
        NextCollectionTime.Set(FormatHelper::GetDateTimeString(untilCollection, DateFormatModes::Full));
    const auto untilFull = Mines::GetMineLeftMaxCollectionTime(mine);
    MaxCollectionTime.Set(TimeText(untilFull));
    IsFull.Set(untilFull <= TimeSpan());
    const auto untilClosed = Mines::GetLeftMineStopTime(mine);
    StopTime.Set(TimeText(untilClosed));
    // Stop the regular updates when nothing changes any more. This is the case when the mine has closed, or 12 hours
    // after the last collection, because the mine's store is usually full by then.
    if (untilClosed <= TimeSpan() || Mines::CheckLastMaxCollectionTime(mine)) Subscriber.DisableOnNormalized();
}

/// Shows the progress of the troops in a dynamic mine. They start to mine some time after their arrival. They stop when
/// they can't carry any more, or when the mine is empty.
void LocationProgressContext::ShowDynamicMine(const UserReadGuard& user, const Location& mine) {
    const auto& mines = user.Locations();
    const double capacity = std::floor(mines.GetDynamicMineMaxCollectedCapacity(mine));
    const double collected = mines.GetDynamicMineCollectedResources(mine);
    const double limit = std::min(capacity, mine.GameData->MineData->ResourceTotal);
    ShowAmounts(collected, limit, limit > 0 ? collected / limit : 0);
    Capacity.Set(static_cast<int32_t>(capacity));

    const auto now = AppModel::ServerTime().UtcNow();
    const auto fullAt = mines.GetDynamicMineCollectionStopTime(mine);
    MaxCollectionTime.Set(TimeText(fullAt ? std::optional(*fullAt - now) : std::nullopt));
    IsFull.Set(fullAt && *fullAt <= now);

    // Troops start to mine `GetMiningDelayHours()` after their arrival. An unoccupied mine closes after another time.
    const auto& rules = *Features()->DynamicMines;
    const auto& occupiedSince = mine.GameData->OccupationStartTime;
    const auto untilMining = occupiedSince ? occupiedSince->AddHours(rules.GetMiningDelayHours()) - now : TimeSpan();
    MiningStart.Set(FormatHelper::TimeLeft(untilMining, DateFormatModes::ThreeValues));
    const auto& freeSince = mine.GameData->MineData->DynamicMineData->FreeFrom;
    const double timeoutHours = rules.GetFreeMineInactivityTimeoutHours();
    StopTime.Set(TimeText(freeSince ? std::optional(freeSince->AddHours(timeoutHours) - now) : std::nullopt));
}

/// Returns true if `otherId` is a member of the player's alliance.
static bool IsAlly(const UserReadGuard& user, std::optional<int64_t> otherId) {
    return otherId && user.Alliance().HasAlliance() && user.Alliance().Membership().HasMember(*otherId);
}

/// Shows a mine that the player's troops occupy. The server sends the detailed data (`Location`) only for such mines.
void LocationItemContext::Set(const UserReadGuard& user, const Ref<Location>& location) {
    if (!location || !location->IsMine()) return;
    const auto& data = *location->GameData;
    const auto& mine = *data.MineData;
    _location.Set(user, location);
    _id = location->Id;
    Name.Set(data.Name);
    IsDynamicMine.Set(location->IsDynamicMine());
    SetPlace(user, data.MapPos);
    if (IsDynamicMine)
        SetMine(mine.TypeId, mine.DynamicMineData->MiningSpeed, mine.ResourceTotal, mine.DynamicMineData->Resources);
    else
        SetMine(mine.TypeId, Mines::GetMineResourcePerHour(*location), mine.ResourceTotal,
                Mines::GetMineRemainingResources(*location));
    LocationProgress->Set(_location);
    const auto& occupant = data.OccupantUserId;
    IsFriend.Set(IsAlly(user, occupant));
    IsUserOwner.Set(occupant == user.Id());
    IsOtherUserOwner.Set(occupant && !IsUserOwner);
    CanAttack.Set(IsOtherUserOwner && !IsFriend);
    // Clear the texts, because the row may have shown a mine of another player before.
    AllianceName.Set("");
    Status.Set("");
    SetGarrisonInfo(user);
}

/// Shows a mine that the player's troops don't occupy. The client knows only its public data (`LocationNote`). This
/// contains the remaining resources and the occupant, but not the troops in the mine.
void LocationItemContext::Set(const UserReadGuard& user, const Ref<const LocationNote>& note) {
    if (!note || !note->MineInfo) return;
    const auto& mine = *note->MineInfo;
    _location.Reset();
    _id = note->Id;
    Name.Set(note->Name);
    IsDynamicMine.Set(note->IsDynamicMine());
    WizardTarget.Set(false);  // the radar's list sets this to true afterwards if a quest needs this mine
    SetPlace(user, note->MapPos);
    if (IsDynamicMine) {
        SetMine(mine.TypeId, user.Technologies().GetDynamicMineMiningSpeed(note, /*withEffectBonus=*/true),
                mine.ResourceTotal, *mine.Resources);
    } else {
        SetMine(mine.TypeId, LocationNoteManager::GetMineResourcePerHour(*note), mine.ResourceTotal,
                std::floor(LocationNoteManager::GetMineRemainingResources(*note)));
    }
    LocationProgress->Set(note);
    const auto& occupant = note->OccupantUserId;
    const bool isHeldByOther = occupant && *occupant != user.Id();
    // If `IsUserOwner` is true, the row has buttons that need the detailed data, for example "Collect". So it is false
    // here, even if the player has just occupied the mine and the detailed data isn't loaded yet.
    IsUserOwner.Set(false);
    IsOtherUserOwner.Set(isHeldByOther);
    IsFriend.Set(isHeldByOther && IsAlly(user, occupant));
    CanAttack.Set(isHeldByOther && !IsFriend);
    ShowOccupant(user, occupant);
    GarrisonCapacity.Set("");
    GarrisonDefence.Set("");
}

/// Shows the avatar, the base and the alliance of the player who holds the mine. Shows a placeholder if this player's
/// data isn't loaded yet. If `occupantId` is null, nobody holds the mine.
void LocationItemContext::ShowOccupant(const UserReadGuard& user, std::optional<int64_t> occupantId) {
    AllianceName.Set("");
    Status.Set("");
    AvatarContext->SetUnknown();
    if (!occupantId) return void(Status.SetLocalizedValue("forms-radar-isNotOccupied"));
    const auto occupant = AppModel::UserNotes()[*occupantId];
    if (!occupant) return;
    AvatarContext->Set(user, occupant);
    Status.Set(occupant->SectorName);
    const auto alliance = occupant->AllianceId ? AppModel::AllianceNotes()[*occupant->AllianceId] : nullptr;
    if (alliance) AllianceName.Set(alliance->ShortName);
}

void LocationItemContext::SetPlace(const UserReadGuard& user, const Ref<vantrel::MapPos>& pos) {
    MapPos.Set(LocationsHelper::GetMapPosString(pos));
    if (pos && user.MapPos())
        Distance.Set(MapHelper::GetDistanceString(*user.MapPos(), *pos));
}

/// Shows the level, the speed, the picture and the remaining resources of a mine.
void LocationItemContext::SetMine(int32_t typeId, double resourcesPerHour, double total, double remaining) {
    const auto type = StaticData::Current()->MineData->GetMineType(typeId);
    const auto kind = type->Kind();
    // All screens show a dynamic mine under the name of its type, see LocationsHelper::GetLocationName().
    if (IsDynamicMine) Name.Set(LocalizedText::TextOf(type->TypeName));
    Level.Set(type->Level);
    ProductionSpeed.SetFormat("{0} {1}", FormatHelper::Amount(std::ceil(resourcesPerHour)),
                              Localized("forms-commandCenter-locationsMeasureUnitsPerHour"));
    if (!type->ResourceType) return;
    // There is one picture for each kind of mine. Only biochip mines, which are the last kind, have one for each level.
    Picture.Set(static_cast<int32_t>(kind) + (kind == MineKindId::Biochips ? type->Level - 1 : 0));
    Resources->Set(vantrel::Resources::FromType(*type->ResourceType, remaining),
                   {.PostValue = Format(" / {0}", FormatHelper::Amount(total))});
}

/// Shows the number and the defence of the player's troops that are in the mine or on their way to it. If they have
/// arrived, also stores their id, so that OnOpenCallback() can show them.
void LocationItemContext::SetGarrisonInfo(const UserReadGuard& user) {
    const auto unit = user.Units().Get().FirstOrDefault(
        UnitIs::ThisUser && UnitIs::Troops && UnitIs::WithTarget(LocationNoteManager::TargetIdOf(_id)));
    const bool hasArrived = unit && unit->StateInTargetSector;
    _unitIdToOpen = hasArrived ? std::optional(unit->UnitId) : std::nullopt;
    GarrisonCapacity.Set(unit ? unit->TroopsPayload->Troops->Capacity() : 0);
    GarrisonDefence.Set(FormatHelper::Amount(
        unit ? std::floor(TroopsWrapper::GetPureAverageDefenderPower(*unit->TroopsPayload->Troops)) : 0));
}

/// Opens the screen that sends troops to this mine. If the player's level is too low or too high for the mine, shows a
/// message instead.
void LocationItemContext::OpenTroopsSending(TroopsOrderId order) {
    if (!AppModel::IsActive() || !LocationsHelper::ValidateMineAttackerLevel(_location, _id)) return;
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(LocationNoteManager::TargetIdOf(_id), {}, order),
        TroopsFilterCategories::ThisUserAll);
    state->FromUserContacts = IsInRadarList;  // the contacts screen contains the radar's list of mines
    if (IsDynamicMine)
        state->MineInfo = New<DynamicMineInfo>(_location, AppModel::LocationNotes().GetOrUnknown(_id), order);
    TroopsSendingHelper::Open(state);
}

void LocationItemContext::OnOpenCallback() {
    if (!AppModel::IsActive()) return;
    const auto state = New<TroopsInfoState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(LocationNoteManager::TargetIdOf(_id), _unitIdToOpen,
                                                         TroopsOrderId::Reinforcement),
        TroopsFilterCategories::ThisUserInOtherSector);
    if (IsDynamicMine) {
        state->LocationRef = _location;
        state->DynamicLocationNote = AppModel::LocationNotes().GetOrUnknown(_id);
    }
    AppViewModel::Forms()->Open(state);
}

/// Asks whether to leave this screen and show the mine on the map.
void LocationItemContext::OnGoTo() {
    // Prefer the detailed data, because the public data of the mine may not be loaded.
    const Ref<Location> ownMine = _location.Get(AppModel::ReadUser());
    const MapPosStruct pos(ownMine ? ownMine->GameData->MapPos : AppModel::LocationNotes().GetOrUnknown(_id)->MapPos);
    MainSceneManager::OfferToGo(IsDynamicMine ? "controls-dynamicMineLocationAvatarTemplate-goToMapAlert"
                                              : "controls-mineLocationAvatarTemplate-goToMapAlert",
                                pos);
}

/// Collects the products of the mine. The player is asked first if the storage has no room for all of them.
void LocationItemContext::CollectMineResources() {
    if (!AppModel::IsActive() || _location.IsNull()) return;
    const auto user = AppModel::ReadUser();
    const auto& mine = *_location.Get(user);
    LocationsHelper::CollectFromMine(mine, DoLater(New<CollectMineResourcesCmd>(mine), [this] {
                                         const auto user = AppModel::ReadUser();
                                         Set(user, _location.Get(user));
                                     }));
}

/// All troops leave a dynamic mine together, with the resources that they have collected. For an ordinary mine, the
/// player then selects the troops that return home.
void LocationItemContext::OnSendClick() {
    if (IsDynamicMine) {
        const auto returnHome = LocationsHelper::CollectResourcesFromDynamicMine(_id);
        if (returnHome) Ask(Localized("items-dynamicMine-onSend"), returnHome);
        return;
    }
    const auto selectTroops = [](int64_t id) {
        LocationsHelper::Send(LocationNoteManager::TargetIdOf(id), TroopsFilterCategories::ThisUserInOtherSector,
                              TroopsOrderId::Return);
    };
    Ask(Localized("forms-commandCenter-mines-leave"), selectTroops, _id);
}

}
