#include "screens/forms/FormOpener.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsTypeId.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/FormsHelper.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/troops/radar/RadarContext.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

namespace {

/// Returns the special screen of this type of building. Returns null for types that use the general screen for
/// buildings.
std::optional<ToOpen<FormType>> GetCustomForm(int32_t typeId, const UserRef<SceneObject>& building, bool hasAlliance) {
    switch (typeId) {
    case BuildingTypeId::BuildingIdConsulate:
        return {{FormType::EmbassyForm,
                 FormNavigation::OpenTab(hasAlliance ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances)}};
    case BuildingTypeId::BuildingIdCommandCenter: return New<CommandCenterState>();
    case BuildingTypeId::BuildingIdResearchCenter:
        return New<ScientificCenterState>(ScientificCenterTab::TechTree1, /*scrollTop=*/true);
    case BuildingTypeId::BuildingIdBunker:
        return {{FormType::BunkerForm, FormNavigation::OpenTab(FormTabs::BunkerTroops)}};
    case BuildingTypeId::BuildingIdHospital:
    case BuildingTypeId::BuildingIdMainHospital: return New<HospitalFormState>(building);
    case BuildingTypeId::BuildingIdDefenseCenter: return New<DefenseCenterState>();
    case BuildingTypeId::BuildingIdLogisticsCenter: return FormType::ViralityForm;
    case BuildingTypeId::BuildingIdGeneralHeadquarters: return New<GeneralsCenterState>();
    case BuildingTypeId::BuildingIdSkillPointCenter: return FormType::ObeliskForm;
    case BuildingTypeId::BuildingIdBioreactor: return FormType::BioreactorForm;
    case BuildingTypeId::BuildingIdGemsLab: return New<GemsFormState>(GemsTab::Activation);
    case BuildingTypeId::BuildingIdDragon: return FormType::DragonInfoForm;
    case BuildingTypeId::BuildingLightBarracksBooster:
    case BuildingTypeId::BuildingHeavyBarracksBooster:
    case BuildingTypeId::BuildingTankDepotBooster:
    case BuildingTypeId::BuildingLightAirfieldBooster:
        if (!Features()->TroopsLevels->Enabled) return {};
        return New<BattleExpState>(building);
    default: return {};
    }
}

/// Returns true if the building's own screen can already open before the first construction of the building is
/// finished.
bool CanOpenBeforeBuilding(int32_t typeId) {
    switch (typeId) {
    case BuildingTypeId::BuildingIdConsulate:
    case BuildingTypeId::BuildingIdCommandCenter:
    case BuildingTypeId::BuildingIdResearchCenter:
    case BuildingTypeId::BuildingIdBunker:
    case BuildingTypeId::BuildingIdHospital:
    case BuildingTypeId::BuildingIdMainHospital:
    case BuildingTypeId::BuildingIdDefenseCenter:
    case BuildingTypeId::BuildingIdLogisticsCenter:
    case BuildingTypeId::BuildingIdGeneralHeadquarters: return true;
    default: return false;
    }
}

bool HasContacts() { return Features()->UserContact->Enabled; }
void Open(const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); }
using RadarTab = RadarContext::Tab;

void OpenRadarTab(RadarTab tab) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdIndustrialRadar,
                                       {FormType::RadarForm, FormNavigation::OpenTab(tab)});
}

/// Shows the requirements for building the radar.
void OpenRadarBuilding() {
    FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(BuildingTypeId::BuildingIdIndustrialRadar));
}

}

/// Returns true if this type of building has its own screen, instead of the general screen for buildings.
bool FormManagerExtensions::HasCustomForm(int32_t typeId) {
    switch (typeId) {
    // For these buildings, the result is true even if GetCustomForm() returns no screen. It never returns the radar's
    // screen, because `IFormOpener` opens that one. It returns the boosters' screen only if the feature `TroopsLevels`
    // is enabled.
    case BuildingTypeId::BuildingIdIndustrialRadar:
    case BuildingTypeId::BuildingLightBarracksBooster:
    case BuildingTypeId::BuildingHeavyBarracksBooster:
    case BuildingTypeId::BuildingTankDepotBooster:
    case BuildingTypeId::BuildingLightAirfieldBooster: return true;
    default: return GetCustomForm(typeId, /*building=*/{}, /*hasAlliance=*/false).has_value();
    }
}

void FormManagerExtensions::OpenBuilding(const UserRef<SceneObject>& building, std::optional<int32_t> slotId) {
    AppViewModel::CallOnNextFrame([=] { OpenBuildingSync(building, slotId); }, "FormManagerExtensions.OpenBuilding");
}

/// Opens the building's own screen. Opens the general screen for buildings instead if the building has no screen of its
/// own, or if this screen can't open before the building is finished.
void FormManagerExtensions::OpenBuildingSync(const UserRef<SceneObject>& building, std::optional<int32_t> slotId) {
    int32_t typeId, level;
    bool hasAlliance;
    {  // release the player's state before the screen opens, because this takes long
        const auto user = AppModel::ReadUser();
        const auto& object = building.Get(user);
        typeId = object->TypeId;
        level = object->Level();
        hasAlliance = user.Alliance().HasAlliance();
    }
    const bool canOpenOwnScreen = level >= 1 || CanOpenBeforeBuilding(typeId);
    if (canOpenOwnScreen && typeId == BuildingTypeId::BuildingIdIndustrialRadar)
        return Service<IFormOpener>()->OpenRadarDefaultTab();
    const auto screen = canOpenOwnScreen ? GetCustomForm(typeId, building, hasAlliance) : std::nullopt;
    if (screen)
        AppViewModel::Forms()->OpenSync(*screen);
    else
        OpenInfo(building, slotId);
}

