#include "screens/alliance/AllianceTowersContexts.h"

#include <cmath>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/forms/MapStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/towers/TowerStage.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TowerListItemContext, Context,
    FIELD(Name), FIELD(MapPos), FIELD(Range), FIELD(Level), FIELD(MaxLevel), FIELD(UpgradesCount), FIELD(Antigen),
    FIELD(Troops), FIELD(IsOwn), METHOD(OnClick))
VANTREL_TYPE(AllianceTowersContext, FormContextBase,
    FIELD(Towers), FIELD(IsEmpty), FIELD(Tarvesh), FIELD(ShowRights), METHOD(OpenTowerPermissions),
    METHOD(OpenSlotPermissions))
VANTREL_TYPE(MemberStatisticsItemContext, Context,
    FIELD(User), FIELD(RankName), FIELD(Troopers), FIELD(CurrentValue), FIELD(ChangesValue), FIELD(TowerDefence),
    FIELD(AllianceCityDefence), FIELD(IsRise), FIELD(HasDefence))
VANTREL_TYPE(AllianceStatisticsContext, FormContextBase,
    FIELD(TabIndex), FIELD(TroopsType), FIELD(SortType), FIELD(StatisticsItems), FIELD(NoStatistics),
    FIELD(ShowTroopsFilter))

static Ref<IFormManager> Forms() { return AppViewModel::Forms(); }

/// Shows a tower. Its antigen, its troops and the progress of its upgrade are only known if the tower belongs to the
/// player's own alliance. Antigen is a resource that turns troops into mutants.
void TowerListItemContext::Set(const UserReadGuard& user, const Params& params) {
    _id = params.LocationId;
    const auto note = AppModel::LocationNotes()[_id];
    Name.Set(LocationsHelper::GetLocationName(note));
    MapPos.Set(LocationsHelper::GetMapPosString(note ? note->MapPos : nullptr));
    const auto ownPos = user.MapPos();
    Range.Set(ownPos && note && note->MapPos ? MapHelper::GetDistanceString(ownPos->DistanceTo(*note->MapPos))
                                             : String(""));
    Level.Set(params.Level);
    MaxLevel.Set(StaticData::Current()->TowerData->MaximumTowerLevel);
    UpgradesCount.Set(params.UpgradePercent);
    Antigen.SetFormat("{0} / {1}", FormatHelper::Amount(std::floor(params.Antigen)),
                      FormatHelper::Amount(std::floor(params.AntigenLimit)));
    Troops.Set(params.Troops);
    IsOwn.Set(params.IsOwn);
}

void TowerListItemContext::OnClick() {
    const auto user = AppModel::ReadUser();
    if (const auto tower = IsOwn ? user.Locations()[_id] : nullptr)
        return Forms()->Open(New<TowerInfoState>(UserRef(user, tower)));
    // The towers in `OrvandiTowerIds` belong to the alliance of the game's operator. Nobody can attack them, so a tap
    // does nothing.
    if (StaticData::Current()->OrvandiTowerIds && StaticData::Current()->OrvandiTowerIds.Contains(_id)) return;
    const auto note = AppModel::LocationNotes()[_id];
    if (!note) return;
    const Ref<Object> popupState(const_cast<LocationNote*>(note.Get()));  // the popup only reads the note
    AppViewModel::Popups()->Open(PopupType::GlobalMapTowerMenuPopup, popupState);
}

/// Shows which troops guard the towers that no alliance holds yet. If the screen is about the player's own alliance,
/// also requests the towers of this alliance from the server, because the client's data may be old.
void AllianceTowersContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-allianceEmitters-title");
    using enum TroopsTypeId;
    // The templates call the guards of towers without an owner `Tarvesh`.
    Tarvesh->Set(List{TowerGuard1, TowerGuard2, TowerGuard3, TowerGuard4}
                     .Select([](TroopsTypeId type) { return StaticData::GetObjectType(static_cast<int32_t>(type)); })
                     .Where([](const auto& type) { return type != nullptr; }));
    const auto ownTowerIds = user.Alliance().Towers().OccupiedTowerIds();
    if (user.Alliance().UserAllianceId() != NotEmptyState()->AllianceId || ownTowerIds.IsNullOrEmpty()) return;
    _isLoading = true;
    New<GetOwnLocationsCmd>(ownTowerIds)
        ->DisableErrorPopup()
        ->IfFinished([self = Ref(this)] {
            self->_isLoading = false;
            self->MarkAsDirty();
        })
        ->Execute();
}

void AllianceTowersContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);  // other members may conquer a tower
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.EnableForUnits(user);
    _isOwn = user.Alliance().UserAllianceId() == NotEmptyState()->AllianceId;
    ShowRights.Set(_isOwn && user.Alliance().UserRankId().value_or(AllianceMemberRankId::Trainee) <=
                                 AllianceMemberRankId::Deputy);
}

/// Returns rows for the towers of the player's alliance.
static List<TowerListItemContext::Params> GetOwnTowers(const UserReadGuard& user) {
    auto items = List<TowerListItemContext::Params>::New();
    for (const auto& tower : user.Locations().GetByIds(user.Alliance().Towers().OccupiedTowerIds())) {
        const auto data = tower->GameData ? tower->GameData->TowerData : nullptr;
        if (!data) continue;
        const auto& antigenLimits = StaticData::Current()->TowerData->AntigenLimitByLevel;  // starts with level 1
        items.Add({.LocationId = tower->Id,
                   .Level = data->Level,
                   .Antigen = data->Antigen,
                   .AntigenLimit = antigenLimits[data->Level - 1],
                   .UpgradePercent = TowerStage::Of(*tower, /*fortification=*/{}).GetPercent(),
                   .Troops = LocationsHelper::GetTroopsAmount(user, tower),
                   .IsOwn = true});
    }
    return items;
}

/// Returns rows for the towers of another alliance. Only the level of these towers is public.
static List<TowerListItemContext::Params> GetTowersOf(int64_t allianceId) {
    auto items = List<TowerListItemContext::Params>::New();
    for (const auto& note : AppModel::LocationNotes().Get(
             [&](const auto& each) { return each->IsTower() && each->OccupantAllianceId == allianceId; }))
        items.Add({.LocationId = note->Id, .Level = note->TowerInfo->Level});
    return items;
}

/// Lists the towers of the alliance. The towers with the highest level are first.
void AllianceTowersContext::Refresh(const UserReadGuard& user) {
    // If the player has just left the alliance, LeaveUnlessMember() opens the previous screen.
    if (_isOwn && AllianceInfoHelper::LeaveUnlessMember(user)) return;
    auto items = _isOwn ? GetOwnTowers(user) : GetTowersOf(CurrentState->AllianceId);
    // Sort the towers by level, then by troops, then by antigen. The highest values are first. If all three are equal,
    // the tower with the lower id is first, so that the order doesn't change at each refresh.
    items.Sort([](const auto& a, const auto& b) {
        return std::tuple(b.Level, b.Troops, b.Antigen, a.LocationId) <
               std::tuple(a.Level, a.Troops, a.Antigen, b.LocationId);
    });
    Towers->Set(user, items);
    IsEmpty.Set(items.Count() == 0 && !_isLoading);
}

void AllianceTowersContext::OpenTowerPermissions() {
    Forms()->Open(New<TowerTroopsPermissionsState>(/*isReturnAttackPermissions=*/true));
}
void AllianceTowersContext::OpenSlotPermissions() {
    Forms()->Open(New<TowerTroopsPermissionsState>(/*isReturnAttackPermissions=*/false));
}

static String FormatShort(double value) {
    return FormatHelper::FormatNumber(RoundHalfToEven(value), 1, FormatRanges::Thousand);
}

