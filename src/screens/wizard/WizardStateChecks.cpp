#include <algorithm>

#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/DemoUserManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/AbTestManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/forms/MarketStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/wizard/WizardEvent.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

/// \file
/// Checks conditions during the initial event. They are compared with the current state of the player.

namespace vantrel {

using Event = WizardManager::Event;

template <class T>
static constexpr int32_t Number(T value) noexcept {
    return static_cast<int32_t>(value);
}

/// Checks a condition about the current state of the game, for example the player's level or an open screen.
bool Event::CheckInitial(const UserReadGuard& user, const WizardCondition& condition) {
    using enum ConditionType;
    const int32_t type = condition.Type(), subject = condition.GetSuitableValue();
    const auto is = [&](int32_t value) { return Matches(condition, {type, value}); };
    const auto typeOf = [](const Link<IFormState>& form) { return form ? Number(form->Type()) : 0; };
    switch (ConditionType{type}) {
    case SceneObjectConstructed:
    case SceneObjectConstructionStarted: return CheckSceneObject(user, condition);
    case HasQuest: return CheckQuest(user, condition);
    case HasOpenedForm: return is(static_cast<bool>(AppViewModel::Forms()->CurrentForm()));
    case HasFinishedWizard: {
        const auto& wizards = user.RawGameData()->QuestData->WizardData;
        return wizards && wizards->CompletedWizards && wizards->CompletedWizards.Any(is);
    }
    case ABTest:
        return std::ranges::any_of(EnumTableOf<AbTestGroupId>().members, [&](const EnumTable::Member& member) {
            const auto group = static_cast<int32_t>(member.value);
            return Matches(condition, {type, AppModel::AbTest().IsUserInGroup(group), group});
        });
    case BuildingLockedByLevel: {
        const auto building = user.Sector().GetBuildingByType(subject, /*minLevel=*/0);
        return building &&
               Matches(condition, {type, building->TypeId, building->Buyable().Status == BuyableStatus::LowUserLevel});
    }
    case UserInAlliance: return is(user.Alliance().HasAlliance());
    case UserHasLevel: return is(user.Experience().Level());
    case UserHasRank: {
        const auto rank = user.Alliance().UserRankId();
        return is(rank ? Number(*rank) : -1);
    }
    case HasConcreteOpenedForm: return is(typeOf(AppViewModel::Forms()->CurrentForm()));
    case HasConcreteOpenedPreviousForm: return is(typeOf(AppViewModel::Forms()->PreviousForm()));
    case HasMovingUnits: {
        const auto marches = user.Units().Get().Where([](const Ref<Unit>& unit) {
            static const auto isMeant = UnitIs::ThisUser && UnitIs::Moving && UnitIs::TroopsPayload &&
                                        !UnitIs::InCooperativeAttack() && !UnitIs::Intelligence &&
                                        !UnitIs::WithOrder(TroopsOrderId::Bunker);
            return isMeant(unit) && unit->TargetUserId != AppModel::UserId() &&
                   unit->TargetUserId != AppModel::DemoUser().UserId;
        });
        const bool goesToRaid = marches.Any(UnitIs::TargetedToRaidLocation);
        return Matches(condition, {type, marches.Count() > 0, goesToRaid});
    }
    case UserInTrialPeriod: return is(user.Alliance().UserIsTrial());
    case UserHasPermissions:
        return user.Alliance().HasAlliance() &&
               Matches(condition,
                       {type, subject, user.Alliance().Permissions().HasPermission(AlliancePermissionType{subject})});
    case HasConvertibleWorker:
        return is(user.Workers().Workers().Any(
            [](const Ref<WorkerInfo>& worker) { return worker->State == WorkerState::Ready && !worker->IsUpgraded; }));
    case HasAliveMonster:
    case HasGeneralsScrolls:
    case HasGeneral:
    case HasGeneralWithSectorUsage:
    case LastWizardStepId:
    case HasGeneralsForAwakening:
    case HasGeneralsForRanking:
    case HasGeneralsLeveling:
    case HasGeneralsForSkillUp:
    case GeneralsForRankingCount: return CheckGenerals(user, condition);
    default: return false;  // a condition about an event, not about a state
    }
}

/// Checks a condition about a construction or research. The id in the condition can belong to a building, a technology
/// or an ability of the dragon. The condition doesn't say which, so all are checked.
bool Event::CheckSceneObject(const UserReadGuard& user, const WizardCondition& condition) {
    const int32_t typeId = condition.GetSuitableValue();
    const auto matches = [&](const SceneObject& object) {
        return Matches(condition, {GetConstructionType(object.InProgress()), object.TypeId, object.Level()});
    };
    const auto building = user.Sector().GetBuildingByType(typeId, /*minLevel=*/0);
    if (building && matches(*building)) return true;
    const auto technology = user.Technologies().Find(typeId);
    if (technology && matches(*technology)) return true;
    // The player has no data for a technology that was never researched. Treat it like a technology of level 0 that
    // isn't being researched now.
    if (!technology && Matches(condition, {Number(ConditionType::SceneObjectConstructed), typeId, 0})) return true;
    if (const auto& abilities = StaticData::Current()->DragonAbilitiesData; abilities && abilities->AbilityTypes)
        for (const auto& type : abilities->AbilityTypes) {
            const auto ability = user.Dragon().GetAbility(type->Id);
            if (ability && Matches(condition, {GetConstructionType(ability->IsInProgress()), ability->TypeId,
                                               ability->Level()}))
                return true;
        }
    // The checks above only find objects with the condition's id. But the condition can also mean any id (see
    // `WizardCondition::Options`), for example "the player is researching any technology". So also check the technology
    // that is being researched for the first time.
    const auto researched = user.Technologies().DiscoveringTechnology();
    return researched && matches(*researched);
}

/// Checks a condition about a quest: which state the quest must have, and whether it must be the quest that the game
/// recommends to the player.
bool Event::CheckQuest(const UserReadGuard& user, const WizardCondition& condition) {
    /// The ids of tutorial quests start at this number. The server's list of completed tutorial quests contains only
    /// the difference, for example 5 for the id 200,005.
    static constexpr int32_t FirstTutorialQuestId = 200'000;
    /// A condition can contain this number instead of a quest state. It is fulfilled if the player doesn't have the
    /// quest now.
    static constexpr int32_t HasNoQuest = -1;
    const auto isDone = [&](int32_t id) {
        return Matches(condition, {condition.Type(), id + FirstTutorialQuestId, Number(QuestStateId::Completed)});
    };
    if (user.Quests().CompletedFluentQuests().Any(isDone)) return true;
    const auto quest = user.Quests().GetStateByPrototype(condition.GetSuitableValue());
    if (!quest) return condition.Parts.Count() > 2 && condition.Parts[2] == HasNoQuest;
    const auto recommended = user.Quests().GetRecommendedQuest();
    const bool isRecommended = recommended && recommended->PrototypeId == quest->PrototypeId;
    return Matches(condition, {condition.Type(), quest->PrototypeId, Number(quest->StateId), isRecommended});
}

/// Checks a condition about the player's generals. The type of the condition selects what is checked. Most conditions
/// contain 1 for "yes" or 0 for "no", and others contain a level, a rank or a step.
bool Event::CheckGenerals(const UserReadGuard& user, const WizardCondition& condition) {
    using enum ConditionType;
    if (!Features()->Generals->Enabled || !user.Generals().HasData()) return false;
    const auto type = ConditionType{condition.Type()};
    const auto is = [&](int32_t value) { return Matches(condition, {Number(type), value}); };
    const auto generals = user.Generals().GeneralsCollection().Where([&](const Ref<UserGeneralInfo>& general) {
        return GeneralsHelper::GetState(user, *general) == GeneralState::Available;
    });
    switch (type) {
    case HasAliveMonster:
        return is(
            user.Generals().Monsters().Get().Any([](const Ref<UserMonster>& monster) { return monster->HpLeft > 0; }));
    case HasGeneralsScrolls:
        return is(BlackMarketItemsProvider::GetItems(user, Categories::Generals, MarketView::BuyableItems)
                      .Any([](const MarketStock& stock) { return stock.Item->GeneralScrollData != nullptr; }));
    case HasGeneral:
        return generals.Any([&](const Ref<UserGeneralInfo>& general) {
            return Matches(condition, {Number(type), general->Level, Number(general->Rank)});
        });
    case HasGeneralWithSectorUsage:
        return is(generals.Any([](const Ref<UserGeneralInfo>& general) {
            return StaticData::Current()->GeneralsData->GetType(Number(general->TypeId))->UsageInfo->SectorUsage !=
                   nullptr;
        }));
    case LastWizardStepId: return is(WizardManager::Instance()->LastActiveWizardStepId());
    case HasGeneralsForAwakening: return is(GeneralsHelper::GetGeneralsForAwakening(generals).Count() > 0);
    // `GetValidPredators` returns the generals who can be improved by using up other generals.
    case HasGeneralsForRanking:
        return GeneralsHelper::GetValidPredators(generals).Any([&](const Ref<UserGeneralInfo>& general) {
            return GeneralsHelper::IsAtMaxLevel(*general) && is(Number(general->Rank));
        });
    case HasGeneralsLeveling:
        return is(GeneralsHelper::GetValidPredators(generals).Any(
            [](const Ref<UserGeneralInfo>& general) { return !GeneralsHelper::IsAtMaxLevel(*general); }));
    case HasGeneralsForSkillUp:
        return is(GeneralsHelper::GetGeneralForSkillUp(user, generals) != nullptr);
    // The only other type is `GeneralsForRankingCount`. The client doesn't count these generals, so the number is
    // always 0.
    default: return is(0);
    }
}

}
