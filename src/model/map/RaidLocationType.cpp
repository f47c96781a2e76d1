/*
 * Maps the members of the raid location configuration to short keys and finds the next step of a
 * story. A key has to be unique only within its type: "i" stands for Id in one type and for StepId
 * in another.
 */
#include "model/map/RaidLocationType.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(RaidLocationType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(DetailDescription, "x"),
    FIELD(KindId, "k"),
    FIELD(PictureUrl, "p"),
    FIELD(SizeX, "sx"),
    FIELD(SizeY, "sy"))

VANTREL_TYPE(RaidLocationStoryTypeStep, Object,
    FIELD(StepId, "i"),
    FIELD(StoryId, "e"),
    FIELD(PictureUrl, "p"),
    FIELD(Name, "n"),
    FIELD(Intro, "r"),
    FIELD(IntroVoiceUrl, "u"),
    FIELD(Outro, "b"),
    FIELD(OutroVoiceUrl, "c"),
    FIELD(Description, "d"),
    FIELD(RaidLocationTypeIdAttacking, "a"),
    FIELD(RaidLocationTypeIdDefensive, "o"),
    FIELD(AttackingLocationBonus, "ab"),
    FIELD(DefensiveLocationBonus, "db"),
    FIELD(RaidLocationLevel, "v"),
    FIELD(StartLevel, "l"),
    FIELD(StartLevelB, "lb"),
    FIELD(Strength, "h"))

VANTREL_TYPE(RaidLocationStoryType, Object,
    FIELD(StoryId, "i"),
    FIELD(Steps, "s"),
    FIELD(RaidLocationTypes, "r"))

Ref<const RaidLocationStoryTypeStep> RaidLocationStoryType::GetNextStep(int32_t lastStepId) const {
    if (!Steps) return nullptr;
    // Takes the first match, so the steps must be sorted by ascending StepId. With steps 1, 2 and
    // 5, the step after 2 is 5, and 0 gives step 1.
    return Steps.FirstOrDefault([lastStepId](const auto& step) { return step->StepId > lastStepId; });
}

}
