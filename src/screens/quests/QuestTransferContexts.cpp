#include "screens/quests/QuestTransferContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TroopsTypeInfo.h"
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
#include "model/sector/TroopsTypeId.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(QuestTransferContext, QuestTransferBaseContext,
    "Assets.Mobile.ViewModel.Base.Forms.Quests.QuestTransferContext")
VANTREL_TYPE(VantrelQuestTransferContext, QuestTransferBaseContext,
    "Assets.Mobile.ViewModel.Base.Forms.Quests.VantrelQuestTransferContext")

using Quests = QuestWrapperReadOnly;

enum class HeroTab : int32_t { Inventory = 0, Profile = 2, Wisdom = 3 };

/// Stores the required technology in `QuestsUtils::Hints`, so that the next screen can point at it. Returns false if
/// any technology is suitable.
static bool HintTechnology(const QuestState& state) {
    auto& hint = QuestsUtils::Hints().QuestTechTypeId;
    if (const auto technology = Quests::GetCompletionByTechnology(state)) {
        hint = technology->SotId;
    } else if (const auto drawing = Quests::GetCompletionByDrawingOrTechnology(state)) {
        hint = StaticData::GetTechnologyId(drawing->DrawingId);
    } else if (const auto periodic = Quests::GetCompletionPeriodic(state)) {
        hint = PeriodicQuestWrapperReadOnly::GetRequiredTechnologyTypeId(*periodic);
        return hint.has_value();
    }
    return true;
}

static void OpenTechnologyTree() {
    AppViewModel::Forms()->Open(FormType::ScientificCenterForm,
                                New<ScientificCenterState>(ScientificCenterTab::TechTree1));
}

/// Opens the technology that the quest requires.
void QuestTransferContext::DoTechQuestAction(const QuestState& state) {
    if (!HintTechnology(state)) return OpenTechnologyTree();
    using enum TechnologyTypeId;
    static constexpr TechnologyTypeId first[] = {Barracks, CyberDog, TradeGate, EmbrasureSystems};
    const auto technology = Quests::GetCompletionByTechnology(state);
    // New players should find these technologies themselves.
    const bool isToBeFound =
        technology ? technology->Level == 1 && std::ranges::count(first, TechnologyTypeId{technology->SotId})
                   : Quests::GetCompletionByDrawingOrTechnology(state) != nullptr;
    if (!isToBeFound) return OpenRequiredTechnology();
    MoveToTargetBuilding(BuildingTypeId::BuildingIdResearchCenter);
}

/// Opens the troop type that the quest requires, or the shop if any type counts.
void QuestTransferContext::DoTroopsQuestAction(const QuestState& state) {
    const auto troops = Quests::GetCompletionByTroops(state);
    if (!troops && !Quests::GetCompletionPeriodic(state)) return;
    auto& hint = QuestsUtils::Hints().QuestTroopTypeId;
    const bool isSingle = troops && troops->CountRequired == 1;
    if (isSingle &&
        (troops->TroopsTypeId == TroopsTypeId::InfantryUnit1 || troops->TroopsTypeId == TroopsTypeId::InfantryUnit2 ||
         troops->TroopsTypeId == TroopsTypeId::FutureInfantryUnit)) {
        hint = static_cast<int32_t>(troops->TroopsTypeId);
        return AppViewModel::Forms()->Close();
    }
    if (!_requiredSot) return Open(FormType::UnitShopForm);  // any troop type is suitable
    if (troops) hint = _requiredSot->Id;
    const auto source = troops && _requiredSot->TroopsInfo->IsStrategy() ? UnitSource::BlackMarket
                        : isSingle                                       ? UnitSource::Quest
                                                                         : UnitSource::Default;
    Open(FormType::UnitInfoForm, New<UnitInfoState>(_requiredSot, source, TroopsOwnerType::Own));
}

static void OpenDragon(DragonTab tab) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdDragon, FormType::DragonInfoForm,
                                       FormNavigation::OpenTab(static_cast<int32_t>(tab)));
}
void QuestTransferContext::DoDragonBattleAction() { OpenDragon(DragonTab::Battle); }
void QuestTransferContext::DoDragonInfoAction() { OpenDragon(DragonTab::Info); }

/// Returns the slot where the tutorial wants the building.
static std::optional<int32_t> GetTutorialSlot(int32_t prototypeId) {
    switch (prototypeId) {
        case 200106: return 121;  // the first bank
        case 200125: return 108;
        case 200105: return 120;  // the first warehouse
        case 200126: return 118;
        case 200108: return 109;  // barracks
        case 200162:
        case FeatureQuestId::BuyGunPromo: return 1003;
        case FluentQuestId::BuyImmortals:
        case FeatureQuestId::BuyImmortalsPromo:
        case 70637:
        case 70638:
        case 70639: return 2004;
        default: return {};
    }
}

/// Returns the place on which the required building should stand. The tutorial wants some buildings on certain places.
std::optional<int32_t> QuestTransferContext::GetTargetSlot(const UserReadGuard& user, int32_t prototypeId,
                                                           int32_t typeId) {
    const auto slot = GetTutorialSlot(prototypeId);
    if (!slot) return {};
    const auto building = user.Sector().GetBuildingOnSlot(*slot);
    const bool isMeant = !building || (building->TypeId == typeId && building->InProgress());
    return isMeant ? slot : user.Sector().GetTargetSlot(typeId);
}

static void OpenHospital() {
    constexpr int32_t Hospital = BuildingTypeId::BuildingIdHospital;
    UserRef<SceneObject> building;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        building.Set(user, user.Sector().GetBuildingByType(Hospital, 0));
    }
    FormManagerExtensions::OpenIfBuilt(Hospital, FormType::HospitalForm,
                                       FormNavigation::OpenWithState(New<HospitalFormState>(building)));
}

