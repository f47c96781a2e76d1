#include "model/heroes/GeneralCommands.h"

#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/GeneralRules.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ActivateGeneralInput, Object,
    FIELD(GeneralToActivate, "i"),
    FIELD(GeneralToDeactivate, "d"))

VANTREL_TYPE(FeedGeneralInput, Object,
    FIELD(PredatorId, "p"),
    FIELD(Victims, "v"))

VANTREL_TYPE(AwakenGeneralInput, Object,
    FIELD(PredatorId, "p"),
    FIELD(VictimId, "v"))

VANTREL_TYPE(ImproveGeneralSkillInput, Object,
    FIELD(GeneralId, "g"),
    FIELD(ItemId, "i"))

VANTREL_TYPE(ImproveGeneralSkillOutput, Object, FIELD(SkillLevels, "s"))

static Ref<const StaticGeneralsData> Configuration() { return StaticData::Current()->GeneralsData; }
static Ref<const GeneralTypeInfo> GetTypeInfo(const UserGeneralInfo& general) {
    return Configuration()->GetType(static_cast<int32_t>(general.TypeId));
}
static Ref<const GeneralRankInfo> GetRankInfo(const UserGeneralInfo& general) {
    return Configuration()->RankInfos[static_cast<int32_t>(general.Rank)];
}

/// Creates a command that activates a general in the base, deactivates one, or does both. An empty id means no general.
ActivateGeneralCmd::ActivateGeneralCmd(std::optional<int64_t> generalToActivate,
                                       std::optional<int64_t> generalToDeactivate)
    : UserEditCmd("ActivateGeneral", MakeInput<ActivateGeneralInput>([&](auto& input) {
                      input.GeneralToActivate = generalToActivate;
                      input.GeneralToDeactivate = generalToDeactivate;
                  })) {}

/// Checks if the player can activate the general `id`. Only one general of each type can be active, so an active
/// general of the same type prevents the activation. This doesn't hold for the general `replacedId`, because the player
/// deactivates this general in the same step.
static void RequireActivatable(const UserReadGuard& user, int64_t id, std::optional<int64_t> replacedId) {
    const auto general = GeneralRules::Require(user, id);
    const auto usage = GetTypeInfo(*general)->UsageInfo;
    // Generals of some types only help troops on the map, so they can't be active in the base.
    if (!usage || !usage->SectorUsage)
        throw ClientLogicException(ErrorCode::Generals_GeneralCannotPerformThisAction,
                                   "Invalid usage for this general type");
    GeneralRules::RequireAlive(*general);
    GeneralRules::RequireHome(user, general->Id);
    const auto blocksActivation = [&](int64_t activeId) {
        const auto active = user.Generals().Get(activeId);
        return active && active->TypeId == general->TypeId && activeId != replacedId;
    };
    if (user.Generals().ActiveGenerals().Any(blocksActivation))
        throw ClientLogicException(ErrorCode::Generals_InvalidGeneralPassed,
                                   "Generals of the same types cannot be activated!");
}

/// Checks if the player can activate one general, deactivate one, or do both in one step. Active generals stay in the
/// base and help it.
void ActivateGeneralCmd::Validate(const UserReadGuard& user, const Ref<ActivateGeneralInput>& input) {
    GeneralRules::RequireEnabled();
    GeneralRules::RequireCollection(user);
    GeneralRules::RequireHeadquarters(user);
    if (!input->GeneralToActivate && !input->GeneralToDeactivate)
        throw ClientLogicException(ErrorCode::Generals_GeneralCannotPerformThisAction, "Wrong input params!");
    if (input->GeneralToActivate) RequireActivatable(user, *input->GeneralToActivate, input->GeneralToDeactivate);
    if (input->GeneralToDeactivate &&
        !user.Generals().IsActive(GeneralRules::Require(user, *input->GeneralToDeactivate)->Id))
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found");
}

/// Activates and deactivates the generals before the server has answered. If both ids are given, the player replaces
/// one general by another.
void ActivateGeneralCmd::PreEdit(UserEditGuard& user, const Ref<ActivateGeneralInput>& input) {
    if (input->GeneralToActivate) {
        const auto general = user.Generals().Get(*input->GeneralToActivate);
        user.Generals().Activate(*general);
        AddUndo([general](UserEditGuard& user) { user.Generals().Deactivate(*general); });
    }
    if (input->GeneralToDeactivate) {
        const auto general = user.Generals().Get(*input->GeneralToDeactivate);
        user.Generals().Deactivate(*general);
        AddUndo([general](UserEditGuard& user) { user.Generals().Activate(*general); });
    }
}

