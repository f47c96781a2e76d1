#include "screens/wizard/views/WizardFormHelp.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/Buyable.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/TournamentStates.h"
#include "screens/tournaments/TournamentHelper.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "services/text/Localized.h"
#include "view/shell/Form.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WizardFormHelper, Component, FIELD(Wizards), FIELD(Text))

namespace {

constexpr int32_t AnyTab = -1;

/// The help for a tab with a question mark. If `Key` is set, the question mark shows this text. Otherwise it starts the
/// tutorial with index `Wizard` in `WizardFormHelper::Wizards`.
struct FormHelp {
    FormType Form;
    int32_t Tab;
    int32_t Wizard;
    const char* Key = nullptr;
};

using enum FormType;
constexpr FormHelp Helps[] = {
    {DailyQuestsForm, AnyTab, 0},
    {EmbassyForm, 0, -1, "wizard-QuestionMark_Common-buildingInfoTab"},
    {EmbassyForm, 1, 0},
    {EmbassyForm, 2, -1, "wizard-QuestionMark_Embassy-createAlliance"},
    {EmbassyForm, 3, -1, "wizard-QuestionMark_Embassy-alliances"},
    {EmbassyForm, 4, -1, "wizard-QuestionMark_Embassy-combatSupport"},
    {EmbassyForm, 5, -1, "wizard-QuestionMark_Embassy-buildingSupport"},
    {EmbassyForm, 6, -1, "wizard-QuestionMark_CooperativeAttacksList-CommonInfo"},
    {BunkerForm, AnyTab, 0},
    {EmitterInfoForm, 0, 0},
    {EmitterInfoForm, 1, 1},
    {EmitterInfoForm, 2, 2},
    {EmitterInfoForm, 3, -1, "wizard-QuestionMark_BlackSite-serum"},
    {EmitterInfoForm, 4, -1, "wizard-QuestionMark_BlackSite-history"},
    {VipStatusForm, 0, 0},
    {VipStatusForm, 1, 1},
    {VipStatusForm, 2, 2},
    {HospitalForm, 0, -1, "wizard-QuestionMark_Common-buildingInfoTab"},
    {HospitalForm, 1, 0},
    {HospitalForm, 2, -1, "wizard-Segmented_Hospital-RestorationTabInformation"},
    {HospitalForm, 3, -1, "wizard-question-hospitalMassacre"},
    {HospitalForm, 4, -1, "wizard-question-hospitalInsurance"},
    {GemsForm, 0, -1, "wizard-QuestionMark_Common-buildingInfoTab"},
    {GemsForm, 1, 0},
    {GemsForm, 2, 1},
    {CurrentUserInfoForm, 0, 0},
    {CurrentUserInfoForm, 2, -1, "wizard-QuestionMark_UserInfo-profile"},
    {CurrentUserInfoForm, 3, -1, "wizard-QuestionMark_UserInfo-skillsTree"},
    {AllianceCityInfoForm, 0, 0},
    {AllianceCityInfoForm, 1, 1},
    {AllianceCityInfoForm, 2, 2},
    {AllianceCityInfoForm, 3, -1, "wizard-QuestionMark_AllianceCity-history"},
    {BattleExpForm, 0, -1, "wizard-QuestionMark_Common-buildingInfoTab"},
    {BattleExpForm, 1, 0},
    {CreateCooperativeAttackForm, AnyTab, 0},
    {JointAttackDetailsForm, AnyTab, 0},
    {PvpContactsForm, 0, 0},
    {PvpContactsForm, 1, 1},
    {PvpContactsForm, 2, 2},
    {PvpContactsForm, 3, -1, "wizard-question-pvpPeople"},
    {RaidLocationsForm, AnyTab, -1, "wizard-QuestionMark_Radar-raidLocations"},
};

/// Reads a number from the context of the screen. `path` contains the name of a property, or the names of nested
/// properties. Returns null if the context has no such property.
std::optional<int32_t> GetNumber(const Form& form, std::initializer_list<const char*> path) {
    if (!form.Context()->GetType().FindMember(*path.begin())) return std::nullopt;
    std::vector<PathStep> steps;
    for (const char* name : path) steps.push_back({name});
    const auto property = form.Context()->FindProperty(steps, nullptr);
    const auto* number = property.As<IntProperty>();
    return number ? std::optional(number->Value()) : std::nullopt;
}

/// Returns true if the player's level is too low for the building that this screen belongs to. The hospital's screen
/// belongs to two buildings: it is locked if the player can't build the main hospital yet, or has no ordinary hospital.
bool IsLocked(FormType form) {
    const auto user = AppModel::ReadUser();
    const auto isLocked = [&](int32_t typeId) {
        const auto building = user.Sector().GetBuildingByType(typeId, /*minLevel=*/0);
        // For an existing building, `LowUserLevel` is about its next level. So check only buildings that don't exist
        // yet.
        return building && building->Level() == 0 && building->Buyable().Status == BuyableStatus::LowUserLevel;
    };
    switch (form) {
    case EmbassyForm: return isLocked(BuildingTypeId::BuildingIdConsulate);
    case BunkerForm: return isLocked(BuildingTypeId::BuildingIdBunker);
    case GemsForm: return isLocked(BuildingTypeId::BuildingIdGemsLab);
    case HospitalForm:
        return isLocked(BuildingTypeId::BuildingIdMainHospital) ||
               !user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital, /*minLevel=*/0);
    default: return false;
    }
}

