#include "screens/troops/commandcenter/LocationItemContext.h"

#include <cmath>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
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
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitSendCmd.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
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
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(LocationProgressContext, RefreshableContext, nullptr,
    FIELD(AvailableResources), FIELD(Progress), FIELD(AvailableToCollect), FIELD(MaxCollectionTime), FIELD(IsFull),
    FIELD(StopTime), FIELD(NextCollectionTime), FIELD(Capacity), FIELD(MiningStart))
VANTREL_TYPE(LocationItemContext, Context, nullptr,
    FIELD(Name), FIELD(MapPos), FIELD(Distance), FIELD(Level), FIELD(Picture), FIELD(ProductionSpeed), FIELD(Resources),
    FIELD(IsUserOwner), FIELD(IsOtherUserOwner), FIELD(IsFriend), FIELD(CanAttack), FIELD(AvatarContext), FIELD(Status),
    FIELD(AllianceName), FIELD(GarrisonCapacity), FIELD(GarrisonDefence), FIELD(WizardTarget),
    FIELD(LocationProgress), FIELD(IsDynamicMine), METHOD(OnAttack), METHOD(OnOccupationCallback),
    METHOD(OnDefenceCallback), METHOD(OnReconCallback), METHOD(OnOpenCallback), METHOD(OnGoTo),
    METHOD(CollectMineResources), METHOD(OnSendClick))

using Mines = LocationWrapperReadOnly;

/// Returns "0" if there is no time left.
static String TimeText(std::optional<TimeSpan> time) {
    return time && *time > TimeSpan() ? FormatHelper::GetDateTimeString(*time, DateFormatModes::ThreeValues)
                                      : String("0");
}

