#pragma once

#include "core/EventSubscriber.h"
#include "screens/wizard/Wizard.h"
#include "view/binding/families/CommandBindings.h"
#include "view/binding/families/NumericBindings.h"

namespace vantrel {

class RunningRoutine;

/// Points new players at the quest button for a while, when a quest of the tutorial is the next one to do.
class WizardQuestButtonIndicator : public Component {
    VANTREL_OBJECT(WizardQuestButtonIndicator)
    Link<SceneNode> Arrow;
    int32_t DelayInSeconds = 0;
    int32_t VisibilityDuration = 0;
    /// For players below this one.
    int32_t RestrictByUserLevel = 0;
    /// It shows even while these run.
    List<WizardKindId> IgnoredWizards;
    /// Prototypes of quests.
    List<int32_t> TutorialQuestsPrototypes;

protected:
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    bool CanRun() const;
    bool IsMeantFor(const UserReadGuard& user) const;
    Routine ShowForAWhile();
    void Stop();

    EventSubscriber _subscriber;
};

/// On the button of the quest that comes next, behind its `OnClickBinding`: where there is a tutorial for the quest, a
/// tap starts that. Once the tutorial doesn't start any more, the button does what it always does.
class RecommendedQuestsHelperBinding : public Implements<NumericBinding, ITakesPointerClick> {
    VANTREL_OBJECT(RecommendedQuestsHelperBinding)
    class WizardQuestPair : public Object {
        VANTREL_OBJECT(WizardQuestPair)
        WizardKindId WizardId = WizardKindId::None;
        int32_t QuestPrototype = 0;
        /// The button's own command works as well.
        bool AllowTransfer = false;
    };
    List<Ref<WizardQuestPair>> Items = List<Ref<WizardQuestPair>>::New();

    void OnPointerClick(PointerEvent& event) override;

protected:
    void ApplyNewValue(double value) override;

private:
    int32_t _prototype = 0;
};

}
