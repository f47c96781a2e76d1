#pragma once

#include "engine/nodes/Component.h"
#include "screens/wizard/WizardCondition.h"
#include "screens/wizard/WizardStepUIState.h"

namespace vantrel {

/// Every tutorial by the number under which the server keeps the completed ones. `Tutorial_11_Outro` ends the lessons
/// of a new player.
VANTREL_ENUM(WizardKindId, int32_t, None = 0, Tutorial_01_BuildDropZone = 1, Tutorial_02_BuildMunitionsFactory = 2,
             Tutorial_03_BuildWellhead = 3, Tutorial_04_BuildSupplyDepot = 4, Recommended_ChooseOperative = 5,
             Tutorial_06_DiscoverFirstTech = 6, Tutorial_07_BuildBarracks = 7, Tutorial_08_TrainCommando = 8,
             Tutorial_09_AttackEngagementZone = 9, Tutorial_10_EquipOperative = 10, Tutorial_11_Outro = 11,
             Segmented_Dragon = 12, Segmented_Gems = 13, Segmented_CharacterGear = 14, Segmented_VIPStatus = 15,
             Segmented_Events_StandartTutorial = 16, Segmented_Events_StandartTutorialExtended = 17,
             Segmented_Events_TutorialWithMiltiplier = 18, Segmented_Events_ClanMission = 19, Segmented_Bunker = 20,
             Segmented_Hospital = 21, Segmented_Repositiories = 22, Segmented_Clan_Joining = 23,
             Segmented_Clan_InterfaceIntroduction = 24, Segmented_Clan_StatisticsView = 25, Segmented_Clan_Leader = 26,
             Segmented_Emitter_Simple = 27, Segmented_Emitter_Full = 28,
             Segmented_Emitter_AntigenDistributionRightsFull = 29, Segmented_ClanCity = 30,
             Segmented_ClanCity_Full = 31, Segmented_ClanCity_GovernanceRightsFull = 32, Feature_AdditionalWorker = 40,
             Feature_ClanFunctionality = 41, Feature_SessionChest = 42, Feature_Hospital = 43, Feature_DailyQuests = 44,
             Feature_Bunker = 45, Feature_StrategyTroops = 46, Feature_Events = 47, Feature_AdditionalDropZone1 = 48,
             Feature_AdditionalDropZone2 = 49, Feature_AdditionalMunitionFactory1 = 50,
             Feature_AdditionalMunitionFactory2 = 51, Feature_AdditionalWellhead1 = 52,
             Feature_AdditionalWellhead2 = 53, Feature_Helipad = 54, QuestionMark_VIP = 55, QuestionMark_Hospital = 56,
             QuestionMark_Bunker = 57, QuestionMark_InstallingGems = 58, QuestionMark_FusingGems = 59,
             QuestionMark_EventsForm = 60, QuestionMark_AllianceMission = 61, QuestionMark_SoloTournament = 62,
             QuestionMark_SoloWithMultiplier = 63, QuestionMark_InventoryGear = 64, QuestionMark_90DaysLoyalty = 65,
             QuestionMark_DailyQuests = 66, QuestionMark_ContractsByBlackCrystals = 67, QuestionMark_Repositories = 68,
             QuestionMark_BattleResult = 69, Segmented_Events_AllianceTournament = 70,
             Segmented_Emitter_AntigenDistributionRights = 71, Segmented_ClanCity_GovernanceRights = 72,
             QuestionMark_Pvp = 84, QuestionMark_PvpContacts = 85, GeneralsFirst = 86, GeneralsCraft = 87,
             GeneralsSummon = 88, GeneralsBattle = 89, GeneralsOutsideSector = 90)

/// A step of a tutorial: what is shown, and what leads on from it.
class WizardStep : public Object {
    VANTREL_OBJECT(WizardStep)
    int32_t Id = 0;  // its place among the steps
    Ref<WizardStepUIState> State = New<WizardStepUIState>();
    // These end the whole tutorial while it is at this step.
    Ref<WizardCondition> CancelCondition;
    Ref<WizardCondition> FinishCondition;
    /// The first that applies leads to the step of the same place in `NextSteps`.
    List<Ref<WizardCondition>> Conditions;
    List<int32_t> NextSteps;

