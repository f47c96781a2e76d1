#include "screens/troops/radar/RadarListContexts.h"

#include <tuple>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/radar/RadarContext.h"
#include "services/settings/SortOrder.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(RadarRaidLocationsContext, FormContextBase,
    FIELD(Collection), FIELD(DropDownMenuTypes), FIELD(DropDownMenuState), FIELD(SearchRadius),
    FIELD(MovingUnitsCountInfo), FIELD(UpdateLocationsTimeVisibility), FIELD(Time), FIELD(IsLocked),
    FIELD(AdditionalRaidLocationsEnabled), FIELD(OwnedItems), FIELD(EmptyText), FIELD(HasStory), FIELD(HasMines),
    METHOD(OnStoryClick), METHOD(OnMinesClick), METHOD(OnOpenFutureRequirementsPopup), METHOD(ClickAddMoreLocations))
VANTREL_TYPE(RadarLocationsContext, RefreshableContext,
    FIELD(Collection), FIELD(DropDownMenuTypes), FIELD(DropDownMenuState), FIELD(SearchRadius), FIELD(EmptyText),
    FIELD(IsLoading))

/// Shows the distance up to which the player's radar finds mines. Shows nothing if the player has no radar.
static void ShowRadius(StringProperty& property, const UserReadGuard& user) {
    const auto radar = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar);
    const auto level = radar ? radar->GetBuildingLevelInfo() : nullptr;
    if (level)
        property.SetLocalizedValue("forms-radar-rangeValue", level->MineRadarRadius.value_or(0));
    else
        property.Set("");
}

/// The server's names are reversed: `LevelDesc` means increasing levels, and `LevelAsc` means decreasing levels.
static constexpr SortOrder IncreasingLevels = SortOrder::LevelDesc, DecreasingLevels = SortOrder::LevelAsc;

/// Prepares the filter and the sort order of the list. The sort order is the one that the player has used last.
void RadarRaidLocationsContext::Initialize(const UserReadGuard& user) {
    constexpr int32_t All = 0;
    TitleText.SetLocalizedValue(_isFuture ? "forms-radar-tab-future" : "forms-radar-tab-raids");
    HasStory.Set(Features()->StoryRaidsEnabled);
    HasMines.Set(Features()->ResourceMinesEnabled);
    DropDownMenuTypes->SetLocalized(
        {"forms-radarForm-raidLocations-filters-all", "forms-radarForm-raidLocations-filters-attack",
         "forms-radarForm-raidLocations-filters-deffence"},
        All);
    const bool isIncreasing = user.GameSettings().RadarSortOrder() == IncreasingLevels;
    DropDownMenuState->SetLocalized(
        {"forms-radarForm-raidLocations-filters-decrease", "forms-radarForm-raidLocations-filters-increase"},
        static_cast<int32_t>(isIncreasing ? RaidLocationSortOrder::Increase : RaidLocationSortOrder::Decrease));
    DropDownMenuTypes->OnItemSelected.Subscribe(_onFilter);
    DropDownMenuState->OnItemSelected.Subscribe(_onFilter);
}

void RadarRaidLocationsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.EnableOnNormalized(user);
}

