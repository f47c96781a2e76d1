#include "screens/troops/radar/RadarContext.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RadarCommands.h"
#include "model/map/RaidWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(RadarContext, FormContextBase,
    FIELD(Tabs), FIELD(CanShowFutureTab), FIELD(SideMissionTabShow), FIELD(CanShowMinesTab),
    FIELD(CanShowDynamicMinesTab), FIELD(FoundCount), FIELD(FutureInfestationsCount), FIELD(LocationsCount),
    FIELD(DynamicLocationsCount))

/// Shows a tab for each type of target that the server has enabled. If a quest has led the player to the radar, opens
/// the tab where the player can upgrade the building.
void RadarContext::Initialize(const UserReadGuard& user) {
    const auto radar = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar);
    if (!radar) throw NullReferenceException("Radar building os not present on the sector. Cannot open radar form.");
    const auto& features = *Features();
    CanShowFutureTab.Set(features.FutureCity->Enabled);
    SideMissionTabShow.Set(features.StoryRaidsEnabled);
    CanShowMinesTab.Set(features.ResourceMinesEnabled);
    CanShowDynamicMinesTab.Set(features.DynamicMines->Enabled);
    TitleText.Set(LocalizedText::TextOf(radar->Type()->Name));
    BuildingInfo->Set(UserRef(user, radar));
    if (!TabNavigation) TabNavigation = New<vantrel::TabNavigation>();
    const bool hasComeFromQuest = QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdIndustrialRadar);
    if (hasComeFromQuest) TabNavigation->SetCurrentIndex(Tab::BuildingInfo);
    TabNavigation->SetDefault(Tab::RaidLocations);
    // Remember the tab for when the player returns to this screen.
    Tabs->OnTabIndexChange.Subscribe([this] { TabNavigation->SetCurrentIndex(Tabs->Index()); });
}

void RadarContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.EnableOnNormalized(user);
}

/// Shows on each tab how many targets the radar has found.
void RadarContext::Refresh(const UserReadGuard& user) {
    Tabs->SetTab(TabNavigation->CurrentIndex());
    FoundCount.Set(LocationsHelper::CountRaids(user, /*isFuture=*/false));
    FutureInfestationsCount.Set(LocationsHelper::CountRaids(user, /*isFuture=*/true));
    RefreshOnNormalized(user);
    if (user.Sector().GetRadarLevel() != _radarLevel) LoadMines(user);  // a higher level finds more mines
}

/// Updates the numbers of mines, because mines close after some time.
void RadarContext::RefreshOnNormalized(const UserReadGuard&) {
    const auto mines = AppModel::LocationNotes().GetAvailableMines();
    DynamicLocationsCount.Set(mines.Count(&LocationNote::IsDynamicMine));
    LocationsCount.Set(mines.Count(&LocationNote::IsMine) - DynamicLocationsCount);
}

/// Each time the screen opens, requests the mines that the radar finds now.
void RadarContext::OnEnabled() {
    FormContext::OnEnabled();
    if (AppModel::IsActive()) LoadMines(AppModel::ReadUser());
}

/// Requests the mines that the radar finds now. The tabs with mines show that they are loading until the server has
/// answered.
void RadarContext::LoadMines(const UserReadGuard& user) {
    _radarLevel = user.Sector().GetRadarLevel();
    if (!user.MapPos()) return;  // the base isn't on the map yet
    const Ref held(this);
    New<GetLocationsCmd>()
        ->IfStarting([held] { held->SetLoadingState(true); })
        ->IfFinished([held] {
            held->SetLoadingState(false);
            held->MarkAsDirty();
        })
        ->Execute();
}

void RadarContext::SetLoadingState(bool isLoading) {
    for (const Ref<RadarLocationsContext>& tab :
         {Ref<RadarLocationsContext>(Locations), Ref<RadarLocationsContext>(DynamicMines)}) {
        tab->IsLoading.Set(isLoading);
        tab->MarkAsDirty();
    }
}

}
