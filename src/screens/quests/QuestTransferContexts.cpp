#include "screens/quests/QuestTransferContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(QuestTransferContext, QuestTransferBaseContext)
VANTREL_TYPE(VantrelQuestTransferContext, QuestTransferBaseContext)

namespace {

/// Each quest has a button that leads to the place where the player can do the quest. For the following quests, this
/// place depends on the prototype id, which is the id of the kind of quest.
struct TransferQuestId {
    // The player must construct a building. The tutorial wants it on a certain slot, so the button shows this slot.
    static constexpr int32_t BuildBank = 200106, BuildBanks = 200125, BuildWarehouse = 200105, BuildWarehouses = 200126,
                             BuildBarracks = 200108, BuildTurret = 200162, BuildImmortalsCerberus = 70637,
                             BuildImmortalsEarthshaker = 70638, BuildImmortalsDevastator = 70639,
                             ResourceDepot1 = 200104, ResourceDepot2 = 200156, ResourceDepot3 = 200181,
                             ColdStorageDepot1 = 200150, ColdStorageDepot2 = 200157, ColdStorageDepot3 = 200182,
                             Hospital3 = 200169, Hospital5 = 200183, Helipad = 70752, Hangar = 200261,
                             HydraulicsBay = 200259, ArmourDepot = 200260;
    // The button opens a certain screen.
    static constexpr int32_t CreateClan = 70758, EnterToClan = 200122, HirePegasus = 70720, HireInferno = 70721,
                             HireHero = 70722, HireFallen = 70723, HireReaper = 70745, HireHydra = 70746,
                             HireElephant = 70747, HireArchangel = 70748, HireKnight = 70749, ReviveTroops = 70757,
                             UpgradeWallsToLevel2 = 70792, UpgradeWallsToLevel3 = 70793, UpgradeWallsToLevel4 = 70794,
                             DismantleHeroItem = 216002, UpgradeHeroItem = 216003, BuildAnnex = 330000;
};

}

/// Stores the technology that the quest requires in `QuestsUtils::Hints`, so that the next screen can point to it.
/// Returns false if the player can research any technology for the quest. Only periodic quests (daily, weekly or
/// monthly) allow this.
static bool HintTechnology(const QuestState& state) {
    auto& hint = QuestsUtils::Hints().ResearchTypeId;
    if (const auto technology = state.Find(&QuestCompletion::ByTechnology)) {
        hint = technology->SotId;
    } else if (const auto drawing = state.Find(&QuestCompletion::ByDrawingOrTechnology)) {
        hint = StaticData::GetTechnologyId(drawing->DrawingId);
    } else if (const auto periodic = state.Find(&QuestCompletion::Periodic)) {
        hint = PeriodicQuestWrapper::GetRequiredTechnologyTypeId(*periodic);
        return hint.has_value();
    }
    return true;
}

static void OpenTechnologyTree() {
    AppViewModel::Forms()->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
}

/// Opens the screen of the technology that the quest requires. If the player can choose any technology, opens the
/// technology tree. For a few quests, only moves the camera to the research centre. When the player opens it, its
/// technology tree points at the required technology.
void QuestTransferContext::DoTechQuestAction(const QuestState& state) {
    if (!HintTechnology(state)) return OpenTechnologyTree();
    using enum TechnologyTypeId;
    static constexpr TechnologyTypeId FirstTechnologies[] = {Barracks, CyberDog, TradeGate, EmbrasureSystems};
    const auto technology = state.Find(&QuestCompletion::ByTechnology);
    // The player should learn the way to the technologies. So show only the research centre for the first technologies
    // of the game, and for those that require a drawing. The player collects a drawing in parts.
    const bool mustPlayerFindIt =
        technology
            ? technology->Level == 1 && std::ranges::count(FirstTechnologies, TechnologyTypeId{technology->SotId})
            : state.Find(&QuestCompletion::ByDrawingOrTechnology) != nullptr;
    if (!mustPlayerFindIt) return OpenRequiredTechnology();
    MoveToTargetBuilding(BuildingTypeId::BuildingIdResearchCenter);
}