    bool IsActive() const noexcept { return _isActive; }
    void Activate();
    /// The popup stays open where the step wants that, unless forced.
    void Deactivate(bool forceClose);
    /// Hides the step and tells the next one's id.
    std::optional<int32_t> TryJumpToNextStep(const UserReadGuard& user, WizardCondition::IChecker& event);

    /// With the text in the player's language.
    Ref<WizardStepUIState> CopyState() const;
    /// Empty while it isn't shown.
    String GetSounTrackName() const;

    void ResetInternalStates();
    void ResetInternalFinishStates() { WizardCondition::ResetConditionStates(FinishCondition); }

private:
    bool _isActive = false;
};

/// A tutorial: when it starts, its steps, and what it means for others. Those below the node of the `WizardManager` are
/// run by it.
class Wizard : public Component {
    VANTREL_OBJECT(Wizard)
    /// A step is known to everybody else as its tutorial's id × 1000 + its own.
    static constexpr int32_t UniqueIdShift = 1000;

    WizardKindId Id = WizardKindId::None;
    /// Doesn't start by itself any more once the player has skipped a tutorial.
    bool AffectedByUserSkip = false;
    /// Runs once as long as the scene is open.
    bool RemoveAfterStart = true;
    /// Doesn't start by itself during play.
    bool WithRemoteStart = false;
    bool ResetStatesAfterFinish = false;
    // Those that count as completed when the player skips this one, or together with it.
    List<WizardKindId> WizardsWillCompleteBySkipCurrent;
    List<WizardKindId> WizardsWillCompleteByFinishCurrent;
    Ref<WizardCondition> StartCondition;
    /// The player knows it all already. Looked at when the game starts.
    Ref<WizardCondition> FinishCondition;
    /// For when it runs without a step.
    Ref<WizardCondition> CancelCondition;
    List<Ref<WizardStep>> Steps;
    // Levels of the player; 0 for none.
    int32_t ConstrainedByLevel = 0;
    int32_t LevelForAutoFinish = 0;

    bool Running() const noexcept { return _isRunning; }
    // Absent when there is none.
    const Ref<WizardStep>& CurrentActiveStep() const noexcept { return _currentActiveStep; }
    const Ref<WizardStep>& LastActiveStep() const noexcept { return _lastActiveStep; }
    /// -1 without a step.
    int32_t GetActiveStepUniqueId() const;
    bool IsResumePoint() const { return _currentActiveStep && _currentActiveStep->State->ResumePoint; }

    bool TryStart(const UserReadGuard& user, WizardCondition::IChecker& event, bool activate);
    /// Shows the first step.
    void Activate() { SetStep(Steps[0]); }
    /// At the step in that place, without any condition.
    void ForceStart(int32_t step);
    void ForceStepSet(int32_t step);
    /// Goes on when the current step is done.
    bool CheckSteps(const UserReadGuard& user, WizardCondition::IChecker& event);

    bool IsFinishedByCondition(const UserReadGuard& user, WizardCondition::IChecker& event) const;
    bool TryFinish(const UserReadGuard& user, WizardCondition::IChecker& event);
    bool TryCancel(const UserReadGuard& user, WizardCondition::IChecker& event);
    /// False when it doesn't run.
    bool ForceCancel();
    void Stop();

    // Let go of what has applied so far: of its own conditions, and of those of its steps.
    void ResetWizardInitialConditions();
    void ResetWizardInternalStates(bool withFinish);

private:
    void SetStep(const Ref<WizardStep>& step);

    Ref<WizardStep> _currentActiveStep;
    Ref<WizardStep> _lastActiveStep;
    bool _isRunning = false;
};

}