void LocationProgressContext::Set(const UserRef<Location>& location) {
    _location = location;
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

/// Shows how much a mine has produced, and when it closes.
void LocationProgressContext::Refresh(const UserReadGuard& user) {
    const auto& mine = _location.Get(user);
    if (!mine || !mine->IsDinamicMine()) MiningStart.Set("");
    if (mine) {
        mine->IsDinamicMine() ? ShowDynamicMine(user, *mine) : ShowMine(*mine);
        return;
    }
    ShowAmounts(0, 0, 0);
    AvailableToCollect.Set(false);
    const auto left = _note ? LocationNoteManager::GetLeftMineStopTime(*_note) : std::nullopt;
    const bool isKnown = left && *left > TimeSpan();
    StopTime.Set(isKnown ? TimeText(left) : String(""));
    if (!isKnown) Subscriber.DisableOnNormalized();
}

void LocationProgressContext::ShowAmounts(double collected, double limit, double progress) {
    AvailableResources.SetFormat("{0}/{1}", FormatHelper::Amount(std::ceil(collected)),
                                 FormatHelper::Amount(std::ceil(limit)));
    Progress.Set(static_cast<float>(progress));
}

/// Shows what an ordinary mine has produced and when the player can collect it.
void LocationProgressContext::ShowMine(const Location& mine) {
    ShowAmounts(Mines::GetMineResourceCollected(mine), mine.GameData->MineData->CollectedResourceLimit,
                Mines::GetMineResourceBufferFilledPercent(mine) / 100);
    const auto next = Mines::GetMineLeftNextCollectionTime(mine);
    AvailableToCollect.Set(next <= TimeSpan());
    if (AvailableToCollect)
        NextCollectionTime.SetLocalizedValue("forms-commandCenter-locationsButtonCollectResources");
    else
        NextCollectionTime.Set(FormatHelper::GetDateTimeString(next, DateFormatModes::Full));
    const auto untilFull = Mines::GetMineLeftMaxCollectionTime(mine);
    MaxCollectionTime.Set(TimeText(untilFull));
    IsFull.Set(untilFull <= TimeSpan());
    const auto left = Mines::GetLeftMineStopTime(mine);
    StopTime.Set(TimeText(left));
    if (left <= TimeSpan() || Mines::CheckLastMaxCollectionTime(mine)) Subscriber.DisableOnNormalized();
}

/// Shows what the troops in a dynamic mine have collected. They can't carry more than their capacity.
void LocationProgressContext::ShowDynamicMine(const UserReadGuard& user, const Location& mine) {
    const auto& mines = user.Locations();
    const double capacity = std::floor(mines.GetDynamicMineMaxCollectedCapacity(mine));
    const double collected = mines.GetDynamicMineCollectedResources(mine);
    const double limit = std::min(capacity, mine.GameData->MineData->ResourceTotal);
    ShowAmounts(collected, limit, limit > 0 ? collected / limit : 0);
    Capacity.Set(static_cast<int32_t>(capacity));
    const auto now = AppModel::ServerTime().UtcNow();
    Ref<Resources> resources;
    bool isExhausted = false;
    const auto full = mines.GetDynamicMineCollectionStopTime(mine, resources, isExhausted);
    MaxCollectionTime.Set(TimeText(full ? std::optional(*full - now) : std::nullopt));
    IsFull.Set(full && *full <= now);
    const auto& freeFrom = mine.GameData->MineData->DynamicMineData->FreeFrom;
    const double delay = Features()->DynamicMines->GetMiningDelayHours();
    const auto& occupied = mine.GameData->OccupationStartTime;
    const auto untilStart = occupied ? occupied->AddHours(delay) - now : TimeSpan();
    MiningStart.Set(untilStart > TimeSpan() ? TimeText(untilStart) : String(""));
    StopTime.Set(TimeText(freeFrom ? std::optional(freeFrom->AddHours(delay) - now) : std::nullopt));
}

/// Shows a mine that the player knows in detail, because their own or allied troops hold it.
void LocationItemContext::Set(const UserReadGuard& user, const Ref<Location>& location) {
    if (!location || !location->IsMine()) return;
    const auto& data = *location->GameData;
    const auto& mine = *data.MineData;
    _location.Set(user, location);
    _id = location->Id;
    Name.Set(data.Name);
    IsDynamicMine.Set(location->IsDinamicMine());
    SetPlace(user, data.MapPos);
    if (IsDynamicMine)
        SetMine(mine.TypeId, mine.DynamicMineData->MiningSpeed, mine.ResourceTotal, mine.DynamicMineData->Resources);
    else
        SetMine(mine.TypeId, Mines::GetMineResourcePerHour(*location), mine.ResourceTotal,
                Mines::GetMineRemainingResources(*location));
    LocationProgress->Set(_location);
    const auto& occupant = data.OccupantUserId;
    IsFriend.Set(occupant && user.Alliance().HasAlliance() && user.Alliance().Membership().HasMember(*occupant));
    IsUserOwner.Set(occupant == user.Id());
    IsOtherUserOwner.Set(occupant && !IsUserOwner);
    CanAttack.Set(IsOtherUserOwner && !IsFriend);
    // The row may have shown a mine of another player before.
    AllianceName.Set("");
    Status.Set("");
    SetGarrisonInfo(user);
}

/// Shows a mine of which the player knows only what the map shows.
void LocationItemContext::Set(const UserReadGuard& user, const Ref<const LocationNote>& note) {
    if (!note || !note->MineInfo) return;
    const auto& mine = *note->MineInfo;
    _location.Reset();
    _id = note->Id;
    Name.Set(note->Name);
    IsDynamicMine.Set(note->IsDynamicMine());
    WizardTarget.Set(false);
    SetPlace(user, note->MapPos);
    if (IsDynamicMine)
        SetMine(mine.TypeId, user.Technologies().GetDynamicMineMiningSpeed(note, true), mine.ResourceTotal,
                *mine.Resources);
    else
        SetMine(mine.TypeId, LocationNoteManager::GetMineResourcePerHour(*note), mine.ResourceTotal,
                std::floor(LocationNoteManager::GetMineRemainingResources(*note)));
    LocationProgress->Set(note);
    const auto& occupant = note->OccupantUserId;
    const bool isOthers = occupant && *occupant != user.Id();
    IsUserOwner.Set(false);
    IsOtherUserOwner.Set(isOthers);
    IsFriend.Set(isOthers && user.Alliance().HasAlliance() && user.Alliance().Membership().HasMember(*occupant));
    CanAttack.Set(isOthers && !IsFriend);
    AllianceName.Set("");
    Status.Set("");
    AvatarContext->SetUnknown();
    if (!occupant) {
        Status.SetLocalizedValue("forms-radar-isNotOccupied");
    } else if (const auto holder = AppModel::UserNotes()[*occupant]) {
        AvatarContext->Set(user, holder);
        Status.Set(holder->SectorName);
        const auto alliance = holder->AllianceId ? AppModel::AllianceNotes()[*holder->AllianceId] : nullptr;
        if (alliance) AllianceName.Set(alliance->ShortName);
    }
    GarrisonCapacity.Set("");
    GarrisonDefence.Set("");
}

void LocationItemContext::SetPlace(const UserReadGuard& user, const Ref<vantrel::MapPos>& pos) {
    MapPos.Set(LocationsHelper::GetMapPosString(pos));
    if (pos && user.MapPos())
        Distance.Set(MapHelper::GetDistanceString(*user.MapPos(), *pos));
}

/// Shows the level, the speed and the remaining resources of a mine.
void LocationItemContext::SetMine(int32_t typeId, double resourcesPerHour, double total, double left) {
    const auto type = StaticData::Current()->MineData->GetMineType(typeId);
    const auto kind = type->Kind();
    if (IsDynamicMine) Name.Set(LocalizedText::TextOf(type->TypeName));
    Level.Set(type->Level);
    ProductionSpeed.SetFormat("{0} {1}", FormatHelper::Amount(std::ceil(resourcesPerHour)),
                              Localized("forms-commandCenter-locationsMeasureUnitsPerHour"));
    if (!type->ResourceType) return;
    Picture.Set(static_cast<int32_t>(kind) + (kind == MineKindId::Biochips ? type->Level - 1 : 0));
    Resources->Set(vantrel::Resources::FromType(*type->ResourceType, left),
                   {.PostValue = Format(" / {0}", FormatHelper::Amount(total))});
}

void LocationItemContext::SetGarrisonInfo(const UserReadGuard& user) {
    const auto unit = user.Units().Get().FirstOrDefault(UnitIs::ThisUser && UnitIs::Troops && UnitIs::WithTarget(-_id));
    _unitIdToOpen = unit && unit->StateInTargetSector ? std::optional(unit->UnitId) : std::nullopt;
    GarrisonCapacity.Set(unit ? unit->TroopsPayload->Troops->Capacity() : 0);
    GarrisonDefence.Set(FormatHelper::Amount(
        unit ? std::floor(TroopsWrapperReadOnly::GetPureAverageDefenderPower(*unit->TroopsPayload->Troops)) : 0));
}

/// Opens the screen that sends troops to this mine.
void LocationItemContext::DoAction(TroopsOrderId order) {
    if (!AppModel::IsActive() || !LocationsHelper::ValidateMineAttackerLevel(_location, _id)) return;
    const auto state = New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(-_id, {}, order),
                                               TroopsFilterCategories::ThisUserAll);
    state->FromUserContacts = FromContacts;
    if (IsDynamicMine)
        state->MineInfo = New<DynamicMineInfo>(_location, AppModel::LocationNotes().GetMineById(_id), order);
    TroopsSendingHelper::Open(state);
}