void ActivateGeneralCmd::Finish(UserEditGuard& user, const Ref<ActivateGeneralInput>& input) {
    if (input->GeneralToActivate)
        user.Notifications().Enqueue(New<GeneralActivatedNotification>());
    else
        user.Notifications().Enqueue(New<GeneralDeactivatedNotification>());
}

/// Checks if the player can buy room for more generals. Each purchase has its own price, and after the last price the
/// player can't buy more.
void BuyNextSlotsCmd::Validate(const UserReadGuard& user) {
    GeneralRules::RequireEnabled();
    const auto& prices = Configuration()->GeneralCollectionSlotPrices;
    const int32_t bought = user.Generals().CollectionExtendedTimes();
    if (!prices || bought >= prices.Count())
        throw ClientLogicException(ErrorCode::Generals_AllSlotsAreOpenedAlready, "All slots bought");
    _payment.Require(user, prices[bought], "Not enough resources for slot");
}

void BuyNextSlotsCmd::PreEdit(UserEditGuard& user) {
    AddUndo(_payment.Pay(user));
    user.Generals().ExtendCollection(1);
    AddUndo([](UserEditGuard& user) { user.Generals().ExtendCollection(-1); });
}

static Ref<FeedGeneralInput> MakeFeedInput(int64_t predatorId, const List<int64_t>& victims) {
    return MakeInput<FeedGeneralInput>([&](auto& input) {
        input.PredatorId = predatorId;
        input.Victims = victims;
    });
}

/// The player can use up some generals, the "victims", to make another one stronger, the "predator". Checks that the
/// list of victims is valid, that all these generals are at home, and that the predator is alive. Returns the predator.
static Ref<UserGeneralInfo> RequirePredator(const UserReadGuard& user, const FeedGeneralInput& input) {
    GeneralRules::RequireEnabled();
    const auto& victims = input.Victims;
    if (victims.IsNullOrEmpty() || victims.Distinct().Count() != victims.Count() ||
        victims.Count() > Configuration()->MaxFeedingVictimsCount)
        throw ClientLogicException(ErrorCode::Generals_InvalidGeneralPassed, "Invalid parameters");
    GeneralRules::RequireHeadquarters(user);
    GeneralRules::RequireCollection(user);
    for (const int64_t id : victims) GeneralRules::RequireHome(user, id);
    GeneralRules::RequireHome(user, input.PredatorId);
    auto predator = GeneralRules::Require(user, input.PredatorId);
    GeneralRules::RequireAlive(*predator);
    return predator;
}

/// Returns the "victims", the generals who will be used up to make another one stronger. Throws if one of them is
/// missing or active, or if the "predator", the general who becomes stronger, is among them.
static List<Ref<UserGeneralInfo>> RequireVictims(const UserReadGuard& user, const FeedGeneralInput& input) {
    if (input.Victims.Contains(input.PredatorId))
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found");
    return input.Victims.Select([&](int64_t id) {
        const auto victim = GeneralRules::Require(user, id);
        GeneralRules::RequireInactive(user, id);
        return victim;
    });
}

static Action<UserEditGuard&> RemoveVictims(UserEditGuard& user, const List<int64_t>& ids) {
    const auto generals = ids.Select([&](int64_t id) { return user.Generals().Get(id); });
    for (const auto& general : generals) user.Generals().Remove(general);
    return [generals](UserEditGuard& user) {
        for (const auto& general : generals) user.Generals().Add(general);
    };
}

FeedGeneralCmd::FeedGeneralCmd(int64_t predatorId, const List<int64_t>& victims)
    : UserEditCmd("FeedGeneral", MakeFeedInput(predatorId, victims)) {}

