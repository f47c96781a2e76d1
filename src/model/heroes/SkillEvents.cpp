/*
 * Turns the end of a skill's research into an event for the player's game data.
 * `EventSources::Skills` looks for the next due skill and wraps it in an event. When that event is
 * processed, `PostProcess` raises the level first and then updates what depends on it: training
 * and research times, the robbery date, quests, notifications and screens.
 */
#include "model/army/UnitWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

namespace {

/// Happens when the research of a skill's next level is finished.
class NEventSkillFinished : public NEventOf<Skill> {
public:
    using NEventOf::NEventOf;

protected:
    /// Raises the skill's level and applies its effect. For example, a skill for faster training also changes when the
    /// troops in training are finished. Then notifies the quests, the player and the screens.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& construction = *Subject->ConstructionInfo;
        // The level has to rise first, because the robbery case below looks up the effect by
        // `construction.Level`. In the opposite order it would check the level that the player had
        // before.
        construction.FinishLevel();

        const auto type = Subject->SkillType();
        // A skill without a type is treated like one without an effect. Its level still rises, and
        // the quests and notifications below still run.
        switch (type ? type->EffectTypeId : SkillEffectTypeId::None) {
        case SkillEffectTypeId::TroopsTrainingSpeed:
        case SkillEffectTypeId::TechnologyResearchSpeed:
            user.ConstructionData()->UpdateAcceleration(user, Time());
            break;
        case SkillEffectTypeId::AdditionalRobberyCount:
            // A level without information or with an effect value of 0 adds no robberies, so the
            // date stays as it is.
            if (const auto level = type->GetLevelInfo(construction.Level); level && level->EffectValue != 0)
                user.Units().RefreshNextAvailableRobberyDate();
            break;
        default: break;
        }
        const auto questSource = New<ComplexSource>();
        questSource->Skill = Subject;
        QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::LearnSkills, questSource);
        user.GlobalEvents().SkillFinished(*Subject);
        user.Notifications().Enqueue(New<SkillResearchedNotification>(UserRef(user, Subject)));
        user.Skills().OnChanged.Enqueue(Subject);
    }
};

}

Ref<INEvent> EventSources::Skills(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->SkillData;
    // While the feature is off or the skill data is missing, this source gives no event, even if a
    // research is already due.
    if (!data || !Features()->SkillsEnabled) return nullptr;
    const auto skill = FindNextDueAndTime(user, data->Skills, &ConstructionObjInfo::FinishTimeOf<Skill>, time);
    return skill ? New<NEventSkillFinished>(skill, time) : nullptr;
}

}
