#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NEventConstruction.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"

namespace vantrel {

namespace {

class NEventTechnologyFinished : public NEventConstruction {
public:
    NEventTechnologyFinished(const Ref<SceneObject>& technology, DateTime time)
        : NEventConstruction(technology, time), _technology(technology) {}

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<SceneObject> _technology;
};

}

Ref<INEvent> EventSources::Technologies(UserEditGuard& user, DateTime time) {
    const auto& center = user.RawGameData()->TechnologyCenter;
    const auto technology = center ? center->GetNextResearchedTechnology(user, time) : nullptr;
    return technology ? New<NEventTechnologyFinished>(technology, time) : nullptr;
}

/// Called when a research ends. Raises the level of the technology, gives the player experience, and counts the
/// research for quests. Then computes the player's bonuses again.
void NEventTechnologyFinished::PostProcess(UserEditGuard& user, DateTime fromTime) {
    NEventConstruction::PostProcess(user, fromTime);  // raises the level
    auto& construction = *_technology->ConstructionInfo;
    if (_technology->Type()) {
        const int32_t points = user.Experience().GetPoints(_technology, /*forNextLevel=*/false);
        user.Experience().AddPoints(points, /*addToTournament=*/true);
        user.Wisdom().AddPoints(points);
        user.Stats().ObjectFinished(*_technology);
        user.GlobalEvents().TechnologyFinished(*_technology);
    }
    // If the player has paid to finish the research at once, the command notifies the player.
    if (!construction.InstantFinish)
        user.Notifications().Enqueue(New<TechnologyResearchedNotification>(UserRef(user, _technology)), Time());
    construction.InstantFinish = false;

    QuestCompletionByTechnology::TryComplete(user, _technology->TypeId, construction.Level);
    const auto questSource = New<ComplexSource>();
    questSource->SceneObject = _technology;
    questSource->Count = 1;
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::LearnTechnologies, questSource);
    // The new bonuses can make other work faster, for example the training of troops. Its new finish time must be the
    // same as on the server. The server lets the bonuses start a little too early: at the time of the previous event
    // (`fromTime`), and not at the end of the research. So do the same here.
    user.ConstructionData()->UpdateAcceleration(user, fromTime);
    user.Technologies().TrySetMiningBonus();
    user.Researchers().TryUpdate();
    user.Technologies().OnChanged.Enqueue(_technology);
    user.Normalization().SetBuyingChanged();
}

}