void FormManagerExtensions::OpenInfo(const UserRef<SceneObject>& building, std::optional<int32_t> slotId) {
    AppViewModel::Forms()->OpenSync(New<BuildingInfoState>(building, slotId));
}

void FormManagerExtensions::OpenObjectInfo(const Ref<const SceneObjectType>& type) {
    if (type->IsBuilding()) {
        const auto state = [&] {
            const auto user = AppModel::ReadUser();
            const auto own = user.Sector().GetBuildings(type->Id, /*minLevel=*/0).FindMax(&SceneObject::Level);
            return own ? New<BuildingInfoState>(UserRef(user, own))
                       : New<BuildingInfoState>(type, user.Sector().GetTargetSlot(type->Id));
        }();
        Open(state);
    } else if (type->IsTechnology()) {
        Open(New<TechInfoState>(type->Id, /*openPreviousAfterResearch=*/true));
    } else if (type->IsTroop()) {
        // Players can't own the guards of towers. So show them as foreign troops, without the player's technologies.
        const bool isTowerGuard =
            TroopsTypeId{type->Id} >= TroopsTypeId::TowerGuard1 && TroopsTypeId{type->Id} <= TroopsTypeId::TowerGuard6;
        Open(New<UnitInfoState>(type, UnitSource::NonBuyingSource,
                                isTowerGuard ? TroopsOwnerType::Foreign : TroopsOwnerType::Own));
    }
}

void FormManagerExtensions::OpenIfBuilt(int32_t typeId, const ToOpen<FormType>& screen) {
    if (FormsHelper::ValidateBuildingExistence(typeId)) AppViewModel::Forms()->Open(screen);
}

void FormManagerExtensions::OpenBank(const Ref<Object>& state) {
    const auto forms = AppViewModel::Forms();
    if (const auto current = forms->CurrentForm(); current && current->Type() == FormType::BankForm)
        forms->CloseForm(FormType::BankForm);
    forms->Open(FormType::BankForm, state);
}

void VantrelFormOpener::OpenPeriodicQuestsForm() { Open(FormType::PeriodicQuestsForm); }
void VantrelFormOpener::OpenPeriodicQuestsForm(int32_t questGroupId) {
    Open(New<PeriodicQuestsFormState>(questGroupId));
}
void VantrelFormOpener::OpenDailyQuestsForm(DailyQuestKind questsKind) { Open(New<DailyQuestsFormState>(questsKind)); }
void VantrelFormOpener::OpenDailyQuestsForm() { Open(FormType::DailyQuestsForm); }

/// Completes the tutorial quest that asks the player to look at the raid locations.
static void CompleteRaidsQuest(const UserReadGuard& user) {
    static constexpr int32_t RaidsQuest = 200144;
    const auto quest = user.Quests().GetStateByPrototype(RaidsQuest);
    const bool isOpen = quest && quest->StateId != QuestStateId::Completed;
    const auto completion = isOpen ? quest->Find(&QuestCompletion::ByClient) : nullptr;
    if (completion)
        QuestCompletionByClient::TryComplete(user, completion->Code, static_cast<int32_t>(completion->Param));
}

/// Opens the list of raid locations if the player has a radar. If the feature `UserContact` is enabled, this list is a
/// separate screen. Otherwise, it is a tab of the radar's screen.
void VantrelFormOpener::OpenRaidLocations() {
    const auto user = AppModel::ReadUser();
    if (!FormsHelper::CheckCanOpenRadar(user)) return;
    CompleteRaidsQuest(user);
    if (HasContacts())
        Open(FormType::RaidLocationsForm);
    else
        OpenRadarTab(RadarTab::RaidLocations);
}

void VantrelFormOpener::OpenFutureInfestations() { OpenRadarTab(RadarTab::FutureInfestations); }

void VantrelFormOpener::OpenRadarDefaultTab() {
    if (HasContacts())
        OpenRadarBuilding();
    else
        FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdIndustrialRadar, FormType::RadarForm);
}

void VantrelFormOpener::OpenDynamicMines() {
    if (HasContacts())
        Open(New<PvpContactsState>(PvpContactsTab::ResourceCaches));
    else
        OpenRadarTab(RadarTab::DynamicMines);
}

void VantrelFormOpener::OpenRadarBuildingInfoTab() {
    if (HasContacts())
        OpenRadarBuilding();
    else
        OpenRadarTab(RadarTab::BuildingInfo);
}

void VantrelFormOpener::OpenRadarForm(int32_t tabIndex) {
    switch (const RadarTab tab{tabIndex}) {
    case RadarTab::BuildingInfo: return OpenRadarBuildingInfoTab();
    case RadarTab::RaidLocations: return OpenRaidLocations();
    case RadarTab::DynamicMines: return OpenDynamicMines();
    default: OpenRadarTab(tab);
    }
}

}