/// Opens the list of the troops in this mine.
void LocationItemContext::OnOpenCallback() {
    if (!AppModel::IsActive()) return;
    const auto state = New<TroopsInfoState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(-_id, _unitIdToOpen, TroopsOrderId::Reinforcement),
        TroopsFilterCategories::ThisUserInOtherSector);
    if (IsDynamicMine) {
        state->LocationRef = _location;
        state->DynamicLocationNote = AppModel::LocationNotes().GetMineById(_id);
    }
    AppViewModel::Forms()->Open(FormType::TroopsInfo, state);
}

/// Offers to show this mine on the map.
void LocationItemContext::OnGoTo() {
    MapPosStruct pos(AppModel::LocationNotes().GetMineById(_id)->MapPos);
    if (const auto& location = _location.Get(AppModel::ReadUserOrUseCurrent()))
        pos = MapPosStruct(location->GameData->MapPos);
    MainSceneManager::OfferToGo(IsDynamicMine ? "controls-dynamicMineLocationAvatarTemplate-goToMapAlert"
                                              : "controls-mineLocationAvatarTemplate-goToMapAlert",
                                pos);
}

/// Collects what the mine has produced.
void LocationItemContext::CollectMineResources() {
    if (!AppModel::IsActive() || _location.IsNull()) return;
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto& mine = *_location.Get(user);
    LocationsHelper::CollectFromMine(mine, Agreed(New<CollectMineResourcesCmd>(mine), [this] {
                                         const auto user = AppModel::ReadUserOrUseCurrent();
                                         Set(user, _location.Get(user));
                                     }));
}

/// Calls the troops home from this mine, after a question.
void LocationItemContext::OnSendClick() {
    if (!IsDynamicMine) {
        const auto choose = [](int64_t id) {
            LocationsHelper::Send(-id, TroopsFilterCategories::ThisUserInOtherSector, TroopsOrderId::Return);
        };
        return Ask(Localized("forms-commandCenter-mines-leave"), choose, _id);
    }
    if (const auto collect = LocationsHelper::CollectResourcesFromDynamicMine(_id))
        Ask(Localized("items-dynamicMine-onSend"), collect);
}

}