/// Opens the screen for quests that need special treatment. Returns false for all others.
bool QuestTransferBaseContext::OpenSpecific(int32_t prototypeId) {
    switch (prototypeId) {
        case FeatureQuestId::FbInviteFriendPrototypeId:
        case FeatureQuestId::ViralityAchievement:
        case FluentQuestId::CreateFacebookId: OpenInvitations(); return true;
        case FeatureQuestId::CreateAllianceCityPrototypeId:
        case FluentQuestId::SendResourcesToAllianceMate: Embassy::Open(EmbassyTab::AllianceInfo); return true;
        case 70758: Embassy::Open(EmbassyTab::CreateAlliance); return true;
        case 200122: Embassy::Open(EmbassyTab::Alliances); return true;
        // These troops are available only on the black market.
        case 70720:
        case 70721:
        case 70722:
        case 70723:
        case 70745:
        case 70746:
        case 70747:
        case 70748:
        case 70749: Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::StrategyTroops)); return true;
        case 70757: OpenHospital(); return true;
        // These are about levels of the wall.
        case 70792:
        case 70793:
        case 70794: {
            static constexpr int32_t wallSlot = 4000;
            const auto user = AppModel::ReadUserOrUseCurrent();
            const auto wall = user.Sector().GetBuildingOnSlot(wallSlot);
            if (!wall) return false;
            Open(FormType::BuildingInfoForm, New<BuildingInfoState>(UserRef(user, wall)));
            return true;
        }
        case FeatureQuestId::SelectWisdomSkillPrototypeId:
            OpenTab(FormType::CurrentUserInfoForm, HeroTab::Wisdom);
            return true;
        case FluentQuestId::LastTutorialQuest:  // wear an item
        case 216002:
        case 216003: OpenTab(FormType::CurrentUserInfoForm, HeroTab::Inventory); return true;
        case FluentQuestId::ChangeName: OpenTab(FormType::CurrentUserInfoForm, HeroTab::Profile); return true;
        case FluentQuestId::ChooseRace: Open(FormType::ChooseCharacterForm); return true;
        case FluentQuestId::CreateOrvandiId: OpenTab(FormType::SettingsForm, 2); return true;
        case BlackMarketQuestId::OpenChestQuestPrototypeId:
            OpenGems(GemsTab::Activation);
            return true;
        case BlackMarketQuestId::GemCraftQuestPrototypeId:
            OpenGems(GemsTab::Crafting);
            return true;
        case 330000:  // the first outpost
        case FeatureQuestId::WatchExternalBuildingsIntroVideoPrototypeId: OpenMap(); return true;
        default: return false;
    }
}

/// Returns the slots where the tutorial wants the building. The first free one is used.
static std::span<const int32_t> GetTutorialSlots(int32_t prototypeId) {
    static constexpr int32_t resourceDepots[] = {123, 122, 120}, coldStorages[] = {106, 129, 102},
                             hospitals[] = {109, 40, 124, 39, 41}, helipad[] = {126}, hangar[] = {105},
                             hydraulicsBay[] = {125}, armorDepot[] = {108}, turret[] = {1005}, robot[] = {2010};
    switch (prototypeId) {
        case 200104:
        case 200156:
        case 200181: return resourceDepots;
        case 200150:
        case 200157:
        case 200182: return coldStorages;
        case 200169:
        case 200183: return hospitals;
        case 70752: return helipad;
        case 200261: return hangar;
        case 200259: return hydraulicsBay;
        case 200260: return armorDepot;
        case FluentQuestId::Fortification1: return turret;
        case FluentQuestId::BuyImmortals: return robot;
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

/// Opens the shop tab that sells the troops that the quest requires.
void VantrelQuestTransferContext::DoTroopsQuestAction(const QuestState& state) {
    const auto troops = Quests::GetCompletionByTroops(state);
    const auto periodic = Quests::GetCompletionPeriodic(state);
    if (!troops && !periodic) return;
    if (!periodic && (!_requiredSot || _requiredSot->TroopsInfo->IsStrategy()))
        return Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::StrategyTroops));
    auto group = TroopsGroupId::Infantry;
    if (_requiredSot)
        group = _requiredSot->TroopsInfo->GroupId;
    else if (periodic->QuestData && periodic->QuestData->Filter)
        group = periodic->QuestData->Filter->TroopsGroupId.value_or(group);
    if (_requiredSot) QuestsUtils::Hints().QuestTroopTypeId = _requiredSot->Id;
    const int32_t tab = group == TroopsGroupId::Artillery   ? 2
                        : group == TroopsGroupId::Armoured  ? 1
                        : group == TroopsGroupId::Aerospace ? 3
                                                            : 0;
    OpenTab(FormType::UnitShopForm, tab);
}

void VantrelQuestTransferContext::DoDragonBattleAction() { OpenTab(FormType::DragonInfoForm, DragonTab::Battle); }
void VantrelQuestTransferContext::DoDragonInfoAction() { Open(FormType::DragonInfoForm); }

/// Opens the members of the alliance, because caravans go to allies.
void QuestTransferBaseContext::DoCaravansSentAction() {
    const auto allianceId = AppModel::ReadUserOrUseCurrent().Alliance().UserAllianceId();
    if (allianceId)
        Open(FormType::AllianceMembersForm, New<AllianceMembersState>(*allianceId));
    else
        Embassy::Open(EmbassyTab::Alliances);
}

void QuestTransferBaseContext::DoCollectScrewsAction() {
    if (!AppModel::ReadUserOrUseCurrent().ExternalBuildings().GetAllBuiltBuildings().IsNullOrEmpty())
        OpenMap();
    else
        OpenShopForOutside();
}

}
