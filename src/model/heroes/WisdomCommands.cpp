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

VANTREL_TYPE(WisdomSkillInput, Object, FIELD(SkillId, "i"))

static Ref<const StaticWisdomSkillsData> Configuration() { return StaticData::Current()->WisdomSkillsData; }

static Ref<WisdomSkillInput> MakeInput(int32_t id) {
    return MakeInput<WisdomSkillInput>([&](auto& input) { input.SkillId = id; });
}

/// Returns the wisdom level that a skill belongs to. Throws if the skill doesn't exist or is already active, or if
/// wisdom skills are disabled.
static int32_t RequireSkill(const UserReadGuard& user, int32_t id) {
    if (!Features()->WisdomSkills->Enabled) throw ClientLogicException("Wisdom skills are disabled");
    if (!Configuration() || !Configuration()->GetSkill(id)) throw ClientLogicException("Requested skill not found");
    if (user.Wisdom().IsSkillActive(id))
        throw ClientLogicException(ErrorCode::WisdomSkills_SkillIsAlreadyActive, "Skill is already activated");
    return Configuration()->GetSkillLevel(id);
}

static void RequirePreviousLevel(const UserReadGuard& user, int32_t level) {
    if (level > BuyWisdomSkillCmd::LastLevelNotForSale && !user.Wisdom().IsSkillLevelActive(level - 1))
        throw ClientLogicException(ErrorCode::WisdomSkills_PreviousSkillMustBeSelected,
                                   "Must select any previous wisdom level skill");
}

/// Active wisdom skills can make construction and research faster. Updates the finish times of the work in progress,
/// and notifies the screens. Call this function after each change of the active skills.
static void UpdateAfterSkillChange(UserEditGuard& user) {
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

/// Activates a skill before the server has answered. Usually one skill of each wisdom level is active, but the player
/// can buy a second one. The new skill replaces all active skills of its level.
void ActivateWisdomSkillCmd::PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    // UpdateAfterSkillChange() computes the finish times of all work again, including the training of troops. This undo
    // step restores the old finish times of the training.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    const auto replacedSkills = user.Wisdom().RemoveSkillWithLevel(Configuration()->GetSkillLevel(input->SkillId));
    user.Wisdom().AddSkill(input->SkillId);
    AddUndo([replacedSkills, id = input->SkillId](UserEditGuard& user) {
        user.Wisdom().RemoveSkill(id);
        user.Wisdom().Edit().ActiveWisdomSkills.AddRange(replacedSkills);
        UpdateAfterSkillChange(user);
    });
    UpdateAfterSkillChange(user);
}

void ActivateWisdomSkillCmd::Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    user.Notifications().Enqueue(New<WisdomSkillActivatedNotification>(input->SkillId));
}

BuyWisdomSkillCmd::BuyWisdomSkillCmd(int32_t id)
    : UserEditCmd("BuyWisdomSkill", MakeInput(id)), _payment(FirebaseItemCategory::BuyWisdomSkill) {}

/// Checks if the player can buy a wisdom skill. After reaching a wisdom level, the player can activate one of its
/// skills for free. So the player only needs to pay for a second active skill of this level, if the settings allow one,
/// or for a skill of a higher level.
void BuyWisdomSkillCmd::Validate(const UserReadGuard& user, const Ref<WisdomSkillInput>& input) {
    const int32_t level = RequireSkill(user, input->SkillId);
    const bool isSecondOfLevel =
        Features()->WisdomSkills->SecondAbilityIsSaleable && user.Wisdom().IsSkillLevelActive(level);
    const bool isLevelReached = user.Wisdom().Level() >= level;
    if (isLevelReached && !isSecondOfLevel)
        throw ClientLogicException(ErrorCode::WisdomSkills_SkillIsAlreadyAvailable, "Skill is already available");
    RequirePreviousLevel(user, level);
    // Buying the first skill of a higher level also raises the player to that level. This isn't possible for the lowest
    // levels.
    if (!isSecondOfLevel && level <= LastLevelNotForSale)
        throw ClientLogicException(ErrorCode::WisdomSkills_SecondSkillLevelCantBeBought,
                                   "Second wisdom level cant be bought");
    const auto price =
        Resources::Scale(*Configuration()->GetLevel(level)->Price, (100 - Features()->WisdomSkills->Discount) / 100);
    _payment.Require(user, price->RoundAll(), "Not enough resources");
}

/// Takes the payment and adds the skill, before the server has answered. If the skill belongs to a higher wisdom level,
/// the player also reaches that level.
void BuyWisdomSkillCmd::PreEdit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    // UpdateAfterSkillChange() computes the finish times of all work again, including the training of troops. This undo
    // step restores the old finish times of the training.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    AddUndo(_payment.Pay(user));
    if (const int32_t level = Configuration()->GetSkillLevel(input->SkillId); user.Wisdom().Level() < level)
        AddUndo(Change(user.Wisdom().Edit(), &UserWisdomSkillsData::CurrentWisdomLevel, level));
    user.Wisdom().AddSkill(input->SkillId);
    AddUndo([id = input->SkillId](UserEditGuard& user) {
        user.Wisdom().RemoveSkill(id);
        UpdateAfterSkillChange(user);
    });
    UpdateAfterSkillChange(user);
}

void BuyWisdomSkillCmd::Edit(UserEditGuard& user, const Ref<WisdomSkillInput>& input) {
    user.Notifications().Enqueue(New<WisdomSkillActivatedNotification>(input->SkillId));
}

}