/// Opens the screen of the troop type that the quest requires. If the player can choose any type, opens the shop for
/// troops. If the quest asks for a single simple soldier, only closes the screens. When the player opens the shop, it
/// points at the soldier.
void QuestTransferContext::DoTroopsQuestAction(const QuestState& state) {
    const auto troops = state.Find(&QuestCompletion::ByTroops);
    if (!troops && !state.Find(&QuestCompletion::Periodic)) return;
    auto& hint = QuestsUtils::Hints().QuestTroopTypeId;
    const bool isSingle = troops && troops->CountRequired == 1;
    const bool isFirstSoldier =
        isSingle &&
        (troops->TroopsTypeId == TroopsTypeId::InfantryUnit1 || troops->TroopsTypeId == TroopsTypeId::InfantryUnit2 ||
         troops->TroopsTypeId == TroopsTypeId::FutureInfantryUnit);
    if (isFirstSoldier) {
        hint = static_cast<int32_t>(troops->TroopsTypeId);  // the shop reads this
        return AppViewModel::Forms()->Close();
    }
    if (!_requiredType) return Open(FormType::UnitShopForm);  // any troop type is suitable
    if (troops) hint = _requiredType->Id;
    auto source = isSingle ? UnitSource::Quest : UnitSource::Default;  // `Quest` suggests training only one
    // Strategic troops can't be trained. Only the black market sells them.
    if (troops && _requiredType->TroopsInfo->IsStrategy()) source = UnitSource::BlackMarket;
    Open(New<UnitInfoState>(_requiredType, source, TroopsOwnerType::Own));
}

static void OpenDragon(DragonTab tab) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdDragon,
                                       {FormType::DragonInfoForm, FormNavigation::OpenTab(tab)});
}
void QuestTransferContext::DoDragonBattleAction() { OpenDragon(DragonTab::Battle); }
void QuestTransferContext::DoDragonInfoAction() { OpenDragon(DragonTab::Info); }

/// Each building stands on a numbered slot. Returns the slot where the tutorial wants the building of this quest, or
/// null if any slot is suitable.
static std::optional<int32_t> GetTutorialSlot(int32_t prototypeId) {
    constexpr int32_t FirstBank = 121, SecondBank = 108, FirstWarehouse = 120, SecondWarehouse = 118, Barracks = 109,
                      Turret = 1003, Immortals = 2004;
    switch (prototypeId) {
    case TransferQuestId::BuildBank: return FirstBank;
    case TransferQuestId::BuildBanks: return SecondBank;
    case TransferQuestId::BuildWarehouse: return FirstWarehouse;
    case TransferQuestId::BuildWarehouses: return SecondWarehouse;
    case TransferQuestId::BuildBarracks: return Barracks;
    case TransferQuestId::BuildTurret:
    case FeatureQuestId::BuyGunPromo: return Turret;
    case FluentQuestId::BuyImmortals:
    case FeatureQuestId::BuyImmortalsPromo:
    case TransferQuestId::BuildImmortalsCerberus:
    case TransferQuestId::BuildImmortalsEarthshaker:
    case TransferQuestId::BuildImmortalsDevastator: return Immortals;
    default: return {};
    }
}

/// Returns the slot where the tutorial wants the building of type `typeId`, or null if any slot is suitable. If this
/// slot is already taken, returns an empty slot instead.
std::optional<int32_t> QuestTransferContext::GetTargetSlot(const UserReadGuard& user, int32_t prototypeId,
                                                           int32_t typeId) {
    const auto slot = GetTutorialSlot(prototypeId);
    if (!slot) return {};
    const auto building = user.Sector().GetBuildingOnSlot(*slot);
    // The player may already be constructing the required building on this slot.
    const bool isRequiredOne = building && building->TypeId == typeId && building->InProgress();
    const bool isSuitable = !building || isRequiredOne;
    return isSuitable ? slot : user.Sector().GetTargetSlot(typeId);
}