/// Lists the raid locations that the radar has found and that match the filter. Also shows how many marches to raid
/// locations are on their way, and whether the player can get more locations with an item. If there are no locations,
/// shows when new ones appear (`UpdateLocationsTimeVisibility`).
void RadarRaidLocationsContext::Refresh(const UserReadGuard& user) {
    ShowRadius(SearchRadius, user);
    const auto allLocations = user.Raids().Locations();
    auto foundLocations = List<Ref<RaidLocation>>::New();
    if (allLocations)
        foundLocations = allLocations.Where([this](const Ref<RaidLocation>& location) {
            return LocationsHelper::IsAvailable(location) && location->Type()->IsFutureLocation() == _isFuture;
        });
    Collection->Set(user, FilterAndSort(foundLocations));
    HasAnyLocations.Set(foundLocations.Count() > 0);
    EmptyText.SetLocalizedValue(HasAnyLocations ? "forms-radar-nothingSuits" : "forms-radar-nothingFound");
    IsLocked.Set(_isFuture && !user.FutureCity().FutureCityAvailable());
    UpdateLocationsTimeVisibility.Set(foundLocations.Count() == 0 && user.MapPos() && !IsLocked);
    AdditionalRaidLocationsEnabled.Set(CanAddLocations(user));
    OwnedItems.Set(user.BlackMarket().GetItemsCount(
        [this](const BlackMarketItem& item) { return item.ItemTypeId() == ItemType(); }));
    const int32_t marchesCount = user.Units().Get().Count(
        UnitIs::ThisUser && UnitIs::Moving && UnitIs::TroopsPayload && UnitIs::TargetedToRaidLocation);
    MovingUnitsCountInfo.Set(
        FormatHelper::AmountWithin(marchesCount, user.Technologies().GetMovingUnitCountLimit().RaidLocationsCount));
    RefreshOnNormalized(user);
}

/// Returns the locations of the selected kind, sorted by level in the selected direction. Locations that belong to a
/// story, which is a series of raids, come first.
List<Ref<RaidLocation>> RadarRaidLocationsContext::FilterAndSort(const List<Ref<RaidLocation>>& locations) const {
    const auto kind = static_cast<Types>(DropDownMenuTypes->Index());
    const bool isIncreasing = DropDownMenuState->Index() == static_cast<int32_t>(RaidLocationSortOrder::Increase);
    return locations
        .Where([kind](const Ref<RaidLocation>& location) {
            return kind == Types::All || location->Type()->IsAttacking() == (kind == Types::Attack);
        })
        .OrderBy([isIncreasing](const Ref<RaidLocation>& location) {
            return std::tuple(!location->IsStoryLocation(), isIncreasing ? location->Level : -location->Level);
        });
}

/// Returns true if the player can use items to get more raid locations. New players can't do this until they have won
/// their first raids, up to the level `MaxLocationLevelNovice`.
bool RadarRaidLocationsContext::CanAddLocations(const UserReadGuard& user) const {
    const auto& features = *Features();
    const auto& data = *StaticData::Current();
    if (_isFuture)
        return features.FutureCity->FutureLocationRefreshItemEnabled && !IsLocked &&
               user.Raids().FutureMaxWonLevel() >= data.MaxFutureLocationLevelNovice;
    return features.AdditionalRaidLocationsEnabled && user.MapPos() &&
           user.Raids().MaxWonLevel() >= data.MaxLocationLevelNovice;
}

void RadarRaidLocationsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (HasAnyLocations) return;
    Time.Set(FormatHelper::GetDateTimeString(LocationsHelper::GetTimeLeftToNextDay(user), DateFormatModes::Short));
}

BlackMarketItemTypeId RadarRaidLocationsContext::ItemType() const {
    return _isFuture ? BlackMarketItemTypeId::RefreshFutureInfestationsItems
                     : BlackMarketItemTypeId::AdditionalRaidLocationsItems;
}

void RadarRaidLocationsContext::OnStoryClick() {
    AppViewModel::Forms()->Open(FormType::RadarForm, FormNavigation::OpenTab(RadarContext::Tab::SideMissions));
}

void RadarRaidLocationsContext::OnMinesClick() {
    AppViewModel::Forms()->Open(FormType::RadarForm, FormNavigation::OpenTab(RadarContext::Tab::Locations));
}

void RadarRaidLocationsContext::OnOpenFutureRequirementsPopup() {
    AppViewModel::ModalPopups()->Open(
        New<FutureCityRequirementsState>(Action<>(this, &RadarRaidLocationsContext::MarkAsDirty)));
}