/// Checks if a general, the "predator", can get experience by using up other generals, the "victims". The ranks of the
/// victims decide the price.
void FeedGeneralCmd::Validate(const UserReadGuard& user, const Ref<FeedGeneralInput>& input) {
    const auto predator = RequirePredator(user, *input);
    if (predator->Level == user.Generals().GetMaxLevel(*predator))
        throw ClientLogicException(ErrorCode::Generals_GeneralHasMaxLevel, "General is already of max level");
    const auto price = New<Resources>();
    for (const auto& victim : RequireVictims(user, *input)) price->Add(*GetRankInfo(*victim)->FeedingPrice);
    _payment.Require(user, price, "Not enough resources for feeding");
}

/// Takes the payment, removes the "victims", and gives their experience to the "predator", the general who becomes
/// stronger. If this general reaches the last level, AddExperience() can also give the player resources as a reward.
void FeedGeneralCmd::PreEdit(UserEditGuard& user, const Ref<FeedGeneralInput>& input) {
    const auto predator = user.Generals().Get(input->PredatorId);
    const double experience =
        input->Victims.Sum([&](int64_t id) { return GetRankInfo(*user.Generals().Get(id))->ExperienceGained; });
    // RemoveVictims() and Pay() make their changes now, and return the steps that undo them.
    AddUndo(RemoveVictims(user, input->Victims));
    AddUndo(_payment.Pay(user));
    const int32_t oldLevel = predator->Level;
    const double oldExperience = predator->Experience;
    const auto reward = user.Generals().AddExperience(*predator, experience);
    AddUndo([=](UserEditGuard& user) {
        predator->Level = oldLevel;
        predator->Experience = oldExperience;
        if (reward) user.Resources().Subtract(*reward);
    });
}

void FeedGeneralCmd::Finish(UserEditGuard& user, const Ref<FeedGeneralInput>&) {
    user.Notifications().Enqueue(New<GeneralFedNotification>());
}

RaiseGeneralRankCmd::RaiseGeneralRankCmd(int64_t predatorId, const List<int64_t>& victims)
    : UserEditCmd("RaiseGeneralInRank", MakeFeedInput(predatorId, victims)) {}

/// Checks if a general, the "predator", can get one more star, which is the next rank. The predator must have reached
/// the maximum level. This uses up other generals of the same rank, the "victims". For example, a predator with 3 stars
/// needs 3 victims with 3 stars.
void RaiseGeneralRankCmd::Validate(const UserReadGuard& user, const Ref<FeedGeneralInput>& input) {
    const auto predator = RequirePredator(user, *input);
    if (predator->Level != user.Generals().GetMaxLevel(*predator))
        throw ClientLogicException(ErrorCode::Generals_PredatorNeedsToBeMaxLevel, "Predator needs to be max level");
    if (predator->Rank == GeneralRank::SixStars)
        throw ClientLogicException(ErrorCode::Generals_PredatorAlreadyOfMaxRank, "Upgrate maximum reached");
    const auto victims = RequireVictims(user, *input);
    for (const auto& victim : victims) GeneralRules::RequireAlive(*victim);
    const auto starCount = static_cast<int32_t>(predator->Rank);
    if (victims.Count() < starCount)
        throw ClientLogicException(ErrorCode::Generals_GeneralNotFound, "General not found");
    if (victims.Any([&](const auto& victim) { return victim->Rank != predator->Rank; }))
        throw ClientLogicException(ErrorCode::Generals_WrongVictimRank, "Invalid parameters");
}

/// Gives a general, the "predator", one more star and removes the "victims", the generals who are used up for this. The
/// predator keeps the new star, but loses all levels and starts again at level 1.
void RaiseGeneralRankCmd::PreEdit(UserEditGuard& user, const Ref<FeedGeneralInput>& input) {
    // RemoveVictims() removes the generals now, and returns the step that undoes this.
    AddUndo(RemoveVictims(user, input->Victims));
    const auto predator = user.Generals().Get(input->PredatorId);
    AddUndo([=, rank = predator->Rank, level = predator->Level, oldLevel = predator->OldLevel(),
            experience = predator->Experience](UserEditGuard&) {
        predator->Rank = rank;
        predator->Level = level;
        predator->SetOldLevel(oldLevel);
        predator->Experience = experience;
    });
    predator->Rank = static_cast<GeneralRank>(static_cast<int32_t>(predator->Rank) + 1);
    predator->Level = 1;
    predator->SetOldLevel(1);  // prevents the screens from announcing a new level
    predator->Experience = 0;
}

