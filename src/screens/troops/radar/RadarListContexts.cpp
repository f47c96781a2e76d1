#include "screens/troops/radar/RadarListContexts.h"

#include <tuple>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMineData.h"
#include "model/config/UnitLimits.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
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

VANTREL_TYPE(RadarRaidLocationsContext, FormContextBase, nullptr,
    FIELD(Collection), FIELD(DropDownMenuTypes), FIELD(DropDownMenuState), FIELD(SearchRadius),
    FIELD(MovingUnitsCountInfo), FIELD(UpdateLocationsTimeVisibility), FIELD(Time), FIELD(IsLocked),
    FIELD(AdditionalRaidLocationsEnabled), FIELD(OwnedItems), FIELD(EmptyText), FIELD(HasStory), FIELD(HasMines),
    METHOD(OnStoryClick), METHOD(OnMinesClick), METHOD(OnOpenFutureRequirementsPopup), METHOD(ClickAddMoreLocations))
VANTREL_TYPE(RadarLocationsContext, RefreshableContext, nullptr,
    FIELD(Collection), FIELD(DropDownMenuTypes), FIELD(DropDownMenuState), FIELD(SearchRadius), FIELD(EmptyText),
    FIELD(IsLoading))

static void ShowRadius(StringProperty& property, const UserReadGuard& user) {
    const auto radar = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar, 0);
    const auto level = radar ? radar->GetBuildingLevelInfo() : nullptr;
    property.SetLocalizedValue("forms-radar-rangeValue", level ? level->MineRadarRadius.value_or(0) : 0);
}

/// Fills the filter and the sort order of the list of raid locations.
void RadarRaidLocationsContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue(_isFuture ? "forms-radar-tab-future" : "forms-radar-tab-raids");
    HasStory.Set(Features()->StoryRaidsEnabled);
    HasMines.Set(Features()->ResourceMinesEnabled);
    DropDownMenuTypes->Set({"forms-radarForm-raidLocations-filters-all", "forms-radarForm-raidLocations-filters-attack",
                            "forms-radarForm-raidLocations-filters-deffence"},
                           0, true);
    // On the server, these two values have the opposite meaning.
    const bool isIncreasing = user.GameSettings().RadarSortOrder() == SortOrder::LevelDesc;
    DropDownMenuState->Set(
        {"forms-radarForm-raidLocations-filters-decrease", "forms-radarForm-raidLocations-filters-increase"},
        isIncreasing, true);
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

/// Lists the raid locations that the radar has found and that match the filter.
void RadarRaidLocationsContext::Refresh(const UserReadGuard& user) {
    ShowRadius(SearchRadius, user);
    const auto all = user.Raids().Locations();
    auto found = List<Ref<RaidLocation>>::New();
    if (all)
        found = all.Where([this](const Ref<RaidLocation>& each) {
            return LocationsHelper::IsAvailable(each) && each->Type()->IsFutureLocation() == _isFuture;
        });
    const auto kind = static_cast<Types>(DropDownMenuTypes->Index());
    const int32_t direction =
        DropDownMenuState->Index() == static_cast<int32_t>(RaidLocationSortOrder::Increase) ? 1 : -1;
    const auto shown = found
                           .Where([kind](const Ref<RaidLocation>& each) {
                               return kind == Types::All || each->Type()->IsAttacking() == (kind == Types::Attack);
                           })
                           .OrderBy([direction](const Ref<RaidLocation>& each) {
                               return std::tuple(!each->IsStoryLocation(), each->Level * direction);
                           });
    Collection->Set(user, shown);
    HasAnyLocations.Set(found.Count() > 0);
    EmptyText.SetLocalizedValue(HasAnyLocations ? "forms-radar-nothingSuits" : "forms-radar-nothingFound");
    IsLocked.Set(_isFuture && !user.FutureCity().FutureCityAvailable());
    UpdateLocationsTimeVisibility.Set(found.Count() == 0 && user.MapPos() && !IsLocked);
    const auto& features = *Features();
    const auto& data = *StaticData::Current();
    AdditionalRaidLocationsEnabled.Set(_isFuture
                                           ? features.FutureCity->FutureLocationRefreshItemEnabled && !IsLocked &&
                                                 user.Raids().FutureMaxWonLevel() >= data.MaxFutureLocationLevelNovice
                                           : features.AdditionalRaidLocationsEnabled && user.MapPos() &&
                                                 user.Raids().MaxWonLevel() >= data.MaxLocationLevelNovice);
    OwnedItems.Set(user.BlackMarket().GetItemsCount(
        [this](const BlackMarketItem& item) { return item.ItemTypeId() == ItemType(); }));
    const int32_t sent = user.Units().Get().Count(UnitIs::ThisUser && UnitIs::Moving && UnitIs::TroopsPayload &&
                                                  UnitIs::TargetedToRaidLocation);
    MovingUnitsCountInfo.Set(
        FormatHelper::AmountWithin(sent, user.Technologies().GetMovingUnitCountLimit().RaidLocationsCount));
    RefreshOnNormalized(user);
}

void RadarRaidLocationsContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (HasAnyLocations) return;
    Time.Set(FormatHelper::GetDateTimeString(LocationsHelper::GetTimeLeftToNextday(user), DateFormatModes::Short));
}

BlackMarketItemTypeId RadarRaidLocationsContext::ItemType() const {
    return _isFuture ? BlackMarketItemTypeId::RefreshFutureInfestationsItems
                     : BlackMarketItemTypeId::AdditionalRaidLocationsItems;
}

void RadarRaidLocationsContext::OnStoryClick() {
    AppViewModel::Forms()->Open(FormType::RadarForm,
                                FormNavigation::OpenTab(static_cast<int32_t>(RadarContext::Tab::SideMissions)));
}

void RadarRaidLocationsContext::OnMinesClick() {
    AppViewModel::Forms()->Open(FormType::RadarForm,
                                FormNavigation::OpenTab(static_cast<int32_t>(RadarContext::Tab::Locations)));
}

void RadarRaidLocationsContext::OnOpenFutureRequirementsPopup() {
    AppViewModel::ModalPopups()->Open(
        PopupType::FutureCityRequirementsPopup,
        New<FutureCityRequirementsState>(Action<>(this, &RadarRaidLocationsContext::MarkAsDirty)));
}

/// Offers the item that makes the radar find more raid locations.
void RadarRaidLocationsContext::ClickAddMoreLocations() {
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localized(_isFuture ? "popups-useItemConfirmationPopup-refreshFutureInfestationsItem-title"
                                        : "popups-useItemConfirmationPopup-additionalRobberyItem-title");
    state->Description =
        Localized(_isFuture ? "popups-useItemConfirmationPopup-refreshFutureInfestationsItem-description"
                            : "popups-useItemConfirmationPopup-additionalRobberyItem-description");
    state->Items = BuyAndUseItemParamsBuilder::FindItems(
        AppModel::ReadUserOrUseCurrent(),
        [this](const BlackMarketItem& item) { return item.ItemTypeId() == ItemType(); });
    // The player may already have too many raid locations.
    if (!state->Items.IsNullOrEmpty())
        ItemChecks::BeforeUse(state->Items[0], 1,
                              [state] { AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state); });
}

void RadarRaidLocationsContext::OnDisabled() {
    if (!AppModel::IsActive()) return;
    const bool isIncreasing = DropDownMenuState->Index() == static_cast<int32_t>(RaidLocationSortOrder::Increase);
    AppModel::EditUserOrUseCurrent().GameSettings().SetRadarSortOrder(isIncreasing ? SortOrder::LevelDesc
                                                                                   : SortOrder::LevelAsc);
}