/// If the player already has too many raid locations, shows a message instead.
void RadarRaidLocationsContext::ClickAddMoreLocations() {
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localized(_isFuture ? "popups-useItemConfirmationPopup-refreshFutureInfestationsItem-title"
                                        : "popups-useItemConfirmationPopup-additionalRobberyItem-title");
    state->Description =
        Localized(_isFuture ? "popups-useItemConfirmationPopup-refreshFutureInfestationsItem-description"
                            : "popups-useItemConfirmationPopup-additionalRobberyItem-description");
    state->Items = BuyAndUseItemParamsBuilder::FindItems(
        AppModel::ReadUser(), [this](const BlackMarketItem& item) { return item.ItemTypeId() == ItemType(); });
    if (state->Items.IsNullOrEmpty()) return;
    // The limit of raid locations is the same for all of these items, so check only the first one.
    ItemChecks::BeforeUse(state->Items[0], /*count=*/1, [state] { AppViewModel::Popups()->Open(state); });
}

/// Stores the sort order for the next time.
void RadarRaidLocationsContext::OnDisabled() {
    if (!AppModel::IsActive()) return;
    const bool isIncreasing = DropDownMenuState->Index() == static_cast<int32_t>(RaidLocationSortOrder::Increase);
    AppModel::EditUser().GameSettings().SetRadarSortOrder(isIncreasing ? IncreasingLevels : DecreasingLevels);
}

/// Prepares the two filters of the list: by resource and by occupant. Dynamic mines contain no biochips, so their
/// filter doesn't offer this resource.
void RadarLocationsContext::Initialize(const UserReadGuard& user) {
    constexpr int32_t All = 0;
    List<String> types{"forms-radar-resourceType-all", "forms-radar-resourceType-uranium",
                       "forms-radar-resourceType-titanite", "forms-radar-resourceType-money",
                       "forms-radar-resourceType-goldMoney"};
    if (!_isDynamic) types.Add("forms-radar-resourceType-biochips");
    DropDownMenuTypes->SetLocalized(types, All);
    List<String> states{"forms-radar-state-all", "forms-radar-state-free", "forms-radar-state-occupied"};
    if (!_isDynamic && user.Alliance().UserInAlliance()) states.Add("forms-radar-state-occupiedByAllience");
    DropDownMenuState->SetLocalized(states, All);
    DropDownMenuTypes->OnItemSelected.Subscribe(_onFilter);
    DropDownMenuState->OnItemSelected.Subscribe(_onFilter);
}

void RadarLocationsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.EnableOnNormalized(user);
}

/// Refreshes the list when a mine has closed.
void RadarLocationsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (AppModel::LocationNotes().GetAvailableMines().Count() != _minesCount) Refresh(user);
}

/// Returns true if a mine contains the selected resource and has the selected kind of occupant.
bool RadarLocationsContext::IsShown(const UserReadGuard& user, const LocationNote& note) const {
    // The resources in the order of the filter's entries. This array has no element for the first entry, which is
    // "all".
    static constexpr ResourceTypeId FilterResources[] = {ResourceTypeId::Uranium, ResourceTypeId::Titanite,
                                                         ResourceTypeId::Money, ResourceTypeId::GoldMoney,
                                                         ResourceTypeId::Biochips};
    if (!note.IsMine() || note.IsDynamicMine() != _isDynamic) return false;
    const auto type = StaticData::Current()->MineData->MineTypes.FirstOrDefault(
        [&](const Ref<const MineType>& each) { return each->TypeId == note.MineInfo->TypeId; });
    const auto resource = type ? type->ResourceType : std::nullopt;
    const int32_t filterIndex = DropDownMenuTypes->Index();
    if (!resource || (filterIndex > 0 && *resource != FilterResources[filterIndex - 1])) return false;
    const auto& occupant = note.OccupantUserId;
    switch (static_cast<States>(DropDownMenuState->Index())) {
    case States::Free: return !occupant;
    case States::Occupied: return occupant.has_value();
    case States::OccupiedByAlliance: {
        const auto holder = occupant ? AppModel::UserNotes()[*occupant] : nullptr;
        return holder && holder->AllianceId && holder->AllianceId == user.Alliance().UserAllianceId();
    }
    default: return true;
    }
}