/// Opens the hospital. If the player doesn't have one yet, opens the description of this building instead.
static void OpenHospital() {
    constexpr int32_t Hospital = BuildingTypeId::BuildingIdHospital;
    constexpr int32_t AnyLevel = 0;
    const auto user = AppModel::ReadUser();
    const UserRef building(user, user.Sector().GetBuildingByType(Hospital, AnyLevel));
    FormManagerExtensions::OpenIfBuilt(Hospital, New<HospitalFormState>(building));
}

/// The goal of most quests says which screen the player needs. This function opens the screen for the other quests,
/// which it knows by their prototype ids. Returns false if it doesn't know the quest.
bool QuestTransferBaseContext::OpenSpecific(int32_t prototypeId) {
    switch (prototypeId) {
    case FeatureQuestId::FbInviteFriendPrototypeId:
    case FeatureQuestId::ViralityAchievement:
    case FluentQuestId::CreateFacebookId: OpenInvitations(); return true;
    case FeatureQuestId::CreateAllianceCityPrototypeId:
    case FluentQuestId::SendResourcesToAllianceMate: Embassy::Open(EmbassyTab::AllianceInfo); return true;
    case TransferQuestId::CreateClan: Embassy::Open(EmbassyTab::CreateAlliance); return true;
    case TransferQuestId::EnterToClan: Embassy::Open(EmbassyTab::Alliances); return true;
    // The player can get the following troops only on the black market.
    case TransferQuestId::HirePegasus:
    case TransferQuestId::HireInferno:
    case TransferQuestId::HireHero:
    case TransferQuestId::HireFallen:
    case TransferQuestId::HireReaper:
    case TransferQuestId::HireHydra:
    case TransferQuestId::HireElephant:
    case TransferQuestId::HireArchangel:
    case TransferQuestId::HireKnight:
        Open({FormType::BlackMarketForm, New<BlackMarketState>(Categories::StrategyTroops)});
        return true;
    case TransferQuestId::ReviveTroops: OpenHospital(); return true;
    case TransferQuestId::UpgradeWallsToLevel2:
    case TransferQuestId::UpgradeWallsToLevel3:
    case TransferQuestId::UpgradeWallsToLevel4: {
        static constexpr int32_t WallSlot = 4000;
        const auto user = AppModel::ReadUser();
        const auto wall = user.Sector().GetBuildingOnSlot(WallSlot);
        if (!wall) return false;
        Open(New<BuildingInfoState>(UserRef(user, wall)));
        return true;
    }
    case FeatureQuestId::SelectWisdomSkillPrototypeId:
        OpenTab(FormType::CurrentUserInfoForm, FormTabs::Wisdom);
        return true;
    case FluentQuestId::LastTutorialQuest:  // wear an item
    case TransferQuestId::DismantleHeroItem:
    case TransferQuestId::UpgradeHeroItem: OpenTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems); return true;
    case FluentQuestId::ChangeName: OpenTab(FormType::CurrentUserInfoForm, FormTabs::HeroProfile); return true;
    case FluentQuestId::ChooseRace: Open(FormType::ChooseCharacterForm); return true;
    case FluentQuestId::CreateOrvandiId: OpenTab(FormType::SettingsForm, FormTabs::Account); return true;
    case BlackMarketQuestId::OpenChestQuestPrototypeId:
        OpenGems(GemsTab::Activation);
        return true;
    case BlackMarketQuestId::GemCraftQuestPrototypeId:
        OpenGems(GemsTab::Crafting);
        return true;
    case TransferQuestId::BuildAnnex:  // the first outpost
    case FeatureQuestId::WatchExternalBuildingsIntroVideoPrototypeId: OpenMap(); return true;
    default: return false;
    }
}

