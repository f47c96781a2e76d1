#include "model/heroes/WisdomCommands.h"

#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(WisdomSkillInput, Object, nullptr, FIELD(SkillId, "i"))

static Ref<const StaticWisdomSkillsData> Configuration() { return StaticData::Current()->WisdomSkillsData; }

static Ref<WisdomSkillInput> MakeInput(int32_t id) {
    return MakeInput<WisdomSkillInput>([&](auto& input) { input.SkillId = id; });
}

/// Checks that the skill can be activated. Returns the wisdom level that it belongs to.
static int32_t RequireSkill(const UserReadGuard& user, int32_t id) {
    if (!Features()->WisdomSkills->Enabled) throw ClientLogicException("Wisdom skills are disabled");
    if (!Configuration() || !Configuration()->GetSkill(id)) throw ClientLogicException("Requested skill not found");
    if (user.Wisdom().IsSkillActive(id))
        throw ClientLogicException(ErrorCode::WisdomSkills_SkillIsAlreadyActive, "Skill is already activated");
    return Configuration()->GetSkillLevel(id);
}

static void RequirePreviousLevel(const UserReadGuard& user, int32_t level) {
    if (level > BuyWisdomSkillCmd::LastFreeLevel && !user.Wisdom().IsSkillLevelActive(level - 1))
        throw ClientLogicException(ErrorCode::WisdomSkills_PreviousSkillMustBeSelected,
                                   "Must select any previous wisdom level skill");
}

/// Updates what depends on the active skills. Call this after each change of them.
static void SkillsChanged(UserEditGuard& user) {
    user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
    user.Wisdom().OnChanged.Enqueue();
}

ActivateWisdomSkillCmd::ActivateWisdomSkillCmd(int32_t id) : UserEditCmd("ActivateWisdomSkill", MakeInput(id)) {}

void ActivateWisdomSkillCmd::Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) {
    const int32_t level = RequireSkill(user, input->SkillId);
    if (user.Wisdom().Level() < level)
        throw ClientLogicException(ErrorCode::WisdomSkills_WisdomLevelIsLow,
                                   "Wisdom level is less than required for requested skill");
    RequirePreviousLevel(user, level);
}

/// Activates one of the skills of a wisdom level. It replaces the skill of this level that was active before.
void ActivateWisdomSkillCmd::PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    OnUndo(ConstructionSteps::KeepTraining(user));
    const auto replacedSkills = user.Wisdom().RemoveSkillWithLevel(Configuration()->GetSkillLevel(input->SkillId));
    user.Wisdom().AddSkill(input->SkillId);
    OnUndo([replacedSkills, id = input->SkillId](UserEditGuard& user) {
        user.Wisdom().RemoveSkill(id);
        user.Wisdom().Edit().ActiveWisdomSkills.AddRange(replacedSkills);
        SkillsChanged(user);
    });
    SkillsChanged(user);
}

void ActivateWisdomSkillCmd::Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    user.Notifications().Enqueue(New<WisdomSkillActivatedNotification>(input->SkillId));
}

BuyWisdomSkillCmd::BuyWisdomSkillCmd(int32_t id)
    : UserEditCmd("BuyWisdomSkill", MakeInput(id)), _payment(FirebaseItemCategory::BuyWisdomSkill) {}

/// Checks if the player can buy a wisdom skill. Skills of a reached level are free, so the player only buys skills of
/// higher levels, or a second skill of one level.
void BuyWisdomSkillCmd::Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) {
    const int32_t level = RequireSkill(user, input->SkillId);
    const bool canBeSecond =
        Features()->WisdomSkills->SecondAbilityIsSaleable && user.Wisdom().IsSkillLevelActive(level);
    if (user.Wisdom().Level() >= level && !canBeSecond)
        throw ClientLogicException(ErrorCode::WisdomSkills_SkillIsAlreadyAvailable, "Skill is already available");
    RequirePreviousLevel(user, level);
    if (level <= LastFreeLevel && !canBeSecond)
        throw ClientLogicException(ErrorCode::WisdomSkills_SecondSkillLevelCantBeBought,
                                   "Second wisdom level cant be bought");
    const auto price =
        Resources::Scale(*Configuration()->GetLevel(level)->Price, (100 - Features()->WisdomSkills->Discount) / 100);
    _payment.Require(user, price->RoundAll(), "Not enough resources");
}

/// Takes the payment and adds the skill before the server has answered. Each function inside OnUndo() makes a change
/// now and returns the step that undoes it.
void BuyWisdomSkillCmd::PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    OnUndo(ConstructionSteps::KeepTraining(user));
    OnUndo(_payment.Pay(user));
    if (const int32_t level = Configuration()->GetSkillLevel(input->SkillId); user.Wisdom().Level() < level)
        OnUndo(Change(user.Wisdom().Edit(), &UserWisdomSkillsData::CurrentWisdomLevel, level));
    user.Wisdom().AddSkill(input->SkillId);
    OnUndo([id = input->SkillId](UserEditGuard& user) {
        user.Wisdom().RemoveSkill(id);
        SkillsChanged(user);
    });
    SkillsChanged(user);
}

void BuyWisdomSkillCmd::Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    user.Notifications().Enqueue(New<WisdomSkillActivatedNotification>(input->SkillId));
    _payment.Report();
}

}
