#pragma once

#include "screens/wizard/WizardManager.h"

namespace vantrel {

class IPopupState;
class QuestState;
class TroopsOrder;

/// The last change in the game that a `WizardManager` was told of. It answers the conditions of tutorials: for each it
/// tells what has happened in numbers, which are compared with those of the condition.
///
/// The initial event stands for whatever may have changed before: with it, conditions are compared with the player's
/// state as it is.
class WizardManager::Event final : public WizardCondition::IChecker {
public:
    /// The first part of a condition. Those of a state apply with the initial event only.
    VANTREL_NESTED_ENUM(ConditionType, int32_t, SceneObjectConstructed = 0, SceneObjectConstructionStarted = 1,
                        FormOpened = 2, FormClosed = 3, PopupOpened = 4, PopupClosed = 5, QuestOpened = 6,
                        QuestCompleted = 7, HasQuest = 8, ExplicitCall = 9, MapStateChanged = 10,
                        FormsChainChanged = 11, HasOpenedForm = 12, SceneLoaded = 13, HasFinishedWizard = 14,
                        ABTest = 15, BuildingLockedByLevel = 16, UserInAlliance = 17, UserHasLevel = 18,
                        UserHasRank = 19, HasConcreteOpenedForm = 20, TroopsQueueChanged = 21, ErrorOccurred = 22,
                        HasMovingUnits = 23, UserInTrialPeriod = 24, UserHasPermissions = 25, HasAliveMonster = 26,
                        HasConcreteOpenedPriviousForm = 27, HasGeneralsScrolls = 28, HasGeneral = 29,
                        ExplicitCheckFormOpened = 30, HasGeneralWithSectorUsage = 31, LastWizardStepId = 32,
                        HasGeneralsForAwakening = 33, HasGeneralsForRanking = 34, HasGeneralsLeveling = 35,
                        HasGeneralsForSkillup = 36, GeneralsForRankingCount = 37, ClickQuestTransfer = 38,
                        HasConvertibleWorker = 39)

    /// A building, technology or ability has changed.
    void Make(const Ref<SceneObject>& sceneObject);
    void Make(const Ref<QuestState>& quest);
    void Make(const Link<IFormState>& form);
    void Make(const Link<IPopupState>& popup);
    void Make(const Ref<TroopsOrder>& order);
    void MakeInitial() { Begin(Kind::Initial); }
    /// The current step is done.
    void MakeExplicitCall() { Begin(Kind::ExplicitCall); }
    void MakeExplicitFormCheck(const Link<IFormState>& form);
    /// The first screen was opened, or the last one closed.
    void MakeFormsChain(bool opened);
    void MakeMap(bool shown, bool towersMode);
    void MakeSceneLoaded() { Begin(Kind::Scene); }
    /// An error of the server was shown.
    void MakeErrorState() { Begin(Kind::Error); }
    /// The player follows a quest.
    void MakeClickTransfer() { Begin(Kind::ClickTransfer); }
    void Reset() { Begin(Kind::None); }

    bool Check(const UserReadGuard& user, const WizardCondition& condition) override;

private:
    enum class Kind : uint8_t {
        None,
        SceneObject,
        Quest,
        Form,
        Popup,
        Initial,
        ExplicitCall,
        FormsChain,
        Map,
        Scene,
        TroopsOrder,
        Error,
        ExplicitFormCheck,
        ClickTransfer
    };

    void Begin(Kind kind);
    void Add(std::initializer_list<int32_t> states);
    /// Fills `_states` with what has happened; with nothing when no condition waits for it.
    void Describe(const UserReadGuard& user);
    void DescribeForm(const UserReadGuard& user, ConditionType opened);
    void AddFormDetails(const UserReadGuard& user);

    bool CheckInitial(const UserReadGuard& user, const WizardCondition& condition);
    bool CheckSceneObject(const UserReadGuard& user, const WizardCondition& condition);
    bool CheckQuest(const UserReadGuard& user, const WizardCondition& condition);
    bool CheckGenerals(const UserReadGuard& user, const WizardCondition& condition);
    bool Matches(const WizardCondition& condition, std::initializer_list<int32_t> state);

    Kind _kind = Kind::None;
    Ref<SceneObject> _sceneObject;
    Ref<QuestState> _quest;
    Ref<TroopsOrder> _troopsOrder;
    Link<IFormState> _form;
    Link<IPopupState> _popup;
    bool _isOpened = false;
    bool _isTowersMode = false;
    List<int32_t> _states = List<int32_t>::New();  // one list for all conditions
};

}