/// Returns the slots where the tutorial wants the building of this quest. The player should build on the first of them
/// that is empty. Returns an empty list if any slot is suitable.
static std::span<const int32_t> GetTutorialSlots(int32_t prototypeId) {
    static constexpr int32_t ResourceDepotSlots[] = {123, 122, 120}, ColdStorageSlots[] = {106, 129, 102},
                             HospitalSlots[] = {109, 40, 124, 39, 41}, HelipadSlot[] = {126}, HangarSlot[] = {105},
                             HydraulicsBaySlot[] = {125}, ArmourDepotSlot[] = {108}, TurretSlot[] = {1005},
                             RobotSlot[] = {2010};
    switch (prototypeId) {
    case TransferQuestId::ResourceDepot1:
    case TransferQuestId::ResourceDepot2:
    case TransferQuestId::ResourceDepot3: return ResourceDepotSlots;
    case TransferQuestId::ColdStorageDepot1:
    case TransferQuestId::ColdStorageDepot2:
    case TransferQuestId::ColdStorageDepot3: return ColdStorageSlots;
    case TransferQuestId::Hospital3:
    case TransferQuestId::Hospital5: return HospitalSlots;
    case TransferQuestId::Helipad: return HelipadSlot;
    case TransferQuestId::Hangar: return HangarSlot;
    case TransferQuestId::HydraulicsBay: return HydraulicsBaySlot;
    case TransferQuestId::ArmourDepot: return ArmourDepotSlot;
    case FluentQuestId::Fortification1: return TurretSlot;
    case FluentQuestId::BuyImmortals: return RobotSlot;
    default: return {};
    }
}

std::optional<int32_t> VantrelQuestTransferContext::GetTargetSlot(const UserReadGuard& user, int32_t prototypeId,
                                                                  int32_t) {
    for (const int32_t slot : GetTutorialSlots(prototypeId))
        if (user.Sector().SlotIsEmpty(slot)) return slot;
    return {};
}

void VantrelQuestTransferContext::DoTechQuestAction(const QuestState& state) {
    if (!HintTechnology(state)) return OpenTechnologyTree();
    AppViewModel::Forms()->Close();
    OpenRequiredTechnology();
}

/// Opens the shop for troops at the tab of the required troop type. Strategic troops can't be trained, so their quests
/// lead to the black market.
void VantrelQuestTransferContext::DoTroopsQuestAction(const QuestState& state) {
    const auto troops = state.Find(&QuestCompletion::ByTroops);
    const auto periodic = state.Find(&QuestCompletion::Periodic);
    if (!troops && !periodic) return;
    // Only periodic quests (daily, weekly or monthly) let the player choose the troop type. Any other quest without a
    // type leads to the black market too.
    if (!periodic && (!_requiredType || _requiredType->TroopsInfo->IsStrategy()))
        return Open({FormType::BlackMarketForm, New<BlackMarketState>(Categories::StrategyTroops)});
    auto group = TroopsGroupId::Infantry;
    if (_requiredType)
        group = _requiredType->TroopsInfo->GroupId;
    else if (periodic->QuestData && periodic->QuestData->Filter)
        group = periodic->QuestData->Filter->TroopsGroupId.value_or(group);
    if (_requiredType) QuestsUtils::Hints().QuestTroopTypeId = _requiredType->Id;
    const auto getTab = [group] {
        switch (group) {
        case TroopsGroupId::Armoured: return UnitShopTab::Armoured;
        case TroopsGroupId::Artillery: return UnitShopTab::Artillery;
        case TroopsGroupId::Aerospace: return UnitShopTab::Aerospace;
        default: return UnitShopTab::Infantry;
        }
    };
    OpenTab(FormType::UnitShopForm, getTab());
}

void VantrelQuestTransferContext::DoDragonBattleAction() { OpenTab(FormType::DragonInfoForm, DragonTab::Battle); }
void VantrelQuestTransferContext::DoDragonInfoAction() { Open(FormType::DragonInfoForm); }

/// Opens the list of the alliance's members, because the player can send caravans only to them. If the player has no
/// alliance, opens the list of all alliances.
void QuestTransferBaseContext::DoCaravansSentAction() {
    const auto allianceId = AppModel::ReadUser().Alliance().UserAllianceId();
    if (allianceId)
        Open(New<AllianceMembersState>(*allianceId));
    else
        Embassy::Open(EmbassyTab::Alliances);
}

/// Opens the map if the player has outposts, because they produce screws. Otherwise opens the shop for outposts.
void QuestTransferBaseContext::DoCollectScrewsAction() {
    if (!AppModel::ReadUser().ExternalBuildings().GetAllBuiltBuildings().IsNullOrEmpty())
        OpenMap();
    else
        BuildingShopContext::OpenOutposts();
}

}
