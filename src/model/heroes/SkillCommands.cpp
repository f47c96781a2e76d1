#include "model/heroes/SkillCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSkillData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ImproveSkillInput, Object, FIELD(SkillTypeId, "i"))

VANTREL_TYPE(ImproveSkillOutput, Object, FIELD(Skill, "s"))

VANTREL_TYPE(DiscardPointsInput, Object, FIELD(PointsBySkillTypeId, "i"))

VANTREL_TYPE(DiscardPointsOutput, Object, FIELD(Price, "p"))

VANTREL_TYPE(DiscardPointsByItemOutput, Object, FIELD(RemovedItem, "ri"))

static constexpr auto DiscardItem = static_cast<int32_t>(BlackMarketItemId::SkillPointsDiscard);

static bool HasStarted(const Skill& skill) {
    return skill.ConstructionInfo && skill.ConstructionInfo->ConstructionStartTime;
}

ImproveSkillCmd::ImproveSkillCmd(int32_t skillTypeId)
    : UserEditCmd("ImproveSkill", MakeInput<ImproveSkillInput>([&](auto& input) { input.SkillTypeId = skillTypeId; })) {
    EventCategory = vantrel::EventCategory::Skills;
}

/// A skill can require a level of another skill. Returns true if the player hasn't reached this level yet.
static bool IsMissing(const UserReadGuard& user, const RequiredSkill& required) {
    const auto skill = user.Skills().Get(required.SkillTypeId);
    return !skill || skill->Level() < required.RequiredLevel;
}

/// Checks if the player can research the next level of a skill. This costs a skill point. The player gets skill points
/// by reaching higher levels. Only one skill can be researched at a time. The first level of some skills requires other
/// skills.
void ImproveSkillCmd::Validate(const UserReadGuard& user, const Ref<ImproveSkillInput>& input) {
    const auto& skills = user.Skills();
    if (skills.Points() <= 0)
        throw ClientLogicException(ErrorCode::Skill_NotEnoughSkillPoints, "Not enough skill points to improve skill");
    if (skills.Get().Any([](const auto& each) { return HasStarted(*each); }))
        throw ClientLogicException(ErrorCode::Skill_SkillImprovementInProgress,
                                   "Skill improvement already in progress");
    const auto skill = skills.Get(input->SkillTypeId);
    const auto type = StaticData::Current()->SkillData->GetSkillType(input->SkillTypeId);
    if (!type) throw ClientLogicException(ErrorCode::Generic_InvalidObjectType, "Invalid skill type");
    const int32_t nextLevel = skill ? skill->Level() + 1 : 1;
    if (!type->GetLevelInfo(nextLevel))
        throw ClientLogicException(ErrorCode::Skill_MaximumLevelReached, "Skill maximum level reached");
    const bool needsOtherSkills = nextLevel == 1 && type->RequiredSkills;
    if (needsOtherSkills && type->RequiredSkills.Any([&](const auto& required) { return IsMissing(user, *required); }))
        throw ClientLogicException(ErrorCode::Skill_RequiredSkillMissing, "Required skill missing");
}

/// Spends a skill point and starts the research of the skill's next level. The player sees this at once, before the
/// server has answered. If the command fails, the undo steps restore the old state.
void ImproveSkillCmd::PreEdit(UserEditGuard& user, const Ref<ImproveSkillInput>& input) {
    AddUndo(Raise(user.Skills().Edit(), &UserSkillData::SkillPoints, -1));
    auto skill = user.Skills().Get(input->SkillTypeId);
    if (!skill) {
        // The player has never researched this skill, so add it with level 0.
        skill = New<Skill>();
        skill->TypeId = input->SkillTypeId;
        user.Skills().Add(skill);
        AddUndo([skill](UserEditGuard& user) { user.Skills().Remove(skill); });
    }
    auto& construction = skill->ConstructionInfo;
    if (!construction) construction = New<ConstructionObjInfo>();
    // The undo steps run in reverse order. So the step that notifies the screens is added first: it runs after Keep()
    // has restored the old state of the skill.
    AddUndo([skill](UserEditGuard& user) { user.Skills().OnChanged.Enqueue(skill); });
    AddUndo(Keep(*construction));
    const DateTime start = user.Normalization().Time();
    const int64_t seconds = skill->SkillType()->GetLevelInfo(construction->Level + 1)->ImprovementSeconds;
    construction->ConstructionStartTime = start;
    construction->ConstructionFinishTime =
        Normalizer::NormalizeTime(start + TimeSpan(seconds * TimeSpan::TicksPerSecond));
    user.Skills().OnChanged.Enqueue(skill);
}