/// Creates a command that awakens the general `predatorId`, which makes the general stronger. The general `victimId` is
/// used up for this.
AwakenGeneralCmd::AwakenGeneralCmd(int64_t predatorId, int64_t victimId)
    : UserEditCmd("AwakenGeneral", MakeInput<AwakenGeneralInput>([&](auto& input) {
                      input.PredatorId = predatorId;
                      input.VictimId = victimId;
                  })) {}

/// Checks if a general, the "predator", can be awakened. This makes the predator's skills stronger. It uses up another
/// general of the same type and rarity, the "victim".
void AwakenGeneralCmd::Validate(const UserReadGuard& user, const Ref<AwakenGeneralInput>& input) {
    GeneralRules::RequireEnabled();
    GeneralRules::RequireHeadquarters(user);
    GeneralRules::RequireCollection(user);
    GeneralRules::RequireHome(user, input->PredatorId);
    GeneralRules::RequireHome(user, input->VictimId);
    GeneralRules::RequireInactive(user, input->VictimId);
    const auto predator = GeneralRules::Require(user, input->PredatorId);
    const auto victim = GeneralRules::Require(user, input->VictimId);
    GeneralRules::RequireAlive(*predator);
    GeneralRules::RequireAlive(*victim);
    if (predator->AwakeningLevel >= Configuration()->MaxAwakeningLevel)
        throw ClientLogicException(ErrorCode::Generals_PredatorAlreadyOfMaxAwakeningLevel,
                                   "Max awakening level reached");
    if (predator == victim || predator->TypeId != victim->TypeId || predator->Rarity != victim->Rarity)
        throw ClientLogicException(ErrorCode::Generals_InvalidGeneralPassed, "Invalid rareness or type for awakening");
}

void AwakenGeneralCmd::PreEdit(UserEditGuard& user, const Ref<AwakenGeneralInput>& input) {
    AddUndo(RemoveVictims(user, {input->VictimId}));
    const auto predator = user.Generals().Get(input->PredatorId);
    AddUndo(Raise(*predator, &UserGeneralInfo::AwakeningLevel, 1));
}

/// Creates a command that uses an item to improve one of the general's skills.
ImproveGeneralSkillCmd::ImproveGeneralSkillCmd(int64_t generalId, BlackMarketItemId itemId)
    : UserEditCmd("ImproveGeneralSkill", MakeInput<ImproveGeneralSkillInput>([&](auto& input) {
                      input.GeneralId = generalId;
                      input.ItemId = itemId;
                  })) {}

/// Checks if an item can improve one of the general's skills. The server chooses the skill, so it is enough if one
/// skill can still be improved.
void ImproveGeneralSkillCmd::Validate(const UserReadGuard& user, const Ref<ImproveGeneralSkillInput>& input) {
    GeneralRules::RequireEnabled(ErrorCode::Generic_FunctionalityIsDisabled);
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->ItemId);
    if (!item || !item->GeneralSkillImprovementData)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item type is not correct");
    GeneralRules::RequireCollection(user);
    GeneralRules::RequireHeadquarters(user);
    const auto general = GeneralRules::Require(user, input->GeneralId);
    GeneralRules::RequireAlive(*general);
    GeneralRules::RequireHome(user, general->Id);
    const auto hasLastLevel = [&](int32_t skillId) {
        const int32_t level = user.Generals().GetSkillLevel(general->Id, static_cast<GeneralSkillTypeId>(skillId));
        return level >= Configuration()->MaxSkillPointsCanBeDistributed;
    };
    if (GetTypeInfo(*general)->SkillTypes.All(hasLastLevel))
        throw ClientLogicException(ErrorCode::Generals_SkillsImprovementLimitReached, "All skills improved");
    if (!user.BlackMarket().HasItems(item->Id))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Item is not found");
}

/// Stores the skill levels that the server has sent, and uses up the item. The server chooses the skill, so the client
/// changes nothing before the answer.
void ImproveGeneralSkillCmd::Edit(UserEditGuard& user, const Ref<ImproveGeneralSkillInput>& input,
                                  const Ref<ImproveGeneralSkillOutput>& output) {
    if (const auto general = user.Generals().Get(input->GeneralId)) general->SkillLevels = output->SkillLevels;
    user.BlackMarket().RemoveActiveItem(static_cast<int32_t>(input->ItemId), /*count=*/1);
    user.Generals().OnChanged.Enqueue();
}

}
