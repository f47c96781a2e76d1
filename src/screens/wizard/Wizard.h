#pragma once

#include "engine/nodes/Component.h"
#include "screens/wizard/WizardCondition.h"
#include "screens/wizard/WizardStepUIState.h"

namespace vantrel {

/// Ids of all tutorials. The server stores the ids of the completed ones. `Tutorial_11_Outro` is the last tutorial for
/// new players.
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

/// A step of a tutorial. It contains what is shown and the conditions for the next steps.
class WizardStep : public Object {
    VANTREL_OBJECT(WizardStep)
    int32_t Id = 0;  // index in `Wizard::Steps`
    Ref<WizardStepUIState> State = New<WizardStepUIState>();
    // While this step is active, these conditions end the whole tutorial. After `FinishCondition` the tutorial is
    // completed. After `CancelCondition` it can start again later.
    Ref<WizardCondition> CancelCondition;
    Ref<WizardCondition> FinishCondition;
    /// If `Conditions[i]` is fulfilled, the tutorial continues with step `NextSteps[i]`. The first fulfilled condition
    /// counts.
    List<Ref<WizardCondition>> Conditions;
    List<int32_t> NextSteps;

    bool IsActive() const noexcept { return _isActive; }
    void Activate();
    /// Ends the step, and closes the popup with its text. If the step has `NotClosePopupAfterStep`, the popup stays
    /// open for the next step. `forceClose` closes it in any case.
    void Deactivate(bool forceClose);
    /// If a condition is fulfilled, hides this step and returns the id of the next one.
    std::optional<int32_t> TryJumpToNextStep(const UserReadGuard& user, WizardCondition::IChecker& event);

    /// Returns the data for the popup. This is a copy of `State` that contains the localized text instead of its key.
    Ref<WizardStepUIState> CopyState() const;
    /// Returns the name of the step's voice recording, or "" if the step isn't active.
    String GetSoundTrackName() const;

    void ResetInternalStates();
    void ResetInternalFinishStates() { WizardCondition::ResetConditionStates(FinishCondition); }

private:
    bool _isActive = false;
};

/// A tutorial with its steps, and the conditions for its start and its end. Names in the code call it a wizard. The
/// tutorials are in the scene, below the node of the `WizardManager` that runs them.
class Wizard : public Component {
    VANTREL_OBJECT(Wizard)
    /// The unique id of a step is the id of the tutorial × 1000 + the id of the step. For example, 7002 is step 2 of
    /// tutorial 7.
    static constexpr int32_t UniqueIdShift = 1000;

    WizardKindId Id = WizardKindId::None;
    /// If true, this tutorial doesn't start automatically after the player has skipped any tutorial.
    bool AffectedByUserSkip = false;
    /// If true, the tutorial doesn't start a second time until the scene is loaded again.
    bool RemoveAfterStart = true;
    /// If true, events don't start the tutorial. Only `WizardManager::TryForceWizardStart` can start it.
    bool WithRemoteStart = false;
    /// If true, all conditions of the steps count as not fulfilled again after the end of the tutorial.
    bool ResetStatesAfterFinish = false;
    // Tutorials that count as completed when the player skips or completes this one.
    List<WizardKindId> WizardsWillCompleteBySkipCurrent;
    List<WizardKindId> WizardsWillCompleteByFinishCurrent;
    Ref<WizardCondition> StartCondition;
    /// Checked when the game starts. If it is fulfilled, the player doesn't need this tutorial any more.
    Ref<WizardCondition> FinishCondition;
    /// Cancels the tutorial if it runs without an active step. An active step has its own `CancelCondition`, which is
    /// checked instead.
    Ref<WizardCondition> CancelCondition;
    List<Ref<WizardStep>> Steps;
    // The tutorial can't start below the player level `ConstrainedByLevel`. From the level `LevelForAutoFinish` on, the
    // tutorial counts as completed. 0 means no limit.
    int32_t ConstrainedByLevel = 0;
    int32_t LevelForAutoFinish = 0;

    bool Running() const noexcept { return _isRunning; }
    // The active step, and the step that was active before it. Null if there is none.
    const Ref<WizardStep>& CurrentActiveStep() const noexcept { return _currentActiveStep; }
    const Ref<WizardStep>& LastActiveStep() const noexcept { return _lastActiveStep; }
    /// Returns -1 if no step is active.
    int32_t GetActiveStepUniqueId() const;
    bool IsResumePoint() const { return _currentActiveStep && _currentActiveStep->State->ResumePoint; }

    bool TryStart(const UserReadGuard& user, WizardCondition::IChecker& event, bool activate);
    /// Shows the first step.
    void Activate() { SetStep(Steps[0]); }
    /// Starts the tutorial at the step with this index, without checking any condition.
    void ForceStart(int32_t step);
    /// Ends the active step, and continues at the step with this index.
    void ForceStepSet(int32_t step);
    /// Activates the next step if a condition of the current one is fulfilled. Returns true in this case.
    bool CheckSteps(const UserReadGuard& user, WizardCondition::IChecker& event);

    bool IsFinishedByCondition(const UserReadGuard& user, WizardCondition::IChecker& event) const;
    bool TryFinish(const UserReadGuard& user, WizardCondition::IChecker& event);
    bool TryCancel(const UserReadGuard& user, WizardCondition::IChecker& event);
    /// Stops the tutorial. Returns false if it wasn't running.
    bool ForceCancel();
    void Stop();

    // An `All` condition remembers which of its children were already fulfilled. The next two functions clear this.

    /// Resets the conditions for the start and the end of the whole tutorial.
    void ResetWizardInitialConditions();
    /// Resets the conditions of all steps. Includes their `FinishCondition` only if `withFinish` is true.
    void ResetWizardInternalStates(bool withFinish);

private:
    void SetStep(const Ref<WizardStep>& step);

    Ref<WizardStep> _currentActiveStep;
    Ref<WizardStep> _lastActiveStep;
    bool _isRunning = false;
};

}