/// Stores the skill with the finish time that the server has calculated for the research.
void ImproveSkillCmd::Edit(UserEditGuard& user, const Ref<ImproveSkillInput>& input,
                           const Ref<ImproveSkillOutput>& output) {
    const auto& received = output->Skill;
    if (!received) return;
    if (const auto skill = user.Skills().Get(input->SkillTypeId)) {
        skill->Update(user, received);
        user.Skills().OnChanged.Enqueue(skill);
    } else {
        user.Skills().Add(received);
    }
}

// Functions for both commands that discard points.

static Ref<DiscardPointsInput> MakeInput(const Dictionary<int32_t, int32_t>& points) {
    return MakeInput<DiscardPointsInput>([&](auto& input) { input.PointsBySkillTypeId = points; });
}

/// Throws if the player can't take these points out of the skills. A skill can't lose more points than it has levels.
/// It can't lose any points while its next level is being researched.
static void RequireDiscardable(const UserReadGuard& user, const DiscardPointsInput& input) {
    if (input.PointsBySkillTypeId.IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Skill_WrongPointsAmountToDiscard, "Empty discard list sent");
    for (const auto& [typeId, points] : input.PointsBySkillTypeId) {
        if (points < 1)
            throw ClientLogicException(ErrorCode::Skill_WrongPointsAmountToDiscard,
                                       "Zero or negative points to discard sent");
        const auto skill = user.Skills().Get(typeId);
        if (!skill) throw ClientLogicException(ErrorCode::Skill_SkillNotFound, Format("Skill {0} not found", typeId));
        if (HasStarted(*skill))
            throw ClientLogicException(ErrorCode::Skill_CouldNotDiscardPointsFromImprovingSkill,
                                       "Could not discard points from improving skill");
        if (skill->Level() < points)
            throw ClientLogicException(ErrorCode::Skill_WrongPointsAmountToDiscard,
                                       "Wrong points amount to discard passed");
    }
}

static constexpr int32_t OutOfSkills = 1, BackIntoSkills = -1;

/// Each level of a skill costs a point. If `sign` is `OutOfSkills`, lowers the levels of skills, and the player gets
/// the points back for other skills. If `sign` is `BackIntoSkills`, undoes this.
static void MovePoints(UserEditGuard& user, const Dictionary<int32_t, int32_t>& pointsBySkillTypeId, int32_t sign) {
    auto& data = user.Skills().Edit();
    for (const auto& [typeId, points] : pointsBySkillTypeId) {
        user.Skills().Get(typeId)->ConstructionInfo->Level -= sign * points;
        data.SkillPoints += sign * points;
    }
    data.PointDiscardsCount += sign;  // the price rises with this number
    // Some skills make training and research faster. So update the finish times of the work that has already started.
    user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
    user.Skills().OnDiscard.Enqueue();
}

/// Moves the points out of the skills and returns the undo step. The player can rob others only a limited number of
/// times. A used robbery becomes available again after some hours. Some skills raise the limit, so this time can change
/// when they lose points.
static Action<UserEditGuard&> Discard(UserEditGuard& user, const DiscardPointsInput& input) {
    const auto oldRobberyDate = user.Units().NextAvailableRobberyDate();
    const double oldRobberyCount = user.Experience().GetBonus(SkillEffectTypeId::AdditionalRobberyCount);
    MovePoints(user, input.PointsBySkillTypeId, OutOfSkills);
    // The limit is lower now, so the player may have all allowed robberies again. Then this removes the date, because
    // the player waits for no further robbery.
    if (user.Experience().GetBonus(SkillEffectTypeId::AdditionalRobberyCount) < oldRobberyCount)
        user.Units().RefreshNextAvailableRobberyDate();
    return [oldRobberyDate, points = input.PointsBySkillTypeId](UserEditGuard& user) {
        user.RawGameData()->WorldData->NextAvailableRobberyDate = oldRobberyDate;
        MovePoints(user, points, BackIntoSkills);
    };
}

