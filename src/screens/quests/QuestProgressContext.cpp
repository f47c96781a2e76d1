#include "screens/quests/QuestProgressContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticQuestData.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TroopsCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TroopsFactory.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "screens/rules/RequiredSceneObjectHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(QuestBoostContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Forms.Quests.QuestBoostContext",
    FIELD(Visibility), FIELD(Price), FIELD(IsEnoughRes), FIELD(FreeBoost), FIELD(ButtonText), METHOD(OnBoostClick))
VANTREL_TYPE(QuestProgressContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.Quests.QuestProgressContext",
    FIELD(ProgressValue), FIELD(Title), FIELD(Visibility), FIELD(ProgressBoost))

namespace {

using Quests = QuestWrapperReadOnly;
using BoostTarget = QuestBoostContext::Target;

template <class... Functions>
struct Overloaded : Functions... {
    using Functions::operator()...;
};

const ConstructionObjInfo* WorkOn(const UserReadGuard& user, const BoostTarget& target) {
    return std::visit([&](const auto& ref) -> const ConstructionObjInfo* {
        const auto& object = ref.Get(user);
        return object ? object->ConstructionInfo.Get() : nullptr;
    }, target);
}

struct Progress {
    int64_t Required = 0, Done = 0;
};

Progress OfBattles(const QuestCompletionByBattle& battle, bool isCompleted) {
    if (battle.TargetPowerPoints)
        return {*battle.TargetPowerPoints, std::min(*battle.TargetPowerPoints - battle.LeftPowerPoints, *battle.TargetPowerPoints)};
    if (battle.TargetResources) {
        const auto required = static_cast<int64_t>(*battle.TargetResources);
        return {required, isCompleted ? required : std::clamp<int64_t>(static_cast<int64_t>(battle.GotResources), 0, required)};
    }
    if (!battle.InitialRobberyCount) return {};
    return {*battle.InitialRobberyCount, std::clamp(battle.RobberyCount, 0, *battle.InitialRobberyCount)};
}

Progress GetProgress(const UserReadGuard& user, const QuestState& state) {
    if (state.PrototypeId == FluentQuestId::FinishAllTutorial) {
        const auto data = StaticData::Current()->QuestData;
        return {data ? data->TutotialQuestsCount.value_or(0) : 0, user.Quests().GetCompletedTutorialQuestsAmount()};
    }
    if (const auto building = Quests::GetCompletionByBuilding(state))
        return {building->CountRequired, building->CountBuilt >= 0
                                             ? building->CountBuilt
                                             : user.Sector().GetBuildingsCount(building->SotId, building->Level)};
    if (const auto troops = Quests::GetCompletionByTroops(state))
        return {troops->CountRequired, std::clamp<int64_t>(troops->CountBuilt, 0, std::max<int64_t>(troops->CountRequired, 0))};
    if (const auto stats = Quests::GetCompletionByStats(state))
        return {static_cast<int64_t>(stats->ValueRequired),
                static_cast<int64_t>(std::clamp(user.Stats().GetValue(stats->StatsTypeId), 0.0, std::max(stats->ValueRequired, 0.0)))};
    if (const auto battle = Quests::GetCompletionByBattle(state))
        return OfBattles(*battle, state.StateId == QuestStateId::Completed);
    if (const auto raids = Quests::GetCompletionByRaidLocation(state); raids && raids->InitialLocationsCount)
        return {*raids->InitialLocationsCount, *raids->InitialLocationsCount - raids->LocationsLeft};
    if (const auto mine = Quests::GetCompletionByDynamicMine(state); mine && mine->ResourcesToCollect)
        return {static_cast<int64_t>(*mine->ResourcesToCollect), static_cast<int64_t>(mine->ResourcesCollected.value_or(0))};
    return {};
}

/// What the quest waits for, running or not.
BoostTarget GetAwaited(const UserReadGuard& user, const QuestState& state) {
    if (const auto troops = Quests::GetCompletionByTroops(state))
        return UserRef(user, RequiredSceneObjectHelper::GetRequiredOrder(user, *troops));
    if (const auto ability = Quests::GetCompletionByAbility(state))
        return UserRef(user, user.Dragon().GetAbility(ability->AbilityId));
    auto object = RequiredSceneObjectHelper::GetRequiredSceneObject(user, state);
    if (object && object->BuildingInfo && object->BuildingInfo->Broken) object = nullptr;  // a repair doesn't help
    return UserRef(user, object);
}

}

