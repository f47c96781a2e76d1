#include "model/economy/BoostCommands.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/ResourcesKit.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyBoostInput, Object,
    FIELD(TypeId, "t"),
    FIELD(ObjectId, "i"),
    FIELD(RequestedObjectLevel, "l"),
    FIELD(ResourceBoostPercentage, "r"),
    FIELD(AutoRenewal, "a"),
    FIELD(BlackMarketItemId, "b"),
    FIELD(ItemCount, "c"),
    FIELD(Price, "p"))

VANTREL_TYPE(BuyBoostOutput, Object,
    FIELD(Price, "r"),
    FIELD(ResourceBoostUntil, "u"))

/// Throws an exception with the error `code` if `work` isn't in progress, because then there is nothing to speed up.
static void RequireWork(const Ref<ConstructionObjInfo>& work, ErrorCode code, const char* message) {
    if (!work || !work->ConstructionStartTime || !work->ConstructionFinishTime)
        throw ClientLogicException(code, message);
}

/// Creates a command that speeds up work, for example a construction. The player pays with the black market items in
/// `items`, or with gold if `items.TypeId` is null.
BuyBoostCmd::BuyBoostCmd(BoostItems items)
    : UserEditCmd("BuyBoost",
                  [&] {
                      const auto input = New<BuyBoostInput>();
                      input->BlackMarketItemId = items.TypeId;
                      if (items.TypeId) input->ItemCount = items.Count;
                      return input;
                  }()),
      _payment(FirebaseItemCategory::BuyBoost),
      _items(items) {
    EventCategory = vantrel::EventCategory::Shop;
}

/// Throws if the player can't use this item to speed up the work. Some items only speed up the training of troops.
/// `BuyTrainingBoostCmd` overrides this function to accept them. Some other items only work in one part of the base:
/// the normal city or the future city.
void BuyBoostCmd::ValidateItem(const BlackMarketItem& item) const {
    if (item.BoostData->ApplicableForTroops)
        throw ClientLogicException(ErrorCode::Boost_AttemptToUseSpecialBoostForTroops,
                                   "This item is applicable only for troops");
    if (item.BoostData->ApplicableForLayer != SceneLayer::All &&
        item.BoostData->ApplicableForLayer != GetObjectSceneLayer())
        throw ClientLogicException(ErrorCode::Boost_BoostTypeInapplicableForObjectType,
                                   "Boost item not compatible with boosted object");
}

SceneLayer BuyBoostCmd::GetObjectSceneLayer() const { return SceneLayer::Default; }

String BuyBoostCmd::Subject() const {
    const auto [typeId, objectId] = Target();
    return Format("{0} {1} {2}", static_cast<int32_t>(typeId), objectId.value_or(0),
                  Request()->Value->ResourceBoostPercentage);
}

/// Adds the missing data to the request, and checks that the player has the items or the gold to pay for the boost. A
/// boost speeds up work, for example a construction.
void BuyBoostCmd::Validate(const UserReadGuard& user, const Ref<BuyBoostInput>& input) {
    const auto target = Target();
    input->TypeId = target.TypeId;
    input->ObjectId = target.ObjectId;
    // FillInput() adds the data that is specific to this kind of work, and throws if the work can't be finished
    // earlier.
    FillInput(user, *input);
    if (input->BlackMarketItemId) {
        _item = StaticData::Current()->BlackMarketData->GetType(*input->BlackMarketItemId);
        if (!_item || !_item->BoostData || user.BlackMarket().GetItemsCount(_item->Id) < _items.Count)
            throw ClientLogicException(ErrorCode::BlackMarket_CannotFindBoughtItem, "There is no item with such id");
        ValidateItem(*_item);
    } else if (HasInstantPrice()) {
        // Only the gold price is checked here. FillInput() has checked a price in screws, and some other prices are
        // only known to the server.
        input->Price = user.Shop().GetInstantObjectPrice(input->TypeId, input->ObjectId);
        _payment.Require(user, input->Price, "Not enough resources");
    }
}

/// Shortens the work and takes the payment before the server has answered.
void BuyBoostCmd::PreEdit(UserEditGuard& user, const Ref<BuyBoostInput>&) {
    // Some buildings make the training of troops faster. If the boost finishes such a building, the training times
    // change. Restore the old times if the server refuses the boost.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    const auto updateSpeedsAndShop = [](UserEditGuard& user) {
        user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
        ConstructionSteps::UpdateBuying(user);
    };
    // Undo steps run in reverse order. So this step runs after the payment and the work have been restored, and uses
    // their old values.
    AddUndo(updateSpeedsAndShop);
    Boost(user);
    if (_item)
        AddUndo(user.BlackMarket().UseItem(_item->Id, _items.Count));
    else
        AddUndo(_payment.Pay(user));
    updateSpeedsAndShop(user);
}