/// Fills the filters by resource and by owner of the list of mines.
void RadarLocationsContext::Initialize(const UserReadGuard& user) {
    List<String> types{"forms-radar-resourceType-all", "forms-radar-resourceType-uranium",
                       "forms-radar-resourceType-titanite", "forms-radar-resourceType-money",
                       "forms-radar-resourceType-goldMoney"};
    if (!_isDynamic) types.Add("forms-radar-resourceType-biochips");
    DropDownMenuTypes->Set(types, 0, true);
    List<String> states{"forms-radar-state-all", "forms-radar-state-free", "forms-radar-state-occupied"};
    if (!_isDynamic && user.Alliance().UserInAlliance()) states.Add("forms-radar-state-occupiedByAllience");
    DropDownMenuState->Set(states, 0, true);
    DropDownMenuTypes->OnItemSelected.Subscribe(_onFilter);
    DropDownMenuState->OnItemSelected.Subscribe(_onFilter);
}

void RadarLocationsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
    Subscriber.EnableForUnits(user);
}

/// Returns true if a mine matches the filters.
bool RadarLocationsContext::IsShown(const UserReadGuard& user, const LocationNote& note) const {
    static constexpr ResourceTypeId Resources[] = {ResourceTypeId::Uranium, ResourceTypeId::Titanite,
                                                   ResourceTypeId::Money, ResourceTypeId::GoldMoney,
                                                   ResourceTypeId::Biochips};
    if (!note.IsMine() || note.IsDynamicMine() != _isDynamic) return false;
    const auto type = StaticData::Current()->MineData->MineTypes.FirstOrDefault(
        [&](const Ref<const MineType>& each) { return each->TypeId == note.MineInfo->TypeId; });
    const auto resource = type ? type->ResourceType : std::nullopt;
    const int32_t wanted = DropDownMenuTypes->Index();
    if (!resource || (wanted > 0 && *resource != Resources[wanted - 1])) return false;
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

/// Lists the mines that the radar has found and that match the filters. The player's own come first, then the nearest.
void RadarLocationsContext::Refresh(const UserReadGuard& user) {
    ShowRadius(SearchRadius, user);
    const Ref held(this);
    const auto occupied = user.Units().FindOccupiedLocationIds();
    LocationsHelper::LoadIfNeeded(occupied.Where([&](int64_t id) { return !user.Locations()[id]; }),
                                  TimeSpan(30 * TimeSpan::TicksPerSecond), [held] { held->MarkAsDirty(); });
    // Troops that leave a mine take its resources with them, so request the mine's new state.
    const auto before = std::exchange(_occupied, occupied);
    const auto left = before ? before.Where([&](int64_t id) { return !occupied.Contains(id); }) : nullptr;
    if (!left.IsNullOrEmpty())
        New<GetNotesCmd>(nullptr, nullptr, left, true, false, false)->DisableErrorPopup()->Execute();
    const auto mines =
        AppModel::LocationNotes()
            .GetAvailableMines()
            .Where([&](const Ref<const LocationNote>& note) { return note && IsShown(user, *note); })
            .OrderBy([&](const Ref<const LocationNote>& note) {
                return std::tuple(note->OccupantUserId != user.Id(),
                                  user.MapPos() && note->MapPos ? user.MapPos()->DistanceTo(*note->MapPos) : 0.0);
            });
    // For mines that the player holds, more details are known.
    bool isWanted = _isDynamic && !user.Quests().GetDynamicMineQuests(false).IsNullOrEmpty();
    Collection->Fill<LocationItemContext>(
        mines, false, [&](LocationItemContext& row, const Ref<const LocationNote>& note) {
            row.FromContacts = true;
            const auto own = occupied.Contains(note->Id) ? user.Locations()[note->Id] : nullptr;
            if (own)
                row.Set(user, own);
            else
                row.Set(user, note);
            row.WizardTarget.Set(isWanted && !row.IsUserOwner && !row.IsOtherUserOwner);
            if (row.WizardTarget) isWanted = false;
        });
    const bool areOthersFound = AppModel::LocationNotes().GetAvailableMines().Any(
        [this](const Ref<const LocationNote>& note) { return note && note->IsDynamicMine() == _isDynamic; });
    EmptyText.SetLocalizedValue(mines.Count() > 0 || IsLoading ? ""
                                : areOthersFound               ? "forms-radar-nothingSuits"
                                                               : "forms-radar-nothingFound");
}

}