void QuestBoostContext::Set(const UserReadGuard& user, const Target& target) {
    _target = target;
    const auto* work = WorkOn(user, target);
    const auto price = work && work->IsInProgress() && Known(work->LeftTime()) > TimeSpan() ? GetBoostPrice(user) : nullptr;
    Visibility.Set(price != nullptr);
    if (!price) return;
    const bool isFree = BoostsHelper::IsFree(price);
    FreeBoost.Set(isFree || BoostsHelper::HasTimeBoostItems(user, SceneLayer::Default));
    Price.Set(price->GoldMoney);
    IsEnoughRes.Set(user.Resources().IsEnough(price));
    ButtonText.SetLocalizedValue(isFree ? "forms-techInfo-freeBoost" : "forms-techInfo-boost");
}

Ref<Resources> QuestBoostContext::GetBoostPrice(const UserReadGuard& user) const {
    return std::visit(
        Overloaded{
            [&](const UserRef<SceneObject>& object) { return user.Shop().GetInstantObjectBoostPrice(object.Get(user), false); },
            [&](const UserRef<TroopsOrder>& order) { return user.Shop().GetInstantTroopsOrderPrice(order.Get(user)); },
            [&](const UserRef<Ability>& ability) { return user.Shop().GetInstantDragonAbilityBoostPrice(*ability.Get(user)); }},
        _target);
}

void QuestBoostContext::Buy() {
    std::visit(Overloaded{[](const UserRef<SceneObject>& object) {
                              if (object.Get(AppModel::ReadUserOrUseCurrent())->IsTechnology())
                                  New<BuyTechnologyBoostCmd>(object)->Execute();
                              else
                                  New<BuyBuildingBoostCmd>(object)->Execute();
                          },
                          [](const UserRef<TroopsOrder>& order) { New<BuyTroopsOrderBoostCmd>(order, true)->Execute(); },
                          [](const UserRef<Ability>& ability) { New<BuyAbilityBoostCmd>(ability)->Execute(); }},
               _target);
}

void QuestBoostContext::OnBoostClick() {
    Ref<Resources> price;
    bool hasItems;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto* work = WorkOn(user, _target);
        if (!work || !work->IsInProgress()) return;
        price = GetBoostPrice(user);
        hasItems = BoostsHelper::HasTimeBoostItems(user, SceneLayer::Default);
    }
    if (!price) return;
    if (BoostsHelper::IsFree(price))
        Buy();
    else if (hasItems)
        std::visit([](const auto& target) { BoostsHelper::OpenBoostForm(target); }, _target);
    else
        MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = {this, &QuestBoostContext::Buy}});
}

void QuestProgressContext::Set(const UserRef<QuestState>& quest) {
    _quest = quest;
    MarkAsDirtyAndResubscribe();
}

void QuestProgressContext::Subscribe(const UserReadGuard& user) {
    const auto& state = _quest.Get(user);
    if (!state) return;
    Subscriber.Enable(user.Quests().QuestStateChanged, state);
    if (Quests::GetCompletionByDynamicMine(*state)) Subscriber.Enable(user.Units().OnUnitStateChanged);
    if (state->StateId != QuestStateId::Completed) Subscriber.EnableOnNormalized(user);
}

void QuestProgressContext::Refresh(const UserReadGuard& user) {
    const auto& state = _quest.Get(user);
    if (!state) return;
    const auto [required, done] = GetProgress(user, *state);
    const bool isCounted = required >= 2;
    const auto awaited = isCounted ? BoostTarget() : GetAwaited(user, *state);
    const auto* work = WorkOn(user, awaited);
    const auto left = work && work->IsInProgress() ? work->LeftTime() : std::nullopt;
    if (isCounted) {
        ProgressValue.Set(static_cast<float>(done) / static_cast<float>(required));
        Title.SetLocalizedValue("forms-quests-progressFormat", done, required);
    } else {
        ProgressValue.Set(left ? static_cast<float>(work->Progress().value_or(0)) / 100 : 0);
        Title.Set(Known(left) > TimeSpan::FromSeconds(1)
                      ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Full, {.Colons = true})
                      : String(""));
    }
    const bool isCompleted = state->StateId == QuestStateId::Completed;
    Visibility.Set(!isCompleted && (isCounted || Known(left) > TimeSpan()));
    ProgressBoost->Set(user, isCompleted ? BoostTarget() : awaited);
    if (!Visibility) Subscriber.DisableOnNormalized();
}

}