void BuyBoostCmd::Edit(UserEditGuard& user, const Ref<BuyBoostInput>&, const Ref<BuyBoostOutput>& output) {
    if (!_item) _payment.Settle(user, output->Price);
}

void BuyBoostCmd::Finish(UserEditGuard& user, const Ref<BuyBoostInput>&, const Ref<BuyBoostOutput>&) {
    _payment.Report();
    OnBoosted(user);
}

std::optional<TimeSpan> BuyBoostCmd::ItemsTime() const {
    if (!_item) return std::nullopt;
    return TimeSpan::FromSeconds((CountsItems() ? _items.Count : 1) * _item->BoostData->TimeSeconds);
}

std::optional<TimeSpan> BuyBoostCmd::GetShift(const UserReadGuard& user, DateTime finish) const {
    const auto shift = ItemsTime();
    return shift && finish - *shift > user.Normalization().Time() ? shift : std::nullopt;
}

void BuyBoostCmd::Shorten(UserEditGuard& user, const Ref<ConstructionObjInfo>& work, EndNotification notification) {
    const DateTime oldFinish = *work->ConstructionFinishTime;
    AddUndo(Keep(*work));
    const auto savedTime = GetShift(user, oldFinish);  // null if the work is finished now
    if (savedTime) {
        // Move the start too. The total time then stays the same, and the progress bar jumps ahead.
        *work->ConstructionStartTime -= *savedTime;
        *work->ConstructionFinishTime -= *savedTime;
    } else {
        work->ConstructionFinishTime = user.Normalization().Time();
    }
    // `InstantFinish` suppresses the notification at the end. Players who finish the work now don't need it.
    if (!savedTime || notification == EndNotification::Suppress) work->InstantFinish = true;
}

BuySceneObjectBoostCmd::BuySceneObjectBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items)
    : BuyBoostCmd(items), _object(sceneObjectRef.Get(AppModel::ReadUser())) {}

BoostTarget BuySceneObjectBoostCmd::Target() const {
    const auto typeId = _object->IsBuilding()              ? BoostTypeId::InstantBuilding
                        : _object->IsTechnology()          ? BoostTypeId::InstantTechnology
                        : _object->DestructionInProgress() ? BoostTypeId::InstantItemDismantling
                                                           : BoostTypeId::InstantInventoryItem;
    return {typeId, _object->Key()};
}

void BuySceneObjectBoostCmd::FillInput(const UserReadGuard&, BuyBoostInput& input) {
    if (!_object->IsInventoryItem()) input.RequestedObjectLevel = _object->Level() + 1;
    RequireWork(_object->ConstructionInfo, ErrorCode::Boost_ObjectNotFoundOrNotConstructing,
                "Object not found or not constructing");
}

SceneLayer BuySceneObjectBoostCmd::GetObjectSceneLayer() const {
    const auto type = _object->Type();
    return type && type->GraphicsInfo ? type->GraphicsInfo->Layer : SceneLayer::Default;
}

void BuySceneObjectBoostCmd::Boost(UserEditGuard& user) {
    Shorten(user, _object->ConstructionInfo,
            _object->IsInventoryItem() ? EndNotification::Suppress : EndNotification::Keep);
}

void BuySceneObjectBoostCmd::OnBoosted(UserEditGuard& user) {
    user.Alliance().Help().SceneObjectBoosted(*_object);
    // The events at the end of a research and of the work on a hero's item don't notify the player if the work was
    // finished early.
    const auto& work = *_object->ConstructionInfo;
    if (work.ConstructionFinishTime && *work.ConstructionFinishTime > user.Normalization().Time()) return;
    const UserRef object(user, _object);
    if (_object->IsTechnology())
        user.Notifications().Enqueue(New<TechnologyResearchedNotification>(object));
    else if (_object->IsInventoryItem() && work.IsDestruction)
        user.Notifications().Enqueue(New<InventoryDestroyedNotification>(object));
    else if (_object->IsInventoryItem())
        user.Notifications().Enqueue(New<InventoryUpgradedNotification>(object));
}