/// Shows the strength of a member's troops, and how it has changed since last week.
void MemberStatisticsItemContext::Set(const State& state) {
    User->Set(state.Member->UserId);
    RankName.Set(AllianceInfoHelper::GetRankName(state.Member->RankId));
    Troopers.Set(FormatShort(static_cast<double>(state.Troopers)));
    CurrentValue.Set(FormatShort(state.Power));
    const auto changes = FormatShort(std::abs(state.Changes));
    const bool isTooSmall = changes == "0";
    const char* arrow = state.Changes > 0 ? "▲ " : "▼ ";
    ChangesValue.Set(isTooSmall ? String("") : arrow + changes);
    IsRise.Set(state.Changes > 0);
    TowerDefence.Set(FormatShort(state.TowerDefence));
    AllianceCityDefence.Set(FormatShort(state.CityDefence));
    HasDefence.Set(state.HasDefence);
}

AllianceStatisticsContext::AllianceStatisticsContext() {
    TroopsType->OnItemSelected.Subscribe(_onChosen);
    SortType->OnItemSelected.Subscribe(_onChosen);
    TabIndex.OnChange.Subscribe(_onTab);
}

void AllianceStatisticsContext::OnTab() {
    if (TroopsKindId{TabIndex.Value()} == TroopsKindId::Recon) TroopsType->SetIndex(0);
    MarkAsDirty();
}

/// Fills the drop-down lists. Also requests the alliance's towers, because the screen shows how strongly each member
/// defends them.
void AllianceStatisticsContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-embassyForm-statisticsInfoTitle");
    // GetOwnTroopsDefence() needs the troops in the towers. The client's data about them may be old.
    if (const auto towers = user.Alliance().Towers().OccupiedTowerIds(); !towers.IsNullOrEmpty())
        New<GetOwnLocationsCmd>(towers)
            ->DisableErrorPopup()
            ->IfFinished([self = Ref(this)] { self->MarkAsDirty(); })
            ->Execute();
    TroopsType->SetLocalized({"forms-troopsInfo-filterAll", "forms-common-troopsGroupIdInfantry",
                              "forms-common-troopsOrderIdArmoured", "forms-common-troopsOrderIdArtillery",
                              "forms-common-troopsOrderIdAerospace"});
    SortType->SetLocalized({"forms-allianceStatistics-sortRank", "forms-allianceStatistics-sortName",
                            "forms-allianceStatistics-sortTroops", "forms-allianceStatistics-sortForce",
                            "forms-allianceStatistics-sortRise"});
}

using ByGroup = Dictionary<int32_t, Ref<TroopsStats>>;

/// Adds up the statistics of one group of troops, or of all groups if `group` is null. `stats` can be null.
static TroopsStats AddUp(const ByGroup& stats, std::optional<TroopsGroupId> group) {
    TroopsStats sum;
    if (stats)
        for (const auto& [id, each] : stats)
            if (!group || id == static_cast<int32_t>(*group)) {
                sum.Count += each->Count;
                sum.Power += each->Power;
            }
    return sum;
}

/// Adds up the statistics of a member's attacking, defensive or recon troops. The statistics of recon troops are in two
/// dictionaries, because the server counts recon troops that can also attack separately.
static TroopsStats AddUp(const AllianceUserTroopsStats& stats, TroopsKindId kind, std::optional<TroopsGroupId> group) {
    if (kind == TroopsKindId::Attacking) return AddUp(stats.AttackPowerByGroup, group);
    if (kind == TroopsKindId::Defensive) return AddUp(stats.DefensivePowerByGroup, group);
    auto sum = AddUp(stats.IntelligencePowerByGroup, group);
    const auto attackingRecon = AddUp(stats.AttackingIntelligencePowerByGroup, group);
    sum.Count += attackingRecon.Count;
    sum.Power += attackingRecon.Power;
    return sum;
}

/// Returns the defence of the player's own troops among `units`, which are all units in a tower or in the alliance's
/// city. Calculates it from the troops themselves, because the server updates its statistics later.
static double GetOwnTroopsDefence(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    // All troops that a player has in the same place form one unit.
    const auto ownUnit = OrEmpty(units).FirstOrDefault(UnitIs::ThisUser && UnitIs::InTargetSector);
    return ownUnit ? TroopsParametersHelper::GetOwnPower(user, *ownUnit).Defence : 0;
}