/// Shows an explanation in the assistant's popup. During a tutorial, shows it in a message box instead, because the
/// tutorial is using the assistant's popup.
void Explain(const String& text) {
    const auto manager = WizardManager::Instance();
    if (!manager) return;
    if (manager->HasActiveWizard()) return AppViewModel::Dialogs()->OpenMessageBox(text);
    const auto state = New<WizardStepUIState>();
    state->Text = text;
    state->LockUi = state->ShowFullShade = state->ShowGirl = state->ShowCloseButton = true;
    state->AnimationState = New<WizardAnimationState>();
    manager->Popup().Open(state);
}
void OpenWizardPopup(const char* key) { Explain(Localized(key)); }
}

/// Starts the tutorial with this index in `Wizards`. If there is none, shows a text about the screen instead.
void WizardFormHelper::StartWizard(int32_t index) const {
    const auto manager = WizardManager::Instance();
    if (!manager) return;
    if (!Wizards || index < 0 || index >= Wizards.Count() || Wizards[index] == WizardKindId::None)
        return ExplainForm();
    if (manager->TryForceWizardStart(Wizards[index]) || !manager->HasActiveWizard()) return;
    // The running tutorial can't be interrupted, so show only the text of the requested one.
    if (const auto requested = manager->FindNonFinished(Wizards[index]))
        OpenWizardPopup(requested->Steps[0]->State->Text.CStr());
}

/// Explains the open screen or tab after a tap on its question mark.
void WizardFormHelper::OnClick() const {
    const auto form = Node()->GetInParents<Form>();
    if (!form || !form->Context()) return;
    if (IsLocked(form->Type())) return vantrel::ShowMessage("wizard-QuestionMarks-LockedBuilding");
    const int32_t tab = GetNumber(*form, {"Tabs", "TabIndex"}).value_or(AnyTab);
    switch (form->Type()) {
    case TournamentForm: return ExplainTournament(*form, tab);
    case AllianceMissionForm: return ExplainMission(*form, tab);
    case BattleResultForm: {
        // Only battle reports have a tutorial. Reports about reinforcements have none.
        constexpr int32_t BattleReport = 0;  // a value of `ReportType`
        constexpr int32_t BattleTutorial = 0;  // an index in `Wizards`
        if (GetNumber(*form, {"ReportType"}) == BattleReport) StartWizard(BattleTutorial);
        return;
    }
    default: break;
    }
    for (const auto& help : Helps) {
        const bool isForTab = help.Tab == AnyTab || help.Tab == tab;
        if (help.Form != form->Type() || !isForTab) continue;
        return help.Key ? OpenWizardPopup(help.Key) : StartWizard(help.Wizard);
    }
    ExplainForm();
}

void WizardFormHelper::ExplainForm() const {
    if (!String::IsNullOrEmpty(Text)) return OpenWizardPopup(Text.CStr());
    const auto form = Node()->GetInParents<Form>();
    const auto context = form ? form->Context().As<FormContextBase>() : nullptr;
    if (context && !String::IsNullOrEmpty(context->HelpText)) Explain(context->HelpText);
}

/// Explains the open tab of a tournament. The first tab has a tutorial for each kind of tournament, and the others have
/// a text. After the end of the tournament, all tabs have the same text.
void WizardFormHelper::ExplainTournament(const Form& form, int32_t tab) const {
    const auto shown = form.CurrentContextState().As<TournamentFormState>();
    const auto user = AppModel::ReadUser();
    const auto state = shown ? shown->Tournament.Get(user) : nullptr;
    if (!state) return;
    if (state->StateId == QuestStateId::Completed) return OpenWizardPopup("wizard-QuestionMark_Tournament-outro");
    constexpr double NoMultiplier = 1;
    const bool hasMultiplier = TournamentHelper::GetMaxTournamentMultiplier(user, *state) != NoMultiplier;
    const bool isForAlliances =
        TournamentHelper::IsAllianceMarkerRequired(user.Quests().GetByPrototype(state->PrototypeId));
    if (tab == 0) {
        // Indexes in `Wizards`.
        constexpr int32_t SoloTournament = 0, TournamentWithMultiplier = 1, AllianceTournament = 2;
        if (hasMultiplier) return StartWizard(TournamentWithMultiplier);
        return StartWizard(isForAlliances ? AllianceTournament : SoloTournament);
    }
    static constexpr const char* Ratings[] = {"wizard-QuestionMark_Tournament-soloRankings",
                                              "wizard-QuestionMark_Tournament-allianceRankings",
                                              "wizard-QuestionMark_Tournament-allianceMembersRankings"};
    if (tab > 0 && tab <= 3) OpenWizardPopup(Ratings[tab - 1]);
}

/// Explains the open tab of the alliance's mission.
void WizardFormHelper::ExplainMission(const Form& form, int32_t tab) const {
    const auto shown = form.CurrentContextState().As<AllianceMissionFormState>();
    if (!shown) return;
    constexpr int32_t InfoTab = 0, RatingsTab = 1;
    if (tab == RatingsTab) return OpenWizardPopup("wizard-QuestionMark_AllianceMission-ratings");
    if (tab != InfoTab) return;
    const auto missions = AppModel::ReadUser().Alliance().Missions().GetAllianceMissions();
    const auto mission =
        missions.FirstOrDefault([&](const Ref<AllianceMission>& each) { return each->Id == shown->MissionId; });
    const bool isOver = mission && mission->MissionState == AllianceMissionState::Completed;
    OpenWizardPopup(isOver ? "wizard-QuestionMark_AllianceMission-outro"
                           : "wizard-QuestionMark_AllianceMission-description");
}

}