BuyBuildingBoostCmd::BuyBuildingBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items)
    : BuySceneObjectBoostCmd(sceneObjectRef, items) {
    if (!_object->IsBuilding()) throw ArgumentException("sceneObjectRef");
}

void BuyBuildingBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput& input) {
    BuySceneObjectBoostCmd::FillInput(user, input);
    if (_object->BuildingInfo->Broken && !_object->RepairBoostAllowed())
        throw ClientLogicException(ErrorCode::Boost_CannotBoostBrokenBuilding, "Can not boost broken building");
    if (_object->Type()->BuildingInfo->BoostIsNotAllowed)
        throw ClientLogicException(ErrorCode::Boost_CannotBoostBuilding, "Can not boost broken building");
}

BuyTechnologyBoostCmd::BuyTechnologyBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items)
    : BuySceneObjectBoostCmd(sceneObjectRef, items) {
    if (!_object->IsTechnology()) throw ArgumentException("sceneObjectRef");
}

BuyInventoryBoostCmd::BuyInventoryBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items)
    : BuySceneObjectBoostCmd(sceneObjectRef, items) {
    if (!_object->IsInventoryItem()) throw ArgumentException("inventoryItem");
}

BuySkillBoostCmd::BuySkillBoostCmd(const UserRef<Skill>& skillRef, BoostItems items)
    : BuyBoostCmd(items), _skill(skillRef.Get(AppModel::ReadUser())) {}

BoostTarget BuySkillBoostCmd::Target() const { return {BoostTypeId::InstantSkill, _skill->TypeId}; }
void BuySkillBoostCmd::FillInput(const UserReadGuard&, BuyBoostInput&) {
    RequireWork(_skill->ConstructionInfo, ErrorCode::Skill_SkillInstantIsNotInProgress,
                "Skill instant is not in progress");
}

void BuySkillBoostCmd::Boost(UserEditGuard& user) {
    Shorten(user, _skill->ConstructionInfo, EndNotification::Suppress);
}

BuyAbilityBoostCmd::BuyAbilityBoostCmd(const UserRef<Ability>& ability, BoostItems items)
    : BuyBoostCmd(items), _ability(ability.Get(AppModel::ReadUser())) {}

BoostTarget BuyAbilityBoostCmd::Target() const { return {BoostTypeId::InstantDragonAbility, _ability->TypeId}; }

/// Throws if the player can't speed up the research of the dragon's ability, for example because the server has
/// disabled this.
void BuyAbilityBoostCmd::FillInput(const UserReadGuard&, BuyBoostInput&) {
    const auto& dragon = *Features()->Dragon;
    if (!dragon.Enabled) throw ClientLogicException(ErrorCode::Dragon_Disabled, "Dragon functionality is disabled");
    if (!dragon.AbilityInstantEnabled)
        throw ClientLogicException(ErrorCode::Dragon_Disabled, "Instant ability disabled");
    RequireWork(_ability->ConstructionInfo, ErrorCode::DragonAbility_AbilityInstantIsNotInProgress,
                "Ability instant is not in progress");
}

void BuyAbilityBoostCmd::Boost(UserEditGuard& user) {
    Shorten(user, _ability->ConstructionInfo, EndNotification::Suppress);
}

void BuyAbilityBoostCmd::OnBoosted(UserEditGuard& user) { user.Alliance().Help().DragonAbilityBoosted(*_ability); }

BoostTarget BuyTroopsHealingBoostCmd::Target() const { return {BoostTypeId::InstantHospital, _healingId}; }

/// Throws if healing is disabled, or if the hospital isn't healing these troops any more.
void BuyTroopsHealingBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput&) {
    if (!Features()->Hospital->HealingEnabled)
        throw ClientLogicException(ErrorCode::Hospital_Disabled, "Healing functionality is disabled");
    const auto healing = user.Hospital().GetHealing(_healingId);
    RequireWork(healing ? healing->ConstructionInfo : nullptr, ErrorCode::Hospital_HealingTroopsNotFound,
                "Healing is not in progress");
}

/// Finishes the healing of troops in the hospital at once. The healed troops go to the bunker if this is allowed and
/// there is room, and otherwise to the base.
void BuyTroopsHealingBoostCmd::Boost(UserEditGuard& user) {
    const auto healing = user.Hospital().GetHealing(_healingId);
    Shorten(user, healing->ConstructionInfo, EndNotification::Suppress);
    // Take() removes the troops from the hospital now. If the server refuses, they return to it.
    AddUndo(Take(user.RawGameData()->TroopsData->HealingTroops, healing));
    const bool bunkerAllowed = Features()->HideTroopsToBunker;
    const auto added = user.Troops().AddTroops(*healing->Troops, bunkerAllowed);
    AddUndo([added](UserEditGuard& user) { user.Troops().RemoveTroops(*added); });
}