/// Requests two kinds of mines from the server:
/// - Mines that the player holds, if the client doesn't know them yet. Each is requested at most every 30 seconds.
/// - Mines that the player's troops have left since the last call. The troops have taken resources from them, so the
///   client's data is out of date.
void RadarLocationsContext::LoadMines(const UserReadGuard& user, const List<int64_t>& occupiedIds) {
    static constexpr TimeSpan RequestInterval{30 * TimeSpan::TicksPerSecond};
    const Ref held(this);
    const auto unknownIds = occupiedIds.Where([&](int64_t id) { return !user.Locations()[id]; });
    LocationsHelper::LoadIfNeeded(unknownIds, RequestInterval, [held] { held->MarkAsDirty(); });
    const auto previousIds = std::exchange(_occupied, occupiedIds);
    const auto abandonedIds =
        previousIds ? previousIds.Where([&](int64_t id) { return !occupiedIds.Contains(id); }) : nullptr;
    if (abandonedIds.IsNullOrEmpty()) return;
    const List<int64_t> noUsers, noAlliances;
    New<GetNotesCmd>(noUsers, noAlliances, abandonedIds, /*withOccupants=*/true, /*withAllianceOwners=*/false,
                     /*withAllMatchingAlliances=*/false)
        ->DisableErrorPopup()
        ->Execute();
}

/// Fills the list with these mines. Some quests are about dynamic mines. While the player has such a quest, an arrow
/// points to the first free mine.
void RadarLocationsContext::ShowMines(const UserReadGuard& user, const List<Ref<const LocationNote>>& mines,
                                      const List<int64_t>& occupiedIds) {
    bool mustMarkFreeMine = _isDynamic && !user.Quests().GetQuests(QuestCategoryId::DynamicMine).IsNullOrEmpty();
    Collection->Fill<LocationItemContext>(mines, [&](LocationItemContext& row, const Ref<const LocationNote>& note) {
        row.IsInRadarList = true;
        // The client knows more details about mines that the player holds, so show them.
        const auto ownMine = occupiedIds.Contains(note->Id) ? user.Locations()[note->Id] : nullptr;
        if (ownMine)
            row.Set(user, ownMine);
        else
            row.Set(user, note);
        row.WizardTarget.Set(mustMarkFreeMine && !row.IsUserOwner && !row.IsOtherUserOwner);
        if (row.WizardTarget) mustMarkFreeMine = false;
    });
}

/// Lists the mines that the radar has found and that match the filters. The player's own mines come first, then the
/// nearest ones.
void RadarLocationsContext::Refresh(const UserReadGuard& user) {
    ShowRadius(SearchRadius, user);
    const auto occupiedIds = user.Units().FindOccupiedLocationIds();
    LoadMines(user, occupiedIds);
    const auto found = AppModel::LocationNotes().GetAvailableMines();
    _minesCount = found.Count();
    const auto mines =
        found.Where([&](const Ref<const LocationNote>& note) { return note && IsShown(user, *note); })
            .OrderBy([&](const Ref<const LocationNote>& note) {
                return std::tuple(note->OccupantUserId != user.Id(),
                                  user.MapPos() && note->MapPos ? user.MapPos()->DistanceTo(*note->MapPos) : 0.0);
            });
    ShowMines(user, mines, occupiedIds);
    const bool isAnyFound = found.Any(
        [this](const Ref<const LocationNote>& note) { return note && note->IsDynamicMine() == _isDynamic; });
    if (mines.Count() > 0 || IsLoading)
        EmptyText.Set("");
    else
        EmptyText.SetLocalizedValue(isAnyFound ? "forms-radar-nothingSuits" : "forms-embassyForm-nothingFound");
}

}
