#pragma once

#include "core/EventSubscriber.h"
#include "screens/wizard/Wizard.h"
#include "view/binding/CommandBindings.h"
#include "view/binding/NumericBindings.h"

namespace vantrel {

class RunningRoutine;

/// Points new players to the quest button for some time if the next quest belongs to the tutorial.
class WizardQuestButtonIndicator : public Component {
    VANTREL_OBJECT(WizardQuestButtonIndicator)
    Link<SceneNode> Arrow;
    int32_t DelayInSeconds = 0;
    int32_t VisibilityDuration = 0;
    /// The arrow is shown only to players below this level.
    int32_t RestrictByUserLevel = 0;
    /// The arrow is hidden during tutorials, except during the tutorials in this list.
    List<WizardKindId> IgnoredWizards;
    /// The prototype ids of the quests for which the arrow is shown.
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

/// Belongs to the button of the recommended quest. If there is a tutorial for this quest, a tap starts the tutorial
/// instead of the button's own command. If the tutorial can't start, the tap runs the button's own command after all.
/// In the template, the button's `OnClickBinding` must come first, because otherwise the command could run twice.
class RecommendedQuestsHelperBinding : public Implements<NumericBinding, IHandlesPointerClick> {
    VANTREL_OBJECT(RecommendedQuestsHelperBinding)
    class WizardQuestPair : public Object {
        VANTREL_OBJECT(WizardQuestPair)
        WizardKindId WizardId = WizardKindId::None;
        int32_t QuestPrototype = 0;
        /// If true, a tap on the button also runs the button's own command.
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