void BuyTroopsHealingBoostCmd::OnBoosted(UserEditGuard& user) { user.Hospital().StartHealing(); }

BuyDailyBoostCmd::BuyDailyBoostCmd(const UserRef<QuestState>& dailyStateRef, BoostItems items)
    : BuyBoostCmd(items), _state(dailyStateRef.Get(AppModel::ReadUser())) {}

BoostTarget BuyDailyBoostCmd::Target() const { return {BoostTypeId::DailyQuest, _state->QuestId}; }

/// Throws if the quest isn't a daily quest in progress.
void BuyDailyBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput&) {
    const auto quest = user.Quests().GetQuestById(_state->QuestId);
    if (_state->StateId != QuestStateId::InProgress || !quest || quest->CategoryId != QuestCategoryId::Daily)
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing,
                                   "Quest not found or not in progress");
    if (!_state->TimeDeadline || !_state->TimeStarted) throw InvalidOperationException("deadline must be not null");
}

/// A daily quest is completed when its deadline has passed, so items move the deadline to an earlier time. If the
/// player pays, or if the items save more than the remaining time, the server completes the quest at once. Then this
/// function changes nothing.
void BuyDailyBoostCmd::Boost(UserEditGuard& user) {
    const auto savedTime = GetShift(user, *_state->TimeDeadline);
    if (!savedTime) return;
    AddUndo([state = _state, savedTime](UserEditGuard&) {
        *state->TimeDeadline += *savedTime;
        *state->TimeStarted += *savedTime;
    });
    *_state->TimeDeadline -= *savedTime;
    *_state->TimeStarted -= *savedTime;
}

BuyExternalBuildingBoostCmd::BuyExternalBuildingBoostCmd(int32_t buildingId, bool forScrews, BoostItems items)
    : BuyBoostCmd(items), _buildingId(buildingId), _forScrews(forScrews) {}

BoostTarget BuyExternalBuildingBoostCmd::Target() const {
    return {_forScrews ? BoostTypeId::InstantExternalBuildingForScrews : BoostTypeId::InstantExternalBuilding,
            _buildingId};
}

/// Throws if the player can't speed up the work on this outpost (`ExternalBuilding`). Some outposts are robots, whose
/// repair can't be sped up. Screws can only pay for a repair, not for a construction.
void BuyExternalBuildingBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput&) {
    _building = user.ExternalBuildings().GetAllBuildings().FirstOrDefault(
        [this](const auto& each) { return each->Id == _buildingId; });
    if (!_building)
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing,
                                   "Object not found or not constructing");
    if (_building->IsBroken && ExternalBuildingTypeIdExtensions::IsRobot(_building->TypeId))
        throw ClientLogicException(ErrorCode::ExternalBuilding_BoostError, "Robots revive cant be boosted");
    RequireWork(_building->ConstructionInfo, ErrorCode::ExternalBuilding_ConstructionNotInProgress,
                "ExternalBuilding is not in progress");
    if (!_forScrews) return;
    if (!_building->IsBroken)
        throw ClientLogicException(ErrorCode::ExternalBuilding_BuildingIsNotBroken,
                                   "Boost for screws is only allowed for repairment");
    const double price =
        user.Shop().GetInstantExternalBuildingBoostScrewsPrice(*_building->ConstructionInfo->ConstructionFinishTime);
    if (user.ExternalBuildings().GetScrews() < price)
        throw ClientLogicException(ErrorCode::ExternalBuilding_NotEnoughResources,
                                   "Not enough screws to boost ExternalBuilding");
}

/// Finishes the work on an outpost (`ExternalBuilding`) at once, or shortens it. If the player pays with screws, takes
/// them from the player.
void BuyExternalBuildingBoostCmd::Boost(UserEditGuard& user) {
    const auto& work = _building->ConstructionInfo;
    if (_forScrews) {
        const double screws = user.Shop().GetInstantExternalBuildingBoostScrewsPrice(*work->ConstructionFinishTime);
        user.ExternalBuildings().SubtractScrews(screws);
        AddUndo([screws](UserEditGuard& user) {
            user.ExternalBuildings().AddScrews(screws, /*tryCompletePeriodicQuests=*/false);
        });
    }
    Shorten(user, work, EndNotification::Keep);
}

}