/// Returns the defence of a member's troops in all towers of the alliance. If `group` isn't null, only counts troops of
/// this group. For the current player, always counts all groups, because GetOwnTroopsDefence() can't separate them.
static double GetTowerDefence(const UserReadGuard& user, int64_t memberId, std::optional<TroopsGroupId> group) {
    double sum = 0;
    if (memberId == user.Id()) {
        for (const auto& tower : user.Locations().GetByIds(user.Alliance().Towers().OccupiedTowerIds()))
            if (tower->GameData && tower->GameData->TowerData)
                sum += GetOwnTroopsDefence(user, tower->GameData->WorldData->Units);
        return sum;
    }
    for (const auto& [towerId, statsByMember] : user.Alliance().Towers().TowerUserTroopsStats())
        if (const auto stats = statsByMember ? statsByMember.GetValueOrDefault(memberId) : nullptr)
            sum += AddUp(stats->DefensivePowerByGroup, group).Power;
    return sum;
}

static double GetCityDefence(const UserReadGuard& user, int64_t memberId, std::optional<TroopsGroupId> group) {
    const auto& city = user.Alliance().City();
    if (memberId == user.Id()) return GetOwnTroopsDefence(user, city.GetUnits());
    const auto stats = city.UserTroopsStats().GetValueOrDefault(memberId);
    return stats ? AddUp(stats->DefensivePowerByGroup, group).Power : 0;
}

/// Returns the group of troops for an entry of the drop-down list, or null for all groups.
static std::optional<TroopsGroupId> GetGroup(int32_t index) {
    switch (index) {
    case 1: return TroopsGroupId::Infantry;
    case 2: return TroopsGroupId::Armoured;
    case 3: return TroopsGroupId::Artillery;
    case 4: return TroopsGroupId::Aerospace;
    default: return std::nullopt;
    }
}

void AllianceStatisticsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// Sorts the members by name or rank, or by the number, the power or the growth of their troops. The highest rank or
/// number is first.
static void SortStatistics(List<MemberStatisticsItemContext::State>& items, AllianceStatisticsContext::SortTypes type) {
    using enum AllianceStatisticsContext::SortTypes;
    const auto nameOf = [](const auto& item) {
        const auto note = AppModel::UserNotes()[item.Member->UserId];
        return note ? note->SectorName : String("");
    };
    items.Sort([&](const auto& a, const auto& b) {
        switch (type) {
        case Rank: return a.Member->RankId < b.Member->RankId;
        case TroopsCount: return a.Troopers > b.Troopers;
        case Power: return a.Power > b.Power;
        case ChangingRise: return a.Changes > b.Changes;
        default: return nameOf(a) < nameOf(b);
        }
    });
}

/// Shows the strength of all members' troops of the selected kind, in the selected order.
void AllianceStatisticsContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (AllianceInfoHelper::LeaveUnlessMember(user) || !alliance.HasAlliance()) return;
    const auto kind = static_cast<TroopsKindId>(TabIndex.Value());  // each tab shows one kind of troops
    const bool isRecon = kind == TroopsKindId::Recon, isDefence = kind == TroopsKindId::Defensive;
    // All recon troops belong to the aerospace group, so the player can't choose another one.
    const auto group = isRecon ? std::optional(TroopsGroupId::Aerospace) : GetGroup(TroopsType->Index());
    ShowTroopsFilter.Set(!isRecon);

    auto items = List<MemberStatisticsItemContext::State>::New();
    for (const auto& member : alliance.Membership().Members()) {
        if (!member->UserTroopsStats) continue;
        const auto current = AddUp(*member->UserTroopsStats, kind, group);
        const auto& lastWeek = member->UserTroopsStatsLastWeek;
        items.Add({.Member = member,
                   .Power = current.Power,
                   .Changes = lastWeek ? current.Power - AddUp(*lastWeek, kind, group).Power : 0,
                   .Troopers = current.Count,
                   .TowerDefence = isDefence ? GetTowerDefence(user, member->UserId, group) : 0,
                   .CityDefence = isDefence ? GetCityDefence(user, member->UserId, group) : 0,
                   .HasDefence = isDefence});
    }
    SortStatistics(items, SortTypes{SortType->Index()});
    StatisticsItems->Set(items);
    NoStatistics.Set(items.Count() == 0);
}

}
