#pragma once

#include "screens/wizard/WizardManager.h"

namespace vantrel {

class IPopupState;
class QuestState;
class TroopsOrder;

/// The last event in the game that `WizardManager` has received. It checks the conditions of tutorials. The event is
/// described by numbers, which are compared with the parts of each condition.
///
/// There is one special event, the initial event. It is used when anything may have changed, for example at the start
/// of the game. It compares the conditions with the current state of the player, and not with a single change.
class WizardManager::Event final : public WizardCondition::IChecker {
public:
    /// The type of a condition, which is the first number in its `Parts`. Types that ask for a state, such as
    /// `HasQuest`, are fulfilled only during the initial event.
    VANTREL_NESTED_ENUM(ConditionType, int32_t, SceneObjectConstructed = 0, SceneObjectConstructionStarted = 1,
                        FormOpened = 2, FormClosed = 3, PopupOpened = 4, PopupClosed = 5, QuestOpened = 6,
                        QuestCompleted = 7, HasQuest = 8, ExplicitCall = 9, MapStateChanged = 10,
                        FormsChainChanged = 11, HasOpenedForm = 12, SceneLoaded = 13, HasFinishedWizard = 14,
                        ABTest = 15, BuildingLockedByLevel = 16, UserInAlliance = 17, UserHasLevel = 18,
                        UserHasRank = 19, HasConcreteOpenedForm = 20, TroopsQueueChanged = 21, ErrorOccurred = 22,
                        HasMovingUnits = 23, UserInTrialPeriod = 24, UserHasPermissions = 25, HasAliveMonster = 26,
                        HasConcreteOpenedPreviousForm = 27, HasGeneralsScrolls = 28, HasGeneral = 29,
                        ExplicitCheckFormOpened = 30, HasGeneralWithSectorUsage = 31, LastWizardStepId = 32,
                        HasGeneralsForAwakening = 33, HasGeneralsForRanking = 34, HasGeneralsLeveling = 35,
                        HasGeneralsForSkillUp = 36, GeneralsForRankingCount = 37, ClickQuestTransfer = 38,
                        HasConvertibleWorker = 39)

    // The following functions replace the last event by a new one.

    /// `sceneObject` is a building, a technology or an ability that has changed.
    void Make(const Ref<SceneObject>& sceneObject);
    void Make(const Ref<QuestState>& quest);
    void Make(const Link<IFormState>& form);
    void Make(const Link<IPopupState>& popup);
    void Make(const Ref<TroopsOrder>& order);
    void MakeInitial() { Begin(Kind::Initial); }
    /// Some steps have no event of their own, for example a tap on a certain button. The screen then calls this when
    /// the player has completed the step.
    void MakeExplicitCall() { Begin(Kind::ExplicitCall); }
    void MakeExplicitFormCheck(const Link<IFormState>& form);
    /// Call this with true when the player has opened the first screen over the scene, and with false when the last
    /// screen was closed.
    void MakeFormsChain(bool opened);
    void MakeMap(bool shown, bool towersMode);
    void MakeSceneLoaded() { Begin(Kind::Scene); }
    /// Call this when the player has seen an error message from the server.
    void MakeErrorState() { Begin(Kind::Error); }
    /// Call this when the player has tapped the button that leads to the goal of a quest.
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
    /// Returns the type of conditions that wait for a construction or research to start or to end.
    static int32_t GetConstructionType(bool isInProgress) {
        return static_cast<int32_t>(isInProgress ? ConditionType::SceneObjectConstructionStarted
                                                 : ConditionType::SceneObjectConstructed);
    }
    /// Fills `_states` with the numbers that describe the event. Leaves it empty if no condition can depend on the
    /// event.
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
    List<int32_t> _states = List<int32_t>::New();  // reused for all conditions
};

}