DiscardPointsCmd::DiscardPointsCmd(const Dictionary<int32_t, int32_t>& pointsBySkillTypeId)
    : UserEditCmd("DiscardPoints", MakeInput(pointsBySkillTypeId)),
      _payment(FirebaseItemCategory::CreateAlliance) {  // the analytics expect this category
    EventCategory = vantrel::EventCategory::Skills;
}

void DiscardPointsCmd::Validate(const UserReadGuard& user, const Ref<DiscardPointsInput>& input) {
    _payment.Require(user, user.Skills().GetDiscardPrice(), "Not enough resources to pay for points discard");
    RequireDiscardable(user, *input);
}

void DiscardPointsCmd::PreEdit(UserEditGuard& user, const Ref<DiscardPointsInput>& input) {
    // Some skills make the training of troops faster. Without their points, the troops in training are finished later.
    // This undo step restores the old finish times.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    AddUndo(_payment.Pay(user));
    AddUndo(Discard(user, *input));
}

void DiscardPointsCmd::Edit(UserEditGuard& user, const Ref<DiscardPointsInput>&,
                            const Ref<DiscardPointsOutput>& output) {
    _payment.Settle(user, output->Price);
}

DiscardPointsByItemCmd::DiscardPointsByItemCmd(const Dictionary<int32_t, int32_t>& pointsBySkillTypeId)
    : UserEditCmd("DiscardPointsByItem", MakeInput(pointsBySkillTypeId)) {
    EventCategory = vantrel::EventCategory::Skills;
}

void DiscardPointsByItemCmd::Validate(const UserReadGuard& user, const Ref<DiscardPointsInput>& input) {
    _isFreeDiscard = user.Skills().PointDiscardsCount() == 0;
    if (!_isFreeDiscard && !user.BlackMarket().HasItems(DiscardItem))
        throw ClientLogicException(ErrorCode::Skill_NoDiscardItemFound, "You have no item for skill point discard");
    RequireDiscardable(user, *input);
}

/// Takes the points out of the skills, before the server has answered. This uses up an item, except for the first time,
/// which is free.
void DiscardPointsByItemCmd::PreEdit(UserEditGuard& user, const Ref<DiscardPointsInput>& input) {
    // Some skills make the training of troops faster. Without their points, the troops in training are finished later.
    // This undo step restores the old finish times.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    if (!_isFreeDiscard) {
        _usedItems = user.BlackMarket().RemoveActiveItem(DiscardItem, /*count=*/1);
        AddUndo([items = _usedItems](UserEditGuard& user) { user.BlackMarket().UndoRemoveItem(items); });
    }
    AddUndo(Discard(user, *input));
}

/// Corrects which item was used up. PreEdit() has removed an item before the server answered. The player can have
/// several such items with different expiry dates, and the server may have used up another one.
void DiscardPointsByItemCmd::Edit(UserEditGuard& user, const Ref<DiscardPointsInput>&,
                                  const Ref<DiscardPointsByItemOutput>& output) {
    const auto& removed = output->RemovedItem;
    if (!AreEqual(_usedItems ? _usedItems.First() : nullptr, removed)) {
        if (_usedItems) user.BlackMarket().UndoRemoveItem(_usedItems);
        if (removed) user.BlackMarket().RemoveActiveItem(*removed);
    }
}

void DiscardPointsByItemCmd::Finish(UserEditGuard& user, const Ref<DiscardPointsInput>&,
                                    const Ref<DiscardPointsByItemOutput>&) {
    if (!_isFreeDiscard)
        user.Notifications().Enqueue(
            New<BlackMarketItemActivatedNotification>(StaticData::Current()->BlackMarketData->GetType(DiscardItem)));
}

}
